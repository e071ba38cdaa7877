#include "workspace/undo/undo.h"

#include <algorithm>
#include <utility>

#include "document/object/object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/files.h"

namespace {

// Unlike the time, a count never gives two files the same name.
std::string NextPath(const std::string& folder, const char* prefix) {
    static unsigned count = 0;
    return PathJoin(folder, prefix + std::to_string(++count));
}

}  // namespace

// ---- one step

CRV_UndoAction_Vexo::CRV_UndoAction_Vexo(CRV_VexoDocument& document, const std::string& folder,
                                         std::string action_label, unsigned flags)
    : label(std::move(action_label)),
      document_(document),
      undo_path_(NextPath(folder, "_undo")),
      redo_path_(NextPath(folder, "_redo")),
      flags_(flags) {}

bool CRV_UndoAction_Vexo::SaveUndoSnapshot() {
    before = ProjectKeepState(document_, undo_path_, flags_ & UndoFlags::WholeDocument);
    return before != nullptr;
}

bool CRV_UndoAction_Vexo::SaveRedoSnapshot() {
    if (before) after = ProjectKeepState(document_, redo_path_, before->whole);
    return after != nullptr;
}

bool CRV_UndoAction_Vexo::IsContinuedBy(const CRV_UndoAction_Vexo& next, unsigned what) const {
    return (flags_ & next.flags_ & what) && after->current_page == next.before->current_page &&
           after->pages.front()->selected == next.before->pages.front()->selected;
}

bool CRV_UndoAction_Vexo::FillsEmptiedText() const {
    return IsTyping() && caret_before.on_mat && caret_before.text_id != 0 &&
           caret_after.text_id == caret_before.text_id;
}

// ---- the history

CRV_UndoManager_Vexo::CRV_UndoManager_Vexo(std::string folder)
    : folder_(std::move(folder)), session_(folder_) {
    if (!FolderCreate(folder_)) return;
}

void CRV_UndoManager_Vexo::Push(std::unique_ptr<CRV_UndoAction_Vexo> action) {
    steps_.resize(position_);
    if (action->after->whole || session_.IsUpToDate())
        session_.Keep(action->Document(), action->after);
    else
        KeepForRecovery(action->Document());
    const unsigned before = revision_.step;
    revision_.step = ++last_revision_;
    in_effect_.push_back(revision_.step);
    if (std::exchange(goes_on_, true) && position_ > 0 &&
        steps_.back().action->IsContinuedBy(*action, UndoFlags::Nudge)) {
        steps_.back().action->after = action->after;
        steps_.back().after = revision_.step;
        return;
    }
    steps_.push_back({std::move(action), before, revision_.step});
    KeepWithinMaximum();
    position_ = steps_.size();
}

void CRV_UndoManager_Vexo::JoinSteps(std::size_t first) {
    Step& step = steps_[first];
    step.action->after = steps_[first + 1].action->after;
    step.action->caret_after = steps_[first + 1].action->caret_after;
    step.after = steps_[first + 1].after;
    steps_.erase(steps_.begin() + static_cast<std::ptrdiff_t>(first) + 1);
}

// Typing a line must not push all earlier work out: before a step is lost, letters become words.
void CRV_UndoManager_Vexo::KeepWithinMaximum() {
    constexpr std::size_t kMostSteps = 25;
    for (std::size_t i = 0; steps_.size() > kMostSteps && i + 1 < steps_.size();) {
        if (steps_[i].action->IsContinuedBy(*steps_[i + 1].action, UndoFlags::Typing))
            JoinSteps(i);
        else
            ++i;
    }
    if (steps_.size() > kMostSteps)
        steps_.erase(steps_.begin(), steps_.end() - static_cast<std::ptrdiff_t>(kMostSteps));
}

// Objects that go with the step must come back as they are now: hidden, when they were hidden
// since.
void CRV_UndoManager_Vexo::RenewState(CRV_UndoAction_Vexo& action,
                                      std::shared_ptr<const ProjectState>& state) {
    state = ProjectRenewState(action.Document(), state, NextPath(folder_, "_left"));
}

void CRV_UndoManager_Vexo::RenewTextIn(CRV_UndoAction_Vexo& action,
                                       std::shared_ptr<const ProjectState>& state) {
    if (ProjectGoToState(action.Document(), *state)) RenewState(action, state);
}

