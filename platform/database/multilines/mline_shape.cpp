/*
 * Works out where the lines of a multiline run beside its path, where they turn, and which
 * stretches of them are seen. at() turns places into points and along() turns points back into
 * places; corner(), span(), visible() and pieces() build on these, each on the one before. The
 * methods that change the path must carry the cuts over to its new segments. They use the old
 * geometry for this, since a place means nothing without the segment it is counted on. addCut()
 * keeps the cuts in order and apart, which the others rely on.
 */
#include "database/multilines/mline_shape.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace zr
{

// A closed path has one more, from the last vertex back to the first: 4 vertices make 4 segments
// if closed, 3 if open. Fewer than 2 make none, so loops over the segments do nothing.
int MlineGeometry::segments() const
{
    const int count = static_cast<int>(path.size());
    return count < 2 ? 0 : isClosed ? count : count - 1;
}

ZrGeVector2d MlineGeometry::direction(int segment) const
{
    const auto way = [&](int s) { return path[vertexAfter(s)] - path[s]; };
    // A segment without length borrows the direction of the nearest earlier one that has some,
    // then of the nearest later one. The x axis is left for a path whose vertices all coincide.
    for (int before = segment; before >= 0; --before)
        if (const ZrGeVector2d found = way(before); !found.isZeroLength())
            return found.normal();
    for (int after = segment + 1; after < segments(); ++after)
        if (const ZrGeVector2d found = way(after); !found.isZeroLength())
            return found.normal();
    return ZrGeVector2d::kXAxis;
}

ZrGePoint2d MlineGeometry::at(int segment, double along, double offset) const
{
    const ZrGeVector2d way = direction(segment);
    return path[segment] + way * along + way.perpVector() * offset;
}

double MlineGeometry::along(int segment, ZrGePoint2d point) const
{
    return (point - path[segment]).dotProduct(direction(segment));
}

ZrGePoint2d MlineGeometry::corner(int vertex, double offset) const
{
    constexpr double turnsBack = 1e-6;
    const int last = segments() - 1;
    // At the ends of an open path both neighbours are the same segment, so the line ends square to
    // it.
    const int before = vertex > 0 ? vertex - 1 : isClosed ? last : 0;
    const int after = std::min(vertex, last);
    const ZrGeVector2d left = direction(before).perpVector(), leftAfter = direction(after).perpVector();
    // 1 plus the cosine of the turn. Going east, then north, with offset 2: the lefts add up to
    // (-1, 1), share is 1, and the corner lies at (-2, 2) from the vertex, 2 away from both
    // segments. Where the path turns straight back, share nears 0 and the corner would run off
    // without limit.
    const double share = 1 + left.dotProduct(leftAfter);
    return share < turnsBack ? path[vertex] + leftAfter * offset
                             : path[vertex] + (left + leftAfter) * (offset / share);
}

ZrGePoint2d MlineGeometry::endOf(int line, bool atStart) const
{
    const int segment = atStart ? 0 : segments() - 1;
    // An end that is askew is held as a cut running past the end of the path; the line stops at
    // its inner end.
    for (const MlineCut& cut : cuts)
        if (cut.segment == segment && cut.line == line &&
            (atStart ? cut.from <= -MlineCut::farAway : cut.to >= MlineCut::farAway))
            return at(segment, atStart ? cut.to : cut.from, offsets[line]);
    return corner(atStart ? 0 : static_cast<int>(path.size()) - 1, offsets[line]);
}

// After 10 east and a turn to the north, the line at offset 2 ends at 8 and that at -2 at 12. On a
// short segment from can exceed to.
MlineGeometry::Span MlineGeometry::span(int segment, double offset) const
{
    return {along(segment, corner(segment, offset)), along(segment, corner(vertexAfter(segment), offset))};
}

MlineGeometry::Place MlineGeometry::nearest(ZrGePoint2d point) const
{
    Place found;
    double least = std::numeric_limits<double>::max();
    for (int segment = 0; segment < segments(); ++segment)
        for (int line = 0; line < static_cast<int>(offsets.size()); ++line) {
            const Span whole = span(segment, offsets[line]);
            // Not std::clamp, which needs from <= to; a reversed span gives its from here.
            const double place = std::max(whole.from, std::min(along(segment, point), whole.to));
            const double distance = at(segment, place, offsets[line]).distanceSqrdTo(point);
            if (distance < least) {
                least = distance;
                found = {segment, line, place};
            }
        }
    return found;
}

std::vector<MlineGeometry::Span> MlineGeometry::visible(int segment, int line) const
{
    const Span whole = span(segment, offsets[line]);
    std::vector<MlineCut> gaps;
    std::ranges::copy_if(cuts, std::back_inserter(gaps), [&](const MlineCut& cut) {
        return cut.segment == segment && cut.line == line && cut.to > whole.from && cut.from < whole.to;
    });
    // The walk below needs them by their start, even if cuts was filled without addCut().
    std::ranges::sort(gaps, {}, &MlineCut::from);
    std::vector<Span> left;
    double from = whole.from;
    const auto add = [&](double to) {
        if (to - from > ZrGeContext::gTol.equalPoint())
            left.push_back({from, to});
    };
    for (const MlineCut& gap : gaps) {
        // A span from 0 to 8 with a gap from 3 to 5 leaves 0 to 3 and 5 to 8. The max below keeps
        // an overlapping gap from bringing back what an earlier one hides.
        add(gap.from);
        from = std::max(from, gap.to);
    }
    add(whole.to);
    return left;
}

std::vector<MlineGeometry::Piece> MlineGeometry::pieces() const
{
    std::vector<Piece> all;
    for (int segment = 0; segment < segments(); ++segment)
        for (int line = 0; line < static_cast<int>(offsets.size()); ++line)
            for (const Span& part : visible(segment, line))
                all.push_back({segment, line, at(segment, part.from, offsets[line]),
                               at(segment, part.to, offsets[line])});
    return all;
}

void MlineGeometry::addCut(const MlineCut& cut)
{
    MlineCut whole = cut;
    // whole grows by each cut it touches, even end to end: 2 to 6 added to 1 to 3 and 5 to 7 gives
    // 1 to 7. One pass is enough, as the cuts of a line come in order.
    std::erase_if(cuts, [&](const MlineCut& each) {
        const bool touches = each.segment == cut.segment && each.line == cut.line && each.from <= whole.to &&
                             each.to >= whole.from;
        if (touches) {
            whole.from = std::min(whole.from, each.from);
            whole.to = std::max(whole.to, each.to);
        }
        return touches;
    });
    const auto order = [](const MlineCut& each) { return std::tuple(each.segment, each.line, each.from); };
    // An empty or reversed cut that touched none ends here; insertVertex() counts on that.
    if (whole.from < whole.to)
        cuts.insert(std::ranges::upper_bound(cuts, order(whole), {}, order), whole);
}

void MlineGeometry::removeCut(const MlineCut& healed)
{
    std::vector<MlineCut> left;
    for (const MlineCut& cut : cuts) {
        if (cut.segment != healed.segment || cut.line != healed.line || cut.to <= healed.from ||
            cut.from >= healed.to) {
            left.push_back(cut);
            continue;
        }
        // A cut that goes beyond the healed stretch at both sides leaves two: 2 to 8, healed from
        // 4 to 5, becomes 2 to 4 and 5 to 8.
        if (cut.from < healed.from)
            left.push_back({cut.segment, cut.line, cut.from, healed.from});
        if (cut.to > healed.to)
            left.push_back({cut.segment, cut.line, healed.to, cut.to});
    }
    cuts = std::move(left);
}

void MlineGeometry::insertVertex(const Place& place)
{
    path.insert(path.begin() + place.segment + 1, at(place.segment, place.along, 0));
    for (MlineCut cut : std::exchange(cuts, {})) {
        if (cut.segment == place.segment && cut.to > place.along) {
            // With the vertex at 5, a cut from 3 to 9 becomes 0 to 4 on the next segment and 3 to
            // 5 on this one. Far ends stay far, as 1e100 less an ordinary length is still 1e100 in
            // a double.
            addCut({cut.segment + 1, cut.line, std::max(cut.from - place.along, 0.0), cut.to - place.along});
            cut.to = place.along;
        } else if (cut.segment > place.segment) {
            ++cut.segment;
        }
        addCut(cut);
    }
}

// The segments at both sides become one; their cuts stay where they were, as far as the new one passes there.
void MlineGeometry::removeVertex(int vertex)
{
    const MlineGeometry old = *this;
    // The path needs a segment, since count divides here. Before vertex 0 of a closed path comes
    // the last segment.
    const int count = old.segments(), before = (vertex + count - 1) % count;
    const bool isFirst = !isClosed && vertex == 0, isLast = !isClosed && vertex == count;
    path.erase(path.begin() + vertex);
    cuts.clear();
    const int joined = vertex > 0 ? vertex - 1 : segments() - 1;
    for (MlineCut cut : old.cuts) {
        const int segment = cut.segment;
        if ((isFirst && segment == 0) || (isLast && segment == count - 1) ||
            cut.line >= static_cast<int>(old.offsets.size()))
            continue;
        const bool isBeside = !isFirst && !isLast && (segment == vertex || segment == before);
        // When vertex 2 of an open path goes, segments 1 and 2 become segment 1, and 3 becomes 2.
        cut.segment = isBeside ? joined : segment > vertex || isFirst ? segment - 1 : segment;
        if (isBeside) {
            const double offset = old.offsets[cut.line];
            // Towards the removed vertex a cut ends where its line turned, or it would hide part
            // of what came from the other segment.
            const Span whole = old.span(segment, offset);
            (segment == before ? cut.to : cut.from) =
                segment == before ? std::min(cut.to, whole.to) : std::max(cut.from, whole.from);
            // Far ends aren't measured anew: in another direction they would come out shorter than
            // farAway and no longer count as reaching the end.
            for (double* const end : {&cut.from, &cut.to})
                if (std::abs(*end) < MlineCut::farAway / 2)
                    *end = along(joined, old.at(segment, *end, offset));
        }
        addCut(cut);
    }
}

int MlineGeometry::segmentAt(ZrGePoint2d place, ZrGeVector2d way) const
{
    for (int segment = 0; segment < segments(); ++segment)
        if (const double from = along(segment, place);
            from > 0 && from < path[segment].distanceTo(path[vertexAfter(segment)]) &&
            at(segment, from, 0).isEqualTo(place) && direction(segment).dotProduct(way) > 0)
            return segment;
    return -1;
}

void MlineGeometry::runAlong(const std::vector<ZrGePoint2d>& part)
{
    const MlineGeometry old = std::exchange(*this, {part, offsets, {}, false});
    const double near = ZrGeContext::gTol.equalPoint();
    for (int segment = 0; segment < segments(); ++segment) {
        const double length = path[segment].distanceTo(path[segment + 1]);
        for (MlineCut cut : old.cuts) {
            if (cut.segment >= old.segments())
                continue;
            const double from = along(segment, old.path[cut.segment]),
                         to = along(segment, old.path[old.vertexAfter(cut.segment)]);
            // The new first vertex is at -from on the old segment, if that runs the same way on
            // the same line. Its cuts then move by from: if it begins at 4, a cut from 1 to 3 goes
            // to 5 to 7.
            const bool liesThere = old.at(cut.segment, -from, 0).isEqualTo(path[segment]) &&
                                   std::min(to, length) - std::max(from, 0.0) > near;
            // What ended askew at an end that has moved on ends there no more.
            const bool hasGone = (cut.from <= -MlineCut::farAway && from > near) ||
                                 (cut.to >= MlineCut::farAway && to < length - near);
            if (!liesThere || hasGone)
                continue;
            for (double* const place : {&cut.from, &cut.to})
                if (std::abs(*place) < MlineCut::farAway)
                    *place += from;
            cut.segment = segment;
            if (cut.from < length && cut.to > 0)
                addCut(cut);
        }
    }
}

void MlineGeometry::endAt(int segment, bool keepsStart, const std::vector<double>& stops)
{
    // stops has one place for each line and can't be empty. The vertex goes to the farthest: to
    // keep the start with stops 6 and 8, it moves to 8, and the first line gets a cut from 6
    // onwards.
    const auto [least, most] = std::ranges::minmax(stops);
    const double end = keepsStart ? most : least;
    // Taken before the path changes, as the direction of the segment depends on both its vertices.
    const ZrGePoint2d vertex = at(segment, end, 0);
    if (keepsStart) {
        std::erase_if(cuts, [=](const MlineCut& cut) { return cut.segment > segment; });
        path.resize(static_cast<std::size_t>(segment) + 2);
        path.back() = vertex;
    } else {
        std::erase_if(cuts, [=](const MlineCut& cut) { return cut.segment < segment; });
        path.erase(path.begin(), path.begin() + segment);
        path.front() = vertex;
        for (MlineCut& cut : cuts) {
            // Segments and places count from the new first vertex now. Other segments keep their
            // places, as their own first vertices haven't moved.
            cut.segment -= segment;
            if (cut.segment == 0) {
                cut.from -= end;
                cut.to -= end;
            }
        }
    }
    for (int line = 0; line < static_cast<int>(stops.size()); ++line) {
        const double stop = stops[line];
        if (std::abs(stop - end) <= ZrGeContext::gTol.equalPoint())
            continue; // at the vertex itself
        addCut(keepsStart ? MlineCut{segment, line, stop, MlineCut::farAway}
                          : MlineCut{0, line, -MlineCut::farAway, stop - end});
    }
}

double meeting(const MlineGeometry& a, int segment, double offset, const MlineGeometry& b, int otherSegment,
               double otherOffset)
{
    const ZrGeVector2d way = a.direction(segment), otherWay = b.direction(otherSegment);
    // Crossing with otherWay removes the unknown place on the other line: from the origin along x,
    // a vertical line through x = 7 gives 7 / 1. The result may lie outside the segment, and isn't
    // finite for parallel lines.
    return (b.at(otherSegment, 0, otherOffset) - a.at(segment, 0, offset)).crossProduct(otherWay) /
           way.crossProduct(otherWay);
}

} // namespace zr
