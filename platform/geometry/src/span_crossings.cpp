// A line or a conic is where an equation comes out as 0. Another curve put into it is a polynomial: its roots
// are the crossings, and where it turns back at 0 they touch. So none is missed, and none is guessed.
#include "geometry/src/span_crossings.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace zr
{

namespace
{

// How far a piece lies over a plane, times its weight.
Bernstein heights(const Span& span, const ZrGeVector3d& normal, const ZrGePoint3d& onPlane)
{
    Bernstein values(span.degree());
    for (int i = 0; i <= span.degree(); ++i) {
        const auto& pole = span.poles[static_cast<std::size_t>(i)];
        values[i] = (pole.point() - onPlane).dotProduct(normal) * pole.w;
    }
    return values;
}

// None of the values is farther from 0, each measured by its weight.
bool isFlat(const Bernstein& values, const Span& span, double allowed)
{
    for (int i = 0; i <= span.degree(); ++i)
        if (std::fabs(values[i]) > allowed * span.poles[static_cast<std::size_t>(i)].w)
            return false;
    return true;
}

struct Equation {
    Bernstein value;    // along the other piece, times its weight
    int power = 1;      // of the weight
    bool isMet = false; // all along: one lies on what the other is a part of
};

double sizeOf(const Span& span)
{
    const auto box = span.polesBox();
    return box.minPoint().distanceTo(box.maxPoint());
}

class Meetings
{
public:
    Meetings(const Span& carrier, const Span& other, const ZrGeVector3d* axis, double tolerance)
        : m_carrier(carrier), m_other(other), m_axis(axis), m_tolerance(tolerance)
    {
    }

    // False: there is no such equation.
    bool find()
    {
        const auto equation = m_carrier.degree() == 1 ? equationOfLine() : equationOfConic();
        if (!equation)
            return false;
        if (!equation->isMet)
            addSolutions(*equation);
        addEnds();
        std::ranges::sort(m_places, {}, &Place::onOther);
        join(equation->isMet);
        return true;
    }

    void append(std::vector<SpanCrossing>& found) const
    {
        for (const Place& each : m_places)
            found.push_back({each.onCarrier, each.onOther, each.kind});
    }

private:
    struct Place {
        double onCarrier, onOther, gap;
        SpanCrossing::Kind kind;
    };

    // The plane through the line that stands upright on what both are seen on.
    std::optional<Equation> equationOfLine() const
    {
        const ZrGePoint3d start = m_carrier.poles[0].point();
        const ZrGeVector3d along = m_carrier.poles[1].point() - start;
        constexpr double leastSeen = 1e-9;
        ZrGeVector3d upright;
        if (m_axis) {
            upright = m_axis->crossProduct(along);
            if (!(upright.length() > leastSeen * along.length()))
                return Equation{}; // seen as a point, which is one of its ends
        } else {
            for (const auto& pole : m_other.poles) {
                const ZrGeVector3d to = pole.point() - start,
                                   beside = to - along * (to.dotProduct(along) / along.lengthSqrd());
                if (beside.lengthSqrd() > upright.lengthSqrd())
                    upright = beside;
            }
        }
        if (!(upright.lengthSqrd() > 0))
            return Equation{{}, 1, true};
        // From beside the other piece: of a line that begins far away rounding would leave less.
        const ZrGePoint3d near = m_other.poles[0].point(),
                          foot = start + along * ((near - start).dotProduct(along) / along.lengthSqrd());
        const Bernstein value = heights(m_other, upright / upright.length(), foot);
        return Equation{value, 1, isFlat(value, m_other, m_tolerance)};
    }

    // By the shares of its three poles in a place, which are heights over its sides.
    std::optional<Equation> equationOfConic() const
    {
        const ZrGePoint3d start = m_carrier.poles[0].point();
        const ZrGeVector3d toMiddle = m_carrier.poles[1].point() - start,
                           chord = m_carrier.poles[2].point() - start, normal = toMiddle.crossProduct(chord);
        constexpr double flattest = 1e-3; // beyond, little is left of what an equation would say
        const double size = normal.length();
        if (!(size > flattest * chord.lengthSqrd()) || !(chord.lengthSqrd() > 0))
            return {};
        const ZrGeVector3d axis = m_axis ? *m_axis : normal / size;
        if (!m_axis)
            if (const Bernstein over = heights(m_other, axis, start); !isFlat(over, m_other, m_tolerance))
                return Equation{over, 1, false};
        const double seen = normal.dotProduct(axis);
        if (!(std::fabs(seen) > flattest * chord.lengthSqrd()))
            return {};
        const Bernstein middle = heights(m_other, chord.crossProduct(axis) / seen, start),
                        end = heights(m_other, axis.crossProduct(toMiddle) / seen, start),
                        weight = m_other.coordinate(&Span::Pole::w);
        const double w0 = m_carrier.poles[0].w, w1 = m_carrier.poles[1].w, w2 = m_carrier.poles[2].w;
        const Bernstein value = middle * middle * (w0 * w2) - (weight - middle - end) * end * (4 * w1 * w1);
        return Equation{value, 2, isMetBy(value, std::fabs(seen) / chord.length() / (w0 * w2))};
    }

    // The equation grows by 1 or so from the conic to its middle pole.
    bool isMetBy(const Bernstein& value, double height) const
    {
        const double most = 4 * m_tolerance / height;
        for (int i = 0; i <= value.degree(); ++i)
            if (std::fabs(value[i]) > most)
                return false;
        return true;
    }

    void addSolutions(const Equation& equation)
    {
        for (const double place : equation.value.roots())
            add(place, SpanCrossing::Crosses);
        Bernstein slope = equation.value.derivative();
        if (m_other.isRational()) {
            const Bernstein weight = m_other.coordinate(&Span::Pole::w);
            slope = slope * weight - equation.value * weight.derivative() * equation.power;
        }
        for (const double place : slope.roots())
            add(place, SpanCrossing::Touches);
    }

    void addEnds()
    {
        add(0, SpanCrossing::Crosses);
        add(1, SpanCrossing::Crosses);
        for (const double end : {0.0, 1.0}) {
            const ZrGePoint3d point = m_carrier.at(end);
            const Span alone{{{point.x, point.y, point.z, 1}}};
            if (!mayMeet(alone, m_other, m_axis, m_tolerance))
                continue;
            const auto [place, gap] = nearest(m_other, point);
            if (gap <= m_tolerance)
                m_places.push_back({end, place, gap, SpanCrossing::Crosses});
        }
    }

    void add(double onOther, SpanCrossing::Kind kind)
    {
        const auto [place, gap] = nearest(m_carrier, m_other.at(onOther));
        if (gap <= m_tolerance)
            m_places.push_back({place, onOther, gap, kind});
    }

    std::pair<double, double> nearest(const Span& span, const ZrGePoint3d& point) const
    {
        std::pair<double, double> best(0, HUGE_VAL);
        const auto look = [&](double place) {
            if (const double gap = across(span.at(place) - point, m_axis).length(); gap < best.second)
                best = {place, gap};
        };
        if (span.degree() == 1 && !span.isRational()) {
            const ZrGePoint3d start = span.at(0);
            const ZrGeVector3d along = across(span.at(1) - start, m_axis);
            const double squared = along.lengthSqrd();
            look(squared > 0 ? std::clamp((point - start).dotProduct(along) / squared, 0.0, 1.0) : 0);
        } else {
            for (const double place : nearestPlaces(span, point, m_axis))
                look(place);
        }
        return best;
    }

    bool areOne(const Place& a, const Place& b) const
    {
        return across(m_other.at(a.onOther) - m_other.at(b.onOther), m_axis).length() <= 4 * m_tolerance ||
               nearest(m_carrier, m_other.at((a.onOther + b.onOther) / 2)).second <= m_tolerance;
    }

    // One place for each stretch along which they are within the tolerance.
    void join(bool isMet)
    {
        std::vector<Place> joined;
        for (std::size_t i = 0, end = 0; i < m_places.size(); i = end) {
            for (end = i + 1; end < m_places.size() && areOne(m_places[end - 1], m_places[end]);)
                ++end;
            const auto first = m_places.begin() + static_cast<std::ptrdiff_t>(i),
                       last = m_places.begin() + static_cast<std::ptrdiff_t>(end) - 1;
            if (isMet && across(m_other.at(first->onOther) - m_other.at(last->onOther), m_axis).length() >
                             4 * m_tolerance) {
                for (const auto& each : {first, last})
                    joined.push_back(
                        {each->onCarrier, each->onOther, each->gap, SpanCrossing::BeginsToLieOn});
                continue;
            }
            joined.push_back(*std::min_element(first, last + 1, [](const Place& a, const Place& b) {
                return a.kind != b.kind ? a.kind == SpanCrossing::Touches : a.gap < b.gap;
            }));
        }
        m_places = std::move(joined);
    }

    const Span &m_carrier, &m_other;
    const ZrGeVector3d* const m_axis;
    const double m_tolerance;
    std::vector<Place> m_places;
};

} // namespace

bool mayMeet(const Span& a, const Span& b, const ZrGeVector3d* axis, double tolerance)
{
    if (!axis) {
        auto box = a.polesBox();
        return !box.swell(tolerance).isDisjoint(b.polesBox());
    }
    // Two directions across the axis are enough.
    const auto u = axis->perpVector(), v = axis->crossProduct(u);
    for (const auto& direction : {u, v}) {
        double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};
        const Span* const both[2] = {&a, &b};
        for (int i = 0; i < 2; ++i)
            for (const auto& pole : both[i]->poles) {
                const double place = pole.point().asVector().dotProduct(direction);
                low[i] = std::min(low[i], place);
                high[i] = std::max(high[i], place);
            }
        if (low[0] > high[1] + tolerance || low[1] > high[0] + tolerance)
            return false;
    }
    return true;
}

