/*
 * Keeps a rectangular frame on a sheet that shows part of the model at a scale, and lets it be
 * filed, drawn, snapped to, stretched and transformed. The values live in ZrDbImpViewport. The
 * public setters go through the zr change helpers, while transforms and grips write the fields
 * directly. Drawing, extents, edges and grips share the corner numbering of cornerOf. Where the
 * frame is resized by a corner or a turn, its old place is taken first and keepPicture then fits
 * the view to the new one. A clipped viewport refers to its outline by id, and that outline is an
 * entity of its own.
 */
#include "database/ZrDbViewport.h"

#include <cmath>

#include "database/curves/snap_points.h"
#include "database/editor_hooks.h"
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/field_versions.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpViewport.h"
#include "database/ZrDbPolyline.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbViewport, L"ZrDbEntity", zrrxInstantiateClass<ZrDbViewport>, 0, L"VIEWPORT")
ZR_FIELD_VERSION(ZrDbViewport, 3)

using Status = Zorv::ErrorStatus;

// The cast is unchecked and relies on the constructor having made a ZrDbImpViewport. The reference
// is writable even for a const viewport, so const methods have to take care themselves that they
// only read.
static ZrDbImpViewport& data(const ZrDbViewport* viewport)
{
    return static_cast<ZrDbImpViewport&>(*viewport->imp());
}

ZrDbViewport::ZrDbViewport() : ZrDbEntity(new ZrDbImpViewport) {}

ZrGePoint3d ZrDbViewport::centerPoint() const
{
    return data(this).centerPoint;
}
double ZrDbViewport::width() const
{
    return data(this).width;
}
double ZrDbViewport::height() const
{
    return data(this).height;
}
int ZrDbViewport::number() const
{
    return data(this).number;
}
Status ZrDbViewport::setCenterPoint(const ZrGePoint3d& center)
{
    return zr::setValue(this, data(this).centerPoint, center);
}
Status ZrDbViewport::setWidth(double width)
{
    // NaN fails the comparison as well, so it is refused like zero and negative widths, before the
    // field is touched.
    return width > 0 ? zr::setValue(this, data(this).width, width) : Zorv::eBadArgument;
}
Status ZrDbViewport::setHeight(double height)
{
    // The view height stays, so customScale() changes along: from 100 to 200 with a view height of
    // 50, the scale goes from 2 to 4.
    return height > 0 ? zr::setValue(this, data(this).height, height) : Zorv::eBadArgument;
}
Status ZrDbViewport::setNumber(int number)
{
    // 1 has a meaning of its own: isSheet() then takes the viewport for the sheet's own, without
    // border, extents or turning.
    return zr::changeField(this, data(this).number, number);
}

// The getter's name is also the name of the member in ZrDbImpViewport, so both must match. What
// follows the initial value is ignored here and used when fields() expands the same lists.
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    const type& ZrDbViewport::getter() const                                                                 \
    {                                                                                                        \
        return data(this).getter;                                                                            \
    }                                                                                                        \
    Status ZrDbViewport::setter(const type& value)                                                           \
    {                                                                                                        \
        return zr::changeField(this, data(this).getter, value);                                              \
    }
#include "database/later_viewport_entity_fields.inc"
#include "database/viewport_entity_fields.inc"
#undef ZR_FIELD

Status ZrDbViewport::setNonRectClipOn()
{
    // Clipping needs an entity to clip by, so the id has to be set before this is called, as
    // addOutline does.
    return nonRectClipEntityId().isNull() ? Zorv::eNullId : turnNonRectClipOn(true);
}

void ZrDbViewport::watchedModified(const ZrDbObject* object)
{
    // Only passes on both ids and changes nothing itself. Without a hook, or for an object other
    // than the clipping one, nothing happens.
    if (const auto tell = zrdbEditorHooks().mustFollow; tell && object->objectId() == nonRectClipEntityId())
        tell(objectId(), object->objectId());
}

double ZrDbViewport::customScale() const
{
    // Height on the sheet by height in the view: 200 showing 1000 gives 0.2. A view height that
    // isn't positive gives 0 instead of a division by it.
    return viewHeight() > 0 ? height() / viewHeight() : 0;
}
Status ZrDbViewport::setCustomScale(double scale)
{
    // The frame stays and the view height follows: a height of 200 at a scale of 0.5 needs a view
    // height of 400. An infinite scale would make that 0, so it is refused.
    return scale > 0 && zr::isFinite(scale) ? setViewHeight(height() / scale) : Zorv::eBadArgument;
}

// Layers

