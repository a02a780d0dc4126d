#include "database/ZrDbViewportTableRecord.h"

#include "database/tables/symbol_data.h"
#include "database/ZrDbDwgFiler.h"

ZR_RX_CLASS(ZrDbAbstractViewTableRecord, L"ZrDbSymbolTableRecord", nullptr)
ZR_RX_CLASS(ZrDbViewTableRecord, L"ZrDbAbstractViewTableRecord", zrrxInstantiateClass<ZrDbViewTableRecord>)
ZR_RX_CLASS(ZrDbViewportTableRecord, L"ZrDbAbstractViewTableRecord",
            zrrxInstantiateClass<ZrDbViewportTableRecord>)

namespace
{

#define ZR_FIELD(type, getter, setter, initial) type getter = initial;
class View : public ZrDbImpSymbolTableRecord
{
public:
#include "database/view_fields.inc"
};

class Viewport : public View
{
public:
#include "database/viewport_fields.inc"
};
#undef ZR_FIELD

View& view(const ZrDbAbstractViewTableRecord* record)
{
    return static_cast<View&>(*record->imp());
}
Viewport& viewport(const ZrDbViewportTableRecord* record)
{
    return static_cast<Viewport&>(*record->imp());
}

template <class T> Zorv::ErrorStatus change(ZrDbAbstractViewTableRecord* record, T& field, const T& value)
{
    if (field == value)
        return Zorv::eOk;
    const Zorv::ErrorStatus status = record->assertWriteEnabled();
    if (status == Zorv::eOk)
        field = value;
    return status;
}

void write(ZrDbDwgFiler& filer, bool value)
{
    filer.writeBool(value);
}
void write(ZrDbDwgFiler& filer, int value)
{
    filer.writeInt(value);
}
void write(ZrDbDwgFiler& filer, double value)
{
    filer.writeReal(value);
}
void write(ZrDbDwgFiler& filer, const ZrGePoint2d& value)
{
    filer.writePoint2d(value);
}
void write(ZrDbDwgFiler& filer, const ZrGePoint3d& value)
{
    filer.writePoint(value);
}
void write(ZrDbDwgFiler& filer, const ZrGeVector3d& value)
{
    filer.writeVector(value);
}
void write(ZrDbDwgFiler& filer, ZrDbObjectId value)
{
    filer.writeHardPointerId(value);
}

void read(ZrDbDwgFiler& filer, bool& value)
{
    value = filer.readBool();
}
void read(ZrDbDwgFiler& filer, int& value)
{
    value = static_cast<int>(filer.readInt());
}
void read(ZrDbDwgFiler& filer, double& value)
{
    value = filer.readReal();
}
void read(ZrDbDwgFiler& filer, ZrGePoint2d& value)
{
    value = filer.readPoint2d();
}
void read(ZrDbDwgFiler& filer, ZrGePoint3d& value)
{
    value = filer.readPoint();
}
void read(ZrDbDwgFiler& filer, ZrGeVector3d& value)
{
    value = filer.readVector();
}
void read(ZrDbDwgFiler& filer, ZrDbObjectId& value)
{
    value = filer.readHardPointerId();
}

} // namespace

ZrDbViewTableRecord::ZrDbViewTableRecord() : ZrDbAbstractViewTableRecord(new View) {}
ZrDbViewportTableRecord::ZrDbViewportTableRecord() : ZrDbAbstractViewTableRecord(new Viewport) {}

#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& ZrDbAbstractViewTableRecord::getter() const                                                  \
    {                                                                                                        \
        return view(this).getter;                                                                            \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbAbstractViewTableRecord::setter(const type& value)                                 \
    {                                                                                                        \
        return change(this, view(this).getter, value);                                                       \
    }
#include "database/view_fields.inc"
#undef ZR_FIELD

#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& ZrDbViewportTableRecord::getter() const                                                      \
    {                                                                                                        \
        return viewport(this).getter;                                                                        \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbViewportTableRecord::setter(const type& value)                                     \
    {                                                                                                        \
        return change(this, viewport(this).getter, value);                                                   \
    }
#include "database/viewport_fields.inc"
#undef ZR_FIELD

#define ZR_FIELD(type, getter, setter, initial) write(*filer, data.getter);
void ZrDbAbstractViewTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    const View& data = view(this);
#include "database/view_fields.inc"
}
void ZrDbViewportTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbAbstractViewTableRecord::dwgOutFields(filer);
    const Viewport& data = viewport(this);
#include "database/viewport_fields.inc"
}
#undef ZR_FIELD

#define ZR_FIELD(type, getter, setter, initial) read(*filer, data.getter);
Zorv::ErrorStatus ZrDbAbstractViewTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    View& data = view(this);
#include "database/view_fields.inc"
    return filer->filerStatus();
}
Zorv::ErrorStatus ZrDbViewportTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbAbstractViewTableRecord::dwgInFields(filer);
    Viewport& data = viewport(this);
#include "database/viewport_fields.inc"
    return filer->filerStatus();
}
#undef ZR_FIELD
