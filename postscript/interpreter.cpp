/*
 * Runs a program's objects against the operand stack, the dictionaries and the graphics states,
 * and passes what it paints to the painter. Execute handles objects as they are met and Run those
 * that are called; both lead through names, arrays, files and text back to Execute. Failures
 * travel as a false result with the reason in last_error, which also carries exit, stop and quit
 * outwards. Work and memory are charged to one budget, and once it is spent the running calls
 * unwind.
 */
#include "postscript/interpreter.h"

#include "postscript/program_data.h"

namespace {

// Nested arrays, files and texts each use native stack, so endless recursion has to end in a
// failure before that runs out.
constexpr int kDeepest = 1000;
// What painting costs besides reading the outline.
constexpr std::size_t kShapeBytes = 1500;
constexpr std::size_t kNodeBytes = 64;
constexpr std::size_t kShapeSteps = 30;
constexpr std::size_t kSaveSteps = 4;
constexpr std::size_t kTextSteps = 10;

// One call inside another.
class Level {
public:
    explicit Level(int& depth) : depth_(depth) { ++depth_; }
    ~Level() { --depth_; }
    Level(const Level&) = delete;
    Level& operator=(const Level&) = delete;

private:
    int& depth_;
};

}  // namespace

CRV_PostscriptVM::CRV_PostscriptVM(std::string_view program, PsPainter& painter, std::size_t steps)
    : budget(steps), text{program}, painter_(painter) {
    // Graphics() takes the last state, so there must be one from the start; RestoreGraphics keeps
    // the bottom one.
    gstates.emplace_back(budget);
}

// A procedure met here is pushed, while Run would start it. After "/sq {dup mul} def", the braces
// have only put an array on the stack; meeting sq looks it up and runs that array.
bool CRV_PostscriptVM::Execute(const PsObject& object) {
    budget.Work(1);
    if (object.IsExecutable() && object.Is(PsType::Name)) return ExecuteName(object.AsName());
    if (budget.Spent()) return false;
    if (object.IsExecutable() && object.Is(PsType::Operator)) return object.AsOperator().run(*this);
    Push(object);
    return true;
}

// A name may stand for another one. One without a meaning waits on the stack: some operators can
// use it.
bool CRV_PostscriptVM::ExecuteName(PsName name) {
    // Follows names in a loop instead of by recursion. Two names that stand for each other would
    // go round forever, but each turn costs a step, so the budget ends it.
    while (!budget.Spent()) {
        const PsObject* const value = dictionaries.Meaning(name);
        if (!value) {
            Push(PsObject::Name(name, true));
            return true;
        }
        // Run takes its object by value, so the program may redefine the name meanwhile.
        if (!value->Is(PsType::Name) || !value->IsExecutable()) return Run(*value);
        name = value->AsName();
        budget.Work(1);
    }
    return false;
}

bool CRV_PostscriptVM::Run(PsObject object) {
    if (object.IsExecutable()) {
        if (const PsName name = object.AsName()) return ExecuteName(name);
        if (object.Is(PsType::Operator)) return object.AsOperator().run(*this);
        if (object.Is(PsType::Array)) return RunArray(PsHeld<PsArray>(std::move(object)));
        if (const PsString* const string = object.As<PsString>()) return RunText(string->Text());
        if (PsFile* const file = object.As<PsFile>()) return RunFile(*file);
    }
    Push(std::move(object));
    return true;
}

bool CRV_PostscriptVM::RunArray(const PsHeld<PsArray>& array) {
    if (depth_ == kDeepest) return Fail(PsStatus::RangeCheck);
    const Level level(depth_);
    budget.Work(1);
    // The program may change the array while it runs.
    for (std::size_t i = 0; i < array->Size(); ++i) {
        // Copied, and the size is read anew each time, because the element may be replaced while
        // it runs.
        const PsObject element = (*array)[i];
        // An ordinary failure skips just this element, unless the array is marked to end there.
        // Exit, stop, quit and a spent budget always end it.
        if (!Execute(element) && (array->ends_at_failure || IsLeaving())) return false;
    }
    // True even if some elements failed; their reason stays in last_error.
    return !budget.Spent();
}

