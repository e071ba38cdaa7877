#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "cutter/cutter_settings.h"
#include "cutter/transport.h"

class CRV_VexoCutMaterialPresetManager;
class CRV_VexoCutter;
class CRV_VexoDevice;

struct CutterRange {
    int lowest = 1;
    int highest = 10;
};

// How the steps of a speed slider are spread over the machine's speeds.
enum class SpeedScale {
    Plain,    // the machine knows the slider's own numbers
    Stepped,  // 1 to 10 mm/s one by one, from there in steps of 5
    Coarse,   // 50 to 600 mm/s in steps of 50
};

// One machine of a brand.
struct CutterModel {
    std::string_view name;
    std::string_view storedWord = {};  // without one the choice of the model isn't stored
    std::size_t settings = 0;          // which of the brand's settings are its own
    std::size_t presets = 0;           // and which list of materials
    CutterRange speed = {};
    CutterRange pressure = {};
    SpeedScale speedScale = SpeedScale::Plain;
    std::optional<std::string_view> projectName = {};  // where project files call it otherwise
    bool scansMarks = false;                           // unlike the brand's other models
};

struct CutterModelSettings {
    CutterDefaults defaults = {};
    // Settings with a suffix to the brand's key are stored each by itself; of those without one
    // only the selected model's.
    std::string_view keySuffix = {};
};

struct CutterPresetList {
    std::string_view name;
    std::string_view fileName = {};  // without one the user's materials aren't kept
    void (*addDefaults)(CRV_VexoCutMaterialPresetManager&) = nullptr;
};

// Machines whose mat has a look of its own.
enum class MatBrand {
    Plain,
    BlackCat,
    Craftwell,
    BossKut,
    Graphtec,
    Pazzles,
    Silhouette,
    SilverBullet,
    Ramtin,
    Roland,
    USCutter,
};

// What the preview of a cut shows around the mat: a picture of the machine, or only arrows where
// the material comes out.
enum class MachineView { Nothing, FeedArrows, SilverBullet, Gazelle, ECraft, Pazzles };

// Whether speed and pressure go to the machine with a job.
enum class SpeedChoice { Never, IfWanted, Always };

// What the test button of the cut settings does.
enum class TestChoice { None, Connection, Cut };

// What the cut settings let the user choose; they grey the rest.
struct CutChoices {
    SpeedChoice speed = SpeedChoice::Never;
    bool place = true;       // on the mat, or at the machine's origin
    bool serialPort = true;  // and its speed
    TestChoice test = TestChoice::Connection;
    bool blade = true;          // the program allows for the way the blade trails
    bool language = false;      // GPGL or HPGL
    bool originOffset = false;  // all that is cut can be shifted
};

// How the lying mat goes into the machine.
struct MatInMachine {
    // The corner where the machine counts from.
    bool fromRight = true;
    bool fromBottom = false;
    bool acrossFirst = false;  // the first number of a place runs across the mat, not along it
    bool countsDown = false;   // and goes below 0
};

// Who finds the registration marks of a printed page.
enum class MarkFinder {
    None,      // the machine can't cut printed pages
    User,      // leads the head over them
    Scan,      // the machine, and tells where they are
    Search,    // the machine, when it is asked to, and counts from them
    EveryJob,  // the same with each job by itself
};

struct CutterBrand;

template <class Cutter>
std::unique_ptr<CRV_VexoCutter> MakeCutter(const CutterBrand& brand) {
    return std::make_unique<Cutter>(brand);
}

template <class Device>
std::unique_ptr<CRV_VexoDevice> MakeDevice(CRV_VexoCutter* cutter, Clock& clock) {
    return std::make_unique<Device>(cutter, clock);
}

// All that makes a brand of machines differ from others. Each has a file of its own in brands/, and
// its line in the catalogue.
struct CutterBrand {
    std::string_view displayName;
    std::string_view keyPrefix;     // of everything that is stored for the brand
    std::string_view company = {};  // as project files name it
    MachineView preview = MachineView::Nothing;
    MatBrand mat = MatBrand::Plain;
    std::string_view matLabel = {};
    // Inches along the sides of the mat that the machine can't reach.
    double marginLeft = 0, marginRight = 0, marginTop = 0, marginBottom = 0;
    MatInMachine matInMachine = {};
    std::int32_t firstModel = 0;  // the number of the first one below
    std::vector<CutterModel> models;
    std::vector<CutterModelSettings> settings = {{}};
    std::vector<CutterPresetList> presets = {{}};
    CutChoices choices = {};
    CutterConnection connection = {};
    MarkFinder marks = MarkFinder::None;
    // Speaks the machine's language, for one job. A brand without it isn't offered.
    std::unique_ptr<CRV_VexoDevice> (*makeDevice)(CRV_VexoCutter*, Clock&) = nullptr;
    // A class of its own tells what no table can: other settings, another way to map places.
    std::unique_ptr<CRV_VexoCutter> (*makeCutter)(const CutterBrand&) = nullptr;
};

// The machines of most brands keep the tool and the number of passes when their settings go back to
// the defaults.
constexpr CutterDefaults KeepingTool(CutterDefaults defaults) {
    defaults.commandLanguage.reset();
    defaults.resetsTool = false;
    return defaults;
}
