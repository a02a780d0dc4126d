// Parallel lines with whole numbers, and where the edges of a hatch cross them.
#pragma once

#include <algorithm>
#include <cmath>

#include "database/ZrDbImpHatch.h"
#include "geometry/hatching.h"

namespace zr
{

// Numbers the lines of a family and measures along them.
class LineFamily
{
public:
    explicit LineFamily(const ZrGiHatchPattern::Line& line)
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

class LineCutter
{
public:
    static constexpr double chordTolerance = 1e-4; // of the size of the area, while crossings are looked for

    // Only lines with numbers from the first to the last one.
    LineCutter(const LineFamily& family, double tolerance, double first, double last)
        : m_family(family), m_tolerance(tolerance), m_first(numberAt(first)), m_last(numberAt(last))
    {
    }

    void add(const ZrDbHatchLoop& loop, bool cuts)
    {
        for (std::size_t i = 0; i < loop.count(); ++i)
            addPiece(loop, i, cuts);
        for (std::size_t i = 0; i < loop.curves.size(); ++i) // small gaps
            addChord(loop.curves[i]->endPoint(),
                     loop.curves[i + 1 < loop.curves.size() ? i + 1 : 0]->startPoint(), cuts);
    }

    void addPiece(const ZrDbHatchLoop& loop, std::size_t i, bool cuts)
    {
        if (!loop.points.empty() && loop.bulge(i) == 0)
            addChord(loop.points[i], loop.points[i + 1 < loop.count() ? i + 1 : 0], cuts);
        else if (const ZrDbHatchLoop::Curve curve = loop.piece(i))
            addCurve(*curve, cuts);
    }

    void addChord(ZrGePoint2d p, ZrGePoint2d q, bool cuts)
    {
        forEachLineBetween(m_family.numberOf(p), m_family.numberOf(q),
                           [&](double line, double share) { addCrossing(line, p + (q - p) * share, cuts); });
    }

    std::vector<LineCrossing>& crossings() { return m_crossings; }

private:
    // take(line, share of the way) for each line that the way from one number to the other meets.
    template <class Take> void forEachLineBetween(double from, double to, const Take& take) const
    {
        from = numberAt(from);
        to = numberAt(to);
        const double first = std::ceil(std::max(std::min(from, to), m_first)),
                     end = std::ceil(std::min(std::max(from, to), std::floor(m_last) + 1));
        for (double line = first; canCount(first, end) && line < end; ++line)
            take(line, (line - from) / (to - from));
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
        if (atLow == 0 || (atLow < 0) == (atHigh < 0)) // it stands on the line, or nearly so
            return curve.evalPoint(std::fabs(atLow) <= std::fabs(atHigh) ? low : high);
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

    const LineFamily& m_family;
    double m_tolerance, m_first, m_last;
    std::vector<LineCrossing> m_crossings;
};

} // namespace zr
