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

ZrEdLinetypeElaborationCallback* elaboration = nullptr;

} // namespace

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

int zredAddLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback)
{
    if (elaboration)
        return Zorv::eBadArgument;
    elaboration = callback;
    return Zorv::eOk;
}

int zredRemoveLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback)
{
    if (!elaboration || elaboration != callback)
        return Zorv::eBadArgument;
    elaboration = nullptr;
    return Zorv::eOk;
}

ZrEdLinetypeElaborationCallback* getLinetypeElaborationCallbackPtr()
{
    return elaboration;
}
