/*
 * Sweeps the chosen profiles along a path, into bodies that carry a recipe of how they were made.
 * Sweeping::run asks for the profiles, then chooseWay repeats its question while options change
 * m_wishes, the expressions and m_base, until a path is picked. Only then is the seat worked out,
 * since it depends on profiles, path and base together.
 */
#include <cmath>
#include <numbers>
#include <optional>

#include "database/coordinates.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"
#include "surfaces/message_names.h"
#include "surfaces/private/paths.h"
#include "surfaces/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{
class Sweeping
{
public:
    void run()
    {
        const std::vector<Profile> profiles = askProfiles(Message::AskToSweep, Takes::OpenToo);
        Path path = profiles.empty() ? Path() : chooseWay(profiles);
        if (!path)
            return;
        const zr::SectionSeat seat = seatOf(profiles, *path.curve, m_base ? &*m_base : nullptr);
        // Profiles that the path already starts on stay where they are. Others are carried to its
        // start, unless alignment is off: then they are swept from their own place.
        const bool goesToStart = m_wishes.aligns && !seat.isOnPath;
        // stand points to a local of run, so m_wishes must not be used for a sweep once run has
        // returned.
        if (seat.isOnPath)
            m_wishes.stand = &seat.base;
        const zr::UsersPlane plane = usersPlane();
        const Line way{path.curve.get()};
        // The builder and the recipe after it describe the same sweep: the recipe repeats flags,
        // scale, twist, base and plane as numbers known by their places. A setting added to one
        // has to go into the other, too.
        makeBodies(
            profiles,
            [&](ZrDb3dSolid& solid, const Profile& profile) {
                zr::ShapeKernel* const kernel = zr::shapeKernel();
                // Starts as the profile's own shape, so the sweep takes it moved or unmoved. If
                // moving fails there is no shape, the sweep is skipped and the status of the move
                // is returned.
                zr::ShapeResult body{Zorv::eOk, profile.area->shape()};
                if (goesToStart)
                    body = kernel->transformed(body.shape,
                                               zr::placing(profile.line(), seat.base, *path.curve, plane));
                if (body.shape)
                    body = kernel->swept(body.shape, {way}, m_wishes);
                return body.shape ? solid.setShape(body.shape) : body.status;
            },
            {zr::SurfaceRecipe::Swept,
             {path.isReversed ? 1. : 0., seat.isOnPath ? 3. : 0., m_wishes.aligns ? 1. : 0.,
              m_wishes.banks ? 1. : 0., m_wishes.scale, m_wishes.twist, 1, seat.base.x, seat.base.y,
              seat.base.z, 0, plane.right.x, plane.right.y, plane.right.z, plane.up.x, plane.up.y,
              plane.up.z},
             {sourceOf(path)},
             {},
             {},
             m_scaleExpression,
             m_twistExpression},
            path.used());
    }

private:
    Path chooseWay(const std::vector<Profile>& profiles)
    {
        for (;;) {
            EntityPick pick;
            const Answer answer = askObject(Message::AskSweepPath, pick, {.isChanged = false});
            if (answer.isGiven()) {
                if (Path path = pathFrom(pick, profiles))
                    return path;
            } else if (answer.is(L"Alignment")) {
                askAlignment();
            } else if (answer.is(L"Base")) {
                askBase();
            } else if (answer.is(L"Scale")) {
                askScale();
            } else if (answer.is(L"Twist")) {
                askTwist();
            } else {
                return {};
            }
            // A pick that yields no path gets here as well and leads to the question again.
            if (cancel()) // what an option asked
                return {};
        }
    }

    void askAlignment()
    {
        const Answer answer = askWord(Message::AskAligned, {.byDefault = m_wishes.aligns ? L"Yes" : L"No"});
        if (answer.isOption())
            m_wishes.aligns = answer.is(L"Yes");
    }

    void askBase()
    {
        LocalPoint point;
        if (!askPoint(Message::AskSweepBase, point).isGiven())
            return;
        m_base = inWorld(point);
    }

    void askScale()
    {
        double scale = m_wishes.scale, end = 0;
        const DistanceWishes aSize{.notZero = true, .notNegative = true};
        const Answer answer =
            askNumber({m_mayFollow ? Message::AskSweepScaleOrExpression : Message::AskSweepScale, scale},
                      scale, {.notZero = true, .notNegative = true});
        // The empty expression wipes out one given earlier, which would otherwise go into the
        // recipe beside the new number.
        if (answer.isGiven())
            setScale({scale, {}});
        // Here scale holds the length at the start: 2 at the start and 5 at the end give 5 / 2 =
        // 2.5. Neither may be zero or negative, so the quotient is above zero.
        if (answer.is(L"Reference") && askDistance(Message::AskScaleStart, scale, aSize).isGiven() &&
            askDistance(Message::AskScaleEnd, end, aSize).isGiven())
            setScale({end / scale, {}});
        if (answer.is(L"Expression"))
            if (const auto measure = askMeasure())
                setScale(*measure);
    }

    void setScale(const Measure& scale)
    {
        m_wishes.scale = scale.value;
        m_scaleExpression = scale.expression;
    }

    void askTwist()
    {
        const unsigned plain = m_wishes.banks ? Message::AskTwistOfBanking : Message::AskSweepTwist;
        const unsigned following =
            m_wishes.banks ? Message::AskTwistOfBankingOrExpression : Message::AskTwistOrExpression;
        Measure twist;
        // The default is shown as a sign and a size: -0.5 goes in as "-" and 0.5.
        const Answer answer = askAngle(
            {m_mayFollow ? following : plain, m_wishes.twist < 0 ? L"-" : L"", std::abs(m_wishes.twist)},
            twist.value, {.kind = AngleKind::Slope});
        const bool banks = answer.is(L"Bank");
        if (answer.is(L"Expression")) {
            const auto measure = askMeasure(Sign::Any);
            if (!measure)
                return;
            // An expression counts in degrees, while the twist is kept in radians: 90 becomes
            // about 1.571.
            twist = {measure->value * std::numbers::pi / 180, measure->expression};
        } else if (!answer.isGiven() && !banks) {
            return;
        }
        // Banking and a twist exclude each other: Bank sets the twist to 0 and empties its
        // expression, and a given twist turns banking off.
        m_wishes.twist = banks ? 0 : twist.value;
        m_twistExpression = twist.expression;
        m_wishes.banks = banks;
    }

    zr::SweepWishes m_wishes;
    ZrString m_scaleExpression, m_twistExpression;
    const bool m_mayFollow = surfacesFollow();
    std::optional<ZrGePoint3d> m_base; // else the middle
};
} // namespace

void sweepCommand()
{
    Sweeping().run();
}
