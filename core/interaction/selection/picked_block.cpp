#include "selection/picked_block.h"

#include "database/ZrDbBlockReference.h"
#include "selection/message_names.h"

unsigned unlessBlock(ZrDbObjectId picked, unsigned refusal)
{
    const bool isBlock = !picked.isNull() && picked.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    return isBlock ? static_cast<unsigned>(Message::IsABlock) : refusal;
}
