// Copying objects within a drawing, and from one to another.
#include <algorithm>
#include <set>
#include <tuple>
#include <utility>
#include <vector>

#include "database/assoc/copies.h"
#include "database/cells/cell_fields.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/fields/field_code.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbField.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbTable.h"

// Copies objects within a drawing or into another one through zr::Cloner, and tells listeners and
// users how it went. deepCloneObjects and wblockCloneObjects announce the beginning, let copyAll
// take and make everything at once, then announce the end or the failure. ZrDbObject::deepClone
// makes one object at a time, so references among such copies are set right later, in
// endDeepClone. What users should know gathers in the static `notices` and is told when the
// outermost zr::ToldTogether ends.
static ZrDbEventImp& events()
{
    return *ZrDbEventImp::zrDbEventObj();
}

// Success with a null `copy` means that the map already had an entry for this object, so callers
// must look at the pointer as well as at the status.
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
    // The copy stays open, which is why its stub has an object to hand out below; closing it is up
    // to the caller.
    const Zorv::ErrorStatus status = cloner.make(true);
    if (status == Zorv::eOk)
        copy = stub->object;
    return status;
}

Zorv::ErrorStatus ZrDbDatabase::beginDeepClone(ZrDbIdMapping& map, ZrDb::DeepCloneType type)
{
    // Both are set before the event goes out, so that listeners find them in the map.
    map.setDeepCloneContext(type);
    map.setDestDb(this);
    events().sendBeginDeepClone(this, map);
    return Zorv::eOk;
}

// A listener can refuse through `status`. Then the copies are already erased and the abort is
// announced here, so the caller shouldn't abort once more.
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
    // Pairs that aren't cloned lead to objects that no copying has made, and these must stay.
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
    // Once one scope has set it, no names are told for the whole batch.
    bool areNamesKnown = false;
    std::vector<ZrString> names;
    int unknown = 0, links = 0;
} notices;

int fieldsLeftBehind(ZrDbObject* object)
{
    auto* const field = ZrDbField::cast(object);
    auto* const table = ZrDbTable::cast(object);
    return field   ? zr::codeOf(*field).leftBehind()
           : table ? zr::countInCells(*table, &zr::FieldCode::leftBehind)
                   : 0;
}

// Of a dimension to what it measures.
bool hasLostTie(const ZrDbDimAssoc* original, const ZrDbDimAssoc* copy)
{
    // A point that the original had lost already doesn't count. A dimension counts once, however
    // many of its points have lost their geometry.
    for (int i = 0; original && copy && i < ZrDbDimAssoc::mostPoints; ++i)
        if (!original->pointRef(i).geometry.isErased() && copy->pointRef(i).geometry.isNull())
            return true;
    return false;
}

// What they told of has stayed behind.
int linksLeftBehind(const ZrDbIdMapping& map)
{
    int links = 0;
    for (const ZrDbIdPair& pair : map.pairs()) {
        const ZrDbObjectPointer<ZrDbObject> original(pair.isCloned ? pair.key : ZrDbObjectId()),
            copy(pair.isCloned ? pair.value : ZrDbObjectId());
        // Only what this copying lost counts: if the original had left one field behind and its
        // copy three, this adds two.
        links += hasLostTie(ZrDbDimAssoc::cast(original), ZrDbDimAssoc::cast(copy)) +
                 fieldsLeftBehind(copy.object()) - fieldsLeftBehind(original.object());
    }
    return links;
}

// Sums in the copy of a table are those of the original.
void keepNumbersInTables(const ZrDbIdMapping& map)
{
    for (const ZrDbIdPair& pair : map.pairs())
        if (pair.isCloned && pair.key.objectClass() == ZrDbTable::desc()) {
            const ZrDbObjectPointer<ZrDbTable> original(pair.key), copy(pair.value, ZrDb::kForWrite);
            if (original && copy)
                zr::keepNumbersInCells(*copy, *original);
        }
}

