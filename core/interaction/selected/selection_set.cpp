/*
 * Keeps entries at places that don't shift: a deletion leaves an empty place, and only the last
 * place is dropped. Copies share one state until own() splits it, so a change never shows in
 * another set. Entries come in through grow() or write() and leave through del_ind() or wipe(),
 * which also keep the cached count, the last numbered entry and the index in step. Undo and redo
 * change which entries are there without touching the set, so the cached numbers carry a stamp of
 * those changes.
 */
#include "database/stub.h"
#include "selected/private/set_state.h"

namespace
{
const ent_id noEntry;

// What undo has taken away isn't there, but stays in the set: REDO may bring it back.
bool isThere(const ent_id& entry)
{
    return !entry.entity.isNull() &&
           !static_cast<ZrDbStub*>(entry.entity)->has(ZrDbStubFlag::Gone | ZrDbStubFlag::Undone);
}

bool containsPart(const ent_id& entry, const subent_id& part)
{
    return entry.parts &&
           std::ranges::any_of(*entry.parts, [&](const subent_id& other) { return other.id == part.id; });
}
} // namespace

SSet::SSet(bool withIndex) : m(std::make_shared<State>())
{
    m->hasIndex = withIndex;
}
SSet::SSet(const SSet& other) : m(other.m)
{
    // Custom highlights stay with the original. The state is shared at this point, so own() makes
    // a copy first and the original loses nothing.
    if (!m->customHighlights.empty())
        own().customHighlights.clear();
}
// The source gets the fresh state and stays usable as an empty set.
SSet::SSet(SSet&& other) noexcept : SSet(other.m->hasIndex)
{
    m.swap(other.m);
}
SSet& SSet::operator=(const SSet& other)
{
    return *this = SSet(other);
}
SSet& SSet::operator=(SSet&& other) noexcept
{
    if (this != &other) {
        // Emptied first, so that the swap leaves the source an empty set. Whether there is an
        // index travels with the state.
        wipe(false);
        m.swap(other.m);
    }
    return *this;
}
SSet::~SSet() = default;

SSet::State& SSet::own()
{
    // A reference to the state taken before this call may still mean the shared one, so changes
    // must go through the returned one.
    if (m.use_count() > 1)
        m = std::make_shared<State>(*m);
    return *m;
}

// Adding

int SSet::add(ZrDbObjectId entity, bool highlight)
{
    const int place = find(entity);
    return place >= 0 ? place : apnd(entity, {}, highlight);
}

bool SSet::addMultiple(const ZrDbObjectIdArray& entities, bool highlight)
{
    reserve(entities.length());
    // One entity that can't be added makes the answer false, but the rest still go in.
    bool areAll = true;
    for (const ZrDbObjectId entity : entities)
        areAll &= add(entity, highlight) >= 0;
    return areAll;
}

int SSet::apnd(ZrDbObjectId entity, const SelectorPtr& selector, bool highlight)
{
    return apnd(ent_id(entity), selector, highlight);
}

int SSet::apnd(const ent_id& entry, const SelectorPtr& selector, bool highlight)
{
    ent_id added = entry;
    added.selector = selector;
    // The list of parts is shared and constant, so a changed copy replaces it. The given record
    // moves to each part, and the entry itself gets one of type Subentities.
    if (entry.parts) {
        std::vector<subent_id> parts = *entry.parts;
        for (subent_id& part : parts)
            part = {part.id, selector, 0, false};
        added.parts = std::make_shared<const std::vector<subent_id>>(std::move(parts));
        added.selector = std::make_shared<Selector>(Selector::Subentities);
    }
    const int place = grow(std::move(added));
    if (place >= 0 && highlight)
        this->highlight(place, true);
    return place;
}

int SSet::grow(ent_id entry)
{
    if (!isThere(entry))
        return -1;
    State& state = own();
    state.mayHaveParts |= entry.parts != nullptr;
    state.entries.push_back(std::move(entry));
    // A count of -1 stays as it is, to be made when somebody asks. The index needs nothing: find()
    // takes in new places at the end by itself.
    if (state.counted.entries >= 0)
        ++state.counted.entries;
    return static_cast<int>(state.entries.size()) - 1;
}

