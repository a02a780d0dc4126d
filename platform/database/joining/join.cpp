/*
 * Lets a curve grow by others that fit it. There is one joiner for each kind of source, hung on
 * its class at load time, and it changes the source in place. Each passes a test-and-take function
 * to joinAll, which offers it the other entities over and over and lists the places of those
 * taken. Light and old polylines share PolylineEnds, which works on a light polyline.
 * zrdbJoinEntities uses the same joiner on a fresh polyline made from the first entity, and
 * succeeds if the rest are taken as well.
 */
#include <algorithm>
#include <cmath>

#include "database/curve_joining.h"
#include "database/curves/curve_pieces.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "geometry/nurbs.h"

ZR_RX_CLASS(ZrDbJoinEntityPE, L"ZrRxObject", nullptr)

using Status = Zorv::ErrorStatus;

namespace
{

// Goes round until none of the rest fits any more. join(entity): whether it was taken.
template <class Join>
Status joinAll(const ZrArray<ZrDbEntity*>& others, ZrArray<int>& joined, const Join& join)
{
    joined.clear();
    // Taking one moves the ends, so another that was refused may fit now. With a source from 0 to
    // 1 and the others 2 to 3 and 1 to 2, the first round takes number 1 and the second number 0;
    // joined is then 1, 0, in the order of taking.
    for (bool found = true; found;) {
        found = false;
        for (int i = 0; i < others.length(); ++i)
            if (!joined.contains(i) && others[i] && join(*others[i])) {
                joined.append(i);
                found = true;
            }
    }
    // Null entries are passed over and never get into joined, so a caller that counts sees them as
    // not taken.
    return joined.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
}

// Lines on one line, also with gaps between them: the result reaches from the first end to the last.
bool joinLine(ZrDbLine& source, const ZrDbEntity& entity, const ZrGeTol& tol)
{
    const ZrDbLine* const other = ZrDbLine::cast(&entity);
    const ZrGeLine3d through(source.startPoint(), source.endPoint());
    if (!other || other == &source || !through.isOn(other->startPoint(), tol) ||
        !through.isOn(other->endPoint(), tol))
        return false;
    const double length = source.startPoint().distanceTo(source.endPoint());
    if (!(length > 0))
        return false;
    const ZrGeVector3d along = (source.endPoint() - source.startPoint()) / length;
    const ZrGePoint3d start = source.startPoint();
    // Places along the source, measured from its start before either end moves. With a source from
    // 0 to 10 and another line from 15 to 12, a is 15 and b is 12: the end moves to 15 and the gap
    // from 10 to 12 is filled. A line within the source changes nothing but still counts as taken.
    const double a = (other->startPoint() - start).dotProduct(along),
                 b = (other->endPoint() - start).dotProduct(along);
    if (std::min(a, b) < 0)
        source.setStartPoint(a < b ? other->startPoint() : other->endPoint());
    if (std::max(a, b) > length)
        source.setEndPoint(a > b ? other->startPoint() : other->endPoint());
    return true;
}

// Adds open curves to either end of a light polyline with two vertices or more. It keeps
// references to the polyline and the tolerance, which must outlive it, and counts across calls
// what went in at the front.
class PolylineEnds
{
public:
    PolylineEnds(ZrDbPolyline& polyline, const ZrGeTol& tol) : m_polyline(polyline), m_tol(tol) {}

