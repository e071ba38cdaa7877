/*
 * Serves what is built into the program as Qt resources: texts, pictures and key tables, found by
 * number through JSON tables. The picture and text tables are read on first use and then stay
 * unchanged, while a key table is parsed again on each load. FindResource and LoadBitmap share the
 * picture table; the first keeps the bytes it has made and lends views of them, the second paints
 * a new bitmap each time. A table that is missing or malformed acts as an empty one.
 */
#include "platform/system/resources.h"

#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QJsonArray>
#include <QJsonObject>
#include <QPainter>
#include <QSvgRenderer>
#include <map>
#include <mutex>
#include <unordered_map>

#include "platform/drawing/bitmap.h"
#include "platform/drawing/drawing_objects.h"
#include "platform/system/ascii.h"
#include "platform/system/resource_files.h"
#include "platform/windows/messages.h"

namespace {

using PictureKey = std::pair<std::string, int>;  // the type in small letters

std::map<PictureKey, ResourcePicture> ReadPictures() {
    std::map<PictureKey, ResourcePicture> pictures;
    const QJsonObject types = ReadResourceTable("pictures.json").object();
    for (auto type = types.begin(); type != types.end(); ++type) {
        const QJsonObject entries = type.value().toObject();
        for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
            ResourcePicture picture;
            const QJsonValue value = entry.value();
            picture.file = value.isString() ? value.toString() : value["file"].toString();
            // An entry is a file name alone or an object with "file" and "hot"; a plain name has
            // no "hot", so both coordinates come out as 0.
            picture.hot_spot = QPoint(value["hot"][0].toInt(), value["hot"][1].toInt());
            pictures[{AsciiLower(type.key().toStdString()), entry.key().toInt()}] = picture;
        }
    }
    return pictures;
}

std::unordered_map<int, std::string> ReadTexts() {
    std::unordered_map<int, std::string> texts;
    const QJsonObject entries = ReadResourceTable("texts.json").object();
    for (auto entry = entries.begin(); entry != entries.end(); ++entry)
        texts[entry.key().toInt()] = entry.value().toString().toStdString();
    return texts;
}

QImage PaintDrawing(const QByteArray& svg) {
    QSvgRenderer drawing(svg);
    if (!drawing.isValid()) return {};
    QImage image(drawing.defaultSize(), QImage::Format_ARGB32);
    // A new QImage holds undefined pixels, which would show through wherever the drawing paints
    // nothing.
    image.fill(Qt::transparent);
    QPainter painter(&image);
    drawing.render(&painter);
    return image;
}

// The pictures that the program reads as pixels are kept as drawings and handed out as PNG.
QByteArray ReadPicture(const std::string& type, const QString& file) {
    const QByteArray bytes = ReadResourceFile(file);
    if (type == "svgz" || !file.endsWith(".svg")) return bytes;
    QByteArray png;
    QBuffer buffer(&png);
    buffer.open(QIODevice::WriteOnly);
    // A damaged drawing gives a null image, which can't be saved, so the result stays empty.
    PaintDrawing(bytes).save(&buffer, "PNG");
    return png;
}

struct KeyName {
    const char* name;
    int key;
};

// "=" and "-" need entries although they are single characters, because their key codes differ
// from their character codes.
constexpr KeyName kKeyNames[] = {
    {"Backspace", VK_BACK},
    {"Delete", VK_DELETE},
    {"Insert", VK_INSERT},
    {"Up", VK_UP},
    {"Down", VK_DOWN},
    {"Numpad+", VK_ADD},
    {"Numpad-", VK_SUBTRACT},
    {"=", VK_OEM_PLUS},
    {"-", VK_OEM_MINUS},
    {"F1", VK_F1},
    {"F6", VK_F6},
};

