/*
 * Shows what object snap and tracking have found: markers, dashed ways, small crosses, a module's
 * own glyph and a tip in words. show takes a new picture and draw turns it into overlay areas for
 * the current viewport, by way of a Picture that lives for that one call. Timers bring the tip
 * after a pause, or let a lingering picture fade. They are handed the marker's address and act
 * only if it belongs to the current document. clear ends all of it and must run before the object
 * goes.
 */
#include "cursor/SnapMarker.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "cursor/private/snap_tip.h"
#include "database/coordinates.h"
#include "database/custom_snaps.h"
#include "display/display_services.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiTransientManager.h"
#include "gi/ZrGiWorldDraw.h"
#include "requests/DrawingView.h"
#include "settings/preference_block.h"
#include "transients/ZrTransientManagerService.h"
#include "variables/system_variables.h"
#include "viewaids/axis_tints.h"
#include "viewaids/overlay_lines.h"
#include "viewports/view_scale.h"
#include "winemu/messages.h"

// Both notices are initialised at compile time, so static initialisers elsewhere can subscribe in
// any order.
constinit Notice<> snapTipIsDue;
constinit Notice<bool&> snapTipIsDrawn;

namespace
{
using Line = std::vector<ZrGePoint2d>; // pixels from the place, y up

// Closed lines are joined from their last point to the first when drawn, so they don't repeat it.
struct Figure {
    std::vector<Line> closed, open;
};

Line round(double radius)
{
    constexpr int corners = 24;
    Line points;
    // The end is left out, as a closed line adds the last side itself.
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        points.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
    }
    return points;
}

Line square(double s)
{
    return {{-s, -s}, {s, -s}, {s, s}, {-s, s}};
}

// Two crossed sheets, as blocks have it.
Line insertion(int s)
{
    // Whole numbers keep the corners on pixels. For s = 5, side is 12, wide 8 and narrow 4: the
    // outline runs from (-6, 6) to (2, 6), down to (2, 2), across to (6, 2), and back the same way
    // on the other side.
    const int side = 2 * s + 2, wide = 2 * side / 3, narrow = side - wide;
    const double l = -s - 1, r = s + 1;
    return {{l, r}, {l + wide, r}, {l + wide, r - narrow}, {r, r - narrow},
            {r, l}, {r - wide, l}, {r - wide, l + narrow}, {l, l + narrow}};
}

Figure figureOf(int snapMode, int s)
{
    // A triangle's middle lies a third of its height above the base. For a = 5 the base goes to -3
    // and the tip to 7, whose middle is a third of a pixel above the place.
    const double a = s, down = std::ceil(a / 3); // brings a triangle's middle to the place
    switch (snapMode) {
    case SnapMode::Endpoint: return {{square(a)}, {}};
    case SnapMode::Midpoint: return {{{{-a, down - a}, {a, down - a}, {0, a + down}}}, {}};
    case SnapMode::Centre:
    case SnapMode::GeometricCentre: return {{round(a + 1)}, {}};
    case SnapMode::Node:
        return {{round(a + 1)}, {{{-a - 2, -a - 2}, {a + 2, a + 2}}, {{-a - 2, a + 2}, {a + 2, -a - 2}}}};
    case SnapMode::Quadrant: {
        // With this half diagonal the diamond's sides are about as long as those of the square for
        // endpoints: 7 for a = 5.
        const double corner = std::round(a * std::numbers::sqrt2);
        return {{{{0, -corner}, {corner, 0}, {0, corner}, {-corner, 0}}}, {}};
    }
    case SnapMode::Intersection: return {{}, {{{-a, a}, {a, -a}}, {{-a, -a}, {a, a}}}};
    case SnapMode::ApparentIntersection:
        // The cross ends one pixel inside the square, so that their lines don't run into each
        // other.
        return {{square(a)}, {{{1 - a, a - 1}, {a - 1, 1 - a}}, {{1 - a, 1 - a}, {a - 1, a - 1}}}};
    case SnapMode::Insertion: return {{insertion(s)}, {}};
    case SnapMode::Perpendicular:
        return {{}, {{{-a, a}, {-a, -a}, {a, -a}}, {{1 - a, 0}, {0, 0}, {0, 1 - a}}}};
    case SnapMode::Tangent: return {{round(a + 1)}, {{{-a - 1, a + 1}, {a + 1, a + 1}}}};
    // The corners go top left, top right, bottom left, bottom right, so the closed line crosses
    // itself at the place and makes an hourglass.
    case SnapMode::Nearest: return {{{{-a, a}, {a, a}, {-a, -a}, {a, -a}}}, {}};
    case SnapMode::Parallel:
        return {{}, {{{-a - 2, a - 5}, {a + 2, a + 2}}, {{-a - 2, -a - 2}, {a + 2, 5 - a}}}};
    // A mode without a figure gives an empty one, for which addFigure adds nothing.
    default: return {};
    }
}

