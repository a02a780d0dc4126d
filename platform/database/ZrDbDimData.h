// A size of what is dragged, which the user may type. Whoever drags makes and deletes these; arrays of them
// own nothing.
#pragma once

#include <memory>

#include "database/ZrDbDimension.h"

namespace DimDataFlag
{
inline constexpr unsigned Editable = 0x1;
inline constexpr unsigned NeverShown = 0x2;
inline constexpr unsigned Focal = 0x4; // typing goes here first
inline constexpr unsigned HiddenWhileZero = 0x8;
inline constexpr unsigned Withdrawn = 0x10; // a typed value no longer holds
// Which value of a grip it shows; DYNDIGRIP has a bit for each.
inline constexpr unsigned Result = 0x20, Change = 0x40, Absolute = 0x80, Angle = 0x100, Radius = 0x200;
inline constexpr unsigned Held = 0x800;         // a typed value holds
inline constexpr unsigned WayToPointer = 0x400; // as long as the pointer is away from the last point
inline constexpr unsigned CustomText = 0x1000;
inline constexpr unsigned Bearing = 0x10000; // what is typed: a direction, on whichever side the pointer is
} // namespace DimDataFlag

class ZrDbDimData
{
public:
    using SetValue = int (*)(ZrDbDimData* data, ZrDbEntity* entity, double value, const ZrGeVector3d& offset);
    using SetText = int (*)(ZrDbDimData* data, ZrDbEntity* entity, const wchar_t* text,
                            const ZrGeVector3d& offset);

    std::unique_ptr<ZrDbDimension> dimension;
    ZrDbObjectId owner; // of the drawing; null: what is dragged is in none
    unsigned flags = 0; // DimDataFlag
    SetValue setValue = nullptr;
    long long appData = 0; // whoever made it knows it by this
    SetText setText = nullptr;

    bool has(unsigned flag) const { return flags & flag; }
    void set(unsigned flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
};
