#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/page/layer_list.h"
#include "document/page/layer_text.h"

class CRV_VexoFont;
class CRV_VexoObject;
class CRV_VexoObjectGroup;
class CRV_VexoPage;
class CRV_XmlWriter;
struct CRV_DrawSurface;
struct CRV_IntRect;
class CRV_VexoSelection;

// What a layer stands for.
enum class LayerStype { Folder = 0, Group = 1, Text = 2, TextPath = 3, Shape = 4 };

// The colours that new layers take one after the other.
inline constexpr std::array<std::uint32_t, 17> CRV_VexoLayerPalette{
    0x0000DD, 0x00DD00, 0xDD0000, 0xDD00DD, 0xDDDD00, 0x00DDDD, 0x7096FF, 0x8CD9B4, 0xCF966E,
    0xB06E8F, 0xB585ED, 0x4155E9, 0x33BE7E, 0x495D00, 0x7A00E1, 0x88A3B9, 0x112B4C};
extern int LayerIdCounter;  // the next layer's id, in whatever document

// What the next layer of a page starts with.
struct NextLayer {
    int number = 1;  // in its name
    int color = 0;   // in the palette

    bool operator==(const NextLayer&) const = default;
};

// Layers within layers, deeper than anybody draws: readers of files go down into them, so no
// command may pile up more.
inline constexpr int MostLayersDeep = 400;

[[nodiscard]] int LayerPaletteWrapIndex(int index);
void LayerPaletteAdvance(CRV_VexoPage& page);

// A layer of a page: a folder of other layers, or the place where an object lives. A group's layer
// holds the group itself and a child layer for each member.
class CRV_VexoLayer {
public:
    // Named and coloured as the next one of the page, but not on it yet.
    CRV_VexoLayer(CRV_VexoPage& made_for, bool folder, LayerStype stype);
    // That of Add Layer: the following layer gets the next colour.
    CRV_VexoLayer(CRV_VexoPage& made_for, bool folder);
    ~CRV_VexoLayer();
    CRV_VexoLayer(const CRV_VexoLayer&) = delete;
    CRV_VexoLayer& operator=(const CRV_VexoLayer&) = delete;

    CRV_VexoLayerList children;
    bool folder;  // may hold child layers
    LayerStype stype;
    bool visible = true;
    bool locked = false;
    bool expanded = false;
    std::uint32_t color;
    std::string name;
    CRV_VexoLayer* parent = nullptr;
    CRV_VexoPage* page = nullptr;
    int id;

    [[nodiscard]] bool IsPlainFolder() const { return folder && stype == LayerStype::Folder; }
    // Highlighted in the panel.
    [[nodiscard]] bool IsSelected() const { return selected_; }
    // Backmost first.
    [[nodiscard]] const std::vector<std::unique_ptr<CRV_VexoObject>>& Objects() const {
        return objects_;
    }
    [[nodiscard]] std::uint32_t GetPageColor() const;
    // The page that it is on, was last on, or was made for.
    [[nodiscard]] CRV_VexoPage& HomePage() const { return *home_page_; }

    // Every change of the layer or of what it holds calls the first, so that the next undo step
    // holds the change. The second is for what is no edit by itself.
    void CountEdit();
    void MarkChanged();
    // What undo has last written of this layer, and whether that still holds.
    LayerText kept_text;
    bool kept = false;

    // Takes the object, with a child layer for each member of a group. A glyph joins the selected
    // text or starts one; false when it asks for a path to run on and none is selected.
    bool AddObject(std::unique_ptr<CRV_VexoObject> object);
    bool DeleteObject(CRV_VexoObject& object);
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> TakeObject(CRV_VexoObject& object);
    [[nodiscard]] CRV_VexoObject* GetObject(int index) const;
    [[nodiscard]] CRV_VexoObject* FindGroupWithChildren() const;
    [[nodiscard]] CRV_VexoObject* FindObjectById(int object_id) const;

    // A negative index, or one past the end, puts the child in front of all others. A plain folder
    // that comes to stand below a group's layer makes its objects members of the group.
    CRV_VexoLayer* InsertChild(std::unique_ptr<CRV_VexoLayer> child, int index = -1);
    CRV_VexoLayer* InsertChildAfter(std::unique_ptr<CRV_VexoLayer> child, const CRV_VexoLayer* ref);
    CRV_VexoLayer* InsertChildBefore(std::unique_ptr<CRV_VexoLayer> child,
                                     const CRV_VexoLayer* ref);
    CRV_VexoLayer* InsertChildAfterCurrent(std::unique_ptr<CRV_VexoLayer> child);
    // Takes this layer out of its folder or page, with all that it holds. The page makes a
    // neighbour current when the layer stood at the top level.
    std::unique_ptr<CRV_VexoLayer> Detach();

