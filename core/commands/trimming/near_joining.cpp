// Polylines whose ends nearly meet become one.
#include <algorithm>
#include <cmath>
#include <set>

#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbField.h"
#include "geometry/box_tree.h"
#include "geometry/rounding.h"
#include "notices/succession.h"
#include "pal/stopping.h"
#include "polylines/polyline_forms.h"
#include "regeneration/append.h"
#include "trimming/joining.h"
#include "trimming/private/PolylineShape.h"

namespace
{
// Joins polylines end to end where their ends lie within a gap, filling it by a segment or by
// extending both sides to where they meet. joinWithin() first joins those of the same look that
// touch, then all within the full gap. In joinAmong(), each polyline not yet taken starts a Chain;
// joinTo() asks Pieces for the nearest free end and lets the chain take it until none is near
// enough or the chain closes. The first polyline of a chain is then rewritten with the whole
// shape, and the others are erased. 3D polylines go to joinTouching() at the end.
struct Piece {
    ZrDbObjectId id;
    std::unique_ptr<ZrDbPolyline> polyline; // light, whatever its form in the drawing
    PolylineShape shape;
};

// Null: it is closed, or doesn't lie in a plane.
std::unique_ptr<ZrDbPolyline> openPolyline(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    if (!curve || curve->isClosed() || !(ZrDbPolyline::cast(curve) || ZrDb2dPolyline::cast(curve)))
        return nullptr;
    ZrDbEntity* made = nullptr;
    zrdbConvertEntityToPolyline(curve, made);
    return std::unique_ptr<ZrDbPolyline>(ZrDbPolyline::cast(made));
}

// The normals must be parallel and the start of b must lie in the plane of a. With normal (0, 0,
// 1) and elevation 5, a start at (3, 4, 5) gives 5 - 5 = 0 and fits; one at z = 5.1 doesn't.
bool isInPlaneOf(const ZrDbPolyline& a, const ZrDbPolyline& b)
{
    ZrGePoint3d place;
    b.getPointAt(0, place);
    constexpr double near = 1e-6;
    return a.normal().isParallelTo(b.normal()) &&
           std::abs(a.normal().dotProduct(place.asVector()) - a.elevation()) < near;
}

// A shape that grows at either end but is appended to at its last vertex alone: take() turns it
// round when the next piece lies at its start, and m_isTurned remembers this so that shape() can
// turn the result back.
class Chain
{
public:
    Chain(PolylineShape start, double gap, GapFiller filler)
        : m_shape(std::move(start)), m_gap(gap), m_filler(filler)
    {
    }

    // It runs as its first piece did.
    PolylineShape shape() const
    {
        PolylineShape shape = m_shape;
        if (m_isTurned)
            shape.reverse();
        return shape;
    }
    ZrGePoint3d first() const { return m_shape.placeOf(0); }
    ZrGePoint3d last() const { return m_shape.placeOf(m_shape.count() - 1); }

    // False: the gap can't be filled in that way.
    bool take(PolylineShape other)
    {
        // Laid into the chain's plane before anything is measured or appended. As other is a copy,
        // the shape kept in Pieces stays as it was, even if the piece is refused.
        other.layInto(m_shape);
        const auto nearest = [&](const ZrGePoint3d& place) {
            return std::min(place.distanceTo(other.placeOf(0)),
                            place.distanceTo(other.placeOf(other.count() - 1)));
        };
        if (nearest(first()) < nearest(last())) { // it goes on there; turning a long one takes time
            m_shape.reverse();
            m_isTurned = !m_isTurned;
        }
        // Now the chain's end is the one to go on from, so the other has to start there.
        if (other.placeOf(other.count() - 1).distanceTo(last()) < other.placeOf(0).distanceTo(last()))
            other.reverse();
        return goOnWith(other);
    }

    // Closing wins over a piece that is just as near or farther. With a gap of 0.5 and ends 0.3
    // apart, a next piece at 0.4 lets it close, one at 0.2 is taken first. Without a next piece
    // the distance is infinite.
    bool mayClose(double nextDistance) const
    {
        const double distance = first().distanceTo(last());
        return m_shape.count() > 2 && distance <= m_gap && distance <= nextDistance;
    }

