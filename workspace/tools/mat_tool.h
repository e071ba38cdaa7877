#pragma once

#include <memory>
#include <optional>

#include "document/outline/sub_path.h"
#include "foundation/point.h"
#include "workspace/mat/mat_view.h"
#include "workspace/undo/undo.h"

class CRV_VexoObject;
class CRV_VexoWorkspaceUI;

// The tools by their numbers; the first ten are also those that a project remembers.
enum class MatToolId : int {
    Selection = 0,
    Shape = 1,
    Type = 2,
    VerticalType = 3,
    TextOnPath = 4,
    TextOnCircle = 5,
    ZoomIn = 6,
    ZoomOut = 7,
    Hand = 8,
    Draw = 9,
    Distort = 10,
    Eyedropper = 13,
};

enum class MatDragMode : int {
    None = 0,
    RubberBand = 1,
    Move = 2,
    MoveVertically = 3,
    Rotate = 4,
    ScaleWidth = 5,
    Scale = 6,
    ScaleHeight = 7,
    RotateLeft = 8,  // by the handle at the bottom left
    MoveHorizontally = 9,
    Pan = 10,
    Text = 11,
    DrawPath = 12,
    MoveNodes = 13,
    MoveSegment = 14,
    NodeRubberBand = 15,
    ZoomRectangle = 16,
    Eyedropper = 17,
};

// The drag that is going on between a press and its release. Places on the mat are inches.
struct MatDragState {
    explicit MatDragState(CRV_VexoWorkspaceUI& owner) : workspace(owner) {}

    CRV_VexoWorkspaceUI& workspace;
    MatDragMode mode = MatDragMode::None;
    CRV_Point start, current;
    CRV_Point last_pixel;
    CRV_Point offset;  // from the press to the corner of the selection
    CRV_Point centre;  // of a rotation, in pixels
    int rotate_type = 0;
    double start_angle = 0;  // degrees
    double start_width = 0, start_height = 0;
    // The step that this drag will be; none for drags that change nothing.
    std::unique_ptr<CRV_UndoAction_Vexo> undo_action;
    bool nodes_moved = false;
    bool new_path = false;
    bool dragging_handle = false;
    bool continuing = false;
    bool rectangle_dragged = false;
};

// Starts a drag at the place (inches). A step comes from WorkspaceBeginStep; one that still waits
// in the record is dropped.
void MatDragBegin(MatDragState& drag, MatDragMode mode, CRV_Point place,
                  std::unique_ptr<CRV_UndoAction_Vexo> step = nullptr);
// Makes the drag an undo step if it has changed anything.
void MatDragCommitUndo(MatDragState& drag);
// Ends the drag; a step that wasn't committed is dropped.
void MatDragEnd(MatDragState& drag);

// Where the mouse is, with the correction of the cursor's hot spot, and which keys are held.
struct MatMouse {
    CRV_Point pixel;  // of the window
    bool shift = false;
    bool control = false;
};

// A part of the window that must be painted again.
class MatDirtyArea {
public:
    void AddAll() { all_ = true; }
    // In pixels; grown by `margin` on each side.
    void Add(const CRV_Bounds& area, double margin = 0);
    void Add(const MatDirtyArea& other);
    [[nodiscard]] bool IsEmpty() const { return !all_ && !area_; }
    [[nodiscard]] bool IsAll() const { return all_; }
    [[nodiscard]] const std::optional<CRV_Bounds>& GetArea() const { return area_; }

private:
    bool all_ = false;
    std::optional<CRV_Bounds> area_;
};

// What a tool has made of an event, for the canvas to show.
struct MatToolAnswer {
    bool taken = false;         // nothing more is to be done with the event
    MatDirtyArea objects;       // where objects of the page have changed for good
    MatDirtyArea overlay;       // where only what lies over them has changed
    std::optional<int> cursor;  // the kind to show from now on
};

// What the canvas draws over the page for the tool that is in use.
struct MatOverlay {
    bool frame = true;                        // around the selection
    bool handles = true;                      // on the frame
    bool moving_selection = false;            // the selected objects as they are during a drag
    bool only_place_changes = false;          // by that drag
    std::optional<CRV_Bounds> band;           // a dashed rectangle, in inches
    CRV_VexoObject* drawn_path = nullptr;     // the one that the pen is drawing
    CRV_VexoObject* highlighted = nullptr;    // shows its nodes, being under the mouse
    CRV_VexoObject* marked_object = nullptr;  // owns the marked node
    CRV_VexoNodeRef marked_node;
};

// What the mouse does on the mat. Tools change the document and tell what is to be painted; they
// know no window, so that a test can use them with nothing but a workspace and a view.
class MatTool {
public:
    MatTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag)
        : workspace_(workspace), drag_(drag) {}
    virtual ~MatTool() = default;
    MatTool(const MatTool&) = delete;
    MatTool& operator=(const MatTool&) = delete;

    // The tool has been chosen, or another one comes.
    virtual MatToolAnswer Start() { return {}; }
    virtual MatToolAnswer Finish() { return {}; }
    virtual MatToolAnswer Press(const MatMouse&) { return {}; }
    virtual MatToolAnswer Move(const MatMouse&) { return {}; }
    virtual MatToolAnswer Release(const MatMouse&) { return {}; }
    virtual MatToolAnswer DoubleClick(const MatMouse&) { return {}; }
    // Escape.
    virtual MatToolAnswer Cancel() { return {}; }
    // Pages and objects have become others: forget every pointer to them.
    virtual void DocumentReplaced() { overlay_ = {}; }

    [[nodiscard]] const MatOverlay& GetOverlay() const { return overlay_; }

protected:
    CRV_VexoWorkspaceUI& workspace_;
    MatDragState& drag_;
    MatOverlay overlay_;
};
