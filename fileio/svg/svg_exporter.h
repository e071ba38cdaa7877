#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "document/object/dash_object.h"
#include "fileio/svg/svg_writer.h"

class CRV_VexoDocument;
class CRV_VexoLayer;
class CRV_VexoObjectImage;
class CRV_VexoPage;

// Writes a page as an SVG file: a group for each layer that shows, and a path for each object and
// for each letter. Pictures go into the file, too.
class CRV_VexoObjectExporterSvg {
public:
    // False when the file could not be written whole; an old one stays then.
    [[nodiscard]] bool Export(const CRV_VexoDocument& document, const CRV_VexoPage& page,
                              const std::string& path);
    // True when it wasn't written because the files of pictures are gone.
    [[nodiscard]] bool LacksPictures() const { return lacks_pictures_; }

private:
    void WriteLayer(const CRV_VexoLayer& layer);
    void WriteObject(const CRV_VexoObject& object);
    void WritePicture(const CRV_VexoObjectImage& image);

    svgtk::CRV_SvgWriter file_;
    // No pattern tells of these.
    std::unordered_map<const CRV_VexoObject*, std::unique_ptr<CRV_VexoObjectDash>> shared_dashes_;
    bool lacks_pictures_ = false;
};
