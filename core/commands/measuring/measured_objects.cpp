/*
 * Turns a click into the size of an object, or into the single line or arc that was meant.
 * pickArea chooses by the class of the object which areaOf or volumeOf measures it; these return
 * none where the object has no such size, and pickArea then refuses the pick and asks again. Sizes
 * come with an outline or with facets where the object offers them. pickCurve instead takes the
 * seen edges of the object apart and keeps the piece nearest to the line of sight through the
 * click. Geometry is worked out in world coordinates, while outlines and facets are stored as
 * LocalPoint.
 */
#include "measuring/measured_objects.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/body_extensions.h"
#include "database/classic_print.h"
#include "database/extensions.h"
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "geometry/composite.h"
#include "geometry/rounding.h"
#include "geometry/samples.h"
#include "input/message_names.h"
#include "input/refusals.h"
#include "measuring/MeasuredMarks.h"
#include "measuring/message_names.h"
#include "modeler/drawn_facets.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/shape/line_of_solid.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "regeneration/seen_parts.h"
#include "requests/drawing_face.h"
#include "requests/meant_places.h"
#include "selected/selection_codes.h"
#include "selection/forced_parts.h"
#include "selection/message_names.h"
#include "selection/refused_picks.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/mesh_conversion.h"
#include "viewports/sheet_places.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr double tolerance = 1e-3; // of what is shown

// The tolerance grows with the curve: one 500 long is sampled to within 0.5, so large and small
// outlines get similar detail.
std::vector<LocalPoint> samplesOf(const ZrGeCurve3d& curve)
{
    std::vector<LocalPoint> samples;
    for (const ZrGePoint3d& point : zr::samplesOf(curve, tolerance * curve.length()))
        samples.push_back(LocalPoint::fromWorld(point));
    return samples;
}

std::optional<MeasuredArea> areaOf(const ZrDbHatch& hatch)
{
    // A hatch without loops fills nothing, so it is refused rather than reported with area 0.
    if (!hatch.numLoops())
        return std::nullopt;
    const auto [area, perimeter] = hatch.impHatch()->filledSize();
    MeasuredArea measured{area, perimeter, Message::Perimeter, {}};
    // The outlines come flat, in the hatch's own plane. With height 0 added, this matrix puts them
    // where the hatch lies in space.
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    for (const std::vector<ZrGePoint2d>& outline : hatch.impHatch()->filledOutlines(tolerance)) {
        std::vector<LocalPoint> loop;
        for (const ZrGePoint2d corner : outline)
            loop.push_back(LocalPoint::fromWorld(toWorld * ZrGePoint3d(corner.x, corner.y, 0)));
        measured.addLoop(std::move(loop));
    }
    return measured;
}

// The edges of a region come in no order: one after the other they go round.
std::optional<MeasuredArea> areaOf(const ZrDbRegion& region)
{
    MeasuredArea measured;
    measured.lengthName = Message::Perimeter;
    // Area and perimeter come from the region itself. The edges below serve the outline only, so
    // the sampling doesn't change the numbers.
    if (region.getArea(measured.area) != Zorv::eOk || region.getPerimeter(measured.length) != Zorv::eOk)
        return std::nullopt;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    region.getEdges(edges);
    // Sampled edges that belong to no loop yet. Each pass takes one out and adds to it until
    // nothing fits its end; what is left, such as the edges of a hole, starts another loop.
    std::vector<std::vector<LocalPoint>> open;
    for (const auto& edge : edges)
        open.push_back(samplesOf(*edge));
    while (!open.empty()) {
        std::vector<LocalPoint> loop = std::move(open.back());
        open.pop_back();
        const auto isNext = [&](const std::vector<LocalPoint>& other) {
            return loop.back() == other.front() || loop.back() == other.back();
        };
        // The search starts anew after each erase, which makes the old iterator invalid. Every
        // round takes one edge out of open, so it comes to an end.
        for (auto next = open.begin(); (next = std::ranges::find_if(open, isNext)) != open.end();) {
            // An edge found by its far end runs the wrong way. If the loop ends at B and the edge
            // goes from C to B, it is turned to B, C, and the loop then ends at C.
            if (!(loop.back() == next->front()))
                std::ranges::reverse(*next);
            loop.insert(loop.end(), next->begin(), next->end());
            open.erase(next);
        }
        measured.addLoop(std::move(loop));
    }
    return measured;
}

