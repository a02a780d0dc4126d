// Who takes what objects draw, in place of the viewports.
#pragma once

#include <vector>

#include "geometry/points.h"

struct glineseg;

// Places in the world. How things look tells the context that draws them.
class Output
{
public:
    virtual ~Output() = default;
    virtual void line(const glineseg& piece) = 0; // grows by the thickness in force
    virtual void face(const std::vector<ZrGePoint3d>& corners) = 0;
    virtual bool fillsLetters() const { return false; } // of outline fonts: faces in place of their lines
};

// While it lives, all goes there: curves, texts and pictures as their lines and faces.
class OutputScope
{
public:
    explicit OutputScope(Output& output);
    ~OutputScope();
    OutputScope(const OutputScope&) = delete;
    OutputScope& operator=(const OutputScope&) = delete;

private:
    Output* const m_before;
};

// While it lives, the viewports get curves and texts as lines, too: faces may hide parts of them.
class AsLinesScope
{
public:
    AsLinesScope();
    ~AsLinesScope();
    AsLinesScope(const AsLinesScope&) = delete;
    AsLinesScope& operator=(const AsLinesScope&) = delete;

private:
    const bool m_before;
};

bool goesToViewports(); // what is drawn now
bool isTakenWhole();    // by them: also curves, texts and pictures
bool areLettersFaces(); // those of outline fonts
