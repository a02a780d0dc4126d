/*
 * Keeps a flat path of vertices and shows parallel lines along it, one for each element of its
 * style, with cuts where single lines are open. Edits such as addVertex() and cut() build an
 * MlineGeometry from the stored data, change it and copy path and cuts back. Drawing, exploding
 * and extents all go through edgesOf(), so they agree on what is there. For two multilines that
 * meet, Meeting finds the places on both, and cross(), tee() and joint() turn these into cuts or
 * new ends. Points are stored in plane coordinates; flat() and inWorld() lead there and back.
 */
#include "database/ZrDbMline.h"

#include <algorithm>
#include <array>

#include "database/curve_conversion.h"
#include "database/entity/common_answers.h"
#include "database/entity/listing.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/message_names.h"
#include "database/multilines/mline_data.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMlineStyle.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbMline, L"ZrDbEntity", zrrxInstantiateClass<ZrDbMline>, 0, L"MLINE")

using Status = Zorv::ErrorStatus;
using zr::MlineCut;
using zr::MlineGeometry;

namespace
{

using Data = zr::MlineData;

Data& data(const ZrDbMline* mline)
{
    return zr::dataOf(mline);
}
MlineGeometry geometryOf(const ZrDbMline* mline)
{
    return zr::geometryOf(mline, zr::lookOf(mline));
}

// Where an opening begins or ends in a line.
struct Jamb {
    // Both are indices, the second one into the offsets of the geometry and so into the elements
    // of the style.
    int segment, line;
    // Measured along the segment from its first vertex.
    double place;
};

std::vector<Jamb> jambsOf(const MlineGeometry& geometry)
{
    // Each opening gives two jambs, its beginning first. Cuts that run to an end have none, and
    // those for a segment or line that isn't there are passed over. Stretch points are numbered by
    // this order, so it must not depend on anything but the geometry.
    std::vector<Jamb> jambs;
    for (const MlineCut& cut : geometry.cuts)
        if (!cut.reachesEnd() && cut.segment < geometry.segments() &&
            cut.line < static_cast<int>(geometry.offsets.size()))
            for (const double place : {cut.from, cut.to})
                jambs.push_back({cut.segment, cut.line, place});
    return jambs;
}

// Jambs that are held go along, those beside them in the other lines, too. Others stay as far from the vertex
// that doesn't move, whichever end of the segment that is. What is cut off at an end, where it meets another
// one askew, moves with that end.
void stretch(Data& own, const ZrArray<int>& vertices, const std::vector<Jamb>& held, const ZrGeVector2d& way)
{
    // The old path is needed to see which vertices moved and how much longer each segment became.
    const std::vector<ZrGePoint2d> before = own.path;
    for (const int vertex : vertices)
        own.path[vertex] += way;
    for (MlineCut& cut : own.cuts) {
        // The last segment of a closed path leads back to the first vertex: with 4 vertices,
        // segment 3 runs from 3 to 0.
        const std::size_t start = cut.segment, end = (start + 1) % before.size();
        if (start >= before.size())
            continue;
        const bool movesStart = own.path[start] != before[start], movesEnd = own.path[end] != before[end];
        const ZrGeVector2d now = own.path[end] - own.path[start];
        const double longer = now.length() - before[start].distanceTo(before[end]);
        for (double* const place : {&cut.from, &cut.to}) {
            // Such a value stands for all the way to the end and isn't a place that could be
            // shifted.
            if (std::abs(*place) >= MlineCut::farAway)
                continue;
            // The line isn't compared, which is how the jambs beside a held one come along.
            const bool isHeld = std::ranges::any_of(held, [&](const Jamb& jamb) {
                return jamb.segment == cut.segment &&
                       std::abs(jamb.place - *place) <= ZrGeContext::gTol.equalPoint();
            });
            // Places count from the start, so one that keeps its distance to the end must grow
            // with the segment. Take a segment of length 10 with an opening from 4 to 6. If its
            // end moves out by 2, a held opening goes to 6 and 8 and another stays. If its start
            // moves out by 2, a held one keeps its numbers and another becomes 6 to 8.
            if (cut.reachesEnd() ? cut.to >= MlineCut::farAway
                                 : movesStart != movesEnd && (isHeld ? movesEnd : movesStart))
                *place += longer;
            else if (isHeld && !movesStart && !movesEnd)
                *place += way.dotProduct(now.normal());
        }
    }
    MlineGeometry geometry; // openings may have met, or closed
    for (const MlineCut& cut : own.cuts)
        geometry.addCut(cut);
    own.cuts = geometry.cuts;
}

// Between the outer lines, but for places where both are cut.
std::vector<std::array<ZrGePoint2d, 4>> filledAreas(const MlineGeometry& geometry, int segment)
{
    const double left = geometry.offsets.front(), right = geometry.offsets.back();
    std::vector<MlineGeometry::Span> atLeft = geometry.visible(segment, 0),
                                     atRight = geometry.visible(
                                         segment, static_cast<int>(geometry.offsets.size()) - 1);
    // Equal counts are taken to mean that the openings belong together, and the visible spans are
    // then paired by their order. Otherwise the segment is filled from end to end.
    if (atLeft.size() != atRight.size()) { // only one of them is cut
        atLeft = {geometry.span(segment, left)};
        atRight = {geometry.span(segment, right)};
    }
    std::vector<std::array<ZrGePoint2d, 4>> areas;
    // The corners go round the area, out along one line and back along the other, so that the
    // polygon doesn't cross itself.
    for (std::size_t i = 0; i < atLeft.size(); ++i)
        areas.push_back({geometry.at(segment, atLeft[i].from, left), geometry.at(segment, atLeft[i].to, left),
                         geometry.at(segment, atRight[i].to, right),
                         geometry.at(segment, atRight[i].from, right)});
    return areas;
}

// What is drawn, and which line of the style it belongs to.
struct Edge {
    // In world coordinates, ready to be drawn or handed over.
    std::unique_ptr<ZrGeCurve3d> curve;
    // Index into the style's elements, for colour and linetype. Joints and ends have no element of
    // their own and use the first.
    int line;
};

void addEnd(std::vector<Edge>& edges, const Data& own, const MlineGeometry& geometry,
            ZrDbMlineStyle::Ends ends, bool atStart)
{
    const ZrGePoint2d left = geometry.endOf(0, atStart),
                      right = geometry.endOf(static_cast<int>(geometry.offsets.size()) - 1, atStart);
    // With a single line both points are the same, and there is nothing to close.
    if (ends == ZrDbMlineStyle::Open || left.isEqualTo(right))
        return;
    if (ends == ZrDbMlineStyle::Straight) {
        edges.push_back({std::make_unique<ZrGeLineSeg3d>(own.inWorld(left), own.inWorld(right)), 0});
        return;
    }
    // From the left point to the middle between both, so its length is the radius of the round
    // end.
    const ZrGeVector2d half = (right - left) / 2;
    // The way points out of the multiline, against the path at its start. The perpendicular may
    // lie on either side and is turned over if it points inwards.
    const ZrGeVector2d way = geometry.direction(atStart ? 0 : geometry.segments() - 1) * (atStart ? -1 : 1),
                       across = half.perpVector().normal(),
                       out = across.dotProduct(way) < 0 ? -across : across;
    // A half circle through three points. For left (0, 1) and right (0, -1) at the start of a path
    // along x, the middle one is (-1, 0), outside the path.
    edges.push_back(
        {std::make_unique<ZrGeCircArc3d>(own.inWorld(left), own.inWorld(left + half + out * half.length()),
                                         own.inWorld(right)),
         0});
}

std::vector<Edge> edgesOf(const ZrDbMline* mline, const ZrDbMlineStyle::Look& look,
                          const MlineGeometry& geometry)
{
    const Data& own = data(mline);
    std::vector<Edge> edges;
    // Must come first, since ends and corners below ask for a segment.
    if (geometry.segments() == 0)
        return edges;
    const auto addLine = [&](ZrGePoint2d from, ZrGePoint2d to, int line) {
        edges.push_back({std::make_unique<ZrGeLineSeg3d>(own.inWorld(from), own.inWorld(to)), line});
    };
    // Each line from end to end: what is half transparent is darker wherever something begins anew.
    std::vector<MlineGeometry::Piece> pieces = geometry.pieces();
    // Stable, so that the pieces of one line stay in the order in which they follow each other.
    std::ranges::stable_sort(pieces, {}, &MlineGeometry::Piece::line);
    for (const MlineGeometry::Piece& piece : pieces)
        addLine(piece.from, piece.to, piece.line);
    const int count = static_cast<int>(own.path.size());
    // An open path has joints at its inner vertices alone, with 4 vertices at 1 and 2, while a
    // closed one has them at all. A single line would give joints without length.
    if (look.showsJoints && look.elements.size() > 1)
        for (int vertex = own.isClosed ? 0 : 1; vertex < (own.isClosed ? count : count - 1); ++vertex)
            addLine(geometry.corner(vertex, geometry.offsets.front()),
                    geometry.corner(vertex, geometry.offsets.back()), 0);
    // An end that was fitted to another multiline by tee() or joint() stays without a cap.
    if (!own.isClosed && !own.isCutAtStart)
        addEnd(edges, own, geometry, look.start, true);
    if (!own.isClosed && !own.isCutAtEnd)
        addEnd(edges, own, geometry, look.end, false);
    return edges;
}

} // namespace

