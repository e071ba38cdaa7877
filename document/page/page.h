#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "document/page/layer.h"
#include "document/page/selection.h"

class CRV_VexoObject;
class CRV_VexoObjectGroup;
struct PageLayers;

extern int PageIdCounter;  // the next page's id, in whatever document
inline constexpr std::array<std::uint32_t, 6> CRV_VexoPageColorTable{0x0000FF, 0x00FF00, 0xFF0000,
                                                                     0xFF00FF, 0xFFFF00, 0x00FFFF};

// A sheet of the design: the layers that hold all that is drawn on it, and what is selected there.
class CRV_VexoPage {
public:
    CRV_VexoPage();
    ~CRV_VexoPage();
    CRV_VexoPage(const CRV_VexoPage&) = delete;
    CRV_VexoPage& operator=(const CRV_VexoPage&) = delete;

    std::string name;
    std::uint32_t color = 0;
    CRV_VexoSelection selection;
    CRV_VexoLayer* current_layer = nullptr;  // the one that the layers panel marks
    CRV_VexoLayerList layers;                // backmost first
    int id;
    std::unordered_set<CRV_VexoLayer*> selected_rows;  // in the layers panel
    std::weak_ptr<const PageLayers> kept_layers;       // as undo has last written them
    NextLayer next_layer;
    CRV_Point text_insertion_point;  // where typed text starts, in inches

    // What the layers report when objects come and go, so that an object is found by its id at
    // once.
    void ObjectArrived(CRV_VexoObject& object);
    void ObjectLeft(const CRV_VexoObject& object);
    // Before they are destroyed: nothing here points at them any more.
    void Forget(const CRV_VexoObject& object);
    void Forget(CRV_VexoLayer& layer);
    [[nodiscard]] CRV_VexoObject* FindObject(int object_id) const;

private:
    std::unordered_map<int, CRV_VexoObject*> objects_by_id_;
};

void PageSetName(CRV_VexoPage& page, const std::string& name);
void PageSetColor(CRV_VexoPage& page, ObjectColor color);

// ---- layers

void PageClearCurrentLayerFlags(CRV_VexoPage& page);
void PageMakeLayerCurrent(CRV_VexoPage& page, CRV_VexoLayer* layer);
// The layer of what was selected last becomes the current one.
void PageMarkSelected(CRV_VexoPage& page);
// Each insertion makes the layer current. A negative index, or one past the end, is the front.
CRV_VexoLayer* PageInsertLayer(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                               int index = -1);
// In the folder of the reference, just in front of it or behind it; without one, in front of all.
CRV_VexoLayer* PageInsertLayerAfter(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                                    CRV_VexoLayer* ref);
CRV_VexoLayer* PageInsertLayerBefore(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                                     CRV_VexoLayer* ref);
// Right behind the object. A text and its path stay alone: it comes behind both.
CRV_VexoLayer* PageInsertLayerBehind(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                                     const CRV_VexoObject& object);
CRV_VexoLayer* PageAddLayerAfterCurrent(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer);
// Takes a top-level layer out; the layer that takes its place becomes current.
[[nodiscard]] std::unique_ptr<CRV_VexoLayer> PageRemoveLayer(CRV_VexoPage& page,
                                                             CRV_VexoLayer& layer);
void PageClearLayers(CRV_VexoPage& page);
// Removes the layers of objects and groups that have become empty, from this one upwards.
void PagePruneUpward(CRV_VexoLayer* layer);
// The same for groups anywhere on the page that have lost all their members.
void PagePruneEmptyGroups(CRV_VexoPage& page);
// The folders that the objects lie in, and those around them.
[[nodiscard]] std::unordered_set<CRV_VexoLayer*> FoldersThatHold(const ObjectList& objects);
// Those of the folders that hold nothing any more.
void PageDeleteEmptyFolders(std::unordered_set<CRV_VexoLayer*> folders);

// ---- objects

enum PageAddFlags : unsigned {
    PageAddAtBack = 2,          // behind all others
    PageAddToFolder = 4,        // into the folder of the selected objects, or the current one
    PageAddBehindSelected = 8,  // right behind the backmost of the selected objects
};

// Puts the object on the page in a layer of its own, named after it. None when it was refused.
CRV_VexoLayer* PageAddObject(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object,
                             unsigned flags = 0);
// The same right behind another one, whose place it takes when that is deleted.
CRV_VexoLayer* PageAddObjectBehind(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object,
                                   const CRV_VexoObject& other);
