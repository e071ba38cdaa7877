#include "panels/hints_panel.h"

#include "platform/system/resources.h"
#include "toolkit/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kText = 3231;

}  // namespace

CRV_VexoHintsDialog::CRV_VexoHintsDialog(CRV_VexoWorkspaceUI& workspace)
    : Form(kTemplate), workspace_(workspace) {
    workspace_.AddView(*this);
}

CRV_VexoHintsDialog::~CRV_VexoHintsDialog() {
    workspace_.RemoveView(*this);
}

bool CRV_VexoHintsDialog::OnInitDialog() {
    Bind(text_, kText);
    Anchor(text_, Follow::Width | Follow::Height);
    ShowHint();
    return true;
}

bool CRV_VexoHintsDialog::OnClose() {
    Show(false);
    AppSettings.show_hints = false;
    workspace_.Refresh(WorkspacePart::Commands);
    return true;
}

void CRV_VexoHintsDialog::Refresh(unsigned parts) {
    if (window_ != nullptr && parts & WorkspacePart::Hint) ShowHint();
}

void CRV_VexoHintsDialog::ShowHint() {
    text_.SetText(LoadString(TextId::FirstHint + workspace_.hint));
}