zr::MlineData& zr::dataOf(const ZrDbMline* mline)
{
    return static_cast<MlineData&>(*mline->imp());
}

ZrDbMlineStyle::Look zr::lookOf(const ZrDbMline* mline)
{
    // A style without elements counts as missing, because geometryOf() takes the first and the
    // last element without asking. The look goes back as a copy, as the style is open just within
    // this statement.
    if (const ZrDbObjectPointer<ZrDbMlineStyle> style(mline->style());
        style && !style->look().elements.empty())
        return style->look();
    return usualLook();
}

MlineGeometry zr::geometryOf(const ZrDbMline* mline, const ZrDbMlineStyle::Look& look)
{
    const Data& own = data(mline);
    // The offset that shall lie on the path is taken from all others. With offsets 0.5 and -0.5
    // and scale 20, Top gives 0 and -20, Bottom gives 20 and 0, and otherwise they are 10 and -10.
    const double onPath = own.justification == ZrDbMline::Top      ? look.elements.front().offset
                          : own.justification == ZrDbMline::Bottom ? look.elements.back().offset
                                                                   : 0;
    MlineGeometry geometry{own.path, {}, own.cuts, own.isClosed};
    for (const ZrDbMlineStyle::Element& element : look.elements)
        geometry.offsets.push_back((element.offset - onPath) * own.scale);
    return geometry;
}