std::optional<ExchangedLayers> CRV_UndoManager_Vexo::Undo() {
    if (!CanUndo()) return std::nullopt;
    goes_on_ = false;
    Step& step = steps_[position_ - 1];
    RenewState(*step.action, step.action->after);
    if (position_ > 1 && step.action->FillsEmptiedText()) {
        CRV_UndoAction_Vexo& emptying = *steps_[position_ - 2].action;
        RenewTextIn(emptying, emptying.before);
    }
    auto layers = ProjectGoToState(step.action->Document(), *step.action->before);
    if (!layers) {
        // Nothing before it can be reached either.
        steps_.erase(steps_.begin(), steps_.begin() + static_cast<std::ptrdiff_t>(position_));
        position_ = 0;
        return std::nullopt;
    }
    --position_;
    revision_.step = step.before;
    while (in_effect_.back() > revision_.step) in_effect_.pop_back();
    KeepSession(step.action->Document(), step.action->before->whole);
    return layers;
}

std::optional<ExchangedLayers> CRV_UndoManager_Vexo::Redo() {
    if (!CanRedo()) return std::nullopt;
    goes_on_ = false;
    Step& step = steps_[position_];
    RenewState(*step.action, step.action->before);
    if (position_ + 1 < steps_.size() && steps_[position_ + 1].action->FillsEmptiedText()) {
        CRV_UndoAction_Vexo& filling = *steps_[position_ + 1].action;
        RenewTextIn(filling, filling.after);
    }
    auto layers = ProjectGoToState(step.action->Document(), *step.action->after);
    if (!layers) {
        steps_.resize(position_);
        return std::nullopt;
    }
    ++position_;
    revision_.step = step.after;
    in_effect_.push_back(revision_.step);
    KeepSession(step.action->Document(), step.action->after->whole);
    return layers;
}

bool CRV_UndoManager_Vexo::IsInEffect(unsigned step) const {
    return std::ranges::binary_search(in_effect_, step);
}

void CRV_UndoManager_Vexo::Clear() {
    steps_.clear();
    position_ = 0;
    goes_on_ = false;
}

void CRV_UndoManager_Vexo::StartAnew(CRV_VexoDocument& document) {
    Clear();
    for (const auto& page : document.pages) PageForgetStates(*page);
    KeepForRecovery(document);
}

const TextCaret* CRV_UndoManager_Vexo::GetUndoCaret() const {
    const CRV_UndoAction_Vexo* const action =
        CanUndo() ? steps_[position_ - 1].action.get() : nullptr;
    if (!action || !action->IsTyping()) return nullptr;
    // Before its first letter there was no text; the caret waits where that began.
    return action->caret_before.text_id != 0 ? &action->caret_before : &action->caret_after;
}

const TextCaret* CRV_UndoManager_Vexo::GetRedoCaret() const {
    const CRV_UndoAction_Vexo* const action = CanRedo() ? steps_[position_].action.get() : nullptr;
    return action && action->IsTyping() ? &action->caret_after : nullptr;
}

const CRV_UndoAction_Vexo* CRV_UndoManager_Vexo::GetLastTyping() const {
    const CRV_UndoAction_Vexo* const action =
        CanUndo() ? steps_[position_ - 1].action.get() : nullptr;
    const CRV_VexoPage* const page = action ? action->Document().current_page : nullptr;
    const bool goes_on = page && action->IsTyping() && action->after->current_page == page->id &&
                         std::ranges::equal(action->after->pages.front()->selected,
                                            page->selection.Objects(), {}, {}, &CRV_VexoObject::id);
    return goes_on ? action : nullptr;
}

bool CRV_UndoManager_Vexo::KeepSession(CRV_VexoDocument& document, bool whole, bool offer) {
    // What it has missed may lie on other pages.
    whole |= !session_.IsUpToDate();
    return session_.Keep(
        document, ProjectKeepState(document, NextPath(folder_, "_vexoauto_text"), whole), offer);
}

void CRV_UndoManager_Vexo::MarkSaved() {
    saved_ = revision_;
    goes_on_ = false;
    if (!session_.IsUpToDate()) session_.Withdraw();
}

const std::string* CRV_UndoManager_Vexo::GetUndoLabel() const {
    return CanUndo() ? &steps_[position_ - 1].action->label : nullptr;
}

const std::string* CRV_UndoManager_Vexo::GetRedoLabel() const {
    return CanRedo() ? &steps_[position_].action->label : nullptr;
}
