#include "panels/library/shapes_panel.h"

#include <algorithm>
#include <set>

#include "document/object/draw_flags.h"
#include "document/page/page.h"
#include "geometry/object_preview.h"
#include "toolkit/resources/command_ids.h"
#include "workspace/app_settings.h"
#include "workspace/importing/library_shapes.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kChoice = 3201, kLibraries = 3202, kShapes = 3203, kFavorite = 3204;
constexpr int kScrollBar = 3205, kName = 3206;
constexpr int kCellSize = 64;
constexpr std::uint32_t kWhite = 0xFFFFFF;

}  // namespace

// ---- the shapes

CRV_VexoControlShapes::CRV_VexoControlShapes()
    : CRV_CellGrid("WNDCLASS_CONTROLVEXOSHAPES", kWhite, kCellSize) {}

void CRV_VexoControlShapes::OnPress(const MouseAt& mouse) {
    const int index = IndexAt(mouse);
    if (index < 0) return;
    Choose(index);
    if (on_press) on_press(index);
}

void CRV_VexoControlShapes::OnMove(const MouseAt& mouse) {
    if (on_hover) on_hover(IndexAt(mouse));
}

bool CRV_VexoControlShapes::Drag(const std::function<void(const POINT& screen)>& move) {
    RECT place;
    GetScreenRect(place);
    return FollowDrag([&](int x, int y) { move({place.left + x, place.top + y}); });
}

// ---- the panel

CRV_VexoShapesDialog::CRV_VexoShapesDialog(CRV_VexoWorkspaceUI& workspace)
    : ClosablePanel(kTemplate, CommandId::ShapesLibrary, workspace) {}

bool CRV_VexoShapesDialog::OnInitDialog() {
    Bind(choice_, kChoice, [this] { ShowLibraries(); });
    for (const char* const text : {"All", "Favorites", "This Project"}) choice_.AddItem(text);
    choice_.SelectItem(0);
    Bind(library_list_, kLibraries, [this] { ShowShapes(); });
    Bind(favorite_, kFavorite, [this] { MarkFavorite(); });
    Bind(shapes_, kShapes);
    Bind(scroll_bar_, kScrollBar);
    shapes_.ScrollWith(scroll_bar_);
    Bind(name_, kName);
    Anchor(library_list_, Follow::Width);
    Anchor(favorite_, Follow::Right);
    Anchor(shapes_, Follow::Width | Follow::Height);
    Anchor(scroll_bar_, Follow::Right | Follow::Height);
    Anchor(name_, Follow::Width | Follow::Bottom);
    shapes_.on_hover = [this](int index) {
        name_.SetText(index < 0 ? ""
                                : library_->GetObjects()[static_cast<std::size_t>(index)]->name);
    };
    shapes_.on_press = [this](int index) { DragShape(index); };
    ShowLibraries();
    return true;
}

std::vector<CRV_VexoShapeLibrary*> CRV_VexoShapesDialog::ListLibraries() const {
    const auto choice = static_cast<Choice>(choice_.GetSelectedItem());
    const std::vector<std::string>& favorites = AppSettings.favorite_shapes;
    std::set<std::string> used;
    if (choice == Choice::ThisProject) used = ListUsedLibraries(workspace_.document);
    std::vector<CRV_VexoShapeLibrary*> list;
    for (const auto& library : workspace_.shape_libraries) {
        const std::string& name = library->Name();
        const bool belongs = choice == Choice::All ||
                             (choice == Choice::Favorites && std::ranges::count(favorites, name)) ||
                             used.contains(name);
        if (belongs) list.push_back(library.get());
    }
    return list;
}

void CRV_VexoShapesDialog::ShowLibraries() {
    if (GetHandle() == nullptr) return;
    const std::string shown = library_list_.GetText();
    libraries_ = ListLibraries();
    library_list_.ClearItems();
    for (const CRV_VexoShapeLibrary* const library : libraries_)
        library_list_.AddItem(library->Name());
    const auto same = std::ranges::find(libraries_, shown, &CRV_VexoShapeLibrary::Name);
    library_list_.SelectItem(
        same == libraries_.end() ? 0 : static_cast<int>(same - libraries_.begin()));
    ShowShapes();
}

