// Finds what lies under the resting pointer, and makes it stand out.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/ZrDisplay.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "graphics/window.h"
#include "grips/grips.h"
#include "hovering/OverlapSelectionMgr.h"
#include "hovering/private/RolloverBadges.h"
#include "hovering/private/RolloverFilters.h"
#include "hovering/private/RolloverPrompts.h"
#include "hovering/private/RolloverTip.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "regeneration/highlight.h"
#include "requests/pointer_moves.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selected/pointer_highlight.h"
#include "selection/preview_filter.h"
#include "selection/ZrQueryEntity.h"
#include "throat/CCmdThroat.h"
#include "transients/transient_selection.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Counts over all documents: who highlights many objects asks for each.
static int markedObjects = 0;

ZrRolloverHighlightingEngine::~ZrRolloverHighlightingEngine()
{
    markedObjects -= static_cast<int>(m_marked.size());
}

void ZrRolloverHighlightingEngine::searchSoon()
{
    if (isOn())
        start(Search);
}

// Local coordinates; nothing when the pointer is outside of the current viewport.
std::optional<ZrGePoint3d> ZrRolloverHighlightingEngine::placeUnderPointer() const
{
    const ZrViewport* const viewport = GetCurVP();
    ZrGePoint3d place;
    const bool isInside = viewport && CVPorts::getWinNum(m_pixel.x, m_pixel.y) == viewport->windowNumber() &&
                          viewport->PointInViewport(m_pixel.x, m_pixel.y);
    return isInside && pixelToLocal(m_pixel.x, m_pixel.y, place.data()) ? std::optional(place) : std::nullopt;
}

int ZrRolloverHighlightingEngine::queryFlags() const
{
    return (usesParts() ? QueryFlag::Parts : QueryFlag::TopLevel) |
           (m_prompts->takesGroups() ? 0 : QueryFlag::WithoutGroups);
}

void ZrRolloverHighlightingEngine::search()
{
    const std::optional<ZrGePoint3d> place = placeUnderPointer();
    if (!place)
        return resetState();
    if (searchTransients())
        return;
    const bool cycles = isCyclingOn();
    if (!highlights() && !cycles)
        return offer({});
    const int groups = previewFilterHas(PreviewFilter::Groups) ? QueryFlag::WithoutGroups : 0;
    ZrQueryEntity query;
    query.GiveUpWhen(mouseHasMovedInCurrentView);
    query.SetSelected(&documentSelections()->picked, true);
    const int nesting = m_isEnabled ? QueryFlag::RecordsNesting : 0; // programs ask for objects inside blocks
    const SSet under =
        query.DoPick(LocalPoint::ofNumbers(*place), queryFlags() | groups | nesting | QueryFlag::InSpace,
                     RejectBit::OtherSpace);
    if (query.HasGivenUp())
        return;
    m_searched = m_pixel;
    Chains found = highlights() ? filtered(under) : Chains();
    m_badges->setOverlapping(cycles &&
                             query.DoOffers(*place, queryFlags(), RejectBit::OtherSpace).size() > 1);
    offer(std::move(found));
    if (!m_candidates.empty() && CCmdThroat::IsQuiescent() && getSysVarInt(L"ROLLOVERTIPS"))
        start(Tip);
}

void ZrRolloverHighlightingEngine::stepToNext()
{
    const std::optional<ZrGePoint3d> place = placeUnderPointer();
    if (m_highlighted.empty() || !place)
        return;
    ZrQueryEntity query;
    std::vector<Chains> under;
    for (const SSet& offer : query.DoOffers(*place, queryFlags(), RejectBit::OtherSpace))
        if (Chains chains = filtered(offer); !chains.empty())
            under.push_back(std::move(chains));
    const auto current = std::ranges::find_if(
        under, [&](const Chains& each) { return each.front() == m_highlighted.front(); });
    if (under.size() < 2 || current == under.end())
        return;
    m_candidates = current + 1 == under.end() ? under.front() : *(current + 1);
    stop(Change);
    changeIsDue();
}

bool ZrRolloverHighlightingEngine::searchTransients()
{
    const int half = getSysVarInt(L"PICKBOX");
    std::vector<ZrEdSelectedTransient> found;
    zredSelectTransients({m_pixel.x - half, m_pixel.y - half, m_pixel.x + half, m_pixel.y + half}, -1, found);
    const auto top = std::find_if(found.rbegin(), found.rend(), [](const ZrEdSelectedTransient& each) {
        return each.mode() == kTransientTopmost && !each.drawable()->isPersistent();
    });
    const bool isFound = top != found.rend();
    setTransient(isFound ? top->drawable() : nullptr, isFound ? top->marker() : 0);
    if (m_transient)
        offer({});
    return m_transient;
}

void ZrRolloverHighlightingEngine::setTransient(ZrGiDrawable* transient, long long marker)
{
    if (transient == m_transient && marker == m_marker)
        return;
    if (m_transient)
        m_transient->RolloverHit(m_marker, m_keyFlags, true);
    m_marker = marker;
    m_transient = transient && transient->RolloverHit(marker, m_keyFlags, false) ? transient : nullptr;
}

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

