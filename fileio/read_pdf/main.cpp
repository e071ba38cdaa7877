// Reads the first page of a PDF file:  read_pdf FILE
// The painted paths go to the standard output, as pdf_output.h tells. This is a program of its own,
// since damaged files can use up its memory or end it.

#include <openssl/provider.h>
#include <podofo/podofo.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "fileio/painted_dashes.h"
#include "fileio/pdf/pdf_output.h"
#include "fileio/read_pdf/forms.h"
#include "fileio/read_pdf/layers.h"
#include "fileio/read_pdf/matrix.h"
#include "fileio/read_pdf/page_path.h"
#include "fileio/read_pdf/page_view.h"
#include "fileio/read_pdf/paint.h"
#include "fileio/read_pdf/put_record.h"
#include "fileio/read_pdf/rights.h"

namespace {

using PoDoFo::PdfObject;
using PoDoFo::PdfVariant;

struct State {
    Matrix matrix;
    Paint fill = {}, stroke = {};
    bool fill_shows = true, stroke_shows = true;  // it isn't wholly transparent
    bool fill_is_clear = false;                   // something shines through
    double line_width = 1;
    PaintedDashes dashes = {};
    int text_mode = 0;        // as it is written
    int clips = 0;            // that have begun
    bool is_clipped = false;  // by more than the page
    bool is_clipped_by_text = false;
};

// Forms (form XObjects) are drawings inside the drawing. Groups among them are mostly what is
// half-transparent as a whole, like shadows, which nobody wants to cut. They are only drawn for a
// page that has nothing else but gradients.
class PageReader {
public:
    PageReader(PoDoFo::PdfPage& page, const PdfLayers& layers)
        : page_(page), view_(page), layers_(layers) {}

    // False for a page with more words.
    bool Read(std::size_t most_words) {
        words_left_ = most_words;
        if (view_.HasSize()) PutPage();
        is_searching_ = true;
        if (!ReadPage()) return false;
        is_searching_ = false;
        draws_forms_ = !has_shapes_;
        if (!ReadPage()) return false;
        if (!draws_forms_) lacks_shapes_ = HasShapesInForms();
        if (lacks_shapes_) Put(PdfOutput::NotWhole, {});
        if (lacks_pictures_) Put(PdfOutput::NoPictures, {});
        if (lacks_letters_) Put(PdfOutput::NoTexts, {});
        // What stays out stands on the page, too: a white page with nothing else is its paper.
        if (lacks_pictures_ || lacks_letters_) Put(PdfOutput::Paint, {-1, -1, 0, 0, 0});
        Put(PdfOutput::End, {});
        return true;
    }

private:
    bool ReadPage() {
        states_ = {{view_.Place()}};
        hidden_.clear();
        resources_ = page_.GetResources();
        PoDoFo::PdfContentsTokenizer tokens(&page_);
        const bool is_whole = ReadWords(tokens);
        EndClips(0);
        return is_whole;
    }

    void PutPage() const {
        PdfOutput::Record record = PdfOutput::Move;
        for (const Point corner : view_.Corners())
            Put(std::exchange(record, PdfOutput::Line), {corner.x, corner.y});
        Put(PdfOutput::Close, {});
        Put(PdfOutput::BeginClip, {0});
    }

    bool ReadWords(PoDoFo::PdfContentsTokenizer& tokens) {
        constexpr std::size_t kMostOperands = 10'000;
        PoDoFo::EPdfContentsType type;
        const char* keyword = nullptr;
        PdfVariant variant;
        while (!(is_searching_ && has_shapes_) && tokens.ReadNext(type, keyword, variant)) {
            if (words_left_ == 0) return false;
            --words_left_;
            if (operands_.size() == kMostOperands) operands_.clear();
            if (type == PoDoFo::ePdfContentsType_Variant) {
                operands_.push_back(variant);
            } else if (type == PoDoFo::ePdfContentsType_Keyword) {
                Run(keyword);
                operands_.clear();
            }
        }
        return true;
    }

    using Operator = void (PageReader::*)();
    static const std::map<std::string_view, Operator>& Operators();

