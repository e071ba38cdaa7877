#!/usr/bin/env python3
"""Makes the content packages, shape libraries and Pelmo drawings that the tests read.

Written from the descriptions of the formats alone, so that a fault in the program's own writers
shows. Run it in this folder: ./make_packages.py
"""
import struct
import zlib

u8 = lambda *v: struct.pack(f"<{len(v)}B", *v)
u16 = lambda *v: struct.pack(f"<{len(v)}H", *v)
u32 = lambda *v: struct.pack(f"<{len(v)}I", *[x & 0xFFFFFFFF for x in v])
f32 = lambda *v: struct.pack(f"<{len(v)}f", *v)
f64 = lambda *v: struct.pack(f"<{len(v)}d", *v)
str8 = lambda t: u8(len(t)) + t
str16 = lambda t: u16(len(t)) + t
LINE, END, CONTROL = 0, 1, 2

BOX = [(0, 0, LINE), (72, 0, LINE), (72, 36, LINE), (0, 36, LINE), (0, 0, LINE)]
ARCH = [(0, 36, LINE), (0, 0, CONTROL), (72, 0, CONTROL), (72, 36, END), (0, 36, LINE)]


def png(width, height, color):
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    rows = (b"\0" + bytes(color) * width) * height
    header = struct.pack(">IIBBBBB", width, height, 8, 2, 0, 0, 0)
    return (b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", zlib.compress(rows)) +
            chunk(b"IEND", b""))


# ---- shape libraries

def library_outlines(paths, number):
    return u32(len(paths)) + b"".join(
        u32(len(p)) + b"".join(number(x, y) + u32(k) for x, y, k in p) for p in paths)


def library_shape(paths, em=1.0):
    return u32(7) + str16(b"part") + u32(8, 9) + f64(em, em) + library_outlines(paths, f64)


def library_group(paths, members, em=1.0):
    return (u32(7) + str16(b"group") + u32(8) + u32(len(members)) + f64(em, em) +
            library_outlines(paths, f32) + b"".join(members))


def library(name, shapes, crc_name=None):
    number, flags = 4711, 3
    head = (b"VEXO" + u32(1, 2, number) + str16(name) + u32(flags, 99) +
            u32(zlib.crc32(u32(number)), zlib.crc32(u32(flags)), len(shapes),
                zlib.crc32(crc_name if crc_name is not None else name), 5))
    head += b"".join(str16(title) + u32(6) for title, _ in shapes) + u32(0)
    return head + b"VEXL" + b"".join(str16(title) + record for title, record in shapes)


SHAPES = [
    (b"Box", library_group([], [library_shape([BOX])])),
    (b"Pair", library_group([], [library_shape([BOX]), library_shape([ARCH])])),
    (b"Bare", library_group([BOX], [])),
    ("Höhe".encode(), library_group([], [library_shape([ARCH], em=0.0)], em=-1.0)),
]

# ---- packages


def object_record(name, kind, paths, members=b"", count=0, cut_type=0):
    style = (u8(1) + u32(0x00FF8000) + f32(1) + u32(0xAABBCCDD) + u8(1) + u32(0x000000FF) + f32(1, 1) +
             u8(0, 0) + u16(0) + u32(0xAABBCCDD))
    outline = f64(1, 1) + u16(len(paths)) + b"".join(
        u32(len(p)) + b"".join(f64(x * 4 / 3, y * 4 / 3) + u16(k) for x, y, k in p) for p in paths)
    return (u32(1) + str16(name) + u32(2) + u8(kind, cut_type) + style +
            f64(1, 0, 0, 0, 1, 0, 0, 0, 1) + u32(count) + outline + members)


def package(magic, tags, content_id=1234):
    bodies, directory = b"", b""
    for kind, body in tags:
        directory += u8(kind) + u32(len(bodies), len(body))
        bodies += body
    head = magic + u16(1, 0) + u32(content_id) + bytes(26)
    return head + u16(2 + len(directory), len(tags)) + directory + bodies


def header_tag(title, second, third):
    return (str8(title) + str8(second) + str8(third) + str16(b"text") + u8(0) + u16(1) +
            2 * (u8(1, 2) + u16(2020) + u8(3, 4)) + u32(77) + u16(96))


def contents_tag(name, record, is_group, kind):
    information = u32(0xAABBCCDD) + str8(name) + u8(2) + u16(1, 1) + u32(3) + b"jpg"
    return (u32(len(information)) + information + u32(int(is_group), 0) + u8(kind) +
            u32(len(record) + 48) + record + bytes(48))


def pattern_tag(kind, data, width, height):
    return (u32(0) + u8(0) + u16(0, 0) + u32(0) + u16(width, height) + u8(24) + u16(72, 72) + u8(kind) +
            u32(len(data)) + data)


def font_tag(name, checked_name, sample, data):
    return (u32(0) + str8(name) + str8(b"") + u32(zlib.crc32(checked_name)) + u8(0) + u8(3) + u16(4, 2) +
            u32(len(sample)) + sample + u32(len(data)) + data)


MEMBERS = (u8(2) + object_record(b"a", 2, [BOX]) + u8(2) + object_record(b"b", 2, [ARCH]))
UNKNOWN = (200, b"anything")

# ---- Pelmo drawings


def core(fill_style, color):
    return u32(0, 1, 2, 0, 3, fill_style, color, 0, 0)


def position(x0, y0, x1, y1, version=104):
    return u32(*[0] * (5 if version == 100 else 6)) + u8(0) + f64(x0, y0, x1, y1) + u8(0)


