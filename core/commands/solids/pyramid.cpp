// PYRAMID, with a point or a flat top.
#include <cmath>

#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "input/temporary_variable.h"
#include "modeler/mesh.h"
#include "modeler/solid.h"
#include "questions/questions.h"
#include "solids/message_names.h"
#include "solids/solid_commands.h"
#include "solids/standing.h"
#include "variables/system_variables.h"

namespace
{
// Asks for a pyramid step by step and keeps the answers in its fields, from which place() and
// shape() build both the preview and the final solid. The base comes first, as a centre and radius
// or as one edge, then the height. However the base was given, m_radius ends up reaching to the
// corners.
class PyramidCommand
{
public:
    explicit PyramidCommand(Made made = Made::Solid) : m_made(made) {}

    void run()
    {
        // The defaults change only once the solid has been added, so a cancelled or failed one
        // leaves them alone.
        if (askAll() && addSolid(place(), shape()))
            remember();
    }

    // Adds no solid. The figures are filled in even when the result is false, so the caller has to
    // look at that first.
    bool ask(AskedShape& asked)
    {
        const bool isGiven = askAll();
        if (isGiven)
            remember();
        asked = {.place = matrixOf(place()),
                 .height = std::abs(m_solid.height),
                 .xRadius = m_radius,
                 .yRadius = m_radius,
                 .topRadius = topRadius(),
                 .sides = m_sides};
        return isGiven;
    }

private:
    // False, here and below: the command ends.
    bool askAll()
    {
        say(m_reachesCorners ? Message::ReachesCorners : Message::ReachesEdges, m_sides);
        if (!askBase())
            return false;
        const ZrScopeGuard inItsPlane([&] { elevfake(m_solid.base.z); }, elevunfake);
        return askHeight(m_solid, Freedom::AxisAndTop, [&] { return shown(); });
    }

    bool askBase()
    {
        // A new number of sides leads back to the centre question; a centre or an edge leaves the
        // loop.
        for (;;) {
            const Answer answer = askPoint(Message::AskPyramidCentre, m_solid.base, {.layPlane = true});
            if (answer.isGiven())
                return askRadius();
            if (answer.is(L"Edge"))
                return askEdge();
            if (!answer.is(L"Sides") || !askSides())
                return false;
        }
    }

    bool askSides()
    {
        // With two sides M_PI / m_sides would be a right angle, whose cosine is 0, and stretch()
        // would have no usable result. Three sides give 1 / cos 60° = 2.
        constexpr int least = 3, most = 32;
        return askInteger(Message::AskSides, m_sides, {.byDefault = m_sides, .least = least, .most = most})
            .isGiven();
    }

    bool askRadius()
    {
        for (;;) {
            GivenSize size;
            const auto take = [&] {
                // The remembered radius already reaches to the corners, as remember() stores
                // m_radius, and must not be stretched twice. A typed 10 to the edges of a square
                // becomes 10 / cos 45° = 14.14.
                m_radius = size.source == GivenSize::Last ? size.value : size.value * stretch();
                const LocalVector way(size.way.x, size.way.y, 0);
                const bool turns = size.source == GivenSize::Pointed || turnsWithPointer();
                const LocalVector towards = way.isZeroLength() || !turns ? userXAxis() : way.normal();
                // Measured to an edge, the pointer lies over the middle of it, and the corner is
                // half a side's angle further on: 45° for a square, 30° for a hexagon.
                const double aside = m_reachesCorners ? 0 : M_PI / m_sides;
                m_corner = towards * std::cos(aside) + localUp.crossProduct(towards) * std::sin(aside);
            };
            const Answer answer =
                askSize({.question = m_reachesCorners ? Message::AskCornerRadius : Message::AskEdgeRadius,
                         .last = lastSolid().radius,
                         .hasDirection = true},
                        size, m_solid.base, [&] {
                            take();
                            return shown();
                        });
            // The preview may have left the fields at another size, so the answer itself is taken
            // once more.
            take();
            if (!answer.isOption())
                return answer.isGiven();
            // An option switches between corners and edges, and the size is asked again with its
            // other meaning.
            m_reachesCorners = !m_reachesCorners;
        }
    }

