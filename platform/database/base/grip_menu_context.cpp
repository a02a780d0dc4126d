/*
 * Hands reflection requests on a grip menu context over to the property, method or query engine
 * concerned, passing itself as the object to work on.
 */
#include "database/ZrDbGripMenuContext.h"

ZR_RX_CLASS(ZrDbGripMenuContext, L"ZrRxObject", nullptr)

std::unique_ptr<ZrRxMemberIterator> ZrDbGripMenuContext::newMemberIterator() const
{
    return ZrRxMemberQueryEngine::theEngine()->newMemberIterator(this);
}

Zorv::ErrorStatus ZrDbGripMenuContext::getValue(const ZrRxProperty& property, ZrRxValue& value) const
{
    return property.getValue(this, value);
}

Zorv::ErrorStatus ZrDbGripMenuContext::setValue(const ZrRxProperty& property, const ZrRxValue& value)
{
    return property.setValue(this, value);
}

Zorv::ErrorStatus ZrDbGripMenuContext::invoke(const ZrRxMethod& method, ZrRxValue& argument)
{
    return method.invoke(this, argument);
}

bool ZrDbGripMenuContext::isDisabled(const ZrRxProperty&) const
{
    // No property is ever greyed out by this class, whatever its state.
    return false;
}

bool ZrDbGripMenuContext::isDisabled(const ZrRxMethod& method, const ZrRxValue& argument) const
{
    // Only eOk from isExecutable() keeps the method enabled; every other status disables it.
    return method.isExecutable(this, argument) != Zorv::eOk;
}
