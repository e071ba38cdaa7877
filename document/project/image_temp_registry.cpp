/*
 * Counts the users of temporary picture files and deletes a file with its thumbnail when the last
 * user goes. ImageTempReference ties a count to its lifetime: making or copying one adds a
 * reference, destroying it releases one, and moving passes it on. Pictures and patterns have
 * separate registries.
 */
#include "document/project/image_temp_registry.h"

#include <utility>

#include "foundation/files.h"

bool CRV_VexoImageTempRegistry::AddRef(const std::string& image_path,
                                       const std::string& thumbnail_path) {
    if (!FileExists(image_path)) return false;
    // For a known path nothing is replaced: the first thumbnail path stays and only the count
    // rises.
    const auto [entry, is_new] = entries_.try_emplace(image_path, Entry{thumbnail_path});
    if (!is_new) ++entry->second.count;
    return true;
}

void CRV_VexoImageTempRegistry::Release(const std::string& image_path) {
    const auto entry = entries_.find(image_path);
    // Unknown paths are ignored. From a count of 2 the first call stops here with 1, and the
    // second goes on to delete.
    if (entry == entries_.end() || --entry->second.count > 0) return;
    // A file that can't be deleted stays behind in the temporary folder, which is emptied at exit.
    (void)FileDeleteIfExists(image_path);
    (void)FileDeleteIfExists(entry->second.thumbnail_path);
    entries_.erase(entry);
}

int CRV_VexoImageTempRegistry::Count(const std::string& image_path) const {
    const auto entry = entries_.find(image_path);
    return entry == entries_.end() ? 0 : entry->second.count;
}

CRV_VexoImageTempRegistry& ImageTempRegistry() {
    static CRV_VexoImageTempRegistry registry;
    return registry;
}

CRV_VexoImageTempRegistry& PatternTempRegistry() {
    static CRV_VexoImageTempRegistry registry;
    return registry;
}

ImageTempReference::ImageTempReference(CRV_VexoImageTempRegistry& registry,
                                       const std::string& image_path,
                                       const std::string& thumbnail_path) {
    if (!registry.AddRef(image_path, thumbnail_path)) return;
    registry_ = &registry;
    image_path_ = image_path;
    thumbnail_path_ = thumbnail_path;
}

// Goes through AddRef again, so the copy is empty if the file has gone meanwhile.
ImageTempReference::ImageTempReference(const ImageTempReference& other) {
    if (other.registry_)
        *this = ImageTempReference(*other.registry_, other.image_path_, other.thumbnail_path_);
}

ImageTempReference::ImageTempReference(ImageTempReference&& other) noexcept
    : registry_(std::exchange(other.registry_, nullptr)),
      image_path_(std::move(other.image_path_)),
      thumbnail_path_(std::move(other.thumbnail_path_)) {}

// The parameter takes the old reference in the swap and releases it on leaving; as the new one was
// counted before, self-assignment never drops to 0.
ImageTempReference& ImageTempReference::operator=(ImageTempReference other) noexcept {
    std::swap(registry_, other.registry_);
    std::swap(image_path_, other.image_path_);
    std::swap(thumbnail_path_, other.thumbnail_path_);
    return *this;
}

ImageTempReference::~ImageTempReference() {
    if (registry_) registry_->Release(image_path_);
}
