#pragma once

#include <string>

#include "postscript/postscript_importer.h"
#include "tests/fileio/drawing_text.h"

inline const std::string kPostScriptHeader = "%!PS-Adobe-3.0\n%%EndComments\n";

// What comes of the program, at 0.75 points to the unit so that its numbers are those of the text.
inline std::string Painted(const std::string& program, unsigned flags = 0) {
    return DrawingText(CRV_VexoObjectImporterPs()
                           .ImportProgram(kPostScriptHeader + ".75 .75 scale\n" + program, flags)
                           .get());
}