    // Operators that lack operands are passed over.
    void Run(std::string_view keyword) {
        const auto known = Operators().find(keyword);
        if (known == Operators().end()) return;
        try {
            (this->*known->second)();
        } catch (const PoDoFo::PdfError&) {
        }
    }

    // The last `count` operands.
    template <std::size_t Count>
    std::array<double, Count> Numbers() const {
        if (operands_.size() < Count) throw PoDoFo::PdfError(PoDoFo::ePdfError_InvalidDataType);
        std::array<double, Count> numbers;
        for (std::size_t i = 0; i < Count; ++i)
            numbers[i] = operands_[operands_.size() - Count + i].GetReal();
        return numbers;
    }

    [[nodiscard]] Point Map(double x, double y) const { return states_.back().matrix.Map(x, y); }

    void Add(PdfOutput::Record record, std::initializer_list<Point> points, Point pen) {
        path_.Add(record, points);
        pen_ = pen;
    }
    void AddCurve(double x1, double y1, double x2, double y2, double x3, double y3) {
        Add(PdfOutput::Curve, {Map(x1, y1), Map(x2, y2), Map(x3, y3)}, {x3, y3});
    }

    void MoveTo() {
        const auto [x, y] = Numbers<2>();
        Add(PdfOutput::Move, {Map(x, y)}, {x, y});
    }
    void LineTo() {
        const auto [x, y] = Numbers<2>();
        Add(PdfOutput::Line, {Map(x, y)}, {x, y});
    }
    void CurveTo() {
        const auto [x1, y1, x2, y2, x3, y3] = Numbers<6>();
        AddCurve(x1, y1, x2, y2, x3, y3);
    }
    void CurveFromPen() {
        const auto [x2, y2, x3, y3] = Numbers<4>();
        AddCurve(pen_.x, pen_.y, x2, y2, x3, y3);
    }
    void CurveIntoEnd() {
        const auto [x1, y1, x3, y3] = Numbers<4>();
        AddCurve(x1, y1, x3, y3, x3, y3);
    }
    void Rectangle() {
        const auto [x, y, width, height] = Numbers<4>();
        Add(PdfOutput::Move, {Map(x, y)}, {x, y});
        Add(PdfOutput::Line, {Map(x + width, y)}, {x, y});
        Add(PdfOutput::Line, {Map(x + width, y + height)}, {x, y});
        Add(PdfOutput::Line, {Map(x, y + height)}, {x, y});
        Close();
    }
    void Close() { path_.Close(); }

    // ---- painting

    void PutPath(bool fills, bool strokes, bool even_odd = false) {
        fills = fills && states_.back().fill_shows;
        strokes = strokes && states_.back().stroke_shows;
        if ((!fills && !strokes) || IsHidden()) return EndPath();
        // Many programs paint the paper, too.
        if (!strokes && states_.back().fill.color == MakeColor(1, 1, 1) &&
            !(is_searching_ && IsInForm()) && FillsPage()) {
            PaintGradient();
            return EndPath();
        }
        has_shapes_ |= path_.LeadsOn();
        if (!is_searching_ && !path_.IsEmpty()) {
            path_.PutSteps();
            const State& state = states_.back();
            const double enlargement = state.matrix.Enlargement();
            if (strokes)
                for (const double length : state.dashes.Lengths())
                    Put(PdfOutput::Dash, {length * enlargement});
            Put(PdfOutput::Paint, {fills ? state.fill.color : -1, strokes ? state.stroke.color : -1,
                                   even_odd ? 1.0 : 0.0, state.line_width * enlargement,
                                   state.fill.is_pattern || state.fill_is_clear ? 0.0 : 1.0});
        }
        EndPath();
    }
    void Stroke() { PutPath(false, true); }
    void Fill() { PutPath(true, false); }
    void FillEvenOdd() { PutPath(true, false, true); }
    template <bool EvenOdd>
    void FillAndStroke() {
        PutPath(true, true, EvenOdd);
    }
    void CloseAndStroke() {
        Close();
        Stroke();
    }
    template <bool EvenOdd>
    void CloseFillAndStroke() {
        Close();
        FillAndStroke<EvenOdd>();
    }

