#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "postscript/language/object.h"

// The elements of an array or string, and of the intervals taken from it: a change through one of
// them shows in all.
template <class Elements>
class PsSequence : public PsComposite {
public:
    PsSequence(PsHeap& heap, Elements elements)
        : PsComposite(heap),
          buffer_(std::make_shared<Buffer>(heap.Budget(), std::move(elements),
                                           heap.saves.TimeOfMaking())),
          size_(buffer_->elements.size()) {}
    PsSequence(PsHeap& heap, const PsSequence& whole, std::size_t start, std::size_t size)
        : PsComposite(heap), buffer_(whole.buffer_), start_(whole.start_ + start), size_(size) {}

    [[nodiscard]] std::size_t Size() const { return size_; }
    [[nodiscard]] auto& operator[](std::size_t i) { return buffer_->elements[start_ + i]; }
    [[nodiscard]] const auto& operator[](std::size_t i) const {
        return buffer_->elements[start_ + i];
    }

protected:
    struct Buffer {
        Buffer(PsBudget& run, Elements all, std::uint32_t time)
            : budget(run), elements(std::move(all)), changed(time) {
            budget.Take(Bytes());
        }
        ~Buffer() { budget.GiveBack(Bytes()); }
        Buffer(const Buffer&) = delete;
        Buffer& operator=(const Buffer&) = delete;
        [[nodiscard]] std::size_t Bytes() const {
            return elements.size() * sizeof(typename Elements::value_type);
        }

        PsBudget& budget;
        Elements elements;
        std::uint32_t changed;
    };

    std::shared_ptr<Buffer> buffer_;
    std::size_t start_ = 0;
    std::size_t size_;
};

class PsArray : public PsSequence<std::vector<PsObject>> {
public:
    static constexpr PsType kType = PsType::Array;
    using PsSequence::PsSequence;

    // Procedures written in braces end with the first object that fails; other arrays that are
    // run go on.
    bool ends_at_failure = false;
    // Its names mean what they meant at a certain time.
    bool is_bound = false;

    // What the program itself writes, which `restore` takes back.
    void Put(std::size_t i, PsObject value);
    void Empty() override {
        for (PsObject& element : buffer_->elements) element = {};
    }
};

class PsString : public PsSequence<std::string> {
public:
    static constexpr PsType kType = PsType::String;
    using PsSequence::PsSequence;

    [[nodiscard]] std::string_view Text() const {
        return std::string_view(buffer_->elements).substr(start_, size_);
    }
    // Over its first characters; a string that is too short grows, and then stands alone.
    void Write(std::string_view text) {
        if (text.size() > size_) {
            buffer_ = std::make_shared<Buffer>(heap_.Budget(), std::string(text), buffer_->changed);
            start_ = 0;
            size_ = text.size();
        } else {
            text.copy(buffer_->elements.data() + start_, text.size());
        }
    }
};

class PsDictionary : public PsComposite {
public:
    static constexpr PsType kType = PsType::Dictionary;
    explicit PsDictionary(PsHeap& heap, std::string own_name = {})
        : PsComposite(heap), name(std::move(own_name)), made_(heap.saves.TimeOfMaking()) {}
    ~PsDictionary() override { Empty(); }

    [[nodiscard]] const PsObject* Find(PsName key) const {
        heap_.Budget().Work(entries_.size() / kEntriesPerStep);
        const auto entry = entries_.find(key);
        return entry == entries_.end() ? nullptr : &entry->second.value;
    }
    void Put(PsName key, PsObject value);
    void Remove(PsName key);
    [[nodiscard]] std::size_t Size() const { return entries_.size(); }
    // In the order of their texts.
    [[nodiscard]] std::vector<PsName> Keys() const;
    void Empty() override;
    // No `restore` takes anything out of it.
    void SetLasting() { made_ = PsSaves::kLasting; }

    // Programs find dictionaries of a prolog that isn't there by it.
    const std::string name;

private:
    struct Entry {
        PsObject value;
        std::uint32_t changed = 0;
    };
    // Before the change; null for a key that it adds.
    void KeepForRestore(PsName key, const Entry* entry);

    std::uint32_t made_;
    std::unordered_map<PsName, Entry> entries_;
};

// A file that a program reads. Only the program's own text has anything in it.
class PsFile : public PsComposite {
public:
    static constexpr PsType kType = PsType::File;

    // Data in the program's text that nobody decodes: how a reader gets behind them.
    struct Data {
        enum class End { AfterMark, AtSectionEnd };
        End end = End::AtSectionEnd;
        std::string mark;
        std::int32_t times = 1;  // 0 is one, too; without a mark, the number of bytes
        bool is_plain = false;   // a program can be run where it stands
    };

    explicit PsFile(PsHeap& heap) : PsComposite(heap) {}

    bool is_program = false;
    // Until somebody reads.
    std::unique_ptr<Data> data;
};