ZrDbMline::ZrDbMline() : ZrDbEntity(new Data) {}

ZrDbObjectId ZrDbMline::style() const
{
    return data(this).style;
}
ZrDbMline::Justification ZrDbMline::justification() const
{
    return data(this).justification;
}
double ZrDbMline::scale() const
{
    return data(this).scale;
}
ZrGeVector3d ZrDbMline::normal() const
{
    return data(this).extruded.normal();
}
bool ZrDbMline::closedMline() const
{
    return data(this).isClosed;
}
int ZrDbMline::numVertices() const
{
    return static_cast<int>(data(this).path.size());
}

Status ZrDbMline::setStyle(ZrDbObjectId style)
{
    // Cuts keep their line numbers, so after a change of style they belong to whichever elements
    // now have these places in the list.
    return zr::change(this, true, [&] { data(this).style = style; });
}
Status ZrDbMline::setJustification(Justification justification)
{
    // Counts on Top being the lowest value and Bottom the highest.
    return zr::change(this, justification >= Top && justification <= Bottom,
                      [&] { data(this).justification = justification; });
}
Status ZrDbMline::setScale(double scale)
{
    return zr::setValue(this, data(this).scale, scale);
}
Status ZrDbMline::setNormal(const ZrGeVector3d& normal)
{
    // The vertices are coordinates within the plane, so another normal would throw them elsewhere
    // in space. It can be chosen only before the first one is added.
    return data(this).path.empty() ? zr::setNormal(this, data(this).extruded, normal) : Zorv::eNotApplicable;
}

ZrGePoint3d ZrDbMline::vertexAt(int index) const
{
    const Data& own = data(this);
    // An index out of range gives the origin, not an error.
    return index >= 0 && index < numVertices() ? own.inWorld(own.path[index]) : ZrGePoint3d();
}

Status ZrDbMline::appendSeg(const ZrGePoint3d& point)
{
    return zr::change(this, zr::isFinite(point), [&] {
        Data& own = data(this);
        // The first point sets the height of the whole plane, and later ones are brought down to
        // it: with the normal along z, points at heights 5 and 7 both end up at 5.
        if (own.path.empty())
            own.elevation = own.inPlane(point).z;
        own.path.push_back(own.flat(point));
    });
}

Status ZrDbMline::removeLastSeg(ZrGePoint3d* removed)
{
    return zr::change(this, !data(this).path.empty(), [&] {
        Data& own = data(this);
        // Has to be asked before the vertex is gone. A null pointer means that nobody wants to
        // know.
        if (removed)
            *removed = vertexAt(numVertices() - 1);
        own.path.pop_back();
        // With two vertices left, the closing segment would run back over the first one.
        own.isClosed = own.isClosed && own.path.size() > 2;
        // Runs after the vertex is removed, so numVertices() is the new count. With 4 left,
        // segments 0 to 2 keep their cuts; the closing segment 3 of a closed path loses its own,
        // as it now runs elsewhere.
        std::erase_if(own.cuts, [&](const MlineCut& cut) { return cut.segment >= numVertices() - 1; });
    });
}

Status ZrDbMline::moveVertexAt(int index, const ZrGePoint3d& point)
{
    return zr::change(this, index >= 0 && index < numVertices() && zr::isFinite(point), [&] {
        Data& own = data(this);
        ZrArray<int> vertex;
        vertex.append(index);
        // No jambs are held, so openings keep their distance from the neighbouring vertex that
        // stays.
        stretch(own, vertex, {}, own.flat(point) - own.path[index]);
    });
}

Status ZrDbMline::setClosedMline(bool closed)
{
    return zr::change(this, !closed || numVertices() > 2, [&] { data(this).isClosed = closed; });
}

