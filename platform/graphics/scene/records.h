// What a list only names: hatched, graded and filled areas, and images. They never change, so copies
// of a list share them.
#pragma once

#include "imaging/SharedPicture.h"

#include <climits>
#include <cstdint>
#include <functional>
#include <memory>
#include <variant>
#include <vector>

namespace zr
{

// x' = xx x + xy y + x0, y' = yx x + yy y + y0
struct Affine {
    double xx = 1, xy = 0, x0 = 0;
    double yx = 0, yy = 1, y0 = 0;

    double atX(double x, double y) const { return xx * x + xy * y + x0; }
    double atY(double x, double y) const { return yx * x + yy * y + y0; }
    double area() const { return xx * yy - xy * yx; }
    Affine after(const Affine& first) const;
    Affine inverse() const; // the area must not be 0
    bool isFinite() const;
};

// Closed loops, one after the other; what an odd number of them surrounds is inside.
struct Loops {
    std::vector<double> xy;
    std::vector<int> counts;
    int cutsFrom = INT_MAX; // loops from that number on are cut out of the others

    Loops mapped(const Affine& map) const;
};

// Parallel lines. Number k runs through place(k, t) for all t; dashes are lengths of t.
struct PatternLines {
    Affine place;
    std::vector<double> dashes; // below 0: left out
};

// In logical coordinates of the viewport that it was made for.
struct AreaRecord {
    Loops loops;
    std::vector<PatternLines> pattern; // none: filled
    int mostLines = 0;
    std::vector<std::uint32_t> colours; // 0x00RRGGBB, none: in the colour of the pen
    int gradient = 0;                   // 1 to 9, see paint/area.cpp
    Affine toGradient;                  // the box round the loops becomes 0 to 1 in both directions
};

struct ImageRecord {
    std::shared_ptr<const SharedPicture> picture;
    Affine toLogical; // of 0 to 1, from the upper left corner to the right and downwards
    Loops contours;   // logical; none: all of it
    bool isSmooth = true;
    double strength = 1; // below it the picture is paler, as objects are that can't be changed now
};

// A curve that stays smooth however close one looks. Its points are kept for each zoom by two.
class CurveRecord
{
public:
    // Points as x, y pairs in logical coordinates that stay within the tolerance.
    using Sampler = std::function<std::vector<double>(double tolerance)>;

    explicit CurveRecord(Sampler sample);
    const std::vector<double>& points(double pixelsPerUnit) const; // from any thread

private:
    struct Kept;
    std::shared_ptr<Kept> m_kept;
};

using Record = std::variant<AreaRecord, ImageRecord, CurveRecord>;

} // namespace zr
