#pragma once

#include <algorithm>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "document/object/object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/xml_writer.h"

// All that stands on the pages in numbers: the values and boxes of objects, and the lines of
// outlines, borders, stones and strips as they lie on the mat.
class ProjectRecord {
public:
    explicit ProjectRecord(const CRV_VexoDocument& document) {
        for (const auto& page : document.pages) {
            std::vector<CRV_VexoObject*> objects;
            PageCollectObjects(*page, objects);
            for (const CRV_VexoObject* const object : objects) Add(*object);
        }
    }

    // Tells what differs first; nothing when all is alike.
    [[nodiscard]] std::string FindDifference(const ProjectRecord& other) const {
        for (std::size_t i = 0; i < parts_.size() && i < other.parts_.size(); ++i) {
            const std::string differs = parts_[i].FindDifference(other.parts_[i]);
            if (!differs.empty()) return parts_[i].name + ": " + differs;
        }
        if (parts_.size() == other.parts_.size()) return "";
        return std::to_string(other.parts_.size()) + " parts, not " + std::to_string(parts_.size());
    }

private:
    struct Part {
        std::string name, values;
        std::vector<CRV_Point> places;  // inches

        [[nodiscard]] std::string FindDifference(const Part& other) const {
            constexpr double kNear = 2e-3;
            std::ostringstream text;
            if (name != other.name) {
                text << "is now " << other.name;
            } else if (values != other.values) {
                const auto [was, is] = std::ranges::mismatch(values, other.values);
                const auto from = std::max<std::ptrdiff_t>(was - values.begin() - 30, 0);
                text << values.substr(static_cast<std::size_t>(from), 60) << " is now "
                     << other.values.substr(static_cast<std::size_t>(from), 60);
            } else if (places.size() != other.places.size()) {
                text << other.places.size() << " points, not " << places.size();
            } else {
                std::size_t farthest = 0;
                double distance = 0;
                for (std::size_t i = 0; i < places.size(); ++i) {
                    const double way = VectorLength(places[i] - other.places[i]);
                    if (way <= distance) continue;
                    distance = way;
                    farthest = i;
                }
                if (distance > kNear)
                    text << distance << " inches off near " << places[farthest].x << ", "
                         << places[farthest].y;
            }
            return text.str();
        }
    };

    void Add(const CRV_VexoObject& object) {
        const std::string name = "object " + std::to_string(object.id);
        CRV_XmlWriterMemory writer;
        writer.OpenBuffer();
        object.WriteAttributesXml(writer);
        static_cast<void>(writer.Close());
        std::string values = writer.Text();
        // What is selected belongs to the page.
        if (const std::size_t selected = values.find("selected="); selected != std::string::npos)
            values.erase(selected, values.find(' ', selected) - selected);
        const CRV_Bounds& box = object.bounds;
        parts_.push_back({name + ", box",
                          values,
                          {InInches(box.min_x, box.min_y), InInches(box.max_x, box.max_y)}});
        AddLines(name + ", outline", object, object.sub_paths);
        const ObjectDecorations& decorations = object.decorations;
        for (const auto& [what, made] : {std::pair{", border", decorations.shadow_outline.get()},
                                         {", stones", decorations.rhinestone_object.get()},
                                         {", strips", decorations.lattice_object.get()}})
            if (made) AddLines(name + what, *made, made->sub_paths);
        for (const CRV_VexoObject* const member : object.children) Add(*member);
    }

    void AddLines(const std::string& name, const CRV_VexoObject& object, const SubPathList& lines) {
        Part part{name, "", {}};
        for (const auto& line : lines) {
            part.values += line->closed ? 'o' : '-';
            if (IsFilledHole(object, *line)) part.values += "filled";
            for (const CRV_VexoPathNode& node : line->nodes)
                part.places.push_back(InInches(node.x, node.y));
        }
        parts_.push_back(std::move(part));
    }

    static CRV_Point InInches(double x, double y) {
        return {x / InternalUnitsPerInch, y / InternalUnitsPerInch};
    }

    std::vector<Part> parts_;
};
