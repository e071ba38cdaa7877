#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "document/object/child_list.h"
#include "document/object/object_appearance.h"
#include "document/object/object_decorations.h"
#include "document/object/object_defaults.h"
#include "document/object/object_settings.h"
#include "document/outline/sub_path.h"
#include "foundation/matrix.h"
#include "foundation/point.h"

class CRV_BitReader;
class CRV_BitStream;
struct CRV_DrawSurface;
class CRV_VexoLayer;
class CRV_VexoObjectPath;
class CRV_VexoPatternObject;
class CRV_VexoProjectXmlContext;
class CRV_VexoGlyphInterface;
class CRV_VexoTextInterface;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;
class SvgPathSink;
struct SvgExportOptions;
struct PrintedPicture;

// Sub-paths stay where they are in memory while others come and go.
using SubPathList = std::vector<std::unique_ptr<CRV_VexoSubPath>>;

// Bounds around nothing yet: the first point sets all four sides.
inline constexpr CRV_Bounds EmptyBounds{9999999.0, 9999999.0, -9999999.0, -9999999.0};
inline constexpr CRV_Bounds EmptyFrameBounds{99999999.0, 99999999.0, -99999999.0, -99999999.0};
void BoundsExtend(CRV_Bounds& bounds, double x, double y);
void BoundsExtend(CRV_Bounds& bounds, const CRV_Bounds& other);
// By what is drawn of a curve or an outline, not by its handles.
void BoundsExtendByCurve(CRV_Bounds& bounds, const CRV_CubicBezier& curve);
void BoundsExtendByOutline(CRV_Bounds& bounds, const SubPathList& outline);

// Second argument of the operations that move, turn or scale: the change goes into the transform
// only, and the outline follows with the next UpdateGeometry.
inline constexpr int TransformOnly = 1;

// How the align commands name the sides.
enum class AlignMode { Left = 1, Centre = 2, Right = 4, Top = 8, Middle = 16, Bottom = 32 };

// Whose bounds are united anew: those of this object from its members up, or only those of the
// groups around it, from their members' present ones.
enum class BoundsUpdate { Members = 1, GroupsAround = 2 };

// What DetachFromOwners takes an object out of.
namespace Owners {
enum : int { Group = 1, Layer = 2 };
}

// Outlines that take the transform over for good.
namespace BakedOutlines {
enum : int { Displayed = 1, Own = 2, Shadow = 4 };
}

// Parts that ObjectCopyStyle copies.
namespace StyleParts {
enum : unsigned {
    Stroke = 1,
    Fill = 2,
    Rhinestones = 4,
    Lattice = 8,
    Names = 0x10,
    Shadow = 0x20,
    Style = 0x40,
    All = 0xFFFFFFFF,
};
}

// What a kind of object may refuse.
namespace Refusal {
enum : unsigned {
    Fill = 1,  // its fill type stays None
    Shadow = 2,
    Dashes = 4,
    Rhinestones = 8,
    Lattice = 0x10,
    PatternFill = 0x20,
    Weld = 0x40,
    All = 0x7F,
};
}

// Anything that can stand on the mat: a shape, a group, a text, a picture. It has an outline that
// stays as it was drawn and a transform that says where it lies; an appearance; and decorations
// that are built from its settings.
//
// Positions and sizes are asked and given in inches, outlines and bounds are in 1/96 inch. Every
// change of a value counts as an edit, setting the same value again doesn't.
class CRV_VexoObject {
public:
    CRV_VexoObject();
    virtual ~CRV_VexoObject();
    CRV_VexoObject(const CRV_VexoObject&) = delete;
    CRV_VexoObject& operator=(const CRV_VexoObject&) = delete;

    ObjectKind kind = ObjectKind::Unknown;
    int id;
    std::string name;
    std::string library;                     // where it came from
    std::vector<std::uint32_t> content_ids;  // of the content packages it came from

