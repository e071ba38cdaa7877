#pragma once

#include "document/page/page_state.h"

// What of the workspace has changed, for those that show it.
namespace WorkspacePart {
enum : unsigned {
    Canvas = 0x1,  // objects on the mat, or how they are selected
    Mat = 0x2,     // size, orientation, material, grid, rulers, machine, zoom: the whole layout
    Scroll = 0x4,  // how far the mat is scrolled
    Layers = 0x8,  // those of the current page
    Pages = 0x10,  // the list of pages, or which one is current
    Properties = 0x20,  // what the properties panel tells of the selection, the page or the project
    Commands = 0x40,    // which commands can be chosen, which are checked, what they are called
    Tool = 0x80,        // the current tool
    Status = 0x100,     // the texts of the status bar
    Title = 0x200,      // the name of the project
    Hint = 0x400,       // the page of the hints panel
    Libraries = 0x800,  // other shape libraries were read
    Place = 0x1000,     // of Properties only where the selection lies and how large it is
    // What an edit of the current page can change.
    Page = Canvas | Layers | Properties | Commands,
    All = 0x1fff,
    Fonts = 0x2000  // those that the user can choose from; they don't come with a project
};
}

// Anything that shows the document or points into it: the mat canvas, a panel, the main window.
class WorkspaceView {
public:
    virtual ~WorkspaceView() = default;

    // All pages, layers and objects have become others, those of another project: keep no pointer
    // to any of them. A refresh of everything follows.
    virtual void DocumentReplaced() {}
    // Undo has put these layers in the place of others: keep no pointer to what was on the page.
    virtual void LayersExchanged(const ExchangedLayers&) { DocumentReplaced(); }
    // Anything comes that the user does elsewhere: what was typed into a field counts now, for what
    // is selected now.
    virtual void FinishTyping() {}
    // A command comes: finish the path being drawn, the running drag.
    virtual void FinishWork() {}
    // What the user must hear of, see the workspace: a step that can't be taken back, steps that a
    // crash would lose.
    virtual void ReportLostUndo() {}
    virtual void ReportLostRecovery() {}
    // Show these parts again.
    virtual void Refresh(unsigned parts) = 0;
};
