#include <QDialogButtonBox>
#include <QDir>
#include <QEvent>
#include <QFileDialog>
#include <QFileInfo>
#include <QGridLayout>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <algorithm>

#include "platform/desktop/common_dialogs.h"
#include "platform/desktop/desktop_frame.h"
#include "platform/windows/native_windows.h"

namespace {

// Qt's own dialog takes quotation marks for the bounds of several names. Here they belong to the
// name, as inches do, where one file or folder is asked for.
class FileDialog : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

    void TakeNamesAsTyped() {
        auto* const field = findChild<QLineEdit*>("fileNameEdit");
        if (field == nullptr || fileMode() == ExistingFiles) return;  // the desktop's dialog
        field_ = field;
        list_ = findChild<QListView*>("listView");
        button_ = findChild<QDialogButtonBox*>()->button(
            acceptMode() == AcceptSave ? QDialogButtonBox::Save : QDialogButtonBox::Open);
        button_->installEventFilter(this);
        // Qt would mark what has the name of a part.
        disconnect(field_, &QLineEdit::textChanged, this, nullptr);
        connect(field_, &QLineEdit::textChanged, this, &FileDialog::FollowName);
        FollowName();
    }

    // The typed name, when the dialog would take it for others. It hasn't asked about it.
    [[nodiscard]] QString GetTypedPath() const {
        if (field_ == nullptr || list_->selectionModel()->hasSelection()) return {};
        const QString name = field_->text();
        return name.contains('"') ? directory().absoluteFilePath(name) : QString();
    }

    [[nodiscard]] QStringList GetChosen() const {
        const QString typed = GetTypedPath();
        return typed.isEmpty() ? selectedFiles() : QStringList(typed);
    }

protected:
    void accept() override {
        const QString path = GetTypedPath();
        if (path.isEmpty()) {
            QFileDialog::accept();
        } else if (QFileInfo(path).isDir() && fileMode() != Directory) {
            setDirectory(path);
        } else if (IsUsable(path)) {
            QDialog::accept();
        }
    }

    // Qt disables the button, too, when it finds no part.
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::EnabledChange && !GetTypedPath().isEmpty()) EnableButton();
        return QFileDialog::eventFilter(object, event);
    }

private:
    [[nodiscard]] bool IsUsable(const QString& path) const {
        const QFileInfo file(path);
        return acceptMode() == AcceptSave ||
               (fileMode() == Directory ? file.isDir() : file.exists());
    }

    // What is marked in the list counts more than the text.
    void FollowName() {
        const QModelIndexList marked = list_->selectionModel()->selectedRows();
        if (!marked.isEmpty() && marked[0].data().toString() != field_->text())
            list_->clearSelection();
        EnableButton();
    }

    void EnableButton() {
        const QStringList chosen = GetChosen();
        button_->setEnabled(!field_->text().isEmpty() && !chosen.isEmpty() && IsUsable(chosen[0]));
    }

    QLineEdit* field_ = nullptr;
    QListView* list_ = nullptr;
    QPushButton* button_ = nullptr;
};

QWidget* ParentFor(HWND owner) {
    QWidget* widget = NativeWidget(owner);
    return widget != nullptr ? widget->window() : nullptr;
}

// "*.png" as "*.[pP][nN][gG]": the desktop's dialogs look at letter case, people don't.
QString InAnyCase(const std::string& pattern) {
    if (pattern == "*.*") return "*";
    QString result;
    for (const QChar letter : QString::fromStdString(pattern)) {
        const bool two = letter.toLower() != letter.toUpper();
        result += two ? QString("[%1%2]").arg(letter.toLower(), letter.toUpper()) : letter;
    }
    return result;
}

// The patterns stand in brackets behind the description; the dialog shows the description alone.
// A dialog that saves takes the new name's extension from them, so they stay plain there.
QString FilterText(const FileDialogFilter& filter, bool save) {
    QStringList plain;
    QStringList patterns;
    for (const std::string& pattern : filter.patterns) {
        plain << QString::fromStdString(pattern);
        patterns << (save && pattern != "*.*" ? plain.back() : InAnyCase(pattern));
    }
    const QString text = QString::fromStdString(filter.description).trimmed();
    return (text.isEmpty() ? plain.join(' ') : text) + " (" + patterns.join(' ') + ")";
}

QString ShownText(const QString& filter) {
    return filter.left(filter.lastIndexOf('(')).trimmed();
}

