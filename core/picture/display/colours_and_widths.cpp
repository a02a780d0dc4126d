// How colours and lineweights of the drawing appear on the screen.
#include <algorithm>
#include <cmath>
#include <memory>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "display/colour_palette.h"
#include "display/default_weights.h"
#include "display/display_services.h"
#include "display/private/display_members.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "gi/lineweight.h"
#include "imaging/colour_words.h"
#include "regeneration/plot_queries.h"
#include "runtime/units.h"
#include "settings/preference_block.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// Stands for colour 0 in SetHighlightColor and SetDragEffect. GetHighlightColor compares with this
// very value to give 0 back, so setting and reading have to share it.
constexpr ComplexColor ownColours(ComplexColor::None << 24);
} // namespace

void ZrDisplay::setBackground(std::uint32_t colour)
{
    const ColourPalette palette = colourPaletteOn(colour);
    // All 256 entries are replaced, since each may depend on the background. Palette and
    // background must both be in the window before NotifyLogicalPaletteChange hands it to Vrel.
    std::ranges::copy(palette, m->window.m_palette);
    m->window.m_background = palette[0];
    NotifyLogicalPaletteChange();
}

void ZrDisplay::NotifyLogicalPaletteChange()
{
    Vrel::NotifyLogicalPaletteChange(&m->window);
    UpdateAllViewportsBackgroundColor();
}

void ZrDisplay::UpdateAllViewportsBackgroundColor()
{
    constexpr int wholeWindow = 0;
    // The window keeps 0x00BBGGRR, while Vrel is given red and blue exchanged: 0x00FF0000 goes
    // there as 0x000000FF.
    Vrel::SetViewportBackgroundColor(wholeWindow, zr::swapRedAndBlue(m->window.m_background));
    // The viewport list is that of the current drawing, so any other display gets only its window
    // colour here. The loop asks for GetCurVP() and thus relies on the iterator making each
    // viewport current in turn.
    if (curDisplay() == this)
        for (ALLWNDSIterHelper each; !each.done(); each.next())
            UpdateViewportBackgroundColor(*GetCurVP());
}

// A sheet lies below the viewports on it, what is drawn on it may lie above them: it has an index for each.
void ZrDisplay::UpdateViewportBackgroundColor(const ZrViewport& viewport)
{
    // A closed viewport has index -1 and index 0 is the whole window: neither is a viewport's own
    // place.
    if (viewport.index() < 1)
        return;
    const std::uint32_t colour = zr::swapRedAndBlue(m->window.m_background);
    Vrel::SetViewportBackgroundColor(viewport.index(), colour, isTileModeOn());
    if (!isTileModeOn() && viewport.isPaperspace())
        Vrel::SetViewportBackgroundColor(kSheetIndex, colour);
}

static void setDefaultWeight(ZrDisplay& display)
{
    constexpr double usualScale = 10;
    display.SetDefaultLineweightIndex(
        static_cast<int>(zrgiLineWeightToIndex(static_cast<ZrDb::LineWeight>(getSysVarInt(L"LWDEFAULT")))));
    // The setting counts in tenths: 25 gives a factor of 2.5 and 10 gives 1. Without the test, 0
    // would shrink all widths to nothing.
    const int scale = prefs().LWDISPLAY; // 0: nobody has chosen one
    display.SetAnnotationalLwtScaleFactor(scale ? scale / usualScale : 1);
}

template <class Change> static void onEachDisplay(Change change)
{
    // The caller owns the iterator. Documents without a display are passed over, so a change never
    // gets a null one.
    const std::unique_ptr<ZrApDocumentIterator> each(zrDocManagerPtr()->newZrApDocumentIterator());
    for (; !each->done(); each->step()) {
        const ZrRgDisplay* const shown = zrediGetZrRgDoc(each->document())->display();
        if (ZrDisplay* const display = shown ? shown->display() : nullptr)
            change(*display);
    }
}

void showDefaultWeights()
{
    onEachDisplay(setDefaultWeight);
}

void ZrDisplay::updateLineWeightSettings()
{
    setDefaultWeight(*this);
    constexpr double pixelsPerInch = 96; // of a usual screen
    // Widths belong to the screen only in model space, and only while setupLineweightUseStyles has
    // not asked for those of the drawing. On a sheet the transform is left alone here, as
    // updateLineweightTransform sets it from the plot scale.
    const bool areOfScreen = isTileModeOn() && !m->usesDrawingWidths;
    Vrel::SetLinewtsAreAnnotational(areOfScreen);
    // With 25.4 millimetres to the inch this is 96 / 25.4, about 3.78 pixels for each millimetre
    // of lineweight.
    if (areOfScreen) // not at the scale of the sheet that was shown last
        Vrel::SetLwtToDeviceUnitsTransform(pixelsPerInch / zr::inch);
    Vrel::SetLwtDisplay(getSysVarInt(L"LWDISPLAY") != 0);
}

