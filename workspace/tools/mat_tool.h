#pragma once

#include <memory>
#include <optional>

#include "document/outline/sub_path.h"
#include "foundation/point.h"
#include "objects/text/glyph.h"
#include "workspace/mat/mat_view.h"
#include "workspace/tools/distort_frame.h"
#include "workspace/undo/undo.h"

class CRV_VexoObject;
class CRV_VexoObjectGroupText;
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
    Distort = 18,
};

// What the mouse looks like over the mat.
enum class MatCursor : int {
    None = 0,  // no tool yet
    Select = 1,
    Node = 2,
    NodeSegment = 3,
    NodePoint = 4,
    Pen = 5,
    PenAdd = 6,
    PenRemove = 7,
    PenContinue = 8,
    PenClose = 9,
    PenStart = 10,
    Hand = 11,
    HandClosed = 12,
    Move = 13,
    ResizeVertically = 14,
    ResizeHorizontally = 15,
    ResizeFalling = 16,  // from the top left to the bottom right
    ResizeRising = 17,
    Caret = 18,
    VerticalCaret = 19,
    Text = 20,
    VerticalText = 21,
    TextOnPath = 22,
    ZoomIn = 23,
    ZoomOut = 24,
    Eyedropper = 25,
};

// The drag that is going on between a press and its release. Places on the mat are inches.
struct MatDragState {
    explicit MatDragState(CRV_VexoWorkspaceUI& owner) : workspace(owner) {}

    CRV_VexoWorkspaceUI& workspace;
    MatDragMode mode = MatDragMode::None;
    CRV_Point start, current;
    // The step that this drag will be; none for drags that change nothing.
    std::unique_ptr<CRV_UndoAction_Vexo> undo_action;
};

// Starts a drag at the place (inches). A step comes from WorkspaceBeginStep; one that still waits
// in the record is dropped.
void MatDragBegin(MatDragState& drag, MatDragMode mode, CRV_Point place,
                  std::unique_ptr<CRV_UndoAction_Vexo> step = nullptr);
// Makes the drag an undo step if it has changed anything.
void MatDragCommitUndo(MatDragState& drag);
// Ends the drag; a step that wasn't committed is dropped.
void MatDragEnd(MatDragState& drag);

// Where the mouse is, and which keys are held.
struct MatMouse {
    CRV_Point pixel;  // of the window
    bool shift = false;
    bool control = false;
};

// Whether something in the window must be painted again.
class MatDirtyArea {
public:
    void AddAll() { dirty_ = true; }
    [[nodiscard]] bool IsEmpty() const { return !dirty_; }

private:
    bool dirty_ = false;
};

// What a tool has made of an event, for the canvas to show.
struct MatToolAnswer {
    bool taken = false;               // nothing more is to be done with the event
    MatDirtyArea objects;             // objects of the page have changed for good
    MatDirtyArea overlay;             // only what lies over them has changed
    std::optional<MatCursor> cursor;  // from now on
};

// What the canvas draws over the page for the tool that is in use.
struct MatOverlay {
    bool frame = true;                        // around the selection
    bool handles = true;                      // on the frame
    bool moving_selection = false;            // the selected objects as they are during a drag
    bool only_place_changes = false;          // by that drag
    std::optional<CRV_Bounds> band;           // a dashed rectangle, in inches
    std::optional<DistortPins> pins;          // in internal units
    CRV_VexoObject* drawn_path = nullptr;     // the one that the pen is drawing
    CRV_VexoObject* highlighted = nullptr;    // shows its nodes, being under the mouse
    CRV_VexoObject* marked_object = nullptr;  // owns the marked node
    CRV_VexoNodeRef marked_node;
    const CRV_VexoObjectGroupText* edited_text = nullptr;  // shows its selected letters
    std::optional<CaretLine> caret;                        // while its blinking shows it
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
    // Keys by their number in toolkit/windows/keys.h, and what they write.
    virtual MatToolAnswer Key(int) { return {}; }
    virtual MatToolAnswer Type(char32_t) { return {}; }
    // Before the page is shown: it may be another one by now, or others may be selected on it.
    virtual void FollowPage() {}
    // Pages and objects have become others: forget every pointer to them.
    virtual void DocumentReplaced() { overlay_ = {}; }

    [[nodiscard]] const MatOverlay& GetOverlay() const { return overlay_; }

protected:
    CRV_VexoWorkspaceUI& workspace_;
    MatDragState& drag_;
    MatOverlay overlay_;
};
