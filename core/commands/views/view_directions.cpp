/*
 * Asks the user for a direction to look from, either by two angles or with a compass drawn over
 * the view, and converts between directions and angles. Both ways reckon in the user's coordinate
 * system, csps, and hand back a vector in world coordinates, or nothing when the user gives up.
 * The compass is a tool that redraws its picture at each move of the pointer and keeps the
 * direction of the click, which is read after the tool has finished. It needs a current viewport
 * before it is made, because it takes the shown area once, at its start.
 */
#include "views/view_directions.h"

#include <array>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "dragging/CTool.h"
#include "pal/messages.h"
#include "questions/questions.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/current_ucs.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "window/message_names.h"
#include "window/ZrApViewImp.h"

namespace
{
using Area = OverlayPicture::Area;
using Stroke = std::vector<ZrGePoint2d>;

// In shares of the height of the view.
constexpr double horizon = 0.2, axisLength = 0.2, letterSize = 0.03, ringRadius = 0.06;

Area lineOf(Stroke corners, int colour)
{
    // An Area is closed unless told otherwise, which ring() relies on; a stroke must not get a
    // line back to its start.
    Area line{std::move(corners), ComplexColor::index(colour)};
    line.isClosed = false;
    return line;
}

// The sphere of directions is laid flat: straight above is the centre, the inner ring is the
// horizon, and the outer ring is straight below. A click sets m_direction and ends the tool; a key
// that ends it leaves m_direction empty.
class Compass : public CTool
{
public:
    Compass() : m_shown(GetCurVP()->scale().window) { show({0, 0}); }

    const std::optional<ZrGeVector3d>& direction() const { return m_direction; }

private:
    void MouseMove(unsigned, ZrPoint<int> pointer, void*) override { show(fromCentre(pointer)); }
    void LButtonDown(unsigned, ZrPoint<int> pointer, void*) override
    {
        m_direction = towards(fromCentre(pointer));
        setFinished(true);
    }
    bool KeyDown(unsigned key, unsigned, unsigned, void*) override
    {
        if (key == zr::Key::Escape || key == zr::Key::Enter || key == zr::Key::Space)
            setFinished(true);
        // Every key is taken as handled, also those that do nothing here.
        return true;
    }

    // 1 is the horizon, 2 straight below.
    ZrGeVector2d fromCentre(const ZrPoint<int>& pointer) const
    {
        const ZrGePoint2d place = GetCurVP()->pixelToDisplay({pointer.x, WinNormalizeY(pointer.y)});
        // The pointer is measured from the middle of the whole view and not from the small rings,
        // which gives finer control. In a view 10 high, 2 units to the right of the middle are (1,
        // 0), a point on the horizon.
        return (place - m_shown.centre()) / (horizon * m_shown.height());
    }

    static ZrGeVector3d towards(const ZrGeVector2d& place)
    {
        const double distance = place.length();
        if (distance < 1)
            return {place.x, place.y, 1 - distance};
        // Towards 2 the divisor below goes to zero, and past 2 the height would turn positive
        // again. From just before the outer ring on, everything is therefore straight down.
        // Between the rings, (1.5, 0) gives (1.5, 0, -1).
        constexpr double pole = 1e-9;
        return distance > 2 - pole ? ZrGeVector3d(0, 0, -1)
                                   : ZrGeVector3d(place.x, place.y, (distance - 1) / (distance - 2));
    }

    ZrGePoint2d at(double x, double y) const // in shares of the height, from the centre
    {
        return m_shown.centre() + ZrGeVector2d(x, y) * m_shown.height();
    }

    Area ring(const ZrGeVector2d& centre, double radius) const
    {
        constexpr int corners = 48, white = 7;
        Area circle{{}, ComplexColor::index(white)};
        for (int i = 0; i < corners; ++i) {
            const double angle = 2 * std::numbers::pi * i / corners;
            circle.corners.push_back(
                at(centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)));
        }
        return circle;
    }

    void addAxes(const ZrGeVector3d& direction, std::vector<Area>& areas) const
    {
        // X, Y and Z as strokes in a box of side 1, in the order of the axes and colours below;
        // letterSize scales them.
        static const std::array<std::vector<Stroke>, 3> letters{
            {{{{0, 1}, {1, 0}}, {{1, 1}, {0, 0}}},
             {{{0, 1}, {.5, .5}, {1, 1}}, {{.5, .5}, {.5, 0}}},
             {{{0, 1}, {1, 1}, {0, 0}, {1, 0}}}}};
        constexpr std::array colours{1, 3, 5};
        static constexpr std::array axes{ZrGeVector3d(1, 0, 0), ZrGeVector3d(0, 1, 0), ZrGeVector3d(0, 0, 1)};
        // A view with nothing but the direction set, so twist, zoom and target of the real view
        // don't touch the picture. An axis that points to the eye shrinks to a point.
        pview view;
        view.direction = direction;
        const ViewProjection seen(view, 1);
        for (std::size_t i = 0; i < axes.size(); ++i) {
            const ZrGeVector3d end = seen.toDisplay(axes[i]) * axisLength;
            areas.push_back(lineOf({at(0, 0), at(end.x, end.y)}, colours[i]));
            for (const Stroke& stroke : letters[i]) {
                Stroke placed;
                for (const ZrGePoint2d& corner : stroke)
                    placed.push_back(
                        at(end.x + (corner.x + 0.3) * letterSize, end.y + (corner.y + 0.3) * letterSize));
                areas.push_back(lineOf(placed, colours[i]));
            }
        }
    }

