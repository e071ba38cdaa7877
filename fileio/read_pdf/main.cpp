// Reads the first page of a PDF file:  read_pdf FILE
// The painted paths go to the standard output, as pdf_output.h tells. This is a program of its own,
// since damaged files can use up its memory or end it.

#include <openssl/provider.h>
#include <podofo/podofo.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "fileio/pdf/pdf_output.h"

namespace {

using PoDoFo::PdfObject;
using PoDoFo::PdfVariant;

struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;
};

// `first` acts on a point before `second`.
Matrix Multiply(const Matrix& first, const Matrix& second) {
    return {first.a * second.a + first.b * second.c,
            first.a * second.b + first.b * second.d,
            first.c * second.a + first.d * second.c,
            first.c * second.b + first.d * second.d,
            first.e * second.a + first.f * second.c + second.e,
            first.e * second.b + first.f * second.d + second.f};
}

struct Paint {
    double color = 0;     // black
    bool is_ink = false;  // of a space in which 1 is full ink
};

struct State {
    Matrix matrix;
    Paint fill, stroke;
    bool fill_shows = true, stroke_shows = true;  // it isn't wholly transparent
};

double MakeColor(double red, double green, double blue) {
    const auto level = [](double value) { return std::floor(std::clamp(value, 0.0, 1.0) * 255); };
    return level(red) + 256 * level(green) + 65536 * level(blue);
}

double MakeInkColor(double cyan, double magenta, double yellow, double black) {
    if (black >= 1) return 0;
    const auto light = [black](double ink) { return 1 - (black + (1 - black) * ink); };
    return MakeColor(light(cyan), light(magenta), light(yellow));
}

// Takes the unpacked content of a form, as long as there are bytes left for it.
class FormText : public PoDoFo::PdfOutputStream {
public:
    explicit FormText(std::size_t& bytes_left) : bytes_left_(bytes_left) {}

    PoDoFo::pdf_long Write(const char* bytes, PoDoFo::pdf_long size) override {
        const auto count = static_cast<std::size_t>(size);
        if (count > bytes_left_) throw PoDoFo::PdfError(PoDoFo::ePdfError_OutOfMemory);
        bytes_left_ -= count;
        text_.append(bytes, count);
        return size;
    }
    void Close() override {}
    [[nodiscard]] const std::string& Text() const { return text_; }

private:
    std::string text_;
    std::size_t& bytes_left_;
};

// Forms (form XObjects) are drawings inside the drawing: mostly what is half-transparent as a
// whole, like shadows, which nobody wants to cut. They are only drawn for a page without shapes of
// its own.
class PageReader {
public:
    explicit PageReader(PoDoFo::PdfPage& page) : page_(page) {}

