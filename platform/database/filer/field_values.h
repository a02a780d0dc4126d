// One pair of calls for the values of all kinds, so that lists of fields write and read themselves.
#pragma once

#include <type_traits>
#include <vector>

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "gi/colour.h"
#include "runtime/ZrString.h"

namespace zr
{

inline void write(ZrDbDwgFiler& filer, bool value)
{
    filer.writeBool(value);
}
inline void write(ZrDbDwgFiler& filer, int value)
{
    filer.writeInt(value);
}
inline void write(ZrDbDwgFiler& filer, double value)
{
    filer.writeReal(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrGePoint2d& value)
{
    filer.writePoint2d(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrGePoint3d& value)
{
    filer.writePoint(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrGeVector3d& value)
{
    filer.writeVector(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrGeMatrix3d& value)
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            filer.writeReal(value(row, column));
}
inline void write(ZrDbDwgFiler& filer, const std::vector<ZrGePoint3d>& value)
{
    filer.writeUInt(value.size());
    for (const ZrGePoint3d& point : value)
        filer.writePoint(point);
}
inline void write(ZrDbDwgFiler& filer, const ZrDbObjectId& value)
{
    filer.writeHardPointerId(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrString& value)
{
    filer.writeText(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrCmColor& value)
{
    filer.writeColor(value);
}
inline void write(ZrDbDwgFiler& filer, const ZrDbObjectIdArray& value)
{
    filer.writeUInt(static_cast<std::uint64_t>(value.length()));
    for (const ZrDbObjectId id : value)
        filer.writeSoftPointerId(id);
}

template <class Enum>
requires std::is_enum_v<Enum>
void write(ZrDbDwgFiler& filer, Enum value)
{
    filer.writeInt(static_cast<int>(value));
}

inline void read(ZrDbDwgFiler& filer, bool& value)
{
    value = filer.readBool();
}
inline void read(ZrDbDwgFiler& filer, int& value)
{
    value = static_cast<int>(filer.readInt());
}
inline void read(ZrDbDwgFiler& filer, double& value)
{
    value = filer.readReal();
}
inline void read(ZrDbDwgFiler& filer, ZrGePoint2d& value)
{
    value = filer.readPoint2d();
}
inline void read(ZrDbDwgFiler& filer, ZrGePoint3d& value)
{
    value = filer.readPoint();
}
inline void read(ZrDbDwgFiler& filer, ZrGeVector3d& value)
{
    value = filer.readVector();
}
inline void read(ZrDbDwgFiler& filer, ZrGeMatrix3d& value)
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            value(row, column) = filer.readReal();
}
inline void read(ZrDbDwgFiler& filer, std::vector<ZrGePoint3d>& value)
{
    value.clear();
    for (std::uint64_t left = filer.readUInt(); left > 0 && filer.filerStatus() == Zorv::eOk; --left)
        value.push_back(filer.readPoint());
}
inline void read(ZrDbDwgFiler& filer, ZrDbObjectId& value)
{
    value = filer.readHardPointerId();
}
inline void read(ZrDbDwgFiler& filer, ZrString& value)
{
    value = filer.readText();
}
inline void read(ZrDbDwgFiler& filer, ZrCmColor& value)
{
    value = filer.readColor();
}
inline void read(ZrDbDwgFiler& filer, ZrDbObjectIdArray& value)
{
    value.clear();
    const std::uint64_t count = filer.readUInt();
    if (count > filer.bytesLeft()) {
        filer.setFilerStatus(Zorv::eUnreadable);
        return;
    }
    for (std::uint64_t i = 0; i < count; ++i)
        if (const ZrDbObjectId id = filer.readSoftPointerId(); !id.isNull())
            value.append(id);
}

template <class Enum>
requires std::is_enum_v<Enum>
void read(ZrDbDwgFiler& filer, Enum& value)
{
    static_assert(
        requires { Enum{0}; }, "Files hold any number: the type has to be a declared one.");
    value = static_cast<Enum>(filer.readInt());
}

// For setters made from a list: an unchanged value leaves no trace in the undo history.
template <class T> Zorv::ErrorStatus changeField(ZrDbObject* object, T& field, const T& value)
{
    if (field == value)
        return Zorv::eOk;
    const Zorv::ErrorStatus status = object->assertWriteEnabled();
    if (status == Zorv::eOk)
        field = value;
    return status;
}

} // namespace zr
