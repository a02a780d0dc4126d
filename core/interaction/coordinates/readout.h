// The coordinates that the status line shows for the pointer.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"

class ZrString;

bool blcart(ZrString& text, upacket* packet); // false: they are as before
void forgetReadout();                         // whatever comes next is shown

// Writes places on the earth in its own way, for COORDS 3: the user's point, and its longitude and latitude
// in degrees with metres. One for each document; null: as usual.
using GeoCoordFormatCallback = void (*)(wchar_t* text, unsigned long size, const ZrGePoint3d& point,
                                        const ZrGePoint3d& place);
GeoCoordFormatCallback zredGetGeoCoordFormatStatusLineCallback();
void zredSetGeoCoordFormatStatusLineCallback(GeoCoordFormatCallback callback);
