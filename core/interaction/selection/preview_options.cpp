/*
 * Keeps the settings of a selection preview: which paths are shown at the start and how they are
 * highlighted, and with which flags a search runs. A new list of paths takes over the highlight
 * settings of those that stay. The flags of a mode are stored as given; keys and the system
 * variable are applied to the caller's copies at each query, so the answer can change between two
 * calls.
 */
#include <algorithm>

#include "pal/messages.h"
#include "pal/Operation.h"
#include "selection/ZrSelectionPreviewOptions.h"
#include "variables/system_variables.h"

using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;

// Options

void ZrSelectionPreviewOptions::getInitialPreviewEnts(ZrArray<ZrDbFullSubentPath>& paths) const
{
    paths.clear();
    for (const InitialEntity& each : m_initial)
        paths.append(each.path);
}

void ZrSelectionPreviewOptions::setInitialPreviewEnts(const ZrArray<ZrDbFullSubentPath>& paths)
{
    // Built apart, because the loop still looks up the old settings in m_initial. With A and B
    // stored, the paths B, A, B, C give B, A, C: the first two keep their settings, C gets the
    // defaults.
    std::vector<InitialEntity> entities;
    for (const ZrDbFullSubentPath& path : paths) {
        if (path.objectIds().isEmpty() || std::ranges::count(entities, path, &InitialEntity::path))
            continue;
        const auto before = std::ranges::find(m_initial, path, &InitialEntity::path);
        entities.push_back(before == m_initial.end() ? InitialEntity{path} : *before);
    }
    m_initial = std::move(entities);
}

Zorv::ErrorStatus ZrSelectionPreviewOptions::setInitialHighlight(const ZrDbFullSubentPath& path,
                                                                 bool highlight, bool highlighted)
{
    const auto found = std::ranges::find(m_initial, path, &InitialEntity::path);
    // The search comes first: the setter stores no path without object ids, so first() has
    // something to return.
    if (found == m_initial.end() || path.objectIds().first().isNull())
        return Zorv::eBadArgument;
    found->highlight = highlight;
    // With highlight off this becomes false, whatever the caller passes.
    found->isHighlighted = highlight && highlighted;
    return Zorv::eOk;
}

// Mode

ZrSelectionPreviewMode ZrSelectionPreviewMode::singlePick()
{
    return {LNSEL_PICK, nullptr, Add, QueryFlag::WithoutGroups, RejectBit::ForEditing};
}

void ZrSelectionPreviewMode::setQueryFlags(SelectionMode mode, int queryFlags, int rejectMask)
{
    m_mode = mode;
    m_queryFlags = queryFlags;
    m_rejectMask = rejectMask;
    m_areFlagsSet = true;
}

bool ZrSelectionPreviewMode::getQueryFlags(int& queryFlags, int& rejectMask) const
{
    queryFlags = m_queryFlags;
    rejectMask = m_rejectMask;
    // Parts take the place of TopLevel in the result only; m_queryFlags stays, so releasing Ctrl
    // brings TopLevel back.
    if (m_allowsParts && (getSysVarInt(L"SUBOBJSELECTIONMODE") > 0 || isKeyPressed(zr::Key::Control)))
        queryFlags = (queryFlags & ~QueryFlag::TopLevel) | QueryFlag::Parts;
    if (m_inSpace)
        queryFlags |= QueryFlag::InSpace;
    // True when the answer adds to the selection; with AddUnlessShift, holding Shift makes it
    // false.
    return m_mode == Add || (m_mode == AddUnlessShift && !isKeyPressed(zr::Key::Shift));
}

void ZrSelectionPreviewMode::take(const ZrSelectionPreviewMode& other)
{
    m_type = other.m_type;
    m_allowsParts = other.m_allowsParts;
    m_inSpace = other.m_inSpace;
    // Flags that the other mode never set leave those here as they are, as does a null selection
    // below.
    if (other.m_areFlagsSet)
        setQueryFlags(other.m_mode, other.m_queryFlags, other.m_rejectMask);
    if (other.m_selected)
        m_selected = other.m_selected;
}