void SSet::write(int place, const ent_id& entry)
{
    if (place < 0 || !isThere(entry))
        return;
    // Deleting the old entry or enlarging the list would destroy what the reference means.
    const ent_id written = entry; // it may be one of this set's
    if (m->holds(place))
        del_ind(place, false);
    State& state = own();
    // Writing place 5 in a set of 3 adds places 3 to 5 as empty; the one written is then taken off
    // again, which leaves 2.
    while (place >= node_count()) {
        state.entries.emplace_back();
        ++state.empty;
    }
    state.entries[place] = written;
    state.mayHaveParts |= written.parts != nullptr;
    --state.empty;
    // May be lower than the true number, which costs next() a few steps; a higher one would make
    // it skip entries.
    state.before = std::min(state.before, place);
    state.counted.entries = -1;
    state.nth = {};
    // The index takes in only places beyond those it knows, so an earlier one that was filled anew
    // needs a rebuild.
    state.index.clear();
}

void SSet::reserve(int count)
{
    std::vector<ent_id>& entries = own().entries;
    entries.reserve(entries.size() + static_cast<std::size_t>(count));
}

// Deleting

int SSet::del(const ent_id& entry, bool unhighlight)
{
    // An entry that isn't found gives -1, which del_ind() ignores.
    const int place = find(entry);
    del_ind(place, unhighlight);
    return place;
}

void SSet::del_ind(int place, bool unhighlight)
{
    if (!m->holds(place))
        return;
    // Needs the entry, so it comes before the place is cleared.
    if (unhighlight)
        highlight(place, false);
    State& state = own();
    state.customHighlights.erase(place);
    ent_id& entry = state.entries[place];
    // The number counts entries up to that place. With number 4 at place 6, deleting place 2
    // leaves number 3 at place 6.
    if (place <= state.nth.place && isThere(entry))
        --state.nth.number;
    if (isThere(entry) && state.counted.entries > 0)
        --state.counted.entries;
    // The index searches by entity, so this must precede the clearing of the entry.
    state.index.remove(entry.entity, place);
    entry = {};
    ++state.empty;
    while (state.before < node_count() && !state.holds(state.before))
        ++state.before;
    // Empty places in front of the last one stay, so node_count() may still exceed count(). The
    // index forgets the dropped place, or it would miss the next entry put there.
    if (place + 1 == node_count()) {
        state.entries.pop_back();
        state.index.shorten(place);
        --state.empty;
        state.before = std::min(state.before, place);
        state.nth.place = std::min(state.nth.place, place - 1);
    }
}

void SSet::wipe(bool unhighlight)
{
    if (unhighlight)
        draw(false);
    // Other sets still use a shared state, so this one leaves it to them and starts a new one with
    // the same index setting.
    if (const bool hasIndex = m->hasIndex; m.use_count() > 1) {
        m = std::make_shared<State>();
        m->hasIndex = hasIndex;
    }
    m->entries.clear();
    m->index.clear();
    m->customHighlights.clear();
    m->mayHaveParts = false;
    m->empty = m->before = 0;
    m->counted = {};
    m->nth = {};
}

// Reading

int SSet::find(const ent_id& entry) const
{
    // A set without an index finds nothing, whatever it holds.
    if (!m->hasIndex || entry.entity.isNull())
        return -1;
    return m->index.find(entry.entity, m->entries, [&](int place) { return m->entries[place] == entry; });
}

const ent_id& SSet::at(int place) const
{
    // Gives an empty entry for any place that holds none, so the result of find() can be passed in
    // unchecked.
    return m->holds(place) ? m->entries[place] : noEntry;
}

const ent_id* SSet::next(int& place) const
{
    // Jumps over the empty start: with 3 empty places, -1 becomes 2 and the search begins at 3.
    place = std::max(place, m->before - 1);
    const ent_id* const entries = m->entries.data(); // commands walk over a million of them, several times
    for (const int count = node_count(); ++place < count;)
        if (isThere(entries[place]))
            return entries + place;
    return nullptr;
}

const ent_id* SSet::prev(int& place) const
{
    // A negative place means from the end. After the null that ends a walk the place is -1, so
    // another call starts over.
    if (place < 0 || place > node_count())
        place = node_count();
    while (--place >= 0)
        if (isThere(m->entries[place]))
            return &m->entries[place];
    return nullptr;
}

