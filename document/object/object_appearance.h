#pragma once

#include <optional>

#include "document/object/object_defaults.h"
#include "document/object/object_settings.h"

// How an object looks, and what the machine does with its outline.
struct ObjectAppearance {
    FillType fill_type = FillType::Color;
    ObjectColor fill_color = DefaultObjectColor;
    StrokeType stroke_type = StrokeType::Color;
    ObjectColor stroke_color = DefaultObjectColor;
    std::optional<CRV_VexoStrokePen> stroke_pen;
    double stroke_width = 1;
    const CRV_VexoLineStyle* dash_pattern = nullptr;  // entry of the line-style library
    CutDrawType cutdraw_type = CutDrawType::Cut;
    ObjectStyle style = ObjectStyle::Normal;
    ShadowType shadow_type = ShadowType::Rounded;
    double shadow_size = DefaultShadowSize;
    // Carried by packages only.
    double fill_aux = 1, stroke_aux = 1;
    int aux_a = 0, aux_b = 0;

    [[nodiscard]] const CRV_VexoStrokePen* Pen() const {
        return stroke_pen ? &*stroke_pen : nullptr;
    }
};
