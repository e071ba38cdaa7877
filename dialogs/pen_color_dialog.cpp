#include "dialogs/pen_color_dialog.h"

#include <algorithm>

#include "dialogs/name_color_dialog.h"
#include "foundation/files.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kSets = 3571, kAddSet = 3572, kRenameSet = 3573, kRemoveSet = 3574;
constexpr int kPens = 3575, kScrollBar = 3576;
constexpr int kAddPen = 3577, kEditPen = 3578, kRemovePen = 3579;
constexpr int kName = 3301;

// Asks for the name of a set, which is to be one that no other has.
class PenSetNameDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 418;
    PenSetNameDialog(const CRV_VexoPenLibrary& library, std::string name)
        : CRV_OkCancelDialog(kTemplate), library_(library), first_(name), name_(std::move(name)) {}

    [[nodiscard]] const std::string& GetName() const { return name_; }

protected:
    bool OnInitDialog() override {
        Bind(kName, name_);
        return true;
    }
    bool Accept() override {
        if (name_ == first_ && !name_.empty()) return true;
        if (name_.empty()) return Complain(TextId::PenNameMissing);
        if (!PenLibraryGetNewPath(library_, name_)) return Complain(TextId::PenSetNameImpossible);
        return PenLibrarySetNameIsFree(library_, name_) || Complain(TextId::PenSetExists);
    }

private:
    bool Complain(TextId::Id text) {
        ErrorBoxFromResources(window_, TextId::Error, text);
        return Refuse(kName);
    }

    const CRV_VexoPenLibrary& library_;
    std::string first_, name_;
};

class PenDialog : public NameColorDialog {
public:
    static constexpr int kTemplate = 417;
    PenDialog(const CRV_VexoPenSet& set, std::string name, ObjectColor color)
        : NameColorDialog(kTemplate, name, color), set_(set), first_(std::move(name)) {}

protected:
    bool Accept() override {
        if (GetName() == first_ && !first_.empty()) return true;
        if (GetName().empty()) return Complain(TextId::PenNameMissing);
        return PenSetPenNameIsFree(set_, GetName()) || Complain(TextId::PenExists);
    }

private:
    bool Complain(TextId::Id text) {
        ErrorBoxFromResources(window_, TextId::Error, text);
        return Refuse(kName);
    }

    const CRV_VexoPenSet& set_;
    std::string first_;
};

}  // namespace

CRV_VexoPenColorDialog::CRV_VexoPenColorDialog(CRV_VexoPenLibrary& library,
                                               const CRV_VexoStrokePen* pen)
    : CRV_OkCancelDialog(kTemplate),
      library_(library),
      pen_(pen ? PenLibraryFindOriginal(library, *pen) : nullptr) {}

bool CRV_VexoPenColorDialog::OnInitDialog() {
    Bind(pens_, kPens, [this] {
        pen_ = pens_.GetSelectedPen();
        ShowPens();
    });
    Bind(scroll_bar_, kScrollBar, [this] { pens_.SetFirstVisible(scroll_bar_.GetPosition()); });
    Bind(sets_, kSets, [this] {
        ShowSets(library_.sets[static_cast<std::size_t>(sets_.GetSelectedItem())].get());
    });
    Bind(kAddSet, [this] { AddSet(); });
    Bind(kRenameSet, [this] { RenameSet(); });
    Bind(kRemoveSet, [this] { RemoveSet(); });
    Bind(kAddPen, [this] { AddPen(); });
    Bind(kEditPen, [this] { EditPen(); });
    Bind(kRemovePen, [this] { RemovePen(); });
    ShowSets(pen_ ? PenLibraryFindSet(library_, pen_->set_id) : library_.current_set);
    return true;
}

bool CRV_VexoPenColorDialog::Accept() {
    return pen_ || Refuse(kPens);
}

// ---- what shows

void CRV_VexoPenColorDialog::ShowSets(CRV_VexoPenSet* set) {
    set_ = set;
    if (!set_ && !library_.sets.empty()) set_ = library_.sets.front().get();
    if (!set_ || !pen_ || pen_->set_id != set_->id) pen_ = nullptr;
    sets_.ClearItems();
    int place = -1;
    for (const auto& each : library_.sets) sets_.AddItem(each->name);
    if (set_) static_cast<void>(PenLibraryFindSet(library_, set_->id, &place));
    sets_.SelectItem(place);
    pens_.SetFirstVisible(0);
    scroll_bar_.SetPosition(0);
    ShowPens();
}

void CRV_VexoPenColorDialog::ShowPens() {
    const int count = set_ ? static_cast<int>(set_->pens.size()) : 0;
    scroll_bar_.SetRange(std::max(0, count - pens_.CountVisibleRows()));
    pens_.SetPens(set_);
    pens_.SelectPen(pen_);
    pens_.SetFirstVisible(scroll_bar_.GetPosition());
    const bool can_change = set_ && !set_->lock;
    for (const int item : {kRenameSet, kRemoveSet, kAddPen}) EnableItem(item, can_change);
    for (const int item : {kEditPen, kRemovePen}) EnableItem(item, can_change && pen_);
}

