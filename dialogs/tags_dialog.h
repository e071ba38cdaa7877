#pragma once

#include "fileio/library/drawing_tags.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Shows what a drawing says of itself, to be changed.
class TagsDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 361;
    explicit TagsDialog(DrawingTags tags);

    [[nodiscard]] const DrawingTags& GetTags() const { return tags_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    DrawingTags tags_;
    std::string keywords_;  // with commas between them
};
