/*
 * Makes hatches from a circle or a polyline, filling either what it encloses or the strip between
 * two offset copies of it. Closed copies become a loop each; open ones are tied together by two
 * end lines into a single loop. The loops go into a fresh hatch that is in no drawing, and it is
 * handed over only after it could be evaluated, so an error before that leaves the caller's hatch
 * as it was.
 */
#include "hatch/hatch_band.h"

#include <vector>

#include "database/curve_joining.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "hatch/hatch_settings.h"
#include "hatch/ZrHatchDrawJig.h"
#include "regeneration/append.h"

using Status = Zorv::ErrorStatus;

// Beside a curve

namespace
{

// Succeeds only if the offset gives exactly one curve, of the wanted class.
template <class Curve> Status onlyOffset(const Curve& curve, double offset, std::unique_ptr<Curve>& made)
{
    if (offset == 0) {
        made.reset(static_cast<Curve*>(curve.clone()));
        return made ? Zorv::eOk : Zorv::eBadArgument;
    }
    ZrArray<void*> found;
    const Status status = curve.getOffsetCurves(offset, found);
    std::vector<std::unique_ptr<ZrDbEntity>> curves;
    // The curves belong to us as soon as they are found. They get owners before the status is
    // looked at, so that they are freed on each way out.
    for (void* const each : found)
        curves.emplace_back(static_cast<ZrDbEntity*>(each));
    // An error of the offset itself goes first; then no curve at all is eBadArgument, and several
    // are bandSplits.
    if (status != Zorv::eOk || curves.size() != 1)
        return status != Zorv::eOk ? status : curves.empty() ? Zorv::eBadArgument : bandSplits;
    // The cast below is valid only after this test, as an offset may come back as another kind of
    // curve.
    if (!Curve::cast(curves.front().get()))
        return Zorv::eBadArgument;
    made.reset(static_cast<Curve*>(curves.front().release()));
    return Zorv::eOk;
}

struct Band {
    std::unique_ptr<ZrDbPolyline> first, second;

    // The second edge isn't tried when the first fails. caps() needs both, so it may be called
    // only after eOk.
    static Status along(const ZrDbPolyline& path, double first, double second, Band& band)
    {
        const Status status = makeOffsetPolyline(path, first, band.first);
        return status == Zorv::eOk ? makeOffsetPolyline(path, second, band.second) : status;
    }

    struct Caps {
        ZrDbLine start, end;
    };
    // The lines are directed so that first, end, second backwards and start make a ring. With
    // edges from x = 0 to 10, the first at y = 1 and the second at y = -1, start runs from (0, -1)
    // to (0, 1) and end from (10, 1) to (10, -1).
    Caps caps() const
    {
        ZrGePoint3d ends[4];
        first->getStartPoint(ends[0]);
        second->getStartPoint(ends[1]);
        first->getEndPoint(ends[2]);
        second->getEndPoint(ends[3]);
        return {ZrDbLine(ends[1], ends[0]), ZrDbLine(ends[2], ends[3])};
    }
};

} // namespace

Status makeOffsetCircle(const ZrDbCircle& circle, double offset, std::unique_ptr<ZrDbCircle>& made)
{
    return onlyOffset(circle, offset, made);
}
Status makeOffsetPolyline(const ZrDbPolyline& polyline, double offset, std::unique_ptr<ZrDbPolyline>& made)
{
    return onlyOffset(polyline, offset, made);
}
// Here the offset may be of another class than the curve itself, as long as it is some ZrDbCurve.
Status makeOffsetCurve(const ZrDbCurve& curve, double offset, std::unique_ptr<ZrDbCurve>& made)
{
    return onlyOffset(curve, offset, made);
}

