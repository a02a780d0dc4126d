// The lines of a pattern, cut by the loops of the hatch.
#include <algorithm>
#include <cmath>

#include "database/editor_hooks.h"
#include "database/hatch/drawn_loops.h"
#include "database/hatch/line_cutter.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"

namespace
{

constexpr double shortestPeriod = 1e-12;  // of dashes
constexpr int usualMostLines = 1'000'000; // without an editor

struct Range {
    double low = HUGE_VAL, high = -HUGE_VAL;
};

// Looks only at the corners, which is enough as long as numberOf is linear over the plane.
Range numbersOver(const zr::LineFamily& family, ZrGePoint2d min, ZrGePoint2d max)
{
    Range range;
    for (const double x : {min.x, max.x})
        for (const double y : {min.y, max.y}) {
            range.low = std::min(range.low, family.numberOf({x, y}));
            range.high = std::max(range.high, family.numberOf({x, y}));
        }
    return range;
}

} // namespace

double ZrDbImpHatch::estimateNumHatchLines() const
{
    ZrGePoint2d min, max;
    if (isSolid || gradient.isUsed || !getGeomExtents2d(min, max))
        return 0;
    const double boxArea = (max.x - min.x) * (max.y - min.y);
    double sum = 0;
    for (const ZrGiHatchPattern::Line& line : lines) {
        const zr::LineFamily family(line);
        if (!family.isSound())
            continue;
        const Range numbers = numbersOver(family, min, max);
        const zr::DashPattern dashes(line.dashes);
        sum += numbers.high - numbers.low;
        // A box of 100 by 50 with spacing 5 has lines of 1000 together, which is 500 periods of 2.
        // Two dashes count as one stroke in each period, three as two.
        if (dashes.period > 0) // the length of all lines together, in periods
            sum += boxArea / family.spacing() / dashes.period *
                   static_cast<double>((line.dashes.size() + 1) / 2);
    }
    return sum;
}

bool ZrDbImpHatch::isTooDense() const
{
    const auto most = zrdbEditorHooks().mostHatchLines;
    // Exactly the limit still passes. Without a hook the limit is a million.
    return estimateNumHatchLines() > (most ? most() : usualMostLines);
}

void ZrDbImpHatch::forEachLine(const std::function<bool(ZrGePoint2d, ZrGePoint2d)>& take,
                               const ZrGeBoundBlock2d* within) const
{
    ZrGePoint2d min, max;
    if (isSolid || gradient.isUsed || !getGeomExtents2d(min, max))
        return;
    // Taken from the whole hatch before the window replaces its box, so the tolerance is the same
    // whatever part is shown.
    const double tolerance = zr::LineCutter::chordTolerance * max.distanceTo(min);
    if (within)
        within->getMinMaxPoints(min, max);
    const zr::DrawnLoops drawn(*this);
    bool goesOn = true;
    for (const ZrGiHatchPattern::Line& line : lines) {
        const zr::LineFamily family(line);
        if (!family.isSound())
            continue;
        const Range numbers = numbersOver(family, min, max);
        zr::LineCutter cutter(family, tolerance, numbers.low, numbers.high);
        for (const Shown& each : drawn.all())
            cutter.add(*each.loop, each.cuts);
        const zr::DashPattern dashes(line.dashes);
        zr::forEachStretch(cutter.crossings(), [&](std::int64_t number, double from, double to) {
            // The walk over the stretches can't be stopped from here, so after a refusal the
            // remaining calls do nothing.
            if (!goesOn)
                return;
            // The negation also catches a period that isn't a number. Such a stretch goes out
            // whole, even where it reaches beyond the window.
            if (!(dashes.period > shortestPeriod)) {
                goesOn = take(family.at(number, from), family.at(number, to));
                return;
            }
            double seenFrom = from, seenTo = to;
            if (within) {
                // The window's corners, measured along this line, bound the part that can be seen.
                // Of a stretch from 0 to 100 with corners between 20 and 45, the seen part is 20
                // to 45.
                const Range places = [&] {
                    Range all;
                    for (const double x : {min.x, max.x})
                        for (const double y : {min.y, max.y}) {
                            const double place = family.placeOf({x, y}, static_cast<double>(number));
                            all.low = std::min(all.low, place);
                            all.high = std::max(all.high, place);
                        }
                    return all;
                }();
                seenFrom = std::max(from, places.low);
                seenTo = std::min(to, places.high);
            }
            dashes.cut(from, to, seenFrom, seenTo, [&](double start, double end) {
                // Once refused, take isn't called again for the other dashes of this stretch.
                goesOn = goesOn && take(family.at(number, start), family.at(number, end));
            });
        });
        if (!goesOn)
            return;
    }
}

void ZrDbImpHatch::setHatchPattern(const pd_pat& pattern, double orientation)
{
    // The lines are taken as they lie: the orientation is only noted and doesn't turn them, so
    // that is up to the caller.
    lines = pattern.lines;
    patternAngle = orientation;
    style = pattern.islandStyle;
}
