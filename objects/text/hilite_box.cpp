#include "objects/text/hilite_box.h"

#include "document/outline/path_editing.h"

CRV_VexoObjectHiliteBox::CRV_VexoObjectHiliteBox() {
    constexpr double kEm = 1024;
    kind = ObjectKind::HiliteBox;
    outline_scale = InternalUnitsPerInch / kEm;
}

void CRV_VexoObjectHiliteBox::SetBoxSize(double width, double height) {
    ClearPaths();
    ObjectAddRectangle(*this, {0, 0, width, height});
    ObjectFinishPaths(*this);
    pen = {};
}

std::optional<CRV_Bounds> CRV_VexoObjectHiliteBox::GetCell() const {
    constexpr std::size_t kCorners = 4;
    if (sub_paths.empty() || sub_paths.back()->nodes.size() < kCorners) return std::nullopt;
    return SubPathSourceBounds(*sub_paths.back());
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectHiliteBox::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectHiliteBox>();
}

bool CRV_VexoObjectHiliteBox::ReadXml(const CRV_XmlNodeHandle& element,
                                      CRV_VexoProjectXmlContext& context) {
    ReadElementXml(element, context);
    return true;
}

bool CRV_VexoObjectHiliteBox::WriteXml(CRV_XmlWriter& writer,
                                       CRV_VexoProjectXmlContext& context) const {
    WriteElementXml(writer, context, "hilite_box");
    return true;
}
