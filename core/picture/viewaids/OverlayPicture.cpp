/*
 * Shows filled and outlined areas and a label as one transient over the viewport that was current
 * when the object was made. show() stores the areas, turns the label into a picture and then adds
 * the object to the document's transient manager or updates it there; subViewportDraw() later
 * paints from what was stored. Document and window number stay fixed, while the manager is looked
 * up afresh at each use. Vertical pixels count upwards wherever the label is placed.
 */
#include "viewaids/OverlayPicture.h"

#include <algorithm>
#include <span>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "display/display_services.h"
#include "documents/ZrApDocManager.h"
#include "fonts/ZrFontHandle.h"
#include "graphics/picture_text.h"
#include "imaging/image.h"
#include "runtime/ZrPoint.h"
#include "transients/transient_kinds.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Without a current viewport the window number is 0, and show() then does nothing.
OverlayPicture::OverlayPicture(ZrGiTransientDrawingMode layer)
    : m_document(zrDocManagerPtr()->curDocument()), m_layer(layer),
      m_window(GetCurVP() ? GetCurVP()->windowNumber() : 0)
{
}

OverlayPicture::~OverlayPicture()
{
    clear();
}

ZrGiTransientManagerImp* OverlayPicture::transients() const
{
    return ZrTransientManagerService::getTransientManagerService().getTransientManager(m_document);
}

void OverlayPicture::clear()
{
    if (ZrGiTransientManagerImp* const shown = transients())
        shown->eraseTransient(this, {});
}

void OverlayPicture::show(std::vector<Area> areas, const Label& label)
{
    constexpr int first = TransientOrder::Usual - 1;
    ZrGiTransientManagerImp* const shown = transients();
    // Leaves before anything is stored, so the earlier areas and label stay as they were.
    if (!shown || !m_window)
        return;
    m_areas = std::move(areas);
    setLabel(label);
    // A further showing updates the entry that is already there instead of adding the object
    // twice.
    shown->shows(this) ? shown->updateTransient(this, {})
                       : static_cast<void>(shown->addTransient(this, m_layer, first, {m_window}));
}

namespace
{
ZrCmEntityColor inkOf(ComplexColor colour)
{
    ZrCmEntityColor ink;
    ink.setRGBM(colour.word);
    return ink;
}

void fill(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits, const TransientPoints& corners,
          const OverlayPicture::Area& area)
{
    traits.setDrawFlags(ZrGiDrawFlag::AlwaysFills | ZrGiDrawFlag::AlwaysTransparent);
    traits.setFillType(kFilled);
    traits.setTrueColor(inkOf(area.colour));
    traits.setTransparency(ZrCmTransparency(static_cast<std::uint8_t>(area.fill)));
    geometry.polygonDc(static_cast<unsigned>(corners.size()), corners.data());
}

// corners is a copy because closing the figure appends its first point again. It must not be
// empty, which subViewportDraw() sees to.
void outline(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits, TransientPoints corners,
             const OverlayPicture::Area& area)
{
    constexpr int dashes = 32;
    const bool isPale = area.ink < 255;
    traits.setDrawFlags((area.pixels > 1 ? 0 : ZrGiDrawFlag::Hairline) |
                        (isPale ? ZrGiDrawFlag::AlwaysTransparent : 0));
    traits.setLineWeight(ZrDb::kWidthInPixels, static_cast<char>(area.pixels));
    traits.setLinePattern(area.isDashed ? dashes : 0);
    traits.setTrueColor(inkOf(area.outline.value_or(area.colour)));
    // Set in both cases, since the traits may still hold the transparency that fill() or the area
    // before has left.
    traits.setTransparency(isPale ? ZrCmTransparency(static_cast<std::uint8_t>(area.ink))
                                  : ZrCmTransparency());
    if (area.isClosed)
        corners.push_back(corners.front());
    geometry.polylineDc(static_cast<unsigned>(corners.size()), corners.data());
}
} // namespace