    [[nodiscard]] bool HasChild(const CRV_VexoLayer& layer) const;
    // True when the layer is one of the folders that this layer lies in.
    [[nodiscard]] bool IsDescendantOf(const CRV_VexoLayer& layer) const;
    [[nodiscard]] CRV_VexoLayer* GetEnclosingFolder() const;
    // The group whose members stand below this layer: its own, or that of the layer around its
    // folder.
    [[nodiscard]] CRV_VexoObjectGroup* GetGroupForChildren() const;
    [[nodiscard]] int GetDepth() const;
    // The layers below this one, counted along the deepest branch.
    [[nodiscard]] int GetHeight() const;
    [[nodiscard]] CRV_VexoLayer* GetNextSibling() const;
    [[nodiscard]] CRV_VexoLayer* GetPreviousSibling() const;
    [[nodiscard]] CRV_VexoLayer* FindByRow(int row, int& counter, bool include_collapsed);
    [[nodiscard]] bool IsEmptyFolder() const;
    void PruneEmptyFolders();

    // False when the layer stands in no list, or is already the backmost. They don't count as an
    // edit by themselves.
    bool MoveToFront();
    bool MoveForward();
    bool MoveBackward();
    bool MoveToBack();

    void SetVisible(bool value);
    void SetLocked(bool value);
    void SetColor(std::uint32_t value);
    void SetSelected(bool value, bool recursive);
    void SetPage(CRV_VexoPage* owner);

    void CollectPrintObjects(std::vector<CRV_VexoObject*>& out) const;
    void CollectCutObjects(std::vector<CRV_VexoObject*>& out) const;
    void CollectHiddenCutObjects(std::vector<CRV_VexoObject*>& out, bool is_hidden = false) const;
    void CollectContentIds(std::vector<std::uint32_t>& out) const;
    // The font of every character, however often it comes up.
    void CollectFonts(std::vector<const CRV_VexoFont*>& out) const;
    void UpdateGeometry();
    void RebuildDecorations();
    // The objects that belong to a group together with this layer: its own, or those of the folder.
    void CollectOwnObjects(std::vector<CRV_VexoObject*>& out) const;
    void ReleaseObjectsFromGroups();
    int RemoveEmptyGroups();

    // Places in inches. A member of a group stands for its outermost group.
    int SelectIntersecting(CRV_VexoSelection& selection, double x, double y, double width,
                           double height);
    int SelectInside(CRV_VexoSelection& selection, bool inside, double x, double y, double width,
                     double height);
    void SelectAll(CRV_VexoSelection& selection);

    // A deep copy that stands nowhere yet, named with " (Copy)".
    [[nodiscard]] std::unique_ptr<CRV_VexoLayer> Duplicate() const;
    bool MoveToPage(CRV_VexoPage& target);
    // Merge Up and Merge Down: one shape out of the objects of both layers.
    bool MergeWith(CRV_VexoPage& owner, CRV_VexoLayer& other);
    [[nodiscard]] bool CanMergeWith(const CRV_VexoLayer& other) const;

    void DrawThumbnail(CRV_DrawSurface& surface, const CRV_IntRect& rect) const;
    void CollectThumbnailObjects(std::vector<CRV_VexoObject*>& out) const;

private:
    friend class CRV_VexoLayerList;

    void AddMemberLayers(CRV_VexoObject& group);
    bool AddGlyph(std::unique_ptr<CRV_VexoObject> glyph);
    CRV_VexoObject& Keep(std::unique_ptr<CRV_VexoObject> object);

    std::vector<std::unique_ptr<CRV_VexoObject>> objects_;
    bool selected_ = false;
    CRV_VexoPage* home_page_;
    CRV_VexoLayerList* list_ = nullptr;
    CRV_VexoLayerList::Nodes::iterator place_;
};

// Blanks and control characters are stored as "_"; a layer that holds one object names it too.
void LayerSetName(CRV_VexoLayer& layer, std::string_view name);

// The object's layer, or a new one with its name and colour when the object shares its layer.
[[nodiscard]] std::unique_ptr<CRV_VexoLayer> LayerTakeWithObject(CRV_VexoObject& object);
// An empty layer like the one that the object shares with others.
[[nodiscard]] std::unique_ptr<CRV_VexoLayer> MakeLayerApart(const CRV_VexoObject& object);
// A copy that lies where the object lies, without its groups.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> CloneInPlace(const CRV_VexoObject& object);
// What the layer of such an object is like.
[[nodiscard]] std::unique_ptr<CRV_VexoLayer> MakeLayerFor(CRV_VexoPage& page,
                                                          const CRV_VexoObject& object);
// Makes the objects of the layer members of the group; they keep their places on the mat.
void GroupAdoptLayer(CRV_VexoObjectGroup& group, const CRV_VexoLayer& layer);
[[nodiscard]] bool IsPlainGroup(const CRV_VexoObject& object);

// Draws the objects centred in the rectangle of pixels, as large as it allows.
void DrawObjectsInRect(const std::vector<CRV_VexoObject*>& objects, CRV_DrawSurface& surface,
                       const CRV_IntRect& rect);