// Three dots: the place isn't final.
void addDots(Figure& figure, int s)
{
    // The dots are one pixel large and stand to the right of the marker at its foot; for s = 5
    // they begin at 10, 14 and 18.
    for (const int x : {s + 5, s + 9, s + 13}) {
        const double left = x, low = -s - 1;
        figure.closed.push_back({{left, low}, {left + 1, low}, {left + 1, low + 1}, {left, low + 1}});
    }
}

int widthOf(int snapMode) // pixels
{
    // The geometric centre has the same ring as the centre; only the thicker line tells them
    // apart.
    return snapMode == SnapMode::GeometricCentre ? 4 : 2;
}

Figure plus(double a)
{
    return {{}, {{{-a, 0}, {a, 0}}, {{0, -a}, {0, a}}}};
}

Figure diagonals(double a)
{
    return {{}, {{{-a, -a}, {a, a}}, {{-a, a}, {a, -a}}}};
}

// TRACKPATH may hide the way along an angle from the last point.
bool isHidden(const TrackingPoints::Way& way)
{
    constexpr int hidesPolar = 2;
    // Mode 0 marks a way along an angle. A way that isn't shown at all doesn't count as hidden
    // here.
    const bool isPolar = way.mode == 0 && way.isShown;
    return isPolar && (getSysVarInt(L"TRACKPATH") & hidesPolar);
}

// Where such a way begins must be seen, or nothing of it is.
bool beginsAside(const TrackingPoints::Way& way, const ZrViewport& viewport)
{
    const ZrGePoint3d start = viewport.cvwtd(way.start);
    const DisplayRect& window = viewport.scale().window;
    // Half a pixel of tolerance, so that a start right on the border still counts as seen. Ways
    // along an angle are left out of this test.
    const double half = viewport.scale().displayPerPixel / 2;
    return way.mode && (start.x < window.xMin - half || start.x > window.xMax + half ||
                        start.y < window.yMin - half || start.y > window.yMax + half);
}

// What lies over one viewport.
class Picture
{
public:
    explicit Picture(const ZrViewport& viewport) : m_viewport(viewport) {}

    void addFigure(const Figure& figure, const ZrGePoint3d& place, int pixels);
    void addThin(const Figure& figure, const ZrGePoint3d& place, unsigned colour);
    void addCross(const ZrGePoint3d& place);
    void addWay(const TrackingPoints::Way& way, const ZrGePoint3d& place);

    OverlayAreas areas;

private:
    void addLines(const std::vector<Line>& lines, const ZrGePoint3d& place, ComplexColor colour,
                  bool isClosed, int pixels);
    void addBentWay(const TrackingPoints::Way& way, const ZrGePoint3d& to);
    ComplexColor colourAlong(const ZrGeVector3d& way) const;
    ZrGePoint2d seen(const ZrGePoint3d& world) const
    {
        const ZrGePoint3d place = m_viewport.cvwtd(world);
        return {place.x, place.y};
    }