int SSet::get_nth(int n) const
{
    if (n < 0 || n >= node_count())
        return -1;
    if (m->empty == 0)
        return n;
    // Walks on from the last answer, so asking for 0, 1, 2 and so on doesn't start from the
    // beginning each time.
    State::Nth& last = m->nth;
    if (const unsigned now = zr::presenceChanges(); last.presenceChanges != now)
        last = {-1, -1, now};
    // prev() looks only before the place it is given, hence the step forward first. The remembered
    // entry may have been deleted, and then the nearest earlier one takes its number.
    for (; last.number >= n; --last.number, --last.place) {
        ++last.place;
        prev(last.place);
        if (last.number == n)
            return last.place;
    }
    for (; last.number < n; ++last.number)
        if (!next(last.place)) {
            // The place has run past the end and no longer fits the number, so the next call
            // starts afresh.
            last = {};
            return -1;
        }
    return last.place;
}

bool SSet::is_empty() const
{
    int place = -1;
    return !next(place);
}

int SSet::node_count() const
{
    return static_cast<int>(m->entries.size());
}

int SSet::count() const
{
    State::Count& counted = m->counted;
    // Counts again only after write() or when undo or redo has changed what is there.
    if (const unsigned now = zr::presenceChanges(); counted.entries < 0 || counted.presenceChanges != now)
        counted = {static_cast<int>(std::ranges::count_if(m->entries, isThere)), now};
    return counted.entries;
}

ZrDbObjectIdArray SSet::ids() const
{
    ZrDbObjectIdArray ids(count());
    for (const ent_id& entry : *this)
        ids.append(entry.entity);
    return ids;
}

int SSet::countWithSubents() const
{
    if (!m->mayHaveParts)
        return this->count();
    int count = 0;
    // An entity with 3 parts counts as 3, a whole one as 1.
    for (const ent_id& entry : *this)
        count += entry.parts ? static_cast<int>(entry.parts->size()) : 1;
    return count;
}

bool SSet::has_subents() const
{
    // Deleting an entry doesn't take the flag back, so true only means that a look is needed.
    return m->mayHaveParts &&
           std::ranges::any_of(m->entries, [](const ent_id& entry) { return entry.hasParts(); });
}

bool SSet::isContainedIn(const SSet& other) const
{
    for (const ent_id& entry : *this) {
        const ent_id& there = other.at(other.find(entry));
        // A whole entity doesn't contain its own parts here, nor the other way round.
        if (there.entity.isNull() || there.hasParts() != entry.hasParts())
            return false;
        if (entry.parts && !std::ranges::all_of(*entry.parts, [&](const subent_id& part) {
                return containsPart(there, part);
            }))
            return false;
    }
    // An empty set counts as contained in none.
    return !is_empty();
}

bool SSet::subentIn(const ent_id& entry) const
{
    const ent_id& there = at(find(entry));
    // One common part is enough, and only its id is compared. A whole entity gives false.
    return entry.parts && std::ranges::any_of(
                              *entry.parts, [&](const subent_id& part) { return containsPart(there, part); });
}

// Combining

void SSet::plus(const SSet& other)
{
    reserve(other.node_count());
    // Read before the loop, so a set of 3 added to itself ends at 6. Duplicates are kept; grow()
    // passes over empty places.
    const int count = other.node_count(); // it may be this one
    for (int place = 0; place < count; ++place)
        grow(other.at(place));
}

void SSet::minus(const SSet& other)
{
    // Deleting from the set that is being walked would disturb the walk.
    if (this == &other)
        return wipe(false);
    for (const ent_id& entry : other)
        del(entry, false);
}

void SSet::make_unique()
{
    SSet unique;
    // The first of equal entries keeps its order, and empty places vanish, so places may change.
    for (Walk walk = begin(); walk != end(); ++walk) {
        int place = unique.find(*walk);
        if (place < 0) {
            place = unique.grow(*walk);
            // Custom highlights are stored by place and must be entered again under the new one.
            for (const ZrDbFullSubentPath& path : getCustomHighlight(walk.place()))
                unique.addCustomHighlight(place, path);
        } else if (unique.at(place).parts && walk->parts) {
            // Parts of a later equal entry go to the first one. If either of the two is whole, the
            // later one is just dropped.
            for (const subent_id& part : *walk->parts)
                unique.addSubentitySelection(place, part);
        }
    }
    *this = std::move(unique);
}
