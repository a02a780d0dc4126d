/*
 * Keeps a shape and the looks of its parts in one data object, and answers from it when the entity
 * is drawn, measured, listed, filed, gripped or transformed. A new shape goes in through setShape,
 * which carries the looks over from the old one; results of the kernel come in through create.
 * What depends on the view, outlines and cuts, is left by subWorldDraw to subViewportDraw. Edges
 * are handed out as lines, arcs or ellipses where a spline fits one, with their ends brought onto
 * the corners in the shape's tables.
 */
#include "modeler/shaped_entity.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/body_extensions.h"
#include "database/coordinates.h"
#include "database/entity/listing.h"
#include "database/entity/looks_of_parts.h"
#include "database/entity/setters.h"
#include "database/extensions.h"
#include "database/message_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "geometry/curves3d.h"
#include "geometry/ellipse_fitting.h"
#include "geometry/matrices.h"
#include "gi/ZrGiWorldDraw.h"
#include "modeler/entities/entity_data.h"
#include "modeler/shape_drawing.h"

using Status = Zorv::ErrorStatus;

namespace
{

using Data = zr::ShapedData;

// Writable even from a const entity. The cast holds because both constructors hand the base a
// Data.
Data& data(const ZrDbShapedEntity* entity)
{
    return static_cast<Data&>(*entity->imp());
}

bool showsOutline(const ZrDbEntity& entity, const ZrGiCommonDraw& draw) // DISPSILH
{
    // An entity outside a database goes by the working one. Without either there is no outline.
    const ZrDbDatabase* const own = entity.database();
    const ZrDbDatabase* const drawing = own ? own : zrdbHostApplicationServices()->workingDatabase();
    return drawing && drawing->dispSilh() && !fillsFaces(draw);
}

// A short piece of a very wide circle is nearly straight: its length counts, not the radius.
double hairAlong(const std::vector<ZrGePoint3d>& points)
{
    // Measured to the middle point, since on a closed edge the last one is the first again. The 1
    // keeps tiny edges from asking for more than 1e-7: 99 units to the middle allow 1e-5.
    return 1e-7 * (1 + points.front().distanceTo(points[points.size() / 2]));
}

bool runsAlong(const ZrGeCircArc3d& circle, const std::vector<ZrGePoint3d>& points)
{
    const double near = hairAlong(points);
    // The distance from the centre alone would also accept points of a sphere, so each has to lie
    // in the plane of the circle, too.
    return std::ranges::all_of(points, [&](const ZrGePoint3d& point) {
        const ZrGeVector3d arm = point - circle.center();
        return std::abs(arm.length() - circle.radius()) < near &&
               std::abs(arm.dotProduct(circle.normal())) < near;
    });
}

bool isStraight(const std::vector<ZrGePoint3d>& points)
{
    constexpr double share = 1e-6; // of its length: an arc would have its centre as far off as the globe's
    const ZrGeVector3d way = points.back() - points.front();
    const double length = way.length();
    // The cross product is the length of the way times the point's distance from it, so a way of
    // 10 allows 1e-5 beside it. A closed edge has length 0 and is never straight.
    return length > 0 && std::ranges::all_of(points, [&](const ZrGePoint3d& point) {
               return way.crossProduct(point - points.front()).length() <= share * length * length;
           });
}

// Where a body of splines is cut, the kernel knows lines, circles and ellipses for splines. Whoever takes the
// edge wants its direction, or its radius or axes, and its centre.
std::unique_ptr<ZrGeCurve3d> asPlainCurveIfItIsOne(std::unique_ptr<ZrGeCurve3d> edge)
{
    if (edge->type() != ZrGe::kNurbCurve3d)
        return edge;
    // Divisible by 2 and by 3, so that the half and the thirds taken below are points of the list.
    constexpr std::size_t steps = 24;
    const ZrGeInterval range = edge->interval();
    std::vector<ZrGePoint3d> points;
    for (std::size_t i = 0; i <= steps; ++i)
        points.push_back(
            edge->evalPoint(range.lowerBound() + range.length() * static_cast<double>(i) / steps));
    // Tried before the circle, because points in one line define none.
    if (isStraight(points))
        return std::make_unique<ZrGeLineSeg3d>(points.front(), points.back());
    const bool isClosed = points.front().isEqualTo(points.back());
    // An open edge takes points 0, 12 and 24. On a closed one 24 is 0 again, so 0, 8 and 16 are
    // taken to have three different ones.
    const std::size_t second = isClosed ? steps / 3 : steps / 2;
    ZrGeCircArc3d arc;
    if (!arc.set(points[0], points[second], points[2 * second]) || !runsAlong(arc, points)) {
        const std::optional<ZrGeEllipArc3d> ellipse = zr::ellipseThrough(points, hairAlong(points));
        // What is no ellipse either stays the spline it was.
        return ellipse ? std::make_unique<ZrGeEllipArc3d>(*ellipse) : std::move(edge);
    }
    // The three points of a closed edge end at its second third; the arc has to go all the way
    // round.
    if (isClosed)
        arc.setAngles(0, 2 * std::numbers::pi);
    return std::make_unique<ZrGeCircArc3d>(arc);
}

// Where bodies of splines are cut, edges end beside the corner in which they meet, by what the kernel
// tolerates. Whoever takes them out follows them from end to end: a hatch, JOIN.
void bringTo(ZrGeCurve3d& edge, const ZrGePoint3d& start, const ZrGePoint3d& end)
{
    constexpr double exact = 1e-7;
    const ZrGePoint3d from = edge.startPoint();
    const ZrGeVector3d way = edge.endPoint() - from, wanted = end - start;
    // Edges that already fit stay untouched. Very short ways have no reliable direction, and the
    // scale below divides by their length.
    if (std::max(from.distanceTo(start), edge.endPoint().distanceTo(end)) <= exact ||
        std::min(way.length(), wanted.length()) <= exact)
        return;
    // Shifting, turning and scaling evenly keep an arc an arc. With a way of (10, 0, 0) and (10,
    // 0.1, 0) wanted, the axis is (0, 0, 1) and the angle atan2(1, 100), about 0.01; the scale is
    // then about 1.00005. Turning and scaling are done about start, so it stays where the shift
    // has put it.
    const ZrGeVector3d axis = way.crossProduct(wanted);
    edge.transformBy(ZrGeMatrix3d::translation(start - from));
    // Parallel ways have no axis to turn about.
    if (axis.length() > 0)
        edge.transformBy(
            ZrGeMatrix3d::rotation(std::atan2(axis.length(), way.dotProduct(wanted)), axis, start));
    edge.transformBy(ZrGeMatrix3d::scaling(wanted.length() / way.length(), start));
}

} // namespace

