#include "viewaids/SnapMarker.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "regeneration/segment_output.h"
#include "snapping/DizuDive.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
using Figure = std::vector<std::vector<ZrGePoint2d>>; // closed lines; the marker's half size is 1

ComplexColor colourOf(unsigned property)
{
    const unsigned bgr = ZrApApp::theApp()->getColorSettings()->getDwordProperty(property);
    return ComplexColor::rgb(bgr & 0xFF, bgr >> 8 & 0xFF, bgr >> 16 & 0xFF);
}

std::vector<ZrGePoint2d> regular(int corners, double radius, double start = 0)
{
    std::vector<ZrGePoint2d> points;
    for (int i = 0; i < corners; ++i) {
        const double angle = start + 2 * std::numbers::pi * i / corners;
        points.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
    }
    return points;
}

Figure figureOf(int snapMode)
{
    constexpr double diagonal = std::numbers::sqrt2, up = std::numbers::pi / 2;
    constexpr int round = 24;
    const std::vector<ZrGePoint2d> square{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    const std::vector<ZrGePoint2d> rising{{-1, -1}, {1, 1}}, falling{{-1, 1}, {1, -1}};
    switch (snapMode) {
    case SnapMode::Midpoint: return {regular(3, 4.0 / 3, up)};
    case SnapMode::Centre:
    case SnapMode::GeometricCentre: return {regular(round, 1.2)};
    case SnapMode::Node: return {regular(round, 1.2), rising, falling};
    case SnapMode::Quadrant: return {regular(4, diagonal)};
    case SnapMode::Intersection: return {rising, falling};
    case SnapMode::ApparentIntersection: return {square, rising, falling};
    case SnapMode::Insertion:
        return {{{-1, 1}, {0.3, 1}, {0.3, 0.3}, {1, 0.3}, {1, -1}, {-0.3, -1}, {-0.3, -0.3}, {-1, -0.3}}};
    case SnapMode::Perpendicular:
        return {{{-1, 1}, {-1, -1}}, {{-1, -1}, {1, -1}}, {{-1, 0}, {0, 0}}, {{0, 0}, {0, -1}}};
    case SnapMode::Tangent: return {regular(round, 1), {{-1, 1.1}, {1, 1.1}}};
    case SnapMode::Nearest: return {{{-1, 1}, {1, 1}, {-1, -1}, {1, -1}}};
    default: return {square};
    }
}
using Areas = std::vector<OverlayPicture::Area>;

void addFigure(Areas& areas, const ZrViewport& viewport, const Figure& figure, const ZrGePoint3d& local,
               double pixels)
{
    const ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
    const ComplexColor colour = colourOf(colours.getPropIdForSnapMarkerColor());
    const ZrGePoint3d place = viewport.cvltd(local);
    const double size = pixels * viewport.scale().displayPerPixel;
    for (const std::vector<ZrGePoint2d>& line : figure) {
        OverlayPicture::Area& area = areas.emplace_back();
        area.colour = colour;
        for (const ZrGePoint2d& corner : line)
            area.corners.emplace_back(place.x + corner.x * size, place.y + corner.y * size);
    }
}

void addPath(Areas& areas, const ZrViewport& viewport, const SnapPicture::Path& way)
{
    constexpr double farAway = 1e4; // pixels
    const ZrGePoint3d start = viewport.cvltd(way.from), place = viewport.cvltd(way.to);
    const double length = std::hypot(place.x - start.x, place.y - start.y);
    if (length == 0)
        return;
    const double reach = farAway * viewport.scale().displayPerPixel / length;
    glineseg path{{start.x, start.y, 0},
                  {start.x + (place.x - start.x) * reach, start.y + (place.y - start.y) * reach, 0}};
    if (!clipvec(path, viewport))
        return;
    const ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
    OverlayPicture::Area& line = areas.emplace_back();
    line.corners = {{path.from.x, path.from.y}, {path.to.x, path.to.y}};
    line.colour = colourOf(colours.getPropIdForATrackVecColor());
    line.isDashed = true;
}
} // namespace

void SnapMarker::show(SnapPicture picture)
{
    constexpr double figureSize = 6, crossSize = 3; // half, in pixels
    const Figure cross{{{-1, 0}, {1, 0}}, {{0, -1}, {0, 1}}};
    m_picture = std::move(picture);
    const ZrViewport* const viewport = GetCurVP();
    Areas areas;
    if (viewport) {
        for (const SnapPicture::Path& path : m_picture.paths)
            addPath(areas, *viewport, path);
        for (const ZrGePoint3d& place : m_picture.crosses)
            addFigure(areas, *viewport, cross, place, crossSize);
        if (m_picture.snapMode)
            addFigure(areas, *viewport, figureOf(m_picture.snapMode), m_picture.place, figureSize);
    }
    clear();
    if (areas.empty())
        return;
    m_overlay = std::make_unique<OverlayPicture>();
    m_overlay->show(areas);
}

void SnapMarker::refresh()
{
    if (m_overlay)
        show(SnapPicture(m_picture));
}

SnapMarker* currentSnapMarker()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<SnapMarker>() : nullptr;
}
