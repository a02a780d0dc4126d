// PLANESURF, THICKEN, CONVTOSOLID and CONVTOSURFACE.
#include <algorithm>

#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/boundary_command.h"
#include "commandloop/command_loop.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/wide_lines.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "input/message_names.h"
#include "modeler/mesh.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "selection/ZrEidSelHandler.h"
#include "solids/areas.h"
#include "solids/solid_making.h"
#include "solids/walls.h"
#include "surfaces/bodies.h"
#include "surfaces/mesh_conversion.h"
#include "surfaces/message_names.h"
#include "surfaces/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{
// How high a curve with a thickness stands, along its plane's normal.
ZrGeVector3d thicknessOf(const ZrDbEntity& entity)
{
    // Without an extrusion the null vector comes back, so an object that has none and one whose
    // thickness is 0 look the same to the callers, which test the length of the result.
    const ZrDbExtrusion* const extrusion = entity.impEntity()->extrusion();
    return extrusion ? extrusion->normal() * extrusion->thickness() : ZrGeVector3d();
}

// The corners keep only their x and y, and the height comes from the first corner, so both sides
// must run within the plane. Corner (1, 2, 5) with sides (4, 0, 0) and (0, 3, 0) gives (1, 2), (5,
// 2), (5, 5) and (1, 5) at elevation 5.
std::unique_ptr<ZrDbPolyline> rectangle(const ZrGePoint3d& corner, const ZrGeVector3d& along,
                                        const ZrGeVector3d& up)
{
    auto outline = std::make_unique<ZrDbPolyline>(4);
    outline->setNormal(planeNormal());
    outline->setElevation(corner.z);
    unsigned index = 0;
    for (const ZrGePoint3d& each : {corner, corner + along, corner + along + up, corner + up})
        outline->addVertexAt(index++, ZrGePoint2d(each.x, each.y));
    outline->setClosed(true);
    return outline;
}

// The frame of both CONVTO commands. The given function gets the kernel and an open object and
// answers with a shape, or with null for an object that it can't convert; adding the body,
// removing the source, counting and telling happen here.
template <class Convert> void convertAll(const Convert& convert)
{
    printSmoothMeshConvertInfo();
    int converted = 0, left = 0;
    double lost = 0;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    // Without a kernel an empty list stands in for the selection: the user is not asked, and both
    // counts stay 0.
    for (const ZrDbObjectId id : kernel ? askObjects(Message::AskToConvert) : std::vector<ZrDbObjectId>()) {
        ZrDbObjectId made;
        {
            // The pointer lives only in this inner block, so it has let go of the source before
            // deleteSource gets the id. That is why the new id is declared outside.
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            const zr::SharedShape shape = entity ? convert(*kernel, *entity) : nullptr;
            if (shape) {
                made = addBody(shape, entity.object());
                // The greatest loss among the objects is kept, so that the user hears of it once,
                // after the loop.
                lost = std::max(lost, lostWidth(*entity, *shape));
            }
        }
        // A source goes only when its body has an id. If the conversion or the adding failed, it
        // stays and counts as left.
        if (!made.isNull())
            deleteSource(id, {made});
        ++(made.isNull() ? left : converted);
    }
    // Of five objects of which three were converted, this tells 3 and 2. An empty selection leaves
    // both counts at 0 and gets no count at all.
    if (left > 0)
        sayOfRest(converted > 0, FailureText{Message::ObjectsConverted}, converted, left);
    else if (converted > 0)
        say(Message::ObjectsConverted, converted, left);
    tellLostWidth(lost);
}
} // namespace

// Works in two ways: Enter or the Object option turns selected profiles into flat surfaces that
// record their source, while a given point starts a rectangle between two corners, which is added
// as a plain body without a recipe.
void planesurfCommand()
{
    LocalPoint first, second;
    const Answer answer = askPoint(Message::AskPlaneCorner, first);
    if (answer.is(L"Object") || answer.isNothing()) {
        for (const Profile& profile : askProfiles(Message::AskPlaneCurves))
            if (const std::vector<ZrDbObjectId> made =
                    addSurface(seenByUser(profile.area->shape()),
                               {zr::SurfaceRecipe::Flat, {}, {sourceOf(profile.source)}});
                !made.empty())
                deleteSource(profile.source, made);
        return;
    }
    // It reads the second corner by reference, so the same function serves the preview while the
    // pointer moves and the final outline.
    const auto outline = [&] {
        // The diagonal is split into its parts along the user's X and Y axes, which keeps the
        // sides parallel to them. With X along (0, 1, 0) and Y along (-1, 0, 0), the diagonal (4,
        // 3, 0) gives the sides (0, 3, 0) and (4, 0, 0).
        const LocalVector x = userXAxis(), y = localUp.crossProduct(x), way = second - first;
        return rectangle(first.numbers(), (x * way.dotProduct(x)).numbers(),
                         (y * way.dotProduct(y)).numbers());
    };
    // If the first answer was no point, the loop is not entered and the command ends. Otherwise it
    // repeats until a body is added, the second corner is not given, or the refusal ends the
    // questions.
    while (answer.isGiven() &&
           askPoint(Message::AskPlaneOther, second,
                    {.from = first, .preview = outline, .sizes = PointSizes::SidesToCorner})
               .isGiven()) {
        const std::unique_ptr<ZrDbPolyline> edges = outline();
        double size = 0;
        edges->getArea(size);
        // Corners that share a side span no area. Such an outline skips areaOf and is refused like
        // one that can't be filled.
        const std::unique_ptr<ZrDbRegion> area = size > 0 ? areaOf(*edges) : nullptr;
        // The refusal is reached only when nothing was added, as the first half of the condition
        // already ends the command on success.
        if ((area && addBody(seenByUser(area->shape()))) || !refuseAndAskAgain(Message::GiveOppositeCorners))
            return;
    }
}