Status makeOffsetPolylineBoundaryLoop(const ZrDbPolyline& path, double first, double second,
                                      unsigned lastIndex, std::unique_ptr<ZrDbEntity>& loop)
{
    if (path.isClosed())
        return Zorv::eBadArgument;
    const std::unique_ptr<ZrDbPolyline> part(static_cast<ZrDbPolyline*>(path.clone()));
    // Cuts the copy from its end: of five vertices, a lastIndex of 2 leaves those from 0 to 2. If
    // lastIndex is the last vertex or beyond, nothing is cut.
    while (part->numVerts() > lastIndex + 1)
        part->removeVertexAt(part->numVerts() - 1);
    Band band;
    if (const Status status = Band::along(*part, first, second, band); status != Zorv::eOk)
        return status;
    Band::Caps caps = band.caps();
    ZrDbEntity* joined = nullptr;
    const Status status =
        zrdbJoinEntities({band.first.get(), &caps.end, &caps.start, band.second.get()}, joined);
    loop.reset(joined);
    return status;
}

Status zrdbiIsPolylineCounterClockwise(const ZrDbPolyline& polyline, bool& isSo)
{
    // Set before the tests, so it is true with an error as well: callers have to look at the
    // status first.
    isSo = true;
    const unsigned count = polyline.numVerts();
    if (!polyline.isClosed() || count < 3)
        return Zorv::eBadArgument;
    ZrGePoint2d first, next, last;
    polyline.getPointAt(0, first);
    polyline.getPointAt(1, next);
    polyline.getPointAt(count - 1, last);
    isSo = (next - first).crossProduct(last - first) >= 0;
    return Zorv::eOk;
}

// Hatches

namespace
{

// New loops for a hatch; it changes only when they bound an area.
class Filling
{
public:
    Filling(const ZrGeVector3d& normal, double elevation) : m_hatch(std::make_unique<ZrDbHatch>())
    {
        setEntityDefaultProps(m_hatch.get());
        m_hatch->setNormal(normal);
        m_hatch->setElevation(elevation);
    }

    Status add(const ZrArray<const ZrDbEntity*>& edges, int type = ZrDbHatch::kExternal)
    {
        return m_hatch->impHatch()->appendLoop2(edges, type);
    }

    Status giveTo(ZrDbHatch*& hatch)
    {
        zredGetHatchInfoFromSysvar(m_hatch.get());
        // The edges may be offset copies that are gone after the call, so there is nothing to
        // follow.
        m_hatch->setAssociative(false);
        const Status status = m_hatch->evaluateHatch();
        if (status != Zorv::eOk)
            return status;
        // A given hatch keeps its identity and takes over the contents; otherwise the new one is
        // released and the caller has to free it.
        if (hatch)
            return hatch->copyFrom(m_hatch.get());
        hatch = m_hatch.release();
        return Zorv::eOk;
    }

private:
    std::unique_ptr<ZrDbHatch> m_hatch;
};

} // namespace

std::unique_ptr<ZrDbPolyline> closedIfItEndsAtItsStart(const ZrDbPolyline& path)
{
    std::unique_ptr<ZrDbPolyline> copy(static_cast<ZrDbPolyline*>(path.clone()));
    ZrGePoint3d start, end;
    if (path.isClosed() || path.getStartPoint(start) != Zorv::eOk || path.getEndPoint(end) != Zorv::eOk ||
        !ZrHatchDrawJig::isRelativelyEqualPoints(start, end))
        return copy;
    // Closing brings the last segment back to the start, so the doubled vertex has to go: (0,0),
    // (4,0), (4,3), (0,0) becomes a ring of three vertices.
    copy->removeVertexAt(copy->numVerts() - 1);
    copy->setClosed(true);
    return copy;
}