void OverlayPicture::subViewportDraw(ZrGiViewportDraw* draw)
{
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    for (const Area& area : m_areas) {
        TransientPoints corners;
        for (const ZrGePoint2d& corner : area.corners)
            corners.emplace_back(corner.x, corner.y, 0);
        if (area.fill)
            fill(draw->geometry(), traits, corners, area);
        if (area.hasOutline && !corners.empty())
            outline(draw->geometry(), traits, std::move(corners), area);
    }
    // Drawn after the areas, so that the label lies over them.
    m_label.viewportDraw(draw);
}

namespace
{
Imvel::Image wordsInBox(const ZrString& words)
{
    const double scale = zredGetDpiScalingValue(), size = 13 * scale; // of the letters, in pixels
    const int margin = static_cast<int>(4 * scale);
    if (words.empty())
        return {};
    const ZrFontHandle& font = ZrFontHandle::ofProgram();
    const PixelRect ink = zr::inkBox(words.c_str(), font, size);
    const auto line = static_cast<int>((font.ascent() + font.descent()) * size);
    // At a scale of 1.5 size is 19.5 and margin 6. The width follows the ink of the words, the
    // height the font's ascent and descent, so the height doesn't change with the letters used.
    const int width = ink.width() + 2 * margin, height = line + margin;
    const ZrApColorSettings& colours = *ZrApAppImp::theApp()->getColorSettings();
    const unsigned opaque = 0xFF000000, paper = colours.getDwordProperty(InterfaceColour::WindowBackground),
                   text = colours.getDwordProperty(InterfaceColour::WindowText);
    Imvel::Image image(width, height, opaque | text); // the frame
    for (int y = 1; y < height - 1; ++y)
        std::fill_n(image.row(y) + 1, width - 2, opaque | paper);
    // Subtracting ink.x1 puts the leftmost ink, not the pen, at the margin.
    zr::paintText(image, words.c_str(), font, size, margin - ink.x1, margin / 2. + font.descent() * size,
                  opaque | text);
    return image;
}
} // namespace

void OverlayPicture::setLabel(const Label& label)
{
    const ZrViewport* const viewport = findvport(m_window);
    const Imvel::Image image = label.picture.isEmpty() ? wordsInBox(label.text) : label.picture;
    if (image.isEmpty() || !viewport)
        return m_label.setTransparentImage(nullptr, {});
    const int width = image.width(), height = image.height();
    const std::vector<ZrGiPixelBGRA32> pixels = pixelsOf(image);
    const ZrPoint<int> place = viewport->displayToPixel(label.place); // in the window, as its bounds are
    int left = 0, low = 0, right = 0, high = 0;
    viewport->windowBounds(left, low, right, high);
    const int wanted = label.isCentred ? place.x - width / 2 : place.x + label.away;
    // Relative to the viewport's left edge. With bounds from 100 to 500, a width of 80 and a place
    // at 450, 468 is wanted, 420 is the last that fits, and x becomes 320. A picture wider than
    // the viewport starts at 0 and runs over on the right.
    const double x = std::max(0, std::min(wanted, right - width) - left);
    const bool fitsBelow = place.y - label.away - height >= low; // else it would lie over the place
    const int wantedTop = label.isCentred ? place.y + height / 2
                          : fitsBelow     ? place.y - label.away
                                          : place.y + label.away + height;
    // The upper edge, counted from the viewport's lower one. With low at 50, a place at 100, away
    // 18 and height 40 the label doesn't fit below, as 42 is under 50; its top is wanted at 158,
    // which makes 108. The value is at least height, so the lower edge stays inside.
    const double top = std::max(height, std::min(wantedTop, high) - low);
    const ZrGiImageBGRA32 picture(static_cast<unsigned>(width), static_cast<unsigned>(height), pixels.data());
    m_label.setTransparentImage(&picture, {x, top});
    // Back in pixels of the window, as inLabel() takes them.
    m_labelCorner = {static_cast<int>(x) + left, static_cast<int>(top) + low};
}
