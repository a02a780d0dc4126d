// Where the primitives of a printed page go: the writers of page formats implement it.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "graphics/words.h"

class ZrFontHandle;
namespace zr
{
class StrokeFont;
}

// Coordinates are steps of the plot device, with fractions; x to the right, y upwards from the lower left
// corner.
class VrelPageSink
{
public:
    struct Pen {
        std::uint32_t colour = 0; // 0x00RRGGBB
        int alpha = 255;
        bool merges = false; // where it crosses something, the darker colour is seen
        double width = 1;
        LineEnd ends = LineEnd::Round;
        LineJoin joins = LineJoin::Round;
        const int* dashes = nullptr; // drawn and left out in turn, 0 at the end
        double dashUnit = 1;

        bool operator==(const Pen&) const = default;
    };
    enum class Rule { EvenOdd, NonZero }; // what is inside of loops that lie over each other
    struct Loops {                        // closed, as x, y pairs one loop after the other
        const std::vector<double>& xy;
        const std::vector<int>& counts;
    };
    struct Image {
        int width, height;
        const std::uint32_t* pixels; // 0xAARRGGBB multiplied by alpha, the topmost row first
        // The corner where the first pixel lies, and the ways along the first row and down the first column.
        double corner[2], along[2], down[2];
    };

    struct Text {
        const std::wstring& letters;
        const ZrFontHandle* font;
        double start[2], along[2], up[2]; // of the baseline: its start, all of its length, and an em upwards
        double tracking = 1;              // of the way from letter to letter
    };

    // Letters that a pen draws, in its colour and width.
    struct PenText {
        const zr::StrokeFont& font;
        std::span<const std::uint32_t> letters;
        double start[2], along[2], up[2]; // and what a unit of the font has become, both ways
        double tracking = 1;
    };

    // The circle around the origin with the radius 1 is moved there; angles from its x axis,
    // counter-clockwise.
    struct Arc {
        double centre[2], x[2], y[2]; // the ways that (1, 0) and (0, 1) have become
        double from, to;
    };

    virtual ~VrelPageSink() = default;
    virtual void pen(const Pen& pen) = 0;                              // of all that follows
    virtual void line(double x1, double y1, double x2, double y2) = 0; // equal ends: a dot
    virtual void polyline(const std::vector<double>& xy) = 0;
    virtual void polygon(const Loops& loops, Rule rule) = 0; // filled
    virtual void image(const Image& image) = 0;
    virtual void beginClip(const Loops& loops) = 0; // even-odd; clips lie in each other
    virtual void endClip() = 0;
    // What follows belongs to the object that its drawer gave this key, and lies on that layer.
    virtual void object(std::int64_t) {}
    virtual void layer(int) {}
    // For whoever searches the page, where its format can hold that.
    virtual void unseenText(const Text&) {}

    // What a format has words of its own for. False: it gets lines and areas.
    virtual bool text(const Text&) { return false; }
    virtual bool penText(const PenText&) { return false; }
    virtual bool arc(const Arc&) { return false; }
};
