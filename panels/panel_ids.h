#pragma once

// The panels around the mat, by the number of their dialog; saved arrangements and the Window menu
// know them by it.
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