// What reaches much farther drowns the equation of a small conic in rounding.
static bool halveForSmallOne(const Span& carrier, const Span& other, double tolerance, Span (&halves)[2])
{
    constexpr double mostTimes = 16;
    const double size = sizeOf(other);
    if (carrier.degree() != 2 || size <= std::max(mostTimes * sizeOf(carrier), tolerance))
        return false;
    other.halve(halves[0], halves[1]);
    // Very far out there is nothing between two places, and halves are as large as the whole.
    return std::max(sizeOf(halves[0]), sizeOf(halves[1])) < size;
}

// Tells the places on the carrier first.
static void meet(const Span& carrier, const Span& other, const ZrGeVector3d* axis, double tolerance,
                 std::vector<SpanCrossing>& found)
{
    if (!mayMeet(carrier, other, axis, tolerance))
        return;
    if (Span halves[2]; halveForSmallOne(carrier, other, tolerance, halves)) {
        for (const int i : {0, 1}) {
            std::size_t next = found.size();
            meet(carrier, halves[i], axis, tolerance, found);
            for (; next < found.size(); ++next)
                found[next].second = (found[next].second + i) / 2;
        }
        return;
    }
    if (Meetings meetings(carrier, other, axis, tolerance); carrier.degree() <= 2 && meetings.find())
        meetings.append(found);
    else
        searchCrossings(carrier, other, axis, tolerance, found);
}

void crossSpans(const Span& first, const Span& second, const ZrGeVector3d* axis, double tolerance,
                std::vector<SpanCrossing>& found)
{
    const bool firstCarries = first.degree() != second.degree() ? first.degree() < second.degree()
                                                                : sizeOf(first) >= sizeOf(second);
    const std::size_t before = found.size();
    meet(firstCarries ? first : second, firstCarries ? second : first, axis, tolerance, found);
    for (std::size_t i = before; i < found.size() && !firstCarries; ++i)
        std::swap(found[i].first, found[i].second);
}

} // namespace zr
