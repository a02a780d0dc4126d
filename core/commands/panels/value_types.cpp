/*
 * Makes the runtime descriptors for the drawing types that panels pass as values. Each make()
 * allocates a new ZrRxValueTypeOf under the spelled-out C++ name of its type and returns it as a
 * raw pointer.
 */
#include "panels/value_types.h"

template <> ZrRxValueType* ZrRxValueType::Desc<ZrCmColor>::make()
{
    return new ZrRxValueTypeOf<ZrCmColor>(L"ZrCmColor");
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrCmTransparency>::make()
{
    return new ZrRxValueTypeOf<ZrCmTransparency>(L"ZrCmTransparency");
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrGePoint3d>::make()
{
    return new ZrRxValueTypeOf<ZrGePoint3d>(L"ZrGePoint3d");
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDbObjectId>::make()
{
    return new ZrRxValueTypeOf<ZrDbObjectId>(L"ZrDbObjectId");
}
template <> ZrRxValueType* ZrRxValueType::Desc<ZrArray<int>>::make()
{
    return new ZrRxValueTypeOf<ZrArray<int>>(L"ZrArray<int>");
}
