// A pin in each viewport where the drawing knows its place on the earth (GEOMARKERVISIBILITY).
#pragma once

#include <memory>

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

// Called while the pointer is over the pin, in place of the usual hint. One for each document; null: none.
class ZrPropertyToolTipInfo;
using GeoMarkerTooltipCallback = void (*)(ZrPropertyToolTipInfo* /*null*/);
GeoMarkerTooltipCallback zredGetGeoMarkerTooltipCallback();
void zredSetGeoMarkerTooltipCallback(GeoMarkerTooltipCallback callback);

void zredUpdateGeoMarker(bool hide); // in all viewports of the current drawing

void startGeographicMarkers();
void stopGeographicMarkers();
