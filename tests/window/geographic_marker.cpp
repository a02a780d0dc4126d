/*
 * Places a drawing on the earth and checks the marker in the picture, the texts for longitude and
 * latitude, and the readout at the pointer. The first test stores the data through the fixture's
 * helper and then compares pictures, and its later steps build on that same data. The second hands
 * coordinates straight to the formatter and needs no data in the drawing.
 */
#include "window/geographic_marker.h"

#include <cwchar>

#include "coordinates/place_on_earth.h"
#include "coordinates/readout.h"
#include "database/open_objects.h"
#include "database/ZrDbGeoData.h"
#include "support/Drafting.h"
#include "support/pixels.h"

class GeographicMarker : public Drafting
{
protected:
    void placeOnEarth(const ZrGePoint3d& lonLatAlt)
    {
        auto* const geo = new ZrDbGeoData;
        geo->setReferencePoint(lonLatAlt);
        ASSERT_EQ(geo->postToDb(database()), Zorv::eOk);
        geo->close();
        zredUpdateGeoMarker(false);
    }
};

TEST_F(GeographicMarker, ShowsWhereTheDrawingLies)
{
    type("ZOOM\nC\n0,0\n10\n");
    const Imvel::Image empty = picture();
    placeOnEarth({7.5, 47.5, 300});
    const Imvel::Image marked = picture();
    EXPECT_NE(marked, empty);
    type("GEOMARKERVISIBILITY\n0\n");
    EXPECT_EQ(picture(), empty);
    type("U\n");
    EXPECT_EQ(picture(), marked);

    type("LATITUDE\n-12.25\n");
    ZrString longitude, latitude, altitude;
    ASSERT_EQ(zredGetFormatedGeoDataLonLatAlt(nullptr, longitude, latitude, altitude), Zorv::eOk);
    EXPECT_EQ(latitude, L"-12°15'0.0000\"");

    type("COORDS\n3\nZOOM\nC\n0,0\n10\n");
    move({600, 400});
    ZrString shown;
    inApplication([&] {
        forgetReadout();
        EXPECT_TRUE(blcart(shown, nullptr));
    });
    // The pointer need not hit latitude -12.25 exactly, so the beginning alone is compared: 12°14'
    // and 12°15' both fit.
    EXPECT_NE(shown.find(L"-12°1"), ZrString::npos) << zr::toUtf8(shown);
    inApplication([&] { // a module has words of its own
        zredSetGeoCoordFormatStatusLineCallback(
            [](wchar_t* text, unsigned long, const ZrGePoint3d&, const ZrGePoint3d& place) {
                std::wcscpy(text, place.y < 0 ? L"south" : L"north");
            });
        forgetReadout();
        EXPECT_TRUE(blcart(shown, nullptr));
        EXPECT_EQ(shown, L"south");
    });
}

TEST_F(GeographicMarker, RoundsSecondsUpToWholeMinutes)
{
    ZrString longitude, latitude, altitude;
    // The longitude lacks 1e-10 degrees, or 0.00000036 seconds, of 11. Four decimals would make
    // that 60.0000 seconds, so the carry has to run through the minutes into the degrees. The
    // latitude lacks 0.036 seconds and stays at 59.9640.
    zredFormatLonLatAlt({10.9999999999, 10.99999, 5}, longitude, latitude, altitude);
    EXPECT_EQ(longitude, L"11°0'0.0000\"");
    EXPECT_EQ(latitude, L"10°59'59.9640\"");
    type("GEOLATLONGFORMAT\n0\n");
    zredFormatLonLatAlt({-122.5, 1, 0}, longitude, latitude, altitude);
    EXPECT_EQ(longitude, L"-122.5000");
}