def path(types, points, fill_style=0, color=0x000000FF, extra=0):
    return (position(0, 0, 1, 1) + core(fill_style, color) + u32(*[0] * 23) + u32(len(types), *types) +
            u32(len(points) // 2 + extra) + f64(*points))


def new_class(name, version=104):
    return u16(0xFFFF, version) + str16(name)


def drawing(objects, count):
    head = (u32(0) + f64(0, 0) + u8(0) + u32(0, 1, 0) + u8(0) + f64(0) + str8(b"") + str8(b"x") + u8(0, 0, 0, 0, 0) +
            str8(b"") + u32(*[0] * 7) + u8(0, 0, 0) + u16(count))
    # The entry switch is 1: no entry records.
    return u32(1, 2) + str8(b"made for tests") + u32(3) + head + objects + u32(0, 0)


MOVE, STRAIGHT, CURVE, ARC = 0, 1, 2, 3
TRIANGLE = path([MOVE, STRAIGHT, STRAIGHT, STRAIGHT], [0, 0, 2, 0, 0, 1, 0, 0])
HALF_ROUND = path([MOVE, ARC, STRAIGHT], [3, 0, 3.5, 0, 0, 0, 4, 0, 3, 0], fill_style=5, extra=4)
CIRCLE = position(0, 2, 1, 3) + u32(0) + core(0, 0) + u32(*[0] * 21) + u32(0) + f64(0, 0, 0, 0)
BITMAP = (u8(0) + u32(0, 0) + str8(b"") + u8(0) + u32(*[0] * 23) + u32(24, 2, 1) + u32(*[0] * 7) + u32(0, 0, 0) +
          u8(1, 2, 255, 255, 2, 1) + u32(0, 0) + position(2, 2, 4, 3))
PICTURE_HEAD = u32(0, 0, 0) + str8(b"") + u32(0, 0) + u8(0) + u32(0, 0, 0) + str8(b"") + u32(0, 0)
PICTURE = (new_class(b"EPicture") + PICTURE_HEAD + u32(2) + new_class(b"ECircle") + CIRCLE + new_class(b"EBitmap") +
           BITMAP + position(0, 0, 1, 1))
# The path's class has the number 1, the path itself 2, and so on.
DRAWING = drawing(new_class(b"EPath") + TRIANGLE + u16(0x8001) + HALF_ROUND + PICTURE, 3)

# A box that a picture of two pixels fills, and a line of text: "L" and a blank.
FILL = u32(0, 0) + u16(1) + u8(*[0] * 16) + u32(0, 5, 0) + u32(0, 0, 0, 2, 1, 0, 0, 0, 0) + u16(6) + u8(1, 2, 255, 9, 9, 9)
PICTURED = (position(0, 0, 1, 1) + u32(0, 1, 2, 0, 3, 0, 0, 0, 1) + FILL + u32(*[0] * 23) +
            u32(5, MOVE, STRAIGHT, STRAIGHT, STRAIGHT, STRAIGHT, 5) + f64(0, 0, 2, 0, 2, 1, 0, 1, 0, 0))
FONT = u32(*[0] * 8) + b"Face\0" + u8(0) + u32(*[0] * 6)


def text_run(letter, x0, y0, x1, y1):
    box = [round(v * 10000) for v in (x0, y0, x1, y1)]
    return (u32(0) + FONT + str8(b"Liberation Sans") + u32(*[0] * 7) + u8(0) + u32(ord(letter), 0, 0, 0, 0, *box) +
            u32(*[0] * 51) + f64(0, 0, 0, 0, 1.0, 0, 0, 0) + u32(0, 0, 0))


TEXT_LINE = (position(0, 0, 1, 1) + core(0, 0) + u32(*[0] * 23) + u32(*[0] * 10) + u8(0) + FONT + u32(2) +
             text_run("L", -0.5, 2, 0.5, 4) + text_run(" ", 0.5, 2, 1, 4) + u32(*[0] * 10) + str8(b"") + u32(*[0] * 6) +
             u8(0))
LETTERS = drawing(new_class(b"EPath") + PICTURED + new_class(b"ETextLine") + TEXT_LINE, 2)

FILES = {
    "shapes.vexl2": library(b"Test Shapes", SHAPES),
    "old_name.vexl2": library("Größe".encode("cp1252"), SHAPES[:1]),
    "counted_name.vexl2": library("Größe".encode(), SHAPES[:1], crc_name="Größe".encode().decode("cp1252").encode()[:7]),
    "wrong_name.vexl2": library(b"Test Shapes", SHAPES, crc_name=b"Test shapes"),
    "group.vexo": package(b"DVEXO", [UNKNOWN, (1, header_tag(b"../x", b"", b"")),
                                     (5, contents_tag(b"Two", object_record(b"g", 1, [], MEMBERS, 2), True, 1))]),
    "shape.vexo": package(b"DVEXO", [(5, contents_tag(b"One", object_record(b"s", 2, [BOX]), False, 2))]),
    "pixels.vexopat": package(b"PVEXO", [(7, pattern_tag(0, bytes([1, 2, 3, 255, 4, 5, 6, 255]) + bytes(56), 2, 1))]),
    "picture.vexopat": package(b"PVEXO", [(7, pattern_tag(3, png(3, 2, (9, 8, 7)) + bytes(48), 3, 2))]),
    "accent.vexofont": package(b"FVEXO", [
        (1, header_tag(b"t", b"second", b"third")),
        (9, font_tag("Café".encode(), "Café".encode("cp1252"), png(4, 2, (0, 0, 0)), b"font data"))]),
    "drawing.wpc": DRAWING,
    "letters.wpc": LETTERS,
}

for name, content in FILES.items():
    with open(name, "wb") as file:
        file.write(content)
