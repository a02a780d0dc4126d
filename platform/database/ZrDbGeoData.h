// Where on the earth a drawing lies. Two drawings that know it fit together.
#pragma once

#include "database/ZrDbObject.h"
#include "geometry/points.h"

class ZrDbGeoData : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbGeoData)

public:
    ZrDbGeoData();

    ZrGePoint3d designPoint() const;     // in the model
    ZrGePoint3d referencePoint() const;  // the same on the earth: longitude, latitude (degrees), altitude (m)
    ZrGeVector2d northDirection() const; // in the model
    double horizontalUnitScale() const;  // metres in a unit of the model
    Zorv::ErrorStatus setDesignPoint(const ZrGePoint3d& point);
    Zorv::ErrorStatus setReferencePoint(const ZrGePoint3d& lonLatAlt); // eBadArgument: not on the earth
    Zorv::ErrorStatus setNorthDirection(const ZrGeVector2d& north);
    Zorv::ErrorStatus setHorizontalUnitScale(double metres);

    // Good for some kilometres round the design point.
    void transformToLonLatAlt(const ZrGePoint3d& point, ZrGePoint3d& lonLatAlt) const;
    void transformFromLonLatAlt(const ZrGePoint3d& lonLatAlt, ZrGePoint3d& point) const;

    Zorv::ErrorStatus postToDb(ZrDbDatabase* drawing); // in place of what it had; it stays open for writing
};

Zorv::ErrorStatus zrdbGetGeoDataObjId(const ZrDbDatabase* drawing, ZrDbObjectId& id); // eKeyNotFound: none
// How the model of the one drawing lies in that of the other: turned about Z, enlarged and moved, in this
// order. eKeyNotFound: one of them doesn't know where it is.
Zorv::ErrorStatus zrdbGetGeoDataTransform(const ZrDbDatabase* drawing, const ZrDbDatabase* inserted,
                                          ZrGeVector3d& offset, double& rotation, double& scale);
