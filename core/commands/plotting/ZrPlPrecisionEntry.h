// How exactly sheets are published, by a name: "Fine".
#pragma once

#include "plotting/ZrPlObject.h"
#include "runtime/ZrString.h"

// The fields live in one inner struct, so a copy or an assignment of m covers them all, including
// those added to the list later.
class ZrPlPrecisionEntry : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlPrecisionEntry)

public:
    ZrPlPrecisionEntry() = default;
    // The base starts fresh instead of being copied: its m_imp has one owner, so the copy takes
    // over the field values alone.
    ZrPlPrecisionEntry(const ZrPlPrecisionEntry& other) : ZrPlObject(), m(other.m) {}
    ZrPlPrecisionEntry& operator=(const ZrPlPrecisionEntry& other)
    {
        m = other.m;
        return *this;
    }

    // It has a name and a unit, at most 1 of it as precision, and resolutions from 150 to 40000.
    bool isValidPrecisionEntry() const;

// The list of fields is read twice with different meanings of ZR_FIELD: here each entry becomes a
// getter and a setter, in Data a member with its initial value. Getter and member share a name,
// which works because the member sits in Data and is reached through m.
#define ZR_FIELD(type, getter, setter, initial, key)                                                         \
    const type& getter() const                                                                               \
    {                                                                                                        \
        return m.getter;                                                                                     \
    }                                                                                                        \
    void setter(const type& value)                                                                           \
    {                                                                                                        \
        m.getter = value;                                                                                    \
    }
#include "plotting/precision_fields.inc"
#undef ZR_FIELD

private:
    struct Data {
#define ZR_FIELD(type, getter, setter, initial, key) type getter = initial;
#include "plotting/precision_fields.inc"
#undef ZR_FIELD
    };
    Data m;
};
