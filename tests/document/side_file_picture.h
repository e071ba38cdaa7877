#pragma once

#include <memory>
#include <random>
#include <string>
#include <vector>

#include "document/object/object_makers.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/project/image_temp_registry.h"
#include "document/project/project_xml_context.h"
#include "foundation/files.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

// A picture as undo meets it: project files hold its bytes, undo's texts name the side file that
// they lie in.
class SideFilePicture : public CRV_VexoObjectShape {
public:
    // With bytes that no packing makes smaller.
    static std::unique_ptr<CRV_VexoObject> Make(const std::string& path, std::size_t size, double x,
                                                double y) {
        RegisterObjectMaker("side_file_picture",
                            [] { return std::make_unique<SideFilePicture>(); });
        std::vector<std::uint8_t> bytes(size);
        std::mt19937 random;
        for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(random());
        static_cast<void>(FileWriteAll(path, bytes));
        auto picture = std::make_unique<SideFilePicture>();
        picture->Take(path);
        ObjectAddRectangle(*picture, {x, y, x + 10, y + 10});
        ObjectFinishPaths(*picture);
        return picture;
    }

    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override {
        writer.WriteText("<side_file_picture ");
        WriteAttributesXml(writer);
        writer.WriteText("\" ");
        if (context.mode & ProjectXmlWriteMode::Snapshot) {
            writer.WriteAttribute("file", path_);
            context.side_files.push_back(share_);
        } else {
            writer.WriteText(" data=\"");
            writer.WriteBase64(FileReadAll(path_).value_or(std::vector<std::uint8_t>{}));
            writer.WriteText("\"");
        }
        writer.WriteText(" >\n");
        WriteTransformXml(writer);
        WriteOutlinesXml(writer);
        writer.WriteText("</side_file_picture>\n");
        return true;
    }

    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override {
        ReadElementXml(element, context);
        return Take(XmlNodeGetValueStd(XmlAttributesFind(element, "file")));
    }

private:
    bool Take(const std::string& path) {
        path_ = path;
        auto share = std::make_shared<ImageTempReference>(ImageTempRegistry(), path, "");
        share_ = share;
        return share->Holds();
    }

    std::string path_;
    std::shared_ptr<const void> share_;
};
