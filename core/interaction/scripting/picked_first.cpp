// What the user picks while no command runs, as programs get and set it.
#include "database/classic_lists.h"
#include "database/stub.h"
#include "documents/DocumentActivity.h"
#include "scripting/selection_sets.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "throat/list_errors.h"

int zredSSGetFirst(resbuf** gripped, resbuf** picked)
{
    if (gripped)
        *gripped = nullptr;
    if (!picked)
        return ListStatus::Error;
    *picked = nullptr;
    // A set is made only if the document keeps selections; without one the answer is Error, and
    // both results stay null.
    zds_name name{};
    SSet* const set = documentSelections() ? newSelectionSet(name) : nullptr;
    if (!set)
        return ListStatus::Error;
    *set = pickedForPrograms();
    // An empty selection answers a None item and the new set is freed at once. Otherwise the set
    // stays open, and its name goes to the program within the list.
    const bool isEmpty = set->is_empty();
    *picked = zrutNewRb(isEmpty ? ItemType::None : short(RTPICKS));
    if (isEmpty)
        zredSSFree(&name);
    else
        (*picked)->value.nameValue = name;
    if (gripped)
        *gripped = zrutNewRb(ItemType::None);
    return ListStatus::Normal;
}

// Without parts of others and what was never drawn: the user could not have picked them.
static SSet pickable(const SSet& set)
{
    // An entry whose record can't be read is kept; only a record that was read and has one of both
    // flags leaves it out.
    SSet whole;
    for (const ent_id& entry : set)
        if (irec record{}; !static_cast<ZrDbStub*>(entry.entity)->getIrec(record) ||
                           !(record.flags & (IrecFlag::SubEntity | IrecFlag::NeverRegenerated)))
            whole.grow(entry);
    return whole;
}

// False: no such set is open, and nothing changes.
static bool pick(const zds_name* name, void (PickedFirst::*take)(const SSet&))
{
    // A null name is no failure: it takes an empty set, which clears the selection. Only a name
    // that belongs to no open set answers false.
    const SSet* const source = name ? findSelectionSet(name) : nullptr;
    if (name && !source)
        return false;
    (pickedFirst().*take)(source ? pickable(*source) : SSet());
    return true;
}

int zredSSSetFirst(const zds_name* picked, const zds_name* gripped)
{
    // With both names null the answer is 1 after clearing, or 0 if running commands forbid it; the
    // selection then stays as it was.
    constexpr int cleared = 1, nothingToDo = 0;
    if (activity().commandDepth >= 2) {
        failed(ListError::CommandIsRunning);
        return picked || gripped ? ListStatus::Error : nothingToDo;
    }
    if (!pick(picked, &PickedFirst::replaceAndTell))
        return ListStatus::Error;
    return picked || gripped ? ListStatus::Normal : cleared;
}

// Works as zredSSSetFirst does, but without the check for running commands, and through replace,
// so nobody is told.
int zredSSSetFirst_noNotification(const zds_name* picked)
{
    constexpr int cleared = 1;
    if (!pick(picked, &PickedFirst::replace))
        return ListStatus::Error;
    return picked ? ListStatus::Normal : cleared;
}
