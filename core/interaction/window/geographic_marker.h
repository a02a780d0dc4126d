// A pin in each viewport where the drawing knows its place on the earth, and texts of such places
// (GEOMARKERVISIBILITY, GEOLATLONGFORMAT).
#pragma once

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"
#include "viewports/GsTransient.h"

class ZrGeoMarkerIPMonitor;

class ZrGeoMarkerDraw : public GsTransient
{
    ZR_RX_MEMBERS(ZrGeoMarkerDraw)

public:
    explicit ZrGeoMarkerDraw(ZrViewport* viewport = nullptr);
    ~ZrGeoMarkerDraw() override;

    static bool isGeoMarkerEnabled(const ZrViewport* viewport);

    bool enabled() const override { return isGeoMarkerEnabled(viewport()); }
    bool syncToViewport(ZrViewport* viewport) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    std::unique_ptr<ZrGeoMarkerIPMonitor> m_tip;
};

void zredUpdateGeoMarker(bool hide); // in all viewports of the current drawing

// Degrees of longitude and latitude, and metres.
void zredFormatLonLatAlt(const ZrGePoint3d& place, ZrString& longitude, ZrString& latitude,
                         ZrString& altitude);
// Where the design point of a drawing lies; of the current one, if null. eKeyNotFound: it doesn't know.
Zorv::ErrorStatus zredGetFormatedGeoDataLonLatAlt(ZrDbDatabase* drawing, ZrString& longitude,
                                                  ZrString& latitude, ZrString& altitude);

// "latitude, longitude, altitude" of a point of the world. Empty: the drawing doesn't know.
ZrString placeOnEarth(const ZrGePoint3d& point);

void startGeographicMarkers();
void stopGeographicMarkers();
