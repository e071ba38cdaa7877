#include "panels/page_menu.h"

#include "document/page/page.h"
#include "document/project/document.h"
#include "toolkit/controls/menu.h"
#include "workspace/commands/pages.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kFirstPage = 8000;

}  // namespace

void ShowPagesMenu(CRV_VexoWorkspaceUI& workspace, WindowRef owner, int x, int y) {
    PopupMenu menu;
    menu.AppendItem("Add Page", CommandId::AddPage);
    menu.AppendItem("Delete Page", CommandId::DeletePage);
    menu.AppendSeparator();
    const CRV_VexoDocument& document = workspace.document;
    int command = kFirstPage;
    for (const auto& page : document.pages) {
        menu.AppendItem(MenuTextOf(page->name), command);
        menu.SetItemChecked(command, false, page.get() == document.current_page);
        ++command;
    }
    const int chosen = menu.Show(owner, x, y);
    if (chosen == CommandId::AddPage) {
        WorkspaceAddPage(workspace);
    } else if (chosen == CommandId::DeletePage) {
        WorkspaceDeletePage(workspace);
    } else if (chosen >= kFirstPage) {
        WorkspaceSelectPage(workspace, chosen - kFirstPage);
    }
}
