#include "workspace/undo/undo.h"

#include <algorithm>
#include <utility>

#include "document/page/page.h"
#include "document/project/document.h"
#include "document/project/project_file.h"
#include "foundation/files.h"
#include "foundation/string_buffer.h"
#include "foundation/xml_writer.h"

namespace {

// Unlike the time, a count never gives two files the same name.
std::string NextPath(const std::string& folder, const char* prefix) {
    static unsigned count = 0;
    return PathJoin(folder, prefix + std::to_string(++count));
}

}  // namespace

// ---- one state

bool ProjectSnapshot::Write(CRV_VexoDocument& document) {
    written = false;
    CRV_XmlWriter writer;
    CRV_XmlWriterOptions options;
    options.temporary = true;
    if (!document.current_page || !writer.Open(path, options)) return false;
    page_id = document.current_page->id;
    side_files = DocumentWriteXmlBody(
        document, writer, whole ? DocumentXmlFlags::UndoAllPages : DocumentXmlFlags::UndoPage);
    return written = writer.Close();
}

bool ProjectSnapshot::Read(CRV_VexoDocument& document) const {
    CRV_VexoVexd file;
    return written && ReadProjectFile(file, document, path, ProjectReadFlags::UndoRestore);
}

// ---- one step

CRV_UndoAction_Vexo::CRV_UndoAction_Vexo(CRV_VexoDocument& document, const std::string& folder,
                                         std::string action_label, unsigned flags)
    : label(std::move(action_label)), document_(document) {
    before.path = NextPath(folder, "_undo");
    after.path = NextPath(folder, "_redo");
    before.whole = after.whole = flags & UndoFlags::WholeDocument;
}

CRV_UndoAction_Vexo::~CRV_UndoAction_Vexo() {
    if (before.written) FileDeleteIfExists(before.path);
    if (after.written) FileDeleteIfExists(after.path);
}

bool CRV_UndoAction_Vexo::SaveUndoSnapshot() {
    return before.Write(document_);
}

bool CRV_UndoAction_Vexo::SaveRedoSnapshot() {
    return before.written && after.Write(document_);
}

// ---- the history

CRV_UndoManager_Vexo::CRV_UndoManager_Vexo(std::string folder)
    : folder_(std::move(folder)), session_(folder_) {
    if (!FolderCreate(folder_)) return;
}

void CRV_UndoManager_Vexo::Push(std::unique_ptr<CRV_UndoAction_Vexo> action) {
    steps_.resize(position_);
    session_.Keep(action->after);
    const unsigned before = revision_.step;
    revision_.step = ++last_revision_;
    steps_.push_back({std::move(action), before, revision_.step});
    if (steps_.size() > maximum_)
        steps_.erase(steps_.begin(), steps_.end() - static_cast<std::ptrdiff_t>(maximum_));
    position_ = steps_.size();
}

bool CRV_UndoManager_Vexo::Undo() {
    if (!CanUndo()) return false;
    Step& step = steps_[position_ - 1];
    if (!step.action->Undo()) {
        // Nothing before it can be reached either.
        steps_.erase(steps_.begin(), steps_.begin() + static_cast<std::ptrdiff_t>(position_));
        position_ = 0;
        return false;
    }
    --position_;
    revision_.step = step.before;
    session_.Keep(step.action->before);
    return true;
}

bool CRV_UndoManager_Vexo::Redo() {
    if (!CanRedo()) return false;
    Step& step = steps_[position_];
    if (!step.action->Redo()) {
        steps_.resize(position_);
        return false;
    }
    ++position_;
    revision_.step = step.after;
    session_.Keep(step.action->after);
    return true;
}

void CRV_UndoManager_Vexo::Clear() {
    steps_.clear();
    position_ = 0;
}

const std::string* CRV_UndoManager_Vexo::GetUndoLabel() const {
    return CanUndo() ? &steps_[position_ - 1].action->label : nullptr;
}

const std::string* CRV_UndoManager_Vexo::GetRedoLabel() const {
    return CanRedo() ? &steps_[position_].action->label : nullptr;
}
