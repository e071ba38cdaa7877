#include "fileio/packages/shape_library.h"

#include <array>
#include <string_view>
#include <utility>

#include "document/object/group.h"
#include "document/object/letters.h"
#include "fileio/packages/packed_object.h"
#include "fileio/packages/stored_name.h"
#include "foundation/bit_reader.h"
#include "foundation/crc32.h"
#include "foundation/files.h"
#include "foundation/log_file.h"
#include "foundation/memory_limit.h"
#include "platform/system/text_encoding.h"

namespace {

bool ReadMagic(CRV_BitReader& reader, std::string_view magic) {
    const std::vector<std::uint8_t> found = reader.ReadBytes(magic.size());
    return std::string_view(reinterpret_cast<const char*>(found.data()), found.size()) == magic;
}

bool ChecksValue(std::uint32_t number, std::uint32_t value) {
    std::array<std::uint8_t, 4> bytes{};
    for (std::uint8_t& byte : bytes) {
        byte = static_cast<std::uint8_t>(value);
        value >>= 8;
    }
    return number == Crc32Buffer(bytes);
}

std::string ReadStoredName(CRV_BitReader& reader) {
    const std::vector<std::uint8_t> bytes = reader.ReadBytes(reader.ReadUInt16());
    return {bytes.begin(), bytes.end()};
}

struct Header {
    std::string name;
    std::uint32_t shapes = 0;
};

bool ReadHeader(CRV_BitReader& reader, Header& header) {
    if (!ReadMagic(reader, "VEXO") || !reader.Skip(8)) return false;
    const std::uint32_t library_number = reader.ReadUInt32();
    const std::string stored_name = ReadStoredName(reader);
    const std::uint32_t flags = reader.ReadUInt32();
    (void)reader.ReadUInt32();
    const bool is_sound =
        ChecksValue(reader.ReadUInt32(), library_number) && ChecksValue(reader.ReadUInt32(), flags);
    header.shapes = reader.ReadUInt32();
    const bool is_name_sound = IsCheckNumberOf(reader.ReadUInt32(), stored_name);
    header.name = TextToUtf8(stored_name);
    return is_sound && is_name_sound && reader.Skip(4);
}

// What the shapes are called stands with them once more.
bool SkipNames(CRV_BitReader& reader, std::uint32_t count) {
    constexpr std::uint64_t kShortest = 6;
    if (!reader.Holds(count * kShortest)) return false;
    for (std::uint32_t i = 0; i < count; ++i)
        if (!reader.Skip(reader.ReadUInt16()) || !reader.Skip(4)) return false;
    return reader.Skip(4);
}

}  // namespace

const std::vector<std::unique_ptr<CRV_VexoObject>>& CRV_VexoShapeLibrary::GetObjects() {
    if (!packed_.empty() && !ReadWithinMemory([this] { return Unpack(); })) objects_.clear();
    return objects_;
}

bool CRV_VexoShapeLibrary::Unpack() {
    const UncountedEdits reading;
    CRV_BitReader reader;
    reader.OpenMemory(std::exchange(packed_, {}));
    if (!reader.Seek(first_shape_) || !ReadMagic(reader, "VEXL")) return false;
    for (std::uint32_t i = 0; i < count_ && !reader.AtEnd(); ++i) {
        std::string shape_name = reader.ReadString16();
        auto record = std::make_unique<CRV_VexoObjectGroup>();
        if (!record->ReadLibraryRecord(reader)) break;
        std::unique_ptr<CRV_VexoObject> shape = UnwrapPackedObject(std::move(record));
        if (!shape) continue;
        shape->name = std::move(shape_name);
        shape->library = name_;
        objects_.push_back(std::move(shape));
    }
    return true;
}

bool ReadShapeLibraryFile(CRV_VexoShapeLibrary& library, const std::string& path) {
    CRV_BitReader reader;
    Header header;
    const bool is_read = ReadWithinMemory([&] {
        auto bytes = FileReadAll(path);
        if (!bytes) return false;
        reader.OpenMemory(std::move(*bytes));
        return ReadHeader(reader, header) && SkipNames(reader, header.shapes);
    });
    if (!is_read) return false;
    library.name_ = std::move(header.name);
    EnterShapeLibrary(library.name_);
    library.count_ = header.shapes;
    library.objects_.clear();
    library.first_shape_ = reader.Position();
    library.packed_ = reader.DetachBuffer();
    return true;
}

void ScanShapeLibraryFolder(ShapeLibraryList& list, const std::string& folder) {
    LogFileWrite("Path: %s", folder.c_str());
    std::vector<std::string> found;
    for (const std::string& path : FolderListEntries(folder)) {
        LogFileWrite("\tfound: %s", path.c_str());
        if (!PathHasExtension(path, "vexl2")) continue;
        LogFileWrite("\tadd");
        found.push_back(path);
    }
    for (const std::string& path : found) {
        auto library = std::make_unique<CRV_VexoShapeLibrary>();
        const bool is_read = ReadShapeLibraryFile(*library, path);
        LogFileWrite(is_read ? "\tLoad OK: %s" : "\tLoad FAILED: %s", path.c_str());
        if (is_read) list.push_back(std::move(library));
    }
}
