#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>

#include "document/project/project_xml_context.h"

// Texts of layers, one behind the other in a file that goes with the last one who needs it. The
// side files of pictures that its texts name stay as long.
class LayerTextFile : public std::enable_shared_from_this<LayerTextFile> {
public:
    explicit LayerTextFile(std::string path) : path_(std::move(path)) {}
    ~LayerTextFile();
    LayerTextFile(const LayerTextFile&) = delete;
    LayerTextFile& operator=(const LayerTextFile&) = delete;

    // Gives the place of the text. A failure shows in Finish.
    std::uint64_t Append(std::string_view text);
    // False when any text isn't in the file.
    [[nodiscard]] bool Finish();
    [[nodiscard]] const std::string& Path() const { return path_; }
    [[nodiscard]] std::uint64_t Size() const { return size_; }

    SideFileShares side_files;
    std::uint64_t used = 0;  // bytes that the present state of the page needs

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    std::string path_;
    std::unique_ptr<std::FILE, Closer> stream_;
    std::uint64_t size_ = 0;
    bool failed_ = false;
};

// Reads texts out of files one after the other, quickest in their order.
class LayerTextReader {
public:
    // Adds the text to the others.
    [[nodiscard]] bool Read(const std::string& path, std::uint64_t place, std::uint64_t size,
                            std::string& texts);

private:
    std::string path_;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> stream_{nullptr, std::fclose};
    std::uint64_t place_ = 0;
};

// What a layer was like at some moment, as a project file tells it.
struct LayerText {
    std::shared_ptr<LayerTextFile> file;  // none before the layer was first written
    std::uint64_t place = 0;
    std::uint64_t hash = 0;
    std::uint32_t size = 0;
};
