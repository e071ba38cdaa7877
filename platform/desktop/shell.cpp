#include "platform/desktop/shell.h"

#include <QDesktopServices>
#include <QFile>
#include <QFileInfo>
#include <QUrl>

bool ShellOpen(const std::string& target) {
    const QString text = QString::fromStdString(target);
    if (QFileInfo::exists(text))
        return QDesktopServices::openUrl(QUrl::fromLocalFile(QFileInfo(text).absoluteFilePath()));
    const QUrl url(text, QUrl::StrictMode);
    const QString scheme = url.scheme().toLower();
    const bool known = scheme == "http" || scheme == "https" || scheme == "mailto" ||
                       (scheme == "file" && QFileInfo::exists(url.toLocalFile()));
    return known && url.isValid() && QDesktopServices::openUrl(url);
}

bool ShellMoveToBin(const std::string& path) {
    return QFile::moveToTrash(QString::fromStdString(path));
}