    SubPathList sub_paths;
    CRV_Bounds bounds;
    CRV_Matrix3 transform;  // from the outline's source positions to the mat
    // Letters have further ones, which act before the transform in this order.
    CRV_Matrix3 base_matrix;
    CRV_Matrix3 output_matrix;
    CRV_Matrix3 secondary_matrix;
    CRV_Matrix3 saved_transform;
    CRV_Point rotation_center;  // inches; everything turns about it
    double angle = 0;           // of a glyph on its path
    double em_width = 1, em_height = 1;
    double origin_x = 1, origin_y = 1;
    double outline_scale = 1;
    CRV_Bounds frame_bounds;
    CRV_Matrix3 frame_matrix;

    ObjectAppearance appearance;
    RotateType rotate_type = RotateType::Angle;

    bool selected = false;
    bool visible = true;
    bool locked = false;
    bool weld = false;
    bool perm_group = false;
    bool keep_aspect_ratio;

    ObjectDecorations decorations;
    std::unique_ptr<CRV_VexoMissingSettings> missing;

    CRV_VexoLayer* layer = nullptr;
    CRV_VexoObject* parent = nullptr;
    CRV_VexoChildList children;
    // A group that is moving its members: UpdateBoundsFlags stops there, since it works out its
    // bounds once at the end.
    bool members_move = false;

    // The outline as it is being drawn. Node numbers are places in the current sub-path, -1 none.
    struct PathPen {
        CRV_VexoSubPath* sub_path = nullptr;
        int current_node = -1;
        int last_node = -1;
        int start_node = -1;
        double x = 0, y = 0;
        double start_x = 0, start_y = 0;
        bool pending_start = false;
        bool from_start = false;  // the line was turned round to be gone on with there
    };
    PathPen pen;

    // Everything that changes the object calls the first, so that the next undo step holds the
    // change. The second is for what is no edit by itself.
    void CountEdit();
    void MarkChanged() const;
    // Stores a new value and counts the edit; false when it is the old one.
    template <class Value>
    bool Change(Value& field, const Value& value) {
        if (field == value) return false;
        CountEdit();
        field = value;
        return true;
    }

    // What is drawn, hit and counted: the shadow outline for the shadow styles, else its own.
    [[nodiscard]] SubPathList& DisplayedOutline();
    [[nodiscard]] const SubPathList& DisplayedOutline() const;
    // The text behind this object, when it is one.
    [[nodiscard]] virtual CRV_VexoTextInterface* AsText() { return nullptr; }
    // The character behind this object, when it is one.
    [[nodiscard]] virtual CRV_VexoGlyphInterface* AsGlyph() { return nullptr; }

    // Content packages.
    [[nodiscard]] bool HasDigiIds() const;
    void AddDigiId(std::uint32_t id, bool keep_others);
    void RemoveDigiId(std::uint32_t id);

    // Contents and copies. Without `apply` a copy lies as the outline was drawn.
    void ClearPaths();
    virtual void Clear();
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> CreateEmpty() const;
    // Outline, fill and stroke alone. Nothing calls it: commands copy with Clone.
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> CloneGeometry(bool apply) const;
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> Clone(bool apply) const;
    void CopyContentFrom(const CRV_VexoObject& source, bool clear);
    void CopyPathsFrom(const CRV_VexoObject& source, int path_list_flags);
    void ReplaceOutlineFrom(const CRV_VexoObject& source);
    void AppendPathsFrom(const CRV_VexoObject& source);
    // Plain objects that stand for this one, each with one sub-path or one stone.
    virtual void ExpandToObjects(std::vector<std::unique_ptr<CRV_VexoObject>>& list) const;
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> ToShape(bool without_holes) const;

    // Where it goes.
    [[nodiscard]] bool CanHaveDecorations() const;
    [[nodiscard]] bool IsCut() const;
    [[nodiscard]] virtual bool IsCutWhenShown() const;
    [[nodiscard]] virtual bool IsPrinted() const;
    [[nodiscard]] virtual bool HasOutline() const { return true; }
    [[nodiscard]] virtual bool IsGroup() const { return false; }

