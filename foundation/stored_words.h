#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "foundation/registry.h"

// Choices that files and the registry hold as a word. The words stand in the order of the choice's
// numbers.

// Empty for a number without a word.
template <class Choice>
[[nodiscard]] std::string_view WordOf(std::span<const std::string_view> words, Choice choice) {
    const auto index = static_cast<std::size_t>(choice);
    return index < words.size() ? words[index] : std::string_view();
}

// Any other text leaves the choice as it is.
template <class Choice>
void TakeWord(std::span<const std::string_view> words, std::string_view word, Choice& choice) {
    const auto found = std::ranges::find(words, word);
    if (found != words.end()) choice = static_cast<Choice>(found - words.begin());
}

template <class Choice>
void RegistryReadWord(std::span<const std::string_view> words, std::string_view name,
                      CRV_RegistryKey& key, Choice& choice) {
    std::string word;
    if (RegistryReadString(name, key, word)) TakeWord(words, word, choice);
}

// A number without a word isn't written.
template <class Choice>
void RegistryWriteWord(std::span<const std::string_view> words, Choice choice, CRV_RegistryKey& key,
                       std::string_view name) {
    const std::string_view word = WordOf(words, choice);
    if (!word.empty()) RegistryWriteString(word, key, name);
}