Zorv::ErrorStatus copyAll(const ZrDbObjectIdArray& ids, ZrDbObjectId owner, ZrDbIdMapping& map)
{
    // Must live until the end: the counts below go straight into `notices`, and are told together
    // with the names when this is the outermost scope.
    const zr::ToldTogether told;
    ZrDbImpDatabase& here = *owner.database()->imp();
    zr::Cloner cloner(map, here);
    cloner.takeAll(ids, owner);
    const Zorv::ErrorStatus status = cloner.make();
    if (status != Zorv::eOk)
        return status;
    notices.unknown += cloner.unknown();
    // Within one drawing nothing is left behind by a change of drawing, so only copying to another
    // one is examined.
    if (map.deepCloneContext() == ZrDb::kDcWblock) {
        notices.links += linksLeftBehind(map);
        keepNumbersInTables(map);
        if (here.undoController()) // else it is a drawing that is being made of parts
            zr::tellNamesHere(cloner.namesHere());
    }
    zr::copyConstraints(map);
    std::ignore = group_copy(map); // what can't be grouped is copied all the same
    return status;
}

// Every new drawing has it, or it tells of a reference.
bool isUsual(const ZrString& name)
{
    static const std::set<ZrString> usual{L"0",          L"DEFPOINTS", L"BYLAYER",    L"BYBLOCK",
                                          L"CONTINUOUS", L"STANDARD",  L"ANNOTATIVE", L"ISO-25"};
    // Upper case is made in a temporary, so "Standard" matches too while the caller's name stays
    // as it is.
    return usual.contains(ZrString(name).makeUpper()) || name.find(L'|') != ZrString::npos;
}

ZrString firstOf(const std::vector<ZrString>& names)
{
    constexpr std::size_t most = 10;
    ZrString list;
    for (std::size_t i = 0; i < std::min(names.size(), most); ++i)
        list += (i ? L", " : L"") + names[i];
    // Ten names are listed in full; of twelve the first ten are followed by dots.
    return names.size() > most ? list + L" ..." : list;
}

} // namespace

// Names keep the order in which they came, each once. Without an outer scope they are told as soon
// as this returns.
void zr::tellNamesHere(const std::vector<ZrString>& names)
{
    const ToldTogether told;
    for (const ZrString& each : names)
        if (!isUsual(each) && std::ranges::find(notices.names, each) == notices.names.end())
            notices.names.push_back(each);
}

zr::ToldTogether::ToldTogether(Names names)
{
    ++notices.waiting;
    notices.areNamesKnown |= names == Names::OfThisDrawing;
}

zr::ToldTogether::~ToldTogether()
{
    if (--notices.waiting > 0)
        return;
    // Emptied before anything is told, so the next batch starts from zero.
    const Notices all = std::exchange(notices, {});
    if (!all.names.empty() && !all.areNamesKnown)
        zrdbTellLoss(ZrString::format(databaseText(Message::NamesAreHere), static_cast<int>(all.names.size()),
                                      firstOf(all.names)));
    if (all.unknown)
        zrdbTellLoss(ZrString::format(databaseText(Message::UnknownStayBehind), all.unknown));
    if (all.links)
        zrdbTellLoss(ZrString::format(databaseText(Message::LinksStayBehind), all.links));
}

Zorv::ErrorStatus ZrDbDatabase::deepCloneObjects(const ZrDbObjectIdArray& ids, ZrDbObjectId owner,
                                                 ZrDbIdMapping& map, bool defer)
{
    if (owner.isErased())
        return owner.isNull() ? Zorv::eNullId : Zorv::eErased;
    // Checked before the beginning is announced, so listeners never hear of a copying that is
    // refused here.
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
    // The destination announces the beginning, as beginDeepClone enters its own drawing as the
    // destination; the event after it names this drawing, the source.
    owner.database()->beginDeepClone(map, ZrDb::kDcWblock);
    events().sendBeginWblockObjects(this, map);
    const Zorv::ErrorStatus status = copyAll(ids, owner, map);
    if (status != Zorv::eOk)
        events().sendAbortDeepClone(map);
    else if (!defer)
        events().sendEndDeepClone(map);
    return status;
}
