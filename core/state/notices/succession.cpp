#include "notices/succession.h"

#include "database/heirs.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbField.h"
#include "modeler/region.h"

Notice<ZrDbObjectId, std::span<const Heir>> objectSucceeded;

// The area of a body is another one than that of its outline, and what follows a curve can't follow a body.
static bool isFlat(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbCurve::desc()) || kind->isDerivedFrom(ZrDbRegion::desc()));
}

void succeed(ZrDbObjectId old, std::span<const Heir> heirs, std::vector<Succession>* forGroups)
{
    ZrDbObjectIdArray others;
    for (const Heir& heir : heirs)
        if (heir.id != old)
            others.append(heir.id);
    zrdbHandBelongingsOver({old}, others, forGroups);
    const bool livesOn = others.length() < std::ssize(heirs);
    if (livesOn && !others.isEmpty() && isFlat(old)) {
        zrdbKeepSurfacesWhole(old);
    } else if (!livesOn && others.length() == 1 && isFlat(others[0])) {
        zrdbHandFieldsOver(old, others[0]);
        zrdbHandSurfacesOver(old, others[0]);
    }
    objectSucceeded.tell(old, heirs);
}

void succeed(ZrDbObjectId old, const ZrDbObjectIdArray& heirs, std::vector<Succession>* forGroups)
{
    std::vector<Heir> all;
    for (const ZrDbObjectId id : heirs)
        all.push_back({id});
    succeed(old, all, forGroups);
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
    for (const ZrDbObjectId part : parts) {
        const Heir heirs[] = {{whole}, {part}};
        objectSucceeded.tell(part, std::span(heirs).first(part.isErased() ? 1 : 2));
    }
}
