// A sheet of a list that is published together: the layout of a drawing, and the page setup it gets.
#pragma once

#include "plotting/ZrPlObject.h"
#include "runtime/ZrString.h"

class ZrPlDSDEntry : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlDSDEntry)

public:
    // The layout's own settings, a page setup of its drawing or of another one, or a 3D sheet without any.
    enum SetupType : int { kOriginal = 0, kNPS = 1, kNPSSourceDWG = 2, k3dDwf = 3 };

    ZrPlDSDEntry() = default;
    ZrPlDSDEntry(const ZrPlDSDEntry& other) : ZrPlObject(), m(other.m) {}
    ZrPlDSDEntry& operator=(const ZrPlDSDEntry& other)
    {
        m = other.m;
        return *this;
    }

#define ZR_FIELD(type, getter, setter, initial, key)                                                         \
    const type& getter() const                                                                               \
    {                                                                                                        \
        return m.getter;                                                                                     \
    }                                                                                                        \
    void setter(const type& value)                                                                           \
    {                                                                                                        \
        m.getter = value;                                                                                    \
    }
#include "plotting/dsd_entry_fields.inc"
#undef ZR_FIELD

private:
    struct Data {
#define ZR_FIELD(type, getter, setter, initial, key) type getter = initial;
#include "plotting/dsd_entry_fields.inc"
#undef ZR_FIELD
    };
    Data m;
};
