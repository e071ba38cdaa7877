#include "objects/special_objects.h"

#include <memory>

#include "document/object/object_makers.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/pictures/image_object.h"
#include "objects/stones/rhinestone_object.h"
#include "objects/text/text.h"

void EnterSpecialObjects() {
    const auto make_image = [] { return std::make_unique<CRV_VexoObjectImage>(); };
    RegisterObjectMaker("image", make_image);
    RegisterObjectMaker(ObjectKind::Image, make_image);
    RegisterObjectMaker("shape_rhinestone",
                        [] { return std::make_unique<CRV_VexoObjectRhinestone>(); });
    SetRhinestoneBuilder(std::make_unique<CRV_VexoRhinestones>());
    SetPatternFills(std::make_unique<CRV_VexoPatternFills>());
    EnterTexts();
}
