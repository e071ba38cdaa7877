#include "platform/desktop/shell.h"

#include <QDBusConnection>
#include <QDBusMessage>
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

bool ShellRevealFile(const std::string& path) {
    constexpr int kPatience = 2000;  // milliseconds
    const QFileInfo file(QString::fromStdString(path));
    QDBusMessage request = QDBusMessage::createMethodCall(
        "org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
        "org.freedesktop.FileManager1", "ShowItems");
    request << QStringList(QUrl::fromLocalFile(file.absoluteFilePath()).toString()) << QString();
    const QDBusConnection desktop = QDBusConnection::sessionBus();
    if (desktop.isConnected() &&
        desktop.call(request, QDBus::Block, kPatience).type() == QDBusMessage::ReplyMessage)
        return true;
    return QDesktopServices::openUrl(QUrl::fromLocalFile(file.absolutePath()));
}