// The area is that of all faces together. No outline is given and lengthName stays 0, since a body
// has no one edge to go round.
std::optional<MeasuredArea> areaOf(const ZrDb3dSolid& solid)
{
    zr::MassProperties properties;
    if (solid.getMassProp(properties) != Zorv::eOk)
        return std::nullopt;
    MeasuredArea measured;
    measured.area = properties.area;
    measured.volume = properties.volume;
    return measured;
}

// Fills in the volume alone; the area stays 0.
std::optional<MeasuredArea> volumeOf(const ZrDbEntity& body, const ZrDbComputeVolumePE& extension)
{
    MeasuredArea measured;
    return extension.computeVolume(body, measured.volume) == Zorv::eOk ? std::optional(measured)
                                                                       : std::nullopt;
}

std::optional<MeasuredArea> areaOf(const ZrDbSurface& surface)
{
    MeasuredArea measured;
    return surface.getArea(measured.area) == Zorv::eOk ? std::optional(measured) : std::nullopt;
}

// Three corners in a row make one triangle, so the count is a multiple of three. The tolerance
// follows the diagonal of the box: a face whose box measures 30 by 40 by 0 is cut to within 0.05.
std::vector<LocalPoint> facetsOf(const zr::SharedShape& bent)
{
    const double size = bent->box().minPoint().distanceTo(bent->box().maxPoint());
    std::vector<LocalPoint> corners;
    for (const zr::Facets::Face& face : zr::cutIntoFacets(bent, tolerance * size).faces)
        for (const int corner : face.triangles)
            corners.push_back(LocalPoint::fromWorld(face.points[static_cast<std::size_t>(corner)]));
    return corners;
}

// Cylinders, cones, balls and rings, wherever their angles are counted from.
bool areOneRoundSurface(const zr::Form& form, const zr::Form& other)
{
    // Numbers 6 to 9 are passed over, because they only say where the angles start. Two halves of
    // a cylinder that differ just there count as one surface, while a difference of 0.001 in
    // number 10 parts them.
    constexpr std::size_t beginOfAngles = 6, radii = 10; // in their numbers
    constexpr double near = 1e-6;
    // Relies on the round kinds standing side by side in the enumeration, from Cylinder to Torus.
    // A kind put between them would be compared here too.
    if (form.kind != other.kind || form.kind < zr::Form::Cylinder || form.kind > zr::Form::Torus)
        return false;
    for (std::size_t i = 0; i < form.numbers.size(); ++i)
        if ((i < beginOfAngles || i >= radii) && std::fabs(form.numbers[i] - other.numbers[i]) > near)
            return false;
    return true;
}

// A ball that was cut may stay parted where its seam was, which looks like the lines that show how it bends.
std::vector<int> piecesOfRoundFace(const zr::Shape& shape, int face)
{
    // Spreads from the picked face over shared edges to each neighbour on the same round surface,
    // then to the neighbours of those.
    const zr::ShapeTables& tables = shape.tables();
    const auto surfaceOf = [&](int number) -> const zr::Form& {
        const int surface = tables.faces[static_cast<std::size_t>(number)].surface;
        return tables.surfaces[static_cast<std::size_t>(surface)];
    };
    const std::vector<std::vector<int>> facesOfEdge = zr::facesBesideEdges(shape);
    std::vector<int> pieces{face};
    // The list grows while it is walked, so it is read by index: push_back may move its contents.
    // The search through pieces keeps a face from being added twice, which also ends the loop.
    for (std::size_t i = 0; i < pieces.size(); ++i)
        for (const int edge : shape.edgesOf(pieces[i]))
            for (const int next : facesOfEdge[static_cast<std::size_t>(edge)])
                if (std::ranges::find(pieces, next) == pieces.end() &&
                    areOneRoundSurface(surfaceOf(face), surfaceOf(next)))
                    pieces.push_back(next);
    return pieces;
}

// Only tells; the measured area stays that of the face picked. The sum includes that face.
void tellOfOtherPieces(zr::ShapeKernel& kernel, const zr::SharedShape& shape, int face)
{
    const std::vector<int> pieces = piecesOfRoundFace(*shape, face);
    if (pieces.size() < 2)
        return;
    double area = 0;
    for (const int piece : pieces) {
        zr::AreaProperties properties;
        const zr::ShapeResult bent = kernel.faceOf(shape, piece);
        // A sum that lacks a piece would mislead, so nothing is said if one can't be measured.
        if (!bent.shape || kernel.areaProperties(bent.shape, properties) != Zorv::eOk)
            return;
        area += properties.area;
    }
    say(Message::GoesOnBesideSeam, areaText(area));
}

