/*
 * Asks how a solid rises from its base, and turns the answers into the place at which its shape is
 * made. The Standing is shared by reference throughout: each preview writes the height, axis or
 * top radius into it before the caller's function draws the solid. HeightStage leads through the
 * options, and the simpler askHeight puts the single question through askSize. A pointed height is
 * worked out from the line of sight, so that the top appears to follow the pointer.
 */
#include "solids/standing.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/ZrDbEntity.h"
#include "drawing/new_curves.h"
#include "input/temporary_variable.h"
#include "questions/questions.h"
#include "solids/message_names.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

LocalVector towardsEye(const LocalPoint& point)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return localUp;
    const ViewProjection& projection = viewport->projection();
    // In a parallel view the eye is in the same direction from everywhere. With perspective it
    // depends on the point, as the way leads to the camera.
    if (!projection.isPerspective())
        return LocalVector::fromWorld(projection.toWorld(ZrGeVector3d::kZAxis));
    return LocalPoint::fromWorld(projection.toWorld(ZrGePoint3d(0, 0, projection.cameraDistance()))) - point;
}

namespace
{
constexpr int polarTracking = 8; // of DIZUDIVE

bool isSeenFromAbove(const Standing& solid)
{
    return towardsEye(solid.base).isParallelTo(solid.axis);
}

// At a point in the plane of the base, or off it.
double heightSeen(const Standing& solid, const LocalVector& way)
{
    // A point off the plane, such as one on another object, tells the height directly by its share
    // along the axis.
    if (isSize(way.z))
        return way.dotProduct(solid.axis);
    const LocalVector sight = towardsEye(solid.base + way).normal();
    if (!isSize(sight.z))
        return 0; // the plane is seen from its side
    // The axis is projected along the line of sight into the plane, and the way is measured in
    // units of that image. With the axis (0, 0, 1) and the sight (0, -0.6, 0.8) the image is (0,
    // 0.75, 0), so a way of (0, 3, 0) means 3 * 0.75 / 0.5625 = 4.
    const LocalVector image = solid.axis - sight * (solid.axis.z / sight.z); // of one unit, in the plane
    // If the axis points at the eye its image is a mere point and can't be divided by; the
    // distance from the base counts instead.
    return isSize(image.length()) ? way.dotProduct(image) / image.dotProduct(image)
                                  : way.length(); // seen from above
}
} // namespace

Answer askHeight(SizeQuestion question, Standing& solid, const CurveMaker& make)
{
    // Ortho mode would hold the pointer to the user's axes, while the height is read from where
    // the pointer is.
    const TemporaryVariable anyWay(L"ORTHOMODE", 0);
    // Only the bit for polar tracking is cleared; the other settings stay as the user has them.
    const TemporaryVariable noTracks(L"DIZUDIVE", getSysVarInt(L"DIZUDIVE") & ~polarTracking);
    GivenSize size;
    const CurveMaker shown = [&] {
        // The caller's function and the span below both read the height from the solid, so it has
        // to be there before they run.
        solid.height = size.value;
        return make();
    };
    question.lies = LengthLies::AsSeen;
    question.leavesPlane = true;
    question.span = [&](const ZrGePoint3d& pointer) {
        const LocalPoint top = solid.base + solid.axis * solid.height;
        // Seen along its axis, the top hides the base and a line between them would have no length
        // on the screen, so it leads to the pointer.
        return ShownLength{inWorld(solid.base), isSeenFromAbove(solid) ? pointer : inWorld(top),
                           solid.height < 0};
    };
    question.meant = [&solid](const LocalVector& way) {
        // A solid that grows both ways has its base in the middle: pointing 3 above it makes the
        // height 6.
        return heightSeen(solid, way) * (solid.growsBothWays ? 2 : 1);
    };
    const Answer answer = askSize(question, size, solid.base, shown);
    if (answer.isGiven())
        solid.height = size.value;
    return answer;
}

namespace
{
class HeightStage
{
public:
    HeightStage(Standing& solid, Freedom freedom, const CurveMaker& make)
        : m_solid(solid), m_freedom(freedom), m_make(make)
    {
    }

    bool run()
    {
        for (;;) {
            const Answer answer = askIt();
            if (answer.isGiven()) {
                if (isSize(m_solid.height))
                    return true;
                say(Message::SizeIsZero);
            } else if (answer.is(L"2Point")) {
                return askBetweenPoints(m_solid.height, m_make).isGiven();
            } else if (answer.is(L"Axis")) {
                // The axis and the height both come from the one point, so no further question
                // follows.
                return askAxis();
            } else if (answer.is(L"Top") && askTop()) {
                // Once the top radius is known, the height is asked again without that option. If
                // askTop is given up, the branch below ends the command.
                m_freedom = Freedom::Axis;
            } else {
                return false;
            }
        }
    }

private:
    Answer askIt()
    {
        // Indexed by Freedom, so the order has to match that of its values.
        constexpr unsigned questions[] = {Message::AskHeight, Message::AskHeightOrAxis,
                                          Message::AskHeightOrTop};
        return askHeight({.question = questions[static_cast<int>(m_freedom)],
                          .last = lastSolid().height,
                          .notNegative = false},
                         m_solid, m_make);
    }

    bool askAxis()
    {
        LocalPoint end = m_solid.base;
        // Serves the preview and the final answer alike. A way that is too short leaves the axis
        // as it was, because it has no direction; the preview then shows nothing.
        const auto leadsThere = [&] {
            const LocalVector way = end - m_solid.base;
            m_solid.height = way.length();
            if (isSize(m_solid.height))
                m_solid.axis = way.normal();
            return isSize(m_solid.height);
        };
        const auto shown = [&] { return leadsThere() ? m_make() : nullptr; };
        for (;;) {
            if (!askPoint(Message::AskAxisEnd, end,
                          {.from = m_solid.base, .preview = shown, .mayGoBelow = true})
                     .isGiven())
                return false;
            if (leadsThere()) {
                return true;
            }
            say(Message::SizeIsZero);
        }
    }

    bool askTop()
    {
        GivenSize size;
        const CurveMaker shown = [&] {
            m_solid.topRadius = size.value;
            return m_make();
        };
        // The height is that of the last preview, so the radius is measured from the top that the
        // user saw.
        const LocalPoint top = m_solid.base + m_solid.axis * m_solid.height;
        const Answer answer =
            askSize({.question = Message::AskTopRadius, .last = lastSolid().topRadius, .notZero = false},
                    size, top, shown);
        // Radii too small to be a size become exactly 0, a pointed top.
        m_solid.topRadius = isSize(size.value) ? size.value : 0;
        return answer.isGiven();
    }

    Standing& m_solid;
    Freedom m_freedom;
    const CurveMaker& m_make;
};
} // namespace

SolidPlace Standing::place(const LocalVector& xAxis) const
{
    // The middle lies half the height along the axis, and a negative height turns the axis round.
    // From a base at 0 with the height -4 the centre is at -2 and the axis points down.
    return {growsBothWays ? base : base + axis * (height / 2), xAxis, height < 0 ? -axis : axis};
}

bool askHeight(Standing& solid, Freedom freedom, const CurveMaker& make)
{
    return HeightStage(solid, freedom, make).run();
}
