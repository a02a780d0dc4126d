/*
 * Plots one page of the current drawing. The settings give a placement in steps of the device, the
 * model or the layout is regenerated for the plotter with that placement, and a function handed
 * down by plotPage then turns the finished viewports into a page and adds it to the document.
 * Meanwhile global state changes: plot flags, fading, the current viewport and the viewports of
 * the window. Scope objects put it back, so the order in which they are declared and the blocks
 * they live in are part of the logic.
 */
#include "layouts/page_run.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "display/clip_outline.h"
#include "display/colour_palette.h"
#include "display/ZrDisplay.h"
#include "documents/field_updates.h"
#include "drawcontext/ZrGiContextImp.h"
#include "graphics/hardvrel.h"
#include "layouts/plot_document.h"
#include "layouts/plot_notifiers.h"
#include "layouts/plot_place.h"
#include "layouts/plot_scale.h"
#include "layouts/plot_style_engine.h"
#include "layouts/PlotProgressHelper.h"
#include "layouts/plotted_view.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "regeneration/fading.h"
#include "regeneration/missing_files.h"
#include "regeneration/missing_letters.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/PlotState.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "runtime/units.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/layout_viewports.h"
#include "viewports/paper_geometry.h"
#include "viewports/regen_marks.h"
#include "viewports/stored_view.h"
#include "viewports/view_state.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

using Status = Zorv::ErrorStatus;
using Settings = ZrDbPlotSettings;

namespace
{

// What a plot shows, and where: steps of the device from the corner within the margins.
struct Placement {
    DisplayRect seen; // of the drawing
    double scale = 1;
    // The bounds are inclusive, so left 0 and right 0 is one step wide. The defaults make an empty
    // placement, which is how placementOf says that there is nothing to plot.
    int left = 0, bottom = 0, right = -1, top = -1;