void ZrRolloverHighlightingEngine::offer(Chains found)
{
    if (found == m_candidates)
        return;
    m_candidates = std::move(found);
    if (m_highlighted.empty())
        changeIsDue();
    else if (m_candidates == m_highlighted)
        stop(Change);
    else
        start(Change);
}

// Looks that objects have instead of a glow are painted with all around them: once for both.
void ZrRolloverHighlightingEngine::changeIsDue()
{
    const OnePicture all;
    const bool wasMarked = !m_marked.empty();
    hide();
    show();
    if (wasMarked || !m_marked.empty())
        ZrDisplay::curDisplay()->UpdateDisplay();
}

void ZrRolloverHighlightingEngine::tipIsDue()
{
    const bool isOnGrip = // which has sizes to show
        std::ranges::any_of(allGrips(), [](const grip* each) { return each->mode == grip::kHover; });
    if (m_highlighted.empty() || m_cycle->isActive() || !CCmdThroat::IsQuiescent() || isOnGrip)
        return;
    m_tip->show(m_highlighted.front().top(), m_pixel);
    ZrDisplay::curDisplay()->UpdateDisplay();
}

void ZrRolloverHighlightingEngine::hideTip()
{
    stop(Tip);
    if (ZrDisplay* const display = m_tip->hide() ? ZrDisplay::curDisplay() : nullptr)
        display->UpdateDisplay();
}

const std::vector<ZrString>& ZrRolloverHighlightingEngine::tip() const
{
    return m_tip->lines();
}

// In a drawing that isn't shown nothing can change.
void ZrRolloverHighlightingEngine::resetState()
{
    if (currentDocument() != m_document)
        return;
    hideTip();
    stop(Search);
    stop(Change);
    setTransient(nullptr, 0);
    m_candidates.clear();
    const bool wasMarked = !m_marked.empty();
    hide();
    if (ZrDisplay* const display = wasMarked ? ZrDisplay::curDisplay() : nullptr)
        display->UpdateDisplay();
}

// On the screen

bool ZrRolloverHighlightingEngine::isSelected(const ZrRolloverEntityChain& chain) const
{
    const SSet* const asked = currentInputPointManager()->currentSelectionSet();
    const SSet& selected = asked ? *asked : documentSelections()->picked;
    const ent_id& there = selected.at(selected.find(chain.top()));
    if (there.entity.isNull() || !there.hasParts() || chain.subentId().isNull())
        return !there.entity.isNull();
    return std::ranges::any_of(*there.parts,
                               [&](const subent_id& part) { return part.id == chain.subentId(); });
}

void ZrRolloverHighlightingEngine::show()
{
    m_highlighted = m_candidates;
    if (m_highlighted.empty())
        return;
    const ZrRolloverEntityChain first = m_highlighted.front();
    const bool isHeldBack = m_shared.isQuiet || isSelected(first) ||
                            (previewFilterHas(PreviewFilter::LockedLayers) && first.isOnLockedLayer());
    m_badges->tellAbout(&first, isSelected(first));
    if (isHeldBack)
        return;
    m_isRollovering = true;
    for (const ZrRolloverEntityChain& chain : m_highlighted)
        if (!isSelected(chain))
            mark(chain);
    m_isRollovering = false;
}

void ZrRolloverHighlightingEngine::mark(const ZrRolloverEntityChain& chain)
{
    m_marked.emplace_back(chain);
    ++markedObjects;
}

void ZrRolloverHighlightingEngine::hide()
{
    m_highlighted.clear();
    m_badges->tellAbout(nullptr, false);
    if (m_marked.empty())
        return;
    m_isRollovering = true;
    for (const MarkedPath& marked : std::exchange(m_marked, {})) {
        marked.takeBack();
        --markedObjects;
    }
    m_isRollovering = false;
}

// Questions of others

void ZrRolloverHighlightingEngine::dehighlightIfMatch(ZrDbObjectId object)
{
    if (std::ranges::any_of(
            m_marked, [&](const MarkedPath& marked) { return marked.path().objectIds().first() == object; }))
        resetState();
}

void ZrRolloverHighlightingEngine::dehighlightIfMatch(const ZrGiDrawable* transient)
{
    if (m_transient == transient)
        m_transient = nullptr;
}

[[maybe_unused]] static const bool forgetsErased =
    whenTransientIsErased([](const ZrApDocument* document, const ZrGiDrawable* transient) {
        if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(document))
            rollover->dehighlightIfMatch(transient);
    });

bool ZrRolloverHighlightingEngine::isHighlightedForRollover(const ZrDbFullSubentPath& path) const
{
    return std::ranges::any_of(
        m_candidates.empty() ? m_highlighted : m_candidates, [&](const ZrRolloverEntityChain& chain) {
            return !chain.isNull() && path.objectIds().contains(chain.objectIds().last());
        });
}

void zredRolloverDehighlightIfMatch(const ZrDbObjectId& id, bool flush)
{
    if (markedObjects == 0)
        return;
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->dehighlightIfMatch(id);
    if (ZrDisplay* const display = flush ? ZrDisplay::curDisplay() : nullptr)
        display->UpdateDisplay();
}

[[maybe_unused]] static const bool givesWay =
    objectIsLit.follow([](const ZrDbObjectId& object) { zredRolloverDehighlightIfMatch(object, false); });
