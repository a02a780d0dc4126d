#include "database/ZrDbDimension.h"

#include <cmath>
#include <iterator>
#include <numbers>

#include "database/dimensions/figure.h"
#include "database/entity/setters.h"
#include "database/unit_texts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "geometry/matrices.h"
#include "gi/ZrGiTextStyle.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbDimension, L"ZrDbEntity", nullptr)

using Status = Zorv::ErrorStatus;

namespace
{

class Data : public ZrDbImpEntity
{
public:
    const ZrDbExtrusion* extrusion() const override { return &plane; }
    bool canBeKept() const override { return false; }

    ZrGePoint3d points[5]; // what they are says each kind
    ZrDbExtrusion plane;
    double elevation = 0;
    ZrString text;
    bool isDynamic = false;
    ZrGeVector3d textWay;
#define ZR_DIMENSION_VARIABLE(type, getter, setter, initial) type getter = initial;
#include "database/dimension_variables.inc"
#undef ZR_DIMENSION_VARIABLE
};

Data& data(const ZrDbDimension* dimension)
{
    return static_cast<Data&>(*dimension->imp());
}

ZrGiTextStyle textStyle(const ZrDbDimension& dimension)
{
    ZrGiTextStyle style;
    if (const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase())
        fromZrDbTextStyle(style, drawing->textstyle());
    style.setTextSize(dimension.dimtxt() * dimension.dimscale());
    return style;
}

// Read from below or from the right.
ZrGeVector3d readable(const ZrGeVector3d& direction, const ZrGeVector3d& normal)
{
    const ZrGeVector3d x = normal.perpVector(), y = normal.crossProduct(x);
    constexpr double nearlyUpright = 1e-6;
    const double along = direction.dotProduct(x);
    const bool isBackwards = along < -nearlyUpright || (along < nearlyUpright && direction.dotProduct(y) < 0);
    return isBackwards ? -direction : direction;
}

void drawFrame(ZrGiGeometry& geometry, const ZrGePoint3d& corner, const ZrGeVector3d& width,
               const ZrGeVector3d& height)
{
    const ZrGePoint3d frame[] = {corner, corner + width, corner + width + height, corner + height, corner};
    geometry.polyline(static_cast<unsigned>(std::size(frame)), frame);
}

} // namespace

ZrDbDimension::ZrDbDimension() : ZrDbEntity(new Data) {}

#define ZR_DIMENSION_VARIABLE(type, getter, setter, initial)                                                 \
    type ZrDbDimension::getter() const                                                                       \
    {                                                                                                        \
        return data(this).getter;                                                                            \
    }                                                                                                        \
    Status ZrDbDimension::setter(type value)                                                                 \
    {                                                                                                        \
        return zr::change(this, zr::isFinite(static_cast<double>(value)),                                    \
                          [&] { data(this).getter = value; });                                               \
    }
#include "database/dimension_variables.inc"
#undef ZR_DIMENSION_VARIABLE

const ZrString& ZrDbDimension::dimensionText() const
{
    return data(this).text;
}
Status ZrDbDimension::setDimensionText(const wchar_t* text)
{
    return zr::change(this, true, [&] { data(this).text = text; });
}

ZrString ZrDbDimension::formatMeasurement() const
{
    constexpr int decimalDegrees = 0;
    if (!isAngular())
        return distanceText(measurement(), {dimlunit(), dimdec()});
    const ZrString angle = angleText(measurement(), {dimaunit(), dimadec()});
    return dimaunit() == decimalDegrees ? angle + L"\u00B0" : angle;
}

ZrString ZrDbDimension::shownText() const
{
    constexpr std::wstring_view measured = L"<>";
    std::wstring text(dimensionText().c_str());
    if (text.empty())
        return formatMeasurement();
    const ZrString value = formatMeasurement();
    for (std::size_t at = 0; (at = text.find(measured, at)) != text.npos; at += value.size())
        text.replace(at, measured.size(), value.c_str());
    return ZrString(text);
}

ZrGePoint3d ZrDbDimension::textPosition() const
{
    zr::DimensionFigure figure;
    getFigure(figure);
    return figure.text + data(this).textWay;
}
void ZrDbDimension::moveText(const ZrGeVector3d& way)
{
    data(this).textWay = way;
}

ZrGeVector3d ZrDbDimension::normal() const
{
    return data(this).plane.normal();
}
Status ZrDbDimension::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).plane, normal);
}
double ZrDbDimension::elevation() const
{
    return data(this).elevation;
}
Status ZrDbDimension::setElevation(double elevation)
{
    return zr::setValue(this, data(this).elevation, elevation);
}

bool ZrDbDimension::isDynamicDimension() const
{
    return data(this).isDynamic;
}
void ZrDbDimension::setDynamicDimension(bool on)
{
    data(this).isDynamic = on;
}

// All of it is shown in the plane.
ZrGePoint3d ZrDbDimension::point(int index) const
{
    const ZrGePoint3d& point = data(this).points[index];
    return point + normal() * (elevation() - normal().dotProduct(point.asVector()));
}
Status ZrDbDimension::setPoint(int index, const ZrGePoint3d& point)
{
    return zr::setValue(this, data(this).points[index], point);
}

unsigned ZrDbDimension::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbEntity::subSetAttributes(traits) | ZrGiAttribute::Dimension;
}

bool ZrDbDimension::subWorldDraw(ZrGiWorldDraw* draw)
{
    zr::DimensionFigure figure;
    getFigure(figure);
    ZrGiGeometry& geometry = draw->geometry();
    for (const auto& line : figure.lines)
        geometry.polyline(2, line.data());
    if (figure.radius > 0)
        geometry.circularArc(figure.centre, figure.radius, normal(), figure.arcStart, figure.sweep);
    for (const ZrGePoint3d& end : figure.ends)
        geometry.circle(end, dimasz() * dimscale() / 4, normal());

    const ZrString text = shownText();
    const ZrGiTextStyle style = textStyle(*this);
    const double gap = std::abs(dimgap()) * dimscale();
    const ZrGePoint2d size = style.extents(text, false, -1, false, draw);
    const ZrGeVector3d along = readable(figure.direction, normal()), up = normal().crossProduct(along);
    const ZrGePoint3d start =
        figure.text + data(this).textWay - along * (size.x / 2) - up * (style.textSize() / 2);
    geometry.text(start, normal(), along, text, -1, false, style);
    if (dimgap() < 0)
        drawFrame(geometry, start - (along + up) * gap, along * (size.x + 2 * gap),
                  up * (style.textSize() + 2 * gap));
    return true;
}

Status ZrDbDimension::subGetGeomExtents(ZrDbExtents& extents) const
{
    zr::DimensionFigure figure;
    getFigure(figure);
    extents = {};
    extents.grow(figure.text + data(this).textWay);
    for (const auto& line : figure.lines)
        for (const ZrGePoint3d& end : line)
            extents.grow(end);
    for (const ZrGePoint3d& end : figure.ends)
        extents.grow(end);
    return Zorv::eOk;
}

Status ZrDbDimension::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& dimension = data(this);
    const ZrGePoint3d inPlane = matrix * (ZrGePoint3d() + normal() * elevation());
    bool isMirrored = false;
    if (!dimension.plane.transformBy(matrix, isMirrored))
        return Zorv::eSingular;
    dimension.elevation = normal().dotProduct(inPlane.asVector());
    for (ZrGePoint3d& point : dimension.points)
        point = matrix * point;
    return Zorv::eOk;
}
