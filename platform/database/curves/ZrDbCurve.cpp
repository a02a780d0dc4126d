#include "database/ZrDbCurve.h"

#include "geometry/plane.h"

ZR_RX_CLASS(ZrDbCurve, L"ZrDbEntity", nullptr)

using Status = Zorv::ErrorStatus;

bool ZrDbCurve::isPlanar() const
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    return getPlane(plane, planarity) == Zorv::eOk && planarity != ZrDb::kNotPlanar;
}

// What a class can't do, or not yet.
Status ZrDbCurve::getStartPoint(ZrGePoint3d&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::getEndPoint(ZrGePoint3d&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::paramRange(double&, double&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::pointAt(double, ZrGePoint3d&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::tangentAt(double, ZrGeVector3d&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::lengthAt(double, double&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::paramAtLength(double, double&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::getParamAtPoint(const ZrGePoint3d&, double&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::getClosestPointTo(const ZrGePoint3d&, ZrGePoint3d&, bool) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::cutAt(const ZrArray<double>&, ZrArray<void*>&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::getOffsetCurves(double, ZrArray<void*>&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::getArea(double&) const
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::extend(double)
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::extend(bool, const ZrGePoint3d&)
{
    return Zorv::eNotHandled;
}
Status ZrDbCurve::reverseCurve()
{
    return Zorv::eNotHandled;
}
