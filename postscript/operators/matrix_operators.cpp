#include <cmath>
#include <numbers>

#include "postscript/interpreter.h"
#include "postscript/operators/matrix_array.h"
#include "postscript/operators/operator_tables.h"

namespace {

bool TakeMatrix(CRV_PostscriptVM& vm, PsHeld<PsArray>& array) {
    return vm.Take(array) && (array->Size() >= 6 || vm.Fail(PsStatus::RangeCheck));
}

// With a matrix on top of the numbers: that one, else the page's own, which `array` leaves empty.
bool TakeOptionalMatrix(CRV_PostscriptVM& vm, PsHeld<PsArray>& array) {
    const PsObject* const top = vm.operands.Peek();
    return !(top && top->Is(PsType::Array)) || TakeMatrix(vm, array);
}

// What the function changes in the user's space comes before what the matrix does already.
void Prepend(CRV_PostscriptVM& vm, const CRV_Matrix3& step) {
    CRV_Matrix3& ctm = vm.Graphics().ctm;
    MatrixMultiplyInto(ctm, step, ctm);
}

bool MakeMatrix(CRV_PostscriptVM& vm) {
    const PsHeld<PsArray> matrix(vm.heap.Make<PsArray>(std::vector<PsObject>(6)));
    PsMatrixToArray({}, *matrix);
    vm.Push(matrix);
    return true;
}

bool InitMatrix(CRV_PostscriptVM& vm) {
    vm.Graphics().ctm = {};
    return true;
}

bool IdentityMatrix(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!TakeMatrix(vm, array)) return false;
    PsMatrixToArray({}, *array);
    vm.Push(array);
    return true;
}

bool DefaultMatrix(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!TakeMatrix(vm, array)) return false;
    vm.Push(array);
    return true;
}

bool CurrentMatrix(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!TakeMatrix(vm, array)) return false;
    PsMatrixToArray(vm.Graphics().ctm, *array);
    vm.Push(array);
    return true;
}

bool SetMatrix(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!TakeMatrix(vm, array)) return false;
    vm.Graphics().ctm = PsMatrixFromArray(*array);
    return true;
}

bool Concat(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!TakeMatrix(vm, array)) return false;
    Prepend(vm, PsMatrixFromArray(*array));
    return true;
}

CRV_Matrix3 Translation(double x, double y) {
    return {{1, 0, 0, 0, 1, 0, x, y, 1}};
}
CRV_Matrix3 Scaling(double x, double y) {
    return {{x, 0, 0, 0, y, 0, 0, 0, 1}};
}
CRV_Matrix3 Rotation(double degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    const double sine = std::sin(angle), cosine = std::cos(angle);
    return {{cosine, sine, 0, -sine, cosine, 0, 0, 0, 1}};
}

// Into the matrix when there is one, else into the page's own.
template <auto Step>
bool Change(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!TakeOptionalMatrix(vm, array)) return false;
    CRV_Matrix3 step;
    if constexpr (std::is_invocable_v<decltype(Step), double, double>) {
        double y = 0, x = 0;
        if (!vm.TakeAsReals(y, x)) return false;
        step = Step(x, y);
    } else {
        double value = 0;
        if (!vm.TakeAsReals(value)) return false;
        step = Step(value);
    }
    if (!array) {
        Prepend(vm, step);
        return true;
    }
    PsMatrixToArray(step, *array);
    vm.Push(array);
    return true;
}

enum class Inverse { No, Yes };
enum class Offset { No, Yes };

template <Inverse Undo, Offset OnlyDirection>
bool Transform(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    double y = 0, x = 0;
    if (!TakeOptionalMatrix(vm, array) || !vm.TakeAsReals(y, x)) return false;
    CRV_Matrix3 matrix = array ? PsMatrixFromArray(*array) : vm.Graphics().ctm;
    if (OnlyDirection == Offset::Yes) matrix[6] = matrix[7] = 0;
    if (Undo == Inverse::Yes && !PsInvert(matrix)) return vm.Fail(PsStatus::RangeCheck);
    MatrixTransformPoint(matrix, x, y);
    vm.PushReals({x, y});
    return true;
}

bool ConcatMatrix(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> result, second, first;
    if (!TakeMatrix(vm, result) || !TakeMatrix(vm, second) || !TakeMatrix(vm, first)) return false;
    CRV_Matrix3 product;
    MatrixMultiplyInto(product, PsMatrixFromArray(*first), PsMatrixFromArray(*second));
    PsMatrixToArray(product, *result);
    vm.Push(result);
    return true;
}

bool InvertMatrix(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> result, source;
    if (!TakeMatrix(vm, result) || !TakeMatrix(vm, source)) return false;
    CRV_Matrix3 matrix = PsMatrixFromArray(*source);
    if (!PsInvert(matrix)) return vm.Fail(PsStatus::RangeCheck);
    PsMatrixToArray(matrix, *result);
    vm.Push(result);
    return true;
}

constexpr PsOperator kOperators[] = {
    {"concat", Concat},
    {"concatmatrix", ConcatMatrix},
    {"currentmatrix", CurrentMatrix},
    {"defaultmatrix", DefaultMatrix},
    {"dtransform", Transform<Inverse::No, Offset::Yes>},
    {"identmatrix", IdentityMatrix},
    {"idtransform", Transform<Inverse::Yes, Offset::Yes>},
    {"initmatrix", InitMatrix},
    {"invertmatrix", InvertMatrix},
    {"itransform", Transform<Inverse::Yes, Offset::No>},
    {"matrix", MakeMatrix},
    {"rotate", Change<Rotation>},
    {"scale", Change<Scaling>},
    {"setmatrix", SetMatrix},
    {"transform", Transform<Inverse::No, Offset::No>},
    {"translate", Change<Translation>},
};

}  // namespace

CRV_Matrix3 PsMatrixFromArray(const PsArray& array) {
    const auto at = [&](std::size_t i) { return array[i].ToReal(); };
    return {{at(0), at(1), 0, at(2), at(3), 0, at(4), at(5), 1}};
}

void PsMatrixToArray(const CRV_Matrix3& matrix, PsArray& array) {
    std::size_t element = 0;
    for (const std::size_t i : {0, 1, 3, 4, 6, 7}) array.Put(element++, PsObject::Real(matrix[i]));
}

std::span<const PsOperator> PsMatrixOperators() {
    return kOperators;
}
