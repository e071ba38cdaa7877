#include "workspace/text/text_settings.h"

#include "document/page/page.h"
#include "document/page/selection_text.h"
#include "objects/text/text.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

bool IsTyping(const CRV_VexoWorkspaceUI& workspace) {
    const MatToolRow* const tool = FindMatTool(workspace.tool);
    if (!tool || !tool->types) return false;
    const CRV_VexoPage* const page = workspace.GetPage();
    return !page || GetEditedText(workspace) || SelectionGatherTextStyle(page->selection).empty();
}

CRV_VexoTextStyle GetShownTextStyle(CRV_VexoWorkspaceUI& workspace) {
    const bool has_caret = GetEditedText(workspace) || workspace.text_caret.on_mat;
    CRV_VexoTextStyle style = has_caret ? CurrentTextStyle(workspace) : StyleOfNewTexts(workspace);
    if (IsTyping(workspace) || !workspace.GetPage()) return style;
    std::vector<const CRV_VexoObjectGlyph*> letters;
    for (const CRV_VexoObject* const object :
         SelectionGatherTextStyle(workspace.GetPage()->selection)) {
        if (const auto* const letter = dynamic_cast<const CRV_VexoObjectGlyph*>(object))
            letters.push_back(letter);
    }
    style.Gather(letters);
    return style;
}

void ChangeNextLetters(CRV_VexoWorkspaceUI& workspace,
                       const std::function<void(CRV_VexoTextStyle&)>& change) {
    for (CRV_VexoTextStyle* const style :
         {&CurrentTextStyle(workspace), &StyleOfNewTexts(workspace)}) {
        change(*style);
        style->mixed = {};
    }
}

void FollowSelectedLetters(CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoObjectGroupText* const text = GetEditedText(workspace);
    if (IsTyping(workspace) && text && !text->GetSelectionRange().empty())
        FollowTextStyle(workspace);
}

void WorkspaceChangeFont(CRV_VexoWorkspaceUI& workspace, const char* label,
                         const std::function<void(CRV_VexoFont&)>& change) {
    ChangeNextLetters(workspace, [&](CRV_VexoTextStyle& style) { change(style.font); });
    WorkspaceCommandStep(workspace, label, [&](CRV_VexoPage& page) {
        SelectionChangeTextFonts(page.selection, change, !IsTyping(workspace));
    });
    FollowSelectedLetters(workspace);
}

void WorkspaceSelectFont(CRV_VexoWorkspaceUI& workspace, const CRV_VexoFont& chosen) {
    WorkspaceChangeFont(workspace, "Select Font", [&](CRV_VexoFont& font) {
        const bool bold = font.bold, italic = font.italic;
        font = chosen;
        font.bold = bold;
        font.italic = italic;
    });
}

void WorkspaceSetTextSize(CRV_VexoWorkspaceUI& workspace, double inches) {
    CRV_VexoGlyphSettings sized;
    sized.size = inches;
    if (!AreGlyphSettingsValid(sized)) return;
    ChangeNextLetters(workspace, [&](CRV_VexoTextStyle& style) { style.settings.size = inches; });
    WorkspaceCommandStep(workspace, "Font Size", [&](CRV_VexoPage& page) {
        SelectionSetTextFontSize(page.selection, inches, !IsTyping(workspace));
    });
    FollowSelectedLetters(workspace);
}

void WorkspaceReloadFonts(CRV_VexoWorkspaceUI& workspace) {
    RescanInstalledFonts();
    CloseFontFaces();
    workspace.fonts.ScanFolder(workspace.font_folder);
    workspace.fonts.AddInstalledFonts();
    workspace.fonts.AddFontFiles(workspace.font_files);
    workspace.Refresh(WorkspacePart::Fonts | WorkspacePart::Properties);
}
