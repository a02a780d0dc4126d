// Sizes that are shown while something is dragged: a dimension line, and the measured value as text. They
// belong to no drawing, and a block refuses them. Points are in world coordinates.
#pragma once

#include "database/ZrDbEntity.h"

namespace zr
{
struct DimensionFigure;
}

class ZrDbDimension : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbDimension)

public:
    virtual double measurement() const = 0; // a length, or an angle in radians
    virtual bool isAngular() const { return false; }
    ZrString formatMeasurement() const;

    // In place of the value; "<>" in it stands for the value.
    const ZrString& dimensionText() const;
    Zorv::ErrorStatus setDimensionText(const wchar_t* text);
    ZrString shownText() const;
    ZrGePoint3d textPosition() const;       // its middle
    void moveText(const ZrGeVector3d& way); // from its usual place

    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    double elevation() const; // of its plane, along the normal
    Zorv::ErrorStatus setElevation(double elevation);

    bool isDynamicDimension() const; // follows what is dragged
    void setDynamicDimension(bool on);

#define ZR_DIMENSION_VARIABLE(type, getter, setter, initial)                                                 \
    type getter() const;                                                                                     \
    Zorv::ErrorStatus setter(type value);
#include "database/dimension_variables.inc"
#undef ZR_DIMENSION_VARIABLE

protected:
    ZrDbDimension();

    ZrGePoint3d point(int index) const;
    Zorv::ErrorStatus setPoint(int index, const ZrGePoint3d& point);
    virtual void getFigure(zr::DimensionFigure& figure) const = 0;

    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
};

// Between two points. The dimension line is moved to where it goes through its own point.
class ZrDbLinearDimension : public ZrDbDimension
{
public:
    ZrGePoint3d xLine1Point() const { return point(0); }
    ZrGePoint3d xLine2Point() const { return point(1); }
    ZrGePoint3d dimLinePoint() const { return point(2); }
    Zorv::ErrorStatus setXLine1Point(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine2Point(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setDimLinePoint(const ZrGePoint3d& point) { return setPoint(2, point); }

    double measurement() const override;

protected:
    virtual ZrGeVector3d direction() const = 0; // of the dimension line
    void getFigure(zr::DimensionFigure& figure) const override;
};

class ZrDbAlignedDimension : public ZrDbLinearDimension
{
    ZR_RX_MEMBERS(ZrDbAlignedDimension)

protected:
    ZrGeVector3d direction() const override;
};

class ZrDbRotatedDimension : public ZrDbLinearDimension
{
    ZR_RX_MEMBERS(ZrDbRotatedDimension)

public:
    double rotation() const { return m_rotation; } // from the X axis of its plane
    Zorv::ErrorStatus setRotation(double angle);

protected:
    ZrGeVector3d direction() const override;

private:
    double m_rotation = 0;
};

// The side on which the arc point lies decides which of the angles it is.
class ZrDb3PointAngularDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDb3PointAngularDimension)

public:
    ZrGePoint3d centerPoint() const { return point(0); }
    ZrGePoint3d xLine1Point() const { return point(1); }
    ZrGePoint3d xLine2Point() const { return point(2); }
    ZrGePoint3d arcPoint() const { return point(3); }
    Zorv::ErrorStatus setCenterPoint(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine1Point(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setXLine2Point(const ZrGePoint3d& point) { return setPoint(2, point); }
    Zorv::ErrorStatus setArcPoint(const ZrGePoint3d& point) { return setPoint(3, point); }

    double measurement() const override;
    bool isAngular() const override { return true; }

protected:
    void getFigure(zr::DimensionFigure& figure) const override;
};

// Between two lines; parallel ones have no angle.
class ZrDb2LineAngularDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDb2LineAngularDimension)

public:
    ZrGePoint3d xLine1Start() const { return point(0); }
    ZrGePoint3d xLine1End() const { return point(1); }
    ZrGePoint3d xLine2Start() const { return point(2); }
    ZrGePoint3d xLine2End() const { return point(3); }
    ZrGePoint3d arcPoint() const { return point(4); }
    Zorv::ErrorStatus setXLine1Start(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine1End(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setXLine2Start(const ZrGePoint3d& point) { return setPoint(2, point); }
    Zorv::ErrorStatus setXLine2End(const ZrGePoint3d& point) { return setPoint(3, point); }
    Zorv::ErrorStatus setArcPoint(const ZrGePoint3d& point) { return setPoint(4, point); }

    double measurement() const override;
    bool isAngular() const override { return true; }

protected:
    void getFigure(zr::DimensionFigure& figure) const override;
};
