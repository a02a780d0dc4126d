/*
 * Closes the context of an entity pick. Result 1 counts as normal, all others as an error, and
 * reactors get endNentsel with empty data if context 4 was open but the pick wasn't nested.
 */
#include "geometry/matrices.h"
#include "input/ZrEdImpInputPointManager.h"

// How a pick of one entity has ended.
void analyzeAndSendNotification(ZrEntitySelector*, int result, bool nested)
{
    constexpr int found = 1, nestedPick = 4;
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (!manager)
        return;
    const Zorv::PromptStatus status = result == found ? Zorv::eNormal : Zorv::eError;
    const int context = manager->selectionContext();
    // Cleared before the test, so that the next pick can't inherit it.
    manager->setSelectionContext(0);
    if (context == nestedPick && !nested)
        manager->sendNotification(&ZrEdInputContextReactor::endNentsel, status, ZrDbObjectId(), ZrGePoint3d(),
                                  ZrGeMatrix3d::kIdentity, nullptr, nullptr);
}