Status zrediMakeHatchWithCircle(const ZrDbCircle* circle, ZrDbHatch*& hatch)
{
    if (!circle)
        return Zorv::eBadArgument;
    if (circle->radius() == 0)
        return Zorv::eNotApplicable;
    // The elevation is the height of the centre along the normal, measured after turning it into
    // the plane.
    Filling filling(circle->normal(), (ZrGeMatrix3d::worldToPlane(circle->normal()) * circle->center()).z);
    if (ZrHatchDrawJig::getDrawMode() != ZrHatchDrawJig::Path) {
        const Status status = filling.add({circle});
        return status == Zorv::eOk ? filling.giveTo(hatch) : status;
    }
    double first = 0, second = 0;
    Status status = ZrHatchDrawJig::calculatePathOffsets(first, second);
    std::unique_ptr<ZrDbCircle> edges[2];
    // Each step from here on runs only while the status is good, so the first error is the one
    // that is returned.
    if (status == Zorv::eOk)
        status = makeOffsetCircle(*circle, first, edges[0]);
    if (status == Zorv::eOk)
        status = makeOffsetCircle(*circle, second, edges[1]);
    for (const std::unique_ptr<ZrDbCircle>& edge : edges)
        if (status == Zorv::eOk)
            status = filling.add({edge.get()});
    return status == Zorv::eOk ? filling.giveTo(hatch) : status;
}

Status zrediMakeHatchWithPolylineAndOrOffsets(const ZrDbPolyline* outline, bool isBand, double first,
                                              double second, ZrDbHatch*& hatch)
{
    if (!outline)
        return Zorv::eBadArgument;
    Filling filling(outline->normal(), outline->elevation());
    if (!isBand) {
        const Status status = outline->isClosed() ? filling.add({outline}) : Zorv::eNotApplicable;
        return status == Zorv::eOk ? filling.giveTo(hatch) : status;
    }
    const std::unique_ptr<ZrDbPolyline> path = closedIfItEndsAtItsStart(*outline);
    // Counted after closing, which may have taken a vertex away.
    if (path->numVerts() < 2)
        return Zorv::eNotApplicable;
    Band band;
    Status status = Band::along(*path, first, second, band);
    if (status != Zorv::eOk)
        return status;
    if (path->isClosed()) {
        for (const ZrDbPolyline* const edge : {band.first.get(), band.second.get()})
            if (status == Zorv::eOk)
                status = filling.add({edge});
    } else {
        // Named and not a temporary, because add() is given the addresses of its lines.
        const Band::Caps caps = band.caps();
        status = filling.add({band.first.get(), &caps.start, band.second.get(), &caps.end});
    }
    return status == Zorv::eOk ? filling.giveTo(hatch) : status;
}

Status zrediMakeHatchWithRectangle(const ZrDbPolyline* rectangle, ZrDbHatch*& hatch)
{
    if (!rectangle)
        return Zorv::eBadArgument;
    const std::unique_ptr<ZrDbPolyline> turned(static_cast<ZrDbPolyline*>(rectangle->clone()));
    if (bool isSo = true; zrdbiIsPolylineCounterClockwise(*turned, isSo) == Zorv::eOk && !isSo)
        turned->reverseCurve(); // so that outside is outside
    double first = 0, second = 0;
    const bool isBand = ZrHatchDrawJig::getDrawMode() == ZrHatchDrawJig::Path &&
                        ZrHatchDrawJig::calculatePathOffsets(first, second) == Zorv::eOk;
    // If the band can't be made, for instance because it would split, the whole rectangle is
    // filled instead.
    if (isBand &&
        zrediMakeHatchWithPolylineAndOrOffsets(turned.get(), true, first, second, hatch) == Zorv::eOk)
        return Zorv::eOk;
    return zrediMakeHatchWithPolylineAndOrOffsets(turned.get(), false, 0, 0, hatch);
}

// A null hatch gives a null id.
ZrDbObjectId addHatch(std::unique_ptr<ZrDbHatch> hatch)
{
    ZrDbHatch* const made = hatch.release();
    return made && apndrZrDbEntity(made) == Zorv::eOk ? made->objectId() : ZrDbObjectId();
}

Status zrediMakeHatchWithCircle(const ZrDbCircle* circle, ZrDbObjectId& id)
{
    // Starting from null makes the other overload create a hatch, which addHatch() then takes
    // over. The id is left alone if there was none to add.
    ZrDbHatch* hatch = nullptr;
    const Status status = zrediMakeHatchWithCircle(circle, hatch);
    if (status != Zorv::eOk)
        return status;
    id = addHatch(std::unique_ptr<ZrDbHatch>(hatch));
    return id.isNull() ? Zorv::eFailed : Zorv::eOk;
}
