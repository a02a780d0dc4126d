/*
 * Passes a corner that was just made between two curves on to the parts that keep geometry
 * related. The corner is either an object of its own or a segment within a polyline, which is then
 * found through its place. From this come the paths of the new piece and its neighbours, out of
 * which the relationship service gets a condition, to be evaluated in a separate step.
 * Independently of that, an associative fillet module learns which arc was made and where its
 * centre lies.
 */
#include "trimming/private/implied_corners.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAssocManager.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFullSubentPath.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "geometry/curves3d.h"
#include "snapping/ZrEdImpliedRelationshipService.h"
#include "trimming/private/PolylineShape.h"
#include "trimming/ZrDbAssocFilletDataInterface.h"

namespace
{
using Paths = ZrArray<ZrDbFullSubentPath>;

// The new segment behind its neighbours.
Paths segmentsAt(ZrDbObjectId polyline, const ZrGePoint3d& place)
{
    Paths paths;
    const ZrDbObjectPointer<ZrDbPolyline> open(polyline);
    if (!open)
        return paths;
    const PolylineShape shape(*open);
    const int made = shape.segmentAt(place), count = shape.segments();
    // Segments count from 0 here and from 1 in the paths. The remainder wraps round at the ends:
    // with 4 segments and the new one at 0, the paths name 4, 2 and 1.
    for (const int segment : {(made + count - 1) % count, (made + 1) % count, made})
        paths.append(ZrDbFullSubentPath(polyline, {ZrDb::kEdgeSubentType, segment + 1}));
    return paths;
}

Paths pathsOf(const NewCorner& corner)
{
    if (!corner.between.isNull())
        return {ZrDbFullSubentPath(corner.first), ZrDbFullSubentPath(corner.second),
                ZrDbFullSubentPath(corner.between)};
    // The place has to be set here, which inferConstraints has checked. The second curve is tried
    // if the first gives no segments, for instance because it is no polyline.
    const Paths paths = segmentsAt(corner.first, *corner.place);
    return paths.isEmpty() ? segmentsAt(corner.second, *corner.place) : paths;
}
} // namespace

void inferConstraints(const NewCorner& corner)
{
    // Without a place there is no service, without a service no factory and without a factory no
    // paths, so the one test below covers each of these cases.
    ZrEdImpliedRelationshipService* const service =
        corner.place ? zredGetImpliedRelationshipService(currentDocument(), true) : nullptr;
    ZrEdImpliedConditionFactory* const factory = service ? service->getConditionFactory() : nullptr;
    const Paths paths = factory ? pathsOf(corner) : Paths();
    if (paths.isEmpty())
        return;
    using Origin = ZrEdImpliedConditionFactory::Origin;
    if (auto* const condition =
            factory->makeCondition(paths, corner.isRound ? Origin::Fillet : Origin::Chamfer))
        service->addImpliedCondition(condition);
}

// To be called once the conditions have been added; the associative network is evaluated before
// them.
void evaluateInferredConstraints()
{
    DocumentEvaluationCallback callback(L"FILLET");
    ZrDbAssocManager::evaluateTopLevelNetwork(curDwg, &callback);
    zredGetImpliedRelationshipService(currentDocument(), true)->evaluateConditions();
}

// An arc of its own comes first. Else the first of the two polylines with an arc at the place is
// named, together with the index of that segment. If there is none, the module is told nothing.
void tellOfArc(const NewCorner& corner, ZrDbAssocFilletDataInterface& module)
{
    if (const ZrDbObjectPointer<ZrDbArc> arc(corner.between); arc) {
        module.setAssocFilletArcId(corner.between);
        module.setAssocFilletCenter(arc->center());
        return;
    }
    for (const ZrDbObjectId id : {corner.first, corner.second}) {
        const ZrDbObjectPointer<ZrDbPolyline> polyline(id);
        if (!polyline || !corner.place)
            continue;
        const int segment = PolylineShape(*polyline).segmentAt(*corner.place);
        ZrGeCircArc3d arc;
        // This fails on a straight segment, and the other curve gets its turn. The index counts
        // from 0, unlike those in the paths above.
        if (polyline->getArcSegAt(static_cast<unsigned>(segment), arc) != Zorv::eOk)
            continue;
        module.setAssocFilletArcId(id);
        module.addAssocFilletArcIdx(segment);
        return module.setAssocFilletCenter(arc.center());
    }
}
