/*
 * Decides what an area takes in a view with hidden lines, as if nothing stood in front. The
 * constructor indexes the objects of the view's space model by entity, and addMissing completes
 * the candidates from the spatial index. For each candidate, take then goes by the faces of the
 * model if the object has some there, else by its bounding box, and last by its lines, drawn
 * afresh. The caller's Shape carries the test and is begun anew for each face or drawing.
 */
#include "selection/private/BehindFaces.h"

#include <algorithm>
#include <iterator>

#include "database/open_objects.h"
#include "database/StubSet.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbPoint.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/edge_records.h"
#include "regeneration/extents.h"
#include "regeneration/polygon_output.h"
#include "regeneration/segment_output.h"
#include "regeneration/shown_objects.h"
#include "regeneration/ZrOcttree.h"
#include "spaceviews/ShadedCopies.h"
#include "spaceviews/SpaceLines.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

BehindFaces::BehindFaces(const SelectionView& view) : m_view(view)
{
    const ZrViewport& viewport = view.viewport();
    // Without recorded faces, without hiding, or with CULLINGOBJSELECTION on, the index stays
    // empty.
    if (!viewport.regenMarks().faces || !hidesLines(viewport) || getSysVarInt(L"CULLINGOBJSELECTION"))
        return;
    m_model = viewport.regenMarks().model.get();
    // The index points into the model's own objects, so it is of use only as long as the model
    // keeps them.
    if (m_model)
        for (const SpaceModel::Object& each : m_model->objects())
            m_objects.emplace(each.entity, &each);
}

void BehindFaces::addMissing(std::vector<ZrDbStub*>& entities, const apbox& box) const
{
    const ZrViewport& viewport = m_view.viewport();
    // The box comes in screen units, while the index is searched by display coordinates, so both
    // corners are converted first.
    const ZrGePoint2d low = viewport.cvsctd({box.xmin, box.ymin}),
                      high = viewport.cvsctd({box.xmax, box.ymax});
    eregion region;
    indexRegionOf(low.x, low.y, high.x, high.y, region);
    std::vector<ZrDbStub*> there;
    octtree()->find(region, viewport.isPaperspace(), there);
    // What the caller has keeps its place and order; the rest is appended, without repeating an
    // entity that is listed already.
    const StubSet known(entities);
    std::ranges::copy_if(there, std::back_inserter(entities),
                         [&](const ZrDbStub* each) { return !known.contains(each); });
}

bool BehindFaces::takes(const std::vector<ZrGePoint3d>& seen, Shape& shape) const
{
    std::vector<ZrGePoint2d> outline;
    for (const ZrGePoint3d& corner : seen)
        outline.emplace_back(corner.x, corner.y);
    shape.begin();
    return shape.takesArea(m_view.edges(outline, true));
}

// A crossing area needs one face that it takes, a window all of them. So the first face whose
// result equals crosses settles it: a hit gives true for a crossing, a miss gives false for a
// window.
bool BehindFaces::takeFaces(const SpaceModel::Object& object, Shape& shape, bool crosses) const
{
    bool isAnyLeft = false; // by the clipping planes of the view
    for (const SpaceModel::Face& face : m_model->faces(object)) {
        const auto seen = outlineInDepth(m_model->corners(face), m_view.viewport().projection());
        if (seen.empty())
            continue;
        isAnyLeft = true;
        if (takes(seen, shape) == crosses)
            return crosses;
    }
    // Reached when no face settled it: a crossing has met nothing, and a window holds every face
    // seen. If clipping left no face at all, a window doesn't take the object either.
    return isAnyLeft && !crosses;
}

// Then there is no need to draw it. What references show may be hidden in them, and marks of points are
// larger.
bool BehindFaces::holdsBoxOf(ZrDbStub* entity, const Shape& shape) const
{
    const ViewProjection& projection = m_view.viewport().projection();
    const ZrDbObjectPointer<ZrDbEntity> open(entity);
    ZrDbExtents box;
    if (!shape.isBox() || !open || open->isKindOf(ZrDbBlockReference::desc()) ||
        open->isKindOf(ZrDbPoint::desc()) || !isSwitchedOn(m_view.viewport(), *open) ||
        open->getGeomExtents(box) != Zorv::eOk)
        return false;
    // Each bit of the number picks the larger or smaller value of one axis: corner 5, binary 101,
    // has the largest x, the smallest y and the largest z.
    for (int corner = 0; corner < 8; ++corner) {
        const ZrGePoint3d place((corner & 1 ? box.maxPoint() : box.minPoint()).x,
                                (corner & 2 ? box.maxPoint() : box.minPoint()).y,
                                (corner & 4 ? box.maxPoint() : box.minPoint()).z);
        const ZrGePoint3d seen = projection.toDisplay(place);
        // The depth limits apply to the unprojected coordinates, the same ones in which takeLines
        // clips.
        const double depth = projection.toDisplay(place, false).z;
        const ZrPoint<int> at = m_view.viewport().cvdtsc({seen.x, seen.y});
        if (depth > projection.nearest() || depth < projection.farthest() || at.x < shape.box.xmin ||
            at.x > shape.box.xmax || at.y < shape.box.ymin || at.y > shape.box.ymax)
            return false;
    }
    // All eight corners lie inside, so all between them does too, and window and crossing agree.
    // False only means that the box settles nothing; take goes on to the lines.
    return true;
}

// As if nothing stood before it.
bool BehindFaces::takeLines(ZrDbStub* entity, Shape& shape) const
{
    auto& viewport = const_cast<ZrViewport&>(m_view.viewport());
    const ViewProjection& projection = viewport.projection();
    const GenerationListScope alone(std::vector{&viewport});
    const auto draw = [entity](ZrGiContextImp& context) {
        if (const ZrDbObjectPointer<ZrDbEntity> open(entity); open)
            context.drawFull(open.object());
    };
    shape.begin();
    for (const SpaceLine& line : linesOfCopies(viewport, kMainMode, draw)) {
        // Clipped in depth before it is projected to the screen. Lines with an end behind the eye,
        // or with nothing left between the limits, are skipped untested and so can't count against
        // a window.
        glineseg part{projection.toDisplay(line.from, false), projection.toDisplay(line.to, false)};
        if (projection.isBehindEye(line.from) || projection.isBehindEye(line.to) ||
            !clipInDepth(part, projection))
            continue;
        const ZrGePoint3d from = projection.projected(part.from), to = projection.projected(part.to);
        const ZrPoint<int> a = viewport.cvdtsc({from.x, from.y}), b = viewport.cvdtsc({to.x, to.y});
        if (const Verdict verdict = shape.test({a.x, a.y, b.x, b.y}); verdict != Verdict::GoOn)
            return verdict == Verdict::Take;
    }
    // No line was decisive, or none was drawn, as when the object can't be opened: the shape has
    // the last word.
    return shape.takesWhatRemains();
}

bool BehindFaces::take(ZrDbStub* entity, Shape& shape, bool crosses) const
{
    if (const auto object = m_objects.find(entity); object != m_objects.end())
        return takeFaces(*object->second, shape, crosses);
    // The box goes first because it is cheap; the object is drawn only when that fails.
    return holdsBoxOf(entity, shape) || takeLines(entity, shape);
}