    // ---- clipping

    template <bool EvenOdd>
    void Clip() {
        clips_ = true;
        clips_even_odd_ = EvenOdd;
    }
    // A path clips what comes behind it, whether it was painted or not.
    void EndPath() {
        if (clips_ && path_.LeadsOn()) BeginClip();
        DropPath();
    }
    void DropPath() {
        path_.Clear();
        clips_ = false;
    }
    void BeginClip() {
        states_.back().is_clipped |= !FillsPage();
        if (is_searching_) return;
        ++states_.back().clips;
        path_.PutSteps();
        Put(PdfOutput::BeginClip, {clips_even_odd_ ? 1.0 : 0.0});
    }
    // Until there are as many as before.
    void EndClips(int before) {
        for (int& clips = states_.back().clips; clips > before; --clips)
            Put(PdfOutput::EndClip, {});
    }
    [[nodiscard]] bool FillsPage() const {
        return view_.HasSize() && path_.IsRectangleAround(view_.Corners());
    }

    void PaintGradient() {
        const State& state = states_.back();
        if (!state.fill_shows || IsHidden()) return;
        if (state.is_clipped_by_text) {
            lacks_letters_ = true;
            return;
        }
        // On the page it is mostly the ground for what the forms show.
        has_shapes_ |= state.is_clipped && IsInForm();
        if (!is_searching_) Put(PdfOutput::Gradient, {});
    }

    // ---- texts

    static constexpr int kTextModes = 4;  // as many again clip what comes behind the text, too
    void SetTextMode() {
        const auto [mode] = Numbers<1>();
        states_.back().text_mode = static_cast<int>(std::clamp(mode, 0.0, 2.0 * kTextModes - 1));
        states_.back().is_clipped_by_text |= mode >= kTextModes;
    }
    // Scanned pages have a text that is only there to be searched.
    [[nodiscard]] bool TextShows() const {
        const State& state = states_.back();
        const bool shows[kTextModes] = {state.fill_shows, state.stroke_shows,
                                        state.fill_shows || state.stroke_shows, false};
        return shows[state.text_mode % kTextModes] && !IsHidden();
    }
    // Empty paragraphs hold spaces: the third glyph where two bytes tell each.
    static bool HasLetters(const PdfVariant& text) {
        if (text.IsArray()) return std::ranges::any_of(text.GetArray(), HasLetters);
        if (!text.IsString() && !text.IsHexString()) return false;
        const PoDoFo::PdfString& codes = text.GetString();
        std::string_view rest(codes.GetString(), static_cast<std::size_t>(codes.GetLength()));
        constexpr std::string_view kWideSpace("\0\3", 2);
        while (rest.starts_with(kWideSpace)) rest.remove_prefix(kWideSpace.size());
        return rest.find_first_not_of(' ') != std::string_view::npos;
    }
    void LeaveOutText() {
        lacks_letters_ |= TextShows() && !operands_.empty() && HasLetters(operands_.back());
    }

    // ---- layers

    // Layers are among the parts of a page that programs mark.
    [[nodiscard]] bool IsHidden() const { return !hidden_.empty() && hidden_.back(); }
    void BeginMarked() { hidden_.push_back(IsHidden()); }
    void BeginLayer() {
        const bool is_layer = operands_.size() > 1 && operands_.front().IsName() &&
                              operands_.front().GetName() == "OC";
        hidden_.push_back(IsHidden() || (is_layer && !layers_.Show(FindResource("Properties"))));
    }
    void EndMarked() {
        if (!hidden_.empty()) hidden_.pop_back();
    }

    // ---- forms

    void LeaveOutPicture() { lacks_pictures_ |= states_.back().fill_shows && !IsHidden(); }

