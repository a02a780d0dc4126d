/*
 * Gives the colour behind the objects for a place in a picture. Scenery::of opens a background as
 * one kind after another and hands its settings to the painter for that kind; usualLandscape and
 * plain make painters without a background object. The painters copy the settings they need, so
 * the background may be closed afterwards, and colourAt changes nothing in them. Landscape and Sky
 * ask Picture::towards which way a pixel looks, while Bands and Photograph work from its place in
 * the picture.
 */
#include "spaceviews/Scenery.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "graphics/words.h"
#include "imaging/jpeg.h"
#include "imaging/pictures.h"
#include "spaceviews/SeenWindow.h"
#include "viewports/suns.h"

namespace
{
// Keeps the three colour bytes; whatever a colour word holds above them must not reach the pixels.
constexpr std::uint32_t rgb = 0xFFFFFF;

std::uint32_t colourOf(const ZrCmColor& colour)
{
    return colour.getRGB() & rgb;
}

class Plain final : public Scenery
{
public:
    explicit Plain(std::uint32_t colour) : m_colour(colour) {}
    std::uint32_t colourAt(const Picture&, double, double) const override { return m_colour; }

private:
    const std::uint32_t m_colour;
};

class Landscape final : public Scenery
{
public:
    struct Half {
        std::uint32_t horizon, end; // straight above, or below
    };
    Landscape(const Half& sky, const Half& ground, const Half& underground)
        : m_sky(sky), m_ground(ground), m_underground(underground)
    {
    }
    std::uint32_t colourAt(const Picture& picture, double x, double y) const override
    {
        const double up = picture.towards(x, y).z;
        // The angle from the horizon as a share of a right angle: up = 0.5 is 30 degrees, which
        // gives 1/3. Rounding can make a unit vector's z slightly more than 1, where asin has no
        // value, hence the min.
        const double share = std::asin(std::min(std::abs(up), 1.)) * 2 / std::numbers::pi;
        // An eye below the ground sees the underground colours wherever it looks, even upwards.
        const Half& half = picture.isUnderground() ? m_underground : up > 0 ? m_sky : m_ground;
        return mixedColour(half.horizon, half.end, share);
    }

private:
    const Half m_sky, m_ground, m_underground;
};

class Bands final : public Scenery
{
public:
    explicit Bands(const ZrDbGradientBackground& own)
        : m_bottom(colourOf(own.colorBottom())), m_middle(colourOf(own.colorMiddle())),
          m_top(colourOf(own.colorTop())), m_horizon(std::clamp(own.horizon(), 0., 1.)),
          m_half(std::clamp(own.height(), 0., 1.) / 2), m_sine(std::sin(own.rotation())),
          m_cosine(std::cos(own.rotation()))
    {
    }
    std::uint32_t colourAt(const Picture& picture, double x, double y) const override
    {
        const double width = picture.width(), height = picture.height();
        // How far the picture reaches along the turned direction of the bands, so that `at` runs
        // from 0 to 1 between opposite corners. Unturned, in a picture 100 high, y = 75 gives 0.5
        // + 25 / 100 = 0.75.
        const double whole = width * std::abs(m_sine) + height * std::abs(m_cosine);
        const double at = 0.5 + ((y - height / 2) * m_cosine - (x - width / 2) * m_sine) / whole;
        // Without a middle band two colours remain, and the division below would be by zero.
        if (m_half == 0)
            return mixedColour(m_bottom, m_top, at);
        // Distance from the horizon in half bands: with the horizon at 0.5 and a height of 0.5,
        // m_half is 0.25, and at = 0.75 gives 1, the pure top colour. Beyond that the colour stays
        // the same.
        const double way = (at - m_horizon) / m_half;
        return way < 0 ? mixedColour(m_middle, m_bottom, std::min(-way, 1.))
                       : mixedColour(m_middle, m_top, std::min(way, 1.));
    }

private:
    const std::uint32_t m_bottom, m_middle, m_top;
    const double m_horizon, m_half, m_sine, m_cosine;
};

class Photograph final : public Scenery
{
public:
    // The initializers read m_picture and not `picture`, which is empty once moved from. The
    // members must therefore stay declared in this order: m_picture, then m_turn, then the sizes.
    Photograph(const ZrDbImageBackground& own, std::shared_ptr<const zr::SharedPicture> picture,
               std::uint32_t beside)
        : m_picture(std::move(picture)), m_turn(zr::photoTurn(m_picture->turn)),
          m_width(m_turn.isAcross() ? m_picture->height : m_picture->width),
          m_height(m_turn.isAcross() ? m_picture->width : m_picture->height), m_beside(beside),
          m_fits(own.fitToScreen()), m_keepsShape(own.maintainAspectRatio()), m_isTiled(own.useTiling()),
          m_offset(own.xOffset(), own.yOffset()), m_scale(own.xScale(), own.yScale())
    {
    }
    std::uint32_t colourAt(const Picture& picture, double x, double y) const override
    {
        const ZrGeVector2d pixel = sizeOfPixel(picture);
        const zr::PixelLevel& level = levelFor(std::min(pixel.x, pixel.y));
        // Place in the upright photograph as shares of its size, from its middle, which lies in
        // the middle of the picture but for the offset. The turn then leads to the stored column
        // and row; rows are stored from the top, y counts from below.
        const double right = 0.5 + (x - picture.width() / 2. - m_offset.x) / (m_width * pixel.x) - m_turn.x,
                     up = 0.5 + (y - picture.height() / 2. - m_offset.y) / (m_height * pixel.y) - m_turn.y;
        double column = right * m_turn.rowX + up * m_turn.rowY,
               row = 1 - right * m_turn.upX - up * m_turn.upY;
        if (m_isTiled) {
            // Leaves the fraction, also left of and above the first tile: -0.25 becomes 0.75.
            column -= std::floor(column);
            row -= std::floor(row);
        }
        // Exactly 1 would already read past the last column or row. Put as a negation, the test
        // also turns away NaN.
        if (!(column >= 0 && column < 1 && row >= 0 && row < 1))
            return m_beside;
        // Row and column are each cut to whole numbers before they are combined. In a level 4 wide
        // and 2 high, row 0.6 and column 0.3 give 1 * 4 + 1 = 5.
        const auto place =
            static_cast<std::size_t>(row * level.height) * static_cast<std::size_t>(level.width) +
            static_cast<std::size_t>(column * level.width);
        return level.pixels[place] & rgb;
    }

private:
    // Of the photograph, in those of the view.
    ZrGeVector2d sizeOfPixel(const Picture& picture) const
    {
        // The sign of a scale doesn't count, and the least size keeps colourAt from dividing by
        // zero.
        if (!m_fits)
            return {std::max(std::abs(m_scale.x), 1e-6), std::max(std::abs(m_scale.y), 1e-6)};
        const double x = picture.width() / m_width, y = picture.height() / m_height;
        // The greater factor makes the photograph cover the whole picture, cutting off what is too
        // much: 400 by 200 in 800 by 600 gives 2 and 3, so it is shown 1200 by 600.
        return m_keepsShape ? ZrGeVector2d(std::max(x, y), std::max(x, y)) : ZrGeVector2d(x, y);
    }
    const zr::PixelLevel& levelFor(double pixel) const
    {
        // Counts on levels that halve in size, the largest first, and on there being at least one.
        // A pixel size of 0.2 goes to 0.4 and 0.8, so it takes level 2 if there is one, else the
        // last.
        std::size_t level = 0;
        for (; pixel <= 0.5 && level + 1 < m_picture->levels.size(); pixel *= 2)
            ++level;
        return m_picture->levels[level];
    }

