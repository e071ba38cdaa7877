#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

#include "document/page/page.h"
#include "tests/document/outlines.h"
#include "workspace/workspace_ui.h"

// An open project with one page, in a folder of its own, and without any window.
class OpenWorkspace : public CRV_VexoWorkspaceUI {
public:
    OpenWorkspace() : CRV_VexoWorkspaceUI(MakeFolder()) {
        AddAllCommands(commands);
        DocumentReset(document);
        DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
        DocumentReplaced();
    }
    ~OpenWorkspace() { std::filesystem::remove_all(undo.GetFolder()); }

    // A square of that size in front of all others; inches.
    CRV_VexoObject& AddBox(const std::string& name, double x, double y, double size = 1) {
        const double unit = InternalUnitsPerInch;
        auto box = MakeBox(x * unit, y * unit, size * unit, size * unit);
        box->name = name;
        return *PageAddObject(*GetPage(), std::move(box))->Objects().front();
    }

    void Select(std::initializer_list<CRV_VexoObject*> objects) {
        SelectionClear(GetPage()->selection);
        for (CRV_VexoObject* object : objects) SelectionAddMarked(GetPage()->selection, *object);
        WorkspaceUpdateForSelection(*this);
    }

    // The rows of the page from front to back; those of folders in brackets.
    [[nodiscard]] std::string Rows() const { return Rows(GetPage()->layers); }

private:
    static std::string MakeFolder() {
        static int number = 0;
        const std::string name =
            "vexora_test_" + std::to_string(getpid()) + "_" + std::to_string(++number);
        const auto folder = std::filesystem::temp_directory_path() / name;
        std::filesystem::create_directories(folder);
        return folder.string();
    }

    static std::string Rows(const CRV_VexoLayerList& list) {
        std::string names;
        for (auto row = list.rbegin(); row != list.rend(); ++row) {
            if (!names.empty()) names += ' ';
            names += (*row)->name;
            if ((*row)->folder) names += '(' + Rows((*row)->children) + ')';
        }
        return names;
    }
};