    bool isEmpty() const { return right < left || top < bottom; }
};

// placeOnPaper is given the room left over in each direction, which is negative where the plot is
// larger than the paper.
ZrGePoint2d offsetOnPaper(const Settings& settings, const DisplayRect& area, ZrGePoint2d room, double scale)
{
    return settings.plotCentered()
               ? offsetToCentre(area, room, scale)
               : placeOnPaper(settings, {room.x - area.width() * scale, room.y - area.height() * scale});
}

// A level or an upright line is as high or wide as one step of the device.
void widenLine(DisplayRect& area, double step)
{
    // Without this a single straight line would have no area, and placementOf would take it for
    // empty. A lone point has neither width nor height and stays as it is.
    if (area.width() == 0 && area.height() > 0) {
        area.xMin -= step / 2;
        area.xMax += step / 2;
    } else if (area.height() == 0 && area.width() > 0) {
        area.yMin -= step / 2;
        area.yMax += step / 2;
    }
}

// Pens and marks of points are larger than the extents of what they draw.
void reachOver(Placement& placed, int width, int height, int reach)
{
    // The box grows on all sides but stays on the device, from 0 to width - 1 and height - 1.
    placed.left = std::max(placed.left - reach, 0);
    placed.bottom = std::max(placed.bottom - reach, 0);
    placed.right = std::min(placed.right + reach, width - 1);
    placed.top = std::min(placed.top + reach, height - 1);
}

// Works from the drawing to the device and back: area and scale come from the validator, the scale
// is lowered for wide pens, and the offset gives a box in whole steps. The part of the drawing
// that is seen is then derived from that clipped box, so clipping and rounding don't alter the
// scale.
Placement placementOf(Settings& settings, double stepsPerUnit, double stepsPerMillimetre, bool hasPaper)
{
    ZrPlotSetValidator::Area area;
    ZrPlotSettingsManager::getInstance()->validator().calcPrintScaleOffsetsAndEffectiveArea(
        &settings, settings.plotType(), area);
    const ZrGePoint2d room = printableSize(settings);
    DisplayRect whole = area.whole;
    // This is one step of the device in units of the drawing: 10 steps a unit at the scale 0.5
    // make it 0.2.
    widenLine(whole, 1 / (stepsPerUnit * area.scale));
    // Written as negations, so a value that isn't a number is turned away as well.
    if (!(area.scale > 0) || !(whole.width() > 0) || !(whole.height() > 0))
        return {};
    const auto stepOf = [&](double place) {
        // Without it a rounding error would cost a whole step: 20.9999999 gives 21 here and not
        // 20.
        constexpr double blur = 1e-6;
        return static_cast<int>(std::floor(place * stepsPerUnit + blur));
    };
    const int width = stepOf(room.x), height = stepOf(room.y);
    double scale = area.scale;
    // Lines at both ends are on the page, as wide as they are.
    const bool reachesOver =
        settings.plotType() == Settings::kExtents && (scalesToFit(settings) || !hasPaper);
    // In units of the paper, and 0 where lines needn't reach over the edges.
    const double pen = reachesOver ? widestPen(settings) * stepsPerMillimetre / stepsPerUnit : 0;
    const double penSteps = std::ceil(pen * stepsPerUnit);
    // Makes room for the widest pen, at least one step and at most half of the scale: 12 steps on
    // a page of 1200 by 800 give 1 - 12 / 800 = 0.985.
    if (scalesToFit(settings))
        scale *= 1 - std::min(std::max(penSteps, 1.) / std::max(std::min(width, height), 2), 0.5);
    ZrGePoint2d offset = settings.plotType() == Settings::kLayout
                             ? offsetToCentre(whole, room, scale)
                             : offsetOnPaper(settings, whole, room, scale);
    // Half of a line on the left or lower edge lies outside the area, so the plot moves in by half
    // a pen.
    if (!settings.plotCentered())
        offset = {std::max(offset.x, pen / 2), std::max(offset.y, pen / 2)};
    Placement placed;
    placed.scale = scale;
    placed.left = std::max(stepOf(offset.x), 0);
    placed.bottom = std::max(stepOf(offset.y), 0);
    placed.right = std::min(stepOf(offset.x + whole.width() * scale), width - 1);
    placed.top = std::min(stepOf(offset.y + whole.height() * scale), height - 1);
    constexpr int marks = 30; // of the longer side
    // With paper the box grows by a thirtieth of the longer side, 100 steps for 3000. Without it
    // half the pen is enough, rounded up: 5 steps give 3.
    if (settings.plotType() == Settings::kExtents)
        reachOver(placed, width, height,
                  hasPaper ? std::max(width, height) / marks : static_cast<int>(penSteps + 1) / 2);
    // The inverse of the placement: step 100 at 10 steps a unit, offset 2 and scale 0.5 lies (10 -
    // 2) / 0.5 = 16 units from the start of the area.
    const auto inDrawing = [&](int step, double at, double from) {
        return from + (step / stepsPerUnit - at) / scale;
    };
    // The right and upper edges take one step more because the bounds are inclusive.
    placed.seen = {
        inDrawing(placed.left, offset.x, whole.xMin), inDrawing(placed.bottom, offset.y, whole.yMin),
        inDrawing(placed.right + 1, offset.x, whole.xMin), inDrawing(placed.top + 1, offset.y, whole.yMin)};
    return placed;
}

// What the user wants of all plots goes before what the page says.
bool plotsSeeThrough(const Settings& settings)
{
    constexpr int never = 0, asThePageSays = 1;
    const int wanted = getSysVarInt(L"PLOTTRANSPARENCYOVERRIDE");
    // At 1 the page decides. At 0 the answer is no, and at other values yes, whatever the page
    // says.
    return wanted == asThePageSays ? settings.plotTransparency() : wanted != never;
}

// Nobody edits on paper: what can't be changed now is as dark there as all else.
class NothingFaded
{
public:
    // The settings are read by the initializers, which run before the body switches them off, so
    // the destructor has something to put back.
    NothingFaded()
        : m_outsideOfEdit(zrediGetXFadeCtl()), m_references(zrediGetXDwgFadeCtl()),
          m_lockedLayers(zrediGetLayLockFadeCtl())
    {
        set(false, false, false);
    }
    ~NothingFaded() { set(m_outsideOfEdit, m_references, m_lockedLayers); }
    NothingFaded(const NothingFaded&) = delete;
    NothingFaded& operator=(const NothingFaded&) = delete;

private:
    static void set(bool outsideOfEdit, bool references, bool lockedLayers)
    {
        zrediSetXFadeCtl(outsideOfEdit);
        zrediSetXDwgFadeCtl(references);
        zrediSetLayLockFadeCtl(lockedLayers);
    }

