// A pattern of dashes, dots and gaps, with texts and shapes between them.
#pragma once

#include "database/ZrDbSymbolTable.h"
#include "geometry/points.h"

class ZrDbLinetypeTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbLinetypeTableRecord)

public:
    static constexpr int mostDashes = 12;

    ZrDbLinetypeTableRecord();

    const ZrString& comments() const;
    Zorv::ErrorStatus setComments(const wchar_t* text);
    int dashCount() const;          // 0: continuous
    double dashAt(int index) const; // above 0 a dash, 0 a dot, below 0 a gap
    double patternLength() const;
    Zorv::ErrorStatus setDashes(const ZrArray<double>& lengths);

    // What is drawn where a dash ends: a text, or a shape out of the file that its style stands for.
    struct Figure {
        enum class Direction : int { AlongLine = 0, InPlane = 1, Readable = 2 };

        ZrString text; // empty: the shape
        int shape = 0;
        ZrDbObjectId style;
        double scale = 1, rotation = 0;
        ZrGePoint2d offset; // along the line, and to its left
        Direction direction = Direction::AlongLine;
        bool operator==(const Figure&) const = default;
    };
    const Figure* figureAt(int index) const; // null without one
    Zorv::ErrorStatus setFigureAt(int index, const Figure& figure);
    Zorv::ErrorStatus removeFigures();

    bool fitsEnds() const; // so that each piece begins and ends with a dash
    Zorv::ErrorStatus setFitsEnds(bool scaled);
};
