/*
 * Works out where the handles of a loft stand and turns a pull on them back into wishes. For a
 * draft, each end section gets a small frame at the middle of its first curve, one direction
 * towards the next section and one away from its own middle; angle and magnitude are polar
 * coordinates in it. Placing and pulling use the same frame and the same scale, so they must
 * change together. Tips have a bulge instead, measured along a reach that points aside.
 */
#include "modeler/shape/loft_handles.h"

#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"

namespace zr
{
namespace
{

constexpr double share = 1. / 3; // of the skin's first direction that a handle shows: there it still follows

// The mean of points at 1/4, 2/4, 3/4 and 4/4 of each curve. The start is left out, as on a closed
// section it would count a joint twice. The section must not be empty.
ZrGePoint3d middleOfSection(const Curves& section)
{
    constexpr int places = 4; // of each curve: a single one may be a circle
    ZrGeVector3d sum;
    for (const ZrGeCurve3d* curve : section)
        for (int i = 1; i <= places; ++i)
            sum += curve->evalPoint(curve->interval().lowerBound() + curve->interval().length() * i / places)
                       .asVector();
    return ZrGePoint3d() + sum / static_cast<double>(places * section.size());
}

// At the middle of a side.
struct LoftEnd {
    ZrGePoint3d at;
    ZrGeVector3d inwards, spreads; // to the next section, and away from the middle of this one; 1 long
    bool isStraight;               // then it may spread to either side

    LoftEnd(const Curves& section, const Curves& next) : at(middleOf(*section.front()))
    {
        const ZrGeInterval range = section.front()->interval();
        const ZrGeVector3d along =
            section.front()->derivative(range.lowerBound() + range.length() / 2, 1).normal();
        const ZrGeVector3d way = middleOfSection(next) - middleOfSection(section);
        ZrGeVector3d out = at - middleOfSection(section);
        // Only what stands square to the side is kept. Nothing remains for a straight line through
        // its own middle, which has no outer side.
        out -= along * out.dotProduct(along);
        isStraight = out.length() < 1e-6 * range.length();
        inwards = (isStraight ? way - along * way.dotProduct(along) : along.crossProduct(out)).normal();
        // The sign of the cross product depends on which way the curve runs, so the way to the
        // next section decides.
        if (inwards.dotProduct(way) < 0)
            inwards = -inwards;
        spreads = isStraight ? along.crossProduct(inwards) : out.normal();
    }
};

// Of the first and the last section.
std::vector<LoftEnd> endsOf(const std::vector<Curves>& sections)
{
    const std::size_t count = sections.size();
    if (count < 2 || std::ranges::any_of(sections, &Curves::empty))
        return {};
    // The last section looks back at the one before it, so at both ends inwards means into the
    // loft.
    std::vector<LoftEnd> ends{{sections[0], sections[1]}, {sections[count - 1], sections[count - 2]}};
    // Straight sections have no outside to go by; both ends are made to spread to the same side.
    if (ends[1].isStraight && ends[1].spreads.dotProduct(ends[0].spreads) < 0)
        ends[1].spreads = -ends[1].spreads;
    return ends;
}

} // namespace

ZrGePoint3d middleOf(const ZrGeCurve3d& curve)
{
    const ZrGeInterval range = curve.interval();
    return curve.evalPoint(range.lowerBound() + range.length() / 2);
}

double lengthOf(const std::vector<Curves>& sections)
{
    double length = 0;
    for (std::size_t i = 1; i < sections.size(); ++i)
        length += middleOfSection(sections[i - 1]).distanceTo(middleOfSection(sections[i]));
    return length;
}

// An angle of 0 points away from the middle, 90 degrees straight to the next section. With 30
// between the sections and a magnitude of 2, a handle stands 30 / 3 * 2 = 20 off the border.
std::vector<SizeHandle> draftHandles(const LoftWishes& wishes, const std::vector<Curves>& sections)
{
    std::vector<SizeHandle> handles;
    if (wishes.isRuled || wishes.normals != LoftWishes::Draft)
        return handles;
    const double length = lengthOf(sections) * share;
    for (const LoftEnd& end : endsOf(sections)) {
        const bool isStart = handles.empty();
        const double angle = isStart ? wishes.startAngle : wishes.endAngle;
        const double magnitude = isStart ? wishes.startMagnitude : wishes.endMagnitude;
        const ZrGeVector3d direction = end.inwards * std::sin(angle) + end.spreads * std::cos(angle);
        handles.push_back({end.at + direction * (length * magnitude), end.at});
    }
    return handles;
}

// Only the part of the way along the reach counts. With a reach of 10, a pull of 5 takes a bulge
// of 1 to 1.5, and one of -20 stops at 0.01. The reach must not be zero.
double bulgeMoved(double bulge, const ZrGeVector3d& reach, const ZrGeVector3d& way)
{
    constexpr double least = 0.01;
    return std::max(bulge + way.dotProduct(reach) / reach.lengthSqrd(), least);
}

std::vector<TipWay> tipWays(const LoftWishes& wishes, const std::vector<Curves>& sections)
{
    std::vector<TipWay> ways;
    if (wishes.isRuled || wishes.normals == LoftWishes::Draft || sections.empty() ||
        std::ranges::any_of(sections, &Curves::empty))
        return ways;
    for (const bool isStart : {true, false})
        if (const auto& tip = isStart ? wishes.startTip : wishes.endTip) {
            const Curves& next = isStart ? sections.front() : sections.back();
            const ZrGePoint3d middle = middleOfSection(next);
            // The reach is twice the distance of the side from the line through tip and middle. A
            // tip at (0,0,10) over a section around the origin with its side at (5,0,0) gives
            // (10,0,0).
            const ZrGeVector3d along = (middle - *tip).normal(), aside = middleOf(*next.front()) - middle;
            ways.push_back({isStart, {*tip, (aside - along * aside.dotProduct(along)) * 2}});
        }
    return ways;
}

LoftWishes withDraftMoved(const LoftWishes& wishes, const std::vector<Curves>& sections, int handle,
                          const ZrGeVector3d& way)
{
    // No handles, or a number out of range, leaves the wishes as they are. Where there are
    // handles, endsOf() has as many ends.
    const std::vector<SizeHandle> handles = draftHandles(wishes, sections);
    if (handle < 0 || handle >= static_cast<int>(handles.size()))
        return wishes;
    const LoftEnd end = endsOf(sections)[static_cast<std::size_t>(handle)];
    const ZrGeVector3d direction = handles[static_cast<std::size_t>(handle)].at + way - end.at;
    // Undoes draftHandles(); a pull along the side itself drops out. With 30 between the sections,
    // a handle 20 straight inwards gives 90 degrees and 20 / 10 = 2.
    const double inwards = direction.dotProduct(end.inwards), spreads = direction.dotProduct(end.spreads);
    LoftWishes changed = wishes;
    (handle == 0 ? changed.startAngle : changed.endAngle) = std::atan2(inwards, spreads);
    (handle == 0 ? changed.startMagnitude : changed.endMagnitude) =
        std::hypot(inwards, spreads) / (lengthOf(sections) * share);
    return changed;
}

} // namespace zr