// One entry for each id, null where the surface doesn't open, so that an index means the same
// surface in both lists. Leaving out the nulls would shift the answers of turnedToNeighbours.
static std::vector<zr::SharedShape> shapesOf(const std::vector<ZrDbObjectId>& surfaces)
{
    std::vector<zr::SharedShape> shapes;
    for (const ZrDbObjectId id : surfaces) {
        const ZrDbObjectPointer<ZrDbSurface> surface(id);
        shapes.push_back(surface ? surface->shape() : nullptr);
    }
    return shapes;
}

void thickenCommand()
{
    // Lasts from one call of the command to the next and is offered as the default.
    static double thickness = 1;
    std::vector<ZrDbObjectId> surfaces =
        askWithoutMeshes(Message::AskToThicken, eMeshConversionOption::Surfaces);
    // What is no surface leaves the list here. The count is told later, once it is known that
    // something remains to be thickened.
    const auto others =
        std::erase_if(surfaces, [](ZrDbObjectId id) { return !ZrDbObjectPointer<ZrDbSurface>(id); });
    // The preview follows this one while the user is asked; the remembered thickness changes only
    // after an answer.
    double given = thickness;
    QuickPreview preview;
    // Takes the front of the list, so it must not run while the list is empty. The early return
    // below comes before the question that calls it.
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> { // the first one
        const ZrDbObjectPointer<ZrDbSurface> surface(surfaces.front());
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        if (!surface || surface->isNull() || !kernel)
            return nullptr;
        return preview.show([&](double most) { return kernel->thickened(surface->shape(), given, most); });
    };
    ZrDbExtents box;
    // This runs before the list is checked, so an empty one is replaced by a null id. Then the box
    // stays invalid, and the middle falls back to the origin.
    if (const ZrDbObjectPointer<ZrDbEntity> first(surfaces.empty() ? ZrDbObjectId() : surfaces.front());
        first)
        first->getGeomExtents(box);
    const ZrGePoint3d middle =
        box.isValid() ? box.minPoint() + (box.maxPoint() - box.minPoint()) / 2 : ZrGePoint3d();
    // A cancelled selection ends silently; one that merely held no surface gets the message.
    if (surfaces.empty())
        return cancel() ? void() : say(Message::NothingToThicken);
    if (others > 0)
        say(Message::NoSurfaces, static_cast<int>(others));
    if (!askDistance(Message::AskThickness, given,
                     {.byDefault = thickness,
                      .notZero = true,
                      .from = LocalPoint::fromWorld(middle),
                      .preview = shown})
             .isGiven())
        return;
    thickness = given;
    // Taken before the loop, which deletes the sources one by one. The sides must also be settled
    // for all sheets together, before the first of them is thickened.
    const std::vector<zr::SharedShape> shapes = shapesOf(surfaces);
    const std::vector<bool> isTurned = turnedToNeighbours(shapes);
    std::vector<zr::SharedShape> failed;
    for (std::size_t i = 0; i < surfaces.size(); ++i) {
        const ZrDbObjectId id = surfaces[i];
        ZrDb3dSolid* solid = nullptr;
        {
            const ZrDbObjectPointer<ZrDbSurface> surface(id);
            // A sheet that faces against its neighbours gets the opposite sign: with a thickness
            // of 2 it is thickened by -2, so its wall lies on the same side as theirs. A surface
            // that doesn't open reports its open status and counts as failed.
            const Zorv::ErrorStatus status =
                surface ? surface->thicken(isTurned[i] ? -thickness : thickness, solid)
                        : surface.openStatus();
            // Cancelling stops the whole run. The solids already added stay, and the failures so
            // far are not told.
            if (status == Zorv::eCancelled)
                return cancel_msg();
            if (status != Zorv::eOk) {
                // The shape is kept and not just counted, because the reason is sought in the
                // shapes afterwards.
                failed.push_back(shapes[i]);
                continue;
            }
        }
        // The pointer is handed over here, and the id is read only if the drawing took the solid.
        // Otherwise the surface stays.
        if (addToDrawing(std::unique_ptr<ZrDbEntity>(solid)))
            deleteSource(id, {solid->objectId()});
    }
    if (!failed.empty()) {
        say(Message::ProfilesFailed, static_cast<int>(failed.size()));
        tellWhyNotMoved(failed, Message::BendLeavesNoRoom);
    }
}

