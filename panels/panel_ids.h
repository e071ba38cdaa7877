#pragma once

// The panels around the mat, by the number of their dialog. The program doesn't have all of them
// yet; saved arrangements and the Window menu know each.
namespace PanelId {
enum Id : int {
    Tools = 245,
    Layers = 246,
    Properties = 247,
    FontTable = 254,
    Shapes = 264,
    PersonalLibrary = 347,
    Hints = 405,
};
}
