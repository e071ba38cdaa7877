#include "document/page/layer_text.h"

#include "foundation/files.h"

LayerTextFile::~LayerTextFile() {
    stream_.reset();
    FileDeleteIfExists(path_);
}

std::uint64_t LayerTextFile::Append(std::string_view text) {
    if (!stream_ && !failed_) stream_.reset(std::fopen(path_.c_str(), "wbe"));
    if (!stream_ || std::fwrite(text.data(), 1, text.size(), stream_.get()) != text.size())
        failed_ = true;
    const std::uint64_t place = size_;
    size_ += text.size();
    return place;
}

bool LayerTextFile::Finish() {
    if (stream_ && std::fclose(stream_.release()) != 0) failed_ = true;
    return !failed_;
}

bool LayerTextReader::Read(const std::string& path, std::uint64_t place, std::uint64_t size,
                           std::string& texts) {
    if (!stream_ || path != path_) {
        stream_.reset(std::fopen(path.c_str(), "rbe"));
        path_ = path;
        place_ = 0;
        if (!stream_) return false;
    }
    if (place != place_ && std::fseek(stream_.get(), static_cast<long>(place), SEEK_SET) != 0)
        return false;
    const std::size_t before = texts.size();
    texts.resize(before + size);
    place_ = place + size;
    return std::fread(texts.data() + before, 1, size, stream_.get()) == size;
}
