#include "database/ZrDbUCSTableRecord.h"

#include "database/tables/symbol_data.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbUcsPlane.h"

ZR_RX_CLASS(ZrDbUCSTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbUCSTableRecord>)

namespace
{

class Data : public ZrDbImpSymbolTableRecord
{
public:
    ZrDbUcsPlane plane;
};

ZrDbUcsPlane& plane(const ZrDbUCSTableRecord* record)
{
    return static_cast<Data*>(record->imp())->plane;
}

} // namespace

ZrDbUCSTableRecord::ZrDbUCSTableRecord() : ZrDbSymbolTableRecord(new Data) {}

ZrGePoint3d ZrDbUCSTableRecord::origin() const
{
    return plane(this).origin();
}
ZrGeVector3d ZrDbUCSTableRecord::xAxis() const
{
    return plane(this).xAxis();
}
ZrGeVector3d ZrDbUCSTableRecord::yAxis() const
{
    return plane(this).yAxis();
}

Zorv::ErrorStatus ZrDbUCSTableRecord::setUcs(const ZrGePoint3d& origin, const ZrGeVector3d& xAxis,
                                             const ZrGeVector3d& yAxis)
{
    ZrDbUcsPlane wanted;
    if (const Zorv::ErrorStatus status = wanted.setUcs(origin, xAxis, yAxis); status != Zorv::eOk)
        return status;
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        plane(this) = wanted;
    return status;
}

void ZrDbUCSTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    filer->writePoint(origin());
    filer->writeVector(xAxis());
    filer->writeVector(yAxis());
}

Zorv::ErrorStatus ZrDbUCSTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    const ZrGePoint3d origin = filer->readPoint();
    const ZrGeVector3d xAxis = filer->readVector();
    if (plane(this).setUcs(origin, xAxis, filer->readVector()) != Zorv::eOk)
        filer->setFilerStatus(Zorv::eUnreadable);
    return filer->filerStatus();
}
