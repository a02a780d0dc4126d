// Commands that change picked hatches: their origin, or what bounds them.
#include "application/say.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "selection/ZrEdPromptSelection.h"

namespace
{

// The types are separated by commas and compared with group code 0, the type name of an entity. A
// cancelled question ends silently; any other empty answer is told to the user.
ZrDbObjectIdArray askObjects(unsigned question, const wchar_t* types, bool isSingle = false)
{
    ZrEdPromptSelection prompt;
    prompt.setMessageForAdding(rcCoreMsg(question));
    prompt.setSingleOnly(isSingle);
    ZrEdSelectionFilter filter;
    filter.addFilter(0, ZrString(types));
    ZrEdPromptSelectionResult result;
    prompt.getSelection(result, &filter);
    ZrDbObjectIdArray ids;
    for (int i = 0; result.status() == Zorv::eNormal && i < result.value().count(); ++i)
        ids.append(result.value()[i].objectId());
    if (ids.isEmpty() && result.status() != Zorv::eCancel)
        say(Message::NothingSelected);
    return ids;
}

// The hatches that may be changed. The user hears how many others are on locked layers.
ZrDbObjectIdArray unlocked(const ZrDbObjectIdArray& ids)
{
    ZrDbObjectIdArray open;
    int locked = 0;
    for (const ZrDbObjectId id : ids) {
        // Opening for writing is the test itself, and the object is closed again at the end of
        // each pass, so callers can open it anew.
        const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite);
        if (entity)
            open.append(id);
        // Objects that fail to open for other reasons are left out without being counted.
        locked += entity.openStatus() == Zorv::eOnLockedLayer;
    }
    if (locked == 1)
        sayLoss(Message::OneIsLocked);
    else if (locked > 1)
        sayLoss(Message::SeveralAreLocked, locked);
    return open;
}

void moveOrigin(ZrDbObjectId id, const ZrGePoint3d& world)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->isGradient())
        return;
    // Works on a copy, so that the hatch stays whole if the pattern can't be moved or evaluated.
    const std::unique_ptr<ZrDbHatch> moved(static_cast<ZrDbHatch*>(hatch->clone()));
    const ZrGePoint2d origin = hatch->impHatch()->planePoint(world);
    moved->setOriginPoint(origin.x, origin.y);
    if (zr::movePattern(*moved, zr::placeOf(*hatch)) == Zorv::eOk && moved->evaluateHatch() == Zorv::eOk)
        hatch->copyFrom(moved.get());
    else
        say(Message::OriginStays);
}

} // namespace

// False leaves the hatch as it was: the new loops are built and evaluated on a copy first.
bool boundBy(ZrDbObjectId id, const ZrDbObjectIdArray& boundary, bool follows)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch)
        return false;
    const std::unique_ptr<ZrDbHatch> changed(static_cast<ZrDbHatch*>(hatch->clone()));
    // Old loops and seed points belong to the old boundary; kept, they would mix with the new
    // loops.
    changed->impHatch()->loops.clear();
    changed->impHatch()->seedPoints.clear();
    addLoopsOf(boundary, *changed);
    changed->setAssociative(follows);
    if (changed->numLoops() == 0 || changed->evaluateHatch() != Zorv::eOk)
        return false;
    hatch->copyFrom(changed.get());
    // Closed before the next call, which gets just the id and so has to reach the hatch without
    // our pointer holding it open for writing.
    hatch.close();
    zrdbWatchBoundary(id);
    return true;
}

void ccHATCHSETORIGIN()
{
    const ZrDbObjectIdArray hatches = unlocked(askObjects(Message::AskHatches, L"HATCH"));
    if (hatches.isEmpty())
        return;
    LocalPoint origin;
    if (!askPoint(Message::AskNewOrigin, origin, {.isNeeded = true}).isGiven())
        return;
    for (const ZrDbObjectId hatch : hatches)
        moveOrigin(hatch, inWorld(origin));
}

void ccHATCHGENERATEBOUNDARY()
{
    // Outlines of all picked hatches are gathered in one set, so that they end up selected
    // together.
    SSet made;
    for (const ZrDbObjectId hatch : askObjects(Message::AskHatches, L"HATCH"))
        for (const ZrDbObjectIdArray& loop : addOutlinesOf(hatch))
            for (const ZrDbObjectId each : loop)
                made.apnd(each, nullptr, false);
    if (!made.is_empty())
        pickedFirst().replace(made); // for whatever the user does with them
}

void ccHATCHSETBOUNDARY()
{
    const ZrDbObjectIdArray hatches = unlocked(askObjects(Message::AskHatch, L"HATCH", true));
    if (hatches.length() != 1)
        return;
    const ZrDbObjectIdArray boundary = askObjects(Message::AskNewBoundary, L"LWPOLYLINE,CIRCLE,TEXT,MTEXT");
    if (boundary.isEmpty())
        return;
    // Asked before anything changes: cancelling here leaves hatch and boundary alone.
    const Answer erases = askYesNo(Message::AskEraseBoundary, false);
    if (erases.isCancelled())
        return;
    const bool isErased = erases.is(L"Yes");
    // Read before boundBy() sets it anew. The pointer is a temporary that closes the hatch at the
    // end of this line, so that boundBy() can open it for writing.
    const bool follows = ZrDbObjectPointer<ZrDbHatch>(hatches[0])->associative();
    // A hatch can't follow objects that are about to be erased, so it stops being associative
    // then.
    if (!boundBy(hatches[0], boundary, follows && !isErased)) {
        say(Message::CannotHatch);
        return;
    }
    // Erased only now that the hatch has its new loops; objects on locked layers stay, and the
    // user is told.
    if (isErased)
        for (const ZrDbObjectId each : unlocked(boundary))
            delent(each);
}
