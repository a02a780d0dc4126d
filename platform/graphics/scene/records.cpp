/*
 * Does the arithmetic for placing records and keeps the sampled points of curves. Maps are
 * combined, inverted and applied to loops; a curve is sampled once for each power of two of the
 * scale, and copies of its record share the result.
 */
#include "graphics/scene/records.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>

namespace zr
{

// The result applies first and then this one: doubling after a shift by 3 takes 1 to 8.
Affine Affine::after(const Affine& first) const
{
    return {xx * first.xx + xy * first.yx, xx * first.xy + xy * first.yy, atX(first.x0, first.y0),
            yx * first.xx + yy * first.yx, yx * first.xy + yy * first.yy, atY(first.x0, first.y0)};
}

Affine Affine::inverse() const
{
    const double d = area();
    Affine map{yy / d, -xy / d, 0, -yx / d, xx / d, 0};
    map.x0 = -(map.xx * x0 + map.xy * y0);
    map.y0 = -(map.yx * x0 + map.yy * y0);
    return map;
}

bool Affine::isFinite() const
{
    // One infinity or NaN spoils the whole sum, so a single test is enough.
    return std::isfinite(xx + xy + x0 + yx + yy + y0);
}

Loops Loops::mapped(const Affine& map) const
{
    Loops result{{}, counts, cutsFrom};
    result.xy.reserve(xy.size());
    for (std::size_t i = 0; i + 1 < xy.size(); i += 2) {
        result.xy.push_back(map.atX(xy[i], xy[i + 1]));
        result.xy.push_back(map.atY(xy[i], xy[i + 1]));
    }
    return result;
}

struct CurveRecord::Kept {
    Sampler sample;
    std::map<int, std::vector<double>> levels; // by powers of two of the scale
};

CurveRecord::CurveRecord(Sampler sample) : m_kept(std::make_shared<Kept>(Kept{std::move(sample), {}})) {}

const std::vector<double>& CurveRecord::points(double pixelsPerUnit) const
{
    static std::mutex mutex;           // one for all: several records may share a curve
    constexpr double tolerance = 0.05; // pixels, at the far end of a level
    constexpr int coarsest = -40, finest = 20;
    // Rounded up, so the tolerance holds up to the level's largest scale: 3 pixels per unit give
    // level 2, sampled to 0.05 / 4 = 0.0125 units.
    const int level =
        std::clamp(static_cast<int>(std::ceil(std::log2(std::max(pixelsPerUnit, 1e-12)))), coarsest, finest);
    const std::lock_guard lock(mutex);
    // References into a std::map survive later insertions, so the result stays valid after the
    // lock is released.
    auto& points = m_kept->levels[level];
    if (points.empty())
        points = m_kept->sample(std::ldexp(tolerance, -level));
    return points;
}

} // namespace zr
