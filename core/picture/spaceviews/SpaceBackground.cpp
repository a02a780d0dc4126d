#include "spaceviews/SpaceBackground.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "graphics/words.h"
#include "pal/workers.h"
#include "regeneration/depth_picture.h"
#include "regeneration/plot_queries.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/SeenWindow.h"

namespace
{
constexpr std::uint32_t opaque = 255, rgb = 0xFFFFFF;

std::uint32_t between(std::uint32_t from, std::uint32_t to, double share)
{
    std::uint32_t mixed = 0;
    for (const int shift : {16, 8, 0}) {
        const double a = from >> shift & 255, b = to >> shift & 255;
        mixed |= static_cast<std::uint32_t>(std::lround(a + (b - a) * share)) << shift;
    }
    return mixed;
}

std::uint32_t under(std::uint32_t pixel, std::uint32_t background)
{
    const std::uint32_t alpha = pixel >> 24;
    return alpha == opaque ? pixel : opaque << 24 | between(background, pixel & rgb, alpha / 255.);
}

std::uint32_t colourOf(const ZrCmColor& colour)
{
    return colour.getRGB() & rgb;
}
} // namespace

SpaceBackground::SpaceBackground(const ZrViewport& viewport)
{
    using namespace InterfaceColour;
    const auto setting = [](unsigned property) {
        return ComplexColor::bgr(ZrApApp::theApp()->getColorSettings()->getDwordProperty(property)).word &
               rgb;
    };
    const pview& view = viewport.settings().view;
    m_colour =
        ComplexColor::bgr(viewport.display() ? viewport.display()->window().m_background : 0).word & rgb;
    if (plotgen || !styleOf(viewport).backgrounds || LookForOnce::isInForce() || !lookOf(viewport).fills)
        return;
    const bool isInPerspective = view.mode & ViewMode::Perspective;
    const bool isOnSheet = viewport.isFloating(); // there the paper shows, but for backgrounds of its own
    if (const ZrDbObjectPointer<ZrDbSolidBackground> solid(view.background); solid) {
        m_colour = colourOf(solid->colorSolid());
        m_isOwn = true;
        return;
    }
    m_isLandscape = m_isOwn = isInPerspective;
    if (const ZrDbObjectPointer<ZrDbGroundPlaneBackground> own(view.background); own) {
        m_colour = colourOf(own->colorGroundPlaneNear());
        m_isOwn = true;
        m_sky = {colourOf(own->colorSkyHorizon()), colourOf(own->colorSkyZenith())};
        m_ground = {colourOf(own->colorGroundPlaneFar()), colourOf(own->colorGroundPlaneNear())};
        m_underground = {colourOf(own->colorUndergroundHorizon()), colourOf(own->colorUndergroundAzimuth())};
        return;
    }
    if (isOnSheet) {
        m_isLandscape = m_isOwn = false;
        return;
    }
    if (!m_isLandscape) {
        const std::uint32_t usual = setting(ParallelBackground);
        m_isOwn = usual != m_colour;
        m_colour = usual;
    }
    m_sky = {setting(SkyHorizon), setting(SkyZenith)};
    m_ground = {setting(GroundHorizon), setting(GroundOrigin)};
    m_underground = {setting(UndergroundHorizon), setting(UndergroundAzimuth)};
}

std::uint32_t SpaceBackground::colourTowards(double up, bool isUnderground) const
{
    const double share = std::asin(std::min(std::abs(up), 1.)) * 2 / std::numbers::pi;
    const Gradient& half = isUnderground ? m_underground : up > 0 ? m_sky : m_ground;
    return between(half.horizon, half.end, share);
}

void SpaceBackground::layUnder(FacePixels& pixels, const SeenWindow& seen) const
{
    const auto width = static_cast<std::size_t>(pixels.width);
    const ZrGeVector3d straight =
                           seen.projection.toWorld(ZrGeVector3d(0, 0, -seen.projection.focalDistance())),
                       right = seen.projection.toWorld(ZrGeVector3d(1, 0, 0)),
                       up = seen.projection.toWorld(ZrGeVector3d(0, 1, 0));
    const bool isUnderground = seen.projection.eye().z < 0;
    zr::parallel(static_cast<std::size_t>(pixels.height), [&](std::size_t row) {
        const double y = seen.window.yMin + (pixels.height - 0.5 - static_cast<double>(row)) * seen.pixel;
        for (std::size_t column = 0; column < width; ++column) {
            std::uint32_t& pixel = pixels.colours[row * width + column];
            if (pixel >> 24 == opaque)
                continue;
            if (!m_isLandscape) {
                pixel = under(pixel, m_colour);
                continue;
            }
            const double x = seen.window.xMin + (static_cast<double>(column) + 0.5) * seen.pixel;
            const ZrGeVector3d ray = straight + right * x + up * y;
            pixel = under(pixel, colourTowards(ray.z / ray.length(), isUnderground));
        }
    });
}
