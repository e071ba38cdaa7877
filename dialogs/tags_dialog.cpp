/*
 * Edits a copy of a drawing's tags; the keywords are joined into one text with commas for their
 * field and split again on OK.
 */
#include "dialogs/tags_dialog.h"

#include <utility>

namespace {

constexpr int kTitle = 3241, kArtist = 3242, kCategory = 3243, kDescription = 3244;
constexpr int kKeywords = 3245;

// Only blanks and tabs at the ends go; a text of nothing else becomes empty, by which Accept knows
// a piece to drop.
std::string Trimmed(const std::string& text) {
    const std::size_t begin = text.find_first_not_of(" \t");
    if (begin == std::string::npos) return {};
    return text.substr(begin, text.find_last_not_of(" \t") + 1 - begin);
}

}  // namespace

TagsDialog::TagsDialog(DrawingTags tags) : CRV_OkCancelDialog(kTemplate), tags_(std::move(tags)) {
    for (const std::string& word : tags_.keywords) {
        if (!keywords_.empty()) keywords_ += ", ";
        keywords_ += word;
    }
}

bool TagsDialog::OnInitDialog() {
    Bind(kTitle, tags_.title);
    Bind(kArtist, tags_.artist);
    Bind(kCategory, tags_.category);
    Bind(kDescription, tags_.description);
    Bind(kKeywords, keywords_);
    return true;
}

bool TagsDialog::Accept() {
    tags_.keywords.clear();
    for (std::size_t begin = 0; begin <= keywords_.size();) {
        // After the last comma find gives npos, which the minimum turns into the text's end. "a,
        // ,b" gives "a" and "b".
        const std::size_t end = std::min(keywords_.find(',', begin), keywords_.size());
        const std::string word = Trimmed(keywords_.substr(begin, end - begin));
        if (!word.empty()) tags_.keywords.push_back(word);
        begin = end + 1;
    }
    return true;
}
