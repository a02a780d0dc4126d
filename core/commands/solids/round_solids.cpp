// CYLINDER, CONE, SPHERE and TORUS.
#include <cmath>

#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "modeler/mesh.h"
#include "modeler/solid.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "solids/base_circle.h"
#include "solids/message_names.h"
#include "solids/solid_commands.h"
#include "solids/standing.h"
#include "variables/system_variables.h"

namespace
{
// The two bodies share their questions about the base and differ in the top: a cylinder's follows
// the base, a cone's can be given.
enum class Body { Cylinder, Cone };

// Builds cylinders and cones alike as a frustum on a round or elliptical base. askBase() settles
// centre, axis and both radii, askHeight() adds the rest to m_solid, and place() and shape() turn
// the fields into the preview and the result.
class FrustumCommand
{
public:
    explicit FrustumCommand(Body body, Made made = Made::Solid) : m_body(body), m_made(made) {}

    void run()
    {
        // The order matters: a solid that was not added must not change the defaults.
        if (askAll() && addSolid(place(), shape()))
            remember();
    }

    // Hands over the figures instead of adding a solid. They are filled in after a cancelled
    // question too, so only a true result makes them usable.
    bool ask(AskedShape& asked)
    {
        const bool isGiven = askAll();
        if (isGiven)
            remember();
        asked = {.place = matrixOf(place()),
                 .height = m_solid.height,
                 .xRadius = m_xRadius,
                 .yRadius = m_yRadius,
                 .topRadius = topRadius()};
        return isGiven;
    }

private:
    // False, here and below: the command ends.
    bool askAll()
    {
        if (!askBase())
            return false;
        const ZrScopeGuard inItsPlane([&] { elevfake(m_solid.base.z); }, elevunfake);
        // A cylinder's top always equals its base, so just the cone lets the user set it.
        const Freedom freedom = m_body == Body::Cone ? Freedom::AxisAndTop : Freedom::Axis;
        return askHeight(m_solid, freedom, [&] { return shown(); });
    }

    bool askBase()
    {
        BaseCircle circle;
        // Copies the circle into the fields that place() and shape() read. It runs for the preview
        // and again for the final answer, which may differ from what was last shown.
        const auto take = [&] {
            m_solid.base = circle.centre;
            m_solid.axis = circle.normal;
            m_xRadius = m_yRadius = circle.radius;
            m_xAxis = userXAxis();
        };
        const Answer answer = askCircle({Message::AskBaseCentre}, circle, [&] {
            take();
            return shown();
        });
        // This comes before the final take(), because the circle was given up for an ellipse and
        // has nothing to hand over.
        if (answer.is(L"Elliptical"))
            return askEllipse();
        take();
        return answer.isGiven();
    }

    // Takes the first axis from end to end, or from the centre to one end, and then the second. A
    // question left unanswered stops the chain and ends the command.
    bool askEllipse()
    {
        LocalPoint from;
        const Answer answer = askPoint(Message::AskAxisStart, from, {.layPlane = true});
        const bool isCentre = answer.is(L"Center");
        // The centre is asked before the user's X axis is read below, since the axis belongs to
        // the plane in force after that question.
        const bool hasCentre =
            isCentre && askPoint(Message::AskEllipseCentre, m_solid.base, {.layPlane = true}).isGiven();
        m_xAxis = userXAxis(); // on the face where he began
        if (isCentre)
            return hasCentre && askFirstAxisFromCentre() && askSecondAxis();
        return answer.isGiven() && askFirstAxisFrom(from) && askSecondAxis();
    }

    bool askFirstAxisFromCentre()
    {
        GivenSize size;
        const auto take = [&] {
            // Both radii get the same size, so the preview shows a circle until the second axis is
            // known.
            m_xRadius = m_yRadius = size.value;
            // The first axis becomes the Y axis of the ellipse, and X lies across it. Pointing
            // along (1, 0) gives an X axis of (0, 1), whose radius askSecondAxis() then fills in.
            m_xAxis = across(size.source == GivenSize::Pointed ? size.way : userXAxis());
        };
        const Answer answer = askSize({Message::AskFirstAxis, lastSolid().radius}, size, m_solid.base, [&] {
            take();
            return shown();
        });
        take();
        return answer.isGiven();
    }

