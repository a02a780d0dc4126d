/*
 * Draws the grid of each viewport on screen, as lines or dots, into a display segment of its own.
 * For each one lookOf() gathers what the picture depends on into a Look; show() compares it with
 * the Look kept from last time, and where they differ a Drawer fills a new segment. Most positions
 * in a Look are grid coordinates, counted from the snap base in units along the two snap
 * directions, and become display coordinates while drawing. Segment and Look are kept with the
 * viewport's regeneration marks, so an unchanged view costs no drawing.
 */
#include "viewaids/grid.h"
#include "viewaids/overlay_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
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
#include "gi/colour.h"
#include "regeneration/segment_output.h"
#include "transients/ZrTransient.h"
#include "variables/system_variables.h"
#include "viewaids/axis_tints.h"
#include "viewaids/message_names.h"
#include "viewports/current_paper.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportContextColors.h"

// 0: it lies on none.
static double reachOfDynamicUcs()
{
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    return regen && regen->getRestoreUCS() ? GetDocGlobals()->part<GridOnFace>().reach : 0;
}

namespace
{
namespace Display
{
constexpr int beyondLimits = 1, adaptive = 2, subdivides = 4, followsFaces = 8;
}

using Quadrilateral = std::array<ZrGePoint2d, 4>; // in grid coordinates

// An interval whose from is above its to is empty, and length() is then negative.
struct Interval {
    double from, to;
    Interval intersected(const Interval& other) const
    {
        return {std::max(from, other.from), std::min(to, other.to)};
    }
    double length() const { return to - from; }
};

// Of minor, major and axis lines, each along X and along Y.
enum Line { Minor, Major, Axis };
using LineColours = std::array<std::array<unsigned, 2>, 3>;

// Indexed by Line, then by the axis along which a line runs: 0 for X, 1 for Y. The tint for Z
// isn't used.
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

using LineTransparencies = std::array<VrelTransparency, 3>;

LineTransparencies lineTransparencies(const ZrViewport& viewport)
{
    const auto opacity = [](double share) {
        ZrCmTransparency transparency;
        transparency.setAlphaPercent(share);
        return VrelTransparency(transparency.word());
    };
    const ZrViewport::Context context = viewport.context();
    const bool isPaperOrBlock = context == ZrViewport::PaperSpace || context == ZrViewport::BlockEditor;
    return isPaperOrBlock ? LineTransparencies{opacity(0.5), opacity(0.8), opacity(0.8)}
                          : LineTransparencies{opacity(0.35), opacity(0.35), opacity(0.8)};
}

// Everything that its picture depends on: grid coordinates count along its two directions.
struct Look {
    bool isOn = false, isDotted = false, isLimited = false;
    bool isFlat = false;        // seen from the side: lines would run together
    bool hasAxes = false;       // two lines are shown as such
    unsigned hiddenBecause = 0; // a message
    ViewProjection projection;
    ZrGePoint3d origin;   // of the grid, display coordinates without perspective
    ZrGeVector3d step[2]; // one unit along each direction
    ZrGeVector2d spacing; // units from line to line
    int major = 1;        // of so many lines one is brighter
    DisplayRect window;
    double pixel = 0; // display units
    // Neighbours in the array share an edge. Once turned into grid coordinates the sides need not
    // be upright.
    Quadrilateral limits;
    Quadrilateral seen; // of the grid's plane
    LineColours colours{};
    LineTransparencies transparencies{};

    bool operator==(const Look&) const;
};

// The grid as the canvas knows it: it can be clicked.
struct ShownGrid : ZrTransient {
    ShownGrid(short window, const Look& look) : look(look), m_window(window) {}
    bool visible() const override { return true; }
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override
    {
        return std::make_unique<ZrVqInCanvasControl>(this, ZrVqInCanvasControl::kGrid);
    }
    bool bounds(ZrDbExtents& extents) const override
    {
        ZrViewport* const viewport = findvport(m_window);
        extents = viewport ? boundsOfSegment(viewport->regenMarks().gridLines, *viewport) : ZrDbExtents();
        // The pointer serves as the answer: false once the viewport is closed.
        return viewport;
    }

