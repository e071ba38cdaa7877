#include "workspace/tools/transform_handles.h"

#include <ranges>

#include "document/page/selection.h"
#include "toolkit/resources/picture_ids.h"

namespace {

constexpr int kSize = TransformHandleSize;

}  // namespace

const std::array<TransformHandle, 8> TransformHandles{{
    {IconId::HandleMove, MatDragMode::Move, "Move Object", 0, 0, -kSize, -kSize, MatCursor::Move},
    {IconId::HandleMoveVertically, MatDragMode::MoveVertically, "Move Object", 0.5, 0, -kSize / 2,
     -kSize, MatCursor::ResizeVertically},
    {IconId::HandleRotateRight, MatDragMode::Rotate, "Rotate Object", 1, 0, 0, -kSize,
     MatCursor::Hand},
    {IconId::HandleWidth, MatDragMode::ScaleWidth, "Scale Width", 1, 0.5, 0, -kSize / 2,
     MatCursor::ResizeHorizontally},
    {IconId::HandleSize, MatDragMode::Scale, "Scale Object", 1, 1, 0, 0, MatCursor::ResizeFalling},
    {IconId::HandleHeight, MatDragMode::ScaleHeight, "Scale Height", 0.5, 1, -kSize / 2, 0,
     MatCursor::ResizeVertically},
    {IconId::HandleRotateLeft, MatDragMode::RotateLeft, "Rotate Object", 0, 1, -kSize, 0,
     MatCursor::Hand},
    {IconId::HandleMoveHorizontally, MatDragMode::MoveHorizontally, "Move Object", 0, 0.5, -kSize,
     -kSize / 2, MatCursor::ResizeHorizontally},
}};

std::optional<CRV_Bounds> GetSelectionFrame(const CRV_VexoSelection& selection,
                                            const MatView& view) {
    if (selection.Objects().empty()) return std::nullopt;
    double x = 0, y = 0, width = 0, height = 0;
    SelectionGetPosition(selection, x, y);
    SelectionGetSize(selection, width, height);
    const CRV_Point from = view.ToWindow(x, y);
    const CRV_Point to = view.ToWindow(x + width, y + height);
    return CRV_Bounds{from.x, from.y, to.x, to.y};
}

CRV_IntPoint GetHandleCorner(const TransformHandle& handle, const CRV_Bounds& frame) {
    return {static_cast<int>(frame.min_x + handle.across * frame.Width() + handle.offset_x),
            static_cast<int>(frame.min_y + handle.down * frame.Height() + handle.offset_y)};
}

const TransformHandle* FindTransformHandle(const CRV_Bounds& frame, CRV_Point pixel) {
    constexpr double kDisc = 11;  // the radius of what shows of a handle
    for (const TransformHandle& handle : std::views::reverse(TransformHandles)) {
        const CRV_IntPoint corner = GetHandleCorner(handle, frame);
        const CRV_Point middle{corner.x + kSize / 2.0, corner.y + kSize / 2.0};
        if (VectorLength(pixel - middle) <= kDisc) return &handle;
    }
    return nullptr;
}
