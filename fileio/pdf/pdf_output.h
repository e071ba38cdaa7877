#pragma once

// What read_pdf tells of the first page of a PDF file: bytes that each begin a record, with numbers
// of eight bytes behind them. Places are points of the page as it is looked at, y upwards.
namespace PdfOutput {
enum Record : unsigned char {
    Move = 'm',   // x, y
    Line = 'l',   // x, y
    Curve = 'c',  // three points
    Close = 'z',
    Dash = 'd',  // or a gap, by turns: of the stroke that the next Paint tells
    // Fill and stroke, each a colour (red in the lowest byte) or a negative number; 1 for the
    // even-odd rule, else 0; the stroke's width; 1 for a fill that nothing shines through, else 0.
    Paint = 'P',
    // What comes until its end shows only in the path: 1 for the even-odd rule, else 0. So does the
    // whole page.
    BeginClip = 'W',
    EndClip = 'w',
    Gradient = 'G',    // over all that shows
    NotWhole = 'N',    // shapes were left out
    NoPictures = 'I',  // photos were
    NoTexts = 'T',     // texts were
    Pages = 'p',       // how many the file has, where it isn't one
    End = 'E',         // of the page: without it something is missing
};
}