void zr::ShapedData::takeShape(const SharedShape& changed)
{
    // The looks are carried while the old shape is still there to compare with, so this comes
    // before the assignment. Without a shape on either side they are dropped.
    looks = changed && shape ? carriedLooks(looks, *shape, *changed) : PartLooks();
    shape = changed;
}

void zr::ShapedData::takeLooksFrom(const ShapedData& whole)
{
    // Looks of its own are not overwritten.
    if (!shape || whole.looks.empty() || !looks.empty())
        return;
    looks = dressedAs(shape, {{whole.shape, whole.looks}}).looks;
    // A single face that is no solid takes its look as the colour and material of the whole
    // entity, so that no look of a part is needed.
    const PartLook* const only =
        !shape->isSolid() && shape->tables().faces.size() == 1 ? findLook(looks, PartLook::Face, 0) : nullptr;
    if (!only)
        return;
    if (!only->colour.isByLayer())
        color = only->colour;
    if (!only->material.isNull()) {
        // Taken as a copy, changed and put back, which keeps the other rare settings.
        Rare own = rare();
        own.material = only->material;
        setRare(own);
    }
    // Last, because only points into this list.
    looks.clear();
}

// The variable is there for its initializer, which registers the handover when the program starts.
// Pairs in which one side is no shaped entity are passed over.
[[maybe_unused]] static const bool areLooksHandedOver =
    zr::useLooksOfParts([](const ZrDbEntity& whole, ZrDbEntity& made) {
        const auto* const from = dynamic_cast<const ZrDbShapedEntity*>(&whole);
        const auto* const to = dynamic_cast<const ZrDbShapedEntity*>(&made);
        if (from && to)
            data(to).takeLooksFrom(data(from));
    });