    // What this kind of object doesn't take.
    [[nodiscard]] virtual unsigned Refusals() const { return 0; }
    [[nodiscard]] bool Refuses(unsigned parts) const { return (Refusals() & parts) != 0; }
    // Whether its getters tell what the members share, as those of a group do. A text answers for
    // itself, though its letters may differ.
    [[nodiscard]] virtual bool AnswersForMembers() const { return IsGroup(); }

    // Appearance. Setters reach the members too; what this kind refuses they leave as it is.
    ValueAnswer GetFillColor(ObjectColor& color) const;
    void SetFillColor(ObjectColor color);
    ValueAnswer GetFillType(FillType& type) const;
    void SetFillType(FillType type);
    ValueAnswer GetStrokeColor(ObjectColor& color) const;
    void SetStrokeColor(ObjectColor color);
    ValueAnswer GetStrokeType(StrokeType& type) const;
    void SetStrokeType(StrokeType type);
    ValueAnswer GetStrokePen(const CRV_VexoStrokePen*& pen) const;
    void SetStrokePen(const CRV_VexoStrokePen* pen);
    ValueAnswer GetStrokeWidth(double& width) const;
    bool SetStrokeWidth(double width);
    ValueAnswer GetCutDrawType(CutDrawType& type) const;
    void SetCutDrawType(CutDrawType type);
    ValueAnswer GetStyle(ObjectStyle& value) const;
    void SetStyle(ObjectStyle value, bool rebuild);
    ValueAnswer GetShadowSize(double& size) const;
    bool SetShadowSize(double size);
    // How far the shadow reaches on the mat, in inches; it grows with the object.
    ValueAnswer GetShadowLength(double& inches) const;
    void SetShadowLength(double inches);
    ValueAnswer GetShadowType(ShadowType& type) const;
    void SetShadowType(ShadowType type, bool rebuild);
    ValueAnswer GetWeld(bool& value) const;
    void SetWeld(bool value);
    ValueAnswer GetRotateType(RotateType& type) const;
    void SetRotateType(RotateType type);
    ValueAnswer GetKeepAspectRatio(bool& keep) const;
    void SetKeepAspectRatio(bool keep);

    virtual void SetSelected(bool value);
    void SetVisible(bool value, bool notify_layer);
    void SetLocked(bool value, bool unlock_group);
    void SetParent(CRV_VexoObject* group);
    void SetLayer(CRV_VexoLayer* node);