const ZrDbObjectIdArray& ZrDbViewport::getFrozenLayerList() const
{
    return data(this).frozenLayers;
}
bool ZrDbViewport::isLayerFrozenInViewport(ZrDbObjectId layer) const
{
    return data(this).frozenLayers.contains(layer);
}

Status ZrDbViewport::freezeLayersInViewport(const ZrDbObjectIdArray& layers)
{
    // Works on a copy, so that a bad id in the middle of the list leaves the frozen layers as they
    // were. A layer named twice or frozen already is listed once.
    ZrDbObjectIdArray all = data(this).frozenLayers;
    for (const ZrDbObjectId layer : layers) {
        // The null test only picks the error, so eNullId relies on a null id counting as erased
        // too.
        if (layer.isErased())
            return layer.isNull() ? Zorv::eNullId : Zorv::eErased;
        if (!all.contains(layer))
            all.append(layer);
    }
    return zr::change(this, true, [&] { data(this).frozenLayers = all; });
}

Status ZrDbViewport::thawLayersInViewport(const ZrDbObjectIdArray& layers)
{
    // What is left keeps its order. Layers that aren't frozen here are passed over without an
    // error.
    return zr::change(this, true, [&] {
        ZrDbObjectIdArray left;
        for (const ZrDbObjectId layer : data(this).frozenLayers)
            if (!layers.contains(layer))
                left.append(layer);
        data(this).frozenLayers = left;
    });
}

Status ZrDbViewport::thawAllLayers()
{
    return zr::change(this, true, [&] { data(this).frozenLayers.clear(); });
}

// Printing

int ZrDbViewport::renderMode() const
{
    return data(this).renderMode;
}
Status ZrDbViewport::setRenderMode(int mode)
{
    return zr::changeField(this, data(this).renderMode, mode);
}

ZrDbViewport::ShadePlotType ZrDbViewport::shadePlot() const
{
    return static_cast<ShadePlotType>(data(this).shadePlot);
}
ZrDbObjectId ZrDbViewport::shadePlotId() const
{
    return data(this).shadePlotId;
}
Status ZrDbViewport::setShadePlot(ShadePlotType type, ZrDbObjectId id)
{
    // Only these two types refer to an object. With the others the id given is dropped and null is
    // stored, so no stale reference remains.
    const bool needsObject = type == kVisualStyle || type == kRenderPreset;
    // Counts on kAsDisplayed being the first of the types and kRenderPreset the last.
    const bool valid = type >= kAsDisplayed && type <= kRenderPreset && !(needsObject && id.isErased());
    return zr::change(this, valid, [&] {
        data(this).shadePlot = type;
        data(this).shadePlotId = needsObject ? id : ZrDbObjectId();
    });
}

// Filing

void ZrDbImpViewport::fields(zr::Fields& f)
{
    using namespace zr;
    ZrDbImpEntity::fields(f);
    f({10, Message::ListedCenter}, centerPoint);
    f({40, Message::ListedWidth, Is::Size}, width);
    f({41, Message::ListedHeight, Is::Size}, height);
    f(69, number);
// The arguments that the accessors ignored describe the field here. The definition stays in force
// for the later list below.
#define ZR_FIELD(type, getter, setter, initial, ...) f(__VA_ARGS__, getter);
#include "database/viewport_entity_fields.inc"
    f(watched(331), frozenLayers);
    f(0, shadePlot);
    f(0, shadePlotId);
    // Fields that came with a later version stand behind since(), after those of the first. A new
    // one needs a higher ZR_FIELD_VERSION and a block of its own, or data filed before would be
    // read out of step.
    if (f.since(ZrDbViewport::desc(), 2)) {
#include "database/later_viewport_entity_fields.inc"
    }
#undef ZR_FIELD
    if (f.since(ZrDbViewport::desc(), 3))
        f(281, renderMode);
}

// As an entity

static ZrGePoint3d cornerOf(const ZrDbViewport* viewport, int i) // round the border
{
    // From the lower left against the clock: a viewport of 4 by 2 at (10, 10) has corner 0 at (8,
    // 9), 1 at (12, 9), 2 at (12, 11) and 3 at (8, 11). Extents and stretching rely on 0 and 2
    // being the lowest and the highest.
    const double x = i == 0 || i == 3 ? -0.5 : 0.5, y = i < 2 ? -0.5 : 0.5;
    return viewport->centerPoint() + ZrGeVector3d(x * viewport->width(), y * viewport->height(), 0);
}

// The sheet's own has no border, and no extents: it shows all that lies on the sheet.
static bool isSheet(const ZrDbViewport* viewport)
{
    return viewport->number() == 1;
}