void CRV_VexoShapesDialog::ShowShapes() {
    // Nothing may be drawn of the old ones from here on.
    shapes_.SetCells(0, {});
    const int chosen = library_list_.GetSelectedItem();
    const bool is_one = chosen >= 0 && chosen < static_cast<int>(libraries_.size());
    library_ = is_one ? libraries_[static_cast<std::size_t>(chosen)] : nullptr;
    favorite_.Enable(library_ != nullptr);
    favorite_.SetChecked(library_ &&
                         std::ranges::count(AppSettings.favorite_shapes, library_->Name()) != 0);
    shapes_.Choose(-1);
    shapes_.SetScrollOffset(0);
    shapes_.SetCells(
        library_ ? static_cast<int>(library_->GetObjects().size()) : 0,
        [this](CRV_DrawSurface& surface, int index, const CRV_IntRect& cell) {
            constexpr int kMargin = 6;
            const CRV_IntRect inner{cell.left + kMargin, cell.top + kMargin, cell.right - kMargin,
                                    cell.bottom - kMargin};
            const auto& shape = library_->GetObjects()[static_cast<std::size_t>(index)];
            ObjectPreview({shape.get()})
                .DrawObjects(surface, inner, DrawFlags::Stroke | DrawFlags::GroupMembers);
        });
    ShowScrollBar();
}

void CRV_VexoShapesDialog::ShowScrollBar() {
    scroll_bar_.SetRange(std::max(shapes_.GetContentHeight() - shapes_.GetHeight(), 0));
    shapes_.SetScrollOffset(scroll_bar_.GetPosition());
}

void CRV_VexoShapesDialog::MarkFavorite() {
    if (!library_) return;
    std::vector<std::string>& favorites = AppSettings.favorite_shapes;
    std::erase(favorites, library_->Name());
    if (favorite_.IsChecked()) favorites.push_back(library_->Name());
    if (static_cast<Choice>(choice_.GetSelectedItem()) == Choice::Favorites) ShowLibraries();
}

void CRV_VexoShapesDialog::Refresh(unsigned parts) {
    if (GetHandle() == nullptr) return;
    const bool follows_project =
        IsShown() && static_cast<Choice>(choice_.GetSelectedItem()) == Choice::ThisProject &&
        parts & (WorkspacePart::Pages | WorkspacePart::Layers);
    if (parts & WorkspacePart::Libraries || (follows_project && ListLibraries() != libraries_))
        ShowLibraries();
}

// The shape hangs on the mouse by its corner.
void CRV_VexoShapesDialog::DragShape(int index) {
    if (!workspace_.canvas || !workspace_.GetPage()) return;
    workspace_.FinishWork();
    const CRV_VexoObject& shape = *library_->GetObjects()[static_cast<std::size_t>(index)];
    std::unique_ptr<CRV_VexoObject> copy;
    {
        const UncountedEdits making;
        copy = shape.Clone(true);
    }
    bool is_on_panel = true, is_on_mat = false;
    CRV_Point place;
    const bool is_dropped = shapes_.Drag([&](const POINT& screen) {
        is_on_panel = Covers(screen);
        is_on_mat = !is_on_panel && workspace_.canvas->ScreenToMat(screen, place);
        if (is_on_mat) {
            const UncountedEdits moving;
            copy->SetPosition(place.x, place.y);
            workspace_.canvas->ShowPreviews({copy.get()});
        } else {
            workspace_.canvas->ShowPreviews({});
        }
    });
    workspace_.canvas->ShowPreviews({});
    if (is_dropped && !is_on_panel)
        WorkspacePlaceLibraryShape(workspace_, shape, is_on_mat ? &place : nullptr);
}