    void DrawForm() {
        const PdfObject* const form = FindResource("XObject");
        if (!form || !form->HasStream() || !states_.back().fill_shows || IsHidden() ||
            !layers_.Show(form->GetIndirectKey("OC")))
            return;
        const PdfObject* const kind = form->GetIndirectKey("Subtype");
        if (!kind || !kind->IsName()) return;
        if (kind->GetName() == "Image") return LeaveOutPicture();
        if (kind->GetName() != "Form") return;
        if (forms_.IsGradient(*form)) return PaintGradient();
        const bool is_group = form->GetIndirectKey("Group");
        if (draws_forms_ || (!is_group && !is_searching_)) {
            ReadForm(*form);
        } else if ((is_group || IsInForm()) && known_forms_.insert(form).second) {
            left_out_.push_back(form);
        }
    }

    // Those that were left out, and what they show in turn. Texts and pictures don't count.
    bool HasShapesInForms() {
        is_searching_ = true;
        has_shapes_ = false;
        states_ = {{}};
        for (std::size_t i = 0; i < left_out_.size() && !has_shapes_; ++i) ReadForm(*left_out_[i]);
        return has_shapes_ || lacks_shapes_;
    }

    [[nodiscard]] bool IsInForm() const { return !open_forms_.empty(); }
    void ReadForm(const PdfObject& form) {
        constexpr std::size_t kDeepest = 20;
        // What shows itself would never end.
        if (std::ranges::find(open_forms_, &form) != open_forms_.end()) return;
        std::vector<State> around = std::exchange(states_, {states_.back()});
        const PdfObject* const resources_around = resources_;
        const std::size_t marks_around = hidden_.size();
        open_forms_.push_back(&form);
        DropPath();
        try {
            if (open_forms_.size() > kDeepest || !ReadWordsOf(form)) lacks_shapes_ = true;
        } catch (const PoDoFo::PdfError&) {
            lacks_shapes_ = true;
        } catch (const std::bad_alloc&) {
            lacks_shapes_ = true;
        }
        open_forms_.pop_back();
        resources_ = resources_around;
        EndClips(around.back().clips);
        states_ = std::move(around);
        hidden_.resize(marks_around);
        DropPath();
    }

    bool ReadWordsOf(const PdfObject& form) {
        const PdfObject* const own = form.GetIndirectKey("Resources");
        resources_ = own ? own : page_.GetResources();
        if (const PdfObject* const place = form.GetIndirectKey("Matrix");
            place && place->IsArray()) {
            operands_.assign(place->GetArray().begin(), place->GetArray().end());
            Run("cm");
        }
        operands_.clear();
        // A group is half-transparent as a whole, not each of its shapes.
        if (form.GetIndirectKey("Group")) states_.back().stroke_shows = true;
        const std::string text = forms_.Unpack(form);
        PoDoFo::PdfContentsTokenizer tokens(text.data(), static_cast<long>(text.size()));
        return ReadWords(tokens);
    }

    // ---- state

    void Concatenate() {
        const auto [a, b, c, d, e, f] = Numbers<6>();
        states_.back().matrix = Multiply({a, b, c, d, e, f}, states_.back().matrix);
    }
    // What the last operand names.
    [[nodiscard]] const PdfObject* FindResource(const char* kind) const {
        if (!resources_ || operands_.empty() || !operands_.back().IsName()) return nullptr;
        const PdfObject* const all = resources_->GetIndirectKey(kind);
        return all ? all->GetIndirectKey(operands_.back().GetName()) : nullptr;
    }
    void SetLineWidth() { states_.back().line_width = Numbers<1>().front(); }
    // Behind their lengths stands where in them a line begins.
    void SetDashes() {
        if (operands_.size() > 1) TakeDashes(operands_[operands_.size() - 2]);
    }
    void TakeDashes(const PdfVariant& lengths) {
        if (!lengths.IsArray()) return;
        PaintedDashes dashes;
        for (const PdfObject& length : lengths.GetArray())
            if (!dashes.Add(length.GetReal())) break;
        states_.back().dashes = dashes;
    }
    void SetLook() {
        const PdfObject* const look = FindResource("ExtGState");
        if (!look || !look->IsDictionary()) return;
        const auto read = [look](const char* key, bool& shows) {
            if (const PdfObject* const opacity = look->GetIndirectKey(key))
                shows = opacity->GetReal() > 0;
        };
        read("ca", states_.back().fill_shows);
        read("CA", states_.back().stroke_shows);
        if (const PdfObject* const opacity = look->GetIndirectKey("ca"))
            states_.back().fill_is_clear = opacity->GetReal() < 1;
        if (const PdfObject* const width = look->GetIndirectKey("LW"))
            states_.back().line_width = width->GetReal();
        const PdfObject* const dashes = look->GetIndirectKey("D");
        if (!dashes || !dashes->IsArray() || dashes->GetArray().empty()) return;
        if (const PdfObject* const lengths = dashes->GetArray().FindAt(0)) TakeDashes(*lengths);
    }
    void Save() {
        constexpr std::size_t kDeepest = 10'000;
        if (states_.size() < kDeepest) states_.push_back(State(states_.back()));
    }
    void Restore() {
        if (states_.size() < 2) return;
        EndClips(states_[states_.size() - 2].clips);
        states_.pop_back();
    }

