/*
 * Turns points of a drawing into texts of longitude, latitude and altitude. The geographic data of
 * the drawing is opened first, then it transforms the point, and zredFormatLonLatAlt writes the
 * three numbers. Without such data the callers get an error status or an empty text.
 */
#include "coordinates/place_on_earth.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "coordinates/message_names.h"
#include "database/unit_texts.h"
#include "database/ZrDbDatabase.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

ZrDbObjectPointer<ZrDbGeoData> geoDataOf(const ZrDbDatabase* drawing, ZrDb::OpenMode mode)
{
    ZrDbObjectId id;
    // The status isn't needed: an id that stays null opens nothing, and callers test the pointer.
    zrdbGetGeoDataObjId(drawing, id);
    return ZrDbObjectPointer<ZrDbGeoData>(id, mode);
}

namespace
{
ZrString number(double value)
{
    constexpr int decimal = 2;
    ZrString text;
    zrdbRToS(value, text, decimal, -1);
    return text;
}

// 122.5: 122°30'0". Rounded first, or 60 seconds would be shown.
ZrString inMinutesAndSeconds(double angle)
{
    const double parts = std::pow(10, getSysVarInt(L"LUPREC"));
    // Works without the sign in whole seconds: 122.5 gives 441000, so 7350 minutes, which are 122
    // degrees and 30 minutes with 0 seconds left.
    const double seconds = halvesUp(std::abs(angle) * 3600, parts);
    const int minutes = static_cast<int>(seconds / 60);
    // The sign is written apart, because -0.5 has 0 whole degrees and would lose it.
    return ZrString::format(rcCoreMsg(Message::DegreesMinutesSeconds), angle < 0 ? L"-" : L"", minutes / 60,
                            minutes % 60, number(seconds - minutes * 60.0).c_str());
}
} // namespace

void zredFormatLonLatAlt(const ZrGePoint3d& place, ZrString& longitude, ZrString& latitude,
                         ZrString& altitude)
{
    const auto degrees = getSysVarInt(L"GEOLATLONGFORMAT") ? inMinutesAndSeconds : number;
    // The transformed point has the longitude in x and the latitude in y.
    longitude = degrees(place.x);
    latitude = degrees(place.y);
    altitude = number(place.z);
}

Zorv::ErrorStatus zredGetFormatedGeoDataLonLatAlt(ZrDbDatabase* drawing, ZrString& longitude,
                                                  ZrString& latitude, ZrString& altitude)
{
    const auto geo = geoDataOf(drawing ? drawing : static_cast<ZrDbDatabase*>(curDwg));
    if (!geo)
        return Zorv::eKeyNotFound;
    ZrGePoint3d place;
    geo->transformToLonLatAlt(geo->designPoint(), place);
    zredFormatLonLatAlt(place, longitude, latitude, altitude);
    return Zorv::eOk;
}

ZrString placeOnEarth(const ZrGePoint3d& point)
{
    const auto geo = geoDataOf(curDwg);
    if (!geo)
        return {};
    ZrGePoint3d place;
    geo->transformToLonLatAlt(point, place);
    ZrString longitude, latitude, altitude;
    zredFormatLonLatAlt(place, longitude, latitude, altitude);
    // Latitude goes first here, in reverse of the parameters above.
    return latitude + L", " + longitude + L", " + altitude;
}
