#pragma once

#include <functional>
#include <memory>
#include <vector>

class CRV_VexoObject;
class CRV_VexoObjectShape;
class CRV_VexoPage;

// The commands that make one shape of several or several of one, and what such commands have in
// common. Those of whole layers are operations of CRV_VexoLayer.

// None, and nothing changed, with less than two objects selected.
CRV_VexoObjectShape* PageMergeSelection(CRV_VexoPage& page);
void PageBreakApartSelection(CRV_VexoPage& page);

// Those of the objects that are wanted. Of a group the members are asked, and it stands for them
// when it is all of them. A text is one whole, with its line too.
[[nodiscard]] std::vector<CRV_VexoObject*> PickObjects(
    const std::vector<CRV_VexoObject*>& objects,
    const std::function<bool(CRV_VexoObject&)>& wanted);
// For what a command has made something else of, whose layer stays the current one: hidden members
// stay on the page.
void PageDeleteParts(CRV_VexoPage& page, const std::vector<CRV_VexoObject*>& objects);

// One shape with the outlines of all the objects, styled like the first.
[[nodiscard]] std::unique_ptr<CRV_VexoObjectShape> MergeObjectsIntoShape(
    const std::vector<CRV_VexoObject*>& objects);
// A shape for each object that isn't a group, however deep it lies.
void CollectLeafShapes(CRV_VexoObject& object, std::vector<std::unique_ptr<CRV_VexoObject>>& out);
