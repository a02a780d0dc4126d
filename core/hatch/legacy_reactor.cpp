/*
 * Gives the hatch calls fixed answers: notifications do nothing, each entity tests as 0, and the
 * two shared objects are built on first use.
 */
#include "hatch/legacy_reactor.h"

#include "hatch/pattern_definition.h"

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

int ZrHatchPatternAcquisition::valid_hpname(wchar_t*, std::size_t)
{
    // 0 isn't below 0, so any name passes as valid.
    return 0;
}

int ZrHatchPatternAcquisition::parse_hstyle(wchar_t*)
{
    return 0;
}
