/*
 * Draws the paper of a layout beneath all else on the sheet: the filled surroundings, a soft
 * shadow and the dashed frame of the printable area, together in one display segment. showPaper
 * gathers what the picture depends on in a Look, compares it with the one kept in the sheet's
 * regen marks, and has Drawer build a new segment only if something differs or the old one is no
 * longer lowest. TidyBackgroundScope takes shadow and margins away for as long as it lives,
 * through a counter that lookOf reads, and draws the background again at both ends.
 */
#include "viewports/current_paper.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "display/ZrDisplay.h"
#include "regeneration/unseen_views.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewaids/grid.h"
#include "viewports/paper_geometry.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{

// A count and not a flag, so that scopes can lie inside one another: the background stays tidy
// until the last has ended.
int tidied = 0; // by so many

constexpr ComplexColor black = ComplexColor::rgb(0, 0, 0), white = ComplexColor::rgb(255, 255, 255);

// Everything that the picture depends on.
struct Look {
    SheetBorders sheet;
    DisplayRect kept;                // the part of the drawing whose picture is kept
    std::vector<DisplayRect> parked; // viewports that lie beside the paper, or reach over its edge
    double pixel = 0;                // display units
    ComplexColor around = ComplexColor::rgb(138, 138, 138), margins = black;
    bool showsAround = false, showsMargins = false, showsShadow = false;

    bool showsAnything() const { return showsAround || showsMargins || showsShadow; }
    // Every member is compared, so a new one that changes the picture needs no further code to
    // have it redrawn.
    bool operator==(const Look&) const = default;
};

// The regen marks hold this without its type; showPaper and removePaper cast it back unchecked, so
// nothing else may be stored there.
struct ShownPaper {
    Look look;
    Vrel::Segment segment = 0;
};

// Lines on dark paper are white.
void takeColours(Look& look)
{
    // The highest bit of each colour byte. Paper counts as dark only if all three are below 128:
    // 0x7F7F7F gives white lines, 0x800000 leaves them black.
    constexpr unsigned anyBright = 0x808080;
    ZrApAppImp* const application = ZrApAppImp::theApp();
    const ZrApColorSettings* const settings = application ? application->getColorSettings() : nullptr;
    if (!settings)
        return;
    look.around = ComplexColor::bgr(settings->getDwordProperty(InterfaceColour::Paper));
    if (!(settings->getDwordProperty(InterfaceColour::LayoutBackground) & anyBright))
        look.margins = white;
}

// Who needs a viewport only at times leaves it beside the paper, and sees there what it shows.
std::vector<DisplayRect> parkedViewports(const DisplayRect& paper)
{
    std::vector<DisplayRect> parked;
    // The sheet's own viewport gets a null id, which opens nothing, and so is passed over. A
    // viewport clipped to another outline is left out as well, since its box would not tell what
    // it covers.
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (const ZrDbObjectPointer<ZrDbViewport> entity(each->isPaperspace() ? ZrDbObjectId()
                                                                              : each->vportEntityId());
            entity && !entity->isNonRectClipOn()) {
            const ZrGePoint3d centre = entity->centerPoint();
            const auto area = DisplayRect::around({centre.x, centre.y}, entity->width(), entity->height());
            if (!paper.contains(area))
                parked.push_back(area);
        }
    return parked;
}

// What is left of areas beside the others.
std::vector<DisplayRect> without(std::vector<DisplayRect> areas, const std::vector<DisplayRect>& others)
{
    for (const DisplayRect& other : others) {
        std::vector<DisplayRect> left;
        for (const DisplayRect& area : areas) {
            const DisplayRect shared = area.sharedWith(other);
            if (shared.width() <= 0 || shared.height() <= 0) {
                left.push_back(area);
                continue;
            }
            // Strips of full width below and above the shared part, then what is left at its
            // sides. A square from 0 to 10 less one from 4 to 6 gives two of 10 by 4 and two of 4
            // by 2: 96 of 100. Some may be empty, so callers skip those without width or height.
            left.insert(left.end(), {{area.xMin, area.yMin, area.xMax, shared.yMin},
                                     {area.xMin, shared.yMax, area.xMax, area.yMax},
                                     {area.xMin, shared.yMin, shared.xMin, shared.yMax},
                                     {shared.xMax, shared.yMin, area.xMax, shared.yMax}});
        }
        areas = std::move(left);
    }
    return areas;
}