    // False: the gap can't be filled in that way.
    bool close()
    {
        // Counted while the shape is still open, so that this is the segment that leads to the
        // loose end.
        const int lastSegment = m_shape.segments() - 1;
        const auto meeting = meetingWith(m_shape);
        if (zr::isSamePlace(first(), last())) {
            // Start and end are the same place: closing supplies the last segment's end, and a
            // second vertex there would only leave a segment without length.
            m_shape.vertices.pop_back();
        } else if (meeting && lastSegment > 1) {
            // Two segments already share a vertex, and their lines meet there, not across the gap;
            // hence at least three are needed for a new corner.
            m_shape.isClosed = true;
            m_shape.putCorner(lastSegment, 0, *meeting);
        } else if (m_filler == GapFiller::ByExtending && !goesStraightOn(m_shape)) {
            return false;
        }
        return m_shape.isClosed = true;
    }

private:
    // Where its end and the start of the other would meet. None: not within the gap, only rounding would tell
    // where, or that isn't wanted.
    std::optional<Corner> meetingWith(const PolylineShape& other) const
    {
        // Both segments are carried on to a common point. When close() calls this, other is the
        // chain itself, and its own first segment is the beginning.
        const auto ending = m_shape.segment(m_shape.segments() - 1), beginning = other.segment(0);
        if (m_filler == GapFiller::BySegment || !ending || !beginning || isOneLineWith(other))
            return {};
        const ZrGePoint3d end = last(), start = other.placeOf(0);
        std::optional<Corner> corner =
            roundCorner({ending.get(), beforeLast(), end}, {beginning.get(), other.placeOf(1), start}, 0)
                .corner;
        // The corner must lie within the gap of both ends. With a gap of 0.5, a line along X
        // ending at (10, 0) and an upright one starting at (10.3, 0.4) meet at (10.3, 0): 0.3 and
        // 0.4 away, so it counts. Lines that are nearly parallel may meet far off, and that is
        // turned down here.
        const bool meets = corner && corner->isSharp() && corner->ends[0].distanceTo(end) <= m_gap &&
                           corner->ends[0].distanceTo(start) <= m_gap;
        return meets ? std::move(corner) : std::nullopt;
    }

    // Ends in the same place are simply appended. Otherwise both sides are cut or lengthened to
    // their meeting point, if there is one; failing that, the corner keeps two different ends and
    // a straight segment bridges them.
    bool goOnWith(PolylineShape& other)
    {
        Corner corner;
        corner.ends[0] = last();
        corner.ends[1] = other.placeOf(0);
        if (!corner.isSharp()) {
            if (const std::optional<Corner> meeting = meetingWith(other)) {
                m_shape.cutAt(m_shape.segments() - 1, meeting->ends[0], true);
                other.cutAt(0, meeting->ends[0], false);
                corner.ends[0] = corner.ends[1] = meeting->ends[0];
            } else if (m_filler == GapFiller::ByExtending && !goesStraightOn(other)) {
                // Nothing has been changed in the chain yet, apart from perhaps its direction, so
                // it can go on with another piece.
                return false;
            }
        }
        m_shape.append(other, corner);
        return true;
    }

    // The piece between them is itself what makes them longer.
    bool goesStraightOn(const PolylineShape& other) const
    {
        return !m_shape.isArc(m_shape.segments() - 1) && !other.isArc(0) &&
               doGoStraightOn(beforeLast(), last(), other.placeOf(0), other.placeOf(1));
    }

    // For such lines a tiny error moves the meeting point a long way: 0.001 beside each other and
    // 0.001 radians apart, they meet about 1 unit off. They get a bridging segment instead of a
    // corner.
    bool isOneLineWith(const PolylineShape& other) const
    {
        constexpr double rounded = 1e-3; // radians: their ends lie farther apart than those of the gap
        return goesStraightOn(other) &&
               (last() - beforeLast()).angleTo(other.placeOf(1) - other.placeOf(0)) <= rounded;
    }

    ZrGePoint3d beforeLast() const { return m_shape.placeOf(m_shape.count() - 2); }