    // Decorations. Stones and a lattice exclude each other.
    [[nodiscard]] const CRV_VexoLineStyle* GetDashPattern() const;
    // Null for a solid line.
    ValueAnswer GetLineStyle(const CRV_VexoLineStyle*& style) const;
    [[nodiscard]] bool HasDashPattern() const;
    void SetDashPattern(const CRV_VexoLineStyle* pattern);
    [[nodiscard]] bool HasRhinestones() const;
    virtual bool SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings, bool build);
    [[nodiscard]] virtual const CRV_VexoRhinestoneSettings* GetRhinestoneSettings() const;
    bool SetLatticeSettings(const CRV_VexoLatticeSettings* settings, bool build);
    [[nodiscard]] const CRV_VexoLatticeSettings* GetLatticeSettings() const;
    // Brings the object and its members to what reading them from a file gives: shadow, filled
    // holes, stones, strips, the text on its line, and all boxes. Each step ends with it; only what
    // needs them before that calls it.
    virtual void RebuildDecorations();
    bool SetPatternFill(const CRV_VexoPatternFill* fill);
    [[nodiscard]] virtual const CRV_VexoPatternFill* GetPatternFillSource() const;

    void RemoveHoles();
    // How far each unit of the shadow's size reaches, in units of the outline.
    [[nodiscard]] virtual double GetShadowStep() const;

    // Position and size.
    [[nodiscard]] CRV_Point GetPosition() const { return {GetX(), GetY()}; }
    [[nodiscard]] CRV_Point GetPositionInParent() const;
    [[nodiscard]] double GetX() const;
    [[nodiscard]] double GetY() const;
    [[nodiscard]] CRV_Point GetCenter() const;
    [[nodiscard]] double GetWidth() const;
    [[nodiscard]] double GetHeight() const;
    [[nodiscard]] CRV_Point GetSize() const { return {GetWidth(), GetHeight()}; }
    virtual bool SetPosition(double x, double y);
    bool SetX(double x) { return SetPosition(x, GetY()); }
    bool SetY(double y) { return SetPosition(GetX(), y); }
    // Negative sizes mirror. Scales about the mat's origin, so the object moves along.
    virtual bool SetSize(double width, double height);
    bool SetWidth(double width) { return SetSize(width, GetHeight()); }
    bool SetHeight(double height) { return SetSize(GetWidth(), height); }
    void NudgeLeft(double distance) { Translate(-distance, 0); }
    void NudgeRight(double distance) { Translate(distance, 0); }
    void NudgeUp(double distance) { Translate(0, -distance); }
    void NudgeDown(double distance) { Translate(0, distance); }
    void AlignHorizontally(AlignMode mode, const CRV_Bounds& rect);
    void AlignVertically(AlignMode mode, const CRV_Bounds& rect);
    // Turns or, by its rotate type, skews about `rotation_center`.
    virtual bool RotateBy(double degrees);
    virtual void SetRotationCenter(double x, double y);
    void FlipHorizontal();
    void FlipVertical();

    // Tests; tolerances are internal units.
    [[nodiscard]] bool HitTestBounds(double x, double y, double tolerance_x,
                                     double tolerance_y) const;
    [[nodiscard]] CRV_VexoObject* FindObjectAt(double x, double y, double tolerance_x,
                                               double tolerance_y);
    // Inside closed lines, or within reach of open ones.
    [[nodiscard]] bool HitTestOutline(double x, double y, double reach) const;
    // Wholly inside, or at least touching.
    [[nodiscard]] bool IsInRect(double x, double y, double width, double height, bool inside) const;
    [[nodiscard]] bool IntersectsRect(double x, double y, double width, double height) const;
    [[nodiscard]] bool OverlapsBoundsOf(const CRV_VexoObject* other) const;
    [[nodiscard]] bool ContainsBoundsOf(const CRV_VexoObject* other) const;

    // Members. AddChild takes the object over, ListChild leaves it with its layer node.
    virtual bool AddChild(std::unique_ptr<CRV_VexoObject> object);
    virtual bool ListChild(CRV_VexoObject* object);
    // A member that the list owned goes to `owned`, or away.
    virtual bool RemoveChild(CRV_VexoObject* object,
                             std::unique_ptr<CRV_VexoObject>* owned = nullptr);
    [[nodiscard]] CRV_VexoObject* GetChild(int index) const;
    // The same, and the member keeps its place on the mat.
    virtual bool DetachChild(CRV_VexoObject* object,
                             std::unique_ptr<CRV_VexoObject>* owned = nullptr);
    // Takes this object out of its group, its layer node out of the tree, or both. Whoever owned it
    // goes to the caller.
    struct Detached;
    [[nodiscard]] Detached DetachFromOwners(int owners);

    // Transforms, each acting after what the object has already.
    virtual void Translate(double dx, double dy, int flags = 0);
    virtual void RotateSkew(double rotate_degrees, double skew_degrees, int flags = 0);
    virtual void Scale(double sx, double sy, int flags = 0);
    virtual void ApplyMatrix(const CRV_Matrix3& matrix, bool store);
    // Through the given matrix alone; `store` makes it the transform.
    virtual void ApplyMatrixToGeometry(const CRV_Matrix3& matrix, bool store);
    virtual void ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store);
    virtual void UpdateGeometry();
    // All that acts before the transform.
    [[nodiscard]] CRV_Matrix3 InnerMatrix() const;

    virtual void SaveTransform();
    virtual void RestoreSavedTransform();
    // These make the transform part of the outline and leave the identity.
    virtual void BakeTransform();
    virtual void BakeTransformTree();
    virtual void TransformNodesRecursive(const CRV_Matrix3& matrix, int outlines);
    void ApplyParentTransforms(const CRV_VexoObject* group, bool recurse);
    void ResetParentTransform();
    void PushTransformToChildren() { PushComposedTransformToChildren({}); }
    virtual void PushComposedTransformToChildren(const CRV_Matrix3&) {}
    // Moves the outline so that (x0, y0) becomes the origin, and turns it upside down.
    virtual void ShiftAndFlipNodes(double x0, double x1, double y0, double y1, bool flip);
    virtual void ResetUnitScale() { outline_scale = 1; }
    void SetOriginX(double x) { origin_x = x; }
    void SetOriginY(double y) { origin_y = y; }

    // Bounds.
    void ExtendBounds(double x, double y) { BoundsExtend(bounds, x, y); }
    virtual void RecomputeBounds();
    void UpdateBoundsFlags(BoundsUpdate update);
    // The exact box around what shows of it, in inches; false and zeros without an outline.
    [[nodiscard]] bool GetPathBounds(CRV_Bounds& rect) const;
    // Widens `rect` (internal units).
    bool ComputePathBounds(CRV_Bounds& rect) const;
    virtual void ComputeFrameBounds(const CRV_Matrix3& matrix);
    virtual void UpdateFrameForScale(double sx, double sy);
    virtual void UpdateFrameForMove(double dx, double dy);

    // Building the outline, in internal units. The deferred calls make the start node themselves,
    // after PathBeginAt.
    void PathReset();
    void PathLineTo(double x, double y);
    void PathCurveTo(double x1, double y1, double x2, double y2, double x3, double y3);
    void PathBeginAt(double x, double y);
    void PathLineToDeferred(double x, double y);
    void PathQuadToDeferred(double qx, double qy, double x, double y);
    void PathCurveToDeferred(double x1, double y1, double x2, double y2, double x3, double y3);
    CRV_VexoNodeRef PathAddNode(NodeKind node_kind, NodeSmoothness smoothness, double x, double y);
    void ClosePaths();
    void ReversePaths();
    [[nodiscard]] int CountNodes() const;
    [[nodiscard]] int CountAnchorNodes() const;

    // Drawing: object_drawing.cpp.
    virtual void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
                      ObjectColor color_b = 0);
    // Nothing calls these two: Draw paints printed and exported pages, too (page_render.cpp), and
    // registration marks draw themselves (cutter/reg_marks.cpp).
    virtual void DrawForPrint(CRV_DrawSurface& surface, std::uint32_t flags,
                              ObjectColor color_a = 0, ObjectColor color_b = 0);
    virtual void DrawPrintAndCut(CRV_DrawSurface& surface, std::uint32_t flags,
                                 const PrintedPicture& picture);
    void DrawScaledInBox(CRV_DrawSurface& surface, const CRV_IntRect& box, std::uint32_t flags,
                         ObjectColor color_a = 0, ObjectColor color_b = 0);
    void DrawNodeMarker(const CRV_VexoPathNode& node, CRV_DrawSurface& surface, ObjectColor color,
                        std::uint32_t flags);
    void DrawNodeHandles(CRV_DrawSurface& surface, CRV_VexoNodeRef node);
    // Nothing calls it: previews fit their objects themselves (geometry/object_preview.cpp).
    virtual void DrawFittedInRect(CRV_DrawSurface& surface, const CRV_IntRect& box);
    void StrokeNodeList(CRV_DrawSurface& surface, const CRV_VexoSubPath& sub_path) const;

    // Elements of project files: object_xml.cpp. ReadXml and WriteXml are those of the whole
    // element of the object's kind; the others are its building blocks.
    virtual bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context);
    virtual bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const;
    // Settings first, then the decorations that need the outline.
    void ReadElementXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context);
    // The element of the given name with all building blocks.
    void WriteElementXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context,
                         std::string_view element_name) const;
    // A whole tree: "object" elements inside those of their groups.
    bool ReadObjectXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context);
    bool WriteObjectXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const;
    void ReadAttributesXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context);
    void WriteAttributesXml(CRV_XmlWriter& writer) const;
    void ReadDigiIdsXml(const CRV_XmlNodeHandle& element);
    void WriteDigiIdsXml(CRV_XmlWriter& writer) const;
    void ReadTransformXml(const CRV_XmlNodeHandle& element);
    void WriteTransformXml(CRV_XmlWriter& writer) const;
    void ReadOutlinesXml(const CRV_XmlNodeHandle& element);
    void WriteOutlinesXml(CRV_XmlWriter& writer) const;
    void ReadRhinestoneXml(const CRV_XmlNodeHandle& element);
    void WriteRhinestoneXml(CRV_XmlWriter& writer) const;
    void ReadLatticeXml(const CRV_XmlNodeHandle& element);
    void WriteLatticeXml(CRV_XmlWriter& writer) const;
    void ReadPatternFillXml(const CRV_XmlNodeHandle& element,
                            const CRV_VexoProjectXmlContext& context);
    void WritePatternFillXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const;
    // Nothing calls it: CRV_VexoObjectExporterSvg writes the drawings
    // (fileio/svg/svg_exporter.cpp).
    virtual void ExportSvg(SvgPathSink& output, const SvgExportOptions& options) const;
    void DebugDumpToFile(const std::string& path) const;
    void DebugPrint(int depth) const;

    // Packed records of content packages and shape libraries: object_bit_stream.cpp. False when
    // the record can't be written or read whole.
    [[nodiscard]] virtual bool WriteBitStream(CRV_BitStream& stream) const;
    [[nodiscard]] virtual bool ReadBitStream(CRV_BitReader& reader);
    [[nodiscard]] bool ReadLibraryRecord(CRV_BitReader& reader);
    [[nodiscard]] bool WriteOutlinesBitStream(CRV_BitStream& stream) const;
    [[nodiscard]] bool ReadOutlinesBitStream(CRV_BitReader& reader);
    void WriteTransformBitStream(CRV_BitStream& stream) const;
    void ReadTransformBitStream(CRV_BitReader& reader);
    [[nodiscard]] bool ReadStyleBitStream(CRV_BitReader& reader);