void ZrDisplay::setupLineweightUseStyles(bool on)
{
    // In these cases the flag keeps the value it had. Switching off elsewhere only clears it,
    // because recomputeLineweightScale then returns at once; updateLineWeightSettings sets the
    // screen's widths.
    if (inPlot() || inPlotPreview() || !isTileModeOn())
        return;
    m->usesDrawingWidths = on;
    recomputeLineweightScale();
}

void ZrDisplay::recomputeLineweightScale()
{
    const ZrViewport* const viewport = GetCurVP();
    // The transform holds for the whole display, so it can fit the zoom of just one viewport.
    if (!m->usesDrawingWidths || !viewport || zredNumberOfViewports() != 1)
        return;
    Vrel::SetLinewtsAreAnnotational(false);
    // A drawing unit counts as an inch here: at 0.01 units per pixel it is 100 pixels long, and a
    // millimetre of lineweight becomes 100 / 25.4, about 3.94 pixels.
    Vrel::SetLwtToDeviceUnitsTransform(1 / viewport->scale().displayPerPixel / zr::inch);
    Vrel::SetLwtDisplay(true);
}

void updateLineweightTransform(ZrDisplay& display, const ZrViewport& sheet)
{
    const ZrDbObjectPointer<ZrDbLayout> layout(
        ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId()));
    // Without a layout the transform stays as it was.
    if (!layout)
        return;
    constexpr double least = 1e-6;
    double paper = 1, drawn = 1; // one is as long as the other
    if (layout->useStandardScale())
        layout->getStdScale(paper);
    else
        layout->getCustomPrintScale(paper, drawn);
    // Neither a zero divisor nor a scale of zero or less may reach the division below; 1 takes
    // their place. At 1:2 on millimetre paper the scale is 0.5, so a millimetre covers 2 drawing
    // units, which are 4 pixels at 0.5 units per pixel.
    const double scale = std::abs(drawn) < least ? 1 : paper / drawn;
    const double millimetre = layout->plotPaperUnits() == ZrDbPlotSettings::kInches ? 1 / zr::inch : 1;
    display.SetLwtToDeviceUnitsTransform(millimetre / (scale > least ? scale : 1) /
                                         sheet.scale().displayPerPixel);
}

void ZrDisplay::SetHighlightColor(int colour, bool)
{
    Vrel::SetHighlightColor(colour == 0 ? ownColours : ComplexColor::index(colour));
}

int ZrDisplay::GetHighlightColor() const
{
    const ComplexColor colour = Vrel::GetHighlightColor();
    return colour == ownColours ? 0 : colour.paletteIndex();
}

void ZrDisplay::SetSelectionEffect(bool glows)
{
    setHighlightStyle(glows ? kHighlightGlow : kHighlightSelected);
}

void ZrDisplay::setHighlightStyle(ZrGiHighlightStyle style)
{
    // Kept apart from the effect, because several styles may end as kDashed and the effect could
    // not tell which was set.
    m->highlightStyle = style;
    SetUsualHighlight(style == kHighlightGlow           ? kGlow
                      : style == kHighlightUnderPointer ? kThickDashed
                                                        : kDashed);
}

ZrGiHighlightStyle ZrDisplay::highlightStyle() const
{
    return m->highlightStyle;
}

void ZrDisplay::SetDragEffect(int colour)
{
    Vrel::SetDragEffect(colour == 0 ? ownColours : ComplexColor::index(colour));
}

void fitDrawingsToWindows()
{
    onEachDisplay([](ZrDisplay& display) { display.OnScreenResize(ZrDisplay::kScreenMode); });
}

static void showLooks()
{
    onEachDisplay([](ZrDisplay& display) {
        display.followSettings();
        display.UpdateDisplay();
    });
}

// Initialising this constant registers the followers. The chain goes on only while each
// registration answers true. LWDEFAULT reaches the displays of all documents, LWDISPLAY just the
// current one.
[[maybe_unused]] static const bool followsSettings =
    whenVariableChanges(L"IMAGEHLT", showLooks) && whenVariableChanges(L"IMAGEDRAGPREVIEW", showLooks) &&
    whenVariableChanges(L"LINESMOOTHING", showLooks) && whenVariableChanges(L"SELECTIONEFFECT", showLooks) &&
    whenVariableChanges(L"SELECTIONEFFECTCOLOR", showLooks) && whenVariableChanges(L"DRAGCOLOR", showLooks) &&
    whenVariableChanges(L"LWDEFAULT", showDefaultWeights) && whenVariableChanges(L"LWDISPLAY", [] {
        if (ZrDisplay* const display = ZrDisplay::curDisplay())
            display->updateLineWeightSettings();
    });
