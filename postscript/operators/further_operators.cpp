#include <algorithm>

#include "postscript/interpreter.h"
#include "postscript/operators/color_spaces.h"
#include "postscript/operators/fonts.h"
#include "postscript/operators/gstate_settings.h"
#include "postscript/operators/matrix_array.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/pictures.h"
#include "postscript/operators/stack_effects.h"
#include "postscript/program_data.h"

namespace {

// ---- rectangles

// One as four numbers, or any number of them in an array.
bool TakeRectangles(CRV_PostscriptVM& vm, PsPath& path) {
    PsObject top;
    if (!vm.Take(top)) return false;
    std::vector<double> numbers;
    if (const PsArray* const array = top.As<PsArray>()) {
        for (std::size_t i = 0; i < array->Size(); ++i) numbers.push_back((*array)[i].ToReal());
    } else if (top.IsNumber()) {
        double width = 0, y = 0, x = 0;
        if (!vm.Take(width, y, x)) return false;
        numbers = {x, y, width, top.ToReal()};
    }
    vm.budget.Work(numbers.size());
    const PsGState& graphics = vm.Graphics();
    for (std::size_t i = 0; i + 4 <= numbers.size(); i += 4) {
        const double x = numbers[i], y = numbers[i + 1];
        const double width = numbers[i + 2], height = numbers[i + 3];
        path.MoveTo(graphics.OnPage({x, y}));
        path.LineTo(graphics.OnPage({x + width, y}));
        path.LineTo(graphics.OnPage({x + width, y + height}));
        path.LineTo(graphics.OnPage({x, y + height}));
        path.Close();
    }
    return true;
}

bool FillRectangles(CRV_PostscriptVM& vm) {
    PsPath path(vm.budget);
    if (!TakeRectangles(vm, path)) return false;
    vm.PaintPath(path, {.fill = vm.Graphics().color, .stroke = {}, .even_odd = false});
    return true;
}

bool StrokeRectangles(CRV_PostscriptVM& vm) {
    PsPath path(vm.budget);
    // A matrix for the pen may stand above them.
    const PsObject* const top = vm.operands.Peek();
    const PsObject* const below = vm.operands.Peek(1);
    const PsArray* const matrix = top ? top->As<PsArray>() : nullptr;
    if (matrix && matrix->Size() == 6 && below && (below->IsNumber() || below->Is(PsType::Array))) {
        vm.operands.Drop(1);
    }
    if (!TakeRectangles(vm, path)) return false;
    vm.PaintPath(path, {.fill = {}, .stroke = vm.Graphics().color, .even_odd = false});
    return true;
}

bool ClipRectangles(CRV_PostscriptVM& vm) {
    PsPath path(vm.budget);
    if (!TakeRectangles(vm, path)) return false;
    vm.ClipTo(path, false);
    vm.Graphics().path.Clear();
    return true;
}

bool ViewRectangles(CRV_PostscriptVM& vm) {
    PsPath unused(vm.budget);
    if (!TakeRectangles(vm, unused)) return false;
    vm.Graphics().path.Clear();
    return true;
}

// ---- forms and patterns

// A drawing that a program keeps to repeat it.
bool DrawForm(CRV_PostscriptVM& vm) {
    PsHeld<PsDictionary> form;
    if (!vm.Take(form)) return false;
    const PsObject* const paint = form->Find(vm.names.Get("PaintProc"));
    if (!paint || !paint->IsProcedure()) return vm.Fail(PsStatus::TypeCheck);
    const PsObject procedure = *paint;
    vm.SaveGraphics();
    const PsObject* const matrix = form->Find(vm.names.Get("Matrix"));
    if (const PsArray* const array = matrix ? matrix->As<PsArray>() : nullptr;
        array && array->Size() >= 6) {
        CRV_Matrix3& ctm = vm.Graphics().ctm;
        MatrixMultiplyInto(ctm, PsMatrixFromArray(*array), ctm);
    }
    vm.Graphics().path.Clear();
    vm.Push(form);
    const bool drawn = vm.Run(procedure);
    vm.RestoreGraphics();
    return drawn;
}

bool MakePattern(CRV_PostscriptVM& vm) {
    PsObject matrix, pattern;
    if (!vm.Take(matrix, pattern)) return false;
    vm.Push(std::move(pattern));
    return true;
}

bool SetPattern(CRV_PostscriptVM& vm) {
    PsObject pattern;
    if (!vm.Take(pattern)) return false;
    const PsDictionary* const dictionary = pattern.As<PsDictionary>();
    const PsObject* const paint =
        dictionary ? dictionary->Find(vm.names.Get("PaintType")) : nullptr;
    constexpr std::int32_t kWithoutColors = 2;
    // The parts of a colour stand below.
    if (paint && paint->ToInteger() == kWithoutColors)
        return PsTakeColor(vm, vm.Graphics().color_space);
    vm.Graphics().color = kPsPatternColor;
    return true;
}

// ---- the rest

bool MakePackedArray(CRV_PostscriptVM& vm) {
    std::int32_t count = 0;
    if (!vm.Take(count)) return false;
    if (count < 0 || static_cast<std::size_t>(count) > vm.operands.Size()) {
        return vm.Fail(PsStatus::RangeCheck);
    }
    vm.PushArray(vm.operands.PopMany(static_cast<std::size_t>(count)));
    return true;
}

bool ClearDictionaries(CRV_PostscriptVM& vm) {
    while (vm.dictionaries.Pop()) {
    }
    return true;
}

bool FindEncoding(CRV_PostscriptVM& vm) {
    return PsTakeOnly<1>(vm) && PsEncoding(vm);
}

bool PushMark(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Mark(PsMark::Array));
    return true;
}

