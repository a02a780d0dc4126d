// Texts of this layer's own message numbers.
#pragma once

#include "runtime/ZrRxResourceInstance.h"
#include "runtime/ZrString.h"

namespace zr
{

inline ZrString databaseText(unsigned message)
{
    static const ZrRxResourceInstance texts(L"zorvres.dll");
    return ZrString(texts, message);
}

} // namespace zr
