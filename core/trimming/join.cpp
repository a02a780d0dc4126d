// JOIN: curves that meet become one.
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "regeneration/append.h"
#include "transform/ZrEidSelHandler.h"
#include "trimming/message_names.h"
#include "trimming/trim_commands.h"

namespace
{
// Holds the entities open for writing and closes them when it goes out of scope. Ids that can't be
// opened are left out, so entities may be shorter than ids. Copying is barred because two owners
// would close the same entities twice.
class OpenChain
{
public:
    explicit OpenChain(const ZrDbObjectIdArray& ids)
    {
        for (const ZrDbObjectId id : ids)
            if (ZrDbEntity* entity = nullptr; zrdbOpenObject(entity, id, ZrDb::kForWrite) == Zorv::eOk)
                entities.append(entity);
    }
    ~OpenChain()
    {
        for (ZrDbEntity* const entity : entities)
            entity->close();
    }
    OpenChain(const OpenChain&) = delete;
    OpenChain& operator=(const OpenChain&) = delete;

    ZrArray<ZrDbEntity*> entities;
};

// Into the first one, which keeps its kind: lines on one line. How many went into it.
int joinIntoFirst(ZrArray<ZrDbEntity*>& entities)
{
    ZrDbEntity* const first = entities.first();
    const auto* const protocol = ZrDbJoinEntityPE::cast(first->queryX(ZrDbJoinEntityPE::desc()));
    ZrArray<ZrDbEntity*> others;
    ZrArray<int> joined;
    for (int i = 1; i < entities.length(); ++i)
        others.append(entities[i]);
    if (!protocol || protocol->joinEntities(first, others, joined) != Zorv::eOk)
        return 0;
    // The indexes count within others, which starts at the second entity: 0 and 2 erase
    // entities[1] and entities[3].
    for (const int index : joined)
        others[index]->erase();
    return joined.length();
}

int joinToPolyline(const ZrDbObjectIdArray& chain)
{
    const OpenChain open(chain);
    ZrDbEntity* joined = nullptr;
    if (open.entities.length() < 2 || zrdbJoinEntities(open.entities, joined) != Zorv::eOk)
        return 0;
    // The sources are erased only once the joined curve exists, so a failed join leaves them in
    // the drawing.
    for (ZrDbEntity* const entity : open.entities)
        entity->erase();
    apndrZrDbEntity(joined);
    return open.entities.length();
}
} // namespace

void joinCmd()
{
    if (ZrEidSelHandler().MakeEntitySelection() < 1)
        return;
    ZrDbObjectIdArray ids, alone, others;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        ids.append(each.entity);
    int count = 0;
    // The chain lives only as long as this if, so its entities are closed again before
    // joinToPolyline opens them for writing.
    if (OpenChain open(ids); open.entities.length() > 1)
        count = joinIntoFirst(open.entities);
    ZrArray<ZrDbObjectIdArray> chains;
    // Tried only if nothing went into the first entity. Each chain becomes a curve of its own, and
    // count adds up the sources used.
    if (count == 0 && zrdbGetCurveChains(ids, ZrGeContext::gTol, chains, alone, others) == Zorv::eOk)
        for (const ZrDbObjectIdArray& chain : chains)
            count += joinToPolyline(chain);
    if (count == 0)
        aprint(rcCoreMsg(Message::NothingJoined));
}
