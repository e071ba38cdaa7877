#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "document/object/side_picture.h"
#include "document/project/image_temp_registry.h"
#include "document/project/project_pictures.h"
#include "foundation/draw_surface.h"
#include "foundation/files.h"

// The program's share in the files of one picture, and the pixels that views show of it.
class SidePictureFiles {
public:
    PictureUse use;
    ImageTempReference picture, import_copy;
    SidePicture record;  // without these files
    std::uintmax_t size = 0;
    std::size_t digest = 0;   // of the bytes; 0 where it is not known
    std::string left_copy;    // of a crashed program, that it was taken over from
    FileStream working_copy;  // what is open can be read although its name is gone

    std::shared_ptr<CRV_DrawSurface> pattern_cell;  // painted last on the mat

    // Only shown_pixels.cpp writes what follows. A mipmap: the index tells how often each side is
    // halved. Some levels are missing.
    std::array<std::shared_ptr<CRV_DrawSurface>, 6> shown;
    bool is_unreadable = false;
    // When they were last asked for together with others, and how fine.
    struct Asked {
        unsigned round = 0;
        int halvings = 0;
    } asked;
};

// Of the running program.
[[nodiscard]] std::vector<std::shared_ptr<SidePictureFiles>> OpenSidePictures();
