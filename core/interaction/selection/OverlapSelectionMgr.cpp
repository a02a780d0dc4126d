/*
 * Keeps the sets found under a click and an index into them; an index equal to their number means
 * that none is chosen. press() fills the list or moves the index on, and show() makes the choice
 * visible: as a mark within a command, as the picked set outside. Accepting and cancelling both
 * end in finish(), which empties the list, and an empty list is what makes the object inactive.
 */
#include "selection/OverlapSelectionMgr.h"

#include "commandloop/command_state.h"
#include "dragging/ZrRolloverHighlightingEngine.h"
#include "input/ZrEdImpInputPointManager.h"
#include "pal/messages.h"
#include "selection/document_selections.h"
#include "selection/pick_first.h"
#include "selection/private/Offered.h"
#include "selection/private/pick_merge.h"
#include "selection/ZrQueryEntity.h"
#include "settings/preferences.h"

OverlapSelectionMgr::OverlapSelectionMgr(ZrRolloverHighlightingEngine& engine) : m_engine(engine) {}
OverlapSelectionMgr::~OverlapSelectionMgr() = default;

bool OverlapSelectionMgr::press(const ZrGePoint3d& place, int queryFlags, const ZrRolloverEntityChain& shown,
                                ZrPoint<int> pixel, unsigned keyFlags)
{
    if (isActive() && !m_hasMoved) {
        // The extra step is the choice of nothing: with 3 offers the index runs 0, 1, 2, 3 and
        // back to 0.
        show((m_index + 1) % (m_offers.size() + 1));
        return true;
    }
    // A click after the pointer has moved first settles the old choice, even if nothing new is
    // found here.
    accept();
    std::vector<SSet> offers = ZrQueryEntity().DoOffers(place, queryFlags, RejectBit::OtherSpace);
    if (offers.size() < 2)
        return false;
    const auto first =
        std::ranges::find_if(offers, [&](const SSet& offer) { return offer.find(shown.top()) >= 0; });
    // Rotating keeps the order: if B of A, B, C stands out, the clicks go through B, C, A.
    if (first != offers.end())
        std::ranges::rotate(offers, first);
    m_offers = std::move(offers);
    m_hasMoved = false;
    m_pixel = pixel;
    m_keyFlags = keyFlags;
    m_adds = isPickaddSSetAddMode() || keyFlags & zr::KeyFlag::Shift;
    m_isInCommand = zredGetCommandNestedDepth() > 0;
    if (!m_isInCommand)
        m_before = documentSelections()->picked;
    show(0);
    return true;
}

void OverlapSelectionMgr::show(std::size_t index)
{
    m_index = index;
    m_marked.reset();
    const SSet* const offer = index < m_offers.size() ? &m_offers[index] : nullptr;
    if (m_isInCommand) {
        if (offer)
            m_marked = std::make_unique<Offered>(*offer, currentInputPointManager()->currentSelectionSet());
        return;
    }
    // Each step starts again from m_before and not from what is shown now, so the previous offer
    // disappears. Without an offer m_before comes back even when picks replace each other.
    SSet wanted = offer && !m_adds ? SSet() : m_before;
    if (offer)
        kOpAddSelection(*offer, wanted, {false});
    pickfirst(PickFirst::Drop, &wanted, nullptr);
    pickfirst(PickFirst::Show, nullptr, nullptr);
}

bool OverlapSelectionMgr::takesKey(unsigned key)
{
    if (!isActive() || (key != zr::Key::Space && key != zr::Key::Enter && key != zr::Key::Escape))
        return false;
    key == zr::Key::Escape ? cancel() : accept();
    return true;
}

void OverlapSelectionMgr::accept()
{
    if (!isActive())
        return;
    // A copy, because finish() clears the offers.
    const SSet chosen = m_index < m_offers.size() ? m_offers[m_index] : SSet();
    finish();
    // The pick comes after finish(), so the object is already inactive while the engine handles
    // it. Outside commands show() has already picked the object.
    if (m_isInCommand && !chosen.is_empty())
        m_engine.pick(ZrRolloverEntityChain(*chosen.begin()), m_pixel, m_keyFlags);
}

void OverlapSelectionMgr::cancel()
{
    if (!isActive())
        return;
    show(m_offers.size());
    finish();
}

void OverlapSelectionMgr::finish()
{
    m_marked.reset();
    m_offers.clear();
    m_before.wipe(false);
}
