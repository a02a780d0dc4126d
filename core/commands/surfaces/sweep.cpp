#include "application/say.h"
#include "database/coordinates.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/bodies.h"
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
             {sourceOf(path)}},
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
        constexpr int reference = 1;
        constexpr unsigned aSize = InputControl::NotZero | InputControl::NotNegative;
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords | aSize,
                              rcCoreMsg(Message::SweepScaleKeywords));
        input.prompt(rcCoreMsg(Message::AskSweepScale), m_wishes.scale);
        double scale = 0, end = 0;
        const int answer = input.GetReal(&scale);
        if (answer == UDStatus::Value)
            m_wishes.scale = scale;
        if (answer == reference &&
            askDistance(rcCoreMsg(Message::AskScaleStart), scale, nullptr, {}, {}) == UDStatus::Value &&
            askDistance(rcCoreMsg(Message::AskScaleEnd), end, nullptr, {}, {}) == UDStatus::Value)
            m_wishes.scale = end / scale;
    }

    void askTwist()
    {
        constexpr int bank = 1;
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::SweepTwistKeywords));
        input.prompt(rcCoreMsg(m_wishes.banks ? Message::AskTwistOfBanking : Message::AskSweepTwist));
        double twist = 0;
        const int answer = input.GetAngle(&twist);
        if (answer != UDStatus::Value && answer != bank)
            return;
        m_isTwistAsked = true;
        m_wishes.twist = answer == bank ? 0 : twist;
        m_wishes.banks = answer == bank;
    }

    zr::SweepWishes m_wishes;
    bool m_isTwistAsked = false;
    ZrGePoint3d m_base;
};
} // namespace

void sweepCommand()
{
    Sweeping().run();
}