bool ZrDbViewport::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (isSheet(this) || isNonRectClipOn()) // the clipping object shows the border
        return true;
    // The fifth point is corner 0 again, which closes the line.
    ZrGePoint3d border[5];
    for (int i = 0; i < 5; ++i)
        border[i] = cornerOf(this, i % 4);
    draw->geometry().polyline(5, border);
    return true;
}

Status ZrDbViewport::subGetGeomExtents(ZrDbExtents& extents) const
{
    if (isSheet(this))
        return Zorv::eNoExtents;
    // A clipped viewport answers with its frame too, not with its outline.
    extents = ZrDbExtents(cornerOf(this, 0), cornerOf(this, 2));
    return Zorv::eOk;
}

Status ZrDbViewport::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(centerPoint(), ZrGeVector3d::kZAxis), plane, planarity);
}

std::unique_ptr<ZrDbPolyline> zr::borderOf(const ZrDbViewport& viewport)
{
    auto border = std::make_unique<ZrDbPolyline>(4);
    // The defaults come first, as they would otherwise replace the layer and colour taken from the
    // viewport.
    border->setDatabaseDefaults(viewport.database());
    border->setLayer(viewport.layerId());
    border->setColor(viewport.color());
    for (int i = 0; i < 4; ++i) {
        const ZrGePoint3d corner = cornerOf(&viewport, i);
        border->addVertexAt(static_cast<unsigned>(i), {corner.x, corner.y});
    }
    border->setClosed(true);
    return border;
}

ZrDbObjectId zr::outlineOfView(const ZrDbViewport* viewport)
{
    // An outline that is still referred to while clipping is off doesn't count. A null viewport is
    // allowed and gives a null id.
    return viewport && viewport->isNonRectClipOn() ? viewport->nonRectClipEntityId() : ZrDbObjectId();
}

zr::BorderPlace zr::borderPlaceOf(const ZrDbViewport& viewport)
{
    return {viewport.centerPoint(), viewport.width(), viewport.height()};
}

// To be called when the new frame is set but the view is still the old one. What was seen then
// stays at its place on the sheet and at its scale. With a height of 100 before and a view height
// of 500, a sheet unit shows 5. If the frame is now 200 high and its centre 50 further up, the
// view height becomes 1000 and the view centre moves up by 250. In perspective, a diagonal twice
// as long halves the lens length.
void zr::keepPicture(ZrDbViewport& viewport, const BorderPlace& before)
{
    if (!(before.height > 0))
        return;
    const double scale = viewport.viewHeight() / before.height;
    const ZrGeVector3d way = (viewport.centerPoint() - before.centre) * scale;
    viewport.setViewHeight(viewport.height() * scale);
    viewport.setViewCenterPoint(viewport.viewCenterPoint() + ZrGeVector2d(way.x, way.y));
    // What a lens shows fills the diagonal. The eye stays, and another part of the same picture is seen.
    if (viewport.perspectiveEnabled())
        viewport.setLensLength(viewport.lensLength() * std::hypot(before.width, before.height) /
                               std::hypot(viewport.width(), viewport.height()));
}

// Whether all straight sides of the outline run along or across that direction of the sheet.
static bool isOutlineAlong(const ZrDbViewport& viewport, double direction)
{
    constexpr double same = 1e-6;
    const ZrDbObjectPointer<ZrDbEntity> outline(viewport.nonRectClipEntityId());
    std::vector<std::unique_ptr<ZrGeCurve3d>> sides;
    // An outline that can't be opened or has no edges to give counts as one without direction.
    if (!outline || outline->getEdges(sides) != Zorv::eOk)
        return false;
    // Stays false if there is no straight side at all, as with a circle. Curved sides among
    // straight ones are passed over.
    bool isAlong = false;
    for (const std::unique_ptr<ZrGeCurve3d>& each : sides)
        if (const auto* const side = dynamic_cast<const ZrGeLineSeg3d*>(each.get())) {
            const ZrGeVector3d way = side->direction();
            // The sine of the doubled angle is 0 at every quarter turn, so one test covers along
            // and across, both ways: 90° off gives sin 180° = 0, while 45° off gives 1.
            isAlong = std::fabs(std::sin(2 * (std::atan2(way.y, way.x) - direction))) < same;
            if (!isAlong)
                return false;
        }
    return isAlong;
}