// None: there is no sheet yet, or somebody else changes the layout now.
std::optional<Look> lookOf(const ZrViewport& viewport)
{
    constexpr int turnsPlots = 1; // as older programs did, which showed no paper
    const ZrDbObjectPointer<ZrDbLayout> layout(
        ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId()));
    if (!layout || !hasPaper(*layout))
        return {};
    // Margins and shadow need both conditions; the filled surroundings don't, and stay while the
    // background is tidy.
    const bool isModern = getSysVarInt(L"PLOTROTMODE") > turnsPlots && !isBackgroundTidy();
    Look look;
    look.sheet = sheetOnLayout(*layout);
    look.kept = viewport.scale().sheet;
    look.parked = parkedViewports(look.sheet.paper);
    // Part of the look because the shadow is measured in pixels: after a zoom it must be drawn
    // again.
    look.pixel = viewport.scale().displayPerPixel;
    look.showsAround = prefs().ShowPrintBorder;
    look.showsMargins = isModern && prefs().ShowPaperMargins;
    look.showsShadow = isModern && prefs().ShowPaperBackground;
    takeColours(look);
    return look;
}

class Drawer
{
public:
    Drawer(ZrDisplay& display, const ZrViewport& viewport, const Look& look)
        : m_display(display), m_viewport(viewport), m_look(look)
    {
    }

    // All that isn't paper.
    void fillAround() const
    {
        const DisplayRect &all = m_look.kept, &paper = m_look.sheet.paper;
        // Paper may reach beyond the kept part. With 0 to 100 kept and paper from 20 to 150, the
        // right edge becomes 100 and the strip beside it has no width; unclamped it would turn
        // inside out.
        const auto clampedX = [&](double x) { return std::clamp(x, all.xMin, all.xMax); };
        const auto clampedY = [&](double y) { return std::clamp(y, all.yMin, all.yMax); };
        const double left = clampedX(paper.xMin), right = clampedX(paper.xMax);
        const double bottom = clampedY(paper.yMin), top = clampedY(paper.yMax);
        for (const DisplayRect& part : without({{all.xMin, all.yMin, all.xMax, bottom},
                                                {all.xMin, top, all.xMax, all.yMax},
                                                {all.xMin, bottom, left, top},
                                                {right, bottom, all.xMax, top}},
                                               m_look.parked))
            if (part.width() > 0 && part.height() > 0)
                m_display.AddFillRegion(m_viewport.index(), 4, corners(part).xy, m_look.around, kMainMode, {},
                                        {});
    }

    // Lines around the paper, the innermost as dark as any. Viewports that reach out there lie above it.
    void drawShadow() const
    {
        // One strength for each line, and each line lies one pixel farther out than the one
        // before. On surroundings of 138 the first becomes 138 * 209 / 255, rounded to 113, and
        // the last 137.
        constexpr int strengths[] = {46, 38, 30, 24, 18, 12, 8, 5, 2}; // of 255
        const ComplexColor below = m_look.showsAround ? m_look.around : white;
        // It can't be zero: a line without any thickness would count as empty, so a parked
        // viewport couldn't cut it and drawLine would drop it.
        const double hair = m_look.pixel * 1e-6; // so thin that both its sides are one
        for (int i = 0; i < static_cast<int>(std::size(strengths)); ++i) {
            const double out = i * m_look.pixel;
            const DisplayRect& paper = m_look.sheet.paper;
            const double left = paper.xMin - out, bottom = paper.yMin - out, right = paper.xMax + out,
                         top = paper.yMax + out;
            for (const DisplayRect& line : without({{left, bottom, right, bottom + hair},
                                                    {left, top, right, top + hair},
                                                    {left, bottom, left + hair, top},
                                                    {right, bottom, right + hair, top}},
                                                   m_look.parked))
                drawLine(line, darkened(below, strengths[i]));
        }
    }

    void drawMargins() const
    {
        constexpr std::uint32_t dashed = 3 << 10 | VrelLineAttributes::hairline, seeThrough = 2u << 24 | 102;
        m_display.AddPolyline(m_viewport.index(), 5, corners(m_look.sheet.printable).xy, m_look.margins,
                              kMainMode, dashed, seeThrough);
    }

private:
    struct Corners {
        int xy[10];
    };
    Corners corners(const DisplayRect& box) const
    {
        const auto low = m_viewport.scale().logical(box.xMin, box.yMin),
                   high = m_viewport.scale().logical(box.xMax, box.yMax);
        // The first corner comes again at the end to close the polyline of the margins; the filled
        // region takes just the first four.
        return {{low.x, low.y, high.x, low.y, high.x, high.y, low.x, high.y, low.x, low.y}};
    }

