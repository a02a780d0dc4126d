// Copying objects within a drawing, and from one to another.
#include <algorithm>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "database/assoc/copies.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbImpObject.h"

static ZrDbEventImp& events()
{
    return *ZrDbEventImp::zrDbEventObj();
}

Zorv::ErrorStatus ZrDbObject::deepClone(ZrDbObject* owner, ZrDbObject*& copy, ZrDbIdMapping& map,
                                        bool isPrimary) const
{
    copy = nullptr;
    if (!owner || !imp()->stub())
        return owner ? Zorv::eNotInDb : Zorv::eNullObject;
    if (!map.find(objectId()).isNull())
        return Zorv::eOk;
    zr::Cloner cloner(map, *owner->imp()->database());
    ZrDbStub* const stub = cloner.take(objectId(), owner->objectId(), isPrimary);
    if (!stub)
        return Zorv::eNotHandled;
    const Zorv::ErrorStatus status = cloner.make(true);
    if (status == Zorv::eOk)
        copy = stub->object;
    return status;
}

Zorv::ErrorStatus ZrDbDatabase::beginDeepClone(ZrDbIdMapping& map, ZrDb::DeepCloneType type)
{
    map.setDeepCloneContext(type);
    map.setDestDb(this);
    events().sendBeginDeepClone(this, map);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbDatabase::endDeepClone(ZrDbIdMapping& map)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    events().sendBeginDeepCloneXlation(map, &status);
    if (status != Zorv::eOk) {
        abortDeepClone(map);
        return status;
    }
    zr::translateCopies(map, *m_imp);
    events().sendEndDeepClone(map);
    return Zorv::eOk;
}

void ZrDbDatabase::abortDeepClone(ZrDbIdMapping& map)
{
    for (const ZrDbIdPair& pair : map.pairs())
        if (pair.isCloned && !pair.value.isErased())
            if (const ZrDbObjectPointer<ZrDbObject> copy(pair.value, ZrDb::kForWrite); copy)
                copy->erase();
    events().sendAbortDeepClone(map);
}

namespace
{

// Since the first zr::ToldTogether.
struct Notices {
    int waiting = 0;
    std::vector<ZrString> differing;
    int unknown = 0, textsOfFields = 0, dimensions = 0;
} notices;

// Since a zr::ToldTogether of one drawing.
struct TakenTogether {
    ZrDbIdMapping copies;
    int textsOfFields = 0;
};
std::optional<TakenTogether> taken;

int textsOfFields(const ZrDbIdMapping& map, const ZrDbDatabase& here)
{
    if (!taken)
        return zr::settleFields(map, here);
    for (const ZrDbIdPair& pair : map.pairs())
        taken->copies.assign(pair);
    const int all = zr::settleFields(taken->copies, here);
    return all - std::exchange(taken->textsOfFields, all); // some that came before have found theirs
}

void settle(const zr::Cloner& copied, const ZrDbIdMapping& map, const ZrDbDatabase& here)
{
    const auto& [names, blocks] = copied.differing();
    zr::tellDiffering(names);
    notices.unknown += copied.unknown();
    // A drawing that is being made of parts may only carry them to another one, or back.
    if (map.deepCloneContext() != ZrDb::kDcWblock || !here.imp()->undoController())
        return;
    notices.textsOfFields += textsOfFields(map, here);
    notices.dimensions += zr::settleDimensions(map, here);
    if (!names.empty())
        zr::settleReferences(map, names);
    zr::followOtherBlocks(map, blocks);
}

Zorv::ErrorStatus copyAll(const ZrDbObjectIdArray& ids, ZrDbObjectId owner, ZrDbIdMapping& map)
{
    const zr::ToldTogether told;
    zr::Cloner cloner(map, *owner.database()->imp());
    cloner.takeAll(ids, owner);
    const Zorv::ErrorStatus status = cloner.make();
    if (status != Zorv::eOk)
        return status;
    settle(cloner, map, *owner.database());
    zr::copyConstraints(map);
    std::ignore = group_copy(map); // what can't be grouped is copied all the same
    return status;
}

} // namespace

void zr::tellDiffering(const std::vector<ZrString>& names)
{
    const ToldTogether told;
    for (const ZrString& each : names)
        if (std::ranges::find(notices.differing, each) == notices.differing.end())
            notices.differing.push_back(each);
}

zr::ToldTogether::ToldTogether(From from) : m_from(from)
{
    ++notices.waiting;
    if (from == From::OneDrawing)
        taken.emplace();
}

zr::ToldTogether::~ToldTogether()
{
    if (m_from == From::OneDrawing)
        taken.reset();
    if (--notices.waiting > 0)
        return;
    const Notices all = std::exchange(notices, {});
    ZrString names;
    for (const ZrString& each : all.differing)
        names += names.empty() ? each : L", " + each;
    if (!names.empty())
        zrdbTellLoss(ZrString::format(databaseText(Message::LooksAsHere), names));
    if (all.unknown)
        zrdbTellLoss(ZrString::format(databaseText(Message::UnknownStayBehind), all.unknown));
    if (all.dimensions)
        zrdbTellLoss(ZrString::format(databaseText(Message::DimensionsStay), all.dimensions));
    if (const auto tell = arrivalHooks().fieldsAreTexts; tell && all.textsOfFields)
        tell(all.textsOfFields);
}

Zorv::ErrorStatus ZrDbDatabase::deepCloneObjects(const ZrDbObjectIdArray& ids, ZrDbObjectId owner,
                                                 ZrDbIdMapping& map, bool defer)
{
    if (owner.isErased())
        return owner.isNull() ? Zorv::eNullId : Zorv::eErased;
    for (const ZrDbObjectId id : ids)
        if (id.database() != this || owner.database() != this)
            return Zorv::eOtherDatabase;
    beginDeepClone(map);
    const Zorv::ErrorStatus status = copyAll(ids, owner, map);
    if (status != Zorv::eOk)
        events().sendAbortDeepClone(map);
    else if (!defer)
        events().sendEndDeepClone(map); // all were made together, so all is in place
    return status;
}

Zorv::ErrorStatus ZrDbDatabase::wblockCloneObjects(const ZrDbObjectIdArray& ids, ZrDbObjectId owner,
                                                   ZrDbIdMapping& map, ZrDb::DuplicateRecordCloning cloning,
                                                   bool defer)
{
    if (owner.isErased())
        return owner.isNull() ? Zorv::eNullId : Zorv::eErased;
    map.setDuplicateRecordCloning(cloning);
    owner.database()->beginDeepClone(map, ZrDb::kDcWblock);
    events().sendBeginWblockObjects(this, map);
    const Zorv::ErrorStatus status = copyAll(ids, owner, map);
    if (status != Zorv::eOk)
        events().sendAbortDeepClone(map);
    else if (!defer)
        events().sendEndDeepClone(map);
    return status;
}