Status ZrDbMline::getClosestPointTo(const ZrGePoint3d& point, ZrGePoint3d& closest) const
{
    const MlineGeometry geometry = geometryOf(this);
    if (geometry.segments() == 0)
        return Zorv::eNotApplicable;
    // Searches all the lines and not just the path, so the answer lies on one that is beside the
    // path if that is nearer.
    const MlineGeometry::Place place = geometry.nearest(data(this).flat(point));
    closest = data(this).inWorld(geometry.at(place.segment, place.along, geometry.offsets[place.line]));
    return Zorv::eOk;
}

// Changes at places

Status ZrDbMline::addVertex(const ZrGePoint3d& at)
{
    MlineGeometry geometry = geometryOf(this);
    return zr::change(this, geometry.segments() > 0, [&] {
        geometry.insertVertex(geometry.nearest(data(this).flat(at)));
        // Path and cuts have to be taken over together, because cuts name their segments by number
        // and an added vertex shifts these.
        data(this).path = geometry.path;
        data(this).cuts = geometry.cuts;
    });
}

Status ZrDbMline::removeVertex(const ZrGePoint3d& near)
{
    MlineGeometry geometry = geometryOf(this);
    // One more than must remain: three vertices for a closed path, two for an open one.
    const int least = closedMline() ? 4 : 3;
    return zr::change(this, numVertices() >= least, [&] {
        const ZrGePoint2d point = data(this).flat(near);
        // Compared within the plane, so the height of the given point doesn't matter. The
        // condition above makes sure that there are vertices to choose from.
        const auto closest = std::ranges::min_element(
            geometry.path, {}, [&](ZrGePoint2d vertex) { return vertex.distanceSqrdTo(point); });
        geometry.removeVertex(static_cast<int>(closest - geometry.path.begin()));
        data(this).path = geometry.path;
        data(this).cuts = geometry.cuts;
    });
}

Status ZrDbMline::runAlong(const ZrArray<ZrGePoint3d>& path, const LineEnd& endOfLine)
{
    return zr::change(this, path.length() > 1, [&] {
        Data& own = data(this);
        const bool wasClosed = own.isClosed;
        // The former shape is kept beside the changed one, as new ends are measured against it.
        const MlineGeometry old = geometryOf(this);
        MlineGeometry geometry = old;
        std::vector<ZrGePoint2d> part;
        for (const ZrGePoint3d& point : path)
            part.push_back(own.flat(point));
        geometry.runAlong(part);
        const auto end = [&](bool atStart, bool& isCut) {
            const int segment = atStart ? 0 : geometry.segments() - 1;
            const ZrGePoint2d vertex = atStart ? part.front() : part.back();
            // An end that stays where it was keeps its form and its flag. A closed multiline had
            // no ends, so there both count as new.
            if (!wasClosed && vertex.isEqualTo(atStart ? old.path.front() : old.path.back()))
                return;
            // The new end is no longer the one that was fitted to another multiline, so it may
            // have its cap again.
            isCut = false;
            const int trimmed = old.segmentAt(vertex, geometry.direction(segment));
            const double place = geometry.along(segment, vertex), side = atStart ? -1 : 1;
            const ZrGePoint3d end = own.inWorld(vertex);
            // One unit long, pointing away from the part that remains.
            const ZrGeVector3d outwards = own.inWorld(geometry.at(segment, place + side, 0)) - end;
            std::vector<double> stops;
            for (const double offset : geometry.offsets) {
                // The caller says for each line how far it goes beyond the vertex, given the
                // vertex, the way from there to the line, and the way outwards.
                double more =
                    endOfLine(end, own.inWorld(geometry.at(segment, place, offset)) - end, outwards);
                if (trimmed >= 0) { // no line becomes longer than it was
                    const MlineGeometry::Span whole = old.span(trimmed, offset);
                    const double former = old.along(trimmed, vertex);
                    // If the line used to span -2 to 12 on the old segment and the vertex is at
                    // 10, its end may go on by 2 at most. For a start at 3 the limit is 3 + 2 = 5.
                    more = std::min(more, atStart ? former - whole.from : whole.to - former);
                }
                // At a start, going further means a smaller place: 2 more from place 0 is -2,
                // while 2 more from place 10 at an end is 12.
                stops.push_back(place + side * more);
            }
            geometry.endAt(segment, !atStart, stops);
        };
        end(false, own.isCutAtEnd);
        end(true, own.isCutAtStart);
        own.isClosed = false;
        own.path = geometry.path;
        own.cuts = geometry.cuts;
    });
}

