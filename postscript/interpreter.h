#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "postscript/graphics/graphics_state.h"
#include "postscript/language/composites.h"
#include "postscript/language/dictionary_stack.h"
#include "postscript/language/names.h"
#include "postscript/language/operand_stack.h"
#include "postscript/language/resources.h"
#include "postscript/language/scanner.h"

// Gets what a program paints: each colour before the outline that is painted in it.
class PsPainter {
public:
    virtual ~PsPainter() = default;
    virtual void SetColor(const PsColor& color) = 0;
    // Strokes that run into each other are one area, unless it is filled by the even-odd rule.
    virtual void FillPath(const PsPath& path, bool even_odd) = 0;
    // The width and the dashes are those on the page.
    virtual void StrokePath(const PsPath& path, double width, const PaintedDashes& dashes) = 0;
    // Until its end, only what lies inside of the path shows, or all again for an empty one.
    virtual void BeginClip(const PsPath& /*path*/, bool /*even_odd*/) {}
    virtual void EndClip() {}
    // A gradient over all that shows.
    virtual void PaintGradient() {}
};

// Why an operator failed, or what it asks those around it to end.
enum class PsStatus {
    None = 0,
    TypeCheck = 2,
    StackUnderflow = 3,
    RangeCheck = 6,
    Undefined = 7,
    Quit = 8,
    Exit = 9,
    Stop = 10
};

// Runs one program. Its paintings are all that comes out: there are no fonts, no files and no
// printer. Operators work on it directly.
class CRV_PostscriptVM {
public:
    CRV_PostscriptVM(std::string_view program, PsPainter& painter,
                     std::size_t steps = PsBudget::kMostSteps);

    // ---- running: all are false when the object failed

    // An object met in a program: names are looked up, procedures wait on the stack.
    bool Execute(const PsObject& object);
    // What a name stands for, or what an operator is given to run.
    bool Run(PsObject object);
    bool RunText(std::string_view program);
    // The text from where it stands to its end, for a program that runs a part of itself. Whoever
    // reads the text sets it.
    std::function<bool()> run_on;

    // The reason is kept; gives false.
    bool Fail(PsStatus status);
    // True while exit, stop or quit, or the end of the budget, passes out through procedures.
    [[nodiscard]] bool IsLeaving() const;
    // After a body failed: true when that was an exit, which ends here.
    [[nodiscard]] bool TakeExit();

    // ---- operands

    void Push(PsObject object) { operands.Push(std::move(object)); }
    template <class Composite>
    void Push(const PsHeld<Composite>& held) {
        operands.Push(held.Object());
    }
    void PushReals(std::initializer_list<double> values);
    void PushString(std::string text);
    void PushArray(std::vector<PsObject> elements);
    void PushDictionary(std::string name = {});

    // Of a name, a string, or anything that programs print.
    [[nodiscard]] std::string TextOf(const PsObject& object);

    // Takes operands off, the topmost first. Fails when one is missing or of another type: numbers
    // go into integers and reals, and a PsObject takes anything.
    template <class... Operands>
    [[nodiscard]] bool Take(Operands&... operand) {
        return (TakeOne(operand) && ...);
    }
    // The same with everything taken for a number.
    template <class... Reals>
    [[nodiscard]] bool TakeAsReals(Reals&... real) {
        return (TakeAsReal(real) && ...);
    }
    [[nodiscard]] bool TakeProcedure(PsHeld<PsArray>& procedure);

    // ---- graphics

    [[nodiscard]] PsGState& Graphics() { return gstates.back(); }
    void SaveGraphics(bool begins_save = false);
    // False when nothing was saved.
    bool RestoreGraphics();
    struct Paint {
        std::optional<PsColor> fill;
        std::optional<PsColor> stroke;
        bool even_odd = false;  // how it is filled
    };
    // Hands the path over, which is empty afterwards.
    void PaintPath(PsPath& path, const Paint& paint);
    // What is painted from now on shows only inside, until the graphics are restored.
    void ClipTo(const PsPath& path, bool even_odd);
    // From now on all shows again, until then.
    void EndClipping();
    void PaintGradient() { painter_.PaintGradient(); }
    // What is painted in between is one outline: a letter and its hole.
    void BeginCompound() { ++compound_depth_; }
    void EndCompound();
    // Paints what the program has left unfinished.
    void FinishCompound();

    PsBudget budget;
    PsHeap heap{budget};
    PsNames names{budget};
    PsStack operands{budget};
    PsDictStack dictionaries{heap, names};
    std::deque<PsGState> gstates;
    PsResources resources = PsMakeResources(heap, names, dictionaries);
    PsHeld<PsDictionary> halftone;
    PsText text;
    PsStatus last_error = PsStatus::None;
    bool packing_mode = false;
    bool lacks_pictures = false;  // the drawing has some, which aren't painted
    std::int32_t font_cache_limit = 13003;
    std::uint32_t random_state = 1;

private:
    void BeginClip(const PsPath& path, bool even_odd);
    [[nodiscard]] bool TakeOne(PsObject& operand);
    [[nodiscard]] bool TakeOne(bool& operand);
    [[nodiscard]] bool TakeOne(double& operand);
    [[nodiscard]] bool TakeOne(std::int32_t& operand);
    template <class Composite>
    [[nodiscard]] bool TakeOne(PsHeld<Composite>& operand) {
        PsObject object;
        if (!TakeOne(object)) return false;
        operand = PsHeld<Composite>(std::move(object));
        return operand || Fail(PsStatus::TypeCheck);
    }
    [[nodiscard]] bool TakeAsReal(double& operand);
    bool ExecuteName(PsName name);
    bool RunArray(const PsHeld<PsArray>& array);
    bool RunFile(PsFile& file);

    PsPainter& painter_;
    int depth_ = 0;
    int compound_depth_ = 0;
    PsPath compound_path_{budget};
    Paint compound_paint_;
};
