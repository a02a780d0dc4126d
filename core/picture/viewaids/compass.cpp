/*
 * Draws three rings of marks and the letters of the axes around the middle of a view, with one
 * transient for each viewport that has wanted it. showCompasses() compares what the settings ask
 * for with what isShown remembers, and adds or erases where the two differ. The drawing takes
 * centre and size from the current viewport at the time of painting, so nothing about the view is
 * stored.
 */
#include "viewaids/compass.h"

#include <array>
#include <cmath>
#include <map>
#include <numbers>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "transients/transient_kinds.h"
#include "transients/ZrTransient.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
class Compass : public ZrTransient
{
public:
    bool isShown = false;

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    static void drawRing(ZrGiViewportGeometry& geometry, const ZrGePoint3d& centre, double radius, int axis);
    static void drawLetter(ZrGiViewportGeometry& geometry, const ZrGePoint3d& at, double half, int axis);
};

// Marks stand upright on the plane of their ring.
void Compass::drawRing(ZrGiViewportGeometry& geometry, const ZrGePoint3d& centre, double radius, int axis)
{
    constexpr int marks = 48;
    constexpr double length = 0.02; // of the radius
    for (int i = 0; i < marks; ++i) {
        const double angle = 2 * std::numbers::pi * i / marks;
        ZrGeVector3d way, up;
        // The two coordinates other than axis span the plane of the ring: for Z, axis 2, the
        // cosine goes to x and the sine to y.
        way[(axis + 1) % 3] = std::cos(angle) * radius;
        way[(axis + 2) % 3] = std::sin(angle) * radius;
        up[axis] = length / 2 * radius;
        const std::array<ZrGePoint3d, 2> mark{centre + way - up, centre + way + up};
        geometry.polyline(2, mark.data());
    }
}

// It faces the user. The place is in display coordinates.
void Compass::drawLetter(ZrGiViewportGeometry& geometry, const ZrGePoint3d& at, double half, int axis)
{
    // Corners count in halves of the letter's height from its middle, so -1 and 1 are its edges.
    const auto line = [&](std::initializer_list<ZrGePoint2d> corners) {
        std::vector<ZrGePoint3d> points;
        for (const ZrGePoint2d& corner : corners)
            points.emplace_back(at.x + corner.x * half, at.y + corner.y * half, 0);
        geometry.polylineDc(static_cast<unsigned>(points.size()), points.data());
    };
    switch (axis) {
    case 0:
        line({{-1, 1}, {1, -1}});
        line({{-1, -1}, {1, 1}});
        break;
    case 1:
        line({{-1, 1}, {0, 0}, {1, 1}});
        line({{0, 0}, {0, -1}});
        break;
    default: line({{-1, 1}, {1, 1}, {-1, -1}, {1, -1}});
    }
}

void Compass::subViewportDraw(ZrGiViewportDraw* draw)
{
    constexpr double size = 0.8, letters = 1.1, letterSize = 0.05; // of the view, of the radius
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const DisplayRect& window = viewport->scale().window;
    // A window of 200 by 100 gives a radius of 40, letters 44 from the centre and 2 as half their
    // height.
    const double radius = size / 2 * std::min(window.xMax - window.xMin, window.yMax - window.yMin);
    const ZrGePoint3d centre =
        viewport->cvdtw({(window.xMin + window.xMax) / 2, (window.yMin + window.yMax) / 2, 0});
    draw->subEntityTraits().setTrueColor(ZrCmEntityColor(0, 150, 0));
    for (int axis = 0; axis < 3; ++axis) {
        drawRing(draw->geometry(), centre, radius, axis);
        ZrGePoint3d end = centre;
        end[axis] += letters * radius;
        // The place is found in the world, along the axis, and converted afterwards, so the letter
        // moves with its axis but isn't tilted by it.
        drawLetter(draw->geometry(), viewport->cvwtd(end), letterSize * radius, axis);
    }
}
} // namespace

void showCompasses()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    ZrGiTransientManager* const transients = zrgiGetTransientManager();
    if (!globals || !transients || !windlist)
        return;
    // The manager is given the address of a Compass, and a map leaves its elements where they are
    // while others come and go.
    std::map<short, Compass>& all = globals->part<std::map<short, Compass>>(); // by window number
    std::erase_if(all, [](const auto& each) { return !findvport(each.first); });
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        const bool isWanted = each->settings().view.compassShown && each->isOnScreen();
        // No entry is made for a viewport that hasn't wanted a compass so far.
        if (!isWanted && !all.contains(each->windowNumber()))
            continue;
        Compass& compass = all[each->windowNumber()];
        // Stores the new state and skips viewports where nothing has changed, so adding and
        // erasing alternate.
        if (std::exchange(compass.isShown, isWanted) == isWanted)
            continue;
        if (isWanted)
            transients->addTransient(&compass, kTransientFeedback, TransientOrder::Usual,
                                     {each->windowNumber()});
        else
            transients->eraseTransient(&compass, {});
    }
}
