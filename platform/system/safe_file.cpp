#include "platform/system/safe_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <random>

#include "platform/system/ascii.h"

namespace {

// Where a link leads, so that saving replaces the file and not the link to it.
std::string FollowLinks(const std::string& path) {
    std::error_code error;
    std::filesystem::path target = path;
    for (int depth = 0; depth < 40 && std::filesystem::is_symlink(target, error); ++depth) {
        const std::filesystem::path next = std::filesystem::read_symlink(target, error);
        if (error) break;
        target = target.parent_path() / next;
    }
    return target.string();
}

std::string FolderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == std::string::npos ? "./" : path.substr(0, slash + 1);
}

std::string RandomName() {
    constexpr std::string_view kLetters = "abcdefghijklmnopqrstuvwxyz0123456789";
    std::random_device random;
    std::string name = ".vexora-";
    for (int i = 0; i < 12; ++i) name += kLetters[random() % kLetters.size()];
    return name + ".tmp";
}

bool GiveName(int handle, const std::string& path) {
    const std::string open_file = "/proc/self/fd/" + std::to_string(handle);
    return linkat(AT_FDCWD, open_file.c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) == 0;
}

// A rename is only sure to survive a power cut when its folder has been written too.
void SyncFolder(const std::string& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    (void)fsync(handle);
    close(handle);
}

// The new file is for the same people as the old one. Only the superuser can give it to another
// owner, and only members to a group; any other group may then do no more with it than everybody.
void GiveToSamePeople(int handle, const struct stat& old) {
    mode_t mode = old.st_mode & 07777;
    if (fchown(handle, old.st_uid, old.st_gid) != 0 &&
        fchown(handle, static_cast<uid_t>(-1), old.st_gid) != 0)
        mode = (mode & ~mode_t{070}) | (mode & 07) << 3;
    (void)fchmod(handle, mode);
}

}  // namespace

bool SafeFile::Fail(int error) {
    if (error_ == 0) error_ = error != 0 ? error : EIO;
    return false;
}

bool SafeFile::Open(const std::string& path) {
    Drop();
    error_ = 0;
    target_ = FollowLinks(path);

    struct stat old {};
    const bool exists = stat(target_.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) return Fail(S_ISDIR(old.st_mode) ? EISDIR : EINVAL);
    if (exists && access(target_.c_str(), W_OK) != 0) return Fail(errno);

    beside_ = FolderOf(target_) + RandomName();
    // Without a name until it is whole, so that a killed program leaves nothing behind.
    int handle = open(FolderOf(target_).c_str(), O_WRONLY | O_TMPFILE | O_CLOEXEC, 0666);
    nameless_ = handle >= 0;
    if (!nameless_) {
        handle = open(beside_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    }
    if (handle < 0) return Fail(errno);
    if (exists) GiveToSamePeople(handle, old);

    stream_.reset(fdopen(handle, "wb"));
    if (stream_) return true;
    const int error = errno;
    close(handle);
    unlink(beside_.c_str());
    return Fail(error);
}

bool SafeFile::Write(std::span<const std::uint8_t> bytes) {
    if (!stream_ || error_ != 0) return Fail(EBADF);
    if (bytes.empty()) return true;
    if (std::fwrite(bytes.data(), 1, bytes.size(), stream_.get()) == bytes.size()) return true;
    return Fail(errno);
}

bool SafeFile::Write(std::string_view text) {
    return Write(AsBytes(text));
}

bool SafeFile::Commit() {
    if (!stream_) return Fail(EBADF);
    if (std::ferror(stream_.get()) != 0) Fail(EIO);
    if (error_ == 0 && std::fflush(stream_.get()) != 0) Fail(errno);
    if (error_ == 0 && sync_ && fsync(fileno(stream_.get())) != 0) Fail(errno);
    if (error_ == 0 && nameless_ && !GiveName(fileno(stream_.get()), beside_)) Fail(errno);
    if (std::fclose(stream_.release()) != 0) Fail(errno);
    if (error_ == 0 && std::rename(beside_.c_str(), target_.c_str()) != 0) Fail(errno);
    if (error_ != 0) {
        unlink(beside_.c_str());
        return false;
    }
    if (sync_) SyncFolder(FolderOf(target_));
    return true;
}

void SafeFile::Drop() {
    if (!stream_) return;
    stream_.reset();
    unlink(beside_.c_str());
}

bool SafeWriteFile(const std::string& path, std::string_view content) {
    SafeFile file(path);
    file.Write(content);
    return file.Commit();
}