    PolylineShape m_shape;
    // Whether m_shape now runs against its first piece.
    bool m_isTurned = false;
    const double m_gap;
    const GapFiller m_filler;
};

// It keeps its place and its form.
bool replace(const Piece& piece, const PolylineShape& shape)
{
    // Asked before the change, since a light polyline is what gets written; a heavy one has to be
    // made heavy again afterwards. The pointer is temporary, so the object is closed again before
    // reshape() works on it.
    const bool isHeavy = ZrDbObjectPointer<ZrDb2dPolyline>(piece.id);
    if (shape.writeTo(*piece.polyline) != Zorv::eOk || !reshape(piece.id, *piece.polyline))
        return false;
    if (isHeavy)
        makeHeavy(piece.id);
    return true;
}
// The polylines that may still be joined, found by where they end.
class Pieces
{
public:
    Pieces(std::vector<Piece> all, double gap)
        : m_all(std::move(all)), m_states(m_all.size()), m_gap(gap), m_ends(endsOf(m_all))
    {
    }

    std::size_t count() const { return m_all.size(); }
    const Piece& operator[](std::size_t i) const { return m_all[i]; }
    bool isFree(std::size_t i) const { return m_states[i] != Taken; }
    void take(std::size_t i) { m_states[i] = Taken; }
    void refuse(std::size_t i) // for the chain that is made now
    {
        m_states[i] = Refused;
        m_refused.push_back(i);
    }
    int offerAgain() // how many were refused
    {
        const int count = static_cast<int>(m_refused.size());
        // The list is emptied while its old content is walked, so the next chain starts without
        // refusals and may take these pieces.
        for (const std::size_t i : std::exchange(m_refused, {}))
            m_states[i] = Free;
        return count;
    }

    struct Found {
        std::size_t piece = 0;
        double distance = INFINITY; // beyond the gap: there is none
    };
    // Of several that are as near, one at the chain's end, and there the first.
    Found nearestTo(const Chain& chain, const ZrDbPolyline& plane) const
    {
        Found found;
        for (const ZrGePoint3d& end : {chain.last(), chain.first()}) {
            Found here;
            // The box only narrows the search in X and Y; the distance in space decides below.
            zr::FlatBox around = zr::FlatBox::around({end.x, end.y}, {end.x, end.y});
            around.swell(m_gap);
            m_ends.visit(around, [&](std::size_t number) {
                // endsOf() gives two boxes for each piece, start before end, so number 7 is the
                // last vertex of piece 3. Its order and this arithmetic must change together.
                const std::size_t i = number / 2;
                const PolylineShape& shape = m_all[i].shape;
                const double distance = end.distanceTo(shape.placeOf(number % 2 ? shape.count() - 1 : 0));
                // Comparing the index after the distance makes the result independent of the order
                // in which the tree visits the boxes.
                if (m_states[i] == Free && distance <= m_gap && isInPlaneOf(plane, *m_all[i].polyline) &&
                    std::pair(distance, i) < std::pair(here.distance, here.piece))
                    here = {i, distance};
            });
            // Strictly nearer: on a tie the chain's last end, searched first, wins. That spares
            // take() from turning the chain.
            if (here.distance < found.distance)
                found = here;
        }
        return found;
    }

private:
    // Taken is for good, Refused lasts until offerAgain(). Free must stay the first, as the vector
    // starts out filled with zeros.
    enum State : unsigned char { Free, Taken, Refused };

    // Seen along the Z axis: what is near in space is near there, too.
    static std::vector<zr::FlatBox> endsOf(const std::vector<Piece>& all)
    {
        std::vector<zr::FlatBox> ends;
        for (const Piece& each : all)
            for (const int vertex : {0, each.shape.count() - 1}) {
                const ZrGePoint3d place = each.shape.placeOf(vertex);
                ends.push_back(zr::FlatBox::around({place.x, place.y}, {place.x, place.y}));
            }
        return ends;
    }

