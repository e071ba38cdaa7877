#pragma once

class CRV_VexoPage;

// The commands that make one shape of the selected areas. What lies on a card stays there, in one
// group with it: dashed folds, names that are drawn.
void UniteAreas(CRV_VexoPage& page);
void IntersectAreas(CRV_VexoPage& page);  // nothing else stays
void ExcludeAreas(CRV_VexoPage& page);
void FrontMinusBack(CRV_VexoPage& page);
void BackMinusFront(CRV_VexoPage& page);