    const bool m_outsideOfEdit, m_references, m_lockedLayers;
};

// What a page is made of, and who hears of it.
struct PlottedPage {
    // References and pointers alone, all into the running call of plotPage, so nothing may keep a
    // page beyond it.
    const Settings& settings;
    const Placement& placed;
    ZrApPlotReactorInfoImp& info;
    ZrPlPlotProgress* progress; // may be null
};

// The regeneration draws for paper while it lives, with the plot styles of the page.
class PlotScope
{
public:
    explicit PlotScope(const PlottedPage& page)
        : m_state(GetDocGlobals()->part<PlotState>()), m_context(regenContext())
    {
        drawsForPlotter = 1;
        // The provider holds a pointer to the settings, which is why the destructor takes it away
        // again.
        PlotStyleProvider::instance().setPage(&page.settings);
        m_state.set_plot(true);
        m_state.set_plot_transparency(plotsSeeThrough(page.settings));
        forgetMissingLettersOfPlot();
        forgetMissingFilesOfPlot();
        // Cleared so that an earlier interruption doesn't cancel this page. The destructor leaves
        // it as it is, because the callers read it after the scope has ended.
        regenerationState().wasInterrupted = false;
        m_state.set_vrel(ZrDisplay::curDisplay());
        m_context.setPlotReactorInfo(page.info.hasEntityReactors() ? &page.info : nullptr);
    }
    ~PlotScope()
    {
        drawsForPlotter = 0;
        PlotStyleProvider::instance().setPage(nullptr);
        m_state.set_plot(false);
        m_state.set_plot_transparency(false);
        m_state.set_vrel(nullptr);
        m_context.setPlotReactorInfo(nullptr);
    }
    PlotScope(const PlotScope&) = delete;
    PlotScope& operator=(const PlotScope&) = delete;

private:
    // As the first member it is built before the constructor's body and destroyed after the
    // destructor's, so fading is off during the whole plot state.
    const NothingFaded m_nothingFaded;
    PlotState& m_state;
    ZrGiContextImp& m_context;
};

// While it lives the user sees how much of a page is drawn: in one run, or in one for each viewport.
class DrawingProgress
{
public:
    explicit DrawingProgress(ZrPlPlotProgress* window, int runs = 1) : m_window(window), m_runs(runs)
    {
        // The function holds this, so the object may not be copied and has to remove the function
        // when it ends.
        regenerationState().progress = [this](double part) { tell(part); };
    }
    ~DrawingProgress() { regenerationState().progress = nullptr; }
    DrawingProgress(const DrawingProgress&) = delete;
    DrawingProgress& operator=(const DrawingProgress&) = delete;

    // Called after a finished run; without it the next viewport would start again from the same
    // share.
    void nextRun() { ++m_run; }

private:
    void tell(double part)
    {
        constexpr int whole = 80, step = 3; // percent; the rest is for the file
        // With 4 viewports, half of the second one gives 80 * 1.5 / 4 = 30 percent.
        const int percent = static_cast<int>(whole * (m_run + part) / m_runs);
        // The window is moved only after at least 3 percent more, and the position told never goes
        // back.
        if (m_window && percent >= m_told + step)
            m_window->setPosition(m_told = percent);
    }

