/*
 * Describes a plane by an origin and two axes, along with the record it was taken from and the
 * orthographic view it matches, if any. The setUcs that takes a point and two vectors checks the
 * axes, makes them perpendicular unit vectors and clears both marks. The setUcs by id and
 * setOrthographic go through it, so they can set their own mark only afterwards.
 */
#include "database/ZrDbUcsPlane.h"

#include "database/open_objects.h"
#include "database/ZrDbUCSTableRecord.h"
#include "geometry/matrices.h"

void ZrDbUcsPlane::getUcs(ZrGePoint3d& origin, ZrGeVector3d& xAxis, ZrGeVector3d& yAxis) const
{
    origin = m_origin;
    xAxis = m_xAxis;
    yAxis = m_yAxis;
}

Zorv::ErrorStatus ZrDbUcsPlane::setUcs(const ZrGePoint3d& origin, const ZrGeVector3d& xAxis,
                                       const ZrGeVector3d& yAxis)
{
    const ZrGeVector3d up = xAxis.crossProduct(yAxis);
    // Compares squares, so the sine of the angle between the axes must exceed 1e-10. Zero axes
    // fail, and the negated form makes NaN fail as well. The plane is unchanged then.
    if (!(up.lengthSqrd() > 1e-20 * xAxis.lengthSqrd() * yAxis.lengthSqrd()))
        return Zorv::eBadArgument;
    m_origin = origin;
    m_xAxis = xAxis / xAxis.length();
    // Turns the Y axis square to X within the same plane: (2,0,0) and (1,1,0) give up = (0,0,2)
    // and y = (0,4,0), stored as (0,1,0).
    const ZrGeVector3d y = up.crossProduct(xAxis);
    m_yAxis = y / y.length();
    m_named = {};
    m_view = ZrDb::kNotOrthographic;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbUcsPlane::setUcs(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbUCSTableRecord> record(id);
    if (!record)
        return record.openStatus();
    const Zorv::ErrorStatus status = setUcs(record->origin(), record->xAxis(), record->yAxis());
    if (status == Zorv::eOk)
        m_named = id;
    return status;
}

bool ZrDbUcsPlane::isOrthographic(bool, ZrDb::OrthographicView& view) const
{
    view = m_view;
    return m_view != ZrDb::kNotOrthographic;
}

void ZrDbUcsPlane::setOrthographic(bool, ZrDb::OrthographicView view)
{
    static constexpr ZrGeVector3d axes[][2] = {
        {{1, 0, 0}, {0, 1, 0}},  {{1, 0, 0}, {0, 1, 0}},  {{-1, 0, 0}, {0, 1, 0}}, {{1, 0, 0}, {0, 0, 1}},
        {{-1, 0, 0}, {0, 0, 1}}, {{0, -1, 0}, {0, 0, 1}}, {{0, 1, 0}, {0, 0, 1}},
    };
    // The view serves as the index into the table, whose rows must follow the order of the
    // enumerators.
    if (view < ZrDb::kNotOrthographic || view > ZrDb::kViewRight)
        return;
    setUcs(ZrGePoint3d(), axes[view][0], axes[view][1]);
    m_view = view;
}

void ZrDbUcsPlane::moveOrigin(const ZrGePoint3d& origin, bool)
{
    // The axes stay, so m_view is kept, but the plane no longer matches its record.
    m_origin = origin;
    m_named = {};
}

ZrGeMatrix3d ZrDbUcsPlane::toWorld() const
{
    return ZrGeMatrix3d().setCoordSystem(m_origin, m_xAxis, m_yAxis, zAxis());
}

bool ZrDbUcsPlane::isWorld() const
{
    return m_origin.isEqualTo(ZrGePoint3d()) && m_xAxis.isEqualTo(ZrGeVector3d::kXAxis) &&
           m_yAxis.isEqualTo(ZrGeVector3d::kYAxis);
}
