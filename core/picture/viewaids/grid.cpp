#include "viewaids/grid.h"
#include "viewaids/overlay_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbHeader.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "geometry/matrices.h"
#include "input/drawing_face.h"
#include "layouts/CZrLayoutManager.h"
#include "transients/ZrTransient.h"
#include "variables/system_variables.h"
#include "viewaids/axis_tints.h"
#include "viewaids/message_names.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportContextColors.h"

namespace
{
namespace Display
{
constexpr int beyondLimits = 1, adaptive = 2, subdivides = 4, followsFaces = 8;
}

using Quadrilateral = std::array<ZrGePoint2d, 4>; // in grid coordinates

struct Interval {
    double from, to;
    Interval intersected(const Interval& other) const
    {
        return {std::max(from, other.from), std::min(to, other.to)};
    }
};

// Of minor, major and axis lines, each along X and along Y.
enum Line { Minor, Major, Axis };
using LineColours = std::array<std::array<unsigned, 2>, 3>;

LineColours lineColours(const ZrViewport& viewport)
{
    const auto along = [](unsigned colour, unsigned isTinted) {
        const auto tints = getTintForXYZColors(colour);
        return isTinted ? std::array{tints[0], tints[1]} : std::array{colour, colour};
    };
    const bool liesOnPaper = viewport.isFloating() && swinddata;
    const ZrViewportContextColors& user = (liesOnPaper ? *swinddata : viewport).contextColors();
    return {along(user.gridMinorLines(), user.gridMinorLineTintXYZ()),
            along(user.gridMajorLines(), user.gridMajorLineTintXYZ()),
            along(user.gridAxisLines(), user.gridAxisLineTintXYZ())};
}

// Everything that its picture depends on: grid coordinates count along its two directions.
struct Look {
    bool isOn = false, isTooDense = false, isDotted = false, isLimited = false;
    ZrGePoint2d origin;   // of the grid, display coordinates
    ZrGeVector2d step[2]; // one unit along each direction
    ZrGeVector2d spacing; // units from line to line
    int major = 1;        // of so many lines one is brighter
    DisplayRect window;
    double pixel = 0; // display units
    Quadrilateral limits;
    LineColours colours{};

    bool operator==(const Look&) const;
};

// One can click it.
struct ShownGrid : ZrTransient {
    ShownGrid(short window, const Look& look, Vrel::Segment segment)
        : look(look), segment(segment), m_window(window)
    {
    }
    bool visible() const override { return true; }
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override
    {
        return std::make_unique<ZrVqInCanvasControl>(this, ZrVqInCanvasControl::kGrid);
    }
    bool bounds(ZrDbExtents& extents) const override
    {
        ZrViewport* const viewport = findvport(m_window);
        extents = viewport ? boundsOfSegment(segment, *viewport) : ZrDbExtents();
        return viewport;
    }

