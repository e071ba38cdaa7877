#include "workspace/mat/live_preview.h"

#include <utility>

#include "document/object/object.h"
#include "document/page/page.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/tools/transform_handles.h"

void LivePreview::Show(std::vector<std::unique_ptr<CRV_VexoObject>> objects) {
    if (objects.empty() && shown_.empty()) return;
    std::vector<CRV_VexoObject*> list;
    for (const auto& object : objects) list.push_back(object.get());
    if (workspace_.canvas) workspace_.canvas->ShowPreviews(std::move(list));
    shown_ = std::move(objects);
}

std::vector<std::unique_ptr<CRV_VexoObject>> LivePreview::Take() {
    if (workspace_.canvas) workspace_.canvas->ShowPreviews({});
    return std::exchange(shown_, {});
}

CRV_IntRect LivePreview::GetPlace() const {
    if (!workspace_.canvas || !workspace_.GetPage()) return {};
    RECT canvas;
    workspace_.canvas->GetScreenRect(canvas);
    const auto frame = GetSelectionFrame(workspace_.GetPage()->selection, workspace_.mat_view);
    if (!frame) return canvas;
    return {
        canvas.left + static_cast<int>(frame->min_x), canvas.top + static_cast<int>(frame->min_y),
        canvas.left + static_cast<int>(frame->max_x), canvas.top + static_cast<int>(frame->max_y)};
}