// Counted from 1; 0 when there is no such type. Qt names it with or without its patterns.
int TypeNumber(const QFileDialog& dialog, const QString& filter) {
    const QStringList filters = dialog.nameFilters();
    for (qsizetype i = 0; i < filters.size(); ++i)
        if (filters[i] == filter || ShownText(filters[i]) == filter.trimmed())
            return static_cast<int>(i) + 1;
    return 0;
}

bool TakesAnyName(const FileDialogFilter& filter) {
    return std::ranges::any_of(filter.patterns, [](const std::string& pattern) {
        return pattern == "*" || pattern == "*.*";
    });
}

bool Matches(const FileDialogFilter& filter, const QString& name) {
    return std::ranges::any_of(filter.patterns, [&](const std::string& pattern) {
        return QDir::match(QString::fromStdString(pattern), name);
    });
}

// The extension that a name of no known type gets. Under "all files" any extension will do.
QString MissingExtension(const OPENFILENAME& request, const QString& path) {
    const QFileInfo file(path);
    const auto index = static_cast<std::size_t>(request.nFilterIndex - 1);
    const FileDialogFilter* chosen =
        index < request.filters.size() ? &request.filters[index] : nullptr;
    if (chosen && TakesAnyName(*chosen) && !file.suffix().isEmpty()) return {};
    for (const FileDialogFilter& filter : request.filters)
        if (!TakesAnyName(filter) && Matches(filter, file.fileName())) return {};
    if (!request.lpstrDefExt.empty()) return "." + QString::fromStdString(request.lpstrDefExt);
    if (!chosen || chosen->patterns.empty()) return {};
    const QString pattern = QString::fromStdString(chosen->patterns[0]);
    return pattern.startsWith("*.") && pattern != "*.*" ? pattern.mid(1) : QString();
}

