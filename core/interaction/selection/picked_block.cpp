/*
 * Chooses how a pick is refused: a pick of nothing is reported only if it wasn't refused already,
 * and a block reference gets the message for blocks in place of the caller's own.
 */
#include "selection/picked_block.h"

#include "database/ZrDbBlockReference.h"
#include "input/refusals.h"
#include "selection/message_names.h"
#include "selection/ZrEntitySelector.h"

void refuseEmptyPick(const EntityPick& pick)
{
    if (!pick.isRefused)
        refuseAnswer(Message::NothingPicked);
}

unsigned unlessBlock(ZrDbObjectId picked, unsigned refusal)
{
    // The class is asked for only after the null test, since nothing may have been picked.
    const bool isBlock = !picked.isNull() && picked.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    return isBlock ? static_cast<unsigned>(Message::IsABlock) : refusal;
}