    template <Paint State::*Which>
    void SetGrey() {
        const auto [grey] = Numbers<1>();
        (states_.back().*Which) = {MakeColor(grey, grey, grey), false};
    }
    template <Paint State::*Which>
    void SetRgb() {
        const auto [red, green, blue] = Numbers<3>();
        (states_.back().*Which) = {MakeColor(red, green, blue), false};
    }
    template <Paint State::*Which>
    void SetCmyk() {
        const auto [cyan, magenta, yellow, black] = Numbers<4>();
        (states_.back().*Which) = {MakeInkColor(cyan, magenta, yellow, black), false};
    }
    template <Paint State::*Which>
    void SetSpace() {
        Paint& paint = states_.back().*Which;
        paint = {};
        const PdfObject* const space = FindResource("ColorSpace");
        if (!space || !space->IsArray() || space->GetArray().empty()) return;
        const PdfObject& kind = space->GetArray().front();
        paint.is_ink =
            kind.IsName() && (kind.GetName() == "Separation" || kind.GetName() == "DeviceN");
    }
    // As many numbers as the space has parts. A pattern stands behind them, and is white.
    template <Paint State::*Which>
    void SetParts() {
        Paint& paint = states_.back().*Which;
        const std::size_t count = static_cast<std::size_t>(std::ranges::count_if(
            operands_,
            [](const PdfVariant& operand) { return operand.IsNumber() || operand.IsReal(); }));
        paint.is_pattern = !operands_.empty() && operands_.back().IsName();
        if (paint.is_pattern) {
            paint.color = MakeColor(1, 1, 1);
            const PdfObject* const pattern = FindResource("Pattern");
            if (pattern && forms_.HoldsPicture(*pattern)) LeaveOutPicture();
        } else if (count == 1) {
            const auto [part] = Numbers<1>();
            const double grey = paint.is_ink ? 1 - part : part;
            paint.color = MakeColor(grey, grey, grey);
        } else if (count == 3) {
            const auto [red, green, blue] = Numbers<3>();
            paint.color = MakeColor(red, green, blue);
        } else if (count == 4) {
            const auto [cyan, magenta, yellow, black] = Numbers<4>();
            paint.color = MakeInkColor(cyan, magenta, yellow, black);
        }
    }

    PoDoFo::PdfPage& page_;
    PageView view_;
    const PdfLayers& layers_;
    std::vector<State> states_;
    std::vector<bool> hidden_;  // the marked parts that are open
    std::vector<PdfVariant> operands_;
    const PdfObject* resources_ = nullptr;  // what names stand for
    std::size_t words_left_ = 0;
    PagePath path_;
    Point pen_{0, 0};  // in the units of the path's operands
    bool clips_ = false, clips_even_odd_ = false;
    bool has_shapes_ = false;

