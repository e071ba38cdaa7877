#pragma once

#include <memory>
#include <string>

#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "raster/image.h"

// A change to a picture's pixels, in place.
class CRV_ImageFilter {
public:
    std::string name;

    CRV_ImageFilter() = default;
    explicit CRV_ImageFilter(std::string filter_name) : name(std::move(filter_name)) {}
    virtual ~CRV_ImageFilter() = default;

    [[nodiscard]] virtual std::unique_ptr<CRV_ImageFilter> Clone() const;
    virtual bool Apply(CRV_Image& image) const;

    // The filter's settings as attributes. The writer stands inside an attribute's quotes before
    // the call, and again after it.
    virtual void ReadXml(const CRV_XmlNodeHandle& node);
    virtual void WriteXml(CRV_XmlWriter& writer) const;
};

class CRV_ImageFilterBrightness : public CRV_ImageFilter {
public:
    int brightness = 0;  // -100 to 100
    int contrast = 0;    // -100 to 100
    int midpoint = 127;  // the level that contrast leaves as it is

    CRV_ImageFilterBrightness() : CRV_ImageFilter("Brightness/Contrast") {}
    [[nodiscard]] std::unique_ptr<CRV_ImageFilter> Clone() const override;
    bool Apply(CRV_Image& image) const override;
    void ReadXml(const CRV_XmlNodeHandle& node) override;
    void WriteXml(CRV_XmlWriter& writer) const override;
};

class CRV_ImageFilterSharpen : public CRV_ImageFilter {
public:
    CRV_ImageFilterSharpen() : CRV_ImageFilter("Sharpen") {}
    [[nodiscard]] std::unique_ptr<CRV_ImageFilter> Clone() const override;
    // Pictures smaller than the filter's window stay as they are.
    bool Apply(CRV_Image& image) const override;
};
