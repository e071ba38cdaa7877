#include "cutdialogs/cutting_order_dialog.h"

#include <algorithm>
#include <span>

#include "cutter/device.h"
#include "toolkit/drawing/cursor.h"

namespace {

enum Item : int {
    kPreviewItem = 3681,
    kSweepItem = 3682,
    kWholeObjectsItem = 3683,
    kPlayItem = 3684,
};

constexpr Clock::Duration kLongestPath = std::chrono::milliseconds(700);
constexpr Clock::Duration kShortestPlay = std::chrono::seconds(2);
constexpr Clock::Duration kLongestPlay = std::chrono::seconds(29);

}  // namespace

CRV_VexoCuttingOrderDialog::CRV_VexoCuttingOrderDialog(const CRV_VexoDevice& device,
                                                       const CutPlan& plan, bool upright,
                                                       Clock& clock)
    : CRV_OkCancelDialog(kTemplate),
      plan_(plan),
      rounds_(device.GetRounds(plan)),
      machines_sweep_(device.GetSweep(upright)),
      clock_(clock),
      objects_(plan.groups.GetEnabledObjects()) {}

bool CRV_VexoCuttingOrderDialog::OnInitDialog() {
    Bind(preview_, kPreviewItem);
    Bind(sweep_, kSweepItem, [this] { Sort(); });
    Bind(whole_objects_, kWholeObjectsItem, [this] { Sort(); });
    Bind(kPlayItem, [this] { Play(); });
    for (const char* const direction : {"T2B", "B2T", "L2R", "R2L"}) sweep_.AddItem(direction);
    sweep_.SelectItem(static_cast<int>(machines_sweep_));
    whole_objects_.SetChecked(true);
    preview_.SetContent(&objects_, 0);
    Sort();
    return true;
}

void CRV_VexoCuttingOrderDialog::Sort() {
    const WaitCursor cursor;
    paths_.clear();
    for (const CutObjectList& objects : rounds_) {
        const CRV_VexoCutPathSorter sorter =
            OrderLines(plan_, objects, static_cast<SweepDirection>(sweep_.GetSelectedItem()),
                       whole_objects_.IsChecked() ? CRV_VexoCutPathSorter::WholeObjects : 0U);
        for (const OrderedCutPath& path : sorter.GetPaths()) paths_.push_back(path.path);
    }
    Play();
}

void CRV_VexoCuttingOrderDialog::Play() {
    constexpr int kEvery = 40;  // ms
    start_ = clock_.Now();
    shown_ = 0;
    ShowNext();
    StartTimer(kEvery, [this] { ShowNext(); });
}

void CRV_VexoCuttingOrderDialog::ShowNext() {
    const auto count = static_cast<Clock::Duration::rep>(paths_.size());
    const Clock::Duration length = std::clamp(count * kLongestPath, kShortestPlay, kLongestPlay);
    const Clock::Duration played = clock_.Now() - start_;
    if (paths_.empty() || played >= length) {
        StopTimer();
        return preview_.HighlightPaths({});
    }
    const std::size_t due = static_cast<std::size_t>(played * count / length) + 1;
    if (due == shown_) return;
    preview_.HighlightPaths(std::span(paths_).subspan(shown_, due - shown_));
    shown_ = due;
}
