#include "application/say.h"
#include "database/coordinates.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/number_question.h"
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
        const Line way{path.curve.get()};
        makeBodies(
            profiles,
            [&](ZrDb3dSolid& solid, const ZrDbRegion& area) {
                const zr::ShapeResult result = zr::shapeKernel()->swept(area.shape(), way, m_wishes);
                return result.shape ? solid.setShape(result.shape) : result.status;
            },
            {zr::SurfaceRecipe::Swept,
             {path.isReversed ? 1. : 0., 0},
             {sourceOf(path.source, zr::SurfaceSource::Path)}},
            path.source);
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
        askNumber(Message::AskSweepScale, m_wishes.scale, InputControl::NotZero | InputControl::NotNegative);
    }

    void askTwist()
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(Message::AskSweepTwist));
        double twist = 0;
        if (input.GetAngle(&twist) == UDStatus::Value)
            m_wishes.twist = twist;
    }

    zr::SweepWishes m_wishes;
    ZrGePoint3d m_base;
};
} // namespace

void sweepCommand()
{
    Sweeping().run();
}