    const Look look;

private:
    const short m_window; // its number: the viewport may be closed
};

bool Look::operator==(const Look& other) const
{
    const auto same = [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y; };
    const auto isSamePlace = [&](const auto& a, const auto& b) { return same(a, b) && a.z == b.z; };
    // Origin and steps are without perspective, so a change of lens wouldn't show in them.
    // Horizontal scale and camera distance are compared for it, with 0 as the distance in a
    // parallel view.
    const auto lens = [](const ViewProjection& view) {
        return std::array{view.projected({1, 0, 0}).x, view.isPerspective() ? view.cameraDistance() : 0};
    };
    // pixel and hiddenBecause aren't compared themselves; they count through the spacing and isOn.
    return isOn == other.isOn && isDotted == other.isDotted && isLimited == other.isLimited &&
           isFlat == other.isFlat && hasAxes == other.hasAxes && transparencies == other.transparencies &&
           isSamePlace(origin, other.origin) && isSamePlace(step[0], other.step[0]) &&
           isSamePlace(step[1], other.step[1]) && lens(projection) == lens(other.projection) &&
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
        // snapAngle is in radians, the table in degrees. Plane 1 without a snap angle gives
        // directions at 30 and 150 degrees; without isometric snap they stand at 0 and 90.
        const double angle = settings.snapAngle + degrees[i] * std::numbers::pi / 180;
        result[i] = {std::cos(angle), std::sin(angle)};
    }
    return result;
}

// How far along either direction.
ZrGePoint2d solve(const ZrGeVector2d& way, const ZrGeVector2d& a, const ZrGeVector2d& b)
{
    // Cramer's rule, so a and b mustn't be parallel. Those from directions() are 60, 90 or 120
    // degrees apart, which keeps area at about 0.866 or more. With a at 30 and b at 150 degrees
    // the way (0, 1) comes out as (1, 1).
    const double area = a.x * b.y - a.y * b.x;
    return {(way.x * b.y - way.y * b.x) / area, (a.x * way.y - a.y * way.x) / area};
}

// Where the user's system has turned for a command only, the grid stays unless it follows faces.
ZrGePoint3d displayOf(const ZrViewport& viewport, double x, double y)
{
    const ZrGePoint3d point(x, y, getSysVarReal(L"ELEVATION"));
    const bool stays = reachOfDynamicUcs() > 0 && !(viewport.settings().gridDisplay & Display::followsFaces);
    const ZrDbUcsPlane& plane = stays ? GetRegenGlobals()->getOrigUCSPlane() : *csps;
    return viewport.cvwtd(plane.toWorld() * point, false);
}

// What one sees of the grid's plane at a place of the picture.
struct Sight {
    ZrGePoint2d place;    // in grid coordinates
    double farther = 1;   // than where things are as large as without perspective
    double steepness = 1; // 0: from the edge of the plane
};

std::optional<Sight> sightAt(const Look& look, const ZrGePoint2d& place)
{
    const ViewProjection& view = look.projection;
    const ZrGePoint3d through = view.unprojected({place.x, place.y, 0});
    const ZrGePoint3d eye =
        view.isPerspective() ? ZrGePoint3d(0, 0, view.cameraDistance()) : ZrGePoint3d(place.x, place.y, 1);
    const ZrGeVector3d ray = through - eye, normal = look.step[0].crossProduct(look.step[1]);
    const double facing = normal.dotProduct(ray);
    // Where the ray meets the plane: 0 at the eye, 1 at the picture, more beyond it. A ray along
    // the plane has a facing of 0; the quotient is then worthless, and the next test drops it
    // before it is used. With perspective a share of 0 or less isn't in front of the eye.
    const double share = normal.dotProduct(look.origin - eye) / facing;
    if (facing == 0 || (view.isPerspective() && share <= 0))
        return {};
    const ZrGeVector3d way = eye + ray * share - look.origin;
    const double square = normal.dotProduct(normal);
    Sight sight;
    // way is a sum of multiples of the two steps. The cross product with one step removes that
    // one, and dividing by the square of the normal leaves the count of the other. This holds for
    // steps that aren't perpendicular, too.
    sight.place = {way.crossProduct(look.step[1]).dotProduct(normal) / square,
                   look.step[0].crossProduct(way).dotProduct(normal) / square};
    if (view.isPerspective())
        sight.farther = share * view.unprojected({1, 0, 0}).x;
    // With perpendicular steps of length 1 this is the sine of the angle between ray and plane: 1
    // from straight above, 0.5 at 30 degrees.
    sight.steepness = std::abs(facing) / ray.length();
    return sight;
}