namespace
{
// Each segment between two places, as far as it lies there.
template <class Visit> void walk(MlineGeometry::Place from, MlineGeometry::Place to, const Visit& visit)
{
    // Pairs compare by segment first and by place within it second, so the two points may be given
    // in either order. The way then leads from the lower segment number to the higher one, on a
    // closed path too.
    if (std::pair(from.segment, from.along) > std::pair(to.segment, to.along))
        std::swap(from, to);
    // From place 4 on segment 1 to place 2 on segment 3 the visitor gets segment 1 from 4 onwards,
    // segment 2 as a whole and segment 3 up to 2. The line is a mere 0 here; callers go through
    // the lines themselves.
    for (int segment = from.segment; segment <= to.segment; ++segment)
        visit(MlineCut{segment, 0, segment == from.segment ? from.along : -MlineCut::farAway,
                       segment == to.segment ? to.along : MlineCut::farAway});
}
} // namespace

Status ZrDbMline::cut(const ZrGePoint3d& from, const ZrGePoint3d& to, bool allLines)
{
    MlineGeometry geometry = geometryOf(this);
    return zr::change(this, geometry.segments() > 0, [&] {
        // If just one line is to be cut, the first point chooses it; the second one then matters
        // only for its segment and place.
        const MlineGeometry::Place start = geometry.nearest(data(this).flat(from)),
                                   end = geometry.nearest(data(this).flat(to));
        walk(start, end, [&](MlineCut part) {
            for (int line = 0; line < static_cast<int>(geometry.offsets.size()); ++line)
                if (allLines || line == start.line)
                    geometry.addCut({part.segment, line, part.from, part.to});
        });
        data(this).cuts = geometry.cuts;
    });
}

Status ZrDbMline::weld(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    MlineGeometry geometry = geometryOf(this);
    return zr::change(this, geometry.segments() > 0, [&] {
        // Closes all lines between the two places, whichever line the points are nearest to.
        walk(geometry.nearest(data(this).flat(from)), geometry.nearest(data(this).flat(to)),
             [&](MlineCut part) {
                 for (int line = 0; line < static_cast<int>(geometry.offsets.size()); ++line)
                     geometry.removeCut({part.segment, line, part.from, part.to});
             });
        data(this).cuts = geometry.cuts;
    });
}

// Where two of them meet

namespace
{

struct Meeting {
    MlineGeometry own, other;
    // These and the places are set only if both have segments. Ask isCrossing() before using
    // anything below, as it checks that first.
    int segment, otherSegment;
    MlineGeometry::Place place, otherPlace;

    Meeting(const ZrDbMline* mline, const ZrGePoint3d& at, const ZrDbMline::Place& with)
        : own(geometryOf(mline)), other(geometryOf(with.mline))
    {
        if (!exists())
            return;
        place = own.nearest(data(mline).flat(at));
        otherPlace = other.nearest(data(with.mline).flat(with.point));
        segment = place.segment;
        otherSegment = otherPlace.segment;
    }

    bool exists() const { return own.segments() > 0 && other.segments() > 0; }
    bool isCrossing() const
    {
        // Parallel segments have no place where their lines would meet.
        return exists() && !own.direction(segment).isParallelTo(other.direction(otherSegment));
    }
    double onOwn(int line, int otherLine) const
    {
        // Where one of its own lines meets one of the other's, measured along its own segment. The
        // next method is the same seen from the other multiline, with its measure.
        return meeting(own, segment, own.offsets[line], other, otherSegment, other.offsets[otherLine]);
    }
    double onOther(int otherLine, int line) const
    {
        return meeting(other, otherSegment, other.offsets[otherLine], own, segment, own.offsets[line]);
    }
    int lines() const { return static_cast<int>(own.offsets.size()); }
    int otherLines() const { return static_cast<int>(other.offsets.size()); }

    // Between the outer lines of the other one.
    MlineCut cutOfOwn(int line) const
    {
        // The other one may run either way, so the places can come in any order: 7 and 3 become a
        // cut from 3 to 7.
        const double a = onOwn(line, 0), b = onOwn(line, otherLines() - 1);
        return {segment, line, std::min(a, b), std::max(a, b)};
    }
    MlineCut cutOfOther(int line) const
    {
        const double a = onOther(line, 0), b = onOther(line, lines() - 1);
        return {otherSegment, line, std::min(a, b), std::max(a, b)};
    }
    // The picked point tells which part stays: it is the one before the crossing of the two paths,
    // or else the one behind it.
    bool keepsStart() const { return place.along < meeting(own, segment, 0, other, otherSegment, 0); }
    bool otherKeepsStart() const
    {
        return otherPlace.along < meeting(other, otherSegment, 0, own, segment, 0);
    }
    // Leads from the part that stays towards the other multiline.
    ZrGeVector2d wayIn() const { return own.direction(segment) * (keepsStart() ? 1 : -1); }
};

bool isOuter(int line, int count)
{
    return line == 0 || line == count - 1;
}

void take(ZrDbMline* mline, const MlineGeometry& geometry)
{
    // Leaves the flags for cut ends alone; whoever changes an end has to set them.
    data(mline).path = geometry.path;
    data(mline).cuts = geometry.cuts;
}

void addCuts(ZrDbMline* mline, const std::vector<MlineCut>& cuts)
{
    // Built anew instead of taken from the Meeting. When a multiline crosses itself, the second
    // call thus still finds the cuts of the first.
    MlineGeometry geometry = geometryOf(mline);
    for (const MlineCut& cut : cuts)
        geometry.addCut(cut);
    data(mline).cuts = geometry.cuts;
}

void endAt(ZrDbMline* mline, const Meeting& meets, const std::vector<double>& stops)
{
    // Works on a copy of the geometry from before any change. The end that falls away is the one
    // that gets marked as cut, which keeps edgesOf() from drawing a cap there.
    MlineGeometry geometry = meets.own;
    const bool keepsStart = meets.keepsStart();
    geometry.endAt(meets.segment, keepsStart, stops);
    take(mline, geometry);
    (keepsStart ? data(mline).isCutAtEnd : data(mline).isCutAtStart) = true;
}

Status openBoth(ZrDbMline* mline, const ZrDbMline::Place& other)
{
    // Both are asked before either is changed, so that a failure doesn't leave half a crossing.
    const Status status = mline->assertWriteEnabled();
    return status == Zorv::eOk ? other.mline->assertWriteEnabled() : status;
}

} // namespace

