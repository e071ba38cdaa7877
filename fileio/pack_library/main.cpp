// Packs a folder of SVG drawings into a shape library:  pack_library FOLDER FILE.vexl2
// The library is called like the folder, and each shape like its drawing.

#include <cstdio>
#include <memory>
#include <string>
#include <vector>

#include "document/object/group.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/bit_stream.h"
#include "foundation/crc32.h"
#include "foundation/files.h"

namespace {

constexpr double kPointsPerInch = 72;

void WriteCheckNumber(CRV_BitStream& stream, std::uint32_t value) {
    CRV_BitStream bytes;
    bytes.WriteUInt32(value);
    stream.WriteUInt32(Crc32Buffer(bytes.Bytes()));
}

// An outline in points.
void WriteShape(CRV_BitStream& stream, const CRV_VexoObject& shape) {
    stream.WriteUInt32(0);
    BitStreamWriteString16(stream, shape.name);
    stream.WriteUInt32(0);
    stream.WriteUInt32(0);
    stream.WriteDouble(1);
    stream.WriteDouble(1);
    stream.WriteUInt32(static_cast<std::uint32_t>(shape.sub_paths.size()));
    for (const auto& line : shape.sub_paths) {
        stream.WriteUInt32(static_cast<std::uint32_t>(line->nodes.size()));
        for (const CRV_VexoPathNode& node : line->nodes) {
            stream.WriteDouble(node.x * kPointsPerInch / InternalUnitsPerInch);
            stream.WriteDouble(node.y * kPointsPerInch / InternalUnitsPerInch);
            stream.WriteUInt32(static_cast<std::uint32_t>(node.kind));
        }
    }
}

// A drawing as a group of its shapes.
void WriteDrawing(CRV_BitStream& stream, CRV_VexoObject& drawing, const std::string& name) {
    std::vector<CRV_VexoObject*> shapes;
    ObjectCollectLeaves(drawing, shapes);
    BitStreamWriteString16(stream, name);
    stream.WriteUInt32(0);
    BitStreamWriteString16(stream, name);
    stream.WriteUInt32(0);
    stream.WriteUInt32(static_cast<std::uint32_t>(shapes.size()));
    stream.WriteDouble(1);
    stream.WriteDouble(1);
    stream.WriteUInt32(0);
    for (const CRV_VexoObject* const shape : shapes) WriteShape(stream, *shape);
}

void WriteHeader(CRV_BitStream& stream, const std::string& name,
                 const std::vector<std::string>& shapes) {
    const std::uint32_t number = Crc32String(name);
    for (const char letter : {'V', 'E', 'X', 'O'}) stream.WriteChar(letter);
    stream.WriteUInt32(0);
    stream.WriteUInt32(0);
    stream.WriteUInt32(number);
    BitStreamWriteString16(stream, name);
    stream.WriteUInt32(0);
    stream.WriteUInt32(0);
    WriteCheckNumber(stream, number);
    WriteCheckNumber(stream, 0);
    stream.WriteUInt32(static_cast<std::uint32_t>(shapes.size()));
    stream.WriteUInt32(Crc32String(name));
    stream.WriteUInt32(0);
    for (const std::string& shape : shapes) {
        BitStreamWriteString16(stream, shape);
        stream.WriteUInt32(0);
    }
    stream.WriteUInt32(0);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) return 2;
    const std::string folder = argv[1];
    std::vector<std::string> names;
    CRV_BitStream shapes;
    for (const char letter : {'V', 'E', 'X', 'L'}) shapes.WriteChar(letter);
    for (const std::string& path : FolderListEntries(folder)) {
        if (!PathHasExtension(path, "svg")) continue;
        const auto drawing = CRV_VexoObjectImporterSvg().Import(path, ImportFlags::PixelsAre72);
        if (!drawing) {
            std::fprintf(stderr, "%s can't be read.\n", path.c_str());
            return 1;
        }
        names.push_back(PathGetFileName(path, true));
        WriteDrawing(shapes, *drawing, names.back());
    }
    CRV_BitStream library;
    WriteHeader(library, PathGetFileName(folder), names);
    library.WriteStream(shapes);
    return FileWriteAll(argv[2], library.Bytes()) ? 0 : 1;
}
