/*
 * Ties a drawing to the earth at one point: a design point, its longitude, latitude and height,
 * the direction of north and the metres in a drawing unit. Points are converted both ways as if
 * the earth were flat around that point, with lengths of a degree taken from the ellipsoid. The
 * object hangs on model space under one key, by which postToDb attaches it and zrdbGetGeoDataObjId
 * finds it again. zrdbGetGeoDataTransform chains the conversions of two drawings to tell how one
 * has to be placed in the other.
 */
#include "database/ZrDbGeoData.h"

#include <cmath>
#include <numbers>

#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "geometry/matrices.h"

ZR_RX_CLASS(ZrDbGeoData, L"ZrDbObject", zrrxInstantiateClass<ZrDbGeoData>)

using Status = Zorv::ErrorStatus;

namespace
{

constexpr const wchar_t* key = L"ZORV_GEOGRAPHICDATA"; // beside the model
constexpr double degree = std::numbers::pi / 180;

struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
        f(0, design);
        f(0, reference);
        f(0, north);
        f(0, unit);
        // Checked once all four are read, since later code divides by the unit and by a length
        // that shrinks to nothing at a pole.
        const bool isSound = zr::isFinite(design) && zr::isFinite(reference) && std::isfinite(north) &&
                             std::abs(reference.y) < 90 && std::isfinite(unit) && unit > 0;
        if (f.reads() && !isSound)
            f.refuse();
    }

    ZrGePoint3d design, reference;
    // In radians; a quarter turn makes the Y axis north.
    double north = std::numbers::pi / 2; // from the X axis
    // Metres in one drawing unit: 0.001 where a unit is a millimetre.
    double unit = 1;
};

// The cast is unchecked and holds because the constructor makes a Data. What it returns can be
// changed even through a const object, so setters go through zr::change or zr::setValue.
Data& data(const ZrDbGeoData* geo)
{
    return static_cast<Data&>(*geo->imp());
}

// How long a degree is at that latitude, in metres. The earth is flat at its poles.
constexpr double radius = 6378137, flatness = 0.00669437999014; // squared eccentricity

// 1 at the equator, about 0.9933 at a pole.
double roundness(double latitude)
{
    return 1 - flatness * std::pow(std::sin(latitude * degree), 2);
}
// About 110574 m at the equator and 111694 m at a pole.
double degreeOfLatitude(double latitude)
{
    return radius * (1 - flatness) / std::pow(roundness(latitude), 1.5) * degree;
}
// Shrinks with the cosine of the latitude: about 111319 m at the equator, 78847 m at 45 degrees.
double degreeOfLongitude(double latitude)
{
    return radius / std::sqrt(roundness(latitude)) * std::cos(latitude * degree) * degree;
}

} // namespace

ZrDbGeoData::ZrDbGeoData() : ZrDbObject(new Data) {}

ZrGePoint3d ZrDbGeoData::designPoint() const
{
    return data(this).design;
}
ZrGePoint3d ZrDbGeoData::referencePoint() const
{
    return data(this).reference;
}
// Built from the angle, so the length given to the setter is lost: (0, 5) comes back as (0, 1), up
// to rounding.
ZrGeVector2d ZrDbGeoData::northDirection() const
{
    return {std::cos(data(this).north), std::sin(data(this).north)};
}
double ZrDbGeoData::horizontalUnitScale() const
{
    return data(this).unit;
}

Status ZrDbGeoData::setDesignPoint(const ZrGePoint3d& point)
{
    return zr::setValue(this, data(this).design, point);
}
Status ZrDbGeoData::setReferencePoint(const ZrGePoint3d& lonLatAlt)
{
    // At a pole there is no east.
    const bool isOnEarth =
        zr::isFinite(lonLatAlt) && std::abs(lonLatAlt.x) <= 180 && std::abs(lonLatAlt.y) < 90;
    return zr::change(this, isOnEarth, [&] { data(this).reference = lonLatAlt; });
}
Status ZrDbGeoData::setNorthDirection(const ZrGeVector2d& north)
{
    // Without a length there is no direction, and atan2 would pass it off as the X axis.
    const bool isDirection = std::isfinite(north.x) && std::isfinite(north.y) && !north.isZeroLength();
    return zr::change(this, isDirection, [&] { data(this).north = std::atan2(north.y, north.x); });
}
Status ZrDbGeoData::setHorizontalUnitScale(double metres)
{
    // One conversion multiplies by this and the other divides, so zero is out; a negative one
    // would turn everything round.
    return zr::change(this, std::isfinite(metres) && metres > 0, [&] { data(this).unit = metres; });
}

