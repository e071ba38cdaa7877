#pragma once

#include <cstdint>

// How an object is drawn: callers add up the bits. Bits that a kind of object doesn't know are
// handed on unchanged.
namespace DrawFlags {
enum : std::uint32_t {
    Stroke = 0x1,
    Fill = 0x2,
    GroupMembers = 0x4,
    FillWithColorA = 0x8,
    StrokeWithColorB = 0x10,
    TranslucentFill = 0x20,
    NodeOverlay = 0x40,
    SmallNodeMarkers = 0x80,
    TextFrame = 0x100,
    SelectionOutline = 0x200,
    KeepOwnOutlineForStones = 0x400,
    Thumbnail = 0x800,
    HairlineStroke = 0x1000,
    CutDrawColors = 0x2000,
    GreyWhenUnstroked = 0x4000,
    OutlineUnderStones = 0x10000,
    NoDecorations = 0x20000,
    NoPenUnderlay = 0x40000,
    PatternsForPrint = 0x80000,
    CoarsePictures = 0x100000,
};
}  // namespace DrawFlags