ZrDbShapedEntity::ZrDbShapedEntity() : ZrDbEntity(new Data) {}
ZrDbShapedEntity::ZrDbShapedEntity(Data* own) : ZrDbEntity(own) {}

const zr::SharedShape& ZrDbShapedEntity::shape() const
{
    return data(this).shape;
}
Status ZrDbShapedEntity::setShape(const zr::SharedShape& shape)
{
    // No shape at all is allowed and empties the entity; any other has to pass canHave.
    return zr::change(this, !shape || canHave(*shape), [&] { data(this).takeShape(shape); });
}

Status ZrDbShapedEntity::setRest(const zr::SharedShape& shape)
{
    // Worked out before setShape, which replaces the shape and looks it starts from. The looks
    // that setShape carries over are then replaced by these.
    const zr::DressedShape rest = zr::dressedAs(shape, {{this->shape(), partLooks()}});
    const Status status = setShape(rest.shape);
    return status == Zorv::eOk ? setPartLooks(rest.looks) : status;
}

const zr::PartLooks& ZrDbShapedEntity::partLooks() const
{
    return data(this).looks;
}

Status ZrDbShapedEntity::setPartLooks(const zr::PartLooks& looks)
{
    return zr::change(this, true, [&] { data(this).looks = looks; });
}

Status ZrDbShapedEntity::combineWith(zr::Combination how, ZrDbShapedEntity& other)
{
    // Combining an entity with itself is refused: other is emptied in the end, and the result
    // would go with it.
    if (&other == this || isNull() || other.isNull())
        return Zorv::eBadArgument;
    const Status status = create([&](zr::ShapeKernel& kernel) {
        const zr::ShapeResult result = kernel.combined(how, shape(), other.shape());
        // Nothing left of the two is passed on as an empty result, not as the kernel's status.
        return result.status == Zorv::eNothingThere ? zr::ShapeResult() : result;
    });
    // The other one is emptied only when the result is in place, so that a failure costs neither
    // body.
    return status == Zorv::eOk ? other.setShape(nullptr) : status;
}

void ZrDbShapedEntity::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    // Follows the fields of the base; dwgInFields has to read in the same order.
    zr::writeShape(*filer, data(this).shape);
}

Status ZrDbShapedEntity::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    // Put in directly, not through takeShape, so the looks are neither carried over nor dropped
    // here.
    data(this).shape = zr::readShape(*filer);
    return filer->filerStatus();
}

// Its box, along the axes of the user.
void ZrDbShapedEntity::subList() const
{
    ZrGeMatrix3d toWorld;
    zrdbUcsMatrix(toWorld);
    ZrDbEntity* copy = nullptr;
    // A box along the user's axes is that of a copy turned back into them. Its corners go to the
    // list in world coordinates again.
    const Status status = getTransformedCopy(toWorld.inverse(), copy);
    const std::unique_ptr<ZrDbEntity> turned(copy);
    ZrDbExtents box;
    if (status != Zorv::eOk || turned->getGeomExtents(box) != Zorv::eOk)
        return;
    zr::listPoint(Message::ListedFrom, toWorld * box.minPoint());
    zr::listPoint(Message::ListedTo, toWorld * box.maxPoint());
    double area = 0;
    // The area is left out where the class has no extension for it or the extension fails.
    if (const auto* const measured = extensionOf<ZrDbComputeAreaPE>(objectId());
        measured && measured->computeArea(*this, area) == Zorv::eOk)
        zr::listArea(area);
}

