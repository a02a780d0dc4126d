/*
 * Reads an ellipse from its kept words and turns it into a chain of points. The number of chords
 * follows from the larger radius on the screen, while the points themselves stay in logical units
 * for the caller to map.
 */
#include "graphics/paint/ellipse.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace zr
{

static double readDouble(const std::uint32_t* words)
{
    return std::bit_cast<double>(static_cast<std::uint64_t>(words[0]) | static_cast<std::uint64_t>(words[1])
                                                                            << 32);
}

KeptEllipse KeptEllipse::read(const std::uint32_t* words)
{
    const auto whole = [&](int i) { return static_cast<double>(static_cast<int>(words[i])); };
    return {whole(0),
            whole(1),
            whole(2),
            whole(3),
            readDouble(words + 4),
            readDouble(words + 6),
            readDouble(words + 8)};
}

std::vector<double> ellipsePoints(const std::uint32_t* words, const ViewportState& viewport)
{
    const auto [centreX, centreY, rx, ry, start, end, rotation] = KeptEllipse::read(words);
    const double radius = std::max({rx * viewport.scaleX(), ry * viewport.scaleY(), 1.0});
    constexpr double tolerance = 0.05; // of a pixel: else some would light up beside the curve
    // A chord over the angle a leaves the curve by r(1 - cos(a / 2)). With radius 100 the step is
    // about 0.0632, so a full turn takes 100 chords. The least radius of 1 avoids dividing by 0.
    const double step = 2 * std::acos(std::max(1 - tolerance / radius, -1.0));
    const int count = std::clamp(static_cast<int>(std::ceil((end - start) / step)), 4, 4096);
    const double s = std::sin(rotation), c = std::cos(rotation);
    std::vector<double> xy;
    xy.reserve(2 * static_cast<std::size_t>(count + 1));
    const double turn = (end - start) / count, turnX = std::cos(turn), turnY = std::sin(turn);
    double unitX = std::cos(start), unitY = std::sin(start); // turned step by step: sines are slow
    for (int i = 0; i <= count; ++i) {
        const double x = rx * unitX, y = ry * unitY;
        xy.push_back(centreX + x * c - y * s);
        xy.push_back(centreY + x * s + y * c);
        // Kept aside, because unitY still needs the old unitX.
        const double nextX = unitX * turnX - unitY * turnY;
        unitY = unitX * turnY + unitY * turnX;
        unitX = nextX;
    }
    return xy;
}

} // namespace zr
