#pragma once

#include <podofo/podofo.h>

#include <array>

#include "fileio/read_pdf/matrix.h"

// A page as it is looked at: which way it stands, and how much of it shows.
class PageView {
public:
    explicit PageView(const PoDoFo::PdfPage& page) : place_(PlaceOf(page)), box_(BoxOf(page)) {}

    // From the page's own units.
    [[nodiscard]] const Matrix& Place() const { return place_; }
    // Some files give a size that makes no sense.
    [[nodiscard]] bool HasSize() const { return box_.GetWidth() != 0; }
    [[nodiscard]] std::array<Point, 4> Corners() const {
        const double left = box_.GetLeft(), low = box_.GetBottom();
        const double right = left + box_.GetWidth(), high = low + box_.GetHeight();
        return {place_.Map(left, low), place_.Map(right, low), place_.Map(right, high),
                place_.Map(left, high)};
    }

private:
    static Matrix PlaceOf(const PoDoFo::PdfPage& page) {
        const Matrix turned = TurnBy(page.GetRotation());
        const PoDoFo::PdfObject* const key = page.GetObject()->GetIndirectKey("UserUnit");
        const double unit = key && (key->IsNumber() || key->IsReal()) ? key->GetReal() : 1;
        return unit > 0 ? Multiply(turned, {unit, 0, 0, unit, 0, 0}) : turned;
    }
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
    static PoDoFo::PdfRect BoxOf(const PoDoFo::PdfPage& page) {
        try {
            return page.GetCropBox();
        } catch (const PoDoFo::PdfError&) {
            return {};
        }
    }

    Matrix place_;
    PoDoFo::PdfRect box_;
};