    // Only a reference, so the viewport must outlive the picture.
    const ZrViewport& m_viewport;
};

void Picture::addLines(const std::vector<Line>& lines, const ZrGePoint3d& place, ComplexColor colour,
                       bool isClosed, int pixels)
{
    const ZrGePoint2d centre = seen(place);
    // Corners are given in pixels and scaled here, so figures have the same size at any zoom: 5
    // pixels at 0.1 units each become 0.5.
    const double pixel = m_viewport.scale().displayPerPixel;
    for (const Line& line : lines) {
        OverlayPicture::Area& area = areas.emplace_back();
        area.colour = colour;
        area.isClosed = isClosed;
        area.pixels = pixels;
        for (const ZrGePoint2d& corner : line)
            area.corners.emplace_back(centre.x + corner.x * pixel, centre.y + corner.y * pixel);
    }
}

void Picture::addFigure(const Figure& figure, const ZrGePoint3d& place, int pixels)
{
    const ComplexColor colour =
        ComplexColor::bgr(settingFor(colourContext(m_viewport), InterfaceColour::ModelSnapMarker));
    addLines(figure.closed, place, colour, true, pixels);
    addLines(figure.open, place, colour, false, pixels);
}

void Picture::addThin(const Figure& figure, const ZrGePoint3d& place, unsigned colour)
{
    // Only the open lines are drawn; the figures from plus and diagonals have no others.
    addLines(figure.open, place, ComplexColor::bgr(settingFor(colourContext(m_viewport), colour)), false, 1);
}

// Where the pointer is on its way; larger screens have larger ones.
void Picture::addCross(const ZrGePoint3d& place)
{
    constexpr double shareOfScreen = 0.005;
    constexpr int screenWidth = 0, screenHeight = 1;
    const int screen = std::max(GetSystemMetrics(screenWidth), GetSystemMetrics(screenHeight));
    // The arm is measured along each axis, hence the division by the root of 2. A screen 1920 wide
    // gives 9.6, cut to 9, and then 6.36, cut to 6.
    const double arm = std::floor(std::floor(shareOfScreen * screen) / std::numbers::sqrt2);
    addThin(diagonals(arm), place, InterfaceColour::ModelCrosshair);
}

ComplexColor Picture::colourAlong(const ZrGeVector3d& way) const
{
    const unsigned base = settingFor(colourContext(m_viewport), InterfaceColour::ModelTracking);
    if (!settingFor(colourContext(m_viewport), InterfaceColour::ModelTrackingTint))
        return ComplexColor::bgr(base);
    ZrGeVector3d own;
    // The tints belong to the user's axes, so the direction is compared in the user's system.
    cvwtuv(way.data(), own.data());
    const auto tints = getTintForXYZColors(base);
    for (std::size_t axis = 0; axis < tints.size(); ++axis)
        if (std::abs(own[static_cast<int>(axis)]) >= own.length() * (1 - 1e-12))
            return ComplexColor::bgr(tints[axis]);
    return ComplexColor::bgr(base);
}

// Straight ways are seen to the border of the picture: from the last point only forth, else both ways. How
// an object would go on is shown as far as the pointer.
void Picture::addWay(const TrackingPoints::Way& way, const ZrGePoint3d& place)
{
    constexpr int onlyToPoint = 1; // of TRACKPATH
    const int path = getSysVarInt(L"TRACKPATH");
    const bool isPolar = way.mode == 0;
    if (!way.isShown || isHidden(way))
        return;
    // The far ends below are found by stretching a straight line, which can't work for an arc.
    if (!way.curve->isKindOf(ZrGe::kLinearEnt3d))
        return addBentWay(way, place);
    constexpr double farAway = 1e4; // pixels
    const ZrGePoint2d start = seen(way.start), end = seen(place);
    const double length = start.distanceTo(end);
    // Pointer and start fall on one spot of the picture: there is no direction, and the next line
    // would divide by zero.
    if (length == 0)
        return;
    // Long enough to leave any usual window. At 0.1 units a pixel and a length of 50, the factor
    // is 1000 / 50 = 20.
    const ZrGeVector2d reach = (end - start) * (farAway * m_viewport.scale().displayPerPixel / length);
    // An extension always ends at the place. The TRACKPATH bit shortens the other ways, but not
    // those along an angle, which have a bit of their own in isHidden.
    const bool goesOn = way.mode != SnapMode::Extension && (isPolar || !(path & onlyToPoint));
    const ComplexColor colour = colourAlong(place - way.start);
    if (OverlayPicture::Area* const line =
            addLine(areas, m_viewport, goesOn && !isPolar ? start - reach : start, goesOn ? end + reach : end,
                    colour))
        line->isDashed = true;
}

