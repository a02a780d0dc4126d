#include "kernel/guard/near_origin.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "geometry/composite.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "kernel/guard/carried.h"

namespace zr::kernel
{
namespace
{

ZrGePoint3d middleOf(const ZrGeCurve3d& piece)
{
    const ZrGeInterval range = piece.interval();
    return piece.evalPoint((range.lowerBound() + range.upperBound()) / 2);
}

// That of its arcs, if all lies in it but for what was rounded.
std::optional<ZrGePlane> planeOf(const ZrGeCompositeCurve3d& line, double rounding)
{
    std::optional<ZrGePlane> plane;
    for (int i = 0; i < line.numCurves() && !plane; ++i)
        if (const ZrGeCurve3d& piece = line.curveAt(i); piece.type() == ZrGe::kCircArc3d)
            plane = {piece.startPoint(), static_cast<const ZrGeCircArc3d&>(piece).normal()};
    for (int i = 0; i < line.numCurves() && plane; ++i)
        for (const ZrGePoint3d& place : {line.curveAt(i).startPoint(), middleOf(line.curveAt(i))})
            if (plane->distanceTo(place) > rounding)
                return {};
    return plane;
}

std::unique_ptr<ZrGeCurve3d> between(const ZrGePoint3d& start, const ZrGePoint3d& middle,
                                     const ZrGePoint3d& end, const ZrGeCurve3d& piece)
{
    if (piece.type() == ZrGe::kLineSeg3d)
        return std::make_unique<ZrGeLineSeg3d>(start, end);
    ZrGeCircArc3d arc;
    const bool isArc = piece.type() == ZrGe::kCircArc3d && arc.set(start, middle, end);
    return std::unique_ptr<ZrGeCurve3d>(isArc ? arc.copy() : piece.copy());
}

// The ends of arcs are worked out, each with what its center was rounded by where it came from: so those that
// meet there lie apart here, on a wall also beside its plane, and the kernel makes no true corner between
// them.
std::unique_ptr<ZrGeCurve3d> withMeetingEnds(const ZrGeCompositeCurve3d& line, double rounding)
{
    const int count = line.numCurves();
    const std::optional<ZrGePlane> plane = planeOf(line, rounding);
    const auto flat = [&](const ZrGePoint3d& place) { return plane ? plane->closestPointTo(place) : place; };
    std::vector<std::pair<ZrGePoint3d, ZrGePoint3d>> ends;
    for (int i = 0; i < count; ++i)
        ends.emplace_back(flat(line.curveAt(i).startPoint()), flat(line.curveAt(i).endPoint()));
    for (std::size_t i = 0; count > 1 && i < ends.size(); ++i)
        if (ZrGePoint3d& end = ends[i].second, &start = ends[(i + 1) % ends.size()].first;
            end.distanceTo(start) <= rounding)
            end = start = end + (start - end) / 2;
    auto joined = std::make_unique<ZrGeCompositeCurve3d>();
    for (int i = 0; i < count; ++i) {
        const auto& [start, end] = ends[static_cast<std::size_t>(i)];
        joined->append(between(start, flat(middleOf(line.curveAt(i))), end, line.curveAt(i)));
    }
    return joined;
}

class Near : public Carried
{
public:
    explicit Near(const std::vector<SharedShape>& shapes) : Near(boxAround(shapes)) {}
    explicit Near(const std::vector<Curves>& lines) : Near(boxAround(lines)) {}
    explicit Near(const BlendEnd& end) : Near(shapesOf(end)) {}

    using Carried::back;
    using Carried::of;
    ZrGePlane of(const ZrGePlane& plane) const
    {
        return stays() ? plane : ZrGePlane(of(plane.closestPointTo(back(ZrGePoint3d()))), plane.normal());
    }
    ZrGeMatrix3d of(const ZrGeMatrix3d& map) const { return stays() ? map : way() * map * way().inverse(); }
    Sight of(const Sight& sight) const { return {of(sight.point), sight.direction}; }
    SeenSheet of(const SeenSheet& sheet) { return {of(sheet.shape), of(sheet.sight), sheet.side}; }
    CutPart of(const CutPart& part) const { return {of(part.sight), part.sides}; }
    Curves ofPath(const Curves& path)
    {
        constexpr double seen = 1e-7; // by the kernel
        Curves carried = of(path);
        for (std::size_t i = 0; i < path.size(); ++i)
            if (const double rounding = roundingAt(path[i]->startPoint());
                rounding > seen && path[i]->type() == ZrGe::kCompositeCrv3d)
                carried[i] = m_paths
                                 .emplace_back(withMeetingEnds(
                                     static_cast<const ZrGeCompositeCurve3d&>(*carried[i]), rounding))
                                 .get();
        return carried;
    }

