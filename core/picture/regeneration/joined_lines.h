// Pieces of a curve, as far as dashes and faces let them be seen: those that go on are drawn as one line. So
// they are smooth however short they are, and take less room.
#pragma once

#include <vector>

#include "base/old_globals.h"
#include "graphics/words.h"

class ZrViewport;

class JoinedLines
{
public:
    JoinedLines(); // collects until it goes
    ~JoinedLines();
    JoinedLines(const JoinedLines&) = delete;
    JoinedLines& operator=(const JoinedLines&) = delete;

    static void take(const spoint& piece, ZrViewport& viewport); // as it looks now

private:
    struct Line {
        ZrViewport* viewport;
        ComplexColor colour;
        int borderWidth;
        bool isInColourOfStyle;
        bool isPlainBorder;
        bool isUndashedPath;
        LineEnd ends;
        std::vector<int> xy;

        bool goesOnAs(const Line& piece) const;
    };
    void add(Line piece);

    JoinedLines* const m_before;
    std::vector<Line> m_lines;
};
