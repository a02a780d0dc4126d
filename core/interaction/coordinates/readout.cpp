/*
 * Makes the coordinates text that follows the pointer: a place on earth, a distance and angle from
 * the last point, or plain x, y and z, depending on COORDS. blcart keeps the point shown last and
 * the column widths with the document, and answers false when there is nothing new to write. A
 * document can have its own callback for writing places on earth.
 */
#include "coordinates/readout.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "coordinates/CDig.h"
#include "coordinates/place_on_earth.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "requests/DocumentInput.h"
#include "requests/typed_places.h"
#include "requests/upacket.h"
#include "runtime/ZrString.h"
#include "variables/system_variables.h"

namespace
{
// Columns only grow, so that the text doesn't jump about under the user's eyes.
struct Readout {
    // Empty until a text was made, so the first point is never taken for one already shown.
    std::optional<ZrGePoint3d> shown;
    std::size_t firstColumn = 0;
    std::size_t secondColumn = 0;
};

void fill(ZrString& text, std::size_t& column)
{
    // Growing the column first keeps the subtraction from going below zero. A text of 6 in a
    // column of 8 gets two blanks.
    column = std::max(column, text.size());
    text += ZrString(column - text.size(), L' ');
}

// The point goes on from the last one: with a line to the pointer, or with an object that the command draws.
bool showsDistance(const upacket* packet)
{
    constexpr int polarWhileDrawing = 2;
    constexpr short rubberBand = 2;
    return getSysVarInt(L"COORDS") == polarWhileDrawing && packet &&
           (packet->dragKind == rubberBand || documentInput()->orthoApplies);
}
} // namespace

namespace
{
struct OwnFormat {
    GeoCoordFormatCallback callback = nullptr;
};

// Empty: the drawing doesn't know its place.
ZrString onEarth(const ZrGePoint3d& point)
{
    ZrGePoint3d world;
    // The geographic data needs world coordinates, while the callback is given the point in those
    // of the user.
    cvutw(point.data(), world.data());
    const GeoCoordFormatCallback format = zredGetGeoCoordFormatStatusLineCallback();
    const auto geo = geoDataOf(curDwg);
    if (!format || !geo)
        return placeOnEarth(world);
    // Starts empty: a callback that writes nothing makes blcart go on to ordinary coordinates.
    wchar_t text[300] = L"";
    ZrGePoint3d place;
    geo->transformToLonLatAlt(world, place);
    format(text, std::size(text), point, place);
    return text;
}
} // namespace

GeoCoordFormatCallback zredGetGeoCoordFormatStatusLineCallback()
{
    return GetDocGlobals() ? GetDocGlobals()->part<OwnFormat>().callback : nullptr;
}

void zredSetGeoCoordFormatStatusLineCallback(GeoCoordFormatCallback callback)
{
    if (GetDocGlobals())
        GetDocGlobals()->part<OwnFormat>().callback = callback;
}

bool blcart(ZrString& text, upacket* packet)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !ZrDisplay::curDisplay())
        return false;
    auto& readout = globals->part<Readout>();
    ZrGePoint3d point = getTentativePointInUcs(packet);
    static const ZrDocGlobals* shownFor = nullptr; // all drawings share the line
    // The exchange stands first so that it runs on each call that gets here. After a change of
    // drawing the line still has the other one's text, and must be written even if the point is
    // the same.
    if (std::exchange(shownFor, globals) == globals && readout.shown == point)
        return false;
    readout.shown = point;

    constexpr int asPlaceOnEarth = 3;
    // Without a place on earth this falls through to x, y and z.
    if (getSysVarInt(L"COORDS") == asPlaceOnEarth)
        if (text = onEarth(point); !text.empty())
            return true;
    const bool isDistance = showsDistance(packet);
    if (!isDistance && isPlaneLent()) { // as it would be typed
        cvutl(point.data(), point.data());
        point = typedFromLocal(point);
    }
    if (isDistance) {
        ZrGePoint3d last;
        // The last point is kept in local coordinates and must be brought into the user's before
        // the two are subtracted.
        cvltu(csps->lastPoint, last.data());
        const ZrGeVector3d way = point - last;
        // The length is in space but the angle lies in the XY plane: a way of 3,4,0 gives 5 and
        // the angle of atan2(4, 3).
        text = ZrString::format(L"%.12q0<", way.length());
        fill(text, readout.firstColumn);
        text += ZrString::format(L"%.12q2, ", std::atan2(way.y, way.x));
    } else {
        text = ZrString::format(L"%.12q0, ", point.x);
        fill(text, readout.firstColumn);
        text += ZrString::format(L"%.12q0, ", point.y);
    }
    // Measured from the start of the line, so this width includes the first column.
    fill(text, readout.secondColumn);
    // With a distance too, this is the z of the point itself, not the difference.
    text += ZrString::format(L"%.12q0", point.z);
    return true;
}

void forgetReadout()
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<Readout>() = {};
}