protected:
    // What the outline was mapped by last.
    [[nodiscard]] const CRV_Matrix3& PlacedBy() const { return placed_by_; }

private:
    // Maps the displayed outline and, with `own_too`, the one behind a shadow; everything that
    // lies there goes along.
    void PlaceOutline(const CRV_Matrix3& matrix, bool own_too);
    void FollowTransform(int flags);
    void ExtendFrame(const CRV_Matrix3& matrix);
    void DropShadow();
    void BuildShadow();
    void RebuildRhinestones();
    void RebuildLattice();
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> GroundForBuilding();
    // After the outline has taken over its enlargement.
    void KeepShadowWidth(double enlarged);
    // Stones and lattice go along with the outline until they are built anew.
    void MoveDecorations(const CRV_Matrix3& matrix);

    CRV_Matrix3 placed_by_;
    // The bounds there, and the box around all nodes, handles too; empty when not known.
    CRV_Bounds placed_bounds_ = EmptyBounds;
    CRV_Bounds placed_nodes_ = EmptyBounds;
};

// What a detached object belongs to: its layer node on a page, itself off it.
struct CRV_VexoObject::Detached {
    std::unique_ptr<CRV_VexoLayer> node;
    std::unique_ptr<CRV_VexoObject> object;

    Detached();
    Detached(Detached&&) noexcept;
    Detached& operator=(Detached&&) noexcept;
    ~Detached();
};

