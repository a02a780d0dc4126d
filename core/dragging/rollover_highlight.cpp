// Finds what lies under the resting pointer, and makes it stand out.
#include "application/current_drawing.h"
#include "commands/machine.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "display/ZrDisplay.h"
#include "dragging/private/RolloverBadges.h"
#include "dragging/private/RolloverFilters.h"
#include "dragging/private/RolloverPrompts.h"
#include "dragging/ZrRolloverHighlightingEngine.h"
#include "gizmos/transient_selection.h"
#include "graphics/window.h"
#include "regeneration/highlight.h"
#include "input/ZrEdImpInputPointManager.h"
#include "selection/document_selections.h"
#include "selection/ZrQueryEntity.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Of all documents: who highlights many objects asks for each.
static int markedObjects = 0;

// Takes this engine's share off the count of all documents; otherwise
// zredRolloverDehighlightIfMatch() could no longer take its early way out.
ZrRolloverHighlightingEngine::~ZrRolloverHighlightingEngine()
{
    markedObjects -= static_cast<int>(m_marked.size());
}

void ZrRolloverHighlightingEngine::searchSoon()
{
    if (isOn())
        start(Search);
}

// Looks for transients first and for entities only when no transient accepts the pointer. What it
// finds goes through offer(), which decides whether the screen changes now or later.
void ZrRolloverHighlightingEngine::search()
{
    const ZrViewport& viewport = *GetCurVP();
    ZrGePoint3d place;
    // The order matters: cvptl() fills in the place as it tests, and the query below may use it
    // only after that has succeeded. A pointer outside the current viewport clears everything.
    if (CVPorts::getWinNum(m_pixel.x, m_pixel.y) != viewport.windowNumber() ||
        !viewport.PointInViewport(m_pixel.x, m_pixel.y) || !cvptl(m_pixel.x, m_pixel.y, place.data()))
        return resetState();
    if (searchTransients())
        return;
    // An empty offer, not a plain return, so that marks from before highlighting was turned off go
    // away.
    if (!highlights())
        return offer({});
    const bool takesGroups = m_prompts->takesGroups() && !previewFilterHas(PreviewFilter::Groups);
    ZrQueryEntity query;
    // When the query answers false nothing is offered, and the earlier candidates and marks stay
    // as they are.
    if (query.DoRollover(place,
                         (usesParts() ? QueryFlag::Parts : QueryFlag::TopLevel) |
                             (takesGroups ? 0 : QueryFlag::WithoutGroups),
                         mouseHasMovedInCurrentView))
        offer(filtered(query.GetSelectionSet()));
}

bool ZrRolloverHighlightingEngine::searchTransients()
{
    // With a PICKBOX of 3 and the pointer at x = 100, the box reaches from 97 to 103.
    const int half = getSysVarInt(L"PICKBOX", 3);
    std::vector<ZrEdSelectedTransient> found;
    zredSelectTransients({m_pixel.x - half, m_pixel.y - half, m_pixel.x + half, m_pixel.y + half}, -1, found);
    // Searches from the back, so the last suitable transient in the list wins.
    const auto top = std::find_if(found.rbegin(), found.rend(), [](const ZrEdSelectedTransient& each) {
        return each.mode() == kTransientTopmost && !each.drawable()->isPersistent();
    });
    const bool isFound = top != found.rend();
    setTransient(isFound ? top->drawable() : nullptr, isFound ? top->marker() : 0);
    // Tests the member and not isFound: setTransient() leaves it null when the drawable declines
    // the hit, and then the search goes on to entities.
    if (m_transient)
        offer({});
    return m_transient;
}

// The old transient is told that the pointer leaves, under its own marker, before the new one is
// asked. One that declines isn't stored, so the next search asks it again.
void ZrRolloverHighlightingEngine::setTransient(ZrGiDrawable* transient, long long marker)
{
    if (transient == m_transient && marker == m_marker)
        return;
    if (m_transient)
        m_transient->RolloverHit(m_marker, m_keyFlags, true);
    m_marker = marker;
    m_transient = transient && transient->RolloverHit(marker, m_keyFlags, false) ? transient : nullptr;
}

// Only the first entry passes the filters; the rest are added whole once something came of it. If
// the filters reject the first of three entries, the result is empty, and the other two aren't
// tried.
ZrRolloverHighlightingEngine::Chains ZrRolloverHighlightingEngine::filtered(const SSet& found) const
{
    Chains chains;
    for (const ent_id& entry : found) {
        if (chains.empty())
            chains = m_filters->apply(ZrRolloverEntityChain(entry));
        else
            chains.emplace_back(entry.entity);
        if (chains.empty())
            break;
    }
    return chains;
}

// With A highlighted, moving to B starts a Change. Moving back to A before it is due stops it, and
// A stays lit without a flicker. With nothing highlighted there is nothing to replace, so the new
// objects show at once.
void ZrRolloverHighlightingEngine::offer(Chains found)
{
    if (found == m_candidates)
        return;
    m_candidates = std::move(found);
    if (m_highlighted.empty())
        show();
    else if (m_candidates == m_highlighted)
        stop(Change);
    else
        start(Change);
}

void ZrRolloverHighlightingEngine::changeIsDue()
{
    // Must come first: hide() empties m_highlighted and takes off all marks, including any that
    // show() had just made.
    hide();
    show();
}

