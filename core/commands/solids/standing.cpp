#include "solids/standing.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/ZrDbEntity.h"
#include "dragging/ZirDDJig.h"
#include "input/temporary_variable.h"
#include "solids/message_names.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

ZrGeVector3d towardsEye(const ZrGePoint3d& point)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return ZrGeVector3d::kZAxis;
    const ViewProjection& projection = viewport->projection();
    if (!projection.isPerspective())
        return inLocal(projection.toWorld(ZrGeVector3d::kZAxis));
    return inLocal(projection.toWorld(ZrGePoint3d(0, 0, projection.cameraDistance()))) - point;
}

namespace
{
constexpr int polarTracking = 8; // of DIZUDIVE

bool isSeenFromAbove(const Standing& solid)
{
    return towardsEye(solid.base).isParallelTo(solid.axis);
}

// At a point in the plane of the base, or off it.
double heightSeen(const Standing& solid, const ZrGeVector3d& way)
{
    if (isSize(way.z))
        return way.dotProduct(solid.axis);
    const ZrGeVector3d sight = towardsEye(solid.base + way).normal();
    if (!isSize(sight.z))
        return 0; // the plane is seen from its side
    const ZrGeVector3d image = solid.axis - sight * (solid.axis.z / sight.z); // of one unit, in the plane
    return isSize(image.length()) ? way.dotProduct(image) / image.lengthSqrd()
                                  : way.length(); // seen from above
}

double heightOf(const Standing& solid, const GivenSize& size)
{
    if (size.source == GivenSize::Pointed)
        return heightSeen(solid, size.way) * (solid.growsBothWays ? 2 : 1);
    const bool hangs = size.source == GivenSize::Typed && !size.way.isZeroLength() &&
                       ZirDDJig::canUseDynDimJig() && heightSeen(solid, size.way) < 0;
    return hangs ? -size.value : size.value; // what is typed beside a size tells how far alone
}
} // namespace

int askHeight(SizeQuestion question, Standing& solid, const CurveMaker& make)
{
    const TemporaryVariable anyWay(L"ORTHOMODE", 0);
    const TemporaryVariable noTracks(L"DIZUDIVE", getSysVarInt(L"DIZUDIVE", 0) & ~polarTracking);
    GivenSize size;
    const CurveMaker shown = [&] {
        solid.height = heightOf(solid, size);
        return make();
    };
    question.wishes.leavesPlane = true;
    question.wishes.span = [&](const ZrGePoint3d& pointer) {
        const ZrGePoint3d top = solid.base + solid.axis * solid.height;
        return std::pair(inWorld(solid.base), isSeenFromAbove(solid) ? pointer : inWorld(top));
    };
    const int answer = askSize(question, size, solid.base, shown);
    if (answer == UDStatus::Value)
        solid.height = heightOf(solid, size);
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
        enum Option { TwoPoints = 1, Axis, Top };
        for (;;) {
            switch (askIt()) {
            case UDStatus::Value:
                if (isSize(m_solid.height))
                    return true;
                aprint(rcCoreMsg(Message::SizeIsZero));
                break;
            case TwoPoints: return askBetweenPoints(m_solid.height, m_make) == UDStatus::Value;
            case Axis: return askAxis();
            case Top:
                if (!askTop())
                    return false;
                m_freedom = Freedom::Axis;
                break;
            default: return false;
            }
        }
    }

private:
    int askIt()
    {
        constexpr unsigned texts[][2] = {{Message::AskHeight, Message::HeightKeywords},
                                         {Message::AskHeightOrAxis, Message::AxisKeywords},
                                         {Message::AskHeightOrTop, Message::TopKeywords}};
        const auto& [text, keywords] = texts[static_cast<int>(m_freedom)];
        return askHeight({text, lastSolid().height, {rcCoreMsg(keywords), InputControl::NotZero}}, m_solid,
                         m_make);
    }

    bool askAxis()
    {
        ZrGePoint3d end = m_solid.base;
        const auto leadsThere = [&] {
            const ZrGeVector3d way = end - m_solid.base;
            m_solid.height = way.length();
            if (isSize(m_solid.height))
                m_solid.axis = way.normal();
            return isSize(m_solid.height);
        };
        const auto shown = [&] { return leadsThere() ? m_make() : nullptr; };
        for (;;) {
            if (askPoint(rcCoreMsg(Message::AskAxisEnd), end, nullptr, shown, &m_solid.base) !=
                UDStatus::Value)
                return false;
            if (leadsThere())
                return true;
            aprint(rcCoreMsg(Message::SizeIsZero));
        }
    }

    bool askTop()
    {
        GivenSize size;
        const CurveMaker shown = [&] {
            m_solid.topRadius = size.value;
            return m_make();
        };
        const ZrGePoint3d top = m_solid.base + m_solid.axis * m_solid.height;
        const SizeQuestion question{
            Message::AskTopRadius, lastSolid().topRadius, {nullptr, InputControl::NotNegative}};
        const int answer = askSize(question, size, top, shown);
        m_solid.topRadius = isSize(size.value) ? size.value : 0;
        return answer == UDStatus::Value;
    }

    Standing& m_solid;
    Freedom m_freedom;
    const CurveMaker& m_make;
};
} // namespace

SolidPlace Standing::place(const ZrGeVector3d& xAxis) const
{
    return {growsBothWays ? base : base + axis * (height / 2), xAxis, height < 0 ? -axis : axis};
}

bool askHeight(Standing& solid, Freedom freedom, const CurveMaker& make)
{
    return HeightStage(solid, freedom, make).run();
}
