#pragma once

#include <map>
#include <string>

// Pictures on a page keep two side files: a copy of the picture and a thumbnail. Many objects and
// undo steps may share a pair; the files go when the last of them lets go.
class CRV_VexoImageTempRegistry {
public:
    // False, and nothing counted, when there is no such picture file.
    [[nodiscard]] bool AddRef(const std::string& image_path, const std::string& thumbnail_path);
    void Release(const std::string& image_path);
    [[nodiscard]] int Count(const std::string& image_path) const;

private:
    struct Entry {
        std::string thumbnail_path;
        int count = 1;
    };
    std::map<std::string, Entry> entries_;
};

// One registry for the pictures on pages, one for those of pattern fills.
[[nodiscard]] CRV_VexoImageTempRegistry& ImageTempRegistry();
[[nodiscard]] CRV_VexoImageTempRegistry& PatternTempRegistry();

// Someone's share in a pair of side files: a copy holds a share of its own.
class ImageTempReference {
public:
    ImageTempReference() = default;
    ImageTempReference(CRV_VexoImageTempRegistry& registry, const std::string& image_path,
                       const std::string& thumbnail_path);
    ImageTempReference(const ImageTempReference& other);
    ImageTempReference(ImageTempReference&& other) noexcept;
    ImageTempReference& operator=(ImageTempReference other) noexcept;
    ~ImageTempReference();

    [[nodiscard]] bool Holds() const { return registry_ != nullptr; }

private:
    CRV_VexoImageTempRegistry* registry_ = nullptr;
    std::string image_path_;
    std::string thumbnail_path_;
};