// The part of a body that Ctrl picks. An edge has no area.
std::optional<MeasuredArea> areaOf(const ZrDbShapedEntity& body, const subent_id& part)
{
    // Faces can't be taken out of a body without the kernel, and edges and vertices have nothing
    // to fill.
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || part.id.type() != ZrDb::kFaceSubentType)
        return std::nullopt;
    // Picked parts count from 1, the faces of the shape from 0: the third face has the number 2.
    const int number = static_cast<int>(part.id.index()) - 1;
    ZrDbRegion flat;
    // A flat face becomes a region for the moment, and so gets a perimeter and an outline as
    // regions do. If that fails, it is measured as a bent one below.
    if (const zr::ShapeResult area = kernel->flatFace(body.shape(), number);
        area.shape && flat.setShape(area.shape) == Zorv::eOk)
        return areaOf(flat);
    const zr::ShapeResult bent = kernel->faceOf(body.shape(), number);
    zr::AreaProperties properties;
    if (!bent.shape || kernel->areaProperties(bent.shape, properties) != Zorv::eOk)
        return std::nullopt;
    // Told only once the face itself has an area, so the remark never goes with a refused pick.
    tellOfOtherPieces(*kernel, body.shape(), number);
    MeasuredArea measured;
    measured.area = properties.area;
    measured.facets = facetsOf(bent.shape);
    return measured;
}

// False means that the object was picked as a whole, at least for the measuring here.
bool isPart(const subent_id& part)
{
    const ZrDb::SubentType type = part.id.type();
    return type == ZrDb::kFaceSubentType || type == ZrDb::kEdgeSubentType || type == ZrDb::kVertexSubentType;
}

// As smooth as it is seen, or the face that Ctrl picks. Both halves of a bent quadrangle count.
std::optional<MeasuredArea> areaOf(const ZrDbSubDMesh& mesh, const subent_id& part = {})
{
    // An edge or vertex of a mesh is refused. Without a picked part all faces are added up.
    const bool isFace = part.id.type() == ZrDb::kFaceSubentType;
    if (mesh.isNull() || (isPart(part) && !isFace))
        return std::nullopt;
    MeasuredArea measured;
    const zr::MeshTables& tables = mesh.shown()->tables();
    for (int i = 0; i < tables.faceCount(); ++i) {
        // Smoothing splits a face into several, and each knows the one it came from. Face 5,
        // counted from 1, collects all whose origin is 4, counted from 0.
        if (isFace && mesh.shown()->originOfFace(i) != part.id.index() - 1)
            continue;
        const std::span<const int> corners = tables.face(i);
        const auto at = [&](std::size_t corner) {
            return tables.points[static_cast<std::size_t>(corners[corner])];
        };
        // A fan from the first corner: a quadrangle gives the triangles 0, 1, 2 and 0, 2, 3. Each
        // adds half the length of its cross product, so a bend between them takes nothing away.
        for (std::size_t corner = 2; corner < corners.size(); ++corner) {
            const ZrGePoint3d facet[] = {at(0), at(corner - 1), at(corner)};
            measured.area += (facet[1] - facet[0]).crossProduct(facet[2] - facet[0]).length() / 2;
            // Triangles are kept for a single face only; a whole mesh gets its area and nothing to
            // draw.
            for (const ZrGePoint3d& each : facet)
                if (isFace)
                    measured.facets.push_back(LocalPoint::fromWorld(each));
        }
    }
    return measured;
}

enum class Lies { Level, Sloping, AtManyHeights };

// Only the direction of the plane counts, not its height. A curve without a plane, or one that
// can't tell it, lies at many heights.
Lies howItLies(const ZrDbCurve& curve)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (curve.getPlane(plane, planarity) != Zorv::eOk || planarity == ZrDb::kNotPlanar)
        return Lies::AtManyHeights;
    ZrGeTol asSeen; // corners far from the origin tell the plane no better
    asSeen.setEqualVector(1e-6);
    // A straight line lies in many planes and so has no normal to compare. It counts as level,
    // however steep it is.
    const bool isLevel = planarity == ZrDb::kLinear || plane.normal().isParallelTo(planeNormal(), asSeen);
    return isLevel ? Lies::Level : Lies::Sloping;
}

// The length goes into the refusal of objects without an area. It stays 0 for what is no curve or
// can't tell its range.
double lengthOf(const ZrDbEntity* entity)
{
    double start = 0, end = 0, length = 0;
    if (const auto* const curve = ZrDbCurve::cast(entity);
        curve && curve->paramRange(start, end) == Zorv::eOk)
        curve->lengthAt(end, length);
    return length;
}

