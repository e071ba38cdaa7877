#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "document/object/object.h"

class CRV_VexoPage;

// Several objects that behave as one: what the user grouped, an imported drawing, a library entry.
// It passes almost everything on to its members, which its own transform acts on last.
class CRV_VexoObjectGroup : public CRV_VexoObject {
public:
    CRV_VexoObjectGroup();
    ~CRV_VexoObjectGroup() override;

    // The ids of its members as a file lists them, until they are linked.
    std::vector<int> child_ids;

    [[nodiscard]] bool IsGroup() const override { return true; }
    [[nodiscard]] bool HasChild(const CRV_VexoObject* object) const;

    // ---- members

    bool AddChild(std::unique_ptr<CRV_VexoObject> object) override;
    bool ListChild(CRV_VexoObject* object) override;
    // The member keeps its place on the mat: it takes the transforms of all groups around it.
    bool RemoveChild(CRV_VexoObject* object,
                     std::unique_ptr<CRV_VexoObject>* owned = nullptr) override;
    // The same, and the groups that stay behind fit their bounds.
    bool DetachChild(CRV_VexoObject* object,
                     std::unique_ptr<CRV_VexoObject>* owned = nullptr) override;
    // Takes all members out, each with the group's transform. Those that the group owned are in
    // `owned`, in their order.
    std::vector<CRV_VexoObject*> UngroupInto(std::vector<std::unique_ptr<CRV_VexoObject>>& owned);
    // Members follow the order of their layers.
    void FollowLayerOrder();

    void SetSelected(bool value) override;

    // ---- place and transform

    void Translate(double dx, double dy, int flags = 0) override;
    void RotateSkew(double rotate_degrees, double skew_degrees, int flags = 0) override;
    void Scale(double sx, double sy, int flags = 0) override;
    void ApplyMatrix(const CRV_Matrix3& matrix, bool store) override;
    void ApplyMatrixToGeometry(const CRV_Matrix3& matrix, bool store) override;
    void ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) override;
    void UpdateGeometry() override;
    void RebuildDecorations() override;
    // All transforms of the tree end up in the objects that are no groups.
    void PushComposedTransformToChildren(const CRV_Matrix3& matrix) override;
    void PropagateOrigin();
    void RecomputeBounds() override;
    void ComputeFrameBounds(const CRV_Matrix3& matrix) override;
    void UpdateFrameForScale(double sx, double sy) override;
    void UpdateFrameForMove(double dx, double dy) override;

    // ---- copies, drawing, files

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CloneGeometry(bool apply) const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Clone(bool apply) const override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ToShape(bool without_holes) const override;

    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    void DrawFittedInRect(CRV_DrawSurface& surface, const CRV_IntRect& box) override;

    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;
    void ExportSvg(SvgPathSink&, const SvgExportOptions&) const override {}
    // Links the members that `child_ids` names and that stand on the page in no other group.
    virtual void AddChildrenFrom(const CRV_VexoPage& page);
    // What remains to be done when all members are linked.
    virtual void FinishLinking() {}
    // Called before members leave.
    virtual void MembersLeave() {}

    // object_bit_stream.cpp
    [[nodiscard]] bool ReadBitStream(CRV_BitReader& reader) override;

protected:
    // Inside the loop over the members nobody works out the group's bounds.
    class MembersMove {
    public:
        explicit MembersMove(CRV_VexoObjectGroup& group);
        ~MembersMove();
        MembersMove(const MembersMove&) = delete;
        MembersMove& operator=(const MembersMove&) = delete;

    private:
        CRV_VexoObjectGroup& group_;
        bool outermost_;
        UncountedEdits moving_;
    };

    // Where the members stand when the matrix takes the place of the group's transform.
    void MapMembers(const CRV_Matrix3& matrix);
    void CopyOwnValuesTo(CRV_VexoObject& copy) const;
    // The element's end; its start with the attributes stands already.
    void WriteContentXml(CRV_XmlWriter& writer, std::string_view element_name) const;

private:
    void BoundsFollowNewMember();
    void Move(const CRV_Matrix3& matrix);
    void FrameMembers(const CRV_Matrix3& matrix);
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CopyWithMembers(
        bool apply,
        std::unique_ptr<CRV_VexoObject> (CRV_VexoObject::*copy_member)(bool) const) const;

    bool bounds_stale_ = false;
};

// Takes objects that stand on a page out of their groups, each as DetachChild does.
void GroupsReleaseMembers(const std::vector<CRV_VexoObject*>& objects);

// The map to use when objects are distorted in perspective together. Pictures can't be drawn in
// perspective: with one among the objects, all of them get the affine map nearest to it.
[[nodiscard]] CRV_Matrix3 MapForAll(const std::vector<CRV_VexoObject*>& objects,
                                    const CRV_Matrix3& matrix);

// A shape and the text that runs along it.
class CRV_VexoObjectGroupPath : public CRV_VexoObjectGroup {
public:
    ~CRV_VexoObjectGroupPath() override;

    double start_offset = 0;  // where on the shape the text starts, internal units

    [[nodiscard]] CRV_VexoObject* GetShapeChild() const;

    void BakeTransform() override;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    // The copy's text runs along the copied shape.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Clone(bool apply) const override;
    // Those of the text alone.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ToShape(bool without_holes) const override;
    // Distorts the path and, where each of them stands, the letters.
    void ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) override;
    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;
    // Gives the shape its line for the text, and binds both.
    void FinishLinking() override;
    // Without the other one the text has no path to run along: a group like any other remains.
    void MembersLeave() override;
};
