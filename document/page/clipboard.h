#pragma once

#include <memory>
#include <vector>

class CRV_VexoLayer;
class CRV_VexoObject;
class CRV_VexoPage;
class CRV_VexoSelection;

// What the user copied last: copies of their own, which each paste copies again. Places and sizes
// are in inches.
class CRV_VexoClipboard {
public:
    CRV_VexoClipboard();
    ~CRV_VexoClipboard();

    std::vector<std::unique_ptr<CRV_VexoObject>> objects;
    double copied_width = 0, copied_height = 0;
    double copied_x = 0, copied_y = 0;
    double paste_offset_x = 0, paste_offset_y = 0;
    int paste_number = 1;
};

// The mat's rectangle that Auto Fill covers with copies.
struct AutoFillArea {
    double object_width = 0, object_height = 0;
    double left = 0, right = 0, top = 0, bottom = 0;
    double spacing = 0;
    double second_spacing = 0;  // carried along: the one spacing serves both directions
};

bool ClipboardCopy(CRV_VexoClipboard& clipboard, const CRV_VexoSelection* selection);
// Each paste lands a quarter inch further right and down.
bool ClipboardPaste(CRV_VexoClipboard& clipboard, CRV_VexoPage* page);
bool ClipboardPasteInPlace(CRV_VexoClipboard& clipboard, CRV_VexoPage* page);
void ClipboardGetSize(const CRV_VexoClipboard& clipboard, double& width, double& height);
bool ClipboardPlaceCopies(CRV_VexoClipboard& clipboard, CRV_VexoPage* page, CRV_VexoLayer* folder,
                          double x, double y);
bool AutoFillIntoNewLayer(CRV_VexoClipboard& clipboard, CRV_VexoPage* page,
                          const AutoFillArea& area);
void ClipboardDeleteObjects(CRV_VexoClipboard& clipboard);
void ClipboardClear(CRV_VexoClipboard& clipboard);
