// The table of selection sets that are open under a name.
#include "throat/named_sets.h"

#include <memory>
#include <vector>

#include "application/current_drawing.h"
#include "database/classic_names.h"
#include "database/stub.h"
#include "pal/PerformanceLog.h"
#include "selected/SSet.h"
#include "throat/lisp_requests.h"
#include "throat/list_errors.h"
#include "throat/list_evaluator.h"

namespace
{

// The sets are held by pointer, so the SSet address that newSelectionSet hands out stays good when
// the vector grows or other sets are erased.
struct pickset {
    std::int32_t serial; // never given twice
    const ZrDbDatabase* drawing;
    SSet set;
};
using Sets = std::vector<std::unique_ptr<pickset>>; // a program may hold a set while others come and go

// Counted up before use, so the first set gets 1 and 0 stays free to mean no set.
std::int32_t lastSerial = 0;
// The warning of zredSSResourceTooLow begins at 126, while two more sets can still be opened.
constexpr std::size_t mostSets = 128, manySets = 126;

Sets& openSets()
{
    static Sets sets;
    return sets;
}

Sets::iterator findSet(const zds_name& name)
{
    return std::ranges::find_if(openSets(), [&](const auto& open) { return open->serial == name[0]; });
}

template <class Test> void freeIf(Test test)
{
    // An event is written when something was really freed, and it carries the number of sets that
    // remain.
    if (std::erase_if(openSets(), test) && PerfLog_IsSelectionSetEventEnabled())
        PerfLog_WriteReleaseSelectionSetEvent(static_cast<int>(openSets().size()));
}

template <class Test> void dropMembers(SSet& set, Test test)
{
    // The index moves on after a deletion too, so this counts on del_ind(place, false) leaving
    // later members where they are.
    for (int place = 0; place < set.node_count(); ++place)
        if (const ZrDbObjectId entity = set.at(place).entity; !entity.isNull() && test(entity))
            set.del_ind(place, false);
}

} // namespace

SSet* newSelectionSet(zds_name& name)
{
    // At the limit, Lisp programs are first asked to give back sets they no longer need. The size
    // is tested again afterwards, and the call fails if that freed none.
    if (openSets().size() >= mostSets && enableLisp())
        listPrograms.reclaimSets();
    if (openSets().size() >= mostSets) {
        failed(ListError::TooManySets);
        return nullptr;
    }
    openSets().push_back(std::make_unique<pickset>(++lastSerial, curDwg, SSet()));
    if (PerfLog_IsSelectionSetEventEnabled())
        PerfLog_WriteAllocateSelectionSetEvent(static_cast<int>(openSets().size()));
    // findSet searches by this number, and the key set next is what zrdbValKey tests when the name
    // comes back.
    name[0] = lastSerial;
    zrdbSetKey(name);
    return &openSets().back()->set;
}

bool isSetName(const zds_name& name)
{
    // After five sets, 1 to 5 count and 0 and 6 don't, whether or not those sets are still open.
    return name[0] > 0 && name[0] <= lastSerial;
}

SSet* findSelectionSet(const zds_name* name)
{
    // A name with a wrong key and one whose set was freed end in the same error.
    if (name && zrdbValKey(*name) == Zorv::eOk)
        if (const auto found = findSet(*name); found != openSets().end())
            return &(*found)->set;
    failed(ListError::NoSuchSet);
    return nullptr;
}

void freeSelectionSets()
{
    freeIf([](const auto&) { return true; });
}

void freeSelectionSets(const ZrDbDatabase& drawing)
{
    // Sets made in this drawing go as a whole. Those of other drawings stay open but lose its
    // objects, whose ids would otherwise outlive the database.
    freeIf([&](const auto& open) { return open->drawing == &drawing; });
    for (const auto& open : openSets()) // which may have taken objects of this one
        dropMembers(open->set, [&](ZrDbObjectId entity) { return entity.database() == &drawing; });
}

// Either way the sets stay open and their names keep working; just the contents shrink.
void cleanSelectionSets(bool wipes)
{
    for (const auto& open : openSets())
        if (wipes)
            open->set.wipe(true);
        else
            dropMembers(open->set, [](ZrDbObjectId entity) {
                return static_cast<const ZrDbStub*>(entity)->has(ZrDbStubFlag::Gone);
            });
}

int zredSSFree(const zds_name* set)
{
    if (!set)
        return ListStatus::Error;
    if (zrdbValKey(*set) != Zorv::eOk)
        return failed(ListError::ForeignName);
    // A serial that isn't found frees nothing and still gives Normal, so freeing twice does no
    // harm.
    freeIf([serial = (*set)[0]](const auto& open) { return open->serial == serial; });
    return ListStatus::Normal;
}

bool zredSSResourceTooLow()
{
    return openSets().size() >= manySets;
}