Status ZrDbMline::cross(Form form, const ZrGePoint3d& at, const Place& other)
{
    const Meeting meets(this, at, other);
    if (!meets.isCrossing())
        return Zorv::eNotApplicable;
    // A closed crossing cuts all lines of this one and none of the other. An open one cuts the
    // outer lines of the other as well, and a merged one the outer lines of both, so that inner
    // lines run through.
    std::vector<MlineCut> own, others;
    for (int line = 0; line < meets.lines(); ++line)
        if (form != MergedForm || isOuter(line, meets.lines()))
            own.push_back(meets.cutOfOwn(line));
    for (int line = 0; line < meets.otherLines(); ++line)
        if (form != ClosedForm && isOuter(line, meets.otherLines()))
            others.push_back(meets.cutOfOther(line));
    const MlineGeometry::Span reach = meets.own.span(meets.segment, 0);
    // The first line is an outer one and so has a cut in each form. If the path spans 0 to 10 here
    // and that cut is 12 to 14, the two don't really cross.
    if (own.front().to < reach.from || own.front().from > reach.to)
        return Zorv::eNotApplicable; // only their prolongations cross
    const Status status = openBoth(this, other);
    if (status == Zorv::eOk) {
        addCuts(this, own);
        addCuts(other.mline, others);
    }
    return status;
}

Status ZrDbMline::tee(Form form, const ZrGePoint3d& at, const Place& other)
{
    // A closed multiline has no end to be fitted, and the other one must not change while this one
    // is shortened.
    if (closedMline() || other.mline == this)
        return Zorv::eBadArgument;
    const Meeting meets(this, at, other);
    if (!meets.isCrossing())
        return Zorv::eNotApplicable;
    // Whoever comes from the right meets the rightmost line first.
    const bool comesFromRight = meets.other.direction(meets.otherSegment).crossProduct(meets.wayIn()) > 0;
    const int last = meets.otherLines() - 1;
    const auto fromNear = [&](int depth) { return comesFromRight ? last - depth : depth; };
    std::vector<double> stops;
    for (int line = 0; line < meets.lines(); ++line) {
        // Merged lines go deeper in pairs. Four lines have depths 0, 1, 1, 0, so the outer ones
        // stop at the nearest line and the inner ones at the next. The limit below keeps them from
        // passing the middle of the other: if that has two lines, all stop at the nearest.
        const int depth = form == MergedForm ? std::min(line, meets.lines() - 1 - line) : 0;
        stops.push_back(meets.onOwn(line, fromNear(std::min(depth, last / 2))));
    }
    const Status status = openBoth(this, other);
    if (status != Zorv::eOk)
        return status;
    // The near line is opened between the outer lines of this one. Its cut comes from the Meeting,
    // which still holds the state before any change.
    if (form != ClosedForm)
        addCuts(other.mline, {meets.cutOfOther(fromNear(0))});
    endAt(this, meets, stops);
    return status;
}

Status ZrDbMline::joint(const ZrGePoint3d& at, const Place& other)
{
    // Only this one is changed. The other is just measured, and its end stays until joint() is
    // called on it in turn.
    if (closedMline() || other.mline == this || other.mline->closedMline())
        return Zorv::eBadArgument;
    const Meeting meets(this, at, other);
    if (!meets.isCrossing())
        return Zorv::eNotApplicable;
    // Lines go on into those that lie on the same side of the way round the corner.
    const bool turnsOver = meets.keepsStart() == meets.otherKeepsStart();
    const int last = meets.lines() - 1, otherLast = meets.otherLines() - 1;
    std::vector<double> stops;
    for (int line = 0; line <= last; ++line) {
        // Spreads the lines evenly over those of the other, rounded: three lines on five give 0, 2
        // and 4, and two on four give 0 and 3. A single line goes to the middle one, which also
        // avoids a division by 0.
        const int same = last ? (line * otherLast + last / 2) / last : otherLast / 2;
        stops.push_back(meets.onOwn(line, turnsOver ? otherLast - same : same));
    }
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        endAt(this, meets, stops);
    return status;
}