    const Look look;
    const Vrel::Segment segment;

private:
    const short m_window; // its number: the viewport may be closed
};

bool Look::operator==(const Look& other) const
{
    const auto same = [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y; };
    return isOn == other.isOn && isDotted == other.isDotted && isLimited == other.isLimited &&
           same(origin, other.origin) && same(step[0], other.step[0]) && same(step[1], other.step[1]) &&
           same(spacing, other.spacing) && major == other.major && window == other.window &&
           colours == other.colours && std::ranges::equal(limits, other.limits, same);
}

// The two directions of the snap in the user's plane.
std::array<ZrGeVector2d, 2> directions(const ViewportSettings& settings)
{
    constexpr double right = 30, up = 90, left = 150;
    constexpr double isometric[][2] = {{up, left}, {right, left}, {right, up}};
    const int plane = std::clamp<int>(settings.snapIsoPair, 0, 2);
    const double degrees[] = {settings.isometricSnap ? isometric[plane][0] : 0,
                              settings.isometricSnap ? isometric[plane][1] : 90};
    std::array<ZrGeVector2d, 2> result;
    for (std::size_t i = 0; i < 2; ++i) {
        const double angle = settings.snapAngle + degrees[i] * std::numbers::pi / 180;
        result[i] = {std::cos(angle), std::sin(angle)};
    }
    return result;
}

// How far along either direction.
ZrGePoint2d solve(const ZrGeVector2d& way, const ZrGeVector2d& a, const ZrGeVector2d& b)
{
    const double area = a.x * b.y - a.y * b.x;
    return {(way.x * b.y - way.y * b.x) / area, (a.x * way.y - a.y * way.x) / area};
}

// Where the user's system has turned for a command only, the grid stays unless it follows faces.
ZrGePoint2d displayOf(const ZrViewport& viewport, double x, double y)
{
    const ZrGePoint3d point(x, y, getSysVarReal(L"ELEVATION", 0));
    const bool stays = reachOfDynamicUcs() > 0 && !(viewport.settings().gridDisplay & Display::followsFaces);
    const ZrDbUcsPlane& plane = stays ? GetRegenGlobals()->getOrigUCSPlane() : *csps;
    const ZrGePoint3d display = viewport.cvwtd(plane.toWorld() * point);
    return {display.x, display.y};
}

// Lines that would run together are left out, as many at a time as stand between two brighter ones.
bool fitSpacing(Look& look, const ViewportSettings& settings, double pixel)
{
    constexpr double tooDense = 3, comfortable = 11; // pixels
    constexpr int usualMajor = 5;
    double least = std::min(look.spacing.x, look.spacing.y);
    if (!(settings.gridDisplay & Display::adaptive))
        return least >= tooDense * pixel;
    const int factor = look.major > 1 ? look.major : usualMajor;
    for (; least < comfortable * pixel; least *= factor)
        look.spacing *= factor;
    if (settings.gridDisplay & Display::subdivides)
        for (; least / factor > comfortable * pixel; least /= factor)
            look.spacing /= factor;
    return std::isfinite(least);
}

// GRIDSTYLE has a bit for each kind of drawing plane.
bool showsDots(const ZrViewport& viewport)
{
    constexpr int inModel = 1, inBlocks = 2, onSheets = 4;
    const int style = getSysVarInt(L"GRIDSTYLE", 0);
    switch (viewport.context()) {
    case ZrViewport::ModelSpace: return style & inModel;
    case ZrViewport::BlockEditor: return style & inBlocks;
    case ZrViewport::PaperSpace: return style & onSheets;
    default: return false;
    }
}

Look lookOf(const ZrViewport& viewport)
{
    Look look;
    const ViewportSettings& settings = viewport.settings();
    const ZrDbHeader* const header = activeHeader();
    if (!settings.gridOn || !header || settings.view.mode & ViewMode::Perspective ||
        CZrLayoutManager::instance()->isBackgroundTidy())
        return look;
    look.colours = lineColours(viewport);
    const auto [first, second] = directions(settings);
    const ZrGePoint2d& base = settings.snapBase;
    look.origin = displayOf(viewport, base.x, base.y);
    look.step[0] = displayOf(viewport, base.x + first.x, base.y + first.y) - look.origin;
    look.step[1] = displayOf(viewport, base.x + second.x, base.y + second.y) - look.origin;
    constexpr double edgeOn = 1e-6;
    const double area = std::abs(look.step[0].x * look.step[1].y - look.step[0].y * look.step[1].x);
    if (area < edgeOn)
        return look;

    look.spacing = gridSpacing(viewport);
    if (settings.isometricSnap)
        look.spacing.x = look.spacing.y *= 2; // y holds half of what the user sees
    look.major = std::max<int>(settings.gridMajor, 1);
    look.window = viewport.scale().window;
    look.pixel = viewport.scale().displayPerPixel;
    look.isOn = fitSpacing(look, settings, look.pixel / std::min(area, 1.0));
    look.isTooDense = !look.isOn;
    look.isDotted = showsDots(viewport);
    look.isLimited = !(settings.gridDisplay & Display::beyondLimits);
    ZrGePoint2d from = header->limmin(), to = header->limmax();
    if (const double reach = reachOfDynamicUcs(); reach > 0 && settings.gridDisplay & Display::followsFaces) {
        from = {-reach, -reach};
        to = {reach, reach};
        look.isLimited = true;
    }
    const Quadrilateral limits = {from, {to.x, from.y}, to, {from.x, to.y}};
    std::ranges::transform(limits, look.limits.begin(),
                           [&](const ZrGePoint2d& corner) { return solve(corner - base, first, second); });
    return look;
}

// What a line at that place of one direction has inside; from above to: nothing.
Interval inside(const Quadrilateral& area, int direction, double place)
{
    Interval result{INFINITY, -INFINITY};
    for (std::size_t i = 0; i < area.size(); ++i) {
        const ZrGePoint2d& a = area[i];
        const ZrGePoint2d& b = area[(i + 1) % area.size()];
        const double first = a[direction] - place, second = b[direction] - place;
        if (first == second || (first > 0 && second > 0) || (first < 0 && second < 0))
            continue;
        const double share = first / (first - second);
        const double other = a[1 - direction] + share * (b[1 - direction] - a[1 - direction]);
        result = {std::min(result.from, other), std::max(result.to, other)};
    }
    return result;
}

class Drawer
{
public:
    Drawer(ZrDisplay& display, const ZrViewport& viewport, const Look& look)
        : m_display(display), m_viewport(viewport), m_look(look)
    {
        const DisplayRect& w = look.window;
        const Quadrilateral corners = {
            ZrGePoint2d(w.xMin, w.yMin), {w.xMax, w.yMin}, {w.xMax, w.yMax}, {w.xMin, w.yMax}};
        std::ranges::transform(corners, m_seen.begin(), [&](const ZrGePoint2d& corner) {
            return solve(corner - look.origin, look.step[0], look.step[1]);
        });
    }