std::optional<MeasuredArea> areaOf(const ZrDbCurve& curve, FailureText& fault)
{
    MeasuredArea measured;
    double start = 0, end = 0;
    // Stands until the area and the length have both been found; only then is it emptied. A call
    // that fails on the way thus leaves a reason to show.
    fault = Message::HasNoArea;
    // Who has surveyed an outline wants its area as seen from above, who covers a roof that of the slope.
    if (const auto* const inSpace = ZrDb3dPolyline::cast(&curve); inSpace && howItLies(curve) != Lies::Level)
        fault = howItLies(curve) == Lies::Sloping ? Message::Slopes : Message::NotFlat;
    else if (ZrDbCircle::cast(&curve) && howItLies(curve) != Lies::Level)
        fault = Message::NotLevel;
    else if (curve.getArea(measured.area) == Zorv::eOk && curve.paramRange(start, end) == Zorv::eOk &&
             curve.lengthAt(end, measured.length) == Zorv::eOk)
        fault = {};
    if (fault)
        return std::nullopt;
    // The sign is dropped, so the direction in which a curve was drawn can't make its area
    // negative.
    measured.area = std::fabs(measured.area);
    // Circles are asked for first, because they are closed too and would otherwise get a
    // perimeter.
    measured.lengthName = ZrDbCircle::cast(&curve) ? Message::Circumference
                          : curve.isClosed()       ? Message::Perimeter
                                                   : Message::Length;
    // Without a shape the outline stays empty, and the numbers are still good.
    if (const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve()); shape)
        measured.outline = samplesOf(*shape);
    if (const auto* const polyline = ZrDbPolyline::cast(&curve); polyline && polyline->hasWidth())
        say(Message::MeasuredAlongMiddle);
    // Where a country has its coordinates, rounding parts the ends of closing arcs.
    if (ZrGePoint3d first, last; !curve.isClosed() && curve.getStartPoint(first) == Zorv::eOk &&
                                 curve.getEndPoint(last) == Zorv::eOk &&
                                 first.distanceTo(last) > zr::roundingOnCurves(first))
        say(Message::MeasuredAsIfClosed);
    return measured;
}

} // namespace

// With the way there and back: so holes stay clear.
void MeasuredArea::addLoop(std::vector<LocalPoint> loop)
{
    // The calls of front() below need at least one point.
    if (loop.empty())
        return;
    loop.push_back(loop.front());
    // Every later loop returns to the first point of all. A, B, C and then P, Q become A, B, C, A,
    // P, Q, P, A: the way from A to P is gone back from P to A and encloses nothing.
    if (!outline.empty())
        loop.push_back(outline.front());
    outline.insert(outline.end(), loop.begin(), loop.end());
}

// Returns only with a measured size or when the question gets no object. Each refusal leads back
// to the question.
std::optional<MeasuredArea> pickArea(MeasuredSize wanted)
{
    // Declared outside the loop, so that it covers the repeated questions as well.
    const PiecesAreNoAnswer facesFirst;
    for (;;) {
        EntityPick pick;
        // Parts are offered only where areas are wanted: a volume belongs to the whole body.
        if (!askObject(
                 Message::AskMeasuredObject, pick,
                 {.flags = wanted == MeasuredSize::Area ? SelectionFlag::OffersParts : 0, .isChanged = false})
                 .isGiven())
            return std::nullopt;
        if (pick.entry.entity.isNull()) {
            refuseAnswer(Message::NothingPicked);
            continue;
        }
        const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
        FailureText fault = Message::HasNoArea;
        std::optional<MeasuredArea> measured;
        // Wins over all that follows. An object without this extension is measured by its area
        // even where volumes are wanted, and the caller finds volume at 0 unless it is a solid.
        const auto* const body =
            wanted == MeasuredSize::Volume ? extensionOf<ZrDbComputeVolumePE>(pick.entry.entity) : nullptr;
        // Of several picked parts the first counts.
        const subent_id part = pick.entry.hasParts() ? pick.entry.parts->front() : subent_id();
        const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
        // The order matters: a picked part has to be tried before solids and surfaces, which would
        // otherwise be measured whole. Faces made from other entities come last, for what none of
        // the classes above covers.
        if (body)
            measured = volumeOf(*entity, *body);
        else if (const auto* const hatch = ZrDbHatch::cast(entity.object()))
            measured = areaOf(*hatch);
        else if (const auto* const region = ZrDbRegion::cast(entity.object()))
            measured = areaOf(*region);
        else if (shaped && isPart(part))
            measured = areaOf(*shaped, part);
        else if (const auto* const solid = ZrDb3dSolid::cast(entity.object()))
            measured = areaOf(*solid);
        else if (const auto* const surface = ZrDbSurface::cast(entity.object()))
            measured = areaOf(*surface);
        else if (const auto* const curve = ZrDbCurve::cast(entity.object()))
            measured = areaOf(*curve, fault);
        else if (const auto* const mesh = ZrDbSubDMesh::cast(entity.object()))
            measured = areaOf(*mesh, part);
        else if (const auto faces = entity ? meshOfFaces(*entity) : nullptr)
            measured = areaOf(*faces);
        if (measured)
            return measured;
        refuseAnswer(unlessCompound(pick.entry.entity, fault), lengthOf(entity.object())); // pipes have one
    }
}

