#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "document/object/object.h"

// What a weeding line covers.
enum class WeedLineKind : std::uint8_t {
    AroundShapes = 0,  // the waste, but nothing between the outermost lines of a shape
    InsideShapes = 1,
    OneGap = 2,  // the piece of waste in which it was placed
    AllWaste = 3,
};

// A straight cut through the waste around the design. It is made of pieces, as the shapes leave
// them.
struct CRV_VexoWeedLine {
    CRV_Point place;  // where it was put, in inches; it goes through there
    WeedLineKind kind = WeedLineKind::AroundShapes;
    bool horizontal = true;
    std::vector<std::pair<double, double>> pieces{};  // along the line, internal units
};

// A frame around the selected objects and lines through it, by which the waste comes off in strips.
class CRV_VexoObjectWeedBox {
public:
    // The objects must outlive it.
    explicit CRV_VexoObjectWeedBox(const std::vector<CRV_VexoObject*>& source) : source_(source) {}

    // The frame keeps this distance from the objects, in inches. False without any outline.
    bool SetBoxAroundSource(double margin);
    [[nodiscard]] const CRV_Bounds& GetBox() const { return box_; }  // inches

    // Null, and nothing added, when the line would miss the box.
    const CRV_VexoWeedLine* AddLine(CRV_Point place, WeedLineKind kind, bool horizontal);
    // The line within three pixels of the place (inches), horizontal ones first.
    [[nodiscard]] const CRV_VexoWeedLine* FindLineAt(CRV_Point place) const;
    void RemoveLine(const CRV_VexoWeedLine* line);
    void ClearLines() { lines_.clear(); }
    [[nodiscard]] const std::vector<std::unique_ptr<CRV_VexoWeedLine>>& GetLines() const {
        return lines_;
    }

    // Frame and lines as one shape without a fill.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> BuildWeedObject() const;

private:
    void FindPieces(CRV_VexoWeedLine& line) const;

    std::vector<CRV_VexoObject*> source_;
    CRV_Bounds box_;
    std::vector<std::unique_ptr<CRV_VexoWeedLine>> lines_;
};
