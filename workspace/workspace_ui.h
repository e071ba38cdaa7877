#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "cutdialogs/cut_job_thread.h"
#include "cutdialogs/page_printing.h"
#include "document/page/clipboard.h"
#include "document/project/document.h"
#include "fileio/packages/shape_library.h"
#include "objects/text/font_manager.h"
#include "raster/trace/trace_settings.h"
#include "toolkit/windows/window_ref.h"
#include "workspace/commands/command_table.h"
#include "workspace/importing/importers.h"
#include "workspace/mat/mat_view.h"
#include "workspace/text/typing.h"
#include "workspace/tools/mat_tool.h"
#include "workspace/undo/undo.h"
#include "workspace/workspace_view.h"

class CRV_VexoControlMat;
class CRV_VexoObject;
class CRV_VexoPage;
class StepOfClicks;

// Which sections the properties panel shows.
enum class PropertySections : int {
    DocumentAndPage = 0,
    AppearanceAndText = 1,
    PositionAppearanceAndText = 2,
    PositionAndAppearance = 3,
    PositionAndImage = 4,
};

// What the mat, the panels and the commands share: the open project and how it is being worked on.
// The main window has one; a test makes one without any window.
class CRV_VexoWorkspaceUI {
public:
    // Undo and recovery keep their files in the folder.
    explicit CRV_VexoWorkspaceUI(const std::string& undo_folder);
    ~CRV_VexoWorkspaceUI();
    CRV_VexoWorkspaceUI(const CRV_VexoWorkspaceUI&) = delete;
    CRV_VexoWorkspaceUI& operator=(const CRV_VexoWorkspaceUI&) = delete;

    CRV_VexoDocument document;
    std::string project_path;  // empty for a project that was never saved
    CRV_UndoManager_Vexo undo;
    CRV_VexoClipboard clipboard;
    CRV_CommandTable commands;
    CutJobBlock cut_job;
    CRV_Printer printer;
    CRV_VexoFontManager fonts;
    std::string font_folder;              // of the user's own fonts
    std::vector<std::string> font_files;  // that he has loaded in this run
    TextCaret text_caret;

    ShapeLibraryList shape_libraries;

    ImporterTable importers = AllImporters();

    MatToolId tool = MatToolId::Selection;  // set by WorkspaceSelectTool
    // Who has chosen Text on a Path: itself, or the tool that it stands in for to correct a text.
    MatToolId lent_by = MatToolId::TextOnPath;
    StepOfClicks* drawing = nullptr;  // while a path is being drawn
    // Ids of the objects that the user has chosen with the Shape Tool: while they are selected, the
    // Draw Tool changes them, too. Anywhere else it begins a line.
    std::unordered_set<int> chosen_for_nodes;
    // The lines that the user has ended since then: while their step is in effect, it begins
    // another line at their ends.
    struct EndedLine {
        int object;            // its id
        std::size_t sub_path;  // of so many
        std::size_t sub_paths;
        unsigned step;  // as in DocumentRevision
    };
    std::vector<EndedLine> ended_lines;
    MatView mat_view;
    // What the eyedropper is over: the properties panel shows its fill, or its stroke, in place of
    // the selection's.
    struct {
        const CRV_VexoObject* object = nullptr;
        bool stroke = false;
    } sample;
    PropertySections property_sections = PropertySections::DocumentAndPage;
    std::string status_position;  // the status bar's first part: zoom and mouse
    std::string status_text;      // its second part
    int hint = 1;                 // the page of the hints panel; 0 for none
    CRV_Bounds placed_row;        // of the objects that were placed side by side last; inches

    TraceSettings trace_settings;  // as the last tracing left them

    // Null where there are no windows.
    WindowRef window = nullptr;  // the main window, which owns dialogs and messages
    CRV_VexoControlMat* canvas = nullptr;

    [[nodiscard]] CRV_VexoPage* GetPage() const { return document.current_page; }

    // The user has chosen what is selected now. What a command selects, since it has made it, is no
    // choice.
    void NoteChoice();

    // ---- what shows the workspace

    void AddView(WorkspaceView& view);
    void RemoveView(WorkspaceView& view);
    // Bits of WorkspacePart. Whoever changes something calls this, and paints nothing itself.
    void Refresh(unsigned parts);
    // What was typed into a field of a panel takes effect; every command starts with it.
    void FinishTyping();
    // The same, and what the user has begun on the mat ends; every command that changes something
    // starts with it.
    void FinishWork();
    // Every page, layer and object has become another one; refreshes everything.
    void DocumentReplaced();
    // Undo has put these layers in the place of others; refreshes everything.
    void LayersExchanged(const ExchangedLayers& layers);

    // A change that makes no undo step (what is hidden or locked, the notes): it counts as unsaved.
    void MarkChanged() { undo.MarkChanged(); }
    void SetStatusText(const std::string& text);
    // The same, but letters that are missing come in place of the tool's name.
    [[nodiscard]] std::string GetShownStatusText() const;

    // A step could not be kept on the disk, or not be read again, so it can't be taken back. The
    // user hears of it once.
    void ReportLostUndo();
    // After a crash the last steps would be missing, since the disk is full or the like. Reports it
    // once, until recovery works again.
    void TellIfNotRecoverable();

private:
    std::string missing_letters_;  // of the selected texts
    bool told_not_recoverable_ = false;
    std::vector<WorkspaceView*> views_;
};

// Brings commands, menus and panels in line with what is selected now. Whoever changes the
// selection calls it; it doesn't repaint the mat.
void WorkspaceUpdateForSelection(CRV_VexoWorkspaceUI& workspace);
// Makes the tool the current one, on the mat, in the tools panel and in the status bar.
void WorkspaceSelectTool(CRV_VexoWorkspaceUI& workspace, MatToolId tool);