    bool askFirstAxisFrom(const LocalPoint& from)
    {
        return askPointOfBase(Message::AskOtherAxisEnd, from, [&](const LocalVector& axis) {
            // The two points are the ends of the axis, so the centre lies halfway. From (0, 0) to
            // (10, 0) the base is (5, 0) and both radii are 5.
            m_solid.base = from + axis / 2;
            m_xRadius = m_yRadius = axis.length() / 2;
            m_xAxis = across(axis);
        });
    }

    // The ellipse turns so that it ends there. A size alone lies across the first axis.
    bool askSecondAxis()
    {
        GivenSize size;
        // Kept aside because take() overwrites m_xAxis while the pointer moves; a typed size has
        // to find the original direction again.
        const LocalVector usual = m_xAxis;
        const auto take = [&] {
            m_xRadius = size.value;
            // Y stays square to X, so pointing elsewhere turns the first axis along with the
            // second. The height of the pointer is left out to keep the direction level.
            m_xAxis =
                size.source == GivenSize::Pointed ? LocalVector(size.way.x, size.way.y, 0).normal() : usual;
        };
        const SizeQuestion question{.question = Message::AskSecondAxisEnd, .lies = LengthLies::InPlane};
        const Answer answer = askSize(question, size, m_solid.base, [&] {
            take();
            return shown();
        });
        take();
        return answer.isGiven();
    }

    // A quarter turn to the left, seen from above, as a level vector of length 1: (3, 0) becomes
    // (0, 1).
    static LocalVector across(const LocalVector& way) { return LocalVector(-way.y, way.x, 0).normal(); }

    // Asks for a second point until it lies far enough from the first in plan, and hands the way
    // between them to take.
    template <class Take> bool askPointOfBase(unsigned text, const LocalPoint& from, const Take& take)
    {
        // The parameter is a reference and take may change m_solid.base, so measuring from the
        // copy holds even if the two are the same point.
        const LocalPoint start = from; // the base may move
        const ZrScopeGuard inItsPlane([&] { elevfake(start.z); }, elevunfake);
        LocalPoint to;
        const auto leadsThere = [&] {
            const LocalVector way(to.x - start.x, to.y - start.y, 0);
            // A way that is too short never reaches take, so no axis is made from a direction that
            // does not exist.
            if (isSize(way.length()))
                take(way);
            return isSize(way.length());
        };
        for (;;) {
            if (!askPoint(text, to,
                          {.from = start, .preview = [&] { return leadsThere() ? shown() : nullptr; }})
                     .isGiven())
                return false;
            if (leadsThere())
                return true;
            say(Message::SizeIsZero);
        }
    }

    // An ellipse that was tilted keeps its longer axis level.
    SolidPlace place() const
    {
        if (m_solid.axis.isParallelTo(localUp))
            return m_solid.place(m_xAxis);
        const LocalVector across = levelAcross(m_solid.axis);
        // With radii 3 and 5 the longer axis is Y. X then becomes across x axis, which leaves Y,
        // square to both, along the level direction.
        return m_solid.place(m_xRadius >= m_yRadius ? across : across.crossProduct(m_solid.axis));
    }

    // The top's radius is that of its longer axis.
    double topRadius() const
    {
        // The solid wants the top's radius along X, so the given one is scaled by X's share of the
        // longer axis. With radii 2 and 4 and a given top of 2, the result is 2 * 2 / 4 = 1.
        return m_body == Body::Cylinder
                   ? m_xRadius
                   : m_solid.topRadius.value_or(0) * m_xRadius / std::max(m_xRadius, m_yRadius);
    }

    SolidShape shape() const
    {
        // Reads the fields at the time of the call, so the same function follows the answers as
        // they change.
        return [this](ZrDb3dSolid& solid) {
            return solid.createFrustum(std::abs(shownSize(m_solid.height)), m_xRadius, m_yRadius,
                                       topRadius());
        };
    }

