#include "runtime/ZrRxResourceInstance.h"

ZrRxResourceInstance::ZrRxResourceInstance(const wchar_t*) {}

bool ZrRxResourceInstance::tryLoadString(unsigned, ZrString&) const
{
    return false;
}

ZrString::ZrString(const ZrRxResourceInstance& resources, unsigned number)
{
    loadString(resources, number);
}

bool ZrString::loadString(const ZrRxResourceInstance& resources, unsigned number)
{
    return resources.tryLoadString(number, *this);
}