// Filing

void zr::MlineData::fields(Fields& f)
{
    // The same calls read and write, so their order is the layout of the record and can't be
    // changed without losing old ones.
    ZrDbImpEntity::fields(f);
    f(0, style);
    f.byte(0, justification);
    f(0, scale);
    f(0, elevation);
    f(0, extruded);
    f(0, isClosed);
    f(0, isCutAtStart);
    f(0, isCutAtEnd);
    f.list(path, [&](ZrGePoint2d& each) { f(0, each); });
    f.list(cuts, [&](MlineCut& each) {
        f(0, each.segment);
        f(0, each.line);
        f(0, each.from);
        f(0, each.to);
    });
    // What follows puts right what was read; in writing, nothing may change.
    if (!f.reads())
        return;
    // Higher values become Bottom, so that the range that setJustification() demands isn't
    // exceeded.
    justification = std::min(justification, ZrDbMline::Bottom);
    isClosed = isClosed && path.size() > 2;
    // Tells nothing about lines or segments that don't exist, so users of the cuts have to check
    // these themselves, as jambsOf() does.
    std::erase_if(cuts, [](const MlineCut& each) { return !each.isSound(); });
}

// Looks

bool ZrDbMline::subWorldDraw(ZrGiWorldDraw* draw)
{
    const ZrDbMlineStyle::Look look = zr::lookOf(this);
    // Made from the same look as the edges below, so that their line numbers fit the list of
    // elements.
    const MlineGeometry geometry = zr::geometryOf(this, look);
    const Data& own = data(this);
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    // Colour and linetype of the entity itself, read before the first change. Elements without
    // their own fall back to them, and so they must not pick up those of the element drawn before.
    const ZrCmEntityColor color = traits.trueColor();
    const ZrDbObjectId linetype = traits.lineTypeId();
    const auto take = [&](const ZrCmColor& wanted) {
        traits.setTrueColor(wanted.isByLayer() || wanted.isByBlock() ? color : wanted.entityColor());
    };
    // One that is in no drawing yet follows the working one. Without that, too, it is filled.
    const ZrDbDatabase* const drawing =
        database() ? database() : zrdbHostApplicationServices()->workingDatabase();
    if (look.isFilled && (!drawing || drawing->fillmode())) {
        // Filled before the lines are drawn, so that these come later and lie on top.
        take(look.fill);
        traits.setFillType(kFilled);
        for (int segment = 0; segment < geometry.segments(); ++segment)
            for (const auto& area : filledAreas(geometry, segment)) {
                ZrGePoint3d corners[4];
                std::ranges::transform(area, corners,
                                       [&](ZrGePoint2d corner) { return own.inWorld(corner); });
                draw->geometry().polygon(static_cast<unsigned>(std::size(corners)), corners);
            }
        // Set back, as the round ends that follow must stay empty.
        traits.setFillType(kNotFilled);
    }
    long long marker = 0;
    for (const Edge& edge : edgesOf(this, look, geometry)) {
        const ZrDbMlineStyle::Element& element = look.elements[edge.line];
        take(element.color);
        traits.setLineType(element.linetype.isNull() ? linetype : element.linetype);
        // Markers count from 1 in the order of edgesOf(). subGetEdges() has the same order, so
        // marker 3 is the third edge it adds.
        traits.setSelectionMarker(++marker);
        // Round ends are the only arcs among the edges; the rest are straight and need just their
        // two ends.
        if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(edge.curve.get()))
            draw->geometry().circularArc(arc->center(), arc->radius(), arc->normal(),
                                         ZrGeVector3d(arc->refVec()).rotateBy(arc->startAng(), arc->normal()),
                                         arc->endAng() - arc->startAng());
        else {
            const ZrGePoint3d ends[] = {edge.curve->startPoint(), edge.curve->endPoint()};
            draw->geometry().polyline(2, ends);
        }
    }
    return true;
}

Status ZrDbMline::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    const ZrDbMlineStyle::Look look = zr::lookOf(this);
    for (Edge& edge : edgesOf(this, look, zr::geometryOf(this, look)))
        edges.push_back(std::move(edge.curve));
    return Zorv::eOk;
}

