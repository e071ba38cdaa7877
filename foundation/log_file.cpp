#include "foundation/log_file.h"

#include <cstdarg>

#include "foundation/files.h"

namespace {

std::string& LogPath() {
    static std::string path;
    return path;
}

}  // namespace

bool LogFileInit(const std::string& path) {
    LogPath() = path;
    return FileCreateEmpty(path);
}

void LogFileEnd() {
    LogPath().clear();
}

void LogFileWrite(const char* format, ...) {
    if (!FileExists(LogPath())) return;
    const FileStream file = FileOpen(LogPath(), "a");
    if (!file) return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(file.get(), format, arguments);
    va_end(arguments);
    std::fputc('\n', file.get());
}
