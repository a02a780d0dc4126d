// Polylines whose ends nearly meet become one.
#include <algorithm>
#include <cmath>

#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "polylines/polyline_forms.h"
#include "regeneration/append.h"
#include "trimming/joining.h"
#include "trimming/private/PolylineShape.h"

namespace
{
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

bool isInPlaneOf(const ZrDbPolyline& a, const ZrDbPolyline& b)
{
    ZrGePoint3d place;
    b.getPointAt(0, place);
    constexpr double near = 1e-6;
    return a.normal().isParallelTo(b.normal()) &&
           std::abs(a.normal().dotProduct(place.asVector()) - a.elevation()) < near;
}

class Chain
{
public:
    Chain(PolylineShape start, double gap, GapFiller filler)
        : m_shape(std::move(start)), m_gap(gap), m_filler(filler)
    {
    }

    const PolylineShape& shape() const { return m_shape; }

    double distanceTo(const PolylineShape& other) const
    {
        const ZrGePoint3d start = other.placeOf(0), end = other.placeOf(other.count() - 1);
        return std::min(std::min(start.distanceTo(first()), start.distanceTo(last())),
                        std::min(end.distanceTo(first()), end.distanceTo(last())));
    }

    // False: the gap can't be filled in that way.
    bool take(PolylineShape other)
    {
        other.layInto(m_shape);
        const auto nearest = [&](const ZrGePoint3d& place) {
            return std::min(place.distanceTo(other.placeOf(0)),
                            place.distanceTo(other.placeOf(other.count() - 1)));
        };
        const bool isAtStart = nearest(first()) < nearest(last());
        if (isAtStart)
            m_shape.reverse();
        if (other.placeOf(other.count() - 1).distanceTo(last()) < other.placeOf(0).distanceTo(last()))
            other.reverse();
        const bool isDone = goOnWith(other);
        if (isAtStart)
            m_shape.reverse();
        return isDone;
    }

    bool mayClose(double nextDistance) const
    {
        const double distance = first().distanceTo(last());
        return m_shape.count() > 2 && distance <= m_gap && distance <= nextDistance;
    }

    void close()
    {
        const int lastSegment = m_shape.segments() - 1;
        const auto meeting = meetingOf(m_shape, m_shape);
        if (first().isEqualTo(last())) {
            m_shape.vertices.pop_back();
        } else if (meeting && lastSegment > 1) {
            m_shape.isClosed = true;
            m_shape.putCorner(lastSegment, 0, *meeting);
        } else if (m_filler == GapFiller::ByExtending) {
            return;
        }
        m_shape.isClosed = true;
    }

private:
    ZrGePoint3d first() const { return m_shape.placeOf(0); }
    ZrGePoint3d last() const { return m_shape.placeOf(m_shape.count() - 1); }

    // Where the end of one and the start of the other would meet. None: not within the gap, or that isn't
    // wanted.
    std::optional<Corner> meetingOf(const PolylineShape& from, const PolylineShape& to) const
    {
        const auto ending = from.segment(from.segments() - 1), beginning = to.segment(0);
        if (m_filler == GapFiller::BySegment || !ending || !beginning)
            return {};
        const ZrGePoint3d end = from.placeOf(from.count() - 1), start = to.placeOf(0);
        std::optional<Corner> corner = roundCorner({ending.get(), from.placeOf(from.count() - 2), end},
                                                   {beginning.get(), to.placeOf(1), start}, 0)
                                           .corner;
        const bool meets = corner && corner->isSharp() && corner->ends[0].distanceTo(end) <= m_gap &&
                           corner->ends[0].distanceTo(start) <= m_gap;
        return meets ? std::move(corner) : std::nullopt;
    }

    bool goOnWith(PolylineShape& other)
    {
        Corner corner;
        corner.ends[0] = last();
        corner.ends[1] = other.placeOf(0);
        if (!corner.isSharp()) {
            if (const std::optional<Corner> meeting = meetingOf(m_shape, other)) {
                m_shape.cutAt(m_shape.segments() - 1, meeting->ends[0], true);
                other.cutAt(0, meeting->ends[0], false);
                corner.ends[0] = corner.ends[1] = meeting->ends[0];
            } else if (m_filler == GapFiller::ByExtending && !isStraightOn(other)) {
                return false;
            }
        }
        m_shape.append(other, corner);
        return true;
    }

    // The piece between them is itself what makes them longer.
    bool isStraightOn(const PolylineShape& other) const
    {
        const int segment = m_shape.segments() - 1;
        const ZrGeVector3d way = other.placeOf(0) - last(), before = last() - m_shape.placeOf(segment),
                           after = other.placeOf(1) - other.placeOf(0);
        return !m_shape.isArc(segment) && !other.isArc(0) && way.isCodirectionalTo(before) &&
               way.isCodirectionalTo(after);
    }

    PolylineShape m_shape;
    const double m_gap;
    const GapFiller m_filler;
};

// It keeps its place and its form.
bool replace(const Piece& piece, const PolylineShape& shape)
{
    const bool isHeavy = ZrDbObjectPointer<ZrDb2dPolyline>(piece.id);
    if (shape.writeTo(*piece.polyline) != Zorv::eOk || !reshape(piece.id, *piece.polyline))
        return false;
    if (isHeavy)
        makeHeavy(piece.id);
    return true;
}
} // namespace

JoinedPolylines joinWithin(const ZrDbObjectIdArray& ids, double gap, GapFiller filler)
{
    JoinedPolylines result;
    std::vector<Piece> open;
    ZrDbObjectIdArray others;
    for (const ZrDbObjectId id : ids)
        if (auto polyline = openPolyline(id)) {
            PolylineShape shape(*polyline);
            open.push_back({id, std::move(polyline), std::move(shape)});
        } else {
            others.append(id);
        }
    gap = std::max(gap, ZrGeContext::gTol.equalPoint());
    while (!open.empty()) {
        const Piece start = std::move(open.front());
        open.erase(open.begin());
        Chain chain(start.shape, gap, filler);
        std::vector<const Piece*> left;
        for (const Piece& each : open)
            if (isInPlaneOf(*start.polyline, *each.polyline))
                left.push_back(&each);
        ZrDbObjectIdArray taken;
        bool isClosed = false;
        for (;;) {
            const auto distance = [&](const Piece* each) { return chain.distanceTo(each->shape); };
            const auto nearest = std::ranges::min_element(left, {}, distance);
            const double next = nearest == left.end() ? INFINITY : distance(*nearest);
            if (!taken.isEmpty() && chain.mayClose(next)) {
                chain.close();
                isClosed = true;
            }
            if (isClosed || next > gap)
                break;
            if (chain.take((*nearest)->shape))
                taken.append((*nearest)->id);
            left.erase(nearest);
        }
        if (taken.isEmpty() || !replace(start, chain.shape()))
            continue;
        for (const ZrDbObjectId id : taken)
            delent(id);
        std::erase_if(open, [&](const Piece& each) { return taken.contains(each.id); });
        result.joined += taken.length();
        ++result.chains;
    }
    if (const int joined = others.length() > 1 ? joinTouching(others, gap) : 0; joined > 0) {
        result.joined += joined - 1;
        ++result.chains;
    }
    return result;
}
