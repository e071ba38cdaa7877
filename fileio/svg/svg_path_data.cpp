#include "fileio/svg/svg_path_data.h"

#include <array>

#include "fileio/drawn_outline.h"
#include "fileio/svg/svg_values.h"

namespace {

constexpr int kMostNumbers = 7;

int NumbersOf(char command) {
    switch (command) {
        case 'm':
        case 'l':
        case 't':
            return 2;
        case 'h':
        case 'v':
            return 1;
        case 'c':
            return 6;
        case 's':
        case 'q':
            return 4;
        case 'a':
            return kMostNumbers;
        default:
            return 0;
    }
}

using Numbers = std::array<double, kMostNumbers>;

// A group that isn't whole is dropped.
bool TakeGroup(SvgScanner& scanner, char command, Numbers& numbers) {
    const auto count = static_cast<std::size_t>(NumbersOf(command));
    for (std::size_t i = 0; i < count; ++i) {
        if (i > 0) scanner.SkipComma();
        if (command == 'a' && (i == 3 || i == 4)) {
            const std::optional<bool> flag = scanner.TakeFlag();
            if (!flag) return false;
            numbers[i] = *flag;
        } else {
            const std::optional<double> number = scanner.TakeNumber();
            if (!number) return false;
            numbers[i] = *number;
        }
    }
    return true;
}

}  // namespace

void DrawSvgPath(std::string_view data, DrawnOutline& outline) {
    SvgScanner scanner(data);
    char before = 0;   // the last command in small letters
    CRV_Point handle;  // of the last curve, where the next one may go on smoothly
    Numbers n;
    for (;;) {
        scanner.SkipSpace();
        const char letter = scanner.Next();
        const char command = static_cast<char>(letter | 0x20);
        if (command == 'z') {
            scanner.Take(letter);
            outline.Close();
            before = 'z';
            continue;
        }
        // Nothing is drawn before the first move.
        if (NumbersOf(command) == 0 || (before == 0 && command != 'm')) return;
        scanner.Take(letter);
        bool first_group = true;
        while (TakeGroup(scanner, command, n)) {
            const CRV_Point pen = outline.Pen();
            const CRV_Point origin = letter == command ? pen : CRV_Point{};
            const auto point = [&](std::size_t i) { return CRV_Point{n[i], n[i + 1]} + origin; };
            // The last curve's handle on the other side of the pen.
            const auto reflected = [&](std::string_view curves) {
                return curves.find(before) == curves.npos ? pen : pen + pen - handle;
            };
            switch (command) {
                case 'm':
                    if (first_group) {
                        outline.MoveTo(point(0));
                    } else {
                        outline.LineTo(point(0));
                    }
                    break;
                case 'l':
                    outline.LineTo(point(0));
                    break;
                case 'h':
                    outline.LineTo({n[0] + origin.x, pen.y});
                    break;
                case 'v':
                    outline.LineTo({pen.x, n[0] + origin.y});
                    break;
                case 'c':
                    handle = point(2);
                    outline.CurveTo(point(0), handle, point(4));
                    break;
                case 's': {
                    const CRV_Point smooth = reflected("cs");
                    handle = point(0);
                    outline.CurveTo(smooth, handle, point(2));
                    break;
                }
                case 'q':
                    handle = point(0);
                    outline.QuadTo(handle, point(2));
                    break;
                case 't':
                    handle = reflected("qt");
                    outline.QuadTo(handle, point(0));
                    break;
                default:
                    outline.ArcTo({n[0], n[1], n[2], n[3] != 0, n[4] != 0}, point(5));
            }
            before = command;
            first_group = false;
            scanner.SkipComma();
        }
        if (before == 0) return;
    }
}

void DrawSvgPoints(std::string_view points, DrawnOutline& outline) {
    SvgScanner scanner(points);
    for (bool first = true;; first = false) {
        const std::optional<double> x = scanner.TakeNumber();
        scanner.SkipComma();
        const std::optional<double> y = scanner.TakeNumber();
        scanner.SkipComma();
        if (!x || !y) return;
        if (first) {
            outline.MoveTo({*x, *y});
        } else {
            outline.LineTo({*x, *y});
        }
    }
}
