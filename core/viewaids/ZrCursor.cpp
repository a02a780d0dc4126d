#include "viewaids/ZrCursor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "commands/command_state.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "input/last_point.h"
#include "input/upacket.h"
#include "regeneration/segment_output.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "winemu/messages.h"

namespace
{
using Areas = std::vector<OverlayPicture::Area>;

ComplexColor crosshairColour()
{
    const ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
    const unsigned bgr = colours.getDwordProperty(colours.getPropIdForCrossHairColor());
    return ComplexColor::rgb(bgr & 0xFF, bgr >> 8 & 0xFF, bgr >> 16 & 0xFF);
}

// Half an arm, in pixels.
double armLength()
{
    constexpr int wholeWindow = 100, endless = 1 << 20;
    constexpr int screenWidth = 0, screenHeight = 1;
    const int size = getSysVarInt(L"CURSORSIZE", 5);
    const int screen = std::max(GetSystemMetrics(screenWidth), GetSystemMetrics(screenHeight));
    return size >= wholeWindow ? endless : std::floor(screen * size / 100.0 / 2);
}

// Along the axes of the user's coordinate system as far as they are seen, turned as the snap grid is.
std::vector<ZrGeVector2d> armDirections(const ZrViewport& viewport)
{
    constexpr double right = 0, up = 90, shallow = 30, steep = 150;
    constexpr double isometric[][2] = {{up, steep}, {shallow, steep}, {shallow, up}}; // SNAPISOPAIR
    const double straight[] = {right, up};
    const bool isIsometric = getSysVarInt(L"SNAPSTYL", 0) == 1;
    const int plane = std::clamp(getSysVarInt(L"SNAPISOPAIR", 0), 0, 2);

    std::vector<ZrGeVector2d> directions;
    for (const double degrees : isIsometric ? isometric[plane] : straight) {
        const double angle = degrees * std::numbers::pi / 180 + getSysVarReal(L"SNAPANG", 0);
        ZrGeVector3d axis(std::cos(angle), std::sin(angle), 0);
        zrdbUcs2Wcs(axis);
        axis = viewport.cvwtdv(axis);
        const double length = std::hypot(axis.x, axis.y);
        if (length > 1e-6) // else the axis points at the viewer
            directions.emplace_back(axis.x / length, axis.y / length);
    }
    return directions;
}

// Cut to what the viewport keeps of the drawing, so that far ends don't bend the line.
void addLine(Areas& areas, const ZrViewport& viewport, const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    glineseg line{{from.x, from.y, 0}, {to.x, to.y, 0}};
    if (clipvec(line, viewport))
        areas.push_back({{{line.from.x, line.from.y}, {line.to.x, line.to.y}}, crosshairColour()});
}

void addCrosshair(Areas& areas, const ZrViewport& viewport, const ZrGePoint2d& centre, double gap)
{
    const double pixel = viewport.scale().displayPerPixel, length = armLength();
    for (const ZrGeVector2d& direction : armDirections(viewport)) {
        const double free = gap / std::max(std::fabs(direction.x), std::fabs(direction.y)); // ends at the box
        for (const double side : {-pixel, pixel})
            if (free < length)
                addLine(areas, viewport, centre + direction * (side * free),
                        centre + direction * (side * length));
    }
}

void addPickBox(Areas& areas, const ZrGePoint2d& c, double half)
{
    areas.push_back({{{c.x - half, c.y - half},
                      {c.x - half, c.y + half},
                      {c.x + half, c.y + half},
                      {c.x + half, c.y - half}},
                     crosshairColour()});
}

ZrGePoint2d seen(const ZrViewport& viewport, const ZrGePoint3d& local)
{
    const ZrGePoint3d place = viewport.cvltd(local);
    return {place.x, place.y};
}

Areas shapeOf(int type, const ZrViewport& viewport, const ZrGePoint2d& centre, const ZrGePoint2d& bandEnd)
{
    Areas areas;
    if (type == CursorType::RubberBand)
        addLine(areas, viewport, seen(viewport, lastInputPoint()), bandEnd);
    if (constexpr int ofTheSystem = 1; getSysVarInt(L"CURSORTYPE", 0) == ofTheSystem)
        return areas;
    const double pixel = viewport.scale().displayPerPixel;
    const bool picksFirst = getSysVarInt(L"PICKFIRST", 1) || getSysVarInt(L"GRIPS", 0);
    const bool isPickBox = type == CursorType::PickBox || type == CursorType::PickBoxToo;
    const double box =
        isPickBox || (type == CursorType::Idle && picksFirst) ? getSysVarInt(L"PICKBOX", 3) : 0;
    if (box > 0)
        addPickBox(areas, centre, box * pixel);
    if (!isPickBox)
        addCrosshair(areas, viewport, centre, box);
    return areas;
}
} // namespace

void ZrCursor::show(int x, int y, int type)
{
    if (type != CursorType::Unchanged) {
        m_type = type;
        m_bandEnd.reset();
    }
    m_x = x;
    m_y = y;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->PointInViewport(x, y) || m_type == CursorType::SystemPointer ||
        m_type == CursorType::Nothing) {
        m_picture.reset();
        return;
    }
    if (!m_picture || m_window != viewport->windowNumber())
        m_picture = std::make_unique<OverlayPicture>();
    m_window = viewport->windowNumber();
    const ZrGePoint2d pointer = viewport->pixelToDisplay({x, y});
    m_picture->show(shapeOf(m_type, *viewport, pointer, m_bandEnd ? seen(*viewport, *m_bandEnd) : pointer));
}

void ZrCursor::leadBandTo(const ZrGePoint3d& local)
{
    if (m_type != CursorType::RubberBand)
        return;
    m_bandEnd = local;
    refresh();
}

void ZrCursor::clear()
{
    m_picture.reset();
}

void ZrCursor::refresh()
{
    if (m_picture)
        show(m_x, m_y, CursorType::Unchanged);
}

ZrCursor* currentCursor()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<ZrCursor>() : nullptr;
}

int cursorTypeFor(const upacket* packet)
{
    return packet && packet->dragKind ? packet->dragKind
           : zredCommandActive()      ? CursorType::Crosshair
                                      : CursorType::Idle;
}