bool ZrDbShapedEntity::subWorldDraw(ZrGiWorldDraw* draw)
{
    // The shape is drawn in any case, as it comes first in the condition. False means that
    // subViewportDraw, which asks the same two questions, has something to add.
    return zr::drawShape(*draw, shape(), data(this).looks) && !showsOutline(*this, *draw) &&
           !zr::isCutInDepth(*draw);
}

void ZrDbShapedEntity::subViewportDraw(ZrGiViewportDraw* draw)
{
    if (!isNull() && showsOutline(*this, *draw))
        zr::drawOutline(*draw, shape());
    if (!isNull() && zr::isCutInDepth(*draw))
        zr::drawCuts(*draw, shape());
}

Status ZrDbShapedEntity::subGetGeomExtents(ZrDbExtents& extents) const
{
    if (isNull())
        return Zorv::eNoExtents;
    extents = shape()->box();
    return Zorv::eOk;
}

Status ZrDbShapedEntity::subTransformBy(const ZrGeMatrix3d& matrix)
{
    return zr::transformShape(data(this).shape, matrix);
}

// What is stretched is another body, which doesn't remember any more how it was made.
Status ZrDbShapedEntity::subGetTransformedCopy(const ZrGeMatrix3d& matrix, ZrDbEntity*& copy) const
{
    // Moving, turning and even scaling are left to the base.
    if (isNull() || matrix.isUniScaledOrtho())
        return ZrDbEntity::subGetTransformedCopy(matrix, copy);
    // Owned here until the kernel succeeds, so a failure frees it and leaves the caller's pointer
    // as it was.
    std::unique_ptr<ZrDbShapedEntity> made(static_cast<ZrDbShapedEntity*>(clone()));
    if (!made)
        return Zorv::eNotHandled;
    const Status status =
        made->create([&](zr::ShapeKernel& kernel) { return kernel.stretched(shape(), matrix); });
    if (status == Zorv::eOk)
        copy = made.release();
    return status;
}

Status ZrDbShapedEntity::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    if (isNull())
        return Zorv::eOk;
    const zr::ShapeTables& tables = shape()->tables();
    const auto corner = [&](int number) { return tables.vertices[static_cast<std::size_t>(number)].point; };
    // Edges without a curve are left out, so there can be fewer than subEdgeCount says.
    for (const int number : zr::visibleEdges(*shape()))
        if (auto curve = shape()->edgeCurve(number)) {
            edges.push_back(asPlainCurveIfItIsOne(std::move(curve)));
            const zr::ShapeTables::Edge& edge = tables.edges[static_cast<std::size_t>(number)];
            // Closed edges and those without corners have no two ends to bring anywhere.
            if (edge.start >= 0 && edge.end >= 0 && edge.start != edge.end)
                bringTo(*edges.back(), corner(edge.start), corner(edge.end));
        }
    return Zorv::eOk;
}

int ZrDbShapedEntity::subEdgeCount() const
{
    return isNull() ? 0 : static_cast<int>(zr::visibleEdges(*shape()).size());
}

// One grip, in the middle of its box.
Status ZrDbShapedEntity::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    if (!isNull())
        points.append(shape()->box().minPoint() +
                      (shape()->box().maxPoint() - shape()->box().minPoint()) / 2);
    return Zorv::eOk;
}
Status ZrDbShapedEntity::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // With one grip for the whole body it doesn't matter which index is given, only that there is
    // one.
    return indices.isEmpty() ? Zorv::eOk : subTransformBy(ZrGeMatrix3d::translation(offset));
}