// Views are never mirrored: one that fills its frame turns to where the frame is then, by less than upside
// down. Where it is turned within its frame, or that has no direction, it shows the model as before.
static double turnWhenMirrored(const ZrDbViewport& viewport, double turnOfLevelLines)
{
    // Mirroring takes a direction at angle a to turnOfLevelLines - a, so one at the twist turns by
    // turnOfLevelLines - 2 * twist. With a twist of 30° and level lines that stay level, that is
    // -60°. An unclipped frame is level itself, hence 0.
    const double twist = viewport.isNonRectClipOn() ? viewport.viewTwist() : 0;
    const double turn = turnOfLevelLines - 2 * twist;
    // The outline may have been mirrored before.
    if (viewport.isNonRectClipOn() && !isOutlineAlong(viewport, twist) &&
        !isOutlineAlong(viewport, twist + turn))
        return 0;
    constexpr double same = 1e-9;
    // A frame covers the same place after half a turn, so the turn is brought to within a quarter
    // either way: 180° becomes 0, and 120° becomes -60°.
    const double least = std::remainder(turn, M_PI);
    if (std::fabs(least) < same)
        return 0;
    if (std::fabs(least) < M_PI / 2 - same)
        return least;
    // Going back when the twist is positive keeps repeated mirroring from adding up: from 0 the
    // view goes to 90°, and the next time back to 0.
    const bool turnsBack = std::remainder(viewport.viewTwist(), 2 * M_PI) > same; // both ways are as far
    return turnsBack ? -M_PI / 2 : M_PI / 2;
}

// By which the objects of the sheet turn.
static double turnOnSheet(const ZrDbViewport& viewport, const ZrGeMatrix3d& matrix)
{
    // The image of the x axis gives the turn. The cross product of both images points down if the
    // matrix mirrors: mirrored at the y axis, right becomes (-1, 0), which reads as a turn of 180°
    // and is left to turnWhenMirrored.
    const ZrGeVector3d right = matrix * ZrGeVector3d::kXAxis, up = matrix * ZrGeVector3d::kYAxis;
    const double turn = std::atan2(right.y, right.x);
    const ZrGeVector3d front = right.crossProduct(up);
    if (!front.isParallelTo(ZrGeVector3d::kZAxis)) // leant out of the sheet, where no view can follow
        return 0;
    return front.z < 0 ? turnWhenMirrored(viewport, turn) : turn;
}

// What it shows turns round the middle of the view, as seen from there.
static void turnView(ZrDbImpViewport& own, double angle)
{
    // Without a hook views turn. One that answers no keeps the view, but the frame is still turned
    // by the caller.
    const auto turns = zrdbEditorHooks().viewsTurn;
    if (turns && !turns())
        return;
    // The view centre is turned by the same angle as the twist, or another part of the model would
    // come to the middle: (10, 0) turned by 90° becomes (0, 10).
    const ZrGePoint2d centre = own.viewCenterPoint;
    const double cosine = std::cos(angle), sine = std::sin(angle);
    own.viewTwist += angle;
    own.viewCenterPoint = {centre.x * cosine - centre.y * sine, centre.x * sine + centre.y * cosine};
}

static void resize(ZrDbViewport& viewport, double width, double height)
{
    // Has to be taken before the fields are overwritten, as keepPicture compares both.
    const zr::BorderPlace before = zr::borderPlaceOf(viewport);
    data(&viewport).width = width;
    data(&viewport).height = height;
    zr::keepPicture(viewport, before);
}

// Only an outline can stand askew.
static void addOutline(ZrDbViewport& viewport, double turn)
{
    const bool isOnSheet = !viewport.objectId().isNull(); // else it is only shown
    const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(isOnSheet ? viewport.ownerId() : ZrDbObjectId(),
                                                        ZrDb::kForWrite);
    // The frame becomes the box round the turned border: 4 by 2 turned by 45° needs about 4.24 by
    // 4.24. Until it is appended, the border belongs to this function and goes away with any early
    // return.
    std::unique_ptr<ZrDbPolyline> border = zr::borderOf(viewport);
    const ZrGeMatrix3d toPlace = ZrGeMatrix3d::rotation(turn, ZrGeVector3d::kZAxis, viewport.centerPoint());
    ZrDbExtents box;
    if (!sheet || border->transformBy(toPlace) != Zorv::eOk || border->getGeomExtents(box) != Zorv::eOk ||
        sheet->appendZrDbEntity(border.get()) != Zorv::eOk)
        return;
    // Once appended it belongs to the drawing, so it is released here and closed below, not
    // deleted.
    ZrDbPolyline* const outline = border.release();
    outline->addPersistentReactor(viewport.objectId());
    // The id goes first, as setNonRectClipOn() refuses while it is null.
    viewport.setNonRectClipEntityId(outline->objectId());
    viewport.setNonRectClipOn();
    outline->close();
    resize(viewport, box.maxPoint().x - box.minPoint().x, box.maxPoint().y - box.minPoint().y);
}

