// A rectangle of whole numbers that reports which of its sides had to give way. Sides may stand in either
// order: rows go down in pixels of the window, up on the sheet of a viewport.
#pragma once

template <class T> struct ZrPoint;

struct CiRect {
    static constexpr unsigned Left = 1, Top = 2, Right = 4, Bottom = 8; // bits of the answers
    static constexpr unsigned Nothing = 0xFFFFFFFF;                     // of ClipLogical: no part is left

    int left = 0, top = 0, right = 0, bottom = 0;

    void Move(const ZrPoint<int>& to); // its left upper corner
    void FlipVertical(int height);
    bool ContainedBy(const CiRect& bounds) const;
    unsigned Fit(const CiRect& bounds); // moves it inside; too large a one begins where the bounds do
    void Fix(const CiRect& source, unsigned sides);
    unsigned ClipToUpper(const CiRect& clip); // rows go down; 0 also when they don't meet
    unsigned ClipTo(const CiRect& clip);      // rows go up
    unsigned ClipLogical(unsigned most);      // what lies outside 0 to most becomes 0; most 0: any number
    void LogicalToPixel(int height, int viewport);
    void ScaleOffset(double sx, double sy, int dx, int dy);

    bool operator==(const CiRect&) const = default;
};
