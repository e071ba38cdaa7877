#include "document/page/clipboard.h"

#include <algorithm>
#include <cmath>

#include "document/object/object.h"
#include "document/page/page.h"

CRV_VexoClipboard::CRV_VexoClipboard() = default;
CRV_VexoClipboard::~CRV_VexoClipboard() = default;

bool ClipboardCopy(CRV_VexoClipboard& clipboard, const CRV_VexoSelection* selection) {
    clipboard.paste_offset_x = clipboard.paste_offset_y = 0;
    if (!selection) return false;
    ClipboardDeleteObjects(clipboard);
    for (const CRV_VexoObject* object : InStackOrder(selection->Objects())) {
        auto clone = CloneInPlace(*object);
        if (!clone) continue;
        clone->RebuildDecorations();
        if (object->layer) clone->name = object->layer->name;
        clipboard.objects.push_back(std::move(clone));
    }
    SelectionGetSize(*selection, clipboard.copied_width, clipboard.copied_height);
    SelectionGetPosition(*selection, clipboard.copied_x, clipboard.copied_y);
    clipboard.paste_number = 1;
    return true;
}

namespace {

CRV_Bounds BoundsOfAll(const CRV_VexoClipboard& clipboard) {
    CRV_Bounds bounds = EmptyBounds;
    for (const auto& object : clipboard.objects) {
        BoundsExtend(bounds, object->bounds);
        object->ComputePathBounds(bounds);  // stones reach beyond their line
    }
    return bounds;
}

std::string NumberedName(const std::string& name, int number) {
    return name + " (" + std::to_string(number) + ")";
}

// New copies of everything on the clipboard, moved and selected.
void PasteCopies(CRV_VexoClipboard& clipboard, CRV_VexoPage& page, double dx, double dy) {
    SelectionClear(page.selection);
    for (const auto& original : clipboard.objects) {
        auto clone = original->Clone(true);
        if (!clone) continue;
        CRV_VexoObject& object = *clone;
        if (dx != 0 || dy != 0) {
            object.Translate(dx, dy);
        } else {
            object.UpdateGeometry();
        }
        CRV_VexoLayer* layer = PageAddObject(page, std::move(clone));
        if (!layer) continue;
        LayerSetName(*layer, NumberedName(layer->name, clipboard.paste_number));
        LayerPaletteAdvance(page);
        SelectionAdd(page.selection, object);
        object.SetSelected(true);
    }
    ++clipboard.paste_number;
}

}  // namespace

bool ClipboardPaste(CRV_VexoClipboard& clipboard, CRV_VexoPage* page) {
    constexpr double step = 0.25;
    if (!page) return false;
    clipboard.paste_offset_x += step;
    clipboard.paste_offset_y += step;
    if (clipboard.objects.empty()) return true;
    PasteCopies(clipboard, *page, clipboard.paste_offset_x, clipboard.paste_offset_y);
    return true;
}

bool ClipboardPasteInPlace(CRV_VexoClipboard& clipboard, CRV_VexoPage* page) {
    if (!page) return false;
    if (!clipboard.objects.empty()) PasteCopies(clipboard, *page, 0, 0);
    return true;
}

void ClipboardGetSize(const CRV_VexoClipboard& clipboard, double& width, double& height) {
    if (clipboard.objects.empty()) {
        width = height = -999999 / InternalUnitsPerInch;
        return;
    }
    const CRV_Bounds bounds = BoundsOfAll(clipboard);
    width = bounds.Width() / InternalUnitsPerInch;
    height = bounds.Height() / InternalUnitsPerInch;
}

bool ClipboardPlaceCopies(CRV_VexoClipboard& clipboard, CRV_VexoPage* page, CRV_VexoLayer* folder,
                          double x, double y) {
    if (!page) return false;
    int number = 1;
    const CRV_Bounds all = BoundsOfAll(clipboard);
    for (const auto& original : clipboard.objects) {
        auto clone = original->Clone(true);
        if (!clone) continue;
        // The borders of a group's members were built before they lay in the group.
        clone->RebuildDecorations();
        clone->SetPosition(x + original->GetX() - all.min_x / InternalUnitsPerInch,
                           y + original->GetY() - all.min_y / InternalUnitsPerInch);
        CRV_VexoLayer* layer = PageAddObject(*page, std::move(clone));
        if (!layer) continue;
        LayerSetName(*layer, NumberedName(layer->name, number++));
        if (folder) folder->InsertChild(layer->Detach());
    }
    return true;
}

bool AutoFillIntoNewLayer(CRV_VexoClipboard& clipboard, CRV_VexoPage* page,
                          const AutoFillArea& area) {
    if (!page) return false;
    const double step_x = area.object_width + area.spacing;
    const double step_y = area.object_height + area.spacing;
    if (!(step_x > 0) || !(step_y > 0)) return true;
    constexpr double kHair = 5e-4;  // what a size may be above the one that its field shows
    const double width = area.right - area.left, height = area.bottom - area.top;
    const double columns = std::trunc(width / (step_x - kHair));
    const double rows = std::trunc(height / (step_y - kHair));
    if (!(columns >= 1) || !(rows >= 1)) return true;
    const double gap_x = std::min(area.spacing, width / columns - area.object_width);
    const double gap_y = std::min(area.spacing, height / rows - area.object_height);
    CRV_VexoLayer& folder =
        *PageInsertLayer(*page, std::make_unique<CRV_VexoLayer>(*page, true, LayerStype::Folder));
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            ClipboardPlaceCopies(clipboard, page, &folder,
                                 area.left + gap_x + column * (area.object_width + gap_x),
                                 area.top + gap_y + row * (area.object_height + gap_y));
        }
    }
    PageMakeLayerCurrent(*page, &folder);
    return true;
}

void ClipboardDeleteObjects(CRV_VexoClipboard& clipboard) {
    clipboard.objects.clear();
}

void ClipboardClear(CRV_VexoClipboard& clipboard) {
    ClipboardDeleteObjects(clipboard);
}