// As many as setcacheparams takes.
bool CacheParameters(CRV_PostscriptVM& vm) {
    PushMark(vm);
    for (int i = 0; i < 3; ++i) vm.Push(PsObject::Integer(0));
    return true;
}

bool ClearToMark(CRV_PostscriptVM& vm) {
    vm.operands.ClearToMark();
    return true;
}

// A font's outlines stand encrypted in the program's text. They would have used up the font below
// the file, and end with a mark for what follows them.
bool PassEncrypted(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<1>(vm)) return false;
    if (const PsObject* const font = vm.operands.Peek(); font && font->Is(PsType::Dictionary)) {
        vm.operands.Drop(1);
    }
    PsSkipEncrypted(vm);
    vm.Push(PsObject::Mark(PsMark::Array));
    return true;
}

// False once a filter has been read.
bool Status(CRV_PostscriptVM& vm) {
    PsObject file;
    if (!vm.Take(file)) return false;
    const PsFile* const open = file.As<PsFile>();
    vm.Push(PsObject::Boolean(open && (open->is_program || open->data)));
    return true;
}

bool Product(CRV_PostscriptVM& vm) {
    vm.PushString("Vexora");
    return true;
}

constexpr PsOperator kOperators[] = {
    {"ISOLatin1Encoding", PsEncoding},
    {"UserObjects", PsAnswerDictionary<0>},
    {"cleardictstack", ClearDictionaries},
    {"cliprestore", PsEndClipping},
    {"clipsave", PsNoEffect},
    {"colorimage", PsPassColorImage},
    {"composefont", PsAnswerDictionary<3>},
    {"currentcacheparams", CacheParameters},
    {"currentcolorrendering", PsAnswerDictionary<0>},
    {"currentdevparams", PsAnswerDictionary<1>},
    {"currentobjectformat", PsAnswerInteger<0, 0>},
    {"currentoverprint", PsAnswerBoolean<0, false>},
    {"currentshared", PsAnswerBoolean<0, false>},
    {"currentsmoothness", PsAnswerInteger<0, 1>},
    {"currenttrapparams", PsAnswerDictionary<0>},
    {"currentuserparams", PsAnswerDictionary<0>},
    {"defineuserobject", PsTakeOnly<2>},
    {"deletefile", PsTakeOnly<1>},
    {"eexec", PassEncrypted},
    {"eoviewclip", PsNoEffect},
    {"execform", DrawForm},
    {"execuserobject", PsTakeOnly<1>},
    {"filenameforall", PsTakeOnly<3>},
    {"findcolorrendering", PsAnswerBoolean<0, false>},
    {"findencoding", FindEncoding},
    {"gcheck", PsAnswerBoolean<1, true>},
    {"glyphshow", PsTakeOnly<1>},
    {"initviewclip", PsNoEffect},
    {"instroke", PsAnswerOutside<0>},
    {"inueofill", PsAnswerOutside<1>},
    {"inufill", PsAnswerOutside<1>},
    {"inustroke", PsAnswerOutside<1>},
    {"makepattern", MakePattern},
    {"packedarray", MakePackedArray},
    {"printobject", PsTakeOnly<2>},
    {"product", Product},
    {"prompt", PsNoEffect},
    {"realtime", PsAnswerInteger<0, 0>},
    {"rectclip", ClipRectangles},
    {"rectfill", FillRectangles},
    {"rectstroke", StrokeRectangles},
    {"rectviewclip", ViewRectangles},
    {"renamefile", PsTakeOnly<2>},
    {"revision", PsAnswerInteger<0, 1>},
    {"rootfont", PsAnswerDictionary<0>},
    {"scheck", PsAnswerBoolean<1, false>},
    {"serialnumber", PsAnswerInteger<0, 0>},
    {"selectfont", PsTakeOnly<2>},
    {"setbbox", PsTakeOnly<4>},
    {"setblackgeneration", PsTakeOnly<1>},
    {"setcharwidth", PsTakeOnly<2>},
    {"setcolorrendering", PsTakeOnly<1>},
    {"setdevparams", PsTakeOnly<2>},
    {"setfileposition", PsTakeOnly<2>},
    {"setobjectformat", PsTakeOnly<1>},
    {"setpattern", SetPattern},
    {"setshared", PsTakeOnly<1>},
    {"setsmoothness", PsTakeOnly<1>},
    {"setsystemparams", PsTakeOnly<1>},
    {"settrapparams", PsTakeOnly<1>},
    {"setucacheparams", ClearToMark},
    {"setundercolorremoval", PsTakeOnly<1>},
    {"setvmthreshold", PsTakeOnly<1>},
    {"startjob", PsAnswerBoolean<2, false>},
    {"status", Status},
    {"uappend", PsTakeOnly<1>},
    {"ucache", PsNoEffect},
    {"ucachestatus", PushMark},
    {"undefinefont", PsTakeOnly<1>},
    {"undefineuserobject", PsTakeOnly<1>},
    {"upath", PsAnswerProcedure<1>},
    {"ustroke", PsTakeOnly<1>},
    {"ustrokepath", PsTakeOnly<1>},
    {"viewclip", PsNoEffect},
    {"viewclippath", PsNoEffect},
    {"vmreclaim", PsTakeOnly<1>},
    {"writeobject", PsTakeOnly<3>},
};

}  // namespace

std::span<const PsOperator> PsFurtherOperators() {
    return kOperators;
}