    void drawLine(const DisplayRect& line, ComplexColor colour) const
    {
        if (line.width() <= 0 || line.height() <= 0)
            return;
        const auto from = m_viewport.scale().logical(line.xMin, line.yMin),
                   to = m_viewport.scale().logical(line.xMax, line.yMax);
        const int ends[] = {from.x, from.y, to.x, to.y};
        m_display.AddPolyline(m_viewport.index(), 2, ends, colour, kMainMode, VrelLineAttributes::hairline,
                              {});
    }

    static ComplexColor darkened(ComplexColor colour, int strength)
    {
        const auto part = [&](int shift) {
            return static_cast<int>((colour.word >> shift & 0xFF) * (255.0 - strength) / 255 + 0.5);
        };
        return ComplexColor::rgb(part(16), part(8), part(0));
    }

    ZrDisplay& m_display;
    const ZrViewport& m_viewport;
    const Look& m_look;
};

} // namespace

void showPaper(ZrDisplay& display)
{
    constexpr short sheet = 1;
    // Nothing is drawn while a segment is open in this mode, as the code below opens and closes
    // one of its own.
    if (!curDwg || isTileModeOn() || !swinddata || swinddata->index() < 0 || display.IsSegmentOpen(kMainMode))
        return;
    if (swinddata->windowNumber() != sheet) // it still shows the model, which the user has just left
        return;
    const ZrViewport& viewport = *swinddata;
    auto& kept = swinddata->regenMarks().paper;
    auto shown = std::static_pointer_cast<ShownPaper>(kept);
    const std::optional<Look> look = lookOf(viewport);
    // The record may outlast its segment, so the display is asked whether that still has graphics.
    const bool isThere = shown && display.SegmentHasGraphics(shown->segment);
    const bool isLowest = isThere && !display.SegmentPrior(shown->segment); // a new grid lies below it
    // Without a look the old picture stays untouched. With the same look it stays only if nothing
    // lies below it; otherwise it is removed and drawn anew at the bottom.
    if (!look || (isLowest && shown->look == *look))
        return;
    if (isThere)
        display.RemoveSegment(shown->segment, kMainMode, Vrel::kDropHighlight);
    kept.reset();
    if (!look->showsAnything())
        return;
    constexpr Vrel::Segment belowAll = 0;
    constexpr int noLayer = -1;
    display.InsertSegmentAfter(belowAll, -viewport.index(), kMainMode, noLayer, 1, SegmentHints::Entity);
    // The filling comes before shadow and margins, so that it doesn't cover them within the
    // segment.
    const Drawer drawer(display, viewport, *look);
    if (look->showsAround)
        drawer.fillAround();
    if (look->showsShadow)
        drawer.drawShadow();
    if (look->showsMargins)
        drawer.drawMargins();
    kept = std::make_shared<ShownPaper>(ShownPaper{*look, display.CloseSegment(kMainMode)});
}

void removePaper(ZrDisplay& display, ZrViewport& sheet)
{
    const auto shown = std::static_pointer_cast<ShownPaper>(std::exchange(sheet.regenMarks().paper, nullptr));
    if (shown && display.SegmentHasGraphics(shown->segment))
        display.RemoveSegment(shown->segment, kMainMode, Vrel::kDropHighlight);
}

static void drawBackground()
{
    // Grids come first: a new one goes below the paper, which showPaper then notices and puts
    // lowest again.
    if (ZrDisplay* const display = ZrDisplay::curDisplay()) {
        showGrids(*display);
        showPaper(*display);
    }
}

TidyBackgroundScope::TidyBackgroundScope()
{
    drawUnseenViews(); // somebody keeps the picture
    // Raised before the background is drawn, because lookOf asks isBackgroundTidy. In an inner
    // scope the look stays equal if nothing else has changed, and the paper isn't redrawn.
    ++tidied;
    drawBackground();
}

TidyBackgroundScope::~TidyBackgroundScope()
{
    // Lowered first for the same reason. Margins and shadow can come back only when the last scope
    // ends.
    --tidied;
    drawBackground();
}

bool isBackgroundTidy()
{
    return tidied > 0;
}