    bool join(const ZrDbEntity& entity)
    {
        const ZrDbCurve* const curve = ZrDbCurve::cast(&entity);
        // Once closeIfRound has closed the polyline it has no free ends, and whatever comes later
        // is refused here.
        if (!curve || curve == &m_polyline || curve->isClosed() || m_polyline.isClosed())
            return false;
        const std::unique_ptr<ZrGeCurve3d> shape(curve->toGeCurve());
        const ZrGeVector3d normal = m_polyline.normal();
        const std::unique_ptr<ZrDbPolyline> piece(
            shape && shape->interval().isBounded() ? zr::polylineFrom(*shape, &normal, m_tol) : nullptr);
        // Elevations can be compared only once both normals point the same way, as they are
        // measured along them.
        if (!piece || !piece->normal().isCodirectionalTo(normal, m_tol) ||
            std::fabs(piece->elevation() - m_polyline.elevation()) > m_tol.equalPoint())
            return false;
        // Has to come before reverseCurve, because the widths are matched by vertex number.
        takeWidths(*piece, entity);
        const unsigned last = m_polyline.numVerts() - 1, pieceLast = piece->numVerts() - 1;
        const bool atEnd = touches(last, *piece, 0) || touches(last, *piece, pieceLast);
        if (!atEnd && !touches(0, *piece, 0) && !touches(0, *piece, pieceLast))
            return false;
        // A piece for the end must begin at the joint and one for the start must finish there. If
        // it would fit both, the end wins, and closeIfRound finds the other meeting.
        if (atEnd ? !touches(last, *piece, 0) : !touches(0, *piece, pieceLast))
            piece->reverseCurve();
        atEnd ? append(*piece) : prepend(*piece);
        closeIfRound();
        return true;
    }
    unsigned countBefore() const { return m_before; } // vertices that came before the first one

private:
    static ZrGePoint2d pointOf(const ZrDbPolyline& polyline, unsigned i)
    {
        ZrGePoint2d point;
        polyline.getPointAt(i, point);
        return point;
    }
    static double bulgeOf(const ZrDbPolyline& polyline, unsigned i)
    {
        double bulge = 0;
        polyline.getBulgeAt(i, bulge);
        return bulge;
    }
    struct Widths {
        double start = 0, end = 0;
    };
    static Widths widthsOf(const ZrDbPolyline& polyline, unsigned i)
    {
        Widths widths;
        polyline.getWidthsAt(i, widths.start, widths.end);
        return widths;
    }
    // A shape has none; those of the polyline that it was made of are known by their numbers.
    static void takeWidths(ZrDbPolyline& piece, const ZrDbEntity& entity)
    {
        const auto* light = ZrDbPolyline::cast(&entity);
        const auto* const heavy = ZrDb2dPolyline::cast(&entity);
        const std::unique_ptr<ZrDbPolyline> drawn(heavy ? heavy->drawnPolyline() : nullptr);
        if (heavy)
            light = drawn.get();
        for (unsigned i = 0; i < piece.numVerts(); ++i) {
            const Widths widths = light ? widthsOf(*light, i) : Widths();
            piece.setWidthsAt(i, widths.start, widths.end);
        }
    }
    bool touches(unsigned vertex, const ZrDbPolyline& piece, unsigned other) const
    {
        return pointOf(m_polyline, vertex).isEqualTo(pointOf(piece, other), m_tol);
    }

    void append(const ZrDbPolyline& piece)
    {
        const unsigned joint = m_polyline.numVerts() - 1;
        const Widths first = widthsOf(piece, 0);
        // Bulge and widths belong to the segment that follows a vertex. The old last vertex had
        // none, so it takes those of the piece's first, which falls on it and isn't added: 3
        // vertices and a piece of 3 make 5.
        m_polyline.setBulgeAt(joint, bulgeOf(piece, 0));
        m_polyline.setWidthsAt(joint, first.start, first.end);
        for (unsigned i = 1; i < piece.numVerts(); ++i)
            insert(m_polyline.numVerts(), piece, i);
    }
    void prepend(const ZrDbPolyline& piece)
    {
        // Goes backwards, since each vertex is put in front of the one before. The piece's last
        // vertex falls on the old first one and is skipped: of 3 vertices, 1 and then 0 go in, and
        // m_before grows by 2.
        for (unsigned i = piece.numVerts() - 1; i-- > 0; ++m_before)
            insert(0, piece, i);
    }
    void insert(unsigned index, const ZrDbPolyline& piece, unsigned i)
    {
        const Widths widths = widthsOf(piece, i);
        m_polyline.addVertexAt(index, pointOf(piece, i), bulgeOf(piece, i), widths.start, widths.end);
    }
    void closeIfRound()
    {
        const unsigned last = m_polyline.numVerts() - 1;
        // Two half circles give three vertices, the last on the first. Without the last, the
        // segment from the second leads back to the first with its own bulge, so two vertices make
        // the ring. Fewer than three can't come round.
        if (last < 2 || !pointOf(m_polyline, 0).isEqualTo(pointOf(m_polyline, last), m_tol))
            return;
        m_polyline.removeVertexAt(last);
        m_polyline.setClosed(true);
    }