    // Must stay declared before m_states and m_ends: the constructor moves the pieces in here and
    // then makes the others from this member.
    std::vector<Piece> m_all;
    std::vector<State> m_states;
    std::vector<std::size_t> m_refused;
    const double m_gap;
    const zr::BoxTree m_ends;
};

// Whether others went into the piece.
bool joinTo(std::size_t start, Pieces& pieces, double gap, GapFiller filler, JoinedPolylines& result)
{
    // Taken first, or the search would find the chain's own ends. It stays taken even if nothing
    // joins it, so later chains don't try it again.
    pieces.take(start);
    Chain chain(pieces[start].shape, gap, filler);
    std::vector<std::size_t> taken;
    for (;;) {
        // Every piece is compared with the plane of the first, so that small deviations can't add
        // up along the chain. Each round takes or refuses one piece or leaves the loop, so it
        // ends.
        const Pieces::Found next = pieces.nearestTo(chain, *pieces[start].polyline);
        // A polyline that nothing has joined isn't closed just because its own ends are near each
        // other.
        if (!taken.empty() && chain.mayClose(next.distance)) {
            // Whether the gap was closed or not, the chain ends here; a failure is counted as one
            // place left apart.
            result.apart += !chain.close();
            break;
        }
        if (next.distance > gap)
            break;
        if (chain.take(pieces[next.piece].shape)) {
            pieces.take(next.piece);
            taken.push_back(next.piece);
        } else {
            pieces.refuse(next.piece);
        }
    }
    result.apart += pieces.offerAgain();
    ZrDbObjectIdArray parts({pieces[start].id});
    for (const std::size_t i : taken)
        parts.append(pieces[i].id);
    // Written before the others are erased: if that fails, they are all still in the drawing.
    if (taken.empty() || !replace(pieces[start], chain.shape()))
        return false;
    for (const std::size_t i : taken)
        delent(pieces[i].id);
    succeed(parts, pieces[start].id);
    return true;
}

// Those that took others in are wholes now.
void joinAmong(const ZrDbObjectIdArray& ids, double gap, GapFiller filler, JoinedPolylines& result,
               std::set<ZrDbObjectId>& wholes)
{
    std::vector<Piece> open;
    for (const ZrDbObjectId id : ids)
        if (zr::isStopped()) {
            return;
        } else if (auto polyline = openPolyline(id)) {
            PolylineShape shape(*polyline);
            open.push_back({id, std::move(polyline), std::move(shape)});
        }
    Pieces pieces(std::move(open), gap);
    // The earliest polyline still free starts the chain, so it is the one that survives. Stopping
    // takes effect between two chains, not within one.
    for (std::size_t i = 0; i < pieces.count() && !zr::isStopped(); ++i)
        if (pieces.isFree(i) && joinTo(i, pieces, gap, filler, result))
            wholes.insert(pieces[i].id);
}

// Keeps the order of ids within each group, and the groups in the order their looks first appear:
// red, blue, red gives {1, 3} and {2}. looks and sorted run side by side, one entry each per look.
// What can't be opened is left out.
std::vector<ZrDbObjectIdArray> sortedByLook(const ZrDbObjectIdArray& ids)
{
    std::vector<ZrDbCurveLook> looks;
    std::vector<ZrDbObjectIdArray> sorted;
    for (const ZrDbObjectId id : ids)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity) {
            const ZrDbCurveLook look = zrdbLookOf(*entity);
            const std::size_t place = std::ranges::find(looks, look) - looks.begin();
            if (place == looks.size()) {
                looks.push_back(look);
                sorted.emplace_back();
            }
            sorted[place].append(id);
        }
    return sorted;
}
} // namespace

JoinedPolylines joinWithin(const ZrDbObjectIdArray& ids, double gap, GapFiller filler)
{
    JoinedPolylines result;
    std::set<ZrDbObjectId> wholes;
    const double touching = roundingOf(ids);
    // Where several polylines touch at one place, those that look alike find each other before the
    // rest can get in between. With a single group the pass below does the same work.
    if (const auto groups = sortedByLook(ids); groups.size() > 1)
        for (const ZrDbObjectIdArray& alike : groups)
            joinAmong(alike, touching, filler, result, wholes);
    result.apart = 0; // these are met again
    // Even with a gap of 0, ends that differ by rounding alone are joined.
    joinAmong(ids, std::max(gap, touching), filler, result, wholes);
    if (zr::isStopped())
        return {};
    // openPolyline() passes 3D polylines over, so they are gathered for a pass of their own.
    ZrDbObjectIdArray inSpace;
    for (const ZrDbObjectId id : ids)
        if (ZrDbObjectPointer<ZrDb3dPolyline>(id))
            inSpace.append(id);
    // A whole from the first pass may have gone into another chain in the second; being erased, it
    // no longer counts.
    result.chains =
        static_cast<int>(std::ranges::count_if(wholes, [](ZrDbObjectId id) { return !id.isErased(); }));
    result.chains += inSpace.length() > 1 && joinTouching(inSpace, std::max(gap, touching)) > 0;
    return result;
}
