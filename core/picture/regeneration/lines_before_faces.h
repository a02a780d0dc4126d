// Lines where a viewport shows faces: what lies behind them is left out, or looks different.
#pragma once

#include "geometry/edge_records.h"

class ZrViewport;
struct ShownFaces;

// A line in display coordinates, where the faces let it be seen.
// `aside`: how far from it one has to look for what hides it.
void drawBefore(const ShownFaces& faces, const glineseg& seen, ZrViewport& viewport,
                const ZrGeVector3d& aside = {});
void drawOutlines(const ShownFaces& faces,
                  ZrViewport& viewport); // of round ones, to the segment that is open

// While texts are drawn, unless HIDETEXT is on: faces don't hide them, and they hide nothing.
class TextShownWhole
{
public:
    TextShownWhole();
    ~TextShownWhole();
    TextShownWhole(const TextShownWhole&) = delete;
    TextShownWhole& operator=(const TextShownWhole&) = delete;

    static bool isInForce();

private:
    const bool m_before;
};

// While letters of a linetype are drawn: they are hidden with their line.
class LettersOfLine
{
public:
    LettersOfLine();
    ~LettersOfLine();
    LettersOfLine(const LettersOfLine&) = delete;
    LettersOfLine& operator=(const LettersOfLine&) = delete;

private:
    const bool m_before;
};