    ZrGePoint3d back(const ZrGePoint3d& point) const { return stays() ? point : point - way().translation(); }
    SharedShape back(const SharedShape& shape) const { return back(ShapeResult{Zorv::eOk, shape}).shape; }
    CutPart back(const CutPart& part) const
    {
        return {{back(part.sight.point), part.sight.direction}, part.sides};
    }
    std::vector<SharedShape> back(std::vector<SharedShape> made) const
    {
        for (SharedShape& shape : made)
            shape = back(shape);
        return made;
    }
    FaceCurves back(FaceCurves made) const
    {
        for (const auto& curve : made)
            if (!stays())
                curve->transformBy(ZrGeMatrix3d::translation(-way().translation()));
        return made;
    }
    FilletedSheets back(const FilletedSheets& made) const
    {
        return {back(made.fillet), back(made.first), back(made.second), back(made.partOfFirst),
                back(made.partOfSecond)};
    }

private:
    explicit Near(const ZrDbExtents& room)
    {
        constexpr double usual = 1000;
        if (!room.isValid())
            return;
        const ZrGeVector3d size = room.maxPoint() - room.minPoint(),
                           middle = room.minPoint() + size / 2 - ZrGePoint3d();
        // Whole numbers, so that nothing is rounded on the way there.
        const auto whole = [](double each) { return -std::round(each / usual) * usual; };
        if (std::isfinite(middle.length()) && middle.length() > std::max(usual, size.length()))
            move({whole(middle.x), whole(middle.y), whole(middle.z)});
    }

    static std::vector<SharedShape> shapesOf(const BlendEnd& end)
    {
        std::vector<SharedShape> shapes;
        for (const EdgeOfShape& edge : end.edges)
            shapes.push_back(edge.shape);
        return shapes;
    }

    std::vector<std::unique_ptr<ZrGeCurve3d>> m_paths;
};

class NearOrigin final : public ShapeKernel
{
public:
    explicit NearOrigin(std::unique_ptr<ShapeKernel> kernel) : m_kernel(std::move(kernel)) {}

    // What begins at the origin, or only measures and copies.
    ShapeResult box(double length, double width, double height) override
    {
        return m_kernel->box(length, width, height);
    }
    ShapeResult wedge(double length, double width, double height) override
    {
        return m_kernel->wedge(length, width, height);
    }
    ShapeResult frustum(double height, double xRadius, double yRadius, double topXRadius) override
    {
        return m_kernel->frustum(height, xRadius, yRadius, topXRadius);
    }
    ShapeResult sphere(double radius) override { return m_kernel->sphere(radius); }
    ShapeResult torus(double majorRadius, double minorRadius) override
    {
        return m_kernel->torus(majorRadius, minorRadius);
    }
    ShapeResult pyramid(double height, int sides, double radius, double topRadius) override
    {
        return m_kernel->pyramid(height, sides, radius, topRadius);
    }
    ShapeResult ofMesh(const SharedMesh& mesh, MeshFaces faces) override
    {
        return m_kernel->ofMesh(mesh, faces);
    }
    ShapeResult transformed(const SharedShape& shape, const ZrGeMatrix3d& matrix) override
    {
        return m_kernel->transformed(shape, matrix);
    }
    ShapeResult flatFace(const SharedShape& solid, int face) override
    {
        return m_kernel->flatFace(solid, face);
    }
    ShapeResult faceOf(const SharedShape& shape, int face) override { return m_kernel->faceOf(shape, face); }
    Zorv::ErrorStatus areaProperties(const SharedShape& area, AreaProperties& properties) override
    {
        return m_kernel->areaProperties(area, properties);
    }
    ShapeResult skin(const SharedShape& solid) override { return m_kernel->skin(solid); }
    ShapeResult turnedOver(const SharedShape& sheet) override { return m_kernel->turnedOver(sheet); }
    bool isBackOf(const SharedShape& sheet, const SharedShape& other) override
    {
        return m_kernel->isBackOf(sheet, other);
    }
    std::vector<bool> lookingAway(const std::vector<SharedShape>& sheets) override
    {
        return m_kernel->lookingAway(sheets);
    }
    std::vector<int> roundedWith(const SharedShape& solid, const std::vector<int>& edges) override
    {
        return m_kernel->roundedWith(solid, edges);
    }
    Sight intoFace(const SharedShape& solid, int edge, int face) override
    {
        return m_kernel->intoFace(solid, edge, face);
    }
    std::vector<SharedShape> pieces(const SharedShape& solid) override { return m_kernel->pieces(solid); }
    ShapeResult withNet(const SharedShape& face, const Form& net) override
    {
        return m_kernel->withNet(face, net);
    }
    std::optional<ZrGePoint2d> parametersAt(const SharedShape& face, const ZrGePoint3d& point) override
    {
        return m_kernel->parametersAt(face, point);
    }
    Zorv::ErrorStatus massProperties(const SharedShape& shape, MassProperties& properties) override
    {
        return m_kernel->massProperties(shape, properties);
    }
    std::vector<RayHit> rayHits(const SharedShape& shape, const ZrGePoint3d& start,
                                const ZrGeVector3d& direction) override
    {
        return m_kernel->rayHits(shape, start, direction);
    }
    Facets facets(const SharedShape& shape, double deviation) override
    {
        return m_kernel->facets(shape, deviation);
    }
    std::vector<ShapeTables::Isoline> isolines(const SharedShape& shape, int perTurn) override
    {
        return m_kernel->isolines(shape, perTurn);
    }
    std::string asExchangeText(const std::vector<DressedShape>& bodies, double unit,
                               std::string_view coloursAsIn) override
    {
        return m_kernel->asExchangeText(bodies, unit, coloursAsIn);
    }
    ExchangedBodies ofExchangeText(std::string_view text) override { return m_kernel->ofExchangeText(text); }
    bool isValid(const SharedShape& shape) override { return m_kernel->isValid(shape); }

