// What commands offer again as their default on a layout: the last answers there.
#pragma once

#include "geometry/points.h"

// The name is enough here, as out and in take it by pointer.
class ZrDbDwgFiler;

// Type, getter, setter, initial value. Displacements are in the world.
#define ZR_LAYOUT_LAST_DATA(FIELD)                                                                           \
    FIELD(ZrGeVector3d, lastMoveDisp, setLastMoveDisp, ZrGeVector3d())                                       \
    FIELD(ZrGeVector3d, lastCopyDisp, setLastCopyDisp, ZrGeVector3d())                                       \
    FIELD(ZrGeVector3d, lastStretchDisp, setLastStretchDisp, ZrGeVector3d())                                 \
    FIELD(double, lastRotationAngle, setLastRotationAngle, 0)                                                \
    FIELD(double, lastReferenceAngle, setLastReferenceAngle, 0)                                              \
    FIELD(double, lastReferenceNewAngle, setLastReferenceNewAngle, 0)                                        \
    FIELD(double, lastScale, setLastScale, 1)                                                                \
    FIELD(double, lastReferenceLength, setLastReferenceLength, 1)                                            \
    FIELD(double, lastReferenceNewLength, setLastReferenceNewLength, 1)

// The list above is expanded twice in this class, once for the accessors and once for the fields,
// so a value is added by one new line there. The bodies of out and in stand elsewhere and have to
// be kept in step with it.
class ZrDbLayoutLastData
{
public:
// For lastScale this gives lastScale(), setLastScale() and the field m_lastScale. Setters store
// what they get without a check, also a scale of 0. Getters return a reference into the object, so
// it shows later changes and ends with the object.
#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& getter() const                                                                               \
    {                                                                                                        \
        return m_##getter;                                                                                   \
    }                                                                                                        \
    void setter(const type& value)                                                                           \
    {                                                                                                        \
        m_##getter = value;                                                                                  \
    }
    ZR_LAYOUT_LAST_DATA(ZR_FIELD)
#undef ZR_FIELD

    void out(ZrDbDwgFiler* filer) const;
    // Returns no status, so a caller learns nothing from the call itself about a failed read.
    void in(ZrDbDwgFiler* filer);

private:
// The same macro name gets another body, which the #undef before it makes possible. An initial
// value may hold commas only within parentheses, or the list would pass too many arguments.
#define ZR_FIELD(type, getter, setter, initial) type m_##getter = initial;
    ZR_LAYOUT_LAST_DATA(ZR_FIELD)
#undef ZR_FIELD
};
