#include "notices/succession.h"

#include "database/heirs.h"
#include "database/ZrDbField.h"

Notice<ZrDbObjectId, std::span<const Heir>> objectSucceeded;

void succeed(ZrDbObjectId old, std::span<const Heir> heirs, std::vector<Succession>* forGroups)
{
    ZrDbObjectIdArray others;
    for (const Heir& heir : heirs)
        if (heir.id != old)
            others.append(heir.id);
    zrdbHandBelongingsOver({old}, others, forGroups);
    if (others.length() < std::ssize(heirs)) { // it lives on as one of its pieces
        if (!others.isEmpty())
            zrdbKeepSurfacesWhole(old);
    } else if (others.length() == 1) {
        zrdbHandFieldsOver(old, others[0]);
        zrdbHandSurfacesOver(old, others[0]);
    }
    objectSucceeded.tell(old, heirs);
}

void succeed(const ZrDbObjectIdArray& olds, ZrDbObjectId whole)
{
    ZrDbObjectIdArray gone;
    for (const ZrDbObjectId old : olds)
        if (old != whole)
            gone.append(old);
    zrdbHandBelongingsOver(gone, {whole});
    zrdbJoinSurfaces(gone, whole);
    const Heir heir{whole};
    for (const ZrDbObjectId old : gone)
        objectSucceeded.tell(old, {&heir, 1});
}
