#pragma once

#include <cstdint>
#include <memory>
#include <string>

enum class PictureFormat : std::int32_t { Jpeg = 1, Png = 2 };

// Keeps the files of a picture in place, and its bytes at hand should they be deleted all the same.
class SidePictureFiles;

// A picture of the open project. Its pixels lie in files of the running program: a copy of the
// picture as it came, and a thumbnail, which the mat shows. Small pictures are their own thumbnail.
struct SidePicture {
    PictureFormat format = PictureFormat::Png;  // of the working copy
    // Empty without a picture. One that found no room on the disk has a path all the same, so that
    // no project is saved without it.
    std::string working_copy_path;
    std::string thumbnail_path;
    std::string import_path;  // the same bytes once more, for pictures that came inside a project
    std::uint32_t sequence_number = 0, random_number = 0;  // in the names of the files
    double width = 1, height = 1;                          // pixels
    int dpi_x = 72, dpi_y = 72;
    int thumbnail_width = 1, thumbnail_height = 1;
    std::shared_ptr<SidePictureFiles> files;  // shared by all copies of the record
};
