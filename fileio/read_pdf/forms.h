#pragma once

#include <podofo/podofo.h>

#include <algorithm>
#include <cstddef>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>

// What the forms (form XObjects) and patterns of a file hold: drawings that a page shows, mostly.
class PdfForms {
public:
    using Object = PoDoFo::PdfObject;

    // The content of one. Fails for damaged ones, and for more than such files need.
    std::string Unpack(const Object& form) {
        Text text(bytes_left_);
        form.GetStream()->GetFilteredCopy(&text);
        return text.Take();
    }

    // Some programs make a form of each gradient, and clip that by the shape.
    bool IsGradient(const Object& form) {
        const auto [known, is_new] = gradients_.try_emplace(&form, false);
        if (!is_new) return known->second;
        constexpr PoDoFo::pdf_long kLongest = 100;
        if (form.GetStream()->GetLength() > kLongest) return false;
        try {
            known->second = IsGradient(Unpack(form));
        } catch (const PoDoFo::PdfError&) {
        }
        return known->second;
    }

    // Some programs fill a shape with its photo. False for a pattern that was looked at before.
    bool HoldsPicture(const Object& pattern, int depth = 0) {
        constexpr int kDeepest = 20;
        if (depth == kDeepest || !known_patterns_.insert(&pattern).second) return false;
        const Object* const resources = pattern.GetIndirectKey("Resources");
        const Object* const shown = resources ? resources->GetIndirectKey("XObject") : nullptr;
        if (!shown || !shown->IsDictionary()) return false;
        return std::ranges::any_of(shown->GetDictionary().GetKeys(), [&](const auto& entry) {
            const Object* const inner = shown->GetIndirectKey(entry.first);
            const Object* const kind = inner ? inner->GetIndirectKey("Subtype") : nullptr;
            return kind && kind->IsName() &&
                   (kind->GetName() == "Image" || HoldsPicture(*inner, depth + 1));
        });
    }

private:
    // Takes unpacked content as long as there are bytes left for it.
    class Text : public PoDoFo::PdfOutputStream {
    public:
        explicit Text(std::size_t& bytes_left) : bytes_left_(bytes_left) {}

        PoDoFo::pdf_long Write(const char* bytes, PoDoFo::pdf_long size) override {
            const auto count = static_cast<std::size_t>(size);
            if (count > bytes_left_) throw PoDoFo::PdfError(PoDoFo::ePdfError_OutOfMemory);
            bytes_left_ -= count;
            text_.append(bytes, count);
            return size;
        }
        void Close() override {}
        [[nodiscard]] std::string Take() { return std::move(text_); }

    private:
        std::string text_;
        std::size_t& bytes_left_;
    };

    static bool IsGradient(const std::string& text) {
        constexpr std::string_view kBeside[] = {"q", "Q", "cm", "g", "G"};
        PoDoFo::PdfContentsTokenizer tokens(text.data(), static_cast<long>(text.size()));
        PoDoFo::EPdfContentsType type;
        const char* keyword = nullptr;
        PoDoFo::PdfVariant variant;
        bool is_gradient = false;
        while (tokens.ReadNext(type, keyword, variant)) {
            if (type != PoDoFo::ePdfContentsType_Keyword) continue;
            if (std::string_view(keyword) == "sh")
                is_gradient = true;
            else if (std::ranges::find(kBeside, keyword) == std::end(kBeside))
                return false;
        }
        return is_gradient;
    }

    std::map<const Object*, bool> gradients_;  // the forms that were looked at
    std::set<const Object*> known_patterns_;
    std::size_t bytes_left_ = 200'000'000;  // a small file can hold one that repeats itself
};