    std::unique_ptr<ZrDbEntity> shown() const
    {
        // Nothing can be built before there is a base, and the cone's mesh divides by this radius.
        if (!isSize(m_xRadius))
            return nullptr;
        return m_made == Made::Mesh ? mesh() : solidAt(place(), shape());
    }

    std::unique_ptr<ZrDbEntity> mesh() const
    {
        // The radii are half sizes already; the height is halved to go with them.
        const ZrGeScale3d half(m_xRadius, m_yRadius, std::abs(shownSize(m_solid.height)) / 2);
        return meshAt(place(), half, [this](ZrDbSubDMesh& mesh, const ZrGeMatrix3d& where) {
            // The cone's top goes in as a share of its base, not as a length: a top of 1 on an X
            // radius of 2 is 0.5.
            return m_body == Body::Cylinder
                       ? mesh.setCylinder(where, meshDivisions(L"DIVMESHCYLAXIS", 3),
                                          meshDivisions(L"DIVMESHCYLHEIGHT"),
                                          meshDivisions(L"DIVMESHCYLBASE"), 0)
                       : mesh.setCone(where, meshDivisions(L"DIVMESHCONEAXIS", 3),
                                      meshDivisions(L"DIVMESHCONEHEIGHT"), meshDivisions(L"DIVMESHCONEBASE"),
                                      topRadius() / m_xRadius, 0);
        });
    }

    void remember() const
    {
        // An ellipse has no single radius to offer next time, so the former default stays.
        if (m_xRadius == m_yRadius)
            lastSolid().radius = m_xRadius;
        lastSolid().height = m_solid.height;
        // A cone that ends in a point stores 0 here, and a cylinder its own radius.
        lastSolid().topRadius = m_body == Body::Cylinder ? m_xRadius : m_solid.topRadius.value_or(0);
    }

    const Body m_body;
    const Made m_made;
    Standing m_solid;
    // The level direction along which m_xRadius is measured; m_yRadius lies square to it.
    LocalVector m_xAxis;
    double m_xRadius = 0, m_yRadius = 0;
};

// Asks for the circle that the tube follows and then for the tube itself. The circle's radius may
// be negative, which the check in askTube() and the stored defaults have to allow for.
class TorusCommand
{
public:
    explicit TorusCommand(Made made = Made::Solid) : m_made(made) {}

    void run()
    {
        if (!askAll() || !addSolid(place(), shape()))
            return;
        // A negative radius makes sense for a torus but not as a default for the other solids, so
        // it is not kept.
        if (m_circle.radius > 0)
            lastSolid().radius = m_circle.radius;
        lastSolid().tubeRadius = m_tube.value;
    }

    bool ask(AskedShape& asked)
    {
        const bool isGiven = askAll();
        asked = {.place = matrixOf(place()),
                 .xRadius = m_circle.radius,
                 .yRadius = m_circle.radius,
                 .tubeRadius = m_tube.value};
        return isGiven;
    }

private:
    bool askAll()
    {
        // There is no tube yet, so the preview is the bare circle. The tube is asked for only if
        // the circle was given.
        return askCircle({.text = Message::AskCentre, .mayBeNegative = true}, m_circle,
                         [&] { return m_circle.outline(); })
                   .isGiven() &&
               askTube();
    }

    bool askTube()
    {
        while (askTubeRadius().isGiven()) {
            // With a negative radius the tube has to reach past the centre: at -5 it must be
            // thicker than 5. Otherwise anything above 0 will do.
            if (m_tube.value > std::max(0., -m_circle.radius))
                return true;
            say(Message::TubeTooThin, m_circle.radius, std::abs(m_circle.radius));
        }
        return false;
    }

