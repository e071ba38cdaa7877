#pragma once

#include <QByteArray>
#include <QJsonDocument>
#include <QPoint>
#include <QString>
#include <string_view>

// The files under resources/ as they lie in the program.

// Empty when the file is missing.
[[nodiscard]] QByteArray ReadResourceFile(const QString& name);
[[nodiscard]] QJsonDocument ReadResourceTable(const QString& name);

// A picture of the list in pictures.json.
struct ResourcePicture {
    QString file;
    QPoint hot_spot;  // of a cursor
};
// Null when there is none; the type's case doesn't matter.
[[nodiscard]] const ResourcePicture* FindResourcePicture(std::string_view type, int id);
