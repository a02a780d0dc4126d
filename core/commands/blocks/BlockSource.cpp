/*
 * Asks for the base point and the objects of a new block, and afterwards deals with the originals:
 * they stay, go, or give way to a reference to the block. ask() must come first, as it fills
 * m_base and m_objects, which the replacing and erasing methods use. The mode itself lives in a
 * system variable named by m_variable and is read again at each use, so a change made during the
 * questions takes effect at once.
 */
#include "blocks/private/BlockSource.h"
#include "application/shown_space.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_dialogs.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbViewport.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/erase.h"
#include "selection/selection_update.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/machine.h"
#include "variables/system_variables.h"

namespace
{
// The numbers are those stored in the system variable, and they index the tables in showMode() and
// askMode(), so the order of all three must agree.
enum Mode { Convert, Retain, Delete };
} // namespace

void BlockSource::showMode() const
{
    constexpr unsigned names[] = {Message::ObjectsAreReplaced, Message::ObjectsStay, Message::ObjectsGo};
    say(names[getSysVarInt(m_variable, Delete)]);
}

bool BlockSource::ask()
{
    showMode();
    if (!askBase())
        return false;
    if (ZrEidSelHandler().MakeEntitySelection() < 1) {
        if (!usrbrk())
            say(Message::NothingIsSelected);
        return false;
    }
    m_objects = documentSelections()->previous.ids();
    // This can shorten the list, hence the second test for emptiness. Whether m_annotations is set
    // decides which kind of copying the objects must stand.
    zrdbLeaveUnknown(m_objects, m_annotations ? ZrDbCopiesGo::WithinDrawing : ZrDbCopiesGo::Elsewhere);
    if (m_objects.isEmpty())
        return false;
    tellThatWholesAreTaken(documentSelections()->previous);
    if (std::ranges::any_of(m_objects,
                            [](ZrDbObjectId id) { return id.objectClass() == ZrDbViewport::desc(); }))
        sayLoss(Message::ViewportShowsNothing);
    return true;
}

bool BlockSource::askBase()
{
    constexpr double tolerance = 1e-6;
    for (;;) {
        const Answer answer = askPoint(m_annotations ? Message::AskBlockBase : Message::AskPlainBase, m_base);
        if (answer.isGiven() || answer.isNothing())
            break;
        const bool isMode = answer.is(L"Mode") || answer.is(L"mOde"); // scripts know it as O
        if (!(isMode && askMode()) && !(answer.is(L"Annotative") && askAnnotations()))
            return false;
    }
    // Height is compared in the user's system: with ELEVATION at 0, a base at height 5 brings the
    // message, but it is still accepted.
    if (std::abs(inUserSystem(m_base).z - getSysVarReal(L"ELEVATION")) >= tolerance)
        say(Message::BaseNotAtElevation);
    return true;
}

bool BlockSource::askMode() const
{
    constexpr const wchar_t* modes[] = {L"Convert", L"Retain", L"Delete"};
    const Answer answer = askWord(Message::AskCreateMode);
    // An answer that names no mode gives a negative place and leaves the variable as it is, which
    // still counts as success.
    if (const int mode = answer.placeIn(modes); mode >= 0)
        setSysVarInt(m_variable, mode);
    return !answer.isCancelled();
}

bool BlockSource::askAnnotations()
{
    const Answer areOn = askYesNo(Message::AskAnnotative, true);
    // A cancelled first answer is passed on as the second, so one test covers both, and
    // m_annotations changes only when both were answered.
    const Answer follow =
        areOn.isCancelled() ? areOn : askYesNo(Message::AskFollowPaper, m_annotations->followPaper);
    if (follow.isCancelled())
        return false;
    m_annotations = {areOn.is(L"Yes"), follow.is(L"Yes")};
    return true;
}

bool BlockSource::replaceBy(ZrDbObjectId block) const
{
    if (block.isNull())
        return false;
    // Where this service exists, it inserts the block by name and its result is final; add() with
    // its handling of groups is not reached.
    if (BlockZCXService* const module = ZrBlockZcx::getBlockZCXService())
        return module->insertBlock(inWorld(m_base), {1, 1, 1}, angleInPlane(0), curDwg,
                                   ZrDbSymbolUtilities::getSymbolName(block)) == Zorv::eOk;
    auto reference = std::make_unique<ZrDbBlockReference>(inWorld(m_base), block);
    reference->setNormal(planeNormal());
    reference->setRotation(angleInPlane(0));
    return add(std::move(reference));
}

bool BlockSource::replaceByDrawing(ZrDbObjectId block) const
{
    if (block.isNull())
        return false;
    // Normal and rotation keep their defaults, so the block lies along the world's axes, unlike in
    // replaceBy().
    return add(std::make_unique<ZrDbBlockReference>(inWorld(m_base), block));
}

// A group of nothing else has gone into the block, and comes back when that is taken apart.
static void leaveGroupsOf(const ZrDbObjectIdArray& objects, const ZrDbEntity& inTheirPlace)
{
    ZrDbObjectIdArray groups;
    entityToGroups(&inTheirPlace, groups, false);
    // The reference has already joined, so a group made of just the 3 objects now counts 4 and
    // loses it again. A group with further members counts more and keeps it.
    for (const ZrDbObjectId id : groups)
        if (const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite);
            group && group->numEntities() == objects.length() + 1)
            group->remove(inTheirPlace.objectId());
}

// It goes on moving with the groups that hold all of the objects.
bool BlockSource::add(std::unique_ptr<ZrDbBlockReference> reference) const
{
    const ZrDbBlockReference* const added = reference.get();
    addCurrentScale(*reference);
    if (!addToDrawing(std::move(reference)))
        return false;
    // Joining has to come before leaving, because leaveGroupsOf() counts the new reference as a
    // member.
    zrdbJoinGroups({added->objectId()}, m_objects);
    leaveGroupsOf(m_objects, *added);
    return true;
}

bool BlockSource::objectsStay() const
{
    return getSysVarInt(m_variable, Delete) == Retain;
}

void BlockSource::applyMode(const std::function<bool()>& replace) const
{
    // The replacement is made only for Convert, and before anything is erased: if it fails, the
    // objects stay in the drawing.
    if (objectsStay() || (getSysVarInt(m_variable, Delete) == Convert && !replace()))
        return;
    // The block took whole objects, even where only parts were selected.
    SSet& selected = documentSelections()->previous;
    selected.wipe(true);
    selected.addMultiple(m_objects, false);
    erase_do_it(); // OOPS brings them back
}
