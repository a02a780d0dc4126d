// Points and rectangles in pixels, and what the screen is asked for.
#pragma once

#include "winemu/types.h"

struct CPoint : tagPOINT {
    CPoint() = default;
    CPoint(int newX, int newY) : tagPOINT{newX, newY} {}
    CPoint(const tagPOINT& point) : tagPOINT(point) {}
    CPoint operator+(const tagPOINT& other) const { return {x + other.x, y + other.y}; }
    CPoint operator-(const tagPOINT& other) const { return {x - other.x, y - other.y}; }
};

struct CSize : tagSIZE {
    CSize() = default;
    CSize(int newCx, int newCy) : tagSIZE{newCx, newCy} {}
    CSize(const tagSIZE& size) : tagSIZE(size) {}
};

// The right and bottom edges lie just outside: with left 10 and right 15 the width is 5 and the
// last pixel inside is 14.
struct CRect : tagRECT {
    CRect() = default;
    CRect(int newLeft, int newTop, int newRight, int newBottom)
        : tagRECT{newLeft, newTop, newRight, newBottom}
    {
    }
    CRect(const tagRECT& rectangle) : tagRECT(rectangle) {}

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    CSize Size() const { return {Width(), Height()}; }
    CPoint TopLeft() const { return {left, top}; }
    CPoint BottomRight() const { return {right, bottom}; }
    // Halves are cut towards zero: edges 1 and 4 give 2, edges -4 and -1 give -2.
    CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }
    // Edges in the wrong order give a negative width or height and count as empty too.
    bool IsRectEmpty() const { return Width() <= 0 || Height() <= 0; }
    bool PtInRect(const tagPOINT& point) const
    {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }
    // The whole new rectangle is built before it is assigned, so that every edge is worked out
    // from the old ones.
    void OffsetRect(int x, int y) { *this = {left + x, top + y, right + x, bottom + y}; }
    // Each side moves, so the width changes by twice x. Negative values shrink, and may swap the
    // edges: width 4 with x = -3 becomes -2.
    void InflateRect(int x, int y) { *this = {left - x, top - y, right + x, bottom + y}; }
};

int MulDiv(int number, int numerator, int denominator); // rounded; -1 when it doesn't fit