    ZrPlPlotProgress* const m_window;
    const int m_runs;
    int m_run = 0, m_told = 0;
};

void show(ZrViewport& viewport, const Placement& placed)
{
    ViewportSettings& settings = viewport.settings();
    // Taken before the bounds and the height change, since the lens is corrected by the ratio of
    // the old distance to the new one.
    const double before = eyeDistance(settings.view, settings.aspectRatio);
    viewport.SetWindowBounds(placed.left, placed.bottom, placed.right, placed.top);
    settings.view.centre = placed.seen.centre();
    settings.view.height = placed.seen.height();
    // In perspective another part of the same picture is seen.
    settings.view.lensLength *= before / eyeDistance(settings.view, settings.aspectRatio);
    viewport.display()->winReopen(viewport);
    // The transform depends on the bounds and the view, so it is established after both are set.
    viewport.EstablishViewTransform();
    viewport.RecalculateScaling();
}

// Viewports of a layout have settings of their own; this is for the model, or for the objects of the sheet.
void setShading(ZrViewport& viewport, const Settings& settings)
{
    // Hiding on the page goes before its shading. A sheet that isn't hidden keeps what its
    // viewport has.
    if (settings.plotHidden())
        viewport.setShadePlot(ZrDbViewport::kHidden);
    else if (settings.modelType())
        viewport.setShadePlot(settings.shadePlot(), settings.shadePlotId());
}

using Write = std::function<Status(const ZrDisplay& display, const std::vector<int>& viewports)>;

bool wasInterrupted()
{
    return regenerationState().wasInterrupted;
}

// A viewport that nobody sees shows the model as the plot does.
Status drawModel(const PlottedPage& page, const Write& write)
{
    const Settings& settings = page.settings;
    const ZrViewport* const shown = GetCurVP();
    const OverrideCurrentVp current;
    // The work is done on a copy, so the view in the user's window isn't altered.
    ZrViewport unseen(*shown);
    unseen.InitInvisibleViewport();
    // Frees the viewport on the way out, whether the page was written or cancelled. It is declared
    // after the viewport and therefore runs before that is destroyed.
    const ZrScopeGuard end([] {}, [&] { unseen.FreeInvisibleViewport(); });
    // The view has to be complete before show, which starts from its lens and replaces its centre
    // and height.
    usePlottedView(settings, unseen.settings());
    setShading(unseen, settings);
    show(unseen, page.placed);
    // Limits the regeneration to the unseen viewport, so the others aren't drawn for the plotter.
    const GenerationListScope drawn({&unseen});
    {
        // The block ends the plotter state and the notifications before the page is written; the
        // unseen viewport and its display list are still there for that.
        const PlotScope plots(page);
        const ZrApPlotViewportNotifier told(page.info);
        const DrawingProgress progress(page.progress);
        regenerate(What::View);
    }
    return wasInterrupted() ? Zorv::eCancelled : write(*unseen.display(), {unseen.index()});
}

// While it lives, the viewports of a layout may show a page. Then the window is as it was, and nothing of it
// has to be drawn anew.
class WindowSetAside
{
public:
    // Updates are suppressed in the initializer, before the viewports are copied and the drawing
    // is set aside. The former setting is kept for the destructor.
    explicit WindowSetAside(ZrDisplay& display)
        : m_display(display), m_wasSuppressed(display.suppressUpdateDisplay(true))
    {
        for (ZrViewport* each = windlist; each; each = each->next())
            m_viewports.push_back({each, std::make_unique<ZrViewport>(*each), each->regenMarks()});
        display.SetDrawingAside();
    }
    ~WindowSetAside()
    {
        m_display.BringDrawingBack();
        for (const Kept& each : m_viewports) // first all: windows are cut where the sheet ends
            *each.viewport = *each.before;
        for (const Kept& each : m_viewports) {
            // Clipping and updating are done with the viewport in question as the current one.
            const OverrideCurrentVp current(each.viewport);
            each.viewport->ClipViewport();
            each.viewport->regenMarks() = each.marks;
            m_display.winReopen(*each.viewport);
            m_display.winUpdate(*each.viewport);
        }
        applyNonRectVPClips();
        // Last, so that the half restored window isn't shown.
        m_display.suppressUpdateDisplay(m_wasSuppressed);
    }
    WindowSetAside(const WindowSetAside&) = delete;
    WindowSetAside& operator=(const WindowSetAside&) = delete;

private:
    struct Kept {
        // Points into the list of the window, so no viewport in it may be removed while this is
        // kept.
        ZrViewport* viewport;
        std::unique_ptr<ZrViewport> before;
        RegenMarks marks;
    };
    ZrDisplay& m_display;
    const bool m_wasSuppressed;
    std::vector<Kept> m_viewports;
};

// Applications that hear of objects are told in which viewport each is drawn.
void drawOneByOne(const PlottedPage& page)
{
    placeViewports();
    // Counted beforehand, since the progress has to know how many runs share the 80 percent.
    int viewports = 0;
    for (ALLVISWNDSIterHelper each; !each.done(); each.next())
        ++viewports;
    DrawingProgress progress(page.progress, viewports);
    for (ALLVISWNDSIterHelper each; !each.done() && !page.info.isCancelled(); each.next()) {
        // Made anew in each round, so that it begins and ends with one viewport.
        const ZrApPlotViewportNotifier told(page.info);
        regenerate(What::Viewport);
        // The interruption isn't answered from here; drawLayout asks for it again after the plot
        // scope has ended.
        if (wasInterrupted())
            return;
        progress.nextRun();
    }
}

void drawTogether(const PlottedPage& page)
{
    const DrawingProgress progress(page.progress);
    regenerate(What::All);
}

// For a moment the window is as large as the page; users see nothing of it.
Status drawLayout(const PlottedPage& page, const Write& write)
{
    const EachViewportShown all;
    ZrViewport& sheet = *swinddata;
    ZrDisplay& display = *sheet.display();
    // Has to exist before show changes the sheet, and lasts until write has returned, because the
    // page is read from this display.
    const WindowSetAside window(display);
    {
        // The sheet is current only while it is placed; the regeneration works with the viewport
        // that was current before.
        const OverrideCurrentVp current(&sheet);
        setShading(sheet, page.settings);
        show(sheet, page.placed);
    }
    {
        const PlotScope plots(page);
        page.info.hasEntityReactors() ? drawOneByOne(page) : drawTogether(page);
    }
    if (wasInterrupted())
        return Zorv::eCancelled;
    // The index for the sheet goes first, followed by the viewports that are on screen.
    std::vector<int> viewports{ZrDisplay::kSheetIndex};
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (each->isOnScreen())
            viewports.push_back(each->index());
    return write(display, viewports);
}

// True where the page has to be turned by 180 degrees. A quarter turn isn't counted, and three
// quarters are.
bool isUpsideDown(const Settings& settings)
{
    return settings.plotRotation() == Settings::kHalfTurn ||
           settings.plotRotation() == Settings::kThreeQuarterTurn;
}

// White, unless the device file says otherwise: red + 256 green + 65536 blue.
void setPaper(HardVrel& page, const ZrPlPlotConfig& device)
{
    constexpr int white = 0xFFFFFF;
    ZrGfxWin window;
    // The mask keeps the 24 bits of the colour, whatever else the number holds.
    window.m_background = static_cast<std::uint32_t>(device.customNumber(L"Background_Color", white) & white);
    // The palette is chosen for the background, so the background has to be set first.
    std::ranges::copy(colourPaletteOn(window.m_background), window.m_palette);
    page.setPaper(window);
}

PageSheet pageSheetOf(const Settings& settings)
{
    const Sheet sheet = sheetOf(settings);
    const double unit = millimetresPerUnit(settings);
    // The title is this name up to its last dot: Floor.1.dwg gives Floor.1, and a name without a
    // dot is used whole.
    const ZrString drawing = getSysVarString(L"DWGNAME");
    return {.width = sheet.size.x * unit,
            .height = sheet.size.y * unit,
            .left = sheet.lowMargins.x * unit,
            .bottom = sheet.lowMargins.y * unit,
            .isUpsideDown = isUpsideDown(settings),
            .title = drawing.substr(0, drawing.rfind(L'.')),
            .drawing = plotsAllSheets() ? drawing : ZrString(),
            .source = getSysVarString(L"DWGPREFIX") + drawing,
            .drawn = {}};
}

// As the plot lies.
DisplayRect turned(const DisplayRect& area, Settings::PlotRotation rotation)
{
    // A quarter turn maps x and y to -y and x: an area from 0, 0 to 4, 3 becomes one from -3, 0 to
    // 0, 4. Low and high change places wherever the sign does.
    switch (rotation) {
    case Settings::kQuarterTurn: return {-area.yMax, area.xMin, -area.yMin, area.xMax};
    case Settings::kHalfTurn: return {-area.xMax, -area.yMax, -area.xMin, -area.yMin};
    case Settings::kThreeQuarterTurn: return {area.yMin, -area.xMax, area.yMax, -area.xMin};
    default: return area;
    }
}

PlottedLayout layoutOf(const Settings& settings, const ZrPlPlotConfig& device, const Placement& placed,
                       double stepsPerInch)
{
    PlottedLayout layout;
    // The layout is the one that owns the current space, so this holds for the model as well as
    // for a sheet.
    layout.id = ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->currentSpaceId());
    layout.isModel = settings.modelType();
    layout.what = whatToPlot(settings, placed.scale);
    layout.how = howToPlot(settings, device, stepsPerInch);
    layout.device = settings.getPlotCfgName();
    layout.media = settings.getCanonicalMediaName();
    // Besides answering, this leaves what is plotted and how in the state of the document.
    PlotState& state = GetDocGlobals()->part<PlotState>();
    state.what() = layout.what;
    state.how() = layout.how;
    return layout;
}

