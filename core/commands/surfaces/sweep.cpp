#include <cmath>
#include <numbers>

#include "application/say.h"
#include "database/coordinates.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/prompts.h"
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
        const Path path = profiles.empty() ? Path() : chooseWay(profiles);
        if (!path)
            return;
        if (!m_isTwistAsked)
            m_wishes.banks = windsRound(*path.curve); // else the profile would tumble round a thread
        const Line way{path.curve.get()};
        makeBodies(
            profiles,
            [&](ZrDb3dSolid& solid, const ZrDbRegion& area) {
                const zr::ShapeResult result = zr::shapeKernel()->swept(area.shape(), way, m_wishes);
                return result.shape ? solid.setShape(result.shape) : result.status;
            },
            {zr::SurfaceRecipe::Swept,
             {path.isReversed ? 1. : 0., 0, m_wishes.aligns ? 1. : 0., m_wishes.banks ? 1. : 0.,
              m_wishes.scale, m_wishes.twist, m_wishes.base ? 1. : 0., m_base.x, m_base.y, m_base.z, 0},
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
        enum Option { Alignment = 1, Base, Scale, Twist };
        for (;;) {
            EntityPick pick;
            switch (const int answer = ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskSweepPath),
                                                                     rcCoreMsg(Message::SweepKeywords))) {
            case Alignment: askAlignment(); break;
            case Base: askBase(); break;
            case Scale: askScale(); break;
            case Twist: askTwist(); break;
            default:
                if (answer != UDStatus::Value)
                    return {};
                if (Path path = pathFrom(pick, profiles))
                    return path;
            }
            if (cancel()) // what an option asked
                return {};
        }
    }

    void askAlignment()
    {
        const int answer = askKeyword(m_wishes.aligns ? Message::AskAlignedNow : Message::AskUnalignedNow,
                                      Message::AlignKeywords);
        if (answer > 0)
            m_wishes.aligns = answer == 1;
    }

    void askBase()
    {
        ZrGePoint3d point;
        const int answer = askPoint(rcCoreMsg(Message::AskSweepBase), point);
        if (answer == UDStatus::Value)
            m_base = inWorld(point);
        m_wishes.base = answer == UDStatus::Value ? &m_base : m_wishes.base;
    }

    void askScale()
    {
        constexpr int reference = 1, expression = 2;
        constexpr unsigned aSize = InputControl::NotZero | InputControl::NotNegative;
        CZrGetUserInput input(
            InputControl::AllowNull | InputControl::MatchKeywords | aSize,
            rcCoreMsg(m_mayFollow ? Message::SweepScaleOrExpressionKeywords : Message::SweepScaleKeywords));
        input.prompt(rcCoreMsg(m_mayFollow ? Message::AskSweepScaleOrExpression : Message::AskSweepScale),
                     m_wishes.scale);
        double scale = 0, end = 0;
        const int answer = input.GetReal(&scale);
        if (answer == UDStatus::Value)
            setScale({scale, {}});
        if (answer == reference &&
            askDistance(rcCoreMsg(Message::AskScaleStart), scale, nullptr, {}, {}) == UDStatus::Value &&
            askDistance(rcCoreMsg(Message::AskScaleEnd), end, nullptr, {}, {}) == UDStatus::Value)
            setScale({end / scale, {}});
        if (answer == expression)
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
        constexpr int bank = 1, expression = 2;
        CZrGetUserInput input(
            InputControl::AllowNull | InputControl::MatchKeywords,
            rcCoreMsg(m_mayFollow ? Message::TwistOrExpressionKeywords : Message::SweepTwistKeywords));
        const unsigned plain = m_wishes.banks ? Message::AskTwistOfBanking : Message::AskSweepTwist;
        const unsigned following =
            m_wishes.banks ? Message::AskTwistOfBankingOrExpression : Message::AskTwistOrExpression;
        input.prompt(rcCoreMsg(m_mayFollow ? following : plain), m_wishes.twist < 0 ? L"-" : L"",
                     std::abs(m_wishes.twist));
        Measure twist;
        const int answer = input.GetAngle(&twist.value);
        if (answer == expression) {
            const auto measure = askMeasure(Signed::Yes);
            if (!measure)
                return;
            twist = {measure->value * std::numbers::pi / 180, measure->expression};
        } else if (answer != UDStatus::Value && answer != bank) {
            return;
        }
        m_isTwistAsked = true;
        m_wishes.twist = answer == bank ? 0 : twist.value;
        m_twistExpression = twist.expression;
        m_wishes.banks = answer == bank;
    }

    zr::SweepWishes m_wishes;
    ZrString m_scaleExpression, m_twistExpression;
    const bool m_mayFollow = surfacesFollow();
    bool m_isTwistAsked = false;
    ZrGePoint3d m_base;
};
} // namespace

void sweepCommand()
{
    Sweeping().run();
}