// Eastwards it counts by the latitude half way, else a kilometre would be off by a hand.
void ZrDbGeoData::transformToLonLatAlt(const ZrGePoint3d& point, ZrGePoint3d& lonLatAlt) const
{
    const Data& geo = data(this);
    const ZrGeVector3d way = (point - geo.design) * geo.unit;
    const ZrGeVector2d north = northDirection();
    // The share of the way that runs north, in degrees. It comes first because the next line needs
    // half of it for the latitude.
    const double up = (way.x * north.x + way.y * north.y) / degreeOfLatitude(geo.reference.y);
    // East is north turned clockwise by a quarter: (north.y, -north.x).
    const double east = (way.x * north.y - way.y * north.x) / degreeOfLongitude(geo.reference.y + up / 2);
    // The longitude isn't brought back into -180 to 180: from 179.9, a step of 0.2 gives 180.1.
    lonLatAlt = geo.reference + ZrGeVector3d(east, up, way.z);
}

void ZrDbGeoData::transformFromLonLatAlt(const ZrGePoint3d& lonLatAlt, ZrGePoint3d& point) const
{
    const Data& geo = data(this);
    const ZrGeVector3d way = lonLatAlt - geo.reference;
    const ZrGeVector2d north = northDirection();
    const double up = way.y * degreeOfLatitude(geo.reference.y);
    // The short way round the earth: from 179 to -179 the difference is -358, which becomes 2. The
    // middle latitude is the same as in the other direction, so that there and back meet.
    const double east = std::remainder(way.x, 360) * degreeOfLongitude(geo.reference.y + way.y / 2);
    point = geo.design +
            ZrGeVector3d(east * north.y + up * north.x, up * north.y - east * north.x, way.z) / geo.unit;
}

Status ZrDbGeoData::postToDb(ZrDbDatabase* drawing)
{
    if (!drawing)
        return Zorv::eNoDatabase;
    // For writing, as the attachment changes the record of model space.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing->modelSpaceId(), ZrDb::kForWrite);
    return model ? zrdbAttach(model, key, this) : model.openStatus();
}

Status zrdbGetGeoDataObjId(const ZrDbDatabase* drawing, ZrDbObjectId& id)
{
    // Cleared first, so that the id is null after each failure. A model space that can't be opened
    // also ends as eKeyNotFound.
    id = {};
    if (!drawing)
        return Zorv::eNoDatabase;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing->modelSpaceId());
    if (model)
        id = zrdbAttached(model, key);
    return id.isNull() ? Zorv::eKeyNotFound : Zorv::eOk;
}

Status zrdbGetGeoDataTransform(const ZrDbDatabase* drawing, const ZrDbDatabase* inserted,
                               ZrGeVector3d& offset, double& rotation, double& scale)
{
    ZrDbObjectId here, there;
    if (const Status status = zrdbGetGeoDataObjId(drawing, here); status != Zorv::eOk)
        return status;
    if (const Status status = zrdbGetGeoDataObjId(inserted, there); status != Zorv::eOk)
        return status;
    const ZrDbObjectPointer<ZrDbGeoData> mine(here), theirs(there);
    if (!mine || !theirs)
        return mine ? theirs.openStatus() : mine.openStatus();
    // Turns their north onto ours: with ours at 90 degrees and theirs at 0, by 90 degrees
    // counterclockwise.
    rotation = data(mine).north - data(theirs).north;
    // Theirs in metres (1) and ours in millimetres (0.001) give 1000.
    scale = data(theirs).unit / data(mine).unit;
    ZrGePoint3d onEarth, place;
    theirs->transformToLonLatAlt(theirs->designPoint(), onEarth);
    mine->transformFromLonLatAlt(onEarth, place);
    const ZrGeVector3d design = theirs->designPoint().asVector() * scale;
    // Scaling and turning come before the shift, so the shift is what still separates their design
    // point from its place here. Unturned and at scale 1, a design point at x = 10 that belongs at
    // x = 100 gives 90.
    offset = place.asVector() - ZrGeMatrix3d::rotation(rotation, {0, 0, 1}) * design;
    return Zorv::eOk;
}
