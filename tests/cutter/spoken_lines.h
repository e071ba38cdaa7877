#pragma once

#include <cctype>
#include <cstdlib>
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
