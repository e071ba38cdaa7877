#pragma once

#include <optional>
#include <span>
#include <string>

#include "document/object/side_picture.h"
#include "document/project/project_xml_context.h"
#include "raster/image.h"

class CRV_XmlNodeHandle;
class CRV_XmlWriter;

// What the side files are for; they are counted apart.
enum class PictureUse { OnPage, Pattern };

// Reads any picture file that the program has an importer for, with 32 bits a pixel.
[[nodiscard]] bool PictureReadFile(const std::string& path, CRV_Image& picture);

// These make new side files, under names that no other picture has. None when the picture can't be
// read or its files can't be written.
[[nodiscard]] std::optional<SidePicture> SidePictureFromFile(PictureUse use,
                                                             const std::string& path);
[[nodiscard]] std::optional<SidePicture> SidePictureFromImage(PictureUse use,
                                                              const CRV_Image& picture,
                                                              bool import_copy);
[[nodiscard]] std::optional<SidePicture> SidePictureFromBytes(PictureUse use,
                                                              std::span<const std::uint8_t> bytes,
                                                              PictureFormat format);

// The picture in its full size.
[[nodiscard]] bool SidePictureLoad(const SidePicture& picture, CRV_Image& image);

// Attributes of elements that hold a picture. A snapshot names the side files, all other texts hold
// the picture itself.
void SidePictureWriteSize(const SidePicture& picture, CRV_XmlWriter& writer);
void SidePictureWriteNumbers(const SidePicture& picture, CRV_XmlWriter& writer);
void SidePictureWriteData(const SidePicture& picture, CRV_XmlWriter& writer);
// Without a picture in the element it is read from the source. When that is gone too the answer has
// the picture's size and no files.
[[nodiscard]] SidePicture SidePictureReadXml(PictureUse use, const CRV_XmlNodeHandle& element,
                                             const std::string& source_path,
                                             const std::string& side_file_folder);