    // The brighter ones last: they cross the others.
    void drawLines() const
    {
        for (const bool major : {false, true})
            for (const int direction : {0, 1})
                eachLine(direction, [&](double number, double place, const Interval& seen) {
                    const bool isMajor = std::fmod(number, m_look.major) == 0;
                    if (isMajor == major)
                        drawLine(direction, place, seen, number == 0 ? Axis : isMajor ? Major : Minor);
                });
    }

    void drawDots() const
    {
        eachLine(1, [&](double, double place, const Interval& seen) {
            const double step = m_look.spacing.x;
            const double first = std::ceil(seen.from / step);
            const auto count = static_cast<int>(std::floor(seen.to / step) - first) + 1;
            if (count < 1)
                return;
            const auto from = at(first * step, place);
            const auto next = at((first + count) * step, place);
            m_display.AddRowOfDots(m_viewport.index(), from.x, from.y, count, (next.x - from.x) / count,
                                   (next.y - from.y) / count, ComplexColor::index(7), kMainMode, {});
        });
    }

private:
    // Lines across a direction: their numbers, their places and what is seen of them.
    template <class Function> void eachLine(int direction, const Function& draw) const
    {
        const double step = direction == 0 ? m_look.spacing.x : m_look.spacing.y;
        const auto [least, most] =
            std::ranges::minmax(m_seen, {}, [=](const ZrGePoint2d& corner) { return corner[direction]; });
        for (double number = std::ceil(least[direction] / step); number * step <= most[direction]; ++number) {
            const double place = number * step;
            Interval seen = inside(m_seen, direction, place);
            if (m_look.isLimited)
                seen = seen.intersected(inside(m_look.limits, direction, place));
            if (seen.from <= seen.to)
                draw(number, place, seen);
        }
    }

    ZrPoint<int> at(double first, double second) const
    {
        const ZrGePoint2d place = m_look.origin + m_look.step[0] * first + m_look.step[1] * second;
        return m_viewport.scale().logical(place.x, place.y);
    }

