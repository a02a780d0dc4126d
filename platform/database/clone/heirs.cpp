#include "database/heirs.h"

#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbGroup.h"

// Those of a dimension tell how it measures, and what comes out of a block has its own.
static ValueList dataForHeirs(ZrDbStub* from)
{
    const ZrDbObject* const object = from ? from->slowObject() : nullptr;
    const bool keepsThem = ZrDbDimension::cast(object) || ZrDbBlockReference::cast(object);
    return ValueList(object && !keepsThem ? object->xData() : nullptr);
}

void zrdbHandBelongingsOver(const ZrDbObjectIdArray& from, const ZrDbObjectIdArray& heirs)
{
    if (from.isEmpty())
        return;
    if (const ValueList data = dataForHeirs(from[0]); data)
        for (const ZrDbObjectId id : heirs) {
            ZrDbEntity* heir = nullptr;
            if (zrdbForceOpenObjectOnLockedLayer(heir, id) != Zorv::eOk)
                continue;
            heir->setXData(data.get());
            heir->close();
        }
    zrdbJoinGroups(heirs, from);
}