    // From the middle to the corners, in relation to what the user means.
    double stretch() const { return m_reachesCorners ? 1 : 1 / std::cos(M_PI / m_sides); }

    // The base lies to the left of its edge.
    bool askEdge()
    {
        LocalPoint from, to;
        if (!askPoint(Message::AskEdgeStart, from, {.layPlane = true}).isGiven())
            return false;
        const ZrScopeGuard inItsPlane([&] { elevfake(from.z); }, elevunfake);
        const auto take = [&] {
            const LocalVector half(LocalVector(to.x - from.x, to.y - from.y, 0) / 2);
            // For a square with an edge from (0, 0) to (10, 0), half is (5, 0), the step to the
            // left is (0, 5) / tan 45°, and the centre becomes (5, 5) with a radius of 7.07.
            m_solid.base = from + half + localUp.crossProduct(half) / std::tan(M_PI / m_sides);
            m_radius = m_solid.base.distanceTo(from);
            // Without a length there is no direction to a corner, so the former one stays.
            if (isSize(m_radius))
                m_corner = (from - m_solid.base).normal();
            return isSize(m_radius);
        };
        for (;;) {
            if (!askPoint(Message::AskEdgeEnd, to,
                          {.from = from, .preview = [&] { return take() ? shown() : nullptr; }})
                     .isGiven())
                return false;
            if (take())
                return true;
            say(Message::SizeIsZero);
        }
    }

    SolidPlace place() const
    {
        // m_corner is level and so stands square to the axis only while that is upright. A tilted
        // pyramid takes its direction from the axis instead.
        const bool isUpright = m_solid.axis.isParallelTo(localUp);
        return m_solid.place(isUpright ? m_corner : levelAcross(m_solid.axis));
    }

    SolidShape shape() const
    {
        // The fields are read when the solid is built, not here, so the command has to outlive the
        // returned function.
        return [this](ZrDb3dSolid& solid) {
            return solid.createPyramid(std::abs(shownSize(m_solid.height)), m_sides, m_radius, topRadius());
        };
    }
    // The top is measured as the base is, to corners or to edges. Without a top radius this is 0,
    // a point.
    double topRadius() const { return m_solid.topRadius.value_or(0) * stretch(); }

    std::unique_ptr<ZrDbEntity> shown() const
    {
        // This also keeps mesh() from dividing by a radius of zero.
        if (!isSize(m_radius))
            return nullptr;
        return m_made == Made::Mesh ? mesh() : solidAt(place(), shape());
    }

    std::unique_ptr<ZrDbEntity> mesh() const
    {
        // The radius is already half the width, so the height is halved to match.
        const ZrGeScale3d half(m_radius, m_radius, std::abs(shownSize(m_solid.height)) / 2);
        return meshAt(place(), half, [this](ZrDbSubDMesh& mesh, const ZrGeMatrix3d& where) {
            return mesh.setPyramid(where, meshDivisions(L"DIVMESHPYRLENGTH"),
                                   meshDivisions(L"DIVMESHPYRHEIGHT"), meshDivisions(L"DIVMESHPYRBASE"),
                                   m_sides, topRadius() / m_radius, 0);
        });
    }

    void remember() const
    {
        LastSolid& last = lastSolid();
        last.radius = m_radius;
        last.height = m_solid.height;
        last.sides = m_sides;
        last.reachesCorners = m_reachesCorners;
        // Without a top radius the former default for it stays.
        if (m_solid.topRadius)
            last.topRadius = *m_solid.topRadius;
    }

    // Decides what the preview is made of; run() adds a solid either way.
    const Made m_made;
    Standing m_solid;
    int m_sides = lastSolid().sides;
    bool m_reachesCorners = lastSolid().reachesCorners;
    LocalVector m_corner; // where the first one lies
    double m_radius = 0;  // to the corners
};
} // namespace

void pyramidCommand()
{
    PyramidCommand().run();
}

bool askPyramid(AskedShape& asked)
{
    return PyramidCommand(Made::Mesh).ask(asked);
}