    void show(const ZrGeVector2d& place)
    {
        constexpr int white = 7;
        constexpr double cross = 0.008;
        const double aspect = m_shown.width() / m_shown.height();
        // The middle lies three ring radii from the top and right edges, so the outer ring of two
        // radii keeps one radius of room. With an aspect of 2 it is at (0.82, 0.32) from the
        // centre.
        const ZrGeVector2d centre(aspect / 2 - 3 * ringRadius, 0.5 - 3 * ringRadius);
        std::vector<Area> areas{ring(centre, ringRadius), ring(centre, 2 * ringRadius)};
        // Keeps the mark within the outer ring when the pointer is farther out: a distance of 4
        // gives 0.5, so the mark lands at 2 ring radii. The small number avoids a division by zero
        // in the centre.
        const double reach = std::min(1.0, 2 / std::max(place.length(), 1e-9));
        const ZrGeVector2d mark = centre + place * (reach * ringRadius);
        areas.push_back(lineOf({at(mark.x - cross, mark.y), at(mark.x + cross, mark.y)}, white));
        areas.push_back(lineOf({at(mark.x, mark.y - cross), at(mark.x, mark.y + cross)}, white));
        addAxes(towards(place), areas);
        m_picture.show(std::move(areas));
        zredUpdateDisplayNoForce();
    }

    const DisplayRect m_shown;
    std::optional<ZrGeVector3d> m_direction;
    OverlayPicture m_picture;
};
} // namespace

ZrString textOf(double angle)
{
    // The sign is set apart and the bare amount formatted, so an angle below the plane reads as a
    // negative one.
    return (angle < 0 ? L"-" : L"") + ZrString::format(L"%.12q5", std::abs(angle));
}

bool askAngle(unsigned question, double& angle)
{
    return ::askAngle({question, textOf(angle)}, angle, {.kind = AngleKind::Slope, .byDefault = angle})
        .isGiven();
}

EyeAngles anglesOf(const ZrGeVector3d& direction)
{
    // Dot products with the three axes turn the world vector into the user's coordinates. Local
    // (1, 1, 0) gives 45 degrees in the plane and 0 from it; straight up gives 0 in the plane, as
    // atan2 does for two zeros.
    const ZrGeVector3d local(direction.dotProduct(csps->xAxis()), direction.dotProduct(csps->yAxis()),
                             direction.dotProduct(csps->zAxis()));
    return {std::atan2(local.z, std::hypot(local.x, local.y)), std::atan2(local.y, local.x)};
}

// The inverse of anglesOf, except that the length is lost: the result has length 1.
ZrGeVector3d directionOf(const EyeAngles& angles)
{
    const double inPlane = std::cos(angles.fromPlane);
    return inWorld(LocalVector(inPlane * std::cos(angles.inPlane), inPlane * std::sin(angles.inPlane),
                               std::sin(angles.fromPlane)));
}

std::optional<ZrGeVector3d> askDirectionByAngles(const ZrGeVector3d& now, bool beginsWithHeight)
{
    EyeAngles angles = anglesOf(now);
    const auto askHeight = [&] { return askAngle(Message::AskAngleFromPlane, angles.fromPlane); };
    // Height is asked once, before or after the angle in the plane as the flag says. The first
    // question left unanswered skips the rest and gives no direction.
    if ((beginsWithHeight && !askHeight()) || !askAngle(Message::AskAngleInPlane, angles.inPlane) ||
        (!beginsWithHeight && !askHeight()))
        return {};
    // Gives the new direction the length of the old one.
    return directionOf(angles) * now.length();
}

std::optional<ZrGeVector3d> askDirectionOnCompass()
{
    ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    if (!window || !GetCurVP())
        return {};
    sayLine(Message::HowToUseCompass);
    Compass tool;
    // The wait ends when the tool is finished, so the local object outlives its use. Ending it by
    // key leaves no direction and counts as giving up.
    if (!window->SetActiveToolAndWait(&tool) || !tool.direction())
        return {};
    return inWorld(LocalVector::ofNumbers(*tool.direction()));
}
