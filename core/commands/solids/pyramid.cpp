// PYRAMID, with a point or a flat top.
#include <cmath>

#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "input/number_question.h"
#include "input/temporary_variable.h"
#include "modeler/solid.h"
#include "solids/message_names.h"
#include "solids/solid_commands.h"
#include "solids/standing.h"
#include "variables/system_variables.h"

namespace
{
class PyramidCommand
{
public:
    void run()
    {
        aprintf(rcCoreMsg(m_reachesCorners ? Message::ReachesCorners : Message::ReachesEdges), m_sides);
        if (!askBase())
            return;
        const ZrScopeGuard inItsPlane([&] { elevfake(m_solid.base.z); }, elevunfake);
        if (askHeight(m_solid, Freedom::AxisAndTop, [&] { return shown(); }) && addSolid(place(), shape()))
            remember();
    }

private:
    // False, here and below: the command ends.
    bool askBase()
    {
        enum Option { Sides = 1, Edge };
        for (;;) {
            switch (askFirstPoint(rcCoreMsg(Message::AskPyramidCentre), m_solid.base,
                                  rcCoreMsg(Message::PyramidKeywords))) {
            case UDStatus::Value: return askRadius();
            case Edge: return askEdge();
            case Sides:
                if (!askSides())
                    return false;
                break;
            default: return false;
            }
        }
    }

    bool askSides()
    {
        constexpr int least = 3, most = 32;
        return askNumber(Message::AskSides, m_sides, least, most);
    }

    bool askRadius()
    {
        constexpr int otherWay = 1;
        for (;;) {
            GivenSize size;
            const auto take = [&] {
                m_radius = size.source == GivenSize::Last ? size.value : size.value * stretch();
                const ZrGeVector3d way(size.way.x, size.way.y, 0);
                const bool turns = size.source == GivenSize::Pointed || turnsWithPointer();
                m_corner = way.isZeroLength() || !turns ? userXAxis() : way.normal();
                if (!m_reachesCorners)
                    m_corner.rotateBy(M_PI / m_sides, ZrGeVector3d::kZAxis);
            };
            const int answer =
                askSize({m_reachesCorners ? Message::AskCornerRadius : Message::AskEdgeRadius,
                         lastSolid().radius,
                         {rcCoreMsg(m_reachesCorners ? Message::ToEdgesKeyword : Message::ToCornersKeyword)}},
                        size, m_solid.base, [&] {
                            take();
                            return shown();
                        });
            take();
            if (answer != otherWay)
                return answer == UDStatus::Value;
            m_reachesCorners = !m_reachesCorners;
        }
    }

    // From the middle to the corners, in relation to what the user means.
    double stretch() const { return m_reachesCorners ? 1 : 1 / std::cos(M_PI / m_sides); }

    // The base lies to the left of its edge.
    bool askEdge()
    {
        ZrGePoint3d from, to;
        if (askFirstPoint(rcCoreMsg(Message::AskEdgeStart), from) != UDStatus::Value)
            return false;
        const ZrScopeGuard inItsPlane([&] { elevfake(from.z); }, elevunfake);
        const auto take = [&] {
            const ZrGeVector3d half(ZrGeVector3d(to.x - from.x, to.y - from.y, 0) / 2);
            m_solid.base = from + half + ZrGeVector3d::kZAxis.crossProduct(half) / std::tan(M_PI / m_sides);
            m_radius = m_solid.base.distanceTo(from);
            if (isSize(m_radius))
                m_corner = (from - m_solid.base).normal();
            return isSize(m_radius);
        };
        for (;;) {
            const int answer = askPoint(
                rcCoreMsg(Message::AskEdgeEnd), to, nullptr, [&] { return take() ? shown() : nullptr; },
                &from);
            if (answer != UDStatus::Value)
                return false;
            if (take())
                return true;
            aprint(rcCoreMsg(Message::SizeIsZero));
        }
    }

    SolidPlace place() const
    {
        const bool isUpright = m_solid.axis.isParallelTo(ZrGeVector3d::kZAxis);
        return m_solid.place(isUpright ? m_corner : levelAcross(m_solid.axis));
    }

    SolidShape shape() const
    {
        return [this](ZrDb3dSolid& solid) {
            return solid.createPyramid(std::abs(shownSize(m_solid.height)), m_sides, m_radius, topRadius());
        };
    }
    double topRadius() const { return m_solid.topRadius.value_or(0) * stretch(); }

    std::unique_ptr<ZrDbEntity> shown() const
    {
        return isSize(m_radius) ? solidAt(place(), shape()) : nullptr;
    }

    void remember() const
    {
        LastSolid& last = lastSolid();
        last.radius = m_radius;
        last.height = m_solid.height;
        last.sides = m_sides;
        last.reachesCorners = m_reachesCorners;
        if (m_solid.topRadius)
            last.topRadius = *m_solid.topRadius;
    }

    Standing m_solid;
    int m_sides = lastSolid().sides;
    bool m_reachesCorners = lastSolid().reachesCorners;
    ZrGeVector3d m_corner; // where the first one lies
    double m_radius = 0;   // to the corners
};
} // namespace

void pyramidCommand()
{
    PyramidCommand().run();
}