void Picture::addBentWay(const TrackingPoints::Way& way, const ZrGePoint3d& to)
{
    constexpr int steps = 24; // of a full turn
    const ZrGeCurve3d& curve = *way.curve;
    const double whole = curve.interval().length(), start = curve.paramOf(way.start);
    const double sweep = way.sweepTo(to);
    // The pieces follow the share of the whole curve: a sweep of 0.3 of it gives 1 + 7 = 8. The 1
    // added keeps the divisor below from being 0. The sign of sweep stays out of the count but
    // sets the direction of the points.
    const int count = 1 + static_cast<int>(steps * std::abs(sweep) / whole);
    OverlayPicture::Area& line = areas.emplace_back();
    line.colour = ComplexColor::bgr(settingFor(colourContext(m_viewport), InterfaceColour::ModelTracking));
    line.isDashed = true;
    line.isClosed = false;
    for (int i = 0; i <= count; ++i)
        line.corners.push_back(seen(curve.evalPoint(start + sweep * i / count)));
}
} // namespace

namespace
{
// A module's figure in the colour of all others, unless it has one of its own.
class ColouredGlyph : public ZrGiDrawable
{
public:
    ColouredGlyph(ZrGiGlyph& glyph, ZrCmEntityColor colour) : m_glyph(glyph), m_colour(colour) {}

private:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        // Set before the glyph draws, so that a colour which the glyph sets itself comes later and
        // wins.
        draw->subEntityTraits().setTrueColor(m_colour);
        return m_glyph.worldDraw(draw);
    }
    void subViewportDraw(ZrGiViewportDraw* draw) override
    {
        draw->subEntityTraits().setTrueColor(m_colour);
        m_glyph.viewportDraw(draw);
    }

    // Not owned: the module's glyph has to outlive this wrapper. show therefore erases the wrapper
    // before it replaces the picture.
    ZrGiGlyph& m_glyph;
    const ZrCmEntityColor m_colour;
};
} // namespace

SnapMarker::SnapMarker() = default;
SnapMarker::~SnapMarker()
{
    // Timers hold the address of this object and the transient manager that of m_glyph, so both
    // have to be taken back first.
    clear();
}

void SnapMarker::show(SnapPicture picture)
{
    const bool hasGoneOn = picture.pointer != m_picture.pointer;
    // A lingering picture stays until the pointer really moves.
    if (m_lingers && !hasGoneOn)
        return;
    constexpr int namesPlaces = 0x2, namesWays = 0x20; // of DIZUDIVE
    const int aids = getSysVarInt(L"DIZUDIVE");
    const bool isSamePlace =
        m_overlay && picture.snapMode == m_picture.snapMode && picture.place == m_picture.place;
    // Must be worked out before clear, which resets m_hasTip, and before m_picture is overwritten.
    const bool keepsTip = m_hasTip && isSamePlace;
    // At the same place the timer is left alone, so small moves of the pointer don't start the
    // wait for the tip again.
    if (!isSamePlace || m_lingers)
        clear();
    eraseGlyph();
    m_overlay.reset();
    m_picture = std::move(picture);
    // Tracking shows its words at once if DIZUDIVE allows it. A plain snap has them only if they
    // were already there for this place.
    m_hasTip = m_picture.ways.empty() ? keepsTip : aids & namesWays;
    draw();
    if (!m_hasTip && !m_timer && m_picture.snapMode && (aids & namesPlaces))
        waitForTip();
}

