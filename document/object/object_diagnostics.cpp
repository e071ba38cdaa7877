#include <cstdio>

#include "document/object/object.h"
#include "foundation/files.h"

namespace {

constexpr const char* KindName(ObjectKind kind) {
    switch (kind) {
        case ObjectKind::Unknown:
            return "unknown";
        case ObjectKind::Group:
            return "group";
        case ObjectKind::Shape:
            return "shape";
        case ObjectKind::Svg:
            return "svg";
        case ObjectKind::GroupSvg:
            return "group svg";
        case ObjectKind::Glyph:
            return "glyph";
        case ObjectKind::HiliteBox:
            return "selection box";
        case ObjectKind::Engine:
            return "weld";
        case ObjectKind::Text:
            return "text";
        case ObjectKind::Path:
            return "path";
        case ObjectKind::Rhinestone:
            return "rhinestone";
        case ObjectKind::Image:
            return "";
    }
    return "";
}

}  // namespace

void CRV_VexoObject::DebugDumpToFile(const std::string& path) const {
    if (path.empty()) return;
    const FileStream file = FileOpen(path, "w");
    if (!file) return;
    const CRV_Matrix3& m = transform;
    std::fprintf(file.get(), "Bounds: %.2f, %.2f, %.2f, %.2f\n", bounds.min_x, bounds.max_x,
                 bounds.min_y, bounds.max_y);
    std::fprintf(file.get(), "Matrix: %.2f, %.2f, %.2f\n", m[0], m[1], m[2]);
    std::fprintf(file.get(), "\t%.2f, %.2f, %.2f\n", m[3], m[4], m[5]);
    std::fprintf(file.get(), "\t%.2f, %.2f, %.2f\n", m[6], m[7], m[8]);
}

void CRV_VexoObject::DebugPrint(int depth) const {
    std::printf("%s%s%s\n", std::string(static_cast<std::size_t>(depth), '\t').c_str(),
                KindName(kind), selected ? " *" : "");
    for (const CRV_VexoObject* const child : children) child->DebugPrint(depth + 1);
}
