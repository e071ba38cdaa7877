#pragma once

#include <functional>
#include <memory>
#include <vector>

class CRV_VexoLayer;
class CRV_VexoObject;
class CRV_VexoObjectShape;
class CRV_VexoPage;

// The editing commands that work on what is selected on a page.

// Each object moves among the layers of its own folder.
void PageBringToFront(CRV_VexoPage& page);
void PageBringForward(CRV_VexoPage& page);
void PageSendBackward(CRV_VexoPage& page);
void PageSendToBack(CRV_VexoPage& page);

// Permanent: a text with the path it runs along.
bool PageGroupSelection(CRV_VexoPage& page, bool permanent);
void PageUngroupSelection(CRV_VexoPage& page);
// Frees the members and removes the group itself; the members' layers stay where they are.
bool PageDissolveGroup(CRV_VexoPage& page, CRV_VexoObject& group, bool recursive);

void PageSelectionTextToPath(CRV_VexoPage& page);
// None, and nothing changed, with less than two objects selected.
CRV_VexoObjectShape* PageMergeSelection(CRV_VexoPage& page);
void PageBreakApartSelection(CRV_VexoPage& page);

// Those of the objects that are wanted. Of a group the members are asked, and it stands for them
// when it is all of them. A text is one whole, with its line too.
[[nodiscard]] std::vector<CRV_VexoObject*> PickObjects(
    const std::vector<CRV_VexoObject*>& objects,
    const std::function<bool(CRV_VexoObject&)>& wanted);
// For what a command has made something else of: hidden members stay on the page.
void PageDeleteParts(CRV_VexoPage& page, const std::vector<CRV_VexoObject*>& objects);

// One shape with the outlines of all the objects, styled like the first.
[[nodiscard]] std::unique_ptr<CRV_VexoObjectShape> MergeObjectsIntoShape(
    const std::vector<CRV_VexoObject*>& objects);
// A shape for each object that isn't a group, however deep it lies.
void CollectLeafShapes(CRV_VexoObject& object, std::vector<std::unique_ptr<CRV_VexoObject>>& out);
