#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "document/object/object.h"

// A collection of ready-made shapes from one file. The shapes stay packed until somebody looks at
// them.
class CRV_VexoShapeLibrary {
public:
    CRV_VexoShapeLibrary() = default;
    // A library of that name with nothing in it.
    explicit CRV_VexoShapeLibrary(std::string name) : name_(std::move(name)) {}

    [[nodiscard]] const std::string& Name() const { return name_; }
    // Unpacks them at the first call; those that can't be read are missing.
    [[nodiscard]] const std::vector<std::unique_ptr<CRV_VexoObject>>& GetObjects();

private:
    friend bool ReadShapeLibraryFile(CRV_VexoShapeLibrary& library, const std::string& path);
    bool Unpack();

    std::string name_;
    std::uint32_t count_ = 0;           // of the packed shapes
    std::vector<std::uint8_t> packed_;  // the whole file
    std::size_t first_shape_ = 0;       // where they begin in it
    std::vector<std::unique_ptr<CRV_VexoObject>> objects_;
};

using ShapeLibraryList = std::vector<std::unique_ptr<CRV_VexoShapeLibrary>>;

// False, and the library as it was, for any other file.
[[nodiscard]] bool ReadShapeLibraryFile(CRV_VexoShapeLibrary& library, const std::string& path);
// Adds every library file of the folder, and notes in the start-up log what became of each.
void ScanShapeLibraryFolder(ShapeLibraryList& list, const std::string& folder);
