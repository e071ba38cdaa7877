#pragma once

#include <string>
#include <vector>

#include "platform/windows/window_types.h"
#include "toolkit/file_types.h"

enum class FileDialogKind { Save = 0, Open = 1, Folder = 3 };

// What a file dialog starts with.
struct FileDialogRequest {
    std::string title;
    std::string default_extension;
    const CRV_FileFilterList* filters = nullptr;  // none: all files
    int filter_index = 1;                         // counted from 1
    std::string initial_folder;  // limits the choice of a folder to what lies in it
    std::string initial_name;
    bool multiple = false;
};

struct FileDialogResult {
    bool ok = false;
    int count = 0;
    std::string path;                        // the first chosen file
    std::vector<std::string> further_paths;  // the others
};

// Lets the user choose files or a folder; true when one was chosen.
bool ShowFileDialog(HWND owner, const FileDialogRequest& request, FileDialogKind kind,
                    FileDialogResult& result);

// Makes an empty file. An existing one is only replaced with `replace`.
[[nodiscard]] bool CreateEmptyFile(const std::string& path, bool replace);
