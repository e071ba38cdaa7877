#pragma once

#include "cutter/cut_pass.h"

class CRV_VexoPage;

// How objects are prepared. Places are inches, the tolerance is 1/96 inch.
struct CRV_VexoCutPathSetOptions {
    double clipLeft = 0, clipRight = 12, clipTop = 0, clipBottom = 12;
    double tolerance = 0.2;  // of the smoothing
    bool simplify = false;   // smooths what is welded
    bool weld = true;
    bool clip = true;
    bool dashedOutlines = true;
};

// The objects of a page, and what is cut or printed in their place.
struct CRV_VexoCutPathSet : PreparedObjects {
    CutObjectList objects;
    CutObjectList effectiveObjects;
    CRV_VexoCutPathSetOptions options;
};

// Which objects CutPathSetCollectVisible leaves out.
namespace CutPathSetSkip {
enum : unsigned { Images = 1, PrintCutCut = 2, PrintCutPrint = 4 };
}

void PageCollectCutObjects(const CRV_VexoPage* page, CutObjectList& out);
void PageCollectPrintObjects(const CRV_VexoPage* page, CutObjectList& out);

// Finds out what stands for each object of the set. Weld flags are as before when it returns.
void CutPathSetPrepare(CRV_VexoCutPathSet& set, const CRV_VexoCutPathSetOptions& options);
void CutPathSetCollectVisible(const CRV_VexoCutPathSet& set, CutObjectList& out, unsigned skip);
