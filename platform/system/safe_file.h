#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string>
#include <string_view>

// A file on its way to the disk. It is written beside its target, and only Commit, after every
// byte has proved to be on the disk, puts it in the target's place. Until then, and after any
// failure, the old file stands as it was; without Commit the new one is dropped.
class SafeFile {
public:
    SafeFile() = default;
    explicit SafeFile(const std::string& path) { (void)Open(path); }
    SafeFile(const SafeFile&) = delete;
    SafeFile& operator=(const SafeFile&) = delete;
    ~SafeFile() { Drop(); }

    [[nodiscard]] bool Open(const std::string& path);
    [[nodiscard]] bool IsOpen() const { return stream_ != nullptr; }

    // A failed write is remembered, so a writer may leave the result and look at Commit's alone.
    bool Write(std::span<const std::uint8_t> bytes);
    bool Write(std::string_view text);
    // For libraries that write to a stream themselves; null when nothing is open.
    [[nodiscard]] std::FILE* Stream() const { return stream_.get(); }

    [[nodiscard]] bool Commit();
    void Drop();
    // For files that need not outlive a power cut: Commit then waits for no disk.
    void SkipSync() { sync_ = false; }

    // The system's number of the first failure, 0 without one.
    [[nodiscard]] int Error() const { return error_; }

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    bool Fail(int error);

    std::unique_ptr<std::FILE, Closer> stream_;
    std::string target_;
    std::string beside_;
    bool nameless_ = false;
    bool sync_ = true;
    int error_ = 0;
};

// The whole file in one go.
[[nodiscard]] bool SafeWriteFile(const std::string& path, std::string_view content);