static void turn(ZrDbViewport& viewport, double angle)
{
    constexpr double same = 1e-9;
    ZrDbImpViewport& own = data(&viewport);
    turnView(own, angle);
    // 45° is 0.5 quarters and needs an outline, 90° is 1 and swaps the sides, and 180° is 2 and
    // leaves the frame as it is.
    const double quarters = angle / (M_PI / 2);
    if (std::fabs(quarters - std::round(quarters)) > same) {
        if (!viewport.isNonRectClipOn()) // which turns by itself
            addOutline(viewport, angle);
    } else if (std::lround(quarters) % 2 != 0) {
        // Both are passed by value, so the swap doesn't read a side that has just been
        // overwritten.
        resize(viewport, own.height, own.width);
    }
}

Status ZrDbViewport::subTransformBy(const ZrGeMatrix3d& matrix)
{
    ZrDbImpViewport& own = data(this);
    // The root of the area that the unit square gets: scaling by 3 gives 9 and so 3, while 4 by 1
    // gives 2 for both sides, as the frame keeps its proportions. A matrix that flattens the sheet
    // gives 0 and is refused before anything changes.
    const double factor = std::sqrt(
        std::fabs((matrix * ZrGeVector3d::kXAxis).crossProduct(matrix * ZrGeVector3d::kYAxis).length()));
    if (!(factor > 0))
        return Zorv::eSingular;
    // Centre and size come before the turn, because addOutline draws the border from them and
    // turns it round the new centre. The view height isn't scaled, so the picture grows with the
    // frame.
    own.centerPoint = matrix * own.centerPoint;
    own.width *= factor;
    own.height *= factor;
    if (const double angle = turnOnSheet(*this, matrix); angle != 0 && !isSheet(this))
        turn(*this, angle);
    return Zorv::eOk;
}

Status ZrDbViewport::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    for (int i = 0; i < 4; ++i)
        edges.push_back(std::make_unique<ZrGeLineSeg3d>(cornerOf(this, i), cornerOf(this, (i + 1) % 4)));
    return Zorv::eOk;
}

Status ZrDbViewport::subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                       const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                       ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                       const ZrGeMatrix3d& insertion) const
{
    if (mode != zr::SnapGeometricCentre)
        return ZrDbEntity::subGetOsnapPoints(mode, marker, pick, last, view, points, geometryIds, insertion);
    points.append(centerPoint());
    return Zorv::eOk;
}

Status ZrDbViewport::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // The centre is grip 0 and the corners follow as 1 to 4. subMoveGripPointsAt counts on that
    // order.
    points.append(centerPoint());
    return subGetStretchPoints(points);
}

Status ZrDbViewport::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The centre takes the whole frame along, whatever corners are listed with it. The view isn't
    // touched, so the picture travels too, unlike when corners are moved.
    if (indices.contains(0)) {
        data(this).centerPoint += offset;
        return Zorv::eOk;
    }
    ZrArray<int> corners;
    for (const int index : indices)
        corners.append(index - 1);
    return subMoveStretchPointsAt(corners, offset);
}

Status ZrDbViewport::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (int i = 0; i < 4; ++i)
        points.append(cornerOf(this, i));
    return Zorv::eOk;
}

// A corner takes the two sides along that meet there.
Status ZrDbViewport::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    ZrDbImpViewport& own = data(this);
    ZrGePoint3d low = cornerOf(this, 0), high = cornerOf(this, 2);
    // Each side moves if either of its ends does. For 4 by 2 at (10, 10), moving corner 2 by (2,
    // 1) takes high from (12, 11) to (14, 12), which gives 6 by 3 at (11, 10.5).
    const auto moves = [&](int a, int b) { return indices.contains(a) || indices.contains(b); };
    low.x += moves(0, 3) ? offset.x : 0;
    high.x += moves(1, 2) ? offset.x : 0;
    low.y += moves(0, 1) ? offset.y : 0;
    high.y += moves(2, 3) ? offset.y : 0;
    const double width = high.x - low.x, height = high.y - low.y;
    // Checked before anything is written, so a frame pulled flat or past its other side stays as
    // it was.
    if (!(width > ZrGeContext::gTol.equalPoint() && height > ZrGeContext::gTol.equalPoint()))
        return Zorv::eBadArgument;
    const zr::BorderPlace before = zr::borderPlaceOf(*this);
    own.centerPoint = {(low.x + high.x) / 2, (low.y + high.y) / 2, own.centerPoint.z};
    own.width = width;
    own.height = height;
    zr::keepPicture(*this, before);
    return Zorv::eOk;
}
