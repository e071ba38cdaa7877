#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "document/object/side_picture.h"
#include "document/project/project_pictures.h"
#include "foundation/point.h"
#include "raster/image.h"

class CRV_BitReader;
class CRV_BitStream;
class CRV_VexoProjectXmlContext;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;

// Reads any picture file that the program has an importer for, as its pixels lie in it.
[[nodiscard]] bool PictureReadFile(const std::string& path, CRV_Image& picture);

// These make new side files, under names that no other picture has. None when the picture can't be
// read or its files can't be written.
// The file's own bytes are kept where they can be, and `turn` gets what brings the picture upright.
// Without it the pixels themselves are turned. `pixels` gets what was decoded.
[[nodiscard]] std::optional<SidePicture> SidePictureFromFile(PictureUse use,
                                                             const std::string& path,
                                                             ImageTurn* turn = nullptr,
                                                             CRV_Image* pixels = nullptr);
[[nodiscard]] std::optional<SidePicture> SidePictureFromImage(PictureUse use,
                                                              const CRV_Image& picture,
                                                              bool import_copy);
// Why the last picture that was to be made couldn't be written (errno); 0 for another reason.
[[nodiscard]] int SidePictureWriteError();

// Records of content packages: the size, the format and the file. Reading fails only when the
// record isn't whole; a picture that can't be decoded is lost.
enum class PictureSizeBits { Short, Long };
void SidePictureWriteRecord(const SidePicture& picture, CRV_BitStream& stream,
                            PictureSizeBits size_bits);
[[nodiscard]] bool SidePictureReadRecord(PictureUse use, CRV_BitReader& reader,
                                         PictureSizeBits size_bits, SidePicture& picture);

// Writes working copies again that somebody has deleted. False when there is no room for one.
[[nodiscard]] bool SidePicturesRestoreFiles();
// The bytes of the working copy, also after somebody has cleaned its folder.
[[nodiscard]] std::optional<std::vector<std::uint8_t>> SidePictureReadBytes(
    const SidePicture& picture);
// What the mat shows of a pattern.
[[nodiscard]] bool SidePictureLoadThumbnail(const SidePicture& picture, CRV_Image& image);
// The picture in its full size. A photo that is only shown with so many dots across and down may
// come smaller, with at least twice as many.
[[nodiscard]] bool SidePictureLoad(const SidePicture& picture, CRV_Image& image,
                                   std::optional<CRV_Point> dots = {});
// The same for bytes, with a longer side of at least so many pixels where the picture has them.
[[nodiscard]] bool SidePictureDecode(std::span<const std::uint8_t> bytes, PictureFormat format,
                                     int least_side, CRV_Image& image);
// The longer side that it may have then.
[[nodiscard]] int ReducedPictureSide(CRV_Point size, CRV_Point dots);

// Attributes of elements that hold a picture. A snapshot names the side files, all other texts hold
// the picture itself.
void SidePictureWriteSize(const SidePicture& picture, CRV_XmlWriter& writer);
void SidePictureWriteNumbers(const SidePicture& picture, CRV_XmlWriter& writer);
void SidePictureWriteData(const SidePicture& picture, CRV_XmlWriter& writer,
                          ProjectPictures& pictures);
// Without a picture in the element it is read from the source. When that is gone too the answer has
// the picture's size and no files.
[[nodiscard]] SidePicture SidePictureReadXml(PictureUse use, const CRV_XmlNodeHandle& element,
                                             const std::string& source_path,
                                             const CRV_VexoProjectXmlContext& context);
