/*
 * Ties a viewport to the sheet object that serves as its border. whyNoOutline decides whether an
 * object qualifies, clipViewport makes it the border and fits the viewport to its extents, and
 * watchOutline adds the viewport to the object's persistent reactors. ViewportFollowing, attached
 * to the viewport class, then fits the viewport again after the outline has changed.
 * dropNeedlessOutline goes the other way: it takes the outline off and deletes it where the
 * viewport can show the same rectangle by itself.
 */
#include "viewports/viewport_outlines.h"

#include <algorithm>
#include <cmath>

#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbFollowerPE.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbViewport.h"
#include "geometry/classic_vectors.h"
#include "modeler/region.h"
#include "regeneration/append.h"
#include "viewports/message_names.h"
#include "viewports/tile_sets.h"

std::optional<TileArea> areaOf(ZrDbObjectId outline)
{
    // The upright box around the object: a circle of radius 2 about (5, 5) gives 3, 3, 7, 7. A
    // horizontal line has height 0 and gives none, so no viewport gets a side of length 0 from
    // here.
    const ZrDbObjectPointer<ZrDbEntity> object(outline);
    ZrDbExtents extents;
    if (!object || object->getGeomExtents(extents) != Zorv::eOk)
        return {};
    const TileArea area{extents.minPoint().x, extents.minPoint().y, extents.maxPoint().x,
                        extents.maxPoint().y};
    return area.width() > 0 && area.height() > 0 ? std::optional(area) : std::nullopt;
}

FailureText whyNoOutline(ZrDbObjectId id)
{
    constexpr unsigned leastCorners = 3;
    if (!zrdbLayoutManager()->getNonRectVPIdFromClipId(id).isNull())
        return Message::IsOutlineAlready;
    const ZrDbObjectPointer<ZrDbEntity> object(id);
    if (!object)
        return Message::CannotBeOutline;
    // Faces and regions are no curves, so they must be answered before the cast below, which would
    // refuse them.
    if (object->isKindOf(ZrDbFace::desc()) || object->isKindOf(ZrDbRegion::desc()))
        return areaOf(id) ? FailureText() : Message::OutlineIsFlat;
    const ZrRxClass* const kinds[] = {ZrDbCircle::desc(),     ZrDbPolyline::desc(), ZrDb2dPolyline::desc(),
                                      ZrDb3dPolyline::desc(), ZrDbEllipse::desc(),  ZrDbSpline::desc()};
    const ZrDbCurve* const curve = ZrDbCurve::cast(object);
    // Being a curve isn't enough: a line is one, too, but isn't among the kinds.
    if (!curve || std::ranges::none_of(kinds, [&](const ZrRxClass* kind) { return object->isKindOf(kind); }))
        return Message::CannotBeOutline;
    if (!curve->isClosed())
        return Message::OutlineIsOpen;
    // Counted before the area is asked for: two corners joined by arcs do enclose something, and
    // are refused all the same.
    if (const auto* const polyline = ZrDbPolyline::cast(curve);
        polyline && polyline->numVerts() < leastCorners)
        return Message::OutlineNeedsCorners;
    double area = 1; // of those that don't lie in a plane nobody knows it
    // The box alone doesn't tell: a closed polyline that runs back along its own slanting line has
    // a box with two sides, but an area of 0.
    const bool hasInside = areaOf(id) && (curve->getArea(area) != Zorv::eOk || area > 0);
    return hasInside ? FailureText() : Message::OutlineIsFlat;
}

bool isNeededAsOutline(ZrDbObjectId object, const ZrDbObjectIdArray& heirs)
{
    // The reason from whyNoOutline counts as true when there is one. With a single heir that
    // qualifies the object may go; with no heir, or with two pieces, it is needed.
    return !zrdbViewportCutBy(object).isNull() && (heirs.length() != 1 || whyNoOutline(heirs[0]));
}

namespace
{
ZrGePoint3d centreOf(const TileArea& area)
{
    return {(area.x0 + area.x1) / 2, (area.y0 + area.y1) / 2, 0};
}

void fit(ZrDbViewport& viewport, const TileArea& area)
{
    // Taken before the setters run, as keepPicture gets the old place of the border and it can't
    // be had afterwards.
    const zr::BorderPlace before = zr::borderPlaceOf(viewport);
    viewport.setCenterPoint(centreOf(area));
    viewport.setWidth(area.width());
    viewport.setHeight(area.height());
    zr::keepPicture(viewport, before);
}

struct ViewportFollowing : ZrDbFollowerPE {
    // The id is that of the viewport, not of the outline. If the outline is gone or has become
    // flat, the viewport keeps its last size and place.
    void follow(ZrDbObjectId id) const override
    {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
        const auto area = viewport ? areaOf(viewport->nonRectClipEntityId()) : std::nullopt;
        if (!area)
            return;
        if (fuzzeq(viewport->width(), area->width()) && fuzzeq(viewport->height(), area->height()))
            viewport->setCenterPoint(centreOf(*area)); // moved, and what it shows with it
        else
            fit(*viewport, *area);
    }
};

// One object without state serves all viewports. It is static because the class description keeps
// the pointer that it gets below.
const ViewportFollowing following;

// Runs during static initialisation, after the object above, which stands first in the file. The
// cast is there just because addX takes a pointer to non-const.
[[maybe_unused]] const bool attached = [] {
    ZrDbViewport::rxInit()->addX(ZrDbFollowerPE::rxInit(), const_cast<ViewportFollowing*>(&following));
    return true;
}();
} // namespace

