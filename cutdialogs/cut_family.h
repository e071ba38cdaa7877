#pragma once

#include <cstdint>

// What the cut settings offer for the cutters of one family.
struct CutFamily {
    std::int32_t type;            // as the cutters tell it
    bool serial_port = true;      // the user can choose the port and its speed
    bool blade = true;            // the program allows for the way the blade trails
    bool optional_speed = false;  // the machine keeps its own speed and pressure if the user wants
};

// Null when the program can't cut with that family by itself.
[[nodiscard]] const CutFamily* FindCutFamily(std::int32_t type);
