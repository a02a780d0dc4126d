/*
 * Hands every caller the same counts, which begin at zero.
 */
#include "blocks/waiting_drops.h"

WaitingDrops& waitingDrops()
{
    static WaitingDrops drops;
    return drops;
}