void watchOutline(const ZrDbViewport& viewport)
{
    const ZrDbObjectId id = viewport.objectId(), outline = viewport.nonRectClipEntityId();
    // The pointer lives no longer than this if statement, so the object is closed again before it
    // is opened for writing below; one that is still open for reading would refuse that.
    if (const ZrDbObjectPointer<ZrDbEntity> known(outline); !known || known->hasPersistentReactor(id))
        return;
    ZrDbEntity* entity = nullptr;
    // An outline may lie on a locked layer, where an ordinary opening for write fails. Opened this
    // way it has no smart pointer, and must be closed by hand.
    if (zrdbForceOpenObjectOnLockedLayer(entity, outline) != Zorv::eOk)
        return;
    entity->addPersistentReactor(id);
    entity->close();
}

void clipViewport(ZrDbObjectId id, ZrDbObjectId outline)
{
    const auto area = areaOf(outline);
    const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
    // Until the outline has been accepted nothing of the viewport's size is touched, so a failure
    // leaves it as it was.
    if (!area || !viewport || viewport->setNonRectClipEntityId(outline) != Zorv::eOk)
        return;
    fit(*viewport, *area);
    viewport->setNonRectClipOn();
    watchOutline(*viewport);
}

namespace
{
constexpr unsigned corners = 4;

// What an upright viewport can show by itself.
bool isUprightRectangle(const ZrDbPolyline& outline)
{
    constexpr double tolerance = 1e-6;
    if (outline.numVerts() != corners)
        return false;
    ZrGePoint2d points[corners];
    // An arc between two corners bulges out of the rectangle even where the corners themselves
    // fit.
    for (unsigned i = 0; i < corners; ++i) {
        double bulge = 0;
        outline.getPointAt(i, points[i]);
        outline.getBulgeAt(i, bulge);
        if (bulge != 0)
            return false;
    }
    const auto isSame = [](double a, double b) { return std::abs(a - b) < tolerance; };
    // The first edge may be level or upright. From (0,0), (4,0), (4,2), (0,2) the first round
    // succeeds; from (0,0), (0,2), (4,2), (4,0) the second, which starts at (0,2) and comes round
    // to corner 0 as its d.
    for (const unsigned first : {0U, 1U}) {
        const ZrGePoint2d &a = points[first], &b = points[first + 1], &c = points[first + 2],
                          &d = points[(first + 3) % corners];
        if (isSame(a.y, b.y) && isSame(b.x, c.x) && isSame(c.y, d.y) && isSame(d.x, a.x))
            return true;
    }
    return false;
}

// The user's own frame may have a width, or lie on a layer that is plotted.
bool looksLikeBorderOf(const ZrDbViewport& viewport, const ZrDbPolyline& outline)
{
    return !outline.hasWidth() && outline.layerId() == viewport.layerId() &&
           outline.color() == viewport.color() && outline.linetypeId() == viewport.linetypeId() &&
           outline.lineWeight() == viewport.lineWeight();
}
} // namespace

static ZrDbObjectId needlessOutlineOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    if (!viewport || !viewport->isNonRectClipOn())
        return {};
    const ZrDbObjectPointer<ZrDbPolyline> outline(viewport->nonRectClipEntityId());
    const bool isNeedless = outline && isUprightRectangle(*outline) && looksLikeBorderOf(*viewport, *outline);
    // Just the id goes out: both objects are closed on return, and the caller can open the
    // viewport for writing.
    return isNeedless ? outline->objectId() : ZrDbObjectId();
}

void dropNeedlessOutline(ZrDbObjectId id)
{
    const ZrDbObjectId outline = needlessOutlineOf(id);
    if (outline.isNull())
        return;
    clipViewport(id, outline); // the viewport may still be as large as when it stood askew
    // The viewport is closed at the end of this block and no longer names the outline when that is
    // deleted.
    if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport) {
        viewport->setNonRectClipOff();
        viewport->setNonRectClipEntityId({});
    }
    delent(outline);
}
