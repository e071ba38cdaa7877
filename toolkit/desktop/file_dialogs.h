#pragma once

#include <functional>
#include <string>
#include <vector>

#include "toolkit/desktop/file_types.h"
#include "toolkit/windows/window_ref.h"

enum class FileDialogKind { Save = 0, Open = 1, Folder = 3 };

// What a file dialog starts with.
struct FileDialogRequest {
    std::string title;
    std::string default_extension;
    const CRV_FileFilterList* filters = nullptr;  // none: all files
    int filter_index = 1;                         // counted from 1
    // Limits the choice of a folder to what lies in it. Without one a file is looked for where the
    // last one lay, and at first beside the project.
    std::string initial_folder;
    std::string initial_name;
    bool multiple = false;

    // With one of these the program's own dialog runs instead of the desktop's.
    WindowRef pane = nullptr;  // without a parent, shown beside the files while the dialog runs
    std::function<void(const std::string& path)> on_selection = {};  // the marked file, or empty
    // Another type was chosen: answers what becomes of the typed name.
    std::function<std::string(int filter_index, const std::string& name)> on_type = {};
};

struct FileDialogResult {
    bool ok = false;
    int count = 0;
    int filter_index = 1;                    // the type that was chosen
    std::string path;                        // the first chosen file
    std::vector<std::string> further_paths;  // the others
};

// Lets the user choose files or a folder; true when one was chosen.
bool ShowFileDialog(HWND owner, const FileDialogRequest& request, FileDialogKind kind,
                    FileDialogResult& result);

// Where the project lies, or the user will look for one.
void SetProjectFolder(const std::string& folder);

// Makes an empty file. An existing one is only replaced with `replace`.
[[nodiscard]] bool CreateEmptyFile(const std::string& path, bool replace);