    Answer askTubeRadius()
    {
        // The tube is measured from its own middle, which lies on the circle, and not from the
        // centre of the torus.
        const LocalPoint rim = m_circle.centre + m_circle.toRim * m_circle.radius;
        const double last = lastSolid().tubeRadius;
        const CurveMaker shown = [&] { return m_made == Made::Mesh ? mesh() : solidAt(place(), shape()); };
        const auto question = [&](unsigned text) {
            return SizeQuestion{.question = text, .last = last, .lies = LengthLies::AsSeen};
        };
        // Put back after the radius and diameter questions and before the two points are asked, so
        // that these questions do not shift the last point.
        const LocalPoint given = lastPoint(); // the pointer has chosen the one on the rim
        Answer answer = askSize(question(Message::AskTubeRadius), m_tube, rim, shown);
        // The diameter question replaces the answer, so the test for two points below covers both
        // questions.
        if (answer.is(L"Diameter"))
            answer = askDiameter(question(Message::AskTubeDiameter), m_tube, rim, shown);
        setLastPoint(given);
        return answer.is(L"2Point") ? askBetweenPoints(m_tube.value, shown) : answer;
    }

    SolidPlace place() const { return {m_circle.centre, levelAcross(m_circle.normal), m_circle.normal}; }
    SolidShape shape() const
    {
        return [this](ZrDb3dSolid& solid) { return solid.createTorus(m_circle.radius, m_tube.value); };
    }
    std::unique_ptr<ZrDbEntity> mesh() const
    {
        const double radius = m_circle.radius;
        // The circle's radius scales the whole mesh, so the tube goes in as a share of it: a tube
        // of 2 on a radius of 10 is 0.2.
        return meshAt(place(), {radius, radius, radius},
                      [this](ZrDbSubDMesh& mesh, const ZrGeMatrix3d& where) {
                          return mesh.setTorus(where, meshDivisions(L"DIVMESHTORUSSECTION", 3),
                                               meshDivisions(L"DIVMESHTORUSPATH", 3),
                                               m_tube.value / m_circle.radius, 360, 0);
                      });
    }

    const Made m_made;
    BaseCircle m_circle;
    GivenSize m_tube;
};
} // namespace

void cylinderCommand()
{
    FrustumCommand(Body::Cylinder).run();
}

void coneCommand()
{
    FrustumCommand(Body::Cone).run();
}

// False: the command ends.
static bool askGirth(BaseCircle& girth, const CurveMaker& shown)
{
    // The preview is held back until the radius counts as a size, so no empty sphere is built
    // while the pointer is still at the centre.
    return askCircle({.text = Message::AskCentre, .staysLevel = false}, girth,
                     [&] { return isSize(girth.radius) ? shown() : nullptr; })
        .isGiven();
}

void sphereCommand()
{
    BaseCircle girth;
    // Both functions refer to girth and read it when called. The same pair therefore serves the
    // moving preview and the final solid.
    const SolidShape shape = [&](ZrDb3dSolid& solid) { return solid.createSphere(girth.radius); };
    const auto place = [&] { return SolidPlace{girth.centre}; };
    if (askGirth(girth, [&] { return solidAt(place(), shape); }) && addSolid(place(), shape))
        lastSolid().radius = girth.radius;
}

void torusCommand()
{
    TorusCommand().run();
}

// As meshes

bool askCylinder(AskedShape& asked)
{
    return FrustumCommand(Body::Cylinder, Made::Mesh).ask(asked);
}

bool askCone(AskedShape& asked)
{
    return FrustumCommand(Body::Cone, Made::Mesh).ask(asked);
}

// The mesh function needs no radius of its own, as the scale passed to meshAt() carries it. The
// figures are filled in even if the question was cancelled.
bool askSphere(AskedShape& asked)
{
    BaseCircle girth;
    const MeshShape shape = [](ZrDbSubDMesh& mesh, const ZrGeMatrix3d& where) {
        return mesh.setSphere(where, meshDivisions(L"DIVMESHSPHEREAXIS", 3),
                              meshDivisions(L"DIVMESHSPHEREHEIGHT", 2), 0);
    };
    const bool isGiven = askGirth(girth, [&] {
        return meshAt({girth.centre}, {girth.radius, girth.radius, girth.radius}, shape);
    });
    asked = {.place = matrixOf({girth.centre}), .xRadius = girth.radius, .yRadius = girth.radius};
    return isGiven;
}

bool askTorus(AskedShape& asked)
{
    return TorusCommand(Made::Mesh).ask(asked);
}