bool CRV_PostscriptVM::RunFile(PsFile& file) {
    if (depth_ == kDeepest) return Fail(PsStatus::RangeCheck);
    const Level level(depth_);
    return PsRunData(*this, file);
}

bool CRV_PostscriptVM::RunText(std::string_view program) {
    if (depth_ == kDeepest) return Fail(PsStatus::RangeCheck);
    const Level level(depth_);
    // The view may point into a string that the program changes while it runs, so the scanner
    // reads a copy. 160 characters cost 10 + 160 / 16 = 20 steps.
    const std::string kept(program);
    budget.Work(kTextSteps + kept.size() / kTextPerStep);
    PsText part{kept};
    PsScanner scanner(part, heap, names, dictionaries);
    while (true) {
        const PsScanner::Token token = scanner.Next();
        if (token.kind == PsScanner::Token::Kind::End) return true;
        // Unlike in an array, the first failure ends the text.
        if (token.kind == PsScanner::Token::Kind::Object && !Execute(token.object)) return false;
    }
}

bool CRV_PostscriptVM::Fail(PsStatus status) {
    last_error = status;
    return false;
}

bool CRV_PostscriptVM::IsLeaving() const {
    return budget.Spent() || last_error == PsStatus::Exit || last_error == PsStatus::Stop ||
           last_error == PsStatus::Quit;
}

// Clears the status, so that the loop which takes the exit doesn't pass it on to those around it.
// A spent budget is never taken for an exit.
bool CRV_PostscriptVM::TakeExit() {
    if (budget.Spent() || last_error != PsStatus::Exit) return false;
    last_error = PsStatus::None;
    return true;
}

void CRV_PostscriptVM::PushReals(std::initializer_list<double> values) {
    for (const double value : values) Push(PsObject::Real(value));
}

void CRV_PostscriptVM::PushString(std::string text) {
    budget.Work(text.size() / kTextPerStep);
    Push(PsObject(heap.Make<PsString>(std::move(text))));
}

void CRV_PostscriptVM::PushArray(std::vector<PsObject> elements) {
    budget.Work(elements.size());
    Push(PsObject(heap.Make<PsArray>(std::move(elements))));
}

void CRV_PostscriptVM::PushDictionary(std::string name) {
    Push(PsObject(heap.Make<PsDictionary>(std::move(name))));
}

std::string CRV_PostscriptVM::TextOf(const PsObject& object) {
    std::string text = object.ToText();
    budget.Work(text.size() / kTextPerStep);
    return text;
}

// The typed versions below build on this one and check the type after popping, so an operand of
// the wrong type is gone from the stack when they fail.
bool CRV_PostscriptVM::TakeOne(PsObject& operand) {
    if (operands.Size() == 0) return Fail(PsStatus::StackUnderflow);
    operand = operands.Pop();
    return true;
}

bool CRV_PostscriptVM::TakeOne(bool& operand) {
    PsObject object;
    if (!TakeOne(object)) return false;
    operand = object.ToInteger() != 0;
    return object.Is(PsType::Boolean) || Fail(PsStatus::TypeCheck);
}

bool CRV_PostscriptVM::TakeOne(double& operand) {
    PsObject object;
    if (!TakeOne(object)) return false;
    operand = object.ToReal();
    return object.IsNumber() || Fail(PsStatus::TypeCheck);
}

bool CRV_PostscriptVM::TakeOne(std::int32_t& operand) {
    PsObject object;
    if (!TakeOne(object)) return false;
    operand = object.ToInteger();
    return object.IsNumber() || Fail(PsStatus::TypeCheck);
}

// Fails only when the stack is empty; the type isn't checked.
bool CRV_PostscriptVM::TakeAsReal(double& operand) {
    PsObject object;
    if (!TakeOne(object)) return false;
    operand = object.ToReal();
    return true;
}

bool CRV_PostscriptVM::TakeProcedure(PsHeld<PsArray>& procedure) {
    // The flag is read only after a successful take, when there is an array to ask.
    return TakeOne(procedure) && (procedure->executable || Fail(PsStatus::TypeCheck));
}