PlottedSheet sheetOf(const Settings& settings, const Placement& placed, double stepsPerUnit)
{
    // Inches for each step of the device: at 300 steps an inch a left bound of 150 becomes 0.5.
    const double step = inchesPerUnit(settings) / stepsPerUnit;
    return {turned(placed.seen, settings.plotRotation()),
            sheetOnLayout(settings).printable,
            {placed.left * step, placed.bottom * step}};
}

// A viewport over all others that shows the printable area in units of the paper.
class WholeSheet
{
public:
    WholeSheet(const ZrGePoint2d& room, int width, int height) : m_viewport(*GetCurVP())
    {
        m_viewport.InitInvisibleViewport();
        ViewportSettings& settings = m_viewport.settings();
        settings.view = {};
        // Centre and height make the view run from 0, 0 to the size of the printable area, so one
        // unit drawn is one unit on paper.
        settings.view.centre = {room.x / 2, room.y / 2};
        settings.view.height = room.y;
        // The height isn't zero here, because plotPage has already turned away an empty placement.
        settings.aspectRatio = room.x / room.y;
        m_viewport.SetWindowBounds(0, 0, width - 1, height - 1);
        m_viewport.display()->winReopen(m_viewport);
        m_viewport.EstablishViewTransform();
        m_viewport.RecalculateScaling();
    }
    ~WholeSheet() { m_viewport.FreeInvisibleViewport(); }
    WholeSheet(const WholeSheet&) = delete;
    WholeSheet& operator=(const WholeSheet&) = delete;

