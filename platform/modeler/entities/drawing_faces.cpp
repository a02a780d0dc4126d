// The user's coordinate system lies down on the flat faces of solids and surfaces, and on regions.
#include "database/drawing_faces.h"

#include <algorithm>
#include <cstddef>

#include "geometry/curves3d.h"
#include "modeler/region.h"
#include "modeler/surface.h"

namespace
{

using Outline = std::vector<ZrGePoint3d>;

struct Loop {
    Outline corners;
    std::vector<bool> bends;
};

// From its start on, without its end: there the next edge begins.
void addEdge(const zr::Shape& shape, const zr::ShapeTables::Use& use, Loop& loop)
{
    constexpr int chords = 64; // of a bent one: clicks near the rim of a round face must find it
    const std::unique_ptr<ZrGeCurve3d> curve = use.turn <= 1 ? shape.edgeCurve(use.edge) : nullptr;
    if (!curve)
        return;
    const ZrGeInterval range = curve->interval();
    const bool isBent = curve->type() != ZrGe::kLineSeg3d;
    const int count = isBent ? chords : 1;
    for (int i = 0; i < count; ++i) {
        const double share = static_cast<double>(use.turn == 0 ? i : count - i) / count;
        loop.corners.push_back(curve->evalPoint(range.lowerBound() + share * range.length()));
        loop.bends.push_back(isBent);
    }
}

double reachOf(const Outline& outline)
{
    ZrDbExtents box;
    for (const ZrGePoint3d& point : outline)
        box.grow(point);
    return outline.empty() ? 0 : box.minPoint().distanceTo(box.maxPoint());
}

// The largest of its loops is the outline; the others are holes.
void addLoops(const zr::Shape& shape, const zr::ShapeTables::Face& face, ZrDbDynamicUCSPE::Face& made)
{
    for (const auto& edges : face.loops) {
        Loop loop;
        for (const zr::ShapeTables::Use& use : edges)
            addEdge(shape, use, loop);
        if (reachOf(loop.corners) > reachOf(made.outline)) {
            std::swap(loop.corners, made.outline);
            std::swap(loop.bends, made.bends);
        }
        if (!loop.corners.empty())
            made.holes.push_back(std::move(loop.corners));
    }
}

struct FlatFaces : ZrDbDynamicUCSPE {
    void getFaces(const ZrDbEntity& entity, std::vector<Face>& faces) const override
    {
        const zr::SharedShape& shape = static_cast<const ZrDbShapedEntity&>(entity).shape();
        if (!shape)
            return;
        const zr::ShapeTables& tables = shape->tables();
        for (std::size_t i = 0; i < tables.faces.size(); ++i)
            if (tables.surfaces[static_cast<std::size_t>(tables.faces[i].surface)].kind == zr::Form::Plane) {
                ZrDbDynamicUCSPE::Face& made = faces.emplace_back();
                made.id = {ZrDb::kFaceSubentType, static_cast<long long>(i) + 1};
                addLoops(*shape, tables.faces[i], made);
            }
    }
};

const FlatFaces flatFaces;

[[maybe_unused]] const bool attached = [] {
    for (ZrRxClass* const each : {ZrDb3dSolid::rxInit(), ZrDbSurface::rxInit(), ZrDbRegion::rxInit()})
        each->addX(ZrDbDynamicUCSPE::rxInit(), const_cast<FlatFaces*>(&flatFaces));
    return true;
}();

} // namespace
