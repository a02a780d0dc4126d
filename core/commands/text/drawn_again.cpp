/*
 * Ties dimensions and surfaces to what was drawn in place of erased curves. Both entries first
 * read which objects are gone and what covers each of them, and change something only when that
 * reading is closed. Whether a curve is wholly covered is decided by its length.
 */
#include "text/drawn_again.h"

#include <map>

#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "hatch/lost_areas.h"
#include "hatch/objects_around.h"
#include "modeler/surface.h"
#include "text/old_states.h"

// What was drawn since where all of an erased curve has been. None: some of it is missing.
static ZrDbObjectIdArray drawnWhollyAgain(ZrDbObjectId gone, const ZrDbObjectIdArray& later)
{
    const ZrDbObjectIdArray drawn = drawnAgain(later, ZrDbObjectIdArray{gone});
    const ZrDbObjectPointer<ZrDbCurve> before(drawn.isEmpty() ? ZrDbObjectId() : gone, ZrDb::kForRead, true);
    // An erased curve of length 10 drawn again as 6 and 4 leaves 0 and is covered; 6 and 3 leave
    // 1, more than the 0.00001 allowed, and nothing is returned.
    double left = before ? lengthOf(*before) : 0;
    const double little = 1e-6 * left;
    for (const ZrDbObjectId each : drawn)
        if (const ZrDbObjectPointer<ZrDbCurve> curve(each); curve)
            left -= lengthOf(*curve);
    return before && left <= little ? drawn : ZrDbObjectIdArray();
}

void tieToDrawnAgain(ZrDbObjectId id, LaterObjects& later)
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> again; // in place of each that is gone
    {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
        const ZrDbObjectPointer<ZrDbDimension> dimension(ties ? ties->dimObjId() : ZrDbObjectId());
        // Several points may sit on one erased curve, which is searched for only once.
        for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i)
            if (const ZrDbObjectId gone = ties->pointRef(i).geometry;
                !gone.isNull() && gone.isErased() && !again.contains(gone))
                again.emplace(gone, drawnWhollyAgain(gone, later.in(dimension->ownerId())));
    }
    for (const auto& [gone, drawn] : again) {
        // The curve is opened though erased, since its former segments tell which new piece each
        // point belongs to.
        const ZrDbObjectPointer<ZrDbCurve> before(drawn.isEmpty() ? ZrDbObjectId() : gone, ZrDb::kForRead,
                                                  true);
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(before ? id : ZrDbObjectId(), ZrDb::kForWrite);
        if (!ties)
            continue;
        // Segments are matched before the ties are updated with the new curves.
        if (const std::unique_ptr<ZrGeCurve3d> segments = segmentsOf(before.object()))
            ties->keepSegments(gone, *segments, drawn, ZrDbDimAssoc::Corners::KeepTheirOrder);
        ties->updateAssociativity(drawn);
    }
}

bool isSurface(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbSurface::desc());
}

void followDrawnAgain(ZrDbObjectId id, LaterObjects& later)
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> again;
    if (const ZrDbObjectPointer<ZrDbSurface> surface(isSurface(id) ? id : ZrDbObjectId()); surface)
        for (const zr::SurfaceSource& source : surface->recipe().sources)
            if (source.object.isErased())
                again.emplace(source.object, drawnWhollyAgain(source.object, later.in(surface->ownerId())));
    for (const auto& [gone, drawn] : again)
        if (drawn.length() == 1)
            zrdbHandSurfacesOver(gone, drawn[0]);
}