// Through the click, in the model that the viewport shows on the sheet.
static LineOfSight sightBehindSheet(const ZrGePoint3d& clicked, ZrDbObjectId viewport)
{
    // Worked out before the loop, while the viewport of the click is still the current one. Within
    // the loop GetCurVP() is asked anew in each pass.
    const ZrGePoint3d display = GetCurVP()->cvwtd(clicked);
    for (ALLVISWNDSIterHelper each; !each.done(); each.next())
        if (const ZrViewport& floating = *GetCurVP(); floating.vportEntityId() == viewport) {
            const ZrGePoint2d seen = behindSheet(floating, {display.x, display.y});
            return sightThrough(floating, {seen.x, seen.y, 0});
        }
    // If the viewport isn't found, the line goes through the click itself.
    return {clicked, wayToWhatIsMeant()};
}

// Numbers mean what lies straight above or below them.
static LineOfSight sightThrough(const ZrGePoint3d& given)
{
    // A click means what is seen under it, so its line runs along the view of the current
    // viewport. Typed numbers take the other way, since nobody pointed at anything.
    const ZrViewport& viewport = *GetCurVP();
    return documentInput()->tentativeIsTyped ? LineOfSight{given, wayToWhatIsMeant()}
                                             : sightThrough(viewport, viewport.cvwtd(given));
}

std::unique_ptr<ZrGeCurve3d> pickCurve(unsigned question, ZrGePoint3d& point, bool* isBehindSheet)
{
    // Callers that pass no isBehindSheet couldn't tell model points from sheet points, so nothing
    // is picked through viewports for them.
    const int flags = isBehindSheet ? SelectionFlag::ThroughViewports : 0;
    EntityPick pick;
    while (askObject(question, pick, {.flags = flags, .isChanged = false}).isGiven()) {
        const bool isBehind = !pick.viewport.isNull();
        // Without a known place the origin stands in. The result is then used only if the object
        // has a single piece.
        const ZrGePoint3d clicked = inWorld(pick.place.value_or(LocalPoint()));
        const LineOfSight sight = isBehind ? sightBehindSheet(clicked, pick.viewport) : sightThrough(clicked);
        if (isBehindSheet)
            *isBehindSheet = isBehind;
        std::unique_ptr<ZrGeCurve3d> nearest;
        // Starting values that any first piece beats.
        double least = HUGE_VAL, highest = -HUGE_VAL;
        int pieces = 0;
        forEachSeenPart(pick.entry.entity, [&](const SeenPart& part) {
            for (const auto& edge : part.edges())
                for (auto& piece : piecesOf(*edge)) {
                    ++pieces;
                    // With towardsViewer of length 1 the cross product gives the distance from the
                    // line of sight, whatever the height. For an offset of (3, 4, 7) and a view
                    // along (0, 0, 1) it is (4, -3, 0), so 5. Pieces less than a hair apart count
                    // as equally near, and the height decides.
                    const ZrGePoint3d there = piece->projClosestPointTo(sight.through, sight.towardsViewer);
                    const double height = sight.heightOf(there), hair = zr::ofSolids.equalPoint(),
                                 distance =
                                     (there - sight.through).crossProduct(sight.towardsViewer).length();
                    // Of those one behind the other the foremost.
                    if (distance < least - hair || (distance < least + hair && height > highest)) {
                        least = distance;
                        highest = height;
                        // Written as soon as a better piece turns up, also for a pick that is
                        // refused afterwards. The caller may use it only with a curve returned.
                        point = there;
                        nearest = std::move(piece);
                    }
                }
            return true;
        });
        // Lets a lone line through when the place is unknown; with several pieces it can't be told
        // which was meant.
        const bool isClear = pick.place || pieces == 1;
        if (nearest && isClear)
            return nearest;
        refuseAnswer(pick.entry.entity.isNull() ? Message::NothingPicked
                     : nearest                  ? Message::WhereOnItIsUnknown
                                                : Message::DoesNotFit);
    }
    return nullptr;
}