    void drawLine(int direction, double place, const Interval& seen, Line kind) const
    {
        const auto a = direction == 0 ? at(place, seen.from) : at(seen.from, place);
        const auto b = direction == 0 ? at(place, seen.to) : at(seen.to, place);
        const ComplexColor colour =
            ComplexColor::bgr(m_look.colours[kind][static_cast<std::size_t>(1 - direction)]);
        m_display.AddVector(m_viewport.index(), a.x, a.y, b.x, b.y, colour, kMainMode,
                            VrelLineAttributes::hairline, VrelLineType::None, {});
    }

    ZrDisplay& m_display;
    const ZrViewport& m_viewport;
    const Look& m_look;
    Quadrilateral m_seen;
};

// Once for each scale.
void tellWhyHidden(ZrViewport& viewport, const Look& look)
{
    double& told = viewport.regenMarks().denseGridAt;
    if (look.isTooDense && told != look.pixel)
        zrutPrintf(L"\n%s\n", rcCoreMsg(Message::GridIsTooDense));
    told = look.isTooDense ? look.pixel : 0;
}

void show(ZrDisplay& display, ZrViewport& viewport)
{
    auto& kept = viewport.regenMarks().grid;
    auto shown = std::static_pointer_cast<ShownGrid>(kept);
    const Look look = lookOf(viewport);
    tellWhyHidden(viewport, look);
    const bool isThere = shown && display.SegmentHasGraphics(shown->segment);
    if (isThere ? shown->look == look : !look.isOn)
        return;
    if (isThere)
        display.RemoveSegment(shown->segment, kMainMode, Vrel::kDropHighlight);
    kept.reset();
    if (!look.isOn)
        return;
    constexpr Vrel::Segment belowAll = 0;
    constexpr int noLayer = -1;
    display.InsertSegmentAfter(belowAll, -viewport.index(), kMainMode, noLayer, 1, SegmentHints::Entity);
    const Drawer drawer(display, viewport, look);
    look.isDotted ? drawer.drawDots() : drawer.drawLines();
    kept = std::make_shared<ShownGrid>(viewport.windowNumber(), look, display.CloseSegment(kMainMode));
}
} // namespace

void showGrids(ZrDisplay& display)
{
    const ZrRgDoc* const document = display.regenDocument();
    const ZrRegenGlobals* const globals = document ? document->regenGlobals() : nullptr;
    if (!globals || display.IsSegmentOpen(kMainMode))
        return;
    for (ZrViewport* each = globals->GetViewportWindowList(); each; each = each->next())
        if (each->index() > 0 && each->isOnScreen())
            show(display, *each);
}

std::vector<const ZrGiDrawable*> shownGrids(const ZrApDocument& document)
{
    std::vector<const ZrGiDrawable*> grids;
    ZrRegenGlobals* const globals =
        static_cast<const ZrApDocImpDocument&>(document).globals()->regenGlobals();
    for (ZrViewport* each = globals->GetViewportWindowList(); each; each = each->next())
        if (const void* const grid = each->regenMarks().grid.get(); grid && each->isOnScreen())
            grids.push_back(static_cast<const ShownGrid*>(grid));
    return grids;
}

ZrGeVector2d gridSpacing(const ZrViewport& viewport)
{
    constexpr double parts = 10;
    const ViewportSettings& settings = viewport.settings();
    const ZrDbHeader* const header = activeHeader();
    const ZrGeVector2d limits = header ? header->limmax() - header->limmin() : ZrGeVector2d();
    const auto along = [](double grid, double snap, double limits) {
        return grid > 0 ? grid : snap > 0 ? snap : limits > 0 ? limits / parts : 1.0;
    };
    return {along(settings.gridUnit.x, settings.snapUnit.x, limits.x),
            along(settings.gridUnit.y, settings.snapUnit.y, limits.y)};
}
