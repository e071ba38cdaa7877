#pragma once

#include <cstdio>
#include <initializer_list>

#include "fileio/pdf/pdf_output.h"

inline void Put(PdfOutput::Record record, std::initializer_list<double> numbers) {
    std::fputc(record, stdout);
    for (const double number : numbers) std::fwrite(&number, sizeof number, 1, stdout);
}
