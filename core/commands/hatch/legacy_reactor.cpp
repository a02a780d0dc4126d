/*
 * The free functions here have no effect, and each accessor hands out one static object, made on
 * its first call.
 */
#include "hatch/legacy_reactor.h"

void assoc_init_doc(ZrDbDatabase*) {}

void assoc_term() {}

void notify_hatchasc(ZrDbObjectId, int) {}

int is_hatchasc(const ZrDbEntity*)
{
    return 0;
}

ZrOldHatchBlockReactor& ZrOldHatchBlockReactor::current()
{
    static ZrOldHatchBlockReactor reactor;
    return reactor;
}

ZrHatchTALLY* ZrHatchTALLY::instance()
{
    static ZrHatchTALLY tally;
    return &tally;
}