    // --- What is made of shapes and lines ---

    // Their ends have been rounded where they come from.
    std::vector<SharedShape> areas(const Curves& curves, double gap, const ZrGeVector3d& front) override
    {
        Near near({curves});
        const double rounding = curves.empty() ? 0 : roundingAt(curves.front()->startPoint());
        return near.back(m_kernel->areas(near.of(curves), std::max(gap, rounding), front));
    }

    ShapeResult stretched(const SharedShape& shape, const ZrGeMatrix3d& matrix) override
    {
        Near near({shape});
        return near.back(m_kernel->stretched(near.of(shape), near.of(matrix)));
    }
    ShapeResult combined(Combination how, const SharedShape& blank, const SharedShape& tool,
                         double gap) override
    {
        Near near({blank, tool});
        return near.back(m_kernel->combined(how, near.of(blank), near.of(tool), gap));
    }
    ShapeResult united(const std::vector<SharedShape>& shapes) override
    {
        Near near(shapes);
        return near.back(m_kernel->united(near.of(shapes)));
    }
    ShapeResult leftOf(const SharedShape& blank, const std::vector<SharedShape>& tools) override
    {
        std::vector<SharedShape> all = tools;
        all.push_back(blank);
        Near near(all);
        return near.back(m_kernel->leftOf(near.of(blank), near.of(tools)));
    }
    ShapeResult extruded(const SharedShape& area, const ZrGeVector3d& way, double taper) override
    {
        Near near({area});
        return near.back(m_kernel->extruded(near.of(area), way, taper));
    }
    ShapeResult revolved(const SharedShape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                         double angle) override
    {
        Near near({area});
        return near.back(m_kernel->revolved(near.of(area), near.of(point), axis, angle));
    }
    ShapeResult swept(const SharedShape& area, const Curves& path, const SweepWishes& wishes) override
    {
        Near near({path});
        return near.back(m_kernel->swept(near.of(area), near.ofPath(path), near.of(wishes)));
    }
    ShapeResult lofted(const std::vector<SharedShape>& areas, const LoftWishes& wishes) override
    {
        Near near(areas);
        return near.back(m_kernel->lofted(near.of(areas), near.of(wishes)));
    }
    ShapeResult extrudedLine(const Curves& line, const ZrGeVector3d& way, double taper) override
    {
        Near near({line});
        return near.back(m_kernel->extrudedLine(near.of(line), way, taper));
    }
    ShapeResult revolvedLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                             double angle) override
    {
        Near near({line});
        return near.back(m_kernel->revolvedLine(near.of(line), near.of(point), axis, angle));
    }
    ShapeResult sweptLine(const Curves& line, const Curves& path, const SweepWishes& wishes) override
    {
        Near near({path});
        return near.back(m_kernel->sweptLine(near.of(line), near.ofPath(path), near.of(wishes)));
    }
    ShapeResult loftedLines(const std::vector<Curves>& lines, const LoftWishes& wishes) override
    {
        Near near(lines);
        return near.back(m_kernel->loftedLines(near.of(lines), near.of(wishes)));
    }
    ShapeResult thickened(const SharedShape& sheet, double thickness, double mostSeconds) override
    {
        Near near({sheet});
        return near.back(m_kernel->thickened(near.of(sheet), thickness, mostSeconds));
    }
    ShapeResult solidWithin(const std::vector<SharedShape>& sheets) override
    {
        Near near(sheets);
        return near.back(m_kernel->solidWithin(near.of(sheets)));
    }
    ShapeResult offset(const std::vector<SharedShape>& sheets, double distance, double mostSeconds) override
    {
        Near near(sheets);
        return near.back(m_kernel->offset(near.of(sheets), distance, mostSeconds));
    }
    ShapeResult enclosed(const std::vector<SharedShape>& shapes) override
    {
        Near near(shapes);
        return near.back(m_kernel->enclosed(near.of(shapes)));
    }
    ShapeResult trimmed(const SharedShape& sheet, const std::vector<SharedShape>& cutters,
                        CutPart& part) override
    {
        Near near({sheet});
        CutPart there = near.of(part);
        const ShapeResult made = near.back(m_kernel->trimmed(near.of(sheet), near.of(cutters), there));
        part = near.back(there);
        return made;
    }
    ShapeResult untrimmed(const SharedShape& sheet, const std::vector<int>& edges) override
    {
        Near near({sheet});
        return near.back(m_kernel->untrimmed(near.of(sheet), edges));
    }
    std::vector<SharedShape> extended(const SharedShape& sheet, const std::vector<int>& edges,
                                      const Extension& how) override
    {
        Near near({sheet});
        return near.back(m_kernel->extended(near.of(sheet), edges, how));
    }
    FilletedSheets filleted(const SeenSheet& first, const SeenSheet& second, double radius) override
    {
        Near near({first.shape, second.shape});
        return near.back(m_kernel->filleted(near.of(first), near.of(second), radius));
    }
    ShapeResult patched(const std::vector<EdgeOfShape>& edges, Smoothness smoothness, double bulge,
                        const Curves& guides) override
    {
        Near near(BlendEnd{edges});
        return near.back(m_kernel->patched(near.of(edges), smoothness, bulge, near.of(guides)));
    }
    ShapeResult patchedLine(const Curves& line) override
    {
        Near near({line});
        return near.back(m_kernel->patchedLine(near.of(line)));
    }
    ShapeResult blended(const BlendEnd& from, const BlendEnd& to) override
    {
        Near near(from);
        return near.back(m_kernel->blended(near.of(from), near.of(to)));
    }
    ShapeResult net(const std::vector<Curves>& along, const std::vector<Curves>& across,
                    const std::vector<BlendEnd>& edges) override
    {
        Near near(along);
        return near.back(m_kernel->net(near.of(along), near.of(across), near.of(edges)));
    }
    ShapeResult imprinted(const SharedShape& solid, const Curves& curves) override
    {
        Near near({solid});
        return near.back(m_kernel->imprinted(near.of(solid), near.of(curves)));
    }
    ShapeResult partRound(const ZrGePoint3d& place, const SharedShape& area, const Curves& curves) override
    {
        Near near({area});
        return near.back(m_kernel->partRound(near.of(place), near.of(area), near.of(curves)));
    }
    ShapeResult cut(const SharedShape& shape, const ZrGePlane& plane) override
    {
        Near near({shape});
        return near.back(m_kernel->cut(near.of(shape), near.of(plane)));
    }
    std::vector<SharedShape> split(const SharedShape& shape, const SharedShape& sheet) override
    {
        Near near({shape, sheet});
        return near.back(m_kernel->split(near.of(shape), near.of(sheet)));
    }
    ShapeResult section(const SharedShape& solid, const ZrGePlane& plane) override
    {
        Near near({solid});
        return near.back(m_kernel->section(near.of(solid), near.of(plane)));
    }
    ShapeResult rounded(const SharedShape& solid, const std::vector<EdgeRadius>& edges) override
    {
        Near near({solid});
        return near.back(m_kernel->rounded(near.of(solid), edges));
    }
    ShapeResult bevelled(const SharedShape& solid, const std::vector<int>& edges, int face, double inFace,
                         double beside) override
    {
        Near near({solid});
        return near.back(m_kernel->bevelled(near.of(solid), edges, face, inFace, beside));
    }
    ShapeResult withFacesExtruded(const SharedShape& solid, const std::vector<int>& faces, double height,
                                  double taper) override
    {
        Near near({solid});
        return near.back(m_kernel->withFacesExtruded(near.of(solid), faces, height, taper));
    }
    ShapeResult withFacesMoved(const SharedShape& solid, const std::vector<int>& faces,
                               const ZrGeMatrix3d& matrix) override
    {
        Near near({solid});
        return near.back(m_kernel->withFacesMoved(near.of(solid), faces, near.of(matrix)));
    }
    ShapeResult withEdgesMoved(const SharedShape& solid, const std::vector<int>& edges,
                               const ZrGeMatrix3d& matrix) override
    {
        Near near({solid});
        return near.back(m_kernel->withEdgesMoved(near.of(solid), edges, near.of(matrix)));
    }
    ShapeResult withCornersMoved(const SharedShape& solid, const std::vector<int>& corners,
                                 const ZrGeMatrix3d& matrix) override
    {
        Near near({solid});
        return near.back(m_kernel->withCornersMoved(near.of(solid), corners, near.of(matrix)));
    }
    ShapeResult withFacesOffset(const SharedShape& solid, const std::vector<int>& faces,
                                double distance) override
    {
        Near near({solid});
        return near.back(m_kernel->withFacesOffset(near.of(solid), faces, distance));
    }
    ShapeResult withFacesLeaning(const SharedShape& solid, const std::vector<int>& faces,
                                 const ZrGePoint3d& base, const ZrGeVector3d& direction,
                                 double angle) override
    {
        Near near({solid});
        return near.back(m_kernel->withFacesLeaning(near.of(solid), faces, near.of(base), direction, angle));
    }
    ShapeResult withoutFaces(const SharedShape& solid, const std::vector<int>& faces) override
    {
        Near near({solid});
        return near.back(m_kernel->withoutFaces(near.of(solid), faces));
    }
    ShapeResult hollowed(const SharedShape& solid, const std::vector<int>& openFaces,
                         double thickness) override
    {
        Near near({solid});
        return near.back(m_kernel->hollowed(near.of(solid), openFaces, thickness));
    }
    ShapeResult cleaned(const SharedShape& solid) override
    {
        Near near({solid});
        return near.back(m_kernel->cleaned(near.of(solid)));
    }
    std::vector<SharedShape> splineFaces(const SharedShape& shape) override
    {
        Near near({shape});
        return near.back(m_kernel->splineFaces(near.of(shape)));
    }
    ShapeResult rebuilt(const SharedShape& face, const NetSize& u, const NetSize& v,
                        bool keepsBorder) override
    {
        Near near({face});
        return near.back(m_kernel->rebuilt(near.of(face), u, v, keepsBorder));
    }
    FaceCurves isolinesThrough(const SharedShape& shape, int face, const ZrGePoint3d& point, bool isUFixed,
                               const std::vector<int>& onwards) override
    {
        Near near({shape});
        return near.back(m_kernel->isolinesThrough(near.of(shape), face, near.of(point), isUFixed, onwards));
    }
    FaceCurves curveOnFace(const SharedShape& shape, int face,
                           const std::vector<ZrGePoint3d>& points) override
    {
        Near near({shape});
        return near.back(m_kernel->curveOnFace(near.of(shape), face, near.of(points)));
    }
    FaceCurves sectionLines(const SharedShape& sheet, const ZrGePlane& plane) override
    {
        Near near({sheet});
        return near.back(m_kernel->sectionLines(near.of(sheet), near.of(plane)));
    }
    FaceCurves crossings(const SharedShape& sheet, const SharedShape& other) override
    {
        Near near({sheet, other});
        return near.back(m_kernel->crossings(near.of(sheet), near.of(other)));
    }
    FaceCurves projected(const SharedShape& shape, const Curves& curves,
                         const ZrGeVector3d& direction) override
    {
        Near near({shape});
        return near.back(m_kernel->projected(near.of(shape), near.of(curves), direction));
    }

private:
    std::unique_ptr<ShapeKernel> m_kernel;
};
} // namespace

std::unique_ptr<ShapeKernel> nearOrigin(std::unique_ptr<ShapeKernel> kernel)
{
    return std::make_unique<NearOrigin>(std::move(kernel));
}
} // namespace zr::kernel