bool MayReplace(HWND owner, const QString& path) {
    const std::string name = QFileInfo(path).fileName().toStdString();
    return MessageBoxA(owner, name + " already exists.\nDo you want to replace it?", "Save As",
                       MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES;
}

// Who types a fraction of an inch hasn't thought of folders.
bool HasFolder(HWND owner, const QString& path) {
    const QDir folder = QFileInfo(path).dir();
    if (folder.exists()) return true;
    MessageBoxA(owner,
                "There is no folder \"" + folder.dirName().toStdString() +
                    "\".\nThe name of a file can't contain a slash.",
                "Save As", MB_OK | MB_ICONEXCLAMATION);
    return false;
}

// Puts the program's pane beside the list of files.
void AddPane(QFileDialog& dialog, HWND window, QWidget& pane) {
    auto* grid = qobject_cast<QGridLayout*>(dialog.layout());
    if (grid == nullptr) return;
    const QSize size = pane.size();
    grid->addWidget(&pane, 0, grid->columnCount(), grid->rowCount(), 1, Qt::AlignTop);
    pane.setFixedSize(size);
    // It was there before the dialog, and waits like the other windows.
    EnableWindow(window, TRUE);
    // Enter and Escape stay with the dialog after a click on the pane.
    auto* const name = dialog.findChild<QLineEdit*>("fileNameEdit");
    for (QWidget* const control : pane.findChildren<QWidget*>()) control->setFocusProxy(name);
    ShowWindow(window, SW_SHOWNOACTIVATE);
    dialog.resize(dialog.width() + size.width(), dialog.height());
}

// Gives the pane back to its owner before the dialog would take it along.
void RemovePane(HWND window, QWidget& pane) {
    ShowWindow(window, SW_HIDE);
    pane.setParent(nullptr);
}

void FollowChoices(QFileDialog& dialog, OPENFILENAME& request) {
    if (request.on_selection) {
        QObject::connect(&dialog, &QFileDialog::currentChanged, &dialog,
                         [&request](const QString& path) {
                             const bool is_file = QFileInfo(path).isFile();
                             request.on_selection(is_file ? path.toStdString() : std::string());
                         });
    }
    if (!request.on_type) return;
    QObject::connect(
        &dialog, &QFileDialog::filterSelected, &dialog, [&dialog, &request](const QString& filter) {
            auto* name = dialog.findChild<QLineEdit*>("fileNameEdit");
            if (name == nullptr) return;
            const int index = TypeNumber(dialog, filter);
            name->setText(
                QString::fromStdString(request.on_type(index, name->text().toStdString())));
        });
}

void SetTitle(QFileDialog& dialog, const std::string& title, const char* usual) {
    dialog.setWindowTitle(title.empty() ? QString(usual) : QString::fromStdString(title));
}

void Prepare(QFileDialog& dialog, const OPENFILENAME& request, bool save) {
    dialog.setAcceptMode(save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    if (!save) {
        dialog.setFileMode((request.Flags & OFN_ALLOWMULTISELECT) != 0 ? QFileDialog::ExistingFiles
                                                                       : QFileDialog::ExistingFile);
    }
    dialog.setOption(QFileDialog::DontConfirmOverwrite, (request.Flags & OFN_OVERWRITEPROMPT) == 0);
    SetTitle(dialog, request.lpstrTitle, save ? "Save As" : "Open");
    QStringList filters;
    for (const FileDialogFilter& filter : request.filters) filters << FilterText(filter, save);
    if (!filters.isEmpty()) {
        dialog.setOption(QFileDialog::HideNameFilterDetails);
        dialog.setNameFilters(filters);
        const int index = request.nFilterIndex - 1;
        if (index >= 0 && index < filters.size()) dialog.selectNameFilter(filters[index]);
    }
    if (!request.lpstrInitialDir.empty())
        dialog.setDirectory(QString::fromStdString(request.lpstrInitialDir));
    if (!request.file.empty()) dialog.selectFile(QString::fromStdString(request.file));
}

bool RunFileDialog(OPENFILENAME& request, bool save) {
    request.chosen.clear();
    FileDialog dialog(ParentFor(request.hwndOwner));
    QWidget* pane = NativeWidget(request.pane);
    if (pane != nullptr || request.on_type || request.on_selection)
        dialog.setOption(QFileDialog::DontUseNativeDialog);
    Prepare(dialog, request, save);
    dialog.TakeNamesAsTyped();
    if (pane != nullptr) AddPane(dialog, request.pane, *pane);
    FollowChoices(dialog, request);
    for (;;) {
        const int result = RunDialog(dialog);
        QStringList files = dialog.GetChosen();
        if (result != QDialog::Accepted || files.isEmpty()) break;
        if (save && !HasFolder(request.hwndOwner, files[0])) continue;
        const int type = TypeNumber(dialog, dialog.selectedNameFilter());
        if (type > 0) request.nFilterIndex = type;
        const QString extension = save ? MissingExtension(request, files[0]) : QString();
        files[0] += extension;
        const bool has_asked = dialog.GetTypedPath().isEmpty() && extension.isEmpty();
        if (save && !has_asked && (request.Flags & OFN_OVERWRITEPROMPT) != 0 &&
            QFileInfo::exists(files[0]) && !MayReplace(request.hwndOwner, files[0])) {
            dialog.selectFile(files[0]);  // the desktop's dialog begins anew
            continue;
        }
        for (const QString& file : files) request.chosen.push_back(file.toStdString());
        break;
    }
    if (pane != nullptr) RemovePane(request.pane, *pane);
    return !request.chosen.empty();
}

bool LiesIn(const QString& folder, const QString& root) {
    const QString inner = QDir::cleanPath(folder);
    const QString outer = QDir::cleanPath(root);
    return inner == outer || inner.startsWith(outer + "/");
}

}  // namespace

bool GetOpenFileNameA(OPENFILENAME& request) {
    return RunFileDialog(request, false);
}
bool GetSaveFileNameA(OPENFILENAME& request) {
    return RunFileDialog(request, true);
}

bool SHBrowseForFolderA(BROWSEINFO& request) {
    FileDialog dialog(ParentFor(request.hwndOwner));
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    SetTitle(dialog, request.lpszTitle, "Choose a Folder");
    const QString root = QString::fromStdString(request.root);
    if (!root.isEmpty()) {
        dialog.setOption(QFileDialog::DontUseNativeDialog);
        dialog.setDirectory(root);
        QObject::connect(&dialog, &QFileDialog::directoryEntered, &dialog,
                         [&dialog, root](const QString& folder) {
                             if (!LiesIn(folder, root)) dialog.setDirectory(root);
                         });
    }
    dialog.TakeNamesAsTyped();
    for (;;) {
        const int result = RunDialog(dialog);
        const QStringList chosen = dialog.GetChosen();
        if (result != QDialog::Accepted || chosen.isEmpty()) return false;
        const QString& folder = chosen[0];
        if (!root.isEmpty() && !LiesIn(folder, root)) continue;
        request.path = folder.toStdString();
        return true;
    }
}
