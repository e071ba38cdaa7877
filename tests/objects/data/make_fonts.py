#!/usr/bin/env python3
"""Makes the small fonts that the tests read. Needs Debian's python3-fonttools.

Run it in this folder: ./make_fonts.py
"""
from fontTools.designspaceLib import AxisDescriptor, DesignSpaceDocument, SourceDescriptor
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib.tables._c_m_a_p import CmapSubtable
from fontTools.varLib import build


def bar(width):
    pen = TTGlyphPen(None)
    pen.moveTo((0, 0))
    for corner in [(0, 700), (width, 700), (width, 0)]:
        pen.lineTo(corner)
    pen.closePath()
    return pen.glyph()


def font(family, style, widths, characters):
    """Each glyph is a bar of the given width."""
    made = FontBuilder(1000, isTTF=True)
    made.setupGlyphOrder(list(widths))
    made.setupCharacterMap(characters)
    made.setupGlyf({name: bar(width) for name, width in widths.items()})
    made.setupHorizontalMetrics({name: (width + 100, 0) for name, width in widths.items()})
    made.setupHorizontalHeader(ascent=800, descent=-200)
    made.setupNameTable({"familyName": family, "styleName": style})
    made.setupOS2(sTypoAscender=800, usWinAscent=800, usWinDescent=200)
    made.setupPost(keepGlyphNames=False)
    return made.font


def variable():
    """Begins with its thinnest style. The bar is 0.4 units wide for each unit of weight."""
    design = DesignSpaceDocument()
    design.addAxis(AxisDescriptor(tag="wght", name="Weight", minimum=100, default=100, maximum=900))
    for weight in (100, 900):
        made = font("Bars", "Regular", {".notdef": 300, "l": weight * 4 // 10}, {ord("l"): "l"})
        made["OS/2"].usWeightClass = weight
        design.addSource(SourceDescriptor(font=made, location={"Weight": weight}))
    build(design)[0].save("variable.ttf")


def signs():
    """A font of pictures: all its signs stand behind those of the letters, and a table for another
    system comes first. The one of a byte is as many units wide."""
    codes = range(0x20, 0x100)
    made = font("Signs", "Regular", {".notdef": 300} | {f"s{code}": code for code in codes}, {})
    tables = []
    for platform, format, first in ((1, 0, 0), (3, 4, 0xF000)):
        table = CmapSubtable.newSubtable(format)
        table.platformID, table.platEncID, table.language = platform, 0, 0
        used = codes if platform == 3 else range(0x41, 0x42)
        table.cmap = {first + code: f"s{code}" for code in used}
        tables.append(table)
    made["cmap"].tables = tables
    made.save("signs.ttf")


variable()
signs()
