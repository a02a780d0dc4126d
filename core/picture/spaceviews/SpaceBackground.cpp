/*
 * Chooses what stands behind the objects of a viewport and lays it under a finished picture of
 * them. The constructor begins with the plain colour of the display and replaces it by the view's
 * own background or, where faces are filled and no paper shows, by the usual one. `layUnder` then
 * mixes that scenery into the pixels that aren't opaque.
 */
#include "spaceviews/SpaceBackground.h"

#include "application/ZrApAppImp.h"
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
#include "spaceviews/Scenery.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr std::uint32_t opaque = 255, rgb = 0xFFFFFF;

// The result is always opaque. An alpha of 128 gives the pixel a share of 128 / 255, about half.
std::uint32_t under(std::uint32_t pixel, std::uint32_t background)
{
    const std::uint32_t alpha = pixel >> 24;
    return alpha == opaque ? pixel : opaque << 24 | mixedColour(background, pixel & rgb, alpha / 255.);
}

// Without perspective there is no horizon: what the sky took the place of shows again.
ZrDbObjectId backgroundIn(const ViewportSettings& settings)
{
    const ZrDbObjectId own = settings.view.background, other = settings.otherBackground;
    const auto isSky = [](ZrDbObjectId id) { return ZrDbObjectPointer<ZrDbSkyBackground>(id); };
    if (settings.view.mode & ViewMode::Perspective || !isSky(own))
        return own;
    // If the other background is a sky as well, there is none, and the constructor goes on to the
    // usual one.
    return isSky(other) ? ZrDbObjectId() : other;
}
} // namespace

SpaceBackground::SpaceBackground(const ZrViewport& viewport)
{
    const std::uint32_t shown =
        ComplexColor::bgr(viewport.display() ? viewport.display()->window().m_background : 0).word & rgb;
    // Set first, so that each early return below leaves a scenery for `layUnder`.
    m_scenery = Scenery::plain(shown);
    if (LookForOnce::isInForce() || !styleOf(viewport).backgrounds || !VsUtil::showsBodies(&viewport))
        return;
    const pview& view = viewport.settings().view;
    if (std::unique_ptr<Scenery> own = Scenery::of(backgroundIn(viewport.settings()), shown)) {
        m_scenery = std::move(own);
        m_isOwn = true;
        return;
    }
    const bool isOnPaper = drawsForPlotter || viewport.isFloating(); // that shows
    if (isOnPaper || !lookOf(viewport).fills)
        return;
    m_isOwn = true;
    if (view.mode & ViewMode::Perspective) {
        m_scenery = Scenery::usualLandscape();
        return;
    }
    const std::uint32_t usual = ComplexColor::bgr(ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(
                                                      InterfaceColour::ParallelBackground))
                                    .word &
                                rgb;
    // If the usual colour is what the display shows anyway, the view needs no background of its
    // own.
    m_isOwn = usual != shown;
    m_scenery = Scenery::plain(usual);
}

SpaceBackground::~SpaceBackground() = default;

void SpaceBackground::layUnder(FacePixels& pixels, const SeenWindow& seen) const
{
    const auto width = static_cast<std::size_t>(pixels.width);
    const Scenery::Picture picture(pixels.width, pixels.height, seen);
    // Each row writes its own pixels only, so rows can be done at the same time; `colourAt` is
    // called from them concurrently and must not change the scenery.
    zr::parallel(static_cast<std::size_t>(pixels.height), [&](std::size_t row) {
        // Centres of pixels, with y upwards while rows run down: of 100 rows, row 0 lies at 99.5
        // and row 99 at 0.5.
        const double y = pixels.height - 0.5 - static_cast<double>(row);
        for (std::size_t column = 0; column < width; ++column) {
            std::uint32_t& pixel = pixels.colours[row * width + column];
            if (pixel >> 24 != opaque)
                pixel = under(pixel, m_scenery->colourAt(picture, static_cast<double>(column) + 0.5, y));
        }
    });
}
