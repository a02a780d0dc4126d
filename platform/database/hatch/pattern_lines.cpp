// The lines of a pattern, cut by the loops of the hatch.
#include <algorithm>
#include <cmath>

#include "database/editor_hooks.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/hatching.h"

namespace
{

constexpr double chordTolerance = 1e-4;   // of the size of the area, while crossings are looked for
constexpr double shortestPeriod = 1e-12;  // of dashes
constexpr int usualMostLines = 1'000'000; // without an editor

// Numbers the lines of a family and measures along them.
class Family
{
public:
    explicit Family(const ZrGiHatchPattern::Line& line)
        : m_along(std::cos(line.angle), std::sin(line.angle)), m_offset(line.offsetX, line.offsetY),
          m_base(line.baseX, line.baseY), m_step(m_along.crossProduct(m_offset))
    {
    }

    bool isSound() const { return std::isfinite(1 / m_step) && std::isfinite(m_step); }
    double spacing() const { return std::fabs(m_step); }
    double numberOf(ZrGePoint2d p) const { return m_along.crossProduct(p - m_base) / m_step; }
    double placeOf(ZrGePoint2d p, double number) const
    {
        return m_along.dotProduct(p - m_base - m_offset * number);
    }
    ZrGePoint2d at(std::int64_t number, double place) const
    {
        return m_base + m_offset * static_cast<double>(number) + m_along * place;
    }

private:
    ZrGeVector2d m_along, m_offset;
    ZrGePoint2d m_base;
    double m_step;
};

class Cutter
{
public:
    // Only lines with numbers from the first to the last one.
    Cutter(const Family& family, double tolerance, double first, double last)
        : m_family(family), m_tolerance(tolerance), m_first(first), m_last(last)
    {
    }

    void add(const ZrDbHatchLoop& loop, bool cuts)
    {
        for (std::size_t i = 0; i < loop.count(); ++i) {
            if (!loop.points.empty() && loop.bulge(i) == 0)
                addChord(loop.points[i], loop.points[i + 1 < loop.count() ? i + 1 : 0], cuts);
            else if (const ZrDbHatchLoop::Curve curve = loop.piece(i))
                addCurve(*curve, cuts);
        }
        for (std::size_t i = 0; i < loop.curves.size(); ++i) // small gaps
            addChord(loop.curves[i]->endPoint(),
                     loop.curves[i + 1 < loop.curves.size() ? i + 1 : 0]->startPoint(), cuts);
    }
    std::vector<zr::LineCrossing>& crossings() { return m_crossings; }

private:
    // take(line, share of the way) for each line that the way from one number to the other meets.
    template <class Take> void forEachLineBetween(double from, double to, const Take& take) const
    {
        const double first = std::ceil(std::max(std::min(from, to), m_first)),
                     end = std::ceil(std::min(std::max(from, to), std::floor(m_last) + 1));
        for (double line = first; line < end; ++line)
            take(line, (line - from) / (to - from));
    }

    void addChord(ZrGePoint2d p, ZrGePoint2d q, bool cuts)
    {
        forEachLineBetween(m_family.numberOf(p), m_family.numberOf(q),
                           [&](double line, double share) { addCrossing(line, p + (q - p) * share, cuts); });
    }

    void addCurve(const ZrGeCurve2d& curve, bool cuts)
    {
        const ZrGeInterval range = curve.interval();
        ZrArray<ZrGePoint2d> points;
        ZrArray<double> places;
        curve.getSamplePoints(range.lowerBound(), range.upperBound(), m_tolerance, points, places);
        for (int i = 1; i < points.length(); ++i)
            forEachLineBetween(m_family.numberOf(points[i - 1]), m_family.numberOf(points[i]),
                               [&](double line, double) {
                                   addCrossing(line, meeting(curve, places[i - 1], places[i], line), cuts);
                               });
    }

    // Where the curve itself crosses the line, between two places on different sides of it.
    ZrGePoint2d meeting(const ZrGeCurve2d& curve, double low, double high, double line) const
    {
        const auto beside = [&](double t) { return m_family.numberOf(curve.evalPoint(t)) - line; };
        double atLow = beside(low), atHigh = beside(high);
        for (int i = 0; i < 60 && atLow != atHigh; ++i) {
            // The chord's crossing, or the middle where that hardly moves.
            double t = low - atLow * (high - low) / (atHigh - atLow);
            if (i % 3 == 2 || !(t > low && t < high))
                t = (low + high) / 2;
            const double there = beside(t);
            if (std::fabs(there) < 1e-13 * (1 + std::fabs(line)) || t == low || t == high)
                return curve.evalPoint(t);
            ((there < 0) == (atLow < 0) ? low : high) = t;
            ((there < 0) == (atLow < 0) ? atLow : atHigh) = there;
        }
        return curve.evalPoint((low + high) / 2);
    }

    void addCrossing(double line, ZrGePoint2d point, bool cuts)
    {
        m_crossings.push_back({static_cast<std::int64_t>(line), m_family.placeOf(point, line), cuts});
    }

    const Family& m_family;
    double m_tolerance, m_first, m_last;
    std::vector<zr::LineCrossing> m_crossings;
};

struct Range {
    double low = HUGE_VAL, high = -HUGE_VAL;
};

Range numbersOver(const Family& family, ZrGePoint2d min, ZrGePoint2d max)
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
        const Family family(line);
        if (!family.isSound())
            continue;
        const Range numbers = numbersOver(family, min, max);
        const zr::DashPattern dashes(line.dashes);
        sum += numbers.high - numbers.low;
        if (dashes.period > 0) // the length of all lines together, in periods
            sum += boxArea / family.spacing() / dashes.period *
                   static_cast<double>((line.dashes.size() + 1) / 2);
    }
    return sum;
}

bool ZrDbImpHatch::isTooDense() const
{
    const auto most = zrdbEditorHooks().mostHatchLines;
    return estimateNumHatchLines() > (most ? most() : usualMostLines);
}

void ZrDbImpHatch::forEachLine(const std::function<bool(ZrGePoint2d, ZrGePoint2d)>& take,
                               const ZrGeBoundBlock2d* within) const
{
    ZrGePoint2d min, max;
    if (isSolid || gradient.isUsed || !getGeomExtents2d(min, max))
        return;
    const double tolerance = chordTolerance * max.distanceTo(min);
    if (within)
        within->getMinMaxPoints(min, max);
    const std::vector<Shown> shown = shownLoops();
    bool goesOn = true;
    for (const ZrGiHatchPattern::Line& line : lines) {
        const Family family(line);
        if (!family.isSound())
            continue;
        const Range numbers = numbersOver(family, min, max);
        Cutter cutter(family, tolerance, numbers.low, numbers.high);
        for (const Shown& each : shown)
            cutter.add(*each.loop, each.cuts);
        const zr::DashPattern dashes(line.dashes);
        zr::forEachStretch(cutter.crossings(), [&](std::int64_t number, double from, double to) {
            if (!goesOn)
                return;
            if (!(dashes.period > shortestPeriod)) {
                goesOn = take(family.at(number, from), family.at(number, to));
                return;
            }
            double seenFrom = from, seenTo = to;
            if (within) {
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
                goesOn = goesOn && take(family.at(number, start), family.at(number, end));
            });
        });
        if (!goesOn)
            return;
    }
}

void ZrDbImpHatch::setHatchPattern(const pd_pat& pattern, double orientation)
{
    lines = pattern.lines;
    patternAngle = orientation;
    style = pattern.islandStyle;
}