void SnapMarker::clear()
{
    // The window is asked for only when a timer runs.
    DrawingView* const view = m_timer ? currentWindow() : nullptr;
    if (view)
        view->removeTimer(m_timer);
    m_timer = 0;
    eraseGlyph();
    m_overlay.reset();
    m_hasTip = m_lingers = false;
    // Back to full strength, since fades may have stopped halfway.
    m_ink = 255;
    m_picture.words.clear();
}

void SnapMarker::linger(SnapPicture picture)
{
    constexpr int milliseconds = 800;
    // Ends an earlier timer before m_timer takes a new one.
    clear();
    m_picture = std::move(picture);
    draw();
    DrawingView* const view = currentWindow();
    // Without a window no timer could take the picture away, so it isn't marked as lingering;
    // endRequest then clears it.
    m_lingers = view != nullptr;
    if (view)
        m_timer = view->addTimer(milliseconds, beginsToFade, this, false);
}

bool SnapMarker::beginsToFade(void* context, unsigned long long)
{
    constexpr int milliseconds = 25;
    auto* const marker = static_cast<SnapMarker*>(context);
    // The single wait is over, and a repeating timer takes its place in m_timer, so that clear can
    // still stop the fading.
    if (marker == currentSnapMarker())
        marker->m_timer = currentWindow()->addTimer(milliseconds, fades, marker, true);
    return false;
}

bool SnapMarker::fades(void* context, unsigned long long)
{
    constexpr int step = 8;
    auto* const marker = static_cast<SnapMarker*>(context);
    // While another drawing is current, this marker keeps its ink and goes on fading later.
    if (marker != currentSnapMarker())
        return true; // in its own drawing
    // From 255 in steps of 8, the picture is drawn 31 more times, down to 7, and goes at step 32,
    // after about 800 milliseconds.
    marker->m_ink -= step;
    if (marker->m_ink > 0) {
        marker->draw();
        return true;
    }
    // Set to 0 first, so that clear doesn't remove the timer whose call is still running.
    marker->m_timer = 0;
    marker->clear();
    return false;
}

void SnapMarker::endRequest()
{
    // A lingering picture outlives its request and goes by its own timer.
    if (!m_lingers)
        clear();
}

void SnapMarker::refresh()
{
    if (m_overlay)
        draw();
}

void SnapMarker::waitForTip()
{
    constexpr int milliseconds = 600;
    if (DrawingView* const view = currentWindow())
        m_timer = view->addTimer(milliseconds, tipIsDue, this, false);
}

bool SnapMarker::tipIsDue(void* context, unsigned long long)
{
    auto* const marker = static_cast<SnapMarker*>(context);
    if (marker != currentSnapMarker())
        return false;
    // The timer has done its work; with 0 here, clear doesn't try to remove it, and show may start
    // another.
    marker->m_timer = 0;
    marker->m_hasTip = true;
    marker->draw();
    snapTipIsDue.tell();
    return false;
}

void SnapMarker::drawGlyph(const ZrViewport& viewport)
{
    ZrGiTransientManager* const shown = zrgiGetTransientManager();
    ZrGiGlyph* const glyph = m_picture.custom && shown ? m_picture.custom->glyph() : nullptr;
    // The glyph has to accept its place first. If it doesn't, whatever glyph was shown before
    // stays untouched.
    if (!glyph || glyph->setLocation(viewport.cvwtd(m_picture.place)) != Zorv::eOk)
        return;
    // The manager knows the old wrapper by its address, so it must let go before the assignment
    // deletes it.
    eraseGlyph();
    m_glyph =
        std::make_unique<ColouredGlyph>(*glyph, entityColourFor(viewport, InterfaceColour::ModelSnapMarker));
    // Only for the window of this viewport, because the place was converted for it.
    shown->addTransient(m_glyph.get(), kTransientFeedback, 0, {viewport.windowNumber()});
}

