#pragma once

#include <cctype>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <numbers>
#include <string>

#include "tests/cutter/cut_lines.h"

// What the machines do when they get a job, written from the tables of their bytes alone. The lines
// are in steps of the machine.

inline void ForgetSingleMoves(CutLines& lines) {
    std::erase_if(lines, [](const CutLine& line) { return line.size() < 2; });
}

// Texts like "PU10,20;PD30,40,50,60" and "U10,20 D30,40 ". All other commands move nothing.
inline CutLines FollowPlotter(const std::string& job) {
    CutLines lines;
    for (const char* at = job.c_str(); *at != 0;) {
        if (*at == 'P') ++at;
        const char command = *at++;
        if (command != 'U' && command != 'D') continue;
        while (std::isdigit(static_cast<unsigned char>(*at)) || *at == '-') {
            char* end = nullptr;
            const double x = std::strtod(at, &end);
            const double y = std::strtod(end + 1, &end);
            if (command == 'U' || lines.empty()) lines.emplace_back();
            lines.back().push_back({x, y});
            at = *end == ',' ? end + 1 : end;
        }
    }
    ForgetSingleMoves(lines);
    return lines;
}

// GPGL: each command ends with `end`. A list of places ends at the next letter, too. The height of
// a place comes first.
inline CutLines FollowGpgl(const std::string& job, char end) {
    CutLines lines;
    const char* const last = job.c_str() + job.size();
    for (const char* at = job.c_str(); at < last; ++at) {
        const char command = *at;
        if (command != 'M' && command != 'D') {
            while (at < last && *at != end) ++at;
            continue;
        }
        if (command == 'M' || lines.empty()) lines.emplace_back();
        do {
            char* next = nullptr;
            const double y = std::strtod(at + 1, &next);
            const double x = std::strtod(next + 1, &next);
            lines.back().push_back({x, y});
            at = next;
        } while (*at == ',' && end != ',');
        if (*at != end) --at;
    }
    ForgetSingleMoves(lines);
    return lines;
}

inline int NumberAt(const std::string& job, std::size_t at, int size) {
    std::uint32_t number = 0;
    for (int i = size - 1; i >= 0; --i)
        number = number << 8 | static_cast<unsigned char>(job[at + static_cast<std::size_t>(i)]);
    return size == 2 ? static_cast<std::int16_t>(number) : static_cast<std::int32_t>(number);
}

// Records of a number of bytes, after a greeting of 16. A run names its count of numbers.
inline CutLines FollowPazzles(const std::string& job) {
    CutLines lines;
    for (std::size_t at = 16; at + 1 < job.size() && job[at + 1] != 0x38;) {
        const int kind = job[at + 1];
        if (kind == 0x10) {
            lines.push_back({{NumberAt(job, at + 2, 2) * 1.0, NumberAt(job, at + 4, 2) * 1.0}});
            at += 6;
        } else if (kind == 0x18) {
            const auto count = static_cast<std::size_t>(job[at]);
            for (std::size_t i = 0; i < count; i += 2) {
                const std::size_t place = at + 2 + 2 * i;
                lines.back().push_back(
                    {NumberAt(job, place, 2) * 1.0, NumberAt(job, place + 2, 2) * 1.0});
            }
            at += 2 + 2 * count;
        } else {
            at += 4;
        }
    }
    ForgetSingleMoves(lines);
    return lines;
}

// Frames of the eCraft, from the end of its feeding on. Arcs become short pieces.
inline CutLines FollowEcraft(const std::string& job) {
    CutLines lines;
    for (std::size_t at = job.find("\xFE\xFE\xFE\x68\x0C\x0C\x16") + 7; at + 12 < job.size();) {
        const int command = job[at + 4] & 0x0F;
        const CRV_Point to{NumberAt(job, at + 5, 4) * 1.0, NumberAt(job, at + 9, 4) * 1.0};
        at += 15;
        if (command == 0) {
            lines.push_back({to});
        } else if (command == 1) {
            lines.back().push_back(to);
        } else {
            const CRV_Point centre{NumberAt(job, at - 2, 4) * 1.0, NumberAt(job, at + 2, 4) * 1.0};
            at += 8;
            const CRV_Point out = lines.back().back() - centre;
            const double from = std::atan2(out.y, out.x);
            double sweep = std::atan2(to.y - centre.y, to.x - centre.x) - from;
            if (command == 2 && sweep > 0) sweep -= 2 * std::numbers::pi;
            if (command == 3 && sweep < 0) sweep += 2 * std::numbers::pi;
            const double radius = std::hypot(out.x, out.y);
            constexpr int kPieces = 50;
            for (int i = 1; i <= kPieces; ++i) {
                const double angle = from + sweep * i / kPieces;
                lines.back().push_back(centre +
                                       CRV_Point{std::cos(angle), std::sin(angle)} * radius);
            }
        }
    }
    ForgetSingleMoves(lines);
    return lines;
}
