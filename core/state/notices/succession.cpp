#include "notices/succession.h"

#include "database/heirs.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbField.h"
#include "modeler/region.h"

Notice<ZrDbObjectId, const ZrDbObjectIdArray&> objectSucceeded;

// The area of a body is another one than that of its outline, and what follows a curve can't follow a body.
static bool isFlat(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbCurve::desc()) || kind->isDerivedFrom(ZrDbRegion::desc()));
}

void succeed(ZrDbObjectId old, const ZrDbObjectIdArray& heirs, std::vector<Succession>* forGroups)
{
    ZrDbObjectIdArray others;
    for (const ZrDbObjectId heir : heirs)
        if (heir != old)
            others.append(heir);
    zrdbHandBelongingsOver({old}, others, forGroups);
    const bool livesOn = others.length() < heirs.length();
    if (livesOn && !others.isEmpty() && isFlat(old)) {
        zrdbKeepSurfacesWhole(old);
    } else if (!livesOn && others.length() == 1 && isFlat(others[0])) {
        zrdbHandFieldsOver(old, others[0]);
        zrdbHandSurfacesOver(old, others[0]);
    }
    objectSucceeded.tell(old, heirs);
}

void succeed(const ZrDbObjectIdArray& olds, ZrDbObjectId whole)
{
    const bool isOneOfThem = olds.contains(whole);
    ZrDbObjectIdArray parts;
    for (const ZrDbObjectId old : olds)
        if (old != whole && (!isOneOfThem || old.isErased()))
            parts.append(old);
    if (!isOneOfThem)
        zrdbHandBelongingsOver(parts, {whole});
    for (const ZrDbObjectId part : parts)
        if (part.isErased())
            zrdbHandOutlineOver(part, whole);
    zrdbJoinFields(parts, whole);
    if (isFlat(whole))
        zrdbJoinSurfaces(parts, whole);
    for (const ZrDbObjectId part : parts)
        objectSucceeded.tell(part,
                             part.isErased() ? ZrDbObjectIdArray{whole} : ZrDbObjectIdArray{whole, part});
}