void SnapMarker::eraseGlyph()
{
    // The manager is asked only if there is a glyph, and it gives the glyph up before reset
    // deletes it.
    if (ZrGiTransientManager* const shown = m_glyph ? zrgiGetTransientManager() : nullptr)
        shown->eraseTransient(m_glyph.get(), {});
    m_glyph.reset();
}

ZrString SnapMarker::words() const
{
    ZrString words = m_hasTip ? snapTip(m_picture) : ZrString();
    // Two spaces part the tip from the picture's own words, but only when both are there.
    if (!m_picture.words.empty())
        words += (words.empty() ? L"" : L"  ") + m_picture.words;
    return words;
}

void SnapMarker::draw()
{
    constexpr int showsMarkers = 1; // of DIZUDIVE
    const double scale = zredGetDpiScalingValue();
    // Cut to whole pixels: at a scale of 1.5 the arms are 7 and 6.
    const double placeArm = std::floor(5 * scale), centreArm = std::floor(4 * scale);
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    Picture shown(*viewport);
    const int size = static_cast<int>(prefs().DizuDiveSize * scale);
    const bool hasMarkers = getSysVarInt(L"DIZUDIVE") & showsMarkers;
    // One way that begins outside the window hides all of them. Without ways this is true.
    const bool showsWays =
        std::ranges::none_of(m_picture.ways, [&](const auto& way) { return beginsAside(way, *viewport); });
    for (const TrackingPoints::Way& way : m_picture.ways) {
        if (!showsWays)
            break;
        shown.addWay(way, m_picture.place);
        if (hasMarkers && way.isShown)
            shown.addFigure(figureOf(way.mode, size), way.mark, widthOf(way.mode));
    }
    for (const ZrGePoint3d& place : m_picture.crosses)
        shown.addThin(plus(placeArm), place, InterfaceColour::ModelSnapMarker);
    for (const DizuDive::Centre& centre : m_picture.centres) {
        shown.addThin(plus(centreArm), centre.point, InterfaceColour::ModelCrosshair);
        if (centre.isCentroid)
            shown.addThin(diagonals(centreArm), centre.point, InterfaceColour::ModelCrosshair);
    }
    if (m_picture.snapMode && hasMarkers) {
        Figure figure = figureOf(m_picture.snapMode, size);
        if (m_picture.isOpen)
            addDots(figure, size);
        shown.addFigure(figure, m_picture.place, widthOf(m_picture.snapMode));
        drawGlyph(*viewport);
    } else if (showsWays && !std::ranges::all_of(m_picture.ways, isHidden)) {
        shown.addCross(m_picture.place);
    }
    // The ink is set in one place for all areas, so the whole picture fades evenly.
    for (OverlayPicture::Area& area : shown.areas)
        area.ink = m_ink;
    // A listener may set this to false; the overlay then goes without words.
    bool standsAlone = true;
    snapTipIsDrawn.tell(standsAlone);
    const ZrString words = standsAlone ? this->words() : ZrString();
    // A glyph alone still gets an overlay below, because refresh and show take m_overlay as the
    // sign that a picture is up.
    if (shown.areas.empty() && !m_glyph && words.empty())
        return;
    const ZrGePoint3d pointer = viewport->cvwtd(m_picture.pointer);
    if (!m_overlay)
        m_overlay = std::make_unique<OverlayPicture>();
    // The words stand at the pointer, not at the place that was found.
    m_overlay->show(shown.areas, {words, {pointer.x, pointer.y}});
}

SnapMarker* currentSnapMarker()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<SnapMarker>() : nullptr;
}
