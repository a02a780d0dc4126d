/*
 * Finds the user's colours for what lies over a viewport and cuts lines to its sheet. The context
 * from colourContext selects a setting, which entityColourFor splits into red, green and blue.
 * addLine takes a finished colour and appends to the caller's list.
 */
#include "viewaids/overlay_lines.h"

#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "regeneration/segment_output.h"

ZrViewport::Context colourContext(const ZrViewport& viewport)
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    const bool fillsWindow = globals && globals->isViewportMaximized();
    return viewport.isFloating() && !fillsWindow ? ZrViewport::PaperSpace : viewport.context();
}

unsigned settingFor(ZrViewport::Context context, unsigned first)
{
    // The third context has the last of the five settings, so it reads first + 4.
    constexpr unsigned places[] = {0, 1, 4, 2, 3}; // by context
    return ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(first + places[context]);
}

unsigned backgroundFor(ZrViewport::Context context)
{
    using namespace InterfaceColour;
    constexpr unsigned backgrounds[] = {ModelBackground, LayoutBackground, BlockEditorBackground,
                                        ParallelBackground, ParallelBackground}; // by context
    return ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(backgrounds[context]);
}

ZrCmEntityColor entityColourFor(const ZrViewport& viewport, unsigned first)
{
    constexpr int redShift = 0, greenShift = 8, blueShift = 16;
    // Red is the lowest byte: 0xFF8000 gives red 0, green 128, blue 255.
    const unsigned bgr = settingFor(colourContext(viewport), first);
    const auto part = [&](int shift) { return static_cast<std::uint8_t>(bgr >> shift); };
    ZrCmEntityColor colour;
    colour.setRGB(part(redShift), part(greenShift), part(blueShift));
    return colour;
}

OverlayPicture::Area* addLine(OverlayAreas& areas, const ZrViewport& viewport, const ZrGePoint2d& from,
                              const ZrGePoint2d& to, ComplexColor colour)
{
    glineseg line{{from.x, from.y, 0}, {to.x, to.y, 0}};
    if (!clipToSheet(line, viewport))
        return nullptr;
    // The result points into the vector. Adding another area may move them all, so callers must
    // finish with it before that.
    OverlayPicture::Area& drawn = areas.emplace_back(
        OverlayPicture::Area{{{line.from.x, line.from.y}, {line.to.x, line.to.y}}, colour});
    drawn.isClosed = false; // else the way back would fill the gaps of a dashed one
    return &drawn;
}