    int draw(ZrGiDrawable& drawable) // answers its index
    {
        constexpr int seen = 1;
        // Only this viewport receives the drawable; the plotted ones stay as they were drawn.
        const GenerationListScope alone({&m_viewport});
        ZrDisplay& display = *m_viewport.display();
        display.OpenSegment(0, kMainMode, 0, seen, SegmentHints::Entity);
        ZrGiContextImp context(DrawingPlace{.mode = kMainMode});
        context.draw(&drawable);
        display.CloseSegment(kMainMode);
        return m_viewport.index();
    }

private:
    // Declared before the viewport and so destroyed after it: the former current viewport comes
    // back when this one is freed.
    const OverrideCurrentVp m_current;
    ZrViewport m_viewport;
};

// Until the user presses Escape, or a button of the window that shows how it gets on.
struct Patience {
    const ZrPlPlotProgress* const window; // null: there is none
    bool isOver = false;                  // Escape is told only once
};
bool goesOn(void* data)
{
    auto& patience = *static_cast<Patience*>(data);
    const ZrPlPlotProgress* const window = patience.window;
    // Once over, it stays over and nothing is asked again. plotPage reads the flag afterwards to
    // tell a cancelled page from a failed one.
    patience.isOver = patience.isOver ||
                      (window && (window->plotCancelStatus() != ZrPlPlotProgress::kPlotGoesOn ||
                                  window->sheetCancelStatus() != ZrPlPlotProgress::kSheetGoesOn)) ||
                      zrdbHostApplicationServices()->userBreak(false);
    return !patience.isOver;
}

} // namespace