// What a line that has a width covers, or what any other object surrounds.
std::unique_ptr<ZrDbRegion> footprintOf(const ZrDbEntity& entity)
{
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    // A polyline of the old kind is measured by what is drawn of it. The copy has to outlive the
    // plain pointer below, which may point into it.
    const std::unique_ptr<ZrDbPolyline> drawn = old ? old->drawnPolyline() : nullptr;
    const ZrDbPolyline* const line = drawn ? drawn.get() : ZrDbPolyline::cast(&entity);
    return line && line->hasWidth() ? Wall{evenWidthOf(*line)}.footprint(*line) : areaOf(entity);
}

// Surfaces that are closed all round, closed curves that stand high, and wide lines that do.
void convToSolidCommand()
{
    // Set inside the conversion and told once after the loop, however many curves are left.
    bool isCurveLeft = false;
    convertAll([&](zr::ShapeKernel& kernel, const ZrDbEntity& entity) -> zr::SharedShape {
        // The answer for a mesh is final, even when it is null; the steps below are for other
        // objects.
        if (const ZrDbSubDMesh* const mesh = ZrDbSubDMesh::cast(&entity))
            return convertedShape(*mesh, eMeshConversionOption::Solids);
        // Null here means only that this way doesn't apply or failed, so the next ones are tried.
        if (const zr::SharedShape shape = shapeOfFaces(entity, eMeshConversionOption::Solids))
            return shape;
        if (const ZrDbSurface* const surface = ZrDbSurface::cast(&entity))
            return surface->isNull() ? nullptr : kernel.solidWithin({surface->shape()}).shape;
        const ZrGeVector3d height = thicknessOf(entity);
        const std::unique_ptr<ZrDbRegion> area = footprintOf(entity);
        // The area is raised along the thickness vector, so a closed curve or a wide line without
        // a thickness has nowhere to go and falls through.
        if (area && !height.isZeroLength())
            return kernel.extruded(area->shape(), height).shape;
        // Curves get here for want of a thickness or an area, or both. Other objects are counted
        // as left without setting this.
        isCurveLeft |= ZrDbCurve::cast(&entity) != nullptr;
        return nullptr;
    });
    if (isCurveLeft)
        say(Message::CurvesNeedThickness);
}

// The skins of solids, regions, and lines that stand high.
void convToSurfaceCommand()
{
    bool isWidthLost = false;
    convertAll([&](zr::ShapeKernel& kernel, const ZrDbEntity& entity) -> zr::SharedShape {
        if (const ZrDbSubDMesh* const mesh = ZrDbSubDMesh::cast(&entity))
            return convertedShape(*mesh, eMeshConversionOption::Surfaces);
        if (const zr::SharedShape shape = shapeOfFaces(entity, eMeshConversionOption::Surfaces))
            return shape;
        if (const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(&entity))
            return solid->isNull() ? nullptr : kernel.skin(solid->shape()).shape;
        if (const ZrDbRegion* const region = ZrDbRegion::cast(&entity))
            return seenByUser(region->shape());
        // Curves are kept out of this step: a closed one would become a flat area here, whereas
        // they are to become walls as high as their thickness.
        if (!ZrDbCurve::cast(&entity))
            if (const std::unique_ptr<ZrDbRegion> area = areaOf(entity))
                return seenByUser(area->shape());
        const ZrGeVector3d height = thicknessOf(entity);
        Profile profile{{}, nullptr};
        // The edges are asked for last, and only of a curve that has a height. They fill the
        // profile, which has no area and so counts as a mere line.
        if (height.isZeroLength() || !ZrDbCurve::cast(&entity) ||
            entity.getEdges(profile.pieces) != Zorv::eOk)
            return nullptr;
        // The edges alone are extruded, and the skin is as thin as they are, so a wide line loses
        // its width.
        isWidthLost |= zrdbIsWide(entity);
        return kernel.extrudedLine(profile.line(), height).shape;
    });
    if (isWidthLost)
        tellThatWidthIsLost();
}
