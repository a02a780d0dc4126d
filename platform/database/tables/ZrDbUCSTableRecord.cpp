/*
 * Stores a coordinate system as one ZrDbUcsPlane, so that origin and axes are checked and changed
 * together. Both setUcs() and reading put new values through the plane's own setUcs().
 */
#include "database/ZrDbUCSTableRecord.h"

#include "database/held_fields.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbUcsPlane.h"

ZR_RX_CLASS(ZrDbUCSTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbUCSTableRecord>)

namespace
{

class Data : public ZrDbImpSymbolTableRecord
{
public:
    void fields(zr::Fields& f) override
    {
        ZrDbImpSymbolTableRecord::fields(f);
        // Filed by way of copies: on reading they take the new values, and the record is refused
        // if the plane doesn't accept the three together.
        ZrGePoint3d origin = plane.origin();
        ZrGeVector3d x = plane.xAxis(), y = plane.yAxis();
        f(10, origin);
        f(11, x);
        f(12, y);
        if (f.reads() && plane.setUcs(origin, x, y) != Zorv::eOk)
            f.refuse();
    }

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
    // Tried on a plane of its own, so neither bad axes nor a refused write touch the present one.
    ZrDbUcsPlane wanted;
    if (const Zorv::ErrorStatus status = wanted.setUcs(origin, xAxis, yAxis); status != Zorv::eOk)
        return status;
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        plane(this) = wanted;
    return status;
}