    bool draws_forms_ = false;
    bool is_searching_ = false;  // for shapes, without painting them
    std::vector<const PdfObject*> left_out_, open_forms_;
    std::set<const PdfObject*> known_forms_;
    PdfForms forms_;
    bool lacks_shapes_ = false, lacks_pictures_ = false, lacks_letters_ = false;
};

const std::map<std::string_view, PageReader::Operator>& PageReader::Operators() {
    using P = PageReader;
    static const std::map<std::string_view, Operator> operators{
        {"m", &P::MoveTo},
        {"l", &P::LineTo},
        {"c", &P::CurveTo},
        {"v", &P::CurveFromPen},
        {"y", &P::CurveIntoEnd},
        {"re", &P::Rectangle},
        {"h", &P::Close},
        {"S", &P::Stroke},
        {"s", &P::CloseAndStroke},
        {"f", &P::Fill},
        {"F", &P::Fill},
        {"f*", &P::FillEvenOdd},
        {"B", &P::FillAndStroke<false>},
        {"B*", &P::FillAndStroke<true>},
        {"b", &P::CloseFillAndStroke<false>},
        {"b*", &P::CloseFillAndStroke<true>},
        {"n", &P::EndPath},
        {"W", &P::Clip<false>},
        {"W*", &P::Clip<true>},
        {"sh", &P::PaintGradient},
        {"Tr", &P::SetTextMode},
        {"Tj", &P::LeaveOutText},
        {"TJ", &P::LeaveOutText},
        {"'", &P::LeaveOutText},
        {"\"", &P::LeaveOutText},
        {"BMC", &P::BeginMarked},
        {"BDC", &P::BeginLayer},
        {"EMC", &P::EndMarked},
        {"BI", &P::LeaveOutPicture},
        {"cm", &P::Concatenate},
        {"gs", &P::SetLook},
        {"w", &P::SetLineWidth},
        {"d", &P::SetDashes},
        {"Do", &P::DrawForm},
        {"q", &P::Save},
        {"Q", &P::Restore},
        {"G", &P::SetGrey<&State::stroke>},
        {"g", &P::SetGrey<&State::fill>},
        {"RG", &P::SetRgb<&State::stroke>},
        {"rg", &P::SetRgb<&State::fill>},
        {"K", &P::SetCmyk<&State::stroke>},
        {"k", &P::SetCmyk<&State::fill>},
        {"CS", &P::SetSpace<&State::stroke>},
        {"cs", &P::SetSpace<&State::fill>},
        {"SC", &P::SetParts<&State::stroke>},
        {"sc", &P::SetParts<&State::fill>},
        {"SCN", &P::SetParts<&State::stroke>},
        {"scn", &P::SetParts<&State::fill>},
    };
    return operators;
}

using Ciphers =
    std::unique_ptr<OSSL_PROVIDER,
                    decltype([](OSSL_PROVIDER* provider) { OSSL_PROVIDER_unload(provider); })>;
Ciphers LoadCiphers(const char* name) {
    return Ciphers(OSSL_PROVIDER_load(nullptr, name));
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) return 2;
    PoDoFo::PdfError::EnableDebug(false);
    PoDoFo::PdfError::EnableLogging(false);
    // Most protected files that anybody may read are locked with the old RC4.
    const Ciphers usual = LoadCiphers("default"), old = LoadCiphers("legacy");
    try {
        const std::size_t size = std::filesystem::file_size(argv[1]);
        const PoDoFo::PdfRefCountedInputDevice file(argv[1], "rb");
#ifndef __SANITIZE_ADDRESS__  // it looks at the process from outside
        KeepOnlyRightsToRead();
#endif
        PoDoFo::PdfMemDocument document;
        document.LoadFromDevice(file);
        PoDoFo::PdfPage* const page = document.GetPageCount() > 0 ? document.GetPage(0) : nullptr;
        if (!page) return 1;
        if (const int pages = document.GetPageCount(); pages > 1)
            Put(PdfOutput::Pages, {static_cast<double>(pages)});
        // A small file can hold a page that only repeats itself.
        constexpr std::size_t kMostWords = 10'000'000, kMostPerByte = 6;
        if (!PageReader(*page, PdfLayers(document)).Read(kMostWords + size * kMostPerByte))
            return 1;
    } catch (const std::exception&) {
        return 1;
    } catch (const PoDoFo::PdfError&) {
        return 1;
    }
    return std::fflush(stdout) == 0 ? 0 : 1;
}
