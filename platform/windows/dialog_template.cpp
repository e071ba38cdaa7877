#include "platform/windows/dialog_template.h"

#include <QDirIterator>
#include <QJsonArray>
#include <QJsonObject>
#include <QStringList>
#include <map>

#include "platform/controls/controls.h"
#include "platform/system/resource_files.h"
#include "platform/windows/dialogs.h"

namespace {

// The words for controls in the dialog files. Any other word is the name of a window class.
struct ItemKind {
    const char* word;
    const char* window_class;
    DWORD style;
    DWORD extended_style = 0;
};

constexpr ItemKind kItemKinds[] = {
    {"label", "STATIC", SS_LEFT},
    {"icon", "STATIC", SS_ICON},
    {"picture", "STATIC", SS_BITMAP},
    {"line", "STATIC", SS_ETCHEDHORZ},
    {"group", "BUTTON", BS_GROUPBOX},
    {"button", "BUTTON", BS_PUSHBUTTON | WS_TABSTOP},
    {"icon button", "BUTTON", BS_PUSHBUTTON | BS_ICON | WS_TABSTOP},
    {"tool button", "BUTTON", BS_AUTORADIOBUTTON | BS_PUSHLIKE | BS_ICON | WS_TABSTOP},
    {"picture button", "BUTTON", BS_PUSHBUTTON | BS_BITMAP | WS_TABSTOP},
    {"own button", "BUTTON", BS_OWNERDRAW | WS_TABSTOP},
    {"check", "BUTTON", BS_AUTOCHECKBOX | WS_TABSTOP},
    {"option", "BUTTON", BS_AUTORADIOBUTTON | WS_TABSTOP},
    {"edit", "EDIT", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP, WS_EX_CLIENTEDGE},
    {"notes", "EDIT",
     ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | WS_BORDER | WS_VSCROLL | WS_TABSTOP,
     WS_EX_CLIENTEDGE},
    {"drop list", "COMBOBOX", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP},
    {"combo", "COMBOBOX", CBS_DROPDOWN | CBS_AUTOHSCROLL | WS_VSCROLL | WS_TABSTOP},
    {"list box", "LISTBOX", LBS_NOTIFY | WS_BORDER | WS_VSCROLL | WS_TABSTOP, WS_EX_CLIENTEDGE},
    {"table", "SysListView32", LVS_REPORT | LVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP},
    {"tree", "SysTreeView32",
     TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP},
    {"tabs", "SysTabControl32", WS_TABSTOP},
    {"slider", "msctls_trackbar32", TBS_NOTICKS | WS_TABSTOP},
    {"progress", "msctls_progress32", 0},
    {"horizontal bar", "SCROLLBAR", SBS_HORZ},
    {"vertical bar", "SCROLLBAR", SBS_VERT},
};

struct StyleWord {
    const char* word;
    DWORD style;
};

constexpr StyleWord kItemWords[] = {
    {"default", BS_DEFPUSHBUTTON}, {"disabled", WS_DISABLED},    {"starts group", WS_GROUP},
    {"center", SS_CENTER},         {"right", SS_RIGHT},          {"read only", ES_READONLY},
    {"password", ES_PASSWORD},     {"several", LBS_EXTENDEDSEL}, {"one row", LVS_SINGLESEL},
    {"vertical", TBS_VERT},        {"plain text", SS_NOPREFIX},  {"tab stop", WS_TABSTOP},
};

struct DialogKind {
    const char* word;
    DWORD style;
    DWORD extended_style = 0;
};

constexpr DialogKind kDialogKinds[] = {
    {"dialog", WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER | DS_SETFONT},
    {"sizable dialog", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | DS_CENTER | DS_SETFONT},
    {"panel", WS_POPUP | WS_CAPTION | DS_SETFONT, WS_EX_TOOLWINDOW},
    {"sizable panel", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | DS_SETFONT,
     WS_EX_TOOLWINDOW},
    {"lasting sizable panel", WS_POPUP | WS_CAPTION | WS_THICKFRAME | DS_SETFONT, WS_EX_TOOLWINDOW},
    {"window", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | DS_SETFONT},
    {"bare", WS_POPUP | DS_CENTER | DS_SETFONT},
    {"section", WS_CHILD | DS_CONTROL | DS_SETFONT, WS_EX_CONTROLPARENT},
};

template <typename Kind, std::size_t N>
const Kind* FindWord(const Kind (&kinds)[N], const QString& word) {
    for (const Kind& kind : kinds)
        if (word == kind.word) return &kind;
    return nullptr;
}

void ReadRect(const QJsonArray& rect, DialogItem& item) {
    item.x = rect[0].toInt();
    item.y = rect[1].toInt();
    item.width = rect[2].toInt();
    item.height = rect[3].toInt();
}

// [kind, text, identifier, [x, y, width, height], words...]; a number among the words is the
// picture that the control shows.
DialogItem ReadItem(const QJsonArray& entry) {
    DialogItem item = MakeDialogItem(entry[0].toString().toStdString());
    item.text = entry[1].toString().toStdString();
    item.id = entry[2].toInt();
    ReadRect(entry[3].toArray(), item);
    for (qsizetype i = 4; i < entry.size(); ++i) {
        if (entry[i].isDouble()) item.image = entry[i].toInt();
        if (entry[i].toString() == "hidden") item.hidden = true;
        const StyleWord* style = FindWord(kItemWords, entry[i].toString());
        if (style != nullptr) item.style |= style->style;
    }
    return item;
}

DialogTemplate ReadDialog(const QJsonObject& entry) {
    DialogTemplate dialog;
    dialog.caption = entry["caption"].toString().toStdString();
    dialog.width = entry["size"][0].toInt();
    dialog.height = entry["size"][1].toInt();
    dialog.menu = entry["menu"].toInt();
    const DialogKind* kind = FindWord(kDialogKinds, entry["kind"].toString("dialog"));
    dialog.style = kind != nullptr ? kind->style : kDialogKinds[0].style;
    dialog.extended_style = kind != nullptr ? kind->extended_style : 0;
    for (const QJsonValue& item : entry["items"].toArray())
        dialog.items.push_back(ReadItem(item.toArray()));
    return dialog;
}

std::map<int, DialogTemplate> ReadDialogs() {
    std::map<int, DialogTemplate> dialogs;
    QDirIterator files(":/dialogs", {"*.json"});
    while (files.hasNext()) {
        const QJsonObject entries =
            ReadResourceTable("dialogs/" + QFileInfo(files.next()).fileName()).object();
        for (auto entry = entries.begin(); entry != entries.end(); ++entry)
            dialogs[entry.key().toInt()] = ReadDialog(entry.value().toObject());
    }
    return dialogs;
}

}  // namespace

DialogItem MakeDialogItem(const std::string& kind) {
    DialogItem item;
    const ItemKind* const known = FindWord(kItemKinds, QString::fromStdString(kind));
    item.window_class = known != nullptr ? known->window_class : kind;
    item.style = known != nullptr ? known->style : 0;
    item.extended_style = known != nullptr ? known->extended_style : 0;
    return item;
}

std::optional<DialogTemplate> LoadDialogTemplate(int id) {
    static const std::map<int, DialogTemplate> dialogs = ReadDialogs();
    const auto found = dialogs.find(id);
    if (found == dialogs.end()) return std::nullopt;
    return found->second;
}