    ZrDbPolyline& m_polyline;
    const ZrGeTol& m_tol;
    unsigned m_before = 0;
};

// Straight chains in space.
bool joinInSpace(ZrDb3dPolyline& source, const ZrDbEntity& entity, const ZrGeTol& tol)
{
    const ZrDbCurve* const curve = ZrDbCurve::cast(&entity);
    const std::unique_ptr<ZrGeCurve3d> shape(curve && curve != &source ? curve->toGeCurve() : nullptr);
    const bool straight = shape && (shape->type() == ZrGe::kLineSeg3d || shape->type() == ZrGe::kPolyline3d);
    if (!straight || curve->isClosed() || source.isClosed() || source.polyType() != ZrDb3dPolyline::kNoFit)
        return false;
    ZrGePoint3d first, last;
    if (source.getStartPoint(first) != Zorv::eOk || source.getEndPoint(last) != Zorv::eOk)
        return false;
    const bool atEnd = last.isEqualTo(shape->startPoint(), tol) || last.isEqualTo(shape->endPoint(), tol);
    const ZrGePoint3d joint = atEnd ? last : first;
    // The shape must lead away from the joint, as its points are added from there outwards.
    if (!joint.isEqualTo(shape->startPoint(), tol)) {
        if (!joint.isEqualTo(shape->endPoint(), tol))
            return false;
        shape->reverse();
    }
    const ZrGeInterval range = shape->interval();
    ZrGePoint3d point;
    // Begins one step in, because the first point is the joint that the source already has.
    for (double t = range.lowerBound() + 1; t <= range.upperBound() + 1e-9; ++t) {
        point = shape->evalPoint(t);
        // The source's other end is there already, so the polyline is closed instead of getting a
        // second vertex in that place.
        if (point.isEqualTo(atEnd ? first : last, tol)) { // it comes round
            source.makeClosed();
            break;
        }
        auto* const vertex = new ZrDb3dPolylineVertex(point);
        // A null id puts the vertex at the front. Taken outwards from the joint, C and then D
        // before A, B give D, C, A, B.
        atEnd ? source.appendVertex(vertex) : source.insertVertexAt(ZrDbObjectId(), vertex);
        vertex->close();
    }
    return true;
}

class LineJoin : public ZrDbJoinEntityPE
{
public:
    Status joinEntities(ZrDbEntity* source, const ZrArray<ZrDbEntity*>& others, ZrArray<int>& joined,
                        const ZrGeTol& tol) const override
    {
        ZrDbLine* const line = ZrDbLine::cast(source);
        return line ? joinAll(others, joined, [&](const ZrDbEntity& e) { return joinLine(*line, e, tol); })
                    : Zorv::eWrongKind;
    }
};

class PolylineJoin : public ZrDbJoinEntityPE
{
public:
    Status joinEntities(ZrDbEntity* source, const ZrArray<ZrDbEntity*>& others, ZrArray<int>& joined,
                        const ZrGeTol& tol) const override
    {
        ZrDbPolyline* const polyline = ZrDbPolyline::cast(source);
        // PolylineEnds tells a first from a last vertex, so there must be two. When the source is
        // refused, joined stays as it was.
        if (!polyline || polyline->numVerts() < 2)
            return Zorv::eWrongKind;
        PolylineEnds ends(*polyline, tol);
        const Status status = joinAll(others, joined, [&](const ZrDbEntity& e) { return ends.join(e); });
        if (double width = 0; polyline->getConstantWidth(width) == Zorv::eOk)
            polyline->setConstantWidth(width); // takes less room
        return status;
    }
};

// Joined as a light one; a fit goes when something is joined.
class OldPolylineJoin : public ZrDbJoinEntityPE
{
public:
    Status joinEntities(ZrDbEntity* source, const ZrArray<ZrDbEntity*>& others, ZrArray<int>& joined,
                        const ZrGeTol& tol) const override
    {
        ZrDb2dPolyline* const polyline = ZrDb2dPolyline::cast(source);
        // Works on a copy, so that the source keeps its fit and its vertices unless something is
        // joined; growTo then brings the result over.
        const std::unique_ptr<ZrDb2dPolyline> frame(polyline ? ZrDb2dPolyline::cast(polyline->clone())
                                                             : nullptr);
        if (!frame || (frame->polyType() != ZrDb2dPolyline::kNoFit && frame->straighten() != Zorv::eOk))
            return Zorv::eWrongKind;
        const std::unique_ptr<ZrDbPolyline> light = frame->drawnPolyline();
        if (light->numVerts() < 2)
            return Zorv::eWrongKind;
        PolylineEnds ends(*light, tol);
        // PolylineEnds knows the light copy and not the source it stands for, so the source has to
        // be kept out here.
        const Status status =
            joinAll(others, joined, [&](const ZrDbEntity& e) { return &e != source && ends.join(e); });
        return status == Zorv::eOk ? polyline->growTo(*light, ends.countBefore()) : status;
    }
};

class SpaceJoin : public ZrDbJoinEntityPE
{
public:
    Status joinEntities(ZrDbEntity* source, const ZrArray<ZrDbEntity*>& others, ZrArray<int>& joined,
                        const ZrGeTol& tol) const override
    {
        ZrDb3dPolyline* const polyline = ZrDb3dPolyline::cast(source);
        return polyline ? joinAll(others, joined,
                                  [&](const ZrDbEntity& e) { return joinInSpace(*polyline, e, tol); })
                        : Zorv::eWrongKind;
    }
};

// Whatever touches one of its ends becomes part of the spline.
bool joinToSpline(ZrDbSpline& spline, const ZrDbEntity& entity, const ZrGeTol& tol)
{
    const ZrDbCurve* const other = ZrDbCurve::cast(&entity);
    const std::unique_ptr<ZrGeCurve3d> shape(other ? other->toGeCurve() : nullptr);
    ZrGePoint3d end;
    if (!shape || other->isClosed() || spline.isClosed() || !shape->hasStartPoint(end) ||
        !shape->hasEndPoint(end))
        return false;
    ZrGeNurbCurve3d piece = ZrGeNurbCurve3d::fromCurve(*shape);
    const double reach = tol.equalPoint();
    const auto become = [&](ZrGeNurbCurve3d& whole) {
        const std::vector<ZrGePoint3d>& points = whole.points();
        // Ends that nearly meet are made to coincide. The start is copied out first, as points
        // refers to the curve that is about to change.
        if (const ZrGePoint3d start = points.front(); start.distanceTo(points.back()) <= reach)
            whole.setControlPoint(static_cast<int>(points.size()) - 1, start);
        return spline.setCurve(whole) == Zorv::eOk;
    };
    // Tries the piece behind the spline and before it, then both again with the piece reversed.
    // The spline itself isn't turned, so its direction stays.
    for (int turn = 0; turn < 2; ++turn, piece.reverse()) {
        ZrGeNurbCurve3d whole = spline.curve();
        if (whole.join(piece, reach))
            return become(whole);
        whole = piece;
        if (whole.join(spline.curve(), reach))
            return become(whole);
    }
    return false;
}

class SplineJoin : public ZrDbJoinEntityPE
{
public:
    Status joinEntities(ZrDbEntity* source, const ZrArray<ZrDbEntity*>& others, ZrArray<int>& joined,
                        const ZrGeTol& tol) const override
    {
        ZrDbSpline* const spline = ZrDbSpline::cast(source);
        return spline ? joinAll(others, joined,
                                [&](const ZrDbEntity& e) { return joinToSpline(*spline, e, tol); })
                      : Zorv::eWrongKind;
    }
};

// The classes keep pointers to these objects, which therefore live as long as the program and
// stand before attached, whose initializer uses them.
const LineJoin lineJoin;
const SplineJoin splineJoin;
const PolylineJoin polylineJoin;
const OldPolylineJoin oldPolylineJoin;
const SpaceJoin spaceJoin;

template <class Entity> void attach(const ZrDbJoinEntityPE& extension)
{
    Entity::rxInit()->addX(ZrDbJoinEntityPE::rxInit(), const_cast<ZrDbJoinEntityPE*>(&extension));
}

// The value doesn't matter; its initializer makes the joiners known when the program loads.
[[maybe_unused]] const bool attached = [] {
    attach<ZrDbLine>(lineJoin);
    attach<ZrDbPolyline>(polylineJoin);
    attach<ZrDb2dPolyline>(oldPolylineJoin);
    attach<ZrDb3dPolyline>(spaceJoin);
    attach<ZrDbSpline>(splineJoin);
    return true;
}();

} // namespace

// All or nothing: either the caller owns one new polyline made from the entities, or joined is
// null. The entities themselves aren't changed, as even the first is converted into a new object.
Status zrdbJoinEntities(const ZrArray<ZrDbEntity*>& entities, ZrDbEntity*& joined, const ZrGeTol& tol)
{
    joined = nullptr;
    if (entities.isEmpty())
        return Zorv::eBadArgument;
    ZrDbEntity* made = nullptr;
    Status status = zrdbConvertEntityToPolyline(entities[0], made);
    if (status != Zorv::eOk)
        return status;
    std::unique_ptr<ZrDbEntity> owned(made);
    ZrArray<ZrDbEntity*> others;
    for (int i = 1; i < entities.length(); ++i)
        others.append(entities[i]);
    ZrArray<int> taken;
    if (!others.isEmpty())
        status = polylineJoin.joinEntities(made, others, taken, tol);
    // Holds for a first entity that can't be joined to as well, since nothing is taken then; owned
    // deletes the polyline. A single entity gets past with 0 of 0 and comes back converted.
    if (taken.length() < others.length())
        return Zorv::eNotApplicable;
    joined = owned.release();
    return status;
}
