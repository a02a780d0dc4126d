// Of which kind an object is: `ObjectKind::isOneOf<ZrDbCurve, ZrDbRegion>(id)`.
#pragma once

#include "questions/questions.h"
#include "runtime/ZrRxClass.h"

namespace ObjectKind
{
template <class... Kinds> bool isOneOf(ZrDbObjectId object) // it needn't be open for that
{
    const ZrRxClass* const kind = object.objectClass();
    return kind && (kind->isDerivedFrom(Kinds::desc()) || ...);
}
} // namespace ObjectKind
