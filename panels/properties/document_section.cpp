#include "panels/properties/document_section.h"

#include <algorithm>
#include <cmath>

#include "workspace/mat/mat_zoom.h"

namespace {

constexpr int kTemplate = 253;
constexpr int kZoom = 3585;
constexpr double kLeastZoom = 1, kMostZoom = 10'000, kZoomStep = 10;  // percent

constexpr Choice kUnits[] = {{"Inches", CommandId::RulerInches},
                             {"Centimeters", CommandId::RulerCentimetres},
                             {"Millimeters", CommandId::RulerMillimetres}};
constexpr Choice kMats[] = {{"12\" x 12\"", CommandId::Mat12x12},
                            {"12\" x 24\"", CommandId::Mat12x24},
                            {"8.5\" x 11\"", CommandId::MatLetter},
                            {"Custom...", CommandId::CustomMat}};
constexpr Choice kOrientations[] = {{"Vertical", CommandId::MatStands},
                                    {"Horizontal", CommandId::MatLies}};
constexpr Choice kMaterials[] = {{"12\" x 12\"", CommandId::Material12x12},
                                 {"8.5\" x 11\"", CommandId::MaterialLetter},
                                 {"8\" x 8\"", CommandId::Material8x8},
                                 {"6\" x 6\"", CommandId::Material6x6},
                                 {"A4", CommandId::MaterialA4},
                                 {"12\" x 24\"", CommandId::Material12x24},
                                 {"Custom...", CommandId::CustomMaterial}};

// Lists whose entries are commands, of which one shows a check mark in the menus.
struct CommandList {
    int item;
    std::span<const Choice> commands;
};
constexpr CommandList kLists[] = {
    {3581, kUnits}, {3582, kMats}, {3583, kOrientations}, {3584, kMaterials}};

}  // namespace

DocumentSection::DocumentSection(CRV_VexoWorkspaceUI& workspace)
    : PropertySection(kTemplate, workspace) {}

bool DocumentSection::OnInitDialog() {
    for (std::size_t i = 0; i < lists_.size(); ++i) {
        ChoiceList& list = lists_[i];
        Bind(list, kLists[i].item, [this, &list] {
            workspace_.commands.Run(workspace_, list.GetValue<int>());
            ShowValues();  // what was asked for may have been cancelled
        });
        list.SetChoices(kLists[i].commands);
    }
    BindNumber(zoom_, kZoom, EditKind::Decimal, {kLeastZoom, kMostZoom}, [this](double percent) {
        WorkspaceSetZoom(workspace_, percent / 100, workspace_.mat_view.GetViewCenter());
    });
    zoom_.SetStep(kZoomStep);
    zoom_.SetDecimals(1);
    return true;
}

void DocumentSection::ShowValues() {
    for (std::size_t i = 0; i < lists_.size(); ++i) {
        const std::span<const Choice> commands = kLists[i].commands;
        const auto checked = std::ranges::find_if(commands, [&](const Choice& choice) {
            const WorkspaceCommand* const command = workspace_.commands.Find(choice.value);
            return command && command->checked && command->checked(workspace_, choice.value);
        });
        if (checked != commands.end()) lists_[i].ShowValue(ValueAnswer::Common, checked->value);
    }
    ShowNumber(zoom_, ValueAnswer::Common,
               std::to_string(std::lround(workspace_.document.zoom * 100)));
}
