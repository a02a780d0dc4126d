// What lights a view in space, and what stands behind it.
#pragma once

#include "database/ZrDbDate.h"
#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "gi/colour.h"
#include "gi/sky.h"
#include "runtime/ZrString.h"

// In this header an entry of a field list declares a getter and its setter. The meaning ends with
// the header, so that sources can give the lists another.
#define ZR_FIELD(type, getter, setter, initial)                                                              \
    const type& getter() const;                                                                              \
    Zorv::ErrorStatus setter(const type& value);

class ZrDbSun : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbSun)

public:
    ZrDbSun();

#include "database/sun_fields.inc"
    // Put together from the day and the milliseconds, which the list keeps as separate fields.
    ZrDbDate dateTime() const;
    Zorv::ErrorStatus setDateTime(const ZrDbDate& date);
    // Leads into the sun's own data: it shows later changes and must not outlive the object.
    const ZrGiSkyParameters& skyParameters() const;
    Zorv::ErrorStatus setSkyParameters(const ZrGiSkyParameters& parameters);
};

// Lets code hold any background by one type. The inherited constructors are protected, so that
// only derived classes can hand over their data.
class ZrDbBackground : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbBackground)

protected:
    using ZrDbObject::ZrDbObject;
};

class ZrDbSolidBackground : public ZrDbBackground
{
    ZR_RX_MEMBERS(ZrDbSolidBackground)

public:
    ZrDbSolidBackground();

    const ZrCmColor& colorSolid() const;
    Zorv::ErrorStatus setColorSolid(const ZrCmColor& color);
};

class ZrDbGroundPlaneBackground : public ZrDbBackground
{
    ZR_RX_MEMBERS(ZrDbGroundPlaneBackground)

public:
    ZrDbGroundPlaneBackground();

#include "database/ground_plane_fields.inc"
};

class ZrDbGradientBackground : public ZrDbBackground
{
    ZR_RX_MEMBERS(ZrDbGradientBackground)

public:
    ZrDbGradientBackground();

#include "database/gradient_fields.inc"
};

class ZrDbImageBackground : public ZrDbBackground
{
    ZR_RX_MEMBERS(ZrDbImageBackground)

public:
    ZrDbImageBackground();

#include "database/image_background_fields.inc"
    // Searches at each call, while imageFilename() gives the name as it was stored.
    ZrString activeFileName() const; // where it is now; empty: there is none
};

// The sky as a sun lights it: that of the view which has the background.
class ZrDbSkyBackground : public ZrDbBackground
{
    ZR_RX_MEMBERS(ZrDbSkyBackground)

public:
    ZrDbSkyBackground();

    // Null until one is set.
    ZrDbObjectId sunId() const;
    Zorv::ErrorStatus setSunId(ZrDbObjectId sun);
};

#undef ZR_FIELD