    // False for a page with more words.
    bool Read(std::size_t most_words) {
        words_left_ = most_words;
        if (!ReadPage()) return false;
        if (has_shapes_) {
            lacks_shapes_ = HasShapesInForms();
        } else {
            draws_forms_ = true;
            if (!ReadPage()) return false;
        }
        if (lacks_shapes_) Put(PdfOutput::NotWhole, {});
        Put(PdfOutput::End, {});
        return true;
    }

private:
    bool ReadPage() {
        states_ = {{TurnBy(page_.GetRotation()), {}, {}}};
        resources_ = page_.GetResources();
        PoDoFo::PdfContentsTokenizer tokens(&page_);
        return ReadWords(tokens);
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

    static Matrix TurnBy(int degrees) {
        switch ((degrees % 360 + 360) % 360) {
            case 90:
                return {0, -1, 1, 0, 0, 0};
            case 180:
                return {-1, 0, 0, -1, 0, 0};
            case 270:
                return {0, 1, -1, 0, 0, 0};
            default:
                return {};
        }
    }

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

    static void Put(PdfOutput::Record record, std::initializer_list<double> numbers) {
        std::fputc(record, stdout);
        for (const double number : numbers) std::fwrite(&number, sizeof number, 1, stdout);
    }

    struct Point {
        double x, y;
        friend bool operator==(const Point&, const Point&) = default;
    };
    [[nodiscard]] Point Map(double x, double y) const {
        const Matrix& m = states_.back().matrix;
        return {x * m.a + y * m.c + m.e, x * m.b + y * m.d + m.f};
    }

    // A path goes out when it is painted.
    struct Step {
        PdfOutput::Record record;
        std::array<Point, 3> points;
    };
    void Add(PdfOutput::Record record, std::initializer_list<Point> points, Point pen) {
        Step step{record, {}};
        std::ranges::copy(points, step.points.begin());
        path_.push_back(step);
        const auto is_elsewhere = [this](Point point) { return point != end_; };
        leads_on_ |= record != PdfOutput::Move && std::ranges::any_of(points, is_elsewhere);
        end_ = *(points.end() - 1);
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
    void Close() { path_.push_back({PdfOutput::Close, {}}); }

    // ---- painting

    void PutPath(bool fills, bool strokes, bool even_odd = false) {
        fills = fills && states_.back().fill_shows;
        strokes = strokes && states_.back().stroke_shows;
        if (!fills && !strokes) return DropPath();
        has_shapes_ |= leads_on_;
        if (is_searching_) return DropPath();
        for (const Step& step : path_) {
            const auto& [a, b, c] = step.points;
            if (step.record == PdfOutput::Curve) {
                Put(step.record, {a.x, a.y, b.x, b.y, c.x, c.y});
            } else if (step.record == PdfOutput::Close) {
                Put(step.record, {});
            } else {
                Put(step.record, {a.x, a.y});
            }
        }
        if (!path_.empty())
            Put(PdfOutput::Paint,
                {fills ? states_.back().fill.color : -1, strokes ? states_.back().stroke.color : -1,
                 even_odd ? 1.0 : 0.0});
        DropPath();
    }
    void Stroke() { PutPath(false, true); }
    void Fill() { PutPath(true, false); }
    void FillEvenOdd() { PutPath(true, false, true); }
    void FillAndStroke() { PutPath(true, true); }
    void CloseAndStroke() {
        Close();
        Stroke();
    }
    void CloseFillAndStroke() {
        Close();
        FillAndStroke();
    }
    // Such a path can't be seen, or only clips what comes behind it.
    void DropPath() {
        path_.clear();
        leads_on_ = false;
    }

    // ---- forms

    void DrawForm() {
        const PdfObject* const form = FindResource("XObject");
        if (!form || !form->HasStream() || !states_.back().fill_shows) return;
        const PdfObject* const kind = form->GetIndirectKey("Subtype");
        if (!kind || !kind->IsName() || kind->GetName() != "Form") return;
        if (draws_forms_) {
            ReadForm(*form);
        } else if (known_forms_.insert(form).second) {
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

    void ReadForm(const PdfObject& form) {
        constexpr std::size_t kDeepest = 20;
        // What shows itself would never end.
        if (std::ranges::find(open_forms_, &form) != open_forms_.end()) return;
        std::vector<State> around = std::exchange(states_, {states_.back()});
        const PdfObject* const resources_around = resources_;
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
        states_ = std::move(around);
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
        FormText text(form_bytes_left_);
        form.GetStream()->GetFilteredCopy(&text);
        PoDoFo::PdfContentsTokenizer tokens(text.Text().data(),
                                            static_cast<long>(text.Text().size()));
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
    void SetOpacity() {
        const PdfObject* const look = FindResource("ExtGState");
        if (!look || !look->IsDictionary()) return;
        const auto read = [look](const char* key, bool& shows) {
            if (const PdfObject* const opacity = look->GetIndirectKey(key))
                shows = opacity->GetReal() > 0;
        };
        read("ca", states_.back().fill_shows);
        read("CA", states_.back().stroke_shows);
    }
    void Save() {
        constexpr std::size_t kDeepest = 10'000;
        if (states_.size() < kDeepest) states_.push_back(State(states_.back()));
    }
    void Restore() {
        if (states_.size() > 1) states_.pop_back();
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
        if (!operands_.empty() && operands_.back().IsName()) {
            paint.color = MakeColor(1, 1, 1);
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
    std::vector<State> states_;
    std::vector<PdfVariant> operands_;
    const PdfObject* resources_ = nullptr;  // what names stand for
    std::size_t words_left_ = 0;
    std::vector<Step> path_;
    Point pen_{0, 0};        // in the units of the path's operands
    Point end_{0, 0};        // the same on the page
    bool leads_on_ = false;  // the path is more than a place
    bool has_shapes_ = false;

    bool draws_forms_ = false;
    bool is_searching_ = false;  // for shapes, without painting them
    std::vector<const PdfObject*> left_out_, open_forms_;
    std::set<const PdfObject*> known_forms_;
    std::size_t form_bytes_left_ = 200'000'000;  // a small file can hold one that repeats itself
    bool lacks_shapes_ = false;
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
        {"B", &P::FillAndStroke},
        {"B*", &P::FillAndStroke},
        {"b", &P::CloseFillAndStroke},
        {"b*", &P::CloseFillAndStroke},
        {"n", &P::DropPath},
        {"cm", &P::Concatenate},
        {"gs", &P::SetOpacity},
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
        PoDoFo::PdfMemDocument document;
        document.Load(argv[1]);
        PoDoFo::PdfPage* const page = document.GetPageCount() > 0 ? document.GetPage(0) : nullptr;
        if (!page) return 1;
        // A small file can hold a page that only repeats itself.
        constexpr std::size_t kMostWords = 10'000'000, kMostPerByte = 6;
        const std::size_t size = std::filesystem::file_size(argv[1]);
        if (!PageReader(*page).Read(kMostWords + size * kMostPerByte)) return 1;
    } catch (const std::exception&) {
        return 1;
    } catch (const PoDoFo::PdfError&) {
        return 1;
    }
    return std::fflush(stdout) == 0 ? 0 : 1;
}
