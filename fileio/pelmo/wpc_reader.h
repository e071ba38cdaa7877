#pragma once

#include <string>
#include <vector>

#include "foundation/point.h"
#include "raster/image.h"

// A letter of a text in a Pelmo drawing, with its place; inches.
struct WpcTextRun {
    std::string face;
    char16_t character = 0;
    CRV_Bounds box;
    double size = 0;  // of the font
};

// Hears of the parts of a Pelmo drawing in the order in which they stand there. Places are in
// inches, y points up.
class WpcClient {
public:
    virtual ~WpcClient() = default;
    virtual void BeginGroup() = 0;
    virtual void EndGroup() = 0;

    virtual void BeginPath() = 0;
    virtual void MoveTo(CRV_Point to) = 0;
    virtual void LineTo(CRV_Point to) = 0;
    virtual void CurveTo(CRV_Point control1, CRV_Point control2, CRV_Point to) = 0;
    // About the centre, with rising angles unless it goes backwards.
    virtual void ArcTo(CRV_Point centre, bool backwards, CRV_Point to) = 0;
    virtual void EndPath() = 0;
    // These two belong to the path that has just ended.
    virtual void SetFill(std::uint32_t style, std::uint32_t color) = 0;
    virtual void SetFillPicture(const CRV_Image& picture) = 0;

    virtual void AddCircle(const CRV_Bounds& box) = 0;
    virtual void AddEllipse(const CRV_Bounds& box) = 0;
    virtual void AddDrillPoint(const CRV_Bounds& box) = 0;
    virtual void AddBitmap(const CRV_Image& picture, const CRV_Bounds& box) = 0;
    virtual void AddTextLine(const std::vector<WpcTextRun>& letters) = 0;
};

// False for any other file and for a damaged one; the client has heard of what came before.
[[nodiscard]] bool ParseWpcFile(const std::string& path, WpcClient& client);
