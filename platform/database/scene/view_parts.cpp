/*
 * Finds out whether another view of the same drawing uses a given visual style or sun, by going
 * through all its stubs and looking into those that are views.
 */
#include "database/view_parts.h"

#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"

static bool isPartOf(const ZrDbObject* view, ZrDbObjectId part)
{
    // Generic, because viewports and view records are cast to different classes. A cast that
    // doesn't fit gives null, which counts as no use.
    const auto has = [&](const auto* each) {
        return each && (each->visualStyle() == part || each->sunId() == part);
    };
    return has(ZrDbViewport::cast(view)) || has(ZrDbAbstractViewTableRecord::cast(view));
}

bool zr::isPartOfOtherViews(ZrDbObjectId part, ZrDbObjectId view)
{
    std::pair<const ZrRxClass*, bool> last; // most objects have the class of the one before
    const auto isView = [&](const ZrRxClass* kind) {
        if (kind != last.first)
            last = {kind, kind->isDerivedFrom(ZrDbViewport::desc()) ||
                              kind->isDerivedFrom(ZrDbAbstractViewTableRecord::desc())};
        return last.second;
    };
    bool isFound = false;
    // The part must belong to a drawing, as its database is used unchecked.
    part.database()->imp()->stubs().forEach([&](ZrDbStub& stub) {
        // Cheap tests come first: slowObject may have to build the object from the file, so it is
        // called for views alone. Erased views still count, since they can come back; only Gone
        // ones are passed over. After a find the walk goes on, but does no more than the first
        // test.
        const bool isAnother = !isFound && !(stub.flags & ZrDbStubFlag::Gone) &&
                               ZrDbObjectId(&stub) != view && isView(ZrDbObjectId(&stub).objectClass());
        isFound = isFound || (isAnother && isPartOf(stub.slowObject(), part));
    });
    return isFound;
}