Status ZrDbMline::subExplode(ZrArray<void*>& pieces) const
{
    const ZrDbMlineStyle::Look look = zr::lookOf(this);
    for (const Edge& edge : edgesOf(this, look, zr::geometryOf(this, look))) {
        ZrDbCurve* made = nullptr;
        // An edge that can't be converted is left out, and the others are still handed over.
        if (zrdbConvertGelibCurveToZrDbCurve(*edge.curve, made) != Zorv::eOk)
            continue;
        // Comes before colour and linetype, because it would overwrite those of the element.
        made->setPropertiesFrom(this);
        const ZrDbMlineStyle::Element& element = look.elements[edge.line];
        if (!element.color.isByLayer() && !element.color.isByBlock())
            made->setColor(element.color);
        if (!element.linetype.isNull())
            made->setLinetype(element.linetype);
        // The new object is in no drawing; it belongs to the caller from here on.
        pieces.append(made);
    }
    return Zorv::eOk;
}

Status ZrDbMline::subGetGeomExtents(ZrDbExtents& extents) const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    subGetEdges(false, edges);
    // Emptied first, so nothing that the caller had in it counts. Without edges it stays so, and
    // the status says that there are none.
    extents = {};
    for (const auto& edge : edges) {
        const ZrGeBoundBlock3d box = edge->orthoBoundBlock();
        extents.grow(box.minPoint());
        extents.grow(box.maxPoint());
    }
    return edges.empty() ? Zorv::eNoExtents : Zorv::eOk;
}

Status ZrDbMline::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    // The plane goes through the point that lies as high above the origin, along the normal, as
    // the elevation says.
    return zr::answerPlane(ZrGePlane(ZrGePoint3d() + normal() * data(this).elevation, normal()), plane,
                           planarity);
}

void ZrDbMline::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

void ZrDbMline::subList() const
{
    for (int i = 0; i < numVertices(); ++i)
        zr::listPoint(Message::ListedPoint, vertexAt(i));
}

// Its lines keep their distances, so it can't be pressed flat in one direction.
Status ZrDbMline::subTransformBy(const ZrGeMatrix3d& matrix)
{
    if (!matrix.isUniScaledOrtho())
        return Zorv::eNotApplicable;
    Data& own = data(this);
    std::vector<ZrGePoint3d> vertices;
    // Taken in world coordinates while the old plane still holds; once it is transformed,
    // vertexAt() would use the new one.
    for (int i = 0; i < numVertices(); ++i)
        vertices.push_back(matrix * vertexAt(i));
    bool isMirrored = false;
    if (!own.extruded.transformBy(matrix, isMirrored))
        return Zorv::eSingular;
    const double factor = matrix.scale();
    // A mirrored multiline has its sides exchanged, which a negative scale does for all offsets at
    // once: scale 20 with factor 2 becomes -40.
    own.scale *= isMirrored ? -factor : factor;
    for (MlineCut& cut : own.cuts) {
        cut.from *= factor;
        cut.to *= factor;
    }
    // Has to wait for the new plane, in whose coordinates the vertices are now expressed.
    for (std::size_t i = 0; i < vertices.size(); ++i)
        own.path[i] = own.flat(vertices[i]);
    if (!vertices.empty())
        own.elevation = own.inPlane(vertices.front()).z;
    return Zorv::eOk;
}

Status ZrDbMline::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // Openings have no grips; their jambs appear among the stretch points only.
    for (int i = 0; i < numVertices(); ++i)
        points.append(vertexAt(i));
    return Zorv::eOk;
}

// A door takes along the opening in which it stands.
Status ZrDbMline::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    // Vertices first, then jambs. subMoveStretchPointsAt() takes its indices apart by this order,
    // so both must change together.
    for (int i = 0; i < numVertices(); ++i)
        points.append(vertexAt(i));
    const MlineGeometry geometry = geometryOf(this);
    for (const Jamb& jamb : jambsOf(geometry))
        points.append(data(this).inWorld(geometry.at(jamb.segment, jamb.place, geometry.offsets[jamb.line])));
    return Zorv::eOk;
}

Status ZrDbMline::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& own = data(this);
    const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(normal()) * offset;
    // Found before anything moves, so the indices mean the same jambs as when the points were
    // handed out.
    const std::vector<Jamb> jambs = jambsOf(geometryOf(this));
    ZrArray<int> vertices;
    std::vector<Jamb> held;
    for (const int index : indices)
        if (index < 0 || index >= numVertices() + static_cast<int>(jambs.size()))
            return Zorv::eBadIndex;
        else if (index < numVertices())
            vertices.append(index);
        else
            held.push_back(jambs[index - numVertices()]);
    stretch(own, vertices, held, {inPlane.x, inPlane.y});
    // Compares counts, so it relies on each vertex being named once. For an offset of (1, 2, 3)
    // and a normal along z, a single vertex moves by (1, 2), and the whole also rises by 3.
    if (vertices.length() == numVertices())
        own.elevation += inPlane.z; // the whole leaves its plane, one vertex can't
    return Zorv::eOk;
}
