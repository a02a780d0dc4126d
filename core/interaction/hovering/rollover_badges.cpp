#include <array>

#include "cursor/ZrSupplementalCursorBadge.h"
#include "hovering/private/RolloverBadges.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "selected/document_selections.h"
#include "selected/ZrRolloverEntityChain.h"
#include "selection/sub_selection.h"
#include "settings/preferences.h"
#include "variables/system_variables.h"

namespace
{

int priorityOf(CursorBadge badge)
{
    return badge == CursorBadge::LockedLayer   ? BadgePriority::Layer
           : badge == CursorBadge::Constrained ? BadgePriority::Constraint
           : badge == CursorBadge::Cycling     ? BadgePriority::Cycling
           : badge == CursorBadge::Annotative || badge == CursorBadge::SeveralScales
               ? BadgePriority::Annotation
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
    if (!chain && m_shown.empty())
        return;
    std::vector<CursorBadge> wanted;
    if (bool hasSeveral = false; chain && chain->isOnLockedLayer())
        wanted.push_back(CursorBadge::LockedLayer);
    else if (chain && chain->isConstrained())
        wanted.push_back(CursorBadge::Constrained);
    else if (chain && chain->isAnnotative(hasSeveral))
        wanted.push_back(hasSeveral ? CursorBadge::SeveralScales : CursorBadge::Annotative);
    if (chain && m_isOverlapping)
        wanted.push_back(CursorBadge::Cycling);
    const DocumentSelections* const selections = documentSelections();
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

void RolloverBadges::tellAboutParts(bool isControlHeld)
{
    static constexpr std::array kinds{CursorBadge::PickVertices, CursorBadge::PickEdges,
                                      CursorBadge::PickFaces, CursorBadge::PickPieces,
                                      CursorBadge::PickViews};
    enum { ControlPicksParts = 0, ControlPicksWholes = 2 }; // LEGACYCTRLPICK
    const int mode = getSysVarInt(L"SUBOBJSELECTIONMODE");
    const int legacy = getSysVarInt(L"LEGACYCTRLPICK");
    const bool picksParts = legacy == (isControlHeld ? ControlPicksParts : ControlPicksWholes);
    const auto wanted = picksParts && mode > 0 && mode <= static_cast<int>(kinds.size())
                            ? std::optional(kinds[static_cast<std::size_t>(mode) - 1])
                            : std::nullopt;
    if (wanted == m_parts)
        return;
    if (m_parts)
        zredRemoveSupplementalCursorImage(ZrSymbolLibrary::cursorBadge(*m_parts));
    m_parts = wanted;
    if (m_parts)
        zredAddSupplementalCursorImage(ZrSymbolLibrary::cursorBadge(*m_parts), BadgePriority::Part);
}

void RolloverBadges::show(std::vector<CursorBadge> wanted)
{
    for (const CursorBadge badge : m_shown)
        if (!std::ranges::count(wanted, badge))
            zredRemoveSupplementalCursorImage(ZrSymbolLibrary::cursorBadge(badge));
    for (const CursorBadge badge : wanted)
        if (!std::ranges::count(m_shown, badge))
            zredAddSupplementalCursorImage(ZrSymbolLibrary::cursorBadge(badge), priorityOf(badge));
    m_shown = std::move(wanted);
}
