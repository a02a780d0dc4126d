// What the commands offer again on the current layout: the last answers there. They are saved with it.
#pragma once

#include "database/ZrDbLayoutLastData.h"

ZrDbLayoutLastData lastValues(); // the first ones where there is no layout
void changeLastValues(const ZrDbLayoutLastData& values);

// Nothing is written when the value is the same.
inline bool isSameValue(double a, double b)
{
    return a == b;
}
inline bool isSameValue(const ZrGeVector3d& a, const ZrGeVector3d& b)
{
    return a.isEqualTo(b);
}
template <class T>
void keepLast(const T& (ZrDbLayoutLastData::*getter)() const, void (ZrDbLayoutLastData::*setter)(const T&),
              const T& value)
{
    ZrDbLayoutLastData values = lastValues();
    if (isSameValue((values.*getter)(), value))
        return;
    (values.*setter)(value);
    changeLastValues(values);
}