// Towards the horizon the plane has no end: it counts so far round the middle of the picture as the nearer
// side suggests. 0: one side isn't seen.
double reachBetween(const std::optional<Sight>& a, const std::optional<Sight>& b, const ZrGePoint2d& middle,
                    double mostUnequal, double stretch)
{
    constexpr double pastNearer = 2.5;
    if (!a || !b)
        return 0;
    // Unstretched, with mostUnequal 2, sides 10 and 15 away give a reach of 25. With 10 and 30 the
    // farther one no longer counts, and 2.5 times the nearer gives 25 as well.
    const double one = (a->place - middle).length(), other = (b->place - middle).length();
    const double nearer = std::min(one, other), farther = std::max(one, other);
    return stretch * (farther > mostUnequal * nearer ? pastNearer * nearer : one + other);
}

Quadrilateral cornersOf(const DisplayRect& w)
{
    // Goes round the rectangle, because inside() joins consecutive corners to edges.
    return {ZrGePoint2d(w.xMin, w.yMin), {w.xMax, w.yMin}, {w.xMax, w.yMax}, {w.xMin, w.yMax}};
}

Quadrilateral seenInPerspective(const Look& look, const Sight& middle)
{
    const DisplayRect& w = look.window;
    const auto [x, y] = std::pair(w.centre().x, w.centre().y);
    const ZrGePoint2d& centre = middle.place;
    // Left and right sides are tried first. If one of them doesn't meet the plane, the lower and
    // upper ones stand in, with a looser limit and five times the reach. If these fail as well,
    // the area starts from the middle alone.
    double reach = reachBetween(sightAt(look, {w.xMin, y}), sightAt(look, {w.xMax, y}), centre, 2, 1);
    if (reach == 0)
        reach = reachBetween(sightAt(look, {x, w.yMin}), sightAt(look, {x, w.yMax}), centre, 4, 5);
    DisplayRect area = DisplayRect::around(centre, 2 * reach, 2 * reach);
    for (const ZrGePoint2d& corner : cornersOf(w)) // the foreground is seen as a whole
        if (const auto sight = sightAt(look, corner); sight && sight->farther < middle.farther)
            area = area.united(DisplayRect::around(sight->place, 0, 0));
    return cornersOf(area);
}

Quadrilateral seenArea(const Look& look, const Sight& middle)
{
    if (look.projection.isPerspective())
        return seenInPerspective(look, middle);
    Quadrilateral area;
    // Dereferenced without a test: this counts on parallel rays facing the plane alike all over
    // the picture, and the middle has already met it.
    std::ranges::transform(cornersOf(look.window), area.begin(),
                           [&](const ZrGePoint2d& corner) { return sightAt(look, corner)->place; });
    return area;
}

Interval extent(const Quadrilateral& area, int direction)
{
    const auto [least, most] =
        std::ranges::minmax(area, {}, [=](const ZrGePoint2d& corner) { return corner[direction]; });
    return {least[direction], most[direction]};
}

// So many lie side by side in the longer direction.
double linesSeen(const Look& look)
{
    double most = 0;
    for (const int direction : {0, 1}) {
        Interval shown = extent(look.seen, direction);
        if (look.isLimited)
            shown = shown.intersected(extent(look.limits, direction));
        most = std::max(most, shown.length() / look.spacing[direction]);
    }
    return most;
}

// Lines that would run together are left out, as many at a time as stand between two brighter ones. Two or
// more always stay within the limits.
bool fitSpacing(Look& look, const ViewportSettings& settings, double pixel)
{
    constexpr struct {
        double tooDense, comfortable; // pixels
        double most;
    } dots{3, 11, INFINITY}, lines{1.9, 7.6, 500};
    constexpr int usualMajor = 5;
    const auto& fits = look.isDotted ? dots : lines;
    // least follows the smaller of the two spacings, and pixel is what one pixel covers in grid
    // units at the middle of the view.
    double least = std::min(look.spacing.x, look.spacing.y);
    // A fixed spacing is either shown as it is or not at all.
    if (!(settings.gridDisplay & Display::adaptive))
        return least >= fits.tooDense * pixel && linesSeen(look) <= fits.most;
    // A major of 1 would multiply the spacing by 1 and never end the loop below, so 5 takes its
    // place.
    const int factor = look.major > 1 ? look.major : usualMajor;
    // Growing for comfort stops at half the shorter side of the limits; the greatest number of
    // lines doesn't heed this bound.
    const double half = look.isLimited
                            ? std::min(extent(look.limits, 0).length(), extent(look.limits, 1).length()) / 2
                            : INFINITY;
    for (; linesSeen(look) > fits.most || (least < fits.comfortable * pixel && least * factor < half);
         least *= factor)
        look.spacing *= factor;
    if (settings.gridDisplay & Display::subdivides)
        for (; least / factor > fits.comfortable * pixel && linesSeen(look) * factor <= fits.most;
             least /= factor)
            look.spacing /= factor;
    // A spacing that has grown to infinity counts as none that fits.
    return std::isfinite(least);
}