void CRV_PostscriptVM::SaveGraphics(bool begins_save) {
    budget.Take(sizeof(PsGState));
    // Too many saved states use up all remaining steps, which ends the run.
    budget.Work(gstates.size() < kPsMostElements ? kSaveSteps : SIZE_MAX);
    gstates.push_back(PsGState(gstates.back()));
    // Set each time, since the copy brings along the flag of the state below.
    gstates.back().begins_save = begins_save;
}

bool CRV_PostscriptVM::RestoreGraphics() {
    if (gstates.size() == 1) return false;
    // Clip counts are carried over by each save, so the difference between the two states is what
    // was added since. With 3 clips here and 1 below, the painter ends 2. They must be read before
    // the state is popped.
    const std::size_t clips = gstates.back().clips, bytes = gstates.back().clip_bytes;
    gstates.pop_back();
    budget.GiveBack(sizeof(PsGState) + bytes - gstates.back().clip_bytes);
    for (std::size_t i = gstates.back().clips; i < clips; ++i) painter_.EndClip();
    return true;
}

void CRV_PostscriptVM::ClipTo(const PsPath& path, bool even_odd) {
    // An empty path would tell the painter to show everything, so it is ignored here; EndClipping
    // passes one on purpose.
    if (path.CountPoints() > 0) BeginClip(path, even_odd);
}

void CRV_PostscriptVM::EndClipping() {
    // Showing all again is itself a clip laid over the others, and the restore ends it like them.
    // Without clips there is nothing to lift.
    if (Graphics().clips > 0) BeginClip(PsPath(budget), false);
}

void CRV_PostscriptVM::BeginClip(const PsPath& path, bool even_odd) {
    const std::size_t points = path.CountPoints();
    const std::size_t bytes = kShapeBytes + points * kNodeBytes;
    budget.Take(bytes);
    budget.Work(kShapeSteps + points);
    // Leaves before counting, so the count matches the clips that the painter has begun. A path of
    // 4 points takes 1500 + 4 * 64 = 1756 bytes and 34 steps.
    if (budget.Spent()) return;
    ++Graphics().clips;
    Graphics().clip_bytes += bytes;
    painter_.BeginClip(path, even_odd);
}

void CRV_PostscriptVM::PaintPath(PsPath& path, const Paint& paint) {
    if (compound_depth_ > 0) {
        compound_path_.Append(path);
        // The paint of the last part is used for the whole compound.
        compound_paint_ = paint;
        path.Clear();
        return;
    }
    // The painted outline stays with the painter.
    const std::size_t points = path.CountPoints();
    if (points == 0) return path.Clear();
    budget.Take(kShapeBytes + points * kNodeBytes);
    budget.Work(kShapeSteps + points);
    if (budget.Spent()) return;
    // The fill goes first, so that the stroke lies on top of it.
    if (paint.fill) {
        painter_.SetColor(*paint.fill);
        painter_.FillPath(path, paint.even_odd);
    }
    if (paint.stroke) {
        painter_.SetColor(*paint.stroke);
        // The line width is in user units and the painter wants it on the page: width 3 at an
        // enlargement of 2 becomes 6. For a compound, the settings in force at its end count.
        const double enlargement = MatrixEnlargement(Graphics().ctm);
        painter_.StrokePath(path, Graphics().line_width * enlargement,
                            Graphics().dashes.EnlargedBy(enlargement));
    }
    path.Clear();
}

void CRV_PostscriptVM::EndCompound() {
    // An end without a beginning is ignored, and inner ends only count down. The depth must be 0
    // before PaintPath is called, or it would append the compound to itself instead of painting
    // it.
    if (compound_depth_ == 0 || --compound_depth_ > 0) return;
    PaintPath(compound_path_, compound_paint_);
    compound_paint_ = {};
}

void CRV_PostscriptVM::FinishCompound() {
    if (compound_depth_ == 0) return;
    // Drops all open levels but one, so that a single end paints the compound.
    compound_depth_ = 1;
    EndCompound();
}
