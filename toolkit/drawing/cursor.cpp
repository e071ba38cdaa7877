#include "toolkit/drawing/cursor.h"

#include <map>

HCURSOR FindCursor(int id) {
    static std::map<int, HCURSOR> cursors;
    HCURSOR& cursor = cursors[id];
    if (cursor == nullptr) cursor = LoadCursorA(nullptr, id);
    return cursor;
}

WaitCursor::WaitCursor() {
    ShowWaitCursor(true);
}

WaitCursor::~WaitCursor() {
    ShowWaitCursor(false);
}