// 0: nothing speaks against it. Farther out numbers can't tell two pixels apart.
unsigned whyHidden(const Look& look)
{
    constexpr double mostUnequal = 1e6, leastShare = 3.5549341248497516e-15;
    const double ratio = look.spacing.x / look.spacing.y;
    if (ratio > mostUnequal || ratio < 1 / mostUnequal)
        return Message::GridIsUnequal;
    double farthest = 0;
    for (const ZrGePoint2d& corner : look.seen)
        farthest = std::max({farthest, std::abs(corner.x), std::abs(corner.y)});
    // With the farthest corner at 1e13 the threshold is about 0.036, so a pixel of 0.01 hides the
    // grid.
    return look.pixel < leastShare * farthest ? Message::GridIsTooFar : 0;
}

// GRIDSTYLE has a bit for each kind of drawing plane.
bool showsDots(const ZrViewport& viewport)
{
    constexpr int inModel = 1, inBlocks = 2, onSheets = 4;
    const int style = getSysVarInt(L"GRIDSTYLE");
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
    if (!settings.gridOn || !header || isBackgroundTidy())
        return look;
    look.colours = lineColours(viewport);
    look.transparencies = lineTransparencies(viewport);
    look.window = viewport.scale().window;
    look.pixel = viewport.scale().displayPerPixel;
    const auto [first, second] = directions(settings);
    const ZrGePoint2d& base = settings.snapBase;
    look.projection = viewport.projection();
    look.origin = displayOf(viewport, base.x, base.y);
    // The difference of two converted points is one unit of that direction in display coordinates,
    // with the turn of the user's system included.
    look.step[0] = displayOf(viewport, base.x + first.x, base.y + first.y) - look.origin;
    look.step[1] = displayOf(viewport, base.x + second.x, base.y + second.y) - look.origin;
    constexpr double edgeOn = 1e-6, flat = 0.052336; // 3 degrees
    const std::optional<Sight> middle = sightAt(look, look.window.centre());
    // The plane is seen from its edge or isn't met at all. What follows needs the middle and
    // divides by its steepness, so it can't go on from here. With perspective the user isn't told.
    if (!middle || middle->steepness < edgeOn) {
        look.hiddenBecause = look.projection.isPerspective() ? 0 : Message::GridIsTooDense;
        return look;
    }
    look.seen = seenArea(look, *middle);

    look.spacing = gridSpacing(viewport);
    // Both directions get the same spacing: a y of 0.5 makes 1 for each.
    if (settings.isometricSnap)
        look.spacing.x = look.spacing.y *= 2; // y holds half of what the user sees
    look.major = std::max<int>(settings.gridMajor, 1);
    look.isDotted = showsDots(viewport);
    look.hasAxes = !look.isDotted && !settings.isometricSnap;
    // Under 3 degrees both families of lines are left out and the spacing isn't fitted; the frame
    // and the axis lines may remain.
    look.isFlat = !look.isDotted && middle->steepness < flat;
    look.isLimited = !(settings.gridDisplay & Display::beyondLimits);
    ZrGePoint2d from = header->limmin(), to = header->limmax();
    if (const double reach = reachOfDynamicUcs(); reach > 0 && settings.gridDisplay & Display::followsFaces) {
        // Centred on the origin of the user's system, with sides of twice the reach, and limited
        // whatever beyondLimits says.
        from = {-reach, -reach};
        to = {reach, reach};
        look.isLimited = true;
    }
    const Quadrilateral limits = {from, {to.x, from.y}, to, {from.x, to.y}};
    // Limits come in the user's coordinates; subtracting the snap base and solving for the
    // directions makes them grid coordinates. With a base of (1, 1) and no turn the corner (12, 9)
    // becomes (11, 8).
    std::ranges::transform(limits, look.limits.begin(),
                           [&](const ZrGePoint2d& corner) { return solve(corner - base, first, second); });
    look.hiddenBecause = whyHidden(look);
    // A slanted or distant plane crowds more units into a pixel: 0.1 for a pixel, twice as far and
    // at a steepness of 0.5, makes 0.4. Fitting is tried when whyHidden() has no objection, so its
    // reason isn't replaced by another.
    if (!look.hiddenBecause && !look.isFlat &&
        !fitSpacing(look, settings, look.pixel * middle->farther / middle->steepness))
        look.hiddenBecause = Message::GridIsTooDense;
    look.isOn = !look.hiddenBecause;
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
        // An edge along the line is skipped, as its neighbours supply its two ends. One with both
        // ends on the same side doesn't meet the line.
        if (first == second || (first > 0 && second > 0) || (first < 0 && second < 0))
            continue;
        const double share = first / (first - second);
        // In a square from 0 to 10 the line at 4 meets the lower edge at a share of 0.4 and the
        // upper one, which runs backwards, at 0.6. The result is 0 to 10.
        const double other = a[1 - direction] + share * (b[1 - direction] - a[1 - direction]);
        result = {std::min(result.from, other), std::max(result.to, other)};
    }
    return result;
}

