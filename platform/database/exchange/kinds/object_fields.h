// Objects that nobody sees but that say how others are seen: groups, scales, draw orders, clips, visual
// styles.
#pragma once

#include "database/exchange/fields.h"

class ZrDbGroup;
class ZrDbMaterial;
class ZrDbPlaceHolder;
class ZrDbSortentsTable;
class ZrDbSpatialFilter;
class ZrDbVisualStyle;

namespace zr
{

#define ZR_BOTH_WAYS(Class)                                                                                  \
    void fields(FieldWriter& f, Class& object);                                                              \
    void fields(FieldReader& f, Class& object);
ZR_BOTH_WAYS(ZrDbGroup)
ZR_BOTH_WAYS(ZrDbMaterial)
ZR_BOTH_WAYS(ZrDbSortentsTable)
ZR_BOTH_WAYS(ZrDbSpatialFilter)
ZR_BOTH_WAYS(ZrDbVisualStyle)
#undef ZR_BOTH_WAYS

template <class F> void fields(F&, ZrDbPlaceHolder&) {} // it is nothing but its name

} // namespace zr