// Copies.
void ObjectCopyAppearance(const CRV_VexoObject& source, CRV_VexoObject& target);
void ObjectCopyStyle(CRV_VexoObject& target, const CRV_VexoObject& source, unsigned parts);
// Strips look like their object, but their lines are whole.
void LatticeTakeStyle(CRV_VexoObject& strips, const CRV_VexoObject& object);
void ObjectCopyDecorations(const CRV_VexoObject& source, CRV_VexoObject& target);
// All that shows of it, where it shows, without its ties to page and group; a shadow is the copy's
// own outline. Nothing is built anew.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ObjectCopyAsItLies(const CRV_VexoObject& source);
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ObjectToShapeCopy(const CRV_VexoObject& source);
void ObjectAppendOutlineCopy(CRV_VexoObject& target, const CRV_VexoObject& source);
void ObjectBuildShapeFromPathList(const SubPathList& list, CRV_VexoObject& target);
[[nodiscard]] bool ObjectKeepOnlySubPath(CRV_VexoObject& object, int index);
[[nodiscard]] bool ObjectHasSingleSubPath(const CRV_VexoObject& object);
// The polyline along which a text can run; `force` builds an existing one anew.
bool ObjectMakePathObject(CRV_VexoObject& object, bool force);
void ObjectFinishPaths(CRV_VexoObject& object);