// In a drawing that isn't shown nothing can change.
void ZrRolloverHighlightingEngine::resetState()
{
    if (currentDocument() != m_document)
        return;
    stop(Search);
    stop(Change);
    setTransient(nullptr, 0);
    // Without this, offer() would take the same objects for unchanged at the next search and show
    // nothing.
    m_candidates.clear();
    hide();
}

// On the screen

bool ZrRolloverHighlightingEngine::isSelected(const ZrRolloverEntityChain& chain) const
{
    // The set that the running input builds comes before the picked objects. The test relies on
    // at() giving an entry with a null entity for an object that isn't found.
    const SSet* const asked = currentInputPointManager()->currentSelectionSet();
    const SSet& selected = asked ? *asked : documentSelections()->picked;
    const ent_id& there = selected.at(selected.find(chain.top()));
    // Parts are compared only if both sides name some: with part 2 selected, a chain to part 5 is
    // not selected, but a chain to the object as a whole is.
    if (there.entity.isNull() || !there.hasParts() || chain.subentId().isNull())
        return !there.entity.isNull();
    return std::ranges::any_of(*there.parts,
                               [&](const subent_id& part) { return part.id == chain.subentId(); });
}

void ZrRolloverHighlightingEngine::show()
{
    // Stored even if nothing gets marked below, because offer() compares new finds with it.
    m_highlighted = m_candidates;
    if (m_highlighted.empty())
        return;
    const ZrRolloverEntityChain first = m_highlighted.front();
    // The first chain decides for all: if it is selected or held back by its layer, none is
    // marked, though its badges still show.
    const bool isHeldBack = isSelected(first) ||
                            (previewFilterHas(PreviewFilter::LockedLayers) && first.isOnLockedLayer());
    m_badges->tellAbout(&first, isSelected(first));
    if (isHeldBack)
        return;
    m_isRollovering = true;
    for (const ZrRolloverEntityChain& chain : m_highlighted)
        if (!isSelected(chain))
            mark(chain);
    m_isRollovering = false;
    ZrDisplay::curDisplay()->UpdateDisplay();
}

void ZrRolloverHighlightingEngine::mark(const ZrRolloverEntityChain& chain)
{
    Marked marked{chain, {}};
    // If the entity can't be opened, the markers stay empty. They are kept with the chain so that
    // hide() takes off just what was put on.
    if (!chain.subentId().isNull())
        if (const ZrDbObjectPointer<ZrDbEntity> entity(chain.top()); entity)
            entity->getGsMarkersAtSubentPath(chain, marked.markers);
    setMarked(marked, true);
    m_marked.push_back(std::move(marked));
    ++markedObjects;
}

void ZrRolloverHighlightingEngine::setMarked(const Marked& marked, bool on)
{
    std::vector<ZrDbStub*> path;
    for (const ZrDbObjectId id : marked.chain.objectIds())
        path.push_back(id);
    const int depth = static_cast<int>(path.size()), count = marked.markers.length();
    if (on)
        menthilit_sub(depth, path.data(), count, marked.markers.begin(), kHighlightUnderPointer);
    else
        mentdehilit_sub(depth, path.data(), count, marked.markers.begin());
}

void ZrRolloverHighlightingEngine::hide()
{
    m_highlighted.clear();
    m_badges->tellAbout(nullptr, false);
    if (m_marked.empty())
        return;
    m_isRollovering = true;
    // Empties m_marked before the loop, so a call that comes back here meanwhile finds nothing
    // left to take off.
    for (const Marked& marked : std::exchange(m_marked, {})) {
        setMarked(marked, false);
        --markedObjects;
    }
    m_isRollovering = false;
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->UpdateDisplay();
}

// Questions of others

void ZrRolloverHighlightingEngine::dehighlightIfMatch(ZrDbObjectId object)
{
    // One match clears all marks and pending steps, not just those of this object.
    if (std::ranges::any_of(m_marked, [&](const Marked& marked) { return marked.chain.top() == object; }))
        resetState();
}

// Forgets the pointer without a last RolloverHit(), so setTransient() won't call a drawable that
// is on its way out.
void ZrRolloverHighlightingEngine::dehighlightIfMatch(const ZrGiDrawable* transient)
{
    if (m_transient == transient)
        m_transient = nullptr;
}

// Candidates that wait to be shown count before what is on the screen. A path matches if it runs
// through the last object of a chain, at whatever depth.
bool ZrRolloverHighlightingEngine::isHighlightedForRollover(const ZrDbFullSubentPath& path) const
{
    return std::ranges::any_of(m_candidates.empty() ? m_highlighted : m_candidates,
                               [&](const ZrRolloverEntityChain& chain) {
                                   return !chain.isNull() && path.objectIds().contains(chain.objectIds().last());
                               });
}

// The hint can be taken once; the next call gets an empty chain.
ZrRolloverEntityChain ZrRolloverHighlightingEngine::takeHint()
{
    return std::exchange(m_hint, {});
}

void zredRolloverDehighlightIfMatch(const ZrDbObjectId& id, bool)
{
    if (markedObjects == 0)
        return;
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->dehighlightIfMatch(id);
}

bool rolloverUsingGlowEffect()
{
    return getSysVarInt(L"PRESELECTIONEFFECT", 1) == 1;
}
