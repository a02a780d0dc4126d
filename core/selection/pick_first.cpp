/*
 * Keeps the objects picked while no command runs, a set for each document. Requests come through
 * pickfirst, which first drops erased objects and then has a handler act by the key. A pick that
 * meets an object is merged into the set at once; one that meets nothing begins a window, whose
 * objects are merged when it is drawn. The set and the note whether it is shown have to change
 * together, and listeners are told after the change.
 */
#include "selection/pick_first.h"

#include "application/document_region.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commands/editor_notices.h"
#include "database/stub.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/last_point.h"
#include "selection/document_selections.h"
#include "selection/private/pick_merge.h"
#include "selection/ZrQueryEntity.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"

namespace
{

constexpr int queryFlags = QueryFlag::TopLevel;
constexpr int refused = RejectBit::OtherSpace | RejectBit::SheetViewport;

// Made for a single request. Its methods use state() without a test, so there must be a document,
// as pickfirst makes sure.
class ZrPickFirstHandler
{
public:
    explicit ZrPickFirstHandler(SSet& picked) : m_picked(picked) {}

    bool run(wchar_t key, void* argument);

private:
    bool pick(const upacket& packet);
    void merge(SSet& found, PickMerge how);
    bool window(const ZrGePoint3d& from, PickMerge how);
    void show(bool shown);
    void clear();
    void replace(const SSet* set);
    void letGo();
    void forget(ZrDbObjectId entity);

    SSet& m_picked;
};

struct PickFirstState {
    bool isShown = false;
    bool isSelecting = false;
};

PickFirstState* state()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<PickFirstState>() : nullptr;
}

// Objects may have been erased since.
void dropErased(SSet& set)
{
    for (SSet::Walk entry = set.begin(); entry != set.end(); ++entry)
        if (entry->entity.isErased())
            set.del_ind(entry.place(), false);
}

// What argument points to depends on the key: a upacket for Pick, a set for CopyTo, Replace and
// Drop, an object id for Forget. Of these, Replace and Drop also take null, which empties the set.
bool ZrPickFirstHandler::run(wchar_t key, void* argument)
{
    switch (key) {
    case PickFirst::Pick: return pick(*static_cast<const upacket*>(argument));
    case PickFirst::AreShown: return state()->isShown && !m_picked.is_empty();
    case PickFirst::Hide: show(false); break;
    case PickFirst::Show: show(true); break;
    case PickFirst::Clear:
    case PickFirst::Cancel: clear(); break;
    case PickFirst::LetGo: letGo(); break;
    case PickFirst::CopyTo: *static_cast<SSet*>(argument) = m_picked; break;
    case PickFirst::Forget: forget(*static_cast<const ZrDbObjectId*>(argument)); break;
    case PickFirst::Changed: zredSendPickfirstModified(); break;
    case PickFirst::Replace: replace(static_cast<const SSet*>(argument)); break;
    case PickFirst::Drop:
        replace(static_cast<const SSet*>(argument));
        zredSendPickfirstModified();
        break;
    default: break; // a question
    }
    return hasPickedFirst();
}

void ZrPickFirstHandler::show(bool shown)
{
    bool& isShown = state()->isShown;
    // Showing an empty set changes nothing, nor does a repeated call.
    if (isShown == shown || (shown && m_picked.is_empty()))
        return;
    isShown = shown;
    m_picked.draw(shown);
}

void ZrPickFirstHandler::clear()
{
    if (m_picked.is_empty())
        return;
    // The highlighting goes first, since wipe is told to leave it alone.
    show(false);
    m_picked.wipe(false);
    zredSendPickfirstModified();
}

void ZrPickFirstHandler::letGo()
{
    if (m_picked.is_empty())
        return;
    show(false);
    documentSelections()->previous = std::move(m_picked);
    zredSendPickfirstModified();
}

void ZrPickFirstHandler::replace(const SSet* set)
{
    SSet given = set ? *set : SSet(); // it may be this one
    // Hidden for the exchange, so that the old objects lose their highlighting and the new ones
    // get it if the old ones had it.
    const bool wasShown = state()->isShown;
    show(false);
    m_picked = std::move(given);
    show(wasShown);
}

void ZrPickFirstHandler::forget(ZrDbObjectId entity)
{
    if (m_picked.del(ent_id(entity), state()->isShown) >= 0)
        zredSendPickfirstModified();
}

// Picking

bool ZrPickFirstHandler::pick(const upacket& packet)
{
    ZrGePoint3d place = documentInput()->drawingPoint;
    if (!snapgridlegacy())
        getRawPoint(place.data());
    const PickMerge how = mergeOfPick(packet);
    ZrQueryEntity query;
    SSet& found = query.DoPick(place, queryFlags, refused, packet.resultBits & InputResult::Touch);
    // Nothing at the pointer: the place becomes the first corner of a window.
    if (found.is_empty())
        return window(place, how);
    merge(found, how);
    return true;
}

void ZrPickFirstHandler::merge(SSet& found, PickMerge how)
{
    how = settled(how, found, m_picked);
    // Lights up what is picked already, so that the calls below can take off and add highlighting
    // object by object. An empty set isn't marked as shown here, hence the assignment after the
    // loop.
    show(true);
    // If a window found nothing, this empties the set, as the loop then adds nothing.
    if (how == PickMerge::Replace)
        m_picked.wipe(true);
    for (const ent_id& entry : found)
        if (how == PickMerge::Remove)
            m_picked.del(entry, true);
        else if (m_picked.find(entry) < 0)
            m_picked.highlight(m_picked.grow(entry), true);
    state()->isShown = !m_picked.is_empty();
    zredSendPickfirstModified();
}

// False: a name was typed in place of the second corner.
bool ZrPickFirstHandler::window(const ZrGePoint3d& from, PickMerge how)
{
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    const ZrGePoint3d lastPoint = lastInputPoint();
    setLastInputPoint(from);
    state()->isSelecting = true;
    CZrGetUserInput input;
    upacket packet;
    packet.controlBits = openWindow() | InputControl::ArbitraryText;
    PickedWindow corners;
    corners.takesLasso = true;
    const int status = input.GetWindowWithTransparency(&packet, corners);
    // The document's set and state are gone with it, so nothing of them may be touched from here.
    if (watcher.isDestroyed())
        return true;
    state()->isSelecting = false;
    setLastInputPoint(lastPoint);
    if (status == UDStatus::Value) {
        ZrQueryEntity query;
        merge(searchDrawn(query, corners, queryFlags, refused), how);
    }
    return status != UDStatus::Text;
}

} // namespace

bool pickfirst(wchar_t key, void* argument, void*)
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return false;
    dropErased(selections->picked);
    return ZrPickFirstHandler(selections->picked).run(key, argument);
}

bool hasPickedFirst()
{
    DocumentSelections* const selections = documentSelections();
    // With PICKFIRST at 0 nothing counts as picked, though the set is kept.
    if (!selections || !getSysVarInt(L"PICKFIRST", 1))
        return false;
    dropErased(selections->picked);
    return !selections->picked.is_empty();
}

bool isPickFirstSelecting()
{
    return state() && state()->isSelecting;
}