// "Ctrl+Shift+A" as the layer's key table holds it.
ACCEL ParseKey(QString keys, int command, bool repeats) {
    ACCEL entry;
    entry.repeats = repeats;
    entry.fVirt = FVIRTKEY;
    entry.cmd = static_cast<WORD>(command);
    const auto take = [&](const char* name, BYTE flag) {
        const QString prefix = QString(name) + "+";
        if (!keys.startsWith(prefix)) return;
        keys.remove(0, prefix.size());
        entry.fVirt = static_cast<BYTE>(entry.fVirt | flag);
    };
    // The prefixes are cut off in this fixed order: "Ctrl+Shift+A" leaves "A", but "Shift+Ctrl+A"
    // would leave "Ctrl+A", which matches no key.
    take("Ctrl", FCONTROL);
    take("Alt", FALT);
    take("Shift", FSHIFT);
    for (const KeyName& known : kKeyNames)
        if (keys == known.name) entry.key = static_cast<WORD>(known.key);
    // Capital letters and digits have their character code as key code, "A" being 65; a small
    // letter would name a different key.
    if (entry.key == 0 && keys.size() == 1) entry.key = keys[0].unicode();
    return entry;
}

}  // namespace

QByteArray ReadResourceFile(const QString& name) {
    QFile file(":/" + name);
    if (!file.open(QIODevice::ReadOnly)) return {};
    return file.readAll();
}

QJsonDocument ReadResourceTable(const QString& name) {
    return QJsonDocument::fromJson(ReadResourceFile(name));
}

const ResourcePicture* FindResourcePicture(std::string_view type, int id) {
    // Initialised once even when several threads call, and never changed after, so the returned
    // pointers stay valid.
    static const std::map<PictureKey, ResourcePicture> pictures = ReadPictures();
    const auto found = pictures.find({AsciiLower(type), id});
    return found != pictures.end() ? &found->second : nullptr;
}

std::string LoadString(int id) {
    static const std::unordered_map<int, std::string> texts = ReadTexts();
    const auto found = texts.find(id);
    return found != texts.end() ? found->second : std::string();
}

std::span<const std::uint8_t> FindResource(std::string_view type, int id) {
    static std::map<PictureKey, QByteArray> read;
    static std::mutex guard;
    // Held through reading and converting too, so no two threads make or insert the same entry at
    // once.
    const std::lock_guard lock(guard);
    const PictureKey key{AsciiLower(type), id};
    auto found = read.find(key);
    if (found == read.end()) {
        const ResourcePicture* picture = FindResourcePicture(type, id);
        if (picture == nullptr) return {};
        // Map entries don't move when others are added and none is removed here, which keeps
        // earlier spans valid. A file that can't be read is kept as empty bytes.
        found = read.emplace(key, ReadPicture(key.first, picture->file)).first;
    }
    const QByteArray& bytes = found->second;
    return {reinterpret_cast<const std::uint8_t*>(bytes.constData()),
            static_cast<std::size_t>(bytes.size())};
}

HACCEL LoadAccelerators(int id) {
    const QJsonObject tables = ReadResourceTable("keys.json").object();
    const QJsonArray entries = tables[QString::number(id)].toArray();
    if (entries.isEmpty()) return nullptr;
    std::vector<ACCEL> keys;
    // An entry is [keys, command, "repeats"]; anything else or nothing in third place means that
    // it doesn't repeat.
    for (const QJsonValue& entry : entries)
        keys.push_back(
            ParseKey(entry[0].toString(), entry[1].toInt(), entry[2].toString() == "repeats"));
    return CreateAcceleratorTableA(keys.data(), static_cast<int>(keys.size()));
}

HBITMAP LoadBitmap(int id) {
    const ResourcePicture* picture = FindResourcePicture("BITMAP", id);
    if (picture == nullptr) return nullptr;
    DrawingBitmap bitmap;
    bitmap.image = PaintDrawing(ReadResourceFile(picture->file));
    if (bitmap.image.isNull()) return nullptr;
    return static_cast<HBITMAP>(AddDrawingObject(std::move(bitmap)));
}
