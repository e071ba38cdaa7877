#include "postscript/operators/operator_tables.h"

std::vector<std::span<const PsOperator>> PsSystemOperators() {
    return {PsStackOperators(),   PsArithmeticOperators(), PsComparisonOperators(),
            PsControlOperators(), PsTypeOperators(),       PsDictionaryOperators(),
            PsMatrixOperators(),  PsGStateOperators(),     PsColorOperators(),
            PsPathOperators(),    PsPaintOperators(),      PsFontOperators(),
            PsFileOperators()};
}