// Trees of objects.
struct TextOnPathPair {
    CRV_VexoObject* text = nullptr;
    CRV_VexoObject* companion = nullptr;
    explicit operator bool() const { return text != nullptr; }
};
// A group of exactly two, one of them a text on a path.
[[nodiscard]] TextOnPathPair GroupFindTextOnPathPair(const CRV_VexoObject& group);
void ObjectCollectLeaves(CRV_VexoObject& object, std::vector<CRV_VexoObject*>& leaves);
// Neither hidden itself nor in a hidden row.
[[nodiscard]] bool ObjectIsShown(const CRV_VexoObject& object);
// False for what commands pass over: what is hidden, and a line that only carries a text.
[[nodiscard]] bool ObjectTakesPart(const CRV_VexoObject& object);
// The objects that commands like Union work on: those in groups, too, but not the groups.
void ObjectCollectParts(CRV_VexoObject& object, std::vector<CRV_VexoObject*>& parts);
// Areas can't be made of pixels: joined with a shape a photo would be lost.
[[nodiscard]] bool ObjectHasPicture(const CRV_VexoObject& object);
// The outermost group around the object; none when it stands in no group.
[[nodiscard]] CRV_VexoObject* ObjectTopGroup(const CRV_VexoObject& object);
[[nodiscard]] CRV_Matrix3 ObjectGetParentMatrix(const CRV_VexoObject& object);
[[nodiscard]] CRV_Matrix3 ObjectGetWorldMatrix(const CRV_VexoObject& object);
// Gives ids read from a file back to their objects: no new object gets one of them.
void ObjectReserveId(int id);

// Geometry.
void ObjectSkew(CRV_VexoObject& object, double degrees);
[[nodiscard]] bool ObjectListGetPathBounds(const std::vector<CRV_VexoObject*>& objects,
                                           CRV_Bounds& rect);
// Brings an outline that lies on the mat back to where the matrix would place it there.
void ObjectTakeFromMat(CRV_VexoObject& object, const CRV_Matrix3& placed);
// Whether the drawn line goes around the point (inches), even-odd.
[[nodiscard]] bool HitTestNodeRange(double x, double y, const CRV_VexoSubPath& sub_path);

// Which outline stands for an object.
namespace PathListFlags {
enum : int { Stones = 1, Lattice = 2 };
}
[[nodiscard]] const SubPathList& ObjectGetPathList(const CRV_VexoObject& object, int flags);
// The sub-paths to cut, holes marked where they are filled; none when the object isn't cut.
[[nodiscard]] const SubPathList* ObjectClassifyCutPaths(CRV_VexoObject& object);
void ClassifySubPaths(const SubPathList& list);
void RemoveInnerSubPaths(SubPathList& list);
// The box around all nodes, handles too, as they lie on the mat. What is stored beside an outline
// may tell places in it.
[[nodiscard]] CRV_Bounds OutlineNodeBounds(const SubPathList& outline);

// The holes of a blackout outline are filled, so nothing may be drawn, hit or cut there.
[[nodiscard]] inline bool FillsHoles(const CRV_VexoObject& object) {
    return object.appearance.style == ObjectStyle::Blackout ||
           object.appearance.style == ObjectStyle::ShadowBlackout;
}
[[nodiscard]] inline bool IsFilledHole(const CRV_VexoObject& object,
                                       const CRV_VexoSubPath& sub_path) {
    return sub_path.kind == SubPathKind::Interior && FillsHoles(object);
}
