#include "workspace/commands/text_commands.h"

#include <array>

#include "dialogs/font_size_dialog.h"
#include "foundation/paths.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/text/text_settings.h"
#include "workspace/workspace_ui.h"

namespace {

void SelectFont(CRV_VexoWorkspaceUI& workspace, int id) {
    const auto index = static_cast<std::size_t>(id - CommandId::FirstFont);
    const auto& fonts = workspace.fonts.AllFonts();
    if (index < fonts.size()) WorkspaceSelectFont(workspace, CRV_VexoFont(fonts[index]));
}

void SetSize(CRV_VexoWorkspaceUI& workspace, int id) {
    WorkspaceSetTextSize(workspace, id - CommandId::TextSize1 + 1);
}

void AskSize(CRV_VexoWorkspaceUI& workspace) {
    CRV_VexoFontSizeDialog dialog(GetShownTextStyle(workspace).settings.size);
    if (dialog.Ask(workspace.window)) WorkspaceSetTextSize(workspace, dialog.GetSize());
}

void LoadFontFile(CRV_VexoWorkspaceUI& workspace) {
    static const std::array<std::string, 3> kFonts{"*.ttf", "*.otf", "*.opf"};
    CRV_FileFilterList filters;
    FileFilterListAddGroup(filters, "Font Files (*.ttf, *.otf, *.opf)", kFonts);
    FileFilterListAddPattern(filters, "*.ttf");
    FileFilterListAddPattern(filters, "*.otf");
    FileFilterListAddAllFiles(filters);
    FileDialogRequest request;
    request.filters = &filters;
    FileDialogResult chosen;
    if (!ShowFileDialog(workspace.window, request, FileDialogKind::Open, chosen)) return;

    CRV_VexoFont font;
    if (!FontLoadFile(font, chosen.path)) {
        ErrorBoxFromResources(workspace.window, TextId::Error, TextId::FontNotLoaded);
        return;
    }
    PathListAddUnique(workspace.font_files, chosen.path);
    WorkspaceReloadFonts(workspace);
    MessageBoxFromResources(workspace.window, MB_OK | MB_ICONINFORMATION, TextId::LoadFontFile,
                            TextId::FontLoaded, font.face_name.c_str());
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::FirstFont, When::PageIsOpen, SelectFont, nullptr, CommandId::LastFont},
    {CommandId::TextSize1, When::PageIsOpen, SetSize, nullptr, CommandId::TextSize10},
    {CommandId::OtherTextSize, When::PageIsOpen, AskSize},
    {CommandId::LoadFontFile, When::PageIsOpen, LoadFontFile},
};

}  // namespace

std::span<const WorkspaceCommand> TextCommands() {
    return kCommands;
}
