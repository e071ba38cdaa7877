#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "document/object/group.h"
#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "document/object/text_object.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "tests/document/outlines.h"

// A character and a text as far as the document knows them: every character is a small box.

class CRV_VexoFont {};

class FakeGlyph : public CRV_VexoObjectShape, public CRV_VexoGlyphInterface {
public:
    explicit FakeGlyph(char16_t character = u'a', TextSubtype starts = TextSubtype::Plain)
        : character_(character), starts_(starts) {
        kind = ObjectKind::Glyph;
        ObjectAddRectangle(*this, {0, 0, 10, 20});
        ObjectFinishPaths(*this);
    }
    CRV_VexoGlyphInterface* AsGlyph() override { return this; }
    char32_t GetCharacter() const override { return character_; }
    TextSubtype GetTextOrientation() const override { return starts_; }
    const CRV_VexoFont& GetFont() const override { return font_; }
    std::unique_ptr<CRV_VexoObject> CreateEmpty() const override {
        auto copy = std::make_unique<FakeGlyph>(character_, starts_);
        copy->sub_paths.clear();
        return copy;
    }

private:
    char16_t character_;
    TextSubtype starts_;
    CRV_VexoFont font_;
};

class FakeText : public CRV_VexoObjectGroup, public CRV_VexoTextInterface {
public:
    explicit FakeText(std::string letters = "", TextSubtype subtype = TextSubtype::Plain)
        : subtype_(subtype) {
        kind = ObjectKind::Text;
        for (const char letter : letters) {
            AddChild(std::make_unique<FakeGlyph>(static_cast<char16_t>(letter)));
        }
    }

    CRV_VexoObjectPath* path = nullptr;
    int laid_out = 0;
    double size = 0;

    bool AddChild(std::unique_ptr<CRV_VexoObject> glyph) override {
        if (!CRV_VexoObjectGroup::AddChild(std::move(glyph))) return false;
        UpdateGeometry();
        return true;
    }
    CRV_VexoTextInterface* AsText() override { return this; }
    std::unique_ptr<CRV_VexoObject> CreateEmpty() const override {
        return std::make_unique<FakeText>("", subtype_);
    }
    TextSubtype GetSubtype() const override { return subtype_; }
    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override {
        ReadAttributesXml(element, context);
        ReadTransformXml(XmlNodeFindChild(element, "transform"));
        for (const char letter : XmlNodeGetValueStd(XmlAttributesFind(element, "letters"))) {
            AddChild(std::make_unique<FakeGlyph>(static_cast<char16_t>(letter)));
        }
        UpdateGeometry();
        return true;
    }
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext&) const override {
        const char* element = subtype_ == TextSubtype::OnPath ? "group_text_path" : "group_text";
        writer.WriteText("<").WriteText(element).WriteText(" ");
        WriteAttributesXml(writer);
        writer.WriteText("\"").WriteAttribute("letters", MakeNameFromText()).WriteText(" >\n");
        WriteTransformXml(writer);
        writer.WriteText("</").WriteText(element).WriteText(">\n");
        return true;
    }
    void EndTextEdit() override {}
    void AttachToPath() override { ++laid_out; }
    void SetPathObject(CRV_VexoObjectPath* line) override { path = line; }
    void FlushPendingChildren() override {}
    double GetStartLength() const override { return path ? path->start_distance : 0; }
    bool SetStartLength(double length) override {
        if (path) path->start_distance = length;
        return true;
    }
    void ChangeFontsForRange(const std::function<void(CRV_VexoFont&)>&, bool) override {}
    void SetFontSizeForRange(double value, bool) override { size = value; }
    void SetFontWidthForRange(double, bool) override {}
    void SetTrackingForRange(double, bool) override {}
    void SetVerticalOffsetForRange(double, bool) override {}
    void SetRotateForRange(double, bool) override {}
    void SetSkewForRange(double, bool) override {}
    void SetRotateTypeForRange(RotateType, bool) override {}
    void SetAnchor(double, double) override {}
    bool HasLettersAround(double x, double y) const override { return HitTestBounds(x, y, 0, 0); }
    bool TakesCaretAt(double x, double y, double reach) const override {
        return HitTestBounds(x, y, reach, reach);
    }
    std::string MakeNameFromText() const override {
        std::string letters;
        for (CRV_VexoObject* glyph : children) {
            letters += static_cast<char>(glyph->AsGlyph()->GetCharacter());
        }
        return letters;
    }
    std::vector<std::unique_ptr<CRV_VexoObject>> CollectGlyphShapes() const override {
        std::vector<std::unique_ptr<CRV_VexoObject>> shapes;
        for (const CRV_VexoObject* glyph : children) shapes.push_back(glyph->ToShape(false));
        return shapes;
    }
    std::vector<std::unique_ptr<CRV_VexoObject>> SplitIntoGlyphTexts() override {
        std::vector<std::unique_ptr<CRV_VexoObject>> texts;
        while (!children.empty()) {
            auto text = std::make_unique<FakeText>("", subtype_);
            text->AddChild(children.Remove(0));
            texts.push_back(std::move(text));
        }
        return texts;
    }

private:
    TextSubtype subtype_;
};

// Lets the document make such texts, or none again.
inline void RegisterFakeTexts(bool known) {
    for (const auto& [name, subtype] : {std::pair{"group_text", TextSubtype::Plain},
                                        std::pair{"group_text_vert", TextSubtype::Vertical},
                                        std::pair{"group_text_path", TextSubtype::OnPath}}) {
        const TextSubtype made = subtype;
        RegisterObjectMaker(name, [known, made]() -> std::unique_ptr<CRV_VexoObject> {
            if (!known) return nullptr;
            return std::make_unique<FakeText>("", made);
        });
    }
}
