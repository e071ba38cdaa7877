#include "panels/hints_panel.h"

#include "platform/system/resources.h"
#include "toolkit/resources/command_ids.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kText = 3231;

}  // namespace

CRV_VexoHintsDialog::CRV_VexoHintsDialog(CRV_VexoWorkspaceUI& workspace)
    : ClosablePanel(kTemplate, CommandId::ShowHints, workspace) {}

bool CRV_VexoHintsDialog::OnInitDialog() {
    Bind(text_, kText);
    Anchor(text_, Follow::Width | Follow::Height);
    return true;
}

void CRV_VexoHintsDialog::Refresh(unsigned parts) {
    if (window_ != nullptr && parts & WorkspacePart::Hint) ShowHint();
}

void CRV_VexoHintsDialog::ShowHint() {
    text_.SetText(LoadString(TextId::FirstHint + workspace_.hint));
}