// Needs a current drawing, a current viewport and a device with a configuration, otherwise the
// answer is eBadArgument, as it is for an empty placement. Up to that point info has not been
// touched and no notifier has been told.
Status plotPage(Settings& settings, const ZrPlPlotConfig& device, PlotDocument& document,
                ZrApPlotReactorInfoImp& info, ZrPlPlotProgress* progress, ZrGiDrawable* over)
{
    if (!curDwg || !GetCurVP() || !device.plotConfig())
        return Zorv::eBadArgument;
    // Done before the placement is measured and the page is drawn, as new texts can change both.
    updateFields(curDwg, FieldContext::Plot);
    PageSheet paper = pageSheetOf(settings);
    const bool isInPixels = settings.plotPaperUnits() == Settings::kPixels;
    // A device with 300 steps an inch has 11.81 a millimetre.
    const double ofDevice = resolutionOf(device) / zr::inch; // steps a millimetre
    const double steps = isInPixels ? ofDevice : document.resolutionFor(paper, ofDevice);
    // The sizes in paper are in millimetres, whereas stepsPerUnit below counts for units of the
    // page. With inches, 10 steps a millimetre are 254 a unit. A page in pixels has one step a
    // unit in both.
    paper.stepsPerUnit = isInPixels ? 1 : steps;
    const double stepsPerUnit = isInPixels ? 1 : steps * millimetresPerUnit(settings);
    const Placement placed = placementOf(settings, stepsPerUnit, steps, document.hasPaper());
    if (placed.isEmpty())
        return Zorv::eBadArgument;
    // The bounds are inclusive, so the far edges lie one step further.
    paper.drawn = {double(placed.left), double(placed.bottom), placed.right + 1., placed.top + 1.};
    const ZrGePoint2d room = printableSize(settings);
    const auto pixels = [&](double length) { return static_cast<int>(std::lround(length * stepsPerUnit)); };

    Patience patience{progress};
    // Called by drawModel and drawLayout when the regeneration is done, while their viewports
    // still exist.
    const Write write = [&](const ZrDisplay& display, const std::vector<int>& viewports) {
        if (!goesOn(&patience))
            return Zorv::eCancelled;
        // Pens follow the scale of the plot only on a layout whose settings ask for it.
        const double weights = settings.scaleLineweights() && !isTileModeOn() ? placed.scale : 1;
        // Declared before the page and so destroyed after it, as the page is still painted from
        // this viewport while the document adds it.
        std::optional<WholeSheet> last;
        std::vector<int> all = viewports;
        if (over)
            all.push_back(last.emplace(room, pixels(room.x), pixels(room.y)).draw(*over));
        HardVrel page(display, all, pixels(room.x), pixels(room.y), steps * weights);
        setPaper(page, device);
        page.SetLwtDisplay(settings.printLineweights());
        page.EnableDisableMergeControl(device.mergesLines());
        // Painting asks the same patience as above, so Escape works during the writing too.
        page.setInterrupt(goesOn, &patience);
        const bool isWritten = document.add(page, paper);
        // A page that isn't written counts as cancelled if the user's patience is over, and as a
        // failure of the target otherwise.
        return isWritten ? Zorv::eOk : patience.isOver ? Zorv::eCancelled : Zorv::eNoAccess;
    };
    // The notifiers are built from info, so the layout and the sheet are set just before each.
    // They end in reverse order, the sheet before the layout.
    info.setLayout(layoutOf(settings, device, placed, std::round(steps * zr::inch)));
    const ZrApPlotLayoutNotifier layout(info);
    info.setSheet(sheetOf(settings, placed, stepsPerUnit));
    const ZrApPlotLayoutSheetNotifier sheet(info);
    const PlottedPage page{settings, placed, info, progress};
    PlotProgressHelper::SetPlotStatus(PlotProgressHelper::kPlots, progress);
    const Status status = isTileModeOn() ? drawModel(page, write) : drawLayout(page, write);
    // A cancellation that came through info keeps the status it has; other outcomes are entered
    // here, before the notifiers end.
    if (status == Zorv::eOk)
        PlotProgressHelper::SetPlotStatus(PlotProgressHelper::kEnds, progress);
    else if (!info.isCancelled())
        info.setStatus(status == Zorv::eCancelled ? ZrApPlotReactorInfo::kCancelled
                                                  : ZrApPlotReactorInfo::kFailed);
    return status;
}
