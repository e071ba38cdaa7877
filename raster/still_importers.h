/*
 * Declares one importer for each still picture format, all behind the CRV_MediaImporter interface.
 * The registry finds one by extension or by asking CanRead, CreateNew gives a fresh importer of
 * the same kind, and Load fills it with picture and density. RegisterStillImporters puts them all
 * in.
 */
#pragma once

#include "raster/media_importer.h"

// Adds the importers below, in the order in which unknown files are tried.
void RegisterStillImporters(CRV_MediaImporterRegistry& registry);

// CanRead reads the whole file to probe it, so it costs as much reading as Load.
class CRV_MediaImporterBmp : public CRV_MediaImporter {
public:
    [[nodiscard]] MediaKind Kind() const override { return MediaKind::Bmp; }
    [[nodiscard]] std::unique_ptr<CRV_MediaImporter> CreateNew() const override;
    [[nodiscard]] bool CanRead(const std::string& path) const override;
    [[nodiscard]] bool Load(const std::string& path) override;
};

// Load takes over the picture only, no density.
class CRV_MediaImporterGif : public CRV_MediaImporter {
public:
    [[nodiscard]] MediaKind Kind() const override { return MediaKind::Gif; }
    [[nodiscard]] std::unique_ptr<CRV_MediaImporter> CreateNew() const override;
    [[nodiscard]] bool CanRead(const std::string& path) const override;
    [[nodiscard]] bool Load(const std::string& path) override;
};

// Pictures wider than 2000 pixels count as made for print, at 300 dots per inch.
class CRV_MediaImporterJpg : public CRV_MediaImporter {
public:
    [[nodiscard]] MediaKind Kind() const override { return MediaKind::Jpeg; }
    [[nodiscard]] std::unique_ptr<CRV_MediaImporter> CreateNew() const override;
    [[nodiscard]] bool CanRead(const std::string& path) const override;
    [[nodiscard]] bool Load(const std::string& path) override;
};

// CanRead needs just the first eight bytes. Load keeps the alpha and makes wholly transparent
// pixels white.
class CRV_MediaImporterPng : public CRV_MediaImporter {
public:
    [[nodiscard]] MediaKind Kind() const override { return MediaKind::Png; }
    [[nodiscard]] std::unique_ptr<CRV_MediaImporter> CreateNew() const override;
    [[nodiscard]] bool CanRead(const std::string& path) const override;
    [[nodiscard]] bool Load(const std::string& path) override;
};

// The file's density comes along with the picture, in dots per inch.
class CRV_MediaImporterTiff : public CRV_MediaImporter {
public:
    [[nodiscard]] MediaKind Kind() const override { return MediaKind::Tiff; }
    [[nodiscard]] std::unique_ptr<CRV_MediaImporter> CreateNew() const override;
    [[nodiscard]] bool CanRead(const std::string& path) const override;
    [[nodiscard]] bool Load(const std::string& path) override;
};
