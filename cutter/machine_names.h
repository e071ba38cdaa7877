#pragma once

#include <string>

class CRV_VexoCutter;

// Who made a machine and how it is called, as project files and the registry tell it. A machine may
// lack either name.
struct MachineNames {
    std::string company;
    std::string model;
};
[[nodiscard]] MachineNames CutterCodeToNames(const CRV_VexoCutter& cutter);
