#include "dialogs/simplify_dialog.h"

#include "document/object/object.h"
#include "document/object/object_defaults.h"
#include "document/outline/simplify.h"
#include "document/page/layer.h"
#include "foundation/string_buffer.h"

namespace {

constexpr int kPreview = 3491;
constexpr int kSlider = 3492;
constexpr int kCountLabel = 3493;
constexpr int kSliderLabel = 3494;
constexpr int kMostAmount = 100;
constexpr int kFirstAmount = 10;
constexpr double kTolerancePerStep = 0.05;

int CountNodes(const std::vector<std::unique_ptr<CRV_VexoObject>>& objects) {
    int count = 0;
    for (const auto& object : objects) count += object->CountAnchorNodes();
    return count;
}

}  // namespace

CRV_VexoSimplifyDialog::CRV_VexoSimplifyDialog(const CRV_VexoSelection& selection)
    : LiveDialog(kTemplate), selection_(selection), amount_(kFirstAmount) {}

CRV_VexoSimplifyDialog::~CRV_VexoSimplifyDialog() = default;

double CRV_VexoSimplifyDialog::GetTolerance() const {
    return amount_ * kTolerancePerStep;
}

bool CRV_VexoSimplifyDialog::OnInitDialog() {
    Bind(preview_, kPreview);
    Bind(slider_, kSlider, [this] { ShowEffectSoon(); });
    slider_.SetRange(1, kMostAmount);
    slider_.SetValue(amount_);
    Bind(slider_label_, kSliderLabel);
    Bind(count_label_, kCountLabel);
    Bind(ok_, IDOK);
    Bind(cancel_, IDCANCEL);

    Anchor(preview_, Follow::Width | Follow::Height);
    Anchor(slider_label_, Follow::Bottom);
    Anchor(slider_, Follow::Bottom);
    Anchor(count_label_, Follow::Bottom);
    Anchor(ok_, Follow::Right | Follow::Bottom);
    Anchor(cancel_, Follow::Right | Follow::Bottom);
    ShowEffectSoon();
    return true;
}

bool CRV_VexoSimplifyDialog::Accept() {
    amount_ = slider_.GetValue();
    return true;
}

void CRV_VexoSimplifyDialog::ShowEffect() {
    const UncountedEdits trying;
    amount_ = slider_.GetValue();
    preview_.SetContent(nullptr, 0);
    simplified_.clear();
    ObjectList shown;
    for (const CRV_VexoObject* object : selection_.Objects()) {
        if (auto copy = CloneInPlace(*object)) {
            shown.push_back(copy.get());
            simplified_.push_back(std::move(copy));
        }
    }
    const int before = CountNodes(simplified_);
    SimplifyRunOnObjects(shown, GetTolerance());
    preview_.SetContent(&shown, PreviewFlags::WithNodes);
    count_label_.SetText(FormatText("%d of %d nodes", CountNodes(simplified_), before));
}
