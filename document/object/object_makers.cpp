#include "document/object/object_makers.h"

#include <map>
#include <string>
#include <utility>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/object/stored_object.h"

namespace {

template <class Object>
std::unique_ptr<CRV_VexoObject> MakeNew() {
    return std::make_unique<Object>();
}

std::map<std::string, ObjectMaker, std::less<>>& MakersByElement() {
    static std::map<std::string, ObjectMaker, std::less<>> makers{
        {"shape", MakeNew<CRV_VexoObjectShape>},
        {"shape_svg", MakeNew<CRV_VexoObjectShape>},
        {"object", MakeNew<CRV_VexoObjectShape>},
        {"group", MakeNew<CRV_VexoObjectGroup>},
        {"group_path", MakeNew<CRV_VexoObjectGroupPath>},
    };
    return makers;
}

std::map<ObjectKind, ObjectMaker>& MakersByKind() {
    static std::map<ObjectKind, ObjectMaker> makers{
        {ObjectKind::Shape, MakeNew<CRV_VexoObjectShape>},
        {ObjectKind::Group, MakeNew<CRV_VexoObjectGroup>},
    };
    return makers;
}

template <class Makers, class Key>
std::unique_ptr<CRV_VexoObject> Make(const Makers& makers, const Key& key) {
    const auto found = makers.find(key);
    return found == makers.end() ? nullptr : found->second();
}

template <class Service>
std::unique_ptr<Service>& Entered() {
    static std::unique_ptr<Service> service;
    return service;
}

}  // namespace

void RegisterObjectMaker(std::string_view element_name, ObjectMaker maker) {
    MakersByElement().insert_or_assign(std::string(element_name), std::move(maker));
}

void RegisterObjectMaker(ObjectKind kind, ObjectMaker maker) {
    MakersByKind().insert_or_assign(kind, std::move(maker));
}

std::unique_ptr<CRV_VexoObject> MakeObjectForElement(std::string_view element_name) {
    std::unique_ptr<CRV_VexoObject> object = Make(MakersByElement(), element_name);
    return object ? std::move(object) : std::make_unique<CRV_VexoStoredObject>();
}

std::unique_ptr<CRV_VexoObject> MakeObjectOfKind(ObjectKind kind) {
    return Make(MakersByKind(), kind);
}

void SetPathEngine(std::unique_ptr<PathEngine> engine) {
    Entered<PathEngine>() = std::move(engine);
}
const PathEngine* GetPathEngine() {
    return Entered<PathEngine>().get();
}
void SetRhinestoneBuilder(std::unique_ptr<RhinestoneBuilder> builder) {
    Entered<RhinestoneBuilder>() = std::move(builder);
}
const RhinestoneBuilder* GetRhinestoneBuilder() {
    return Entered<RhinestoneBuilder>().get();
}
void SetPatternFills(std::unique_ptr<PatternFills> fills) {
    Entered<PatternFills>() = std::move(fills);
}
const PatternFills* GetPatternFills() {
    return Entered<PatternFills>().get();
}