    const std::shared_ptr<const zr::SharedPicture> m_picture;
    const zr::PhotoTurn& m_turn;
    const double m_width, m_height; // as it stands upright
    const std::uint32_t m_beside;
    const bool m_fits, m_keepsShape, m_isTiled;
    const ZrGeVector2d m_offset, m_scale;
};

// By day it is blue, and red round a low sun. Below the horizon lies plain ground.
class Sky final : public Scenery
{
public:
    explicit Sky(const ZrGeVector3d& sun) : m_sun(sun)
    {
        constexpr double duskEnds = -0.2, dayBegins = 0.25; // sines of the sun's height
        // A sun on the horizon (z = 0) gives 0.2 / 0.45, about 0.44 of full day. The glow is
        // strongest then and gone once the sun stands 0.25 above or below.
        m_day = std::clamp((sun.z - duskEnds) / (dayBegins - duskEnds), 0., 1.);
        m_glow = std::clamp(1 - std::abs(sun.z) / dayBegins, 0., 1.);
    }
    std::uint32_t colourAt(const Picture& picture, double x, double y) const override
    {
        constexpr std::uint32_t zenith = 0x2F65A8, horizon = 0xC9DDF2, night = 0x0A0F1E, dusk = 0xF09A4A,
                                ground = 0x6B6A62, sunlight = 0xFFF8E0;
        constexpr double disc = 0.9998, halo = 0.95; // cosines of angles from the sun
        const ZrGeVector3d towards = picture.towards(x, y);
        // Returns before the sun is painted, so neither its disc nor its halo shows against the
        // ground. At night a quarter of the ground's colour remains.
        if (towards.z <= 0)
            return mixedColour(night, ground, 0.25 + 0.75 * m_day);
        // The root brings the zenith's colour further down: at z = 0.25 it already has half.
        const double height = std::sqrt(towards.z), beside = towards.dotProduct(m_sun);
        std::uint32_t colour = mixedColour(night, mixedColour(horizon, zenith, height), m_day);
        colour = mixedColour(colour, dusk, m_glow * (1 - height) * std::max(beside, 0.));
        if (beside > disc)
            return sunlight;
        // The cube keeps the halo faint until close to the disc: halfway between the two cosines
        // it has 1/8 of the sunlight.
        return beside > halo ? mixedColour(colour, sunlight, std::pow((beside - halo) / (disc - halo), 3))
                             : colour;
    }

private:
    const ZrGeVector3d m_sun;
    double m_day, m_glow;
};
} // namespace

