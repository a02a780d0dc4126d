/*
 * Decides which small badges the cursor carries over an object and keeps the cursor in step with
 * that. tellAbout gathers the wanted badges from the chain under the pointer, the current
 * selection and the Shift key; show compares them with those already there. Without a chain the
 * wish list stays empty, so all badges vanish.
 */
#include "cursor/ZrSupplementalCursorBadge.h"
#include "dragging/private/RolloverBadges.h"
#include "dragging/ZrRolloverEntityChain.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "selection/document_selections.h"
#include "selection/sub_selection.h"
#include "settings/preferences.h"

namespace
{

int priorityOf(CursorBadge badge)
{
    return badge == CursorBadge::LockedLayer ? BadgePriority::Layer
           : badge == CursorBadge::Cycling   ? BadgePriority::Cycling
                                             : BadgePriority::Preview;
}

// The cells of a table, which are picked in another way.
bool pickIsWithinOneObject(const SSet& picked)
{
    return picked.count() == 1 && isSubSelected((*picked.begin()).entity);
}

} // namespace

void RolloverBadges::tellAbout(const ZrRolloverEntityChain* chain, bool isSelected)
{
    std::vector<CursorBadge> wanted;
    if (chain && chain->isOnLockedLayer())
        wanted.push_back(CursorBadge::LockedLayer);
    if (chain && m_isOverlapping)
        wanted.push_back(CursorBadge::Cycling);
    const DocumentSelections* const selections = documentSelections();
    // Add and Remove make sense only beside an existing selection.
    if (chain && selections && !selections->picked.is_empty() && !pickIsWithinOneObject(selections->picked)) {
        const bool isShifted = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
        if (isSelected && isShifted)
            wanted.push_back(CursorBadge::Remove);
        else if (!isSelected && isShifted != isPickaddSSetAddMode())
            wanted.push_back(CursorBadge::Add);
    }
    if (chain && !isSelected && m_isErasing)
        wanted.push_back(CursorBadge::Erase);
    show(std::move(wanted));
}

void RolloverBadges::show(std::vector<CursorBadge> wanted)
{
    // Only differences reach the cursor: going from Add to Add and Cycling removes nothing and
    // adds one image.
    for (const CursorBadge badge : m_shown)
        if (!std::ranges::count(wanted, badge))
            zredRemoveSupplementalCursorImage(ZrSymbolLibrary::cursorBadge(badge));
    for (const CursorBadge badge : wanted)
        if (!std::ranges::count(m_shown, badge))
            zredAddSupplementalCursorImage(ZrSymbolLibrary::cursorBadge(badge), priorityOf(badge));
    m_shown = std::move(wanted);
}