class Drawer
{
public:
    Drawer(ZrDisplay& display, const ZrViewport& viewport, const Look& look)
        : m_display(display), m_viewport(viewport), m_look(look), m_seen(look.seen)
    {
    }

    // The brighter ones last: they cross the others.
    void drawLines() const
    {
        // direction is the one in which a line has its fixed place, so 0 means lines that run
        // along Y.
        for (const Line kind : {Minor, Major})
            for (const int direction : {0, 1})
                if (!m_look.isFlat)
                    drawFamily(direction, kind);
        if (m_look.isLimited)
            drawFrame();
        // The positive half of either axis; drawFamily() ends the ordinary line at 0 to leave room
        // for it.
        for (const int direction : {0, 1})
            if (m_look.hasAxes)
                drawLine(direction, 0, shownOf(direction, 0).intersected({0, INFINITY}), Axis);
    }

    void drawDots() const
    {
        eachLine(1, [&](double, double place, const Interval& seen) {
            const double step = m_look.spacing.x;
            const double first = std::ceil(seen.from / step);
            // Seen from 0.5 to 10.2 with a step of 1, the first dot is number 1 and the count is
            // 10.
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
    void drawFamily(int direction, Line kind) const
    {
        eachLine(direction, [&](double number, double place, Interval seen) {
            // Numbers count from the snap base, so with a major of 5 the lines -5, 0 and 5 are
            // brighter. A line belongs to one kind and is drawn in one of the two passes.
            const bool isMajor = m_look.major > 1 && std::fmod(number, m_look.major) == 0;
            if (number == 0 && m_look.hasAxes)
                seen.to = std::min(seen.to, 0.); // the other half is one
            if (isMajor == (kind == Major))
                drawLine(direction, place, seen, kind);
        });
    }

    void drawFrame() const
    {
        for (std::size_t i = 0; i < m_look.limits.size(); ++i)
            addLine(m_look.limits[i], m_look.limits[(i + 1) % m_look.limits.size()], Major, 0);
    }

    Interval shownOf(int direction, double place) const
    {
        const Interval seen = inside(m_seen, direction, place);
        return m_look.isLimited ? seen.intersected(inside(m_look.limits, direction, place)) : seen;
    }

    // Lines across a direction: their numbers, their places and what is seen of them.
    template <class Function> void eachLine(int direction, const Function& draw) const
    {
        const double step = direction == 0 ? m_look.spacing.x : m_look.spacing.y;
        const Interval all = extent(m_seen, direction);
        // Places are multiplied from the number instead of added up, so rounding errors don't pile
        // up over many lines.
        for (double number = std::ceil(all.from / step); number * step <= all.to; ++number) {
            const double place = number * step;
            const Interval seen = shownOf(direction, place);
            // A single point passes: drawDots() can set a dot there, while drawLine() drops it.
            if (seen.from <= seen.to)
                draw(number, place, seen);
        }
    }

    ZrGePoint3d displayAt(const ZrGePoint2d& place) const
    {
        return m_look.origin + m_look.step[0] * place.x + m_look.step[1] * place.y;
    }

    ZrPoint<int> at(double first, double second) const
    {
        const ZrGePoint3d place = displayAt({first, second});
        return m_viewport.scale().logical(place.x, place.y);
    }

    void drawLine(int direction, double place, const Interval& seen, Line kind) const
    {
        if (seen.from >= seen.to)
            return;
        const auto end = [=](double other) {
            return direction == 0 ? ZrGePoint2d(place, other) : ZrGePoint2d(other, place);
        };
        // A line fixed in one direction runs along the other, whose colour it takes.
        addLine(end(seen.from), end(seen.to), kind, static_cast<std::size_t>(1 - direction));
    }

    void addLine(const ZrGePoint2d& from, const ZrGePoint2d& to, Line kind, std::size_t along) const
    {
        const ViewProjection& view = m_look.projection;
        glineseg line{displayAt(from), displayAt(to)};
        // Clipped before projecting, as points at or behind the camera have no place in the
        // picture.
        if (view.isPerspective() && !clipInDepth(line, view))
            return;
        line = {view.projected(line.from), view.projected(line.to)};
        if (!clipToSheet(line, m_viewport))
            return;
        const auto a = m_viewport.scale().logical(line.from.x, line.from.y);
        const auto b = m_viewport.scale().logical(line.to.x, line.to.y);
        m_display.AddVector(m_viewport.index(), a.x, a.y, b.x, b.y,
                            ComplexColor::bgr(m_look.colours[kind][along]), kMainMode,
                            VrelLineAttributes::hairline, VrelLineType::None, m_look.transparencies[kind]);
    }

    ZrDisplay& m_display;
    const ZrViewport& m_viewport;
    const Look& m_look;
    const Quadrilateral m_seen;
};

// Once for each scale.
void tellWhyHidden(ZrViewport& viewport, const Look& look)
{
    // Holds the scale at which the user was last told, and 0 while there is no reason to tell. A
    // grid that is still hidden after zooming brings the message again.
    double& told = viewport.regenMarks().denseGridAt;
    if (look.hiddenBecause && told != look.pixel) {
        sayLine(look.hiddenBecause);
        promptHooks.showPromptAgain();
    }
    told = look.hiddenBecause ? look.pixel : 0;
}

void show(ZrDisplay& display, ZrViewport& viewport)
{
    auto& kept = viewport.regenMarks().grid;
    Vrel::Segment& lines = viewport.regenMarks().gridLines;
    auto shown = std::static_pointer_cast<ShownGrid>(kept);
    const Look look = lookOf(viewport);
    tellWhyHidden(viewport, look);
    // The segment may have lost its graphics while the object is still kept; the grid is then
    // drawn anew.
    const bool isThere = shown && display.SegmentHasGraphics(lines);
    if (isThere ? shown->look == look : !look.isOn)
        return;
    if (isThere)
        display.RemoveSegment(lines, kMainMode, Vrel::kDropHighlight);
    kept.reset();
    if (!look.isOn)
        return;
    constexpr int noLayer = -1;
    const Vrel::Segment background = viewport.regenMarks().background,
                        below =
                            display.SegmentHasGraphics(background) ? background : 0; // 0: it is the lowest
    display.InsertSegmentAfter(below, -viewport.index(), kMainMode, noLayer, 1, SegmentHints::Entity);
    const Drawer drawer(display, viewport, look);
    look.isDotted ? drawer.drawDots() : drawer.drawLines();
    // Whatever was added since the segment was opened belongs to it, and its number is needed to
    // remove it next time.
    lines = display.CloseSegment(kMainMode);
    kept = std::make_shared<ShownGrid>(viewport.windowNumber(), look);
}
} // namespace

void showGrids(ZrDisplay& display)
{
    const ZrRgDoc* const document = display.regenDocument();
    const ZrRegenGlobals* const globals = document ? document->regenGlobals() : nullptr;
    // show() opens a segment of its own, so none may be open already.
    if (!globals || display.IsSegmentOpen(kMainMode))
        return;
    for (ZrViewport* each = globals->GetViewportWindowList(); each; each = each->next())
        if (each->index() > 0 && each->isOnScreen())
            show(display, *each);
}

// The pointers own nothing: a grid may end when show() next replaces or removes it, so they
// mustn't be held beyond that.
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
    // Takes the first of grid unit, snap unit and a tenth of the limits that is greater than 0,
    // else 1. Limits of 12 by 9 with both units at 0 give 1.2 by 0.9. The result is above 0, which
    // linesSeen() and whyHidden() rely on as they divide by it.
    const auto along = [](double grid, double snap, double limits) {
        return grid > 0 ? grid : snap > 0 ? snap : limits > 0 ? limits / parts : 1.0;
    };
    return {along(settings.gridUnit.x, settings.snapUnit.x, limits.x),
            along(settings.gridUnit.y, settings.snapUnit.y, limits.y)};
}
