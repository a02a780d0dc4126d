// What travels to the device as one piece.
#pragma once

#include <cstdint>
#include <functional>

class ZrFontHandle;

// A line of text. Letters and widths stay the caller's.
struct TextInfo {
    static constexpr int Backward = 2, UpsideDown = 4;
    static constexpr int AsOutlines = 0x2000; // its frame is more than turned and scaled
    static constexpr int NotFilled = 0x4000;
    static constexpr int OnlyFound = 0x8000; // unseen: readers of the page find its words there

    double origin[2] = {0, 0}; // of the baseline, logical units
    const wchar_t* text = nullptr;
    int length = 0;
    ZrFontHandle* font = nullptr;
    double height = 0; // size of the em, logical units
    float rotation = 0, obliquing = 0, widthFactor = 1, tracking = 1;
    const float* widths = nullptr; // of each letter, in ems; null: as the font has them
    // Low start, low end, high end, high start, from descender to ascender. They tell all about the frame;
    // only where they are the same point, the values above count.
    double corners[4][2] = {};
    int flags = 0;
    double axisScales[3] = {1, 1, 1};
    signed char mode = 1;
};

// An image whose owner keeps its pixels.
struct ZorvRaster {
    int box[4] = {}; // left, low, right, top; logical units
    int width = 0, rows = 0;
    bool hasColourOfPen = false; // of two colours: pixels that are 0 let all below them through
    // Fills a row of blue, green, red, alpha, the topmost one first. False: it was cancelled.
    std::function<bool(int row, std::uint32_t* pixels)> readRow;
};

struct FontInfo { // parts of the em
    double ascent = 0, descent = 0, capitalHeight = 0, lineGap = 0;
    bool isVertical = false;
};
