#pragma once

#include <span>
#include <vector>

#include "postscript/language/object.h"

// What the names of the language mean: one table for each subject.
[[nodiscard]] std::span<const PsOperator> PsStackOperators();
[[nodiscard]] std::span<const PsOperator> PsArithmeticOperators();
[[nodiscard]] std::span<const PsOperator> PsComparisonOperators();
[[nodiscard]] std::span<const PsOperator> PsControlOperators();
[[nodiscard]] std::span<const PsOperator> PsTypeOperators();
[[nodiscard]] std::span<const PsOperator> PsDictionaryOperators();
[[nodiscard]] std::span<const PsOperator> PsMatrixOperators();
[[nodiscard]] std::span<const PsOperator> PsGStateOperators();
[[nodiscard]] std::span<const PsOperator> PsColorOperators();
[[nodiscard]] std::span<const PsOperator> PsPathOperators();
[[nodiscard]] std::span<const PsOperator> PsPaintOperators();
[[nodiscard]] std::span<const PsOperator> PsFontOperators();
[[nodiscard]] std::span<const PsOperator> PsFileOperators();
// All of these.
[[nodiscard]] std::vector<std::span<const PsOperator>> PsSystemOperators();

// Those of language level 2 that a program can do without, and asks for.
[[nodiscard]] std::span<const PsOperator> PsFurtherOperators();
// The short names that drawing programs write; a program may give them another meaning.
[[nodiscard]] std::span<const PsOperator> PsDrawingOperators();
[[nodiscard]] bool PsIsDrawingOperator(const PsOperator& row);
// Names of drawing programs that other programs take for variables, so nobody can look them up.
[[nodiscard]] std::span<const PsOperator> PsFurtherDrawingOperators();
// "]" and ">>".
[[nodiscard]] const PsOperator& PsCloseArray();
[[nodiscard]] const PsOperator& PsCloseDictionary();
