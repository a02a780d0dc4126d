/*
 * Counts for each document how many suppressors live, and keeps two settings for modules that all
 * documents share. Since it is a count, suppressors may overlap, and isActive stays true until the
 * last one is gone.
 */
#include "regeneration/screen_requests.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"

namespace
{

struct Suppressions {
    int count = 0;
};

Suppressions* suppressionsOf(const ZrRegenGlobals* regen)
{
    return regen ? &regen->docGlobals()->part<Suppressions>() : nullptr;
}

} // namespace

// The globals are remembered, so the destructor lowers the same count even if another document is
// current by then.
ZrEdRegenSuppressor::ZrEdRegenSuppressor() : m_regen(GetRegenGlobals())
{
    if (Suppressions* suppressions = suppressionsOf(m_regen))
        ++suppressions->count;
}

ZrEdRegenSuppressor::~ZrEdRegenSuppressor()
{
    if (Suppressions* suppressions = suppressionsOf(m_regen))
        --suppressions->count;
}

bool ZrEdRegenSuppressor::isActive(const ZrRegenGlobals* regen)
{
    const Suppressions* suppressions = suppressionsOf(regen);
    return suppressions && suppressions->count > 0;
}

ZrEdLinetypeElaborationCallback*& linetypeElaboration()
{
    static ZrEdLinetypeElaborationCallback* callback = nullptr;
    return callback;
}

bool& drawsLinetypeFigures()
{
    static bool draws = true;
    return draws;
}
