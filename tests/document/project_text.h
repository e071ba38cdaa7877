#pragma once

#include <gtest/gtest.h>

#include <string>

#include "document/page/page.h"
#include "document/page/page_state.h"
#include "document/project/document.h"
#include "foundation/xml_writer.h"

// All pages as undo must bring them back.
inline std::string ProjectText(const CRV_VexoDocument& document) {
    CRV_XmlWriterMemory writer;
    writer.OpenBuffer();
    DocumentWriteXmlBody(document, writer, DocumentXmlFlags::UndoAllPages);
    EXPECT_TRUE(writer.Close());
    return writer.Text();
}

inline void ForgetKeptTexts(const CRV_VexoLayerList& layers) {
    for (const auto& layer : layers) {
        layer->kept = false;
        ForgetKeptTexts(layer->children);
    }
}

// What undo takes over from the last step is what it would write now: nobody has changed a layer
// without marking it. The path is for files of the moment.
inline void ExpectKeptTextsAreFresh(const CRV_VexoDocument& document, const std::string& path) {
    for (const auto& page : document.pages) {
        const auto kept = PageKeepState(*page, path + "kept");
        ForgetKeptTexts(page->layers);
        page->layers.changed = true;
        const auto fresh = PageKeepState(*page, path + "fresh");
        ASSERT_TRUE(kept && fresh);
        if (kept->layers == fresh->layers) continue;
        for (std::size_t i = 0; i < fresh->layers->rows.size(); ++i) {
            const PageLayers::Row &was = kept->layers->rows[i], &is = fresh->layers->rows[i];
            if (was == is) continue;
            std::string old_text, new_text;
            LayerTextReader reader;
            ASSERT_TRUE(reader.Read(was.file->Path(), was.place, was.size, old_text));
            ASSERT_TRUE(reader.Read(is.file->Path(), is.place, is.size, new_text));
            FAIL() << "not marked as changed:\n" << old_text << "\nis now\n" << new_text;
        }
    }
}