void CRV_VexoPenColorDialog::OnWheel(int delta, bool across) {
    constexpr int kNotch = 120, kRows = 3;
    if (!across && scroll_bar_.ScrollBy(-delta * kRows / kNotch) != 0)
        pens_.SetFirstVisible(scroll_bar_.GetPosition());
}

// ---- sets

bool CRV_VexoPenColorDialog::Save(CRV_VexoPenSet& set) {
    const int chosen = pen_ && pen_->set_id == set.id ? pen_->id : 0;
    pens_.SelectPen(nullptr);
    if (PenSetSave(set)) {
        if (chosen == 0) return true;
        const auto found =
            std::ranges::find(set.pens, chosen, [](const auto& pen) { return pen->id; });
        pen_ = found == set.pens.end() ? nullptr : found->get();
        return true;
    }
    ErrorBoxFromResources(window_, TextId::PenColors, TextId::PenSetNotWritten, set.path.c_str());
    return false;
}

void CRV_VexoPenColorDialog::AddSet() {
    PenSetNameDialog dialog(library_, "");
    if (!dialog.Ask(window_)) return;
    auto set = std::make_unique<CRV_VexoPenSet>();
    set->name = dialog.GetName();
    set->path = PenLibraryGetNewPath(library_, set->name).value_or("");
    if (!Save(*set)) return;
    library_.sets.push_back(std::move(set));
    ShowSets(library_.sets.back().get());
}

void CRV_VexoPenColorDialog::RenameSet() {
    PenSetNameDialog dialog(library_, set_->name);
    if (!dialog.Ask(window_) || dialog.GetName() == set_->name) return;
    const std::string before = set_->name;
    PenSetRename(*set_, dialog.GetName());
    if (!Save(*set_)) PenSetRename(*set_, before);
    ShowSets(set_);
}

void CRV_VexoPenColorDialog::RemoveSet() {
    const int answer =
        MessageBoxFromResources(window_, MB_YESNO | MB_ICONEXCLAMATION, TextId::PenColors,
                                TextId::RemovePenSetQuestion, set_->name.c_str());
    if (answer != IDYES) return;
    if (!FileDeleteIfExists(set_->path)) {
        ErrorBoxFromResources(window_, TextId::PenColors, TextId::FileNotRemoved,
                              set_->path.c_str());
        return;
    }
    pen_ = nullptr;
    // The list draws itself at once, and must not show what is gone.
    pens_.SelectPen(nullptr);
    pens_.SetPens(nullptr);
    PenLibraryRemoveSet(library_, set_->id);
    ShowSets(library_.current_set);
}

// ---- pens

void CRV_VexoPenColorDialog::AddPen() {
    PenDialog dialog(*set_, "", 0);
    if (!dialog.Ask(window_)) return;
    auto pen = std::make_unique<CRV_VexoStrokePen>();
    pen->name = dialog.GetName();
    pen->color = dialog.GetColor();
    const int id = pen->id;
    PenSetAddPen(*set_, std::move(pen));
    if (Save(*set_)) {
        pen_ = set_->pens.back().get();
    } else {
        PenSetRemovePen(*set_, id);
    }
    ShowPens();
    scroll_bar_.SetPosition(static_cast<int>(set_->pens.size()) - pens_.CountVisibleRows());
    pens_.SetFirstVisible(scroll_bar_.GetPosition());
    // Enter takes the pen.
    if (pen_) GoToItem(IDOK);
}

void CRV_VexoPenColorDialog::EditPen() {
    PenDialog dialog(*set_, pen_->name, pen_->color);
    if (!dialog.Ask(window_)) return;
    CRV_VexoStrokePen& pen = *PenLibraryFindOriginal(library_, *pen_);
    const CRV_VexoStrokePen before = pen;
    pen.name = dialog.GetName();
    pen.color = dialog.GetColor();
    if (!Save(*set_)) pen = before;
    ShowPens();
    GoToItem(IDOK);
}

void CRV_VexoPenColorDialog::RemovePen() {
    const int answer =
        MessageBoxFromResources(window_, MB_YESNO | MB_ICONEXCLAMATION, TextId::PenColors,
                                TextId::RemovePenQuestion, pen_->name.c_str());
    if (answer != IDYES) return;
    const auto place =
        std::ranges::find(set_->pens, pen_->id, [](const auto& pen) { return pen->id; });
    const auto index = place - set_->pens.begin();
    auto removed = std::move(*place);
    set_->pens.erase(place);
    if (Save(*set_)) {
        pen_ = nullptr;
    } else {
        set_->pens.insert(set_->pens.begin() + index, std::move(removed));
    }
    ShowPens();
}
