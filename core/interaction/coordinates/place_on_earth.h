// Where a drawing lies on the earth, and texts of such places (GEOLATLONGFORMAT): degrees of longitude and
// latitude, and metres.
#pragma once

#include "database/open_objects.h"
#include "database/ZrDbGeoData.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

// Null: the drawing doesn't know.
ZrDbObjectPointer<ZrDbGeoData> geoDataOf(const ZrDbDatabase* drawing, ZrDb::OpenMode mode = ZrDb::kForRead);

void zredFormatLonLatAlt(const ZrGePoint3d& place, ZrString& longitude, ZrString& latitude,
                         ZrString& altitude);
// Of the design point; of the current drawing, if null. eKeyNotFound: it doesn't know.
Zorv::ErrorStatus zredGetFormatedGeoDataLonLatAlt(ZrDbDatabase* drawing, ZrString& longitude,
                                                  ZrString& latitude, ZrString& altitude);

// "latitude, longitude, altitude" of a point of the world. Empty: the drawing doesn't know.
ZrString placeOnEarth(const ZrGePoint3d& point);
