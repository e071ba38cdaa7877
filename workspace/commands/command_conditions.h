#pragma once

class CRV_VexoWorkspaceUI;

// When commands can be chosen: what the tables of commands name.
namespace When {
[[nodiscard]] bool PageIsOpen(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool LayerIsCurrent(const CRV_VexoWorkspaceUI& workspace, int);
// The layers of what is selected, or the current one, can go to another page.
[[nodiscard]] bool LayerCanLeavePage(const CRV_VexoWorkspaceUI& workspace, int);

[[nodiscard]] bool ObjectIsSelected(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool OpenPathIsSelected(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool NodesArePicked(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool SeveralAreSelected(const CRV_VexoWorkspaceUI& workspace, int);
// Several, two of them, or a group of several; none with a picture, which has no area to combine.
[[nodiscard]] bool ShapesAreSelected(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool TwoAreSelected(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool SelectionCanBeUnited(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool GroupIsSelected(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool TextsAreSelected(const CRV_VexoWorkspaceUI& workspace, int);

[[nodiscard]] bool ClipboardIsFilled(const CRV_VexoWorkspaceUI& workspace, int);
[[nodiscard]] bool CanPasteInPlace(const CRV_VexoWorkspaceUI& workspace, int);
}  // namespace When
