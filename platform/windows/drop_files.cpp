#include "platform/windows/drop_files.h"

#include <QMimeData>
#include <QUrl>

#include "platform/windows/handle_table.h"
#include "platform/windows/messages.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/window_record.h"

namespace {

struct Drop {
    POINT point;
    std::vector<std::string> paths;
};

HandleTable<HDROP, Drop>& Drops() {
    static HandleTable<HDROP, Drop> drops;
    return drops;
}

std::vector<std::string> LocalFiles(const QDropEvent& event) {
    std::vector<std::string> paths;
    for (const QUrl& url : event.mimeData()->urls()) {
        if (url.isLocalFile()) paths.push_back(url.toLocalFile().toStdString());
    }
    return paths;
}

}  // namespace

void DragAcceptFiles(HWND handle, BOOL accept) {
    Window* window = FindWindowRecord(handle);
    if (window && window->widget) window->widget->setAcceptDrops(accept != FALSE);
}

bool HandleFileDrag(HWND handle, QDropEvent& event) {
    const Window* window = FindWindowRecord(handle);
    if (!window || !window->widget) return false;
    const auto paths = LocalFiles(event);
    if (paths.empty()) return false;
    if (IsBlocked(handle)) {
        event.ignore();
        return true;
    }
    event.setDropAction(Qt::CopyAction);
    event.accept();
    if (event.type() != QEvent::Drop) return true;
    // Whoever drops a file here has left the program that it comes from.
    NoteUserIsBack();
    const int border = window->Border();
    const QPoint point = event.position().toPoint() - QPoint(border, border);
    const HDROP drop = Drops().Add({{point.x(), point.y()}, paths});
    PostMessageA(handle, WM_DROPFILES, reinterpret_cast<WPARAM>(drop), 0);
    return true;
}

BOOL DragQueryPoint(HDROP handle, POINT* point) {
    const Drop* drop = Drops().Find(handle);
    if (!drop || !point) return FALSE;
    *point = drop->point;
    return TRUE;
}

UINT DragQueryFileA(HDROP handle, UINT index, char* path, UINT size) {
    const Drop* drop = Drops().Find(handle);
    if (!drop) return 0;
    const auto& paths = drop->paths;
    if (index == 0xFFFFFFFF) return static_cast<UINT>(paths.size());
    if (index >= paths.size()) return 0;
    if (!path) return static_cast<UINT>(paths[index].size());
    return static_cast<UINT>(CopyText(paths[index], path, static_cast<int>(size)));
}

void DragFinish(HDROP drop) {
    Drops().Remove(drop);
}
