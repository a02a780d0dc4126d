// Entities of which only parts are selected.
#include "database/stub.h"
#include "selected/private/set_state.h"

namespace
{

using Parts = std::vector<subent_id>;

// The list of parts is shared and constant, so a change always puts a new list in its place.
// Whoever still holds the earlier one sees no difference. A selector that already stands for
// subentities is kept.
void setParts(ent_id& entry, Parts parts)
{
    if (!entry.selector || entry.selector->type() != Selector::Subentities)
        entry.selector = std::make_shared<Selector>(Selector::Subentities);
    entry.parts = std::make_shared<const Parts>(std::move(parts));
}

// The object that a path ends at; null unless it can be seen.
ZrDbObjectId selectedObject(const ZrDbFullSubentPath& path)
{
    const ZrDbObjectIdArray& objects = path.objectIds();
    // The last object of the path is the one that counts, so the containers before it are ignored.
    const ZrDbObjectId object = objects.isEmpty() ? ZrDbObjectId() : objects.last();
    const ZrDbStub* const stub = object;
    return stub && !stub->isErased() && stub->has(ZrDbStubFlag::Entity) ? object : ZrDbObjectId();
}

} // namespace

void SSet::addSubentitySelection(int place, const subent_id& part)
{
    if (!m->holds(place))
        return;
    State& state = own();
    state.mayHaveParts = true;
    ent_id& entry = state.entries[place];
    // An entry that was selected as a whole has no list, and becomes one of parts with the first
    // part added.
    Parts parts = entry.parts ? *entry.parts : Parts();
    // Parts are compared by id alone: one that is there already keeps its old data, and the new
    // data is dropped.
    if (std::ranges::none_of(parts, [&](const subent_id& old) { return old.id == part.id; })) {
        parts.push_back(part);
        setParts(entry, std::move(parts));
    }
}

void SSet::removeSubentitySelections(int place, const std::vector<subent_id>& removed, bool unhighlight)
{
    if (!m->holds(place) || !m->entries[place].parts)
        return;
    ent_id& entry = own().entries[place];
    // This must come before the list changes: highlight() reads the parts from the entry, and
    // those already removed would stay lit.
    if (unhighlight)
        highlight(place, false);
    Parts parts = *entry.parts;
    for (const subent_id& part : removed)
        if (const auto found = std::ranges::find(parts, part); found != parts.end())
            parts.erase(found);
    // The entry goes with its last part. With an empty list it would stay in the set but show
    // nothing, as highlightEntry takes any list, even an empty one, to mean parts.
    if (parts.empty())
        return del_ind(place, false);
    setParts(entry, std::move(parts));
    // Parts may share strokes: what stays is drawn whole.
    if (unhighlight)
        highlight(place, true);
}

// A path that doesn't end at a living entity makes the result false, but the other paths are still
// added.
bool SSet::addSubentitySelectionMultiple(const ZrArray<ZrDbFullSubentPath>& paths)
{
    bool areAll = true;
    for (const ZrDbFullSubentPath& path : paths) {
        const ZrDbObjectId object = selectedObject(path);
        areAll &= !object.isNull();
        if (!object.isNull())
            addSubentitySelection(add(object), {path.subentId(), {}, 0, false});
    }
    return areAll;
}

bool SSet::removeSubentitySelectionMultiple(const ZrArray<ZrDbFullSubentPath>& paths, bool unhighlight)
{
    bool areAll = true;
    for (const ZrDbFullSubentPath& path : paths) {
        // Places are looked up afresh for each path, because an entry that loses its last part is
        // deleted from the set.
        const int place = find(selectedObject(path));
        const auto& parts = at(place).parts;
        const auto isIt = [&](const subent_id& part) { return part.id == path.subentId(); };
        // Removal compares whole subent_id values, while a path offers only the id. So the stored
        // part is found first, and copied into the argument before the entry's list is replaced.
        if (parts && std::ranges::any_of(*parts, isIt))
            removeSubentitySelections(place, {*std::ranges::find_if(*parts, isIt)}, unhighlight);
        else
            areAll = false;
    }
    return areAll;
}