// Puts the object into the current layer, in its colour. A glyph joins the selected text, or starts
// a text in a layer of its own. False without a current layer.
bool PageAddObjectToCurrent(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object,
                            unsigned flags = 0);
// Removes the object, and with a group all its members; layers that hold nothing any more go too.
void PageDeleteObject(CRV_VexoPage& page, CRV_VexoObject& object);
void PageDeleteObjects(CRV_VexoPage& page, const ObjectList& objects);
void PageDeleteSelection(CRV_VexoPage& page);
// The selected objects without the members of groups that are selected themselves.
[[nodiscard]] ObjectList PageTopmostSelected(const CRV_VexoPage& page);
[[nodiscard]] CRV_VexoObject* PageGetSelectedText(const CRV_VexoPage& page);
// The objects in the order in which they lie on each other, backmost first.
[[nodiscard]] ObjectList InStackOrder(const ObjectList& objects);
// The one of the two that lies further back.
[[nodiscard]] CRV_VexoObject* PageFirstInStackOrder(CRV_VexoObject& a, CRV_VexoObject& b);

// ---- finding and selecting: places in inches, tolerances in internal units

// As letters lie on a plate, but not in a ring. A text may hang over the edge of its plate.
[[nodiscard]] bool ObjectLiesOn(CRV_VexoObject& object, const CRV_VexoObject& plate);
// Pictures can be selected, but have no nodes to edit.
[[nodiscard]] bool HasEditableOutline(CRV_VexoObject& object);
// For node editing: pictures are passed over.
[[nodiscard]] CRV_VexoObject* PageHitTestObject(const CRV_VexoPage& page, double x, double y,
                                                double tolerance_x, double tolerance_y);
// The text that takes a caret there, of several the one with the nearest letters. None beneath a
// filled shape.
[[nodiscard]] CRV_VexoObject* PageFindText(const CRV_VexoPage& page, double x, double y,
                                           double reach);
// For node editing as well: what has a line within reach in front of the object that lies there, or
// else that one.
[[nodiscard]] CRV_VexoObject* PageFindOutline(const CRV_VexoPage& page, double x, double y,
                                              double reach);
// The one whose line passes nearest within reach, whatever else lies there.
[[nodiscard]] CRV_VexoObject* PageFindLine(const CRV_VexoPage& page, double x, double y,
                                           double reach);
// What lies near is found, too, where nothing is hit, or only what it lies on: letters are often
// thinner than a hand is steady. Without a selection it is the page's own.
CRV_VexoObject* PageSelectAt(CRV_VexoPage& page, CRV_VexoSelection* selection, bool clear_first,
                             double x, double y, double reach);
// The text between whose letters the place lies, in front of what was found there, if anything.
[[nodiscard]] CRV_VexoObject* PageFindTextAround(const CRV_VexoPage& page, CRV_VexoObject* found,
                                                 double x, double y, double reach);
// As PageSelectAt finds it, but no group: one of its members.
[[nodiscard]] CRV_VexoObject* PageFindMember(const CRV_VexoPage& page, double x, double y,
                                             double reach);
// For node editing as well.
int PageSelectIntersecting(CRV_VexoPage& page, double x, double y, double width, double height);
enum class Inside { Wholly = 0, Partly = 1 };
int PageSelectInside(CRV_VexoPage& page, CRV_VexoSelection& selection, Inside inside, double x,
                     double y, double width, double height);
void PageSelectAll(CRV_VexoPage& page, bool select);
void PageDeselectAll(CRV_VexoPage& page);

// All of them, hidden ones and pictures too.
void PageCollectObjects(const CRV_VexoPage& page, std::vector<CRV_VexoObject*>& out);
[[nodiscard]] std::vector<CRV_VexoObject*> PageCollectPrintObjects(const CRV_VexoPage& page);
// Nothing without a page.
[[nodiscard]] std::vector<CRV_VexoObject*> PageCollectCutObjects(const CRV_VexoPage* page);
// What would be cut, too, if it were shown.
[[nodiscard]] std::vector<CRV_VexoObject*> PageCollectHiddenCutObjects(const CRV_VexoPage* page);
void PageCollectContentIds(const CRV_VexoPage& page, std::vector<std::uint32_t>& out);
void PageCollectFonts(const CRV_VexoPage& page, std::vector<const CRV_VexoFont*>& out);
void PageUpdateGeometry(CRV_VexoPage& page);