// Mixes each channel by itself, rounding to the nearest: 0x000000 and 0xFF8000 at 0.5 give
// 0x804000. The share has to lie in 0 to 1; beyond it a channel could leave its eight bits and
// spoil its neighbours.
std::uint32_t mixedColour(std::uint32_t from, std::uint32_t to, double share)
{
    std::uint32_t mixed = 0;
    for (const int shift : {16, 8, 0}) {
        const double a = from >> shift & 255, b = to >> shift & 255;
        mixed |= static_cast<std::uint32_t>(std::lround(a + (b - a) * share)) << shift;
    }
    return mixed;
}

// m_straight leads from the eye to the middle of the view at the focal distance, where steps in
// display units along m_right and m_up have their true proportion to it.
Scenery::Picture::Picture(int width, int height, const SeenWindow& seen)
    : m_width(width), m_height(height), m_left(seen.window.xMin), m_bottom(seen.window.yMin),
      m_pixel(seen.pixel),
      m_straight(seen.projection.toWorld(ZrGeVector3d(0, 0, -seen.projection.focalDistance()))),
      m_right(seen.projection.toWorld(ZrGeVector3d(1, 0, 0))),
      m_up(seen.projection.toWorld(ZrGeVector3d(0, 1, 0))), m_isUnderground(seen.projection.eye().z < 0)
{
}

ZrGeVector3d Scenery::Picture::towards(double x, double y) const
{
    // With m_left = -2 and pixels of 0.01, x = 300 lies 1 display unit to the right of the
    // straight ray.
    const ZrGeVector3d ray = m_straight + m_right * (m_left + x * m_pixel) + m_up * (m_bottom + y * m_pixel);
    return ray / ray.length();
}

std::unique_ptr<Scenery> Scenery::of(ZrDbObjectId background, std::uint32_t beside)
{
    if (const ZrDbObjectPointer<ZrDbSolidBackground> solid(background); solid)
        return plain(colourOf(solid->colorSolid()));
    if (const ZrDbObjectPointer<ZrDbGradientBackground> gradient(background); gradient)
        return std::make_unique<Bands>(*gradient);
    if (const ZrDbObjectPointer<ZrDbSkyBackground> sky(background); sky)
        return std::make_unique<Sky>(towardsSun(sky->sunId()));
    if (const ZrDbObjectPointer<ZrDbImageBackground> image(background); image) {
        // A background without a file name is not looked up at all and ends as null, just like a
        // picture that isn't found.
        const ZrString file = image->activeFileName();
        auto picture = file.empty() ? nullptr : zr::shownPicture({file}, {.isOpaque = true});
        return picture ? std::make_unique<Photograph>(*image, std::move(picture), beside) : nullptr;
    }
    const ZrDbObjectPointer<ZrDbGroundPlaneBackground> ground(background);
    if (!ground)
        return nullptr;
    // Each half takes its horizon first, so the far colour of the ground comes before the near
    // one, which lies straight below.
    return std::make_unique<Landscape>(
        Landscape::Half{colourOf(ground->colorSkyHorizon()), colourOf(ground->colorSkyZenith())},
        Landscape::Half{colourOf(ground->colorGroundPlaneFar()), colourOf(ground->colorGroundPlaneNear())},
        Landscape::Half{colourOf(ground->colorUndergroundHorizon()),
                        colourOf(ground->colorUndergroundAzimuth())});
}

// Reads the settings at the time of the call; a landscape made earlier keeps its old colours.
std::unique_ptr<Scenery> Scenery::usualLandscape()
{
    using namespace InterfaceColour;
    const auto half = [](unsigned horizon, unsigned end) {
        const auto setting = [](unsigned property) {
            return ComplexColor::bgr(ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(property))
                       .word &
                   rgb;
        };
        return Landscape::Half{setting(horizon), setting(end)};
    };
    return std::make_unique<Landscape>(half(SkyHorizon, SkyZenith), half(GroundHorizon, GroundOrigin),
                                       half(UndergroundHorizon, UndergroundAzimuth));
}

std::unique_ptr<Scenery> Scenery::plain(std::uint32_t colour)
{
    return std::make_unique<Plain>(colour);
}
