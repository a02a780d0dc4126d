/*
 * Sets what may be selected and how older behaviour applies. The functions keep no state of their
 * own: rejectors go into a list found by document, while the modes, classes and flags are reached
 * without one.
 */
#include "modules/selection/selection_rules.h"

#include <bit>
#include <iterator>
#include <numeric>

#include "selected/SSet.h"
#include "selection/current_selection.h"
#include "selection/forced_parts.h"
#include "selection/ZrRejEntHandler.h"

// The list holds the function's address, not a copy, so the same object must stay alive until it
// is removed. Adding it again answers true without a second entry; with 11 in the list, another
// one is refused.
bool zredAddSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function)
{
    constexpr std::size_t most = 11;
    auto* const functions = reasonsOfApplications(document);
    if (!functions)
        return false;
    if (std::ranges::find(*functions, &function) != functions->end())
        return true;
    if (functions->size() == most)
        return false;
    functions->push_back(&function);
    return true;
}

bool zredRemoveSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function)
{
    auto* const functions = reasonsOfApplications(document);
    // False also when the function was never added.
    return functions && std::erase(*functions, &function) > 0;
}

int zredSetLeavesByDefaultMode(int on)
{
    return std::exchange(oldSelectionModes().leavesByDefault, on);
}

int zredGetLeavesByDefaultMode()
{
    return oldSelectionModes().leavesByDefault;
}

int zredSetR13FenceMode(int on)
{
    return std::exchange(oldSelectionModes().fencesInOrder, on);
}

int zredGetR13FenceMode()
{
    return oldSelectionModes().fencesInOrder;
}

void zredRegisterForcedSubentityClass(const ZrRxClass* aClass)
{
    if (aClass)
        classesPickedInParts().insert(aClass);
}

void zredUnregisterForcedSubentityClass(const ZrRxClass* aClass)
{
    classesPickedInParts().erase(aClass);
}

void zredSetAutoDrillDownSelection(bool on)
{
    piecesPassedOver().byDrillingDown = on;
}

void zredSetAlwaysPickOnSolved3dSolidBody(bool on)
{
    piecesPassedOver().bySolidBody = on;
}
