// Bodies of classes that modules bring along. Here circles are balls.
#include "support/Drafting.h"

#include "database/body_extensions.h"
#include "database/extensions.h"
#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "geometry/plane.h"

#include <cmath>

namespace
{
// The cast isn't checked, so the entity must be a ZrDbCircle. The extensions that call this are
// registered on that class alone.
double radiusOf(const ZrDbEntity& ball)
{
    return static_cast<const ZrDbCircle&>(ball).radius();
}

// At the first one, as large as the radii make it.
template <class Extension, int sign> struct Combiner : Extension {
    // The sign decides whether the second radius is added or taken away, so radii 4 and 2 give 6
    // or 2. The result is a new circle in made; neither operand is changed.
    Zorv::ErrorStatus combine(const ZrDbEntity& first, const ZrDbEntity& second,
                              NewBodies& made) const override
    {
        const double radius = radiusOf(first) + sign * radiusOf(second);
        // Below zero is a failure, while exactly zero is a success that leaves made empty.
        if (radius < 0)
            return Zorv::eFailed;
        if (radius > 0)
            made.push_back(std::make_unique<ZrDbCircle>(static_cast<const ZrDbCircle&>(first).center(),
                                                        ZrGeVector3d::kZAxis, radius));
        return Zorv::eOk;
    }
};

struct Halves : ZrDbSlicePE {
    Zorv::ErrorStatus slice(ZrDbEntity& body, const ZrGePlane& plane, bool keepsBoth,
                            NewBodies& others) const override
    {
        auto& ball = static_cast<ZrDbCircle&>(body);
        // Half and centre are copied before the ball is changed, as the second piece is still
        // placed from the old values.
        const double half = ball.radius() / 2;
        const ZrGePoint3d centre = ball.center();
        // A plane at exactly one radius from the centre still counts as cutting.
        if (std::abs(plane.signedDistanceTo(centre)) > ball.radius())
            return Zorv::ePlaneMisses;
        // The body itself becomes the piece on the side the normal points to. Both pieces get half
        // the radius, wherever the plane cuts.
        ball.setRadius(half);
        ball.setCenter(centre + plane.normal() * half);
        if (keepsBoth)
            others.push_back(
                std::make_unique<ZrDbCircle>(centre - plane.normal() * half, ZrGeVector3d::kZAxis, half));
        return Zorv::eOk;
    }
    Zorv::ErrorStatus sliceBySurface(ZrDbEntity& body, const ZrDbEntity& surface,
                                     NewBodies& others) const override
    {
        ZrDbExtents there;
        surface.getGeomExtents(there);
        // Of the surface only the lowest corner of its extents matters: it stands for an upright
        // plane across X there, and both pieces are kept.
        return slice(body, ZrGePlane(there.minPoint(), ZrGeVector3d::kXAxis), true, others);
    }
};

struct Marks : ZrDbImprintPE {
    Zorv::ErrorStatus imprint(ZrDbEntity& body, const ZrDbEntity&) const override
    {
        // The second entity is ignored; a thickness of 1 is the trace that LIST can show later.
        return static_cast<ZrDbCircle&>(body).setThickness(1);
    }
};

struct Volume : ZrDbComputeVolumePE {
    Zorv::ErrorStatus computeVolume(const ZrDbEntity& body, double& volume) const override
    {
        // The plain cube, without the factor for a ball, tells this result from the usual one:
        // radius 2 gives 8.
        volume = std::pow(radiusOf(body), 3);
        return Zorv::eOk;
    }
};

class Balls : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // The class descriptor outlives the test but gets pointers to members of this fixture, so
        // TearDown must take each of them off again.
        for (const auto& [kind, extension] : extensions())
            ZrDbCircle::desc()->addX(kind, extension);
    }
    void TearDown() override
    {
        for (const auto& [kind, extension] : extensions())
            ZrDbCircle::desc()->delX(kind);
        Drafting::TearDown();
    }

    // Their places and radii.
    std::string balls() const
    {
        std::string all;
        ZrDbQuickSpaceIterator each;
        each.setSpace(database()->modelSpaceId());
        // What doesn't open as a circle is skipped, so boxes never show up in the text. The order
        // is that of the space.
        for (ZrDbStub* at = each.currentStub(); at; at = each.nextStub())
            if (const ZrDbObjectPointer<ZrDbCircle> ball{ZrDbObjectId(at)}; ball)
                all += std::to_string(std::lround(ball->center().x)) + ":" +
                       std::to_string(std::lround(ball->radius())) + " ";
        return all;
    }

private:
    // SetUp and TearDown both walk this list, so an extension added here is also removed.
    std::vector<std::pair<ZrRxClass*, ZrRxObject*>> extensions()
    {
        return {{ZrDbUnionPE::desc(), &m_union},
                {ZrDbSubtractPE::desc(), &m_subtraction},
                {ZrDbIntersectPE::desc(), &m_intersection},
                {ZrDbSlicePE::desc(), &m_halves},
                {ZrDbImprintPE::desc(), &m_marks},
                {ZrDbComputeVolumePE::desc(), &m_volume}};
    }

    Combiner<ZrDbUnionPE, 1> m_union;
    Combiner<ZrDbSubtractPE, -1> m_subtraction;
    // It shares its sign with the subtraction, so both give the same radius for the same two
    // balls.
    Combiner<ZrDbIntersectPE, -1> m_intersection;
    Halves m_halves;
    Marks m_marks;
    Volume m_volume;
};
} // namespace

TEST_F(Balls, AreCombinedAsTheirModuleWants)
{
    type("CIRCLE 10,0 4\nCIRCLE 20,0 2\nCIRCLE 30,0 1\nBOX 0,10 5,15 5\nBOX 2,10 7,15 5\nUNION ALL\n\n");
    EXPECT_EQ(balls(), "10:7 ");
    // Each pick lies on a rim, such as 14 = 10 + 4. The radii leave 4 - 2 - 1 = 1.
    type("U\nSUBTRACT 14,0\n\n22,0\n31,0\n\n");
    EXPECT_EQ(balls(), "10:1 ");
    type("U\nINTERSECT 14,0\n22,0\n\n");
    // The ball at 30 wasn't picked and stays; the result, 4 - 2 = 2, comes after it as a new
    // object.
    EXPECT_EQ(balls(), "30:1 10:2 ");
    type("U\n");
    said();
    // 1 - 4 is negative, so the command fails and all three balls must remain.
    type("SUBTRACT 31,0\n\n14,0\n\n");
    EXPECT_TRUE(hasSaid("Failed"));
    EXPECT_EQ(balls(), "10:4 20:2 30:1 ");
}

TEST_F(Balls, AreSlicedMarkedAndMeasured)
{
    type("CIRCLE 10,0 4\nSLICE L\n\nYZ\n10,0\nBoth\n");
    // Radius 4 is halved to 2, and the centres move by 2 either way from 10.
    EXPECT_EQ(balls(), "12:2 8:2 ");
    type("U\nSLICE L\n\nYZ\n10,0\n20,0\n");
    EXPECT_EQ(balls(), "12:2 ");
    type("LINE 0,0 0,5 \nIMPRINT 14,0\n0,2\nNo\n\n");
    said();
    type("LIST 14,0\n\n");
    EXPECT_TRUE(hasSaid("hickness"));
    type("MEASUREGEOM V O 14,0\nX\n");
    EXPECT_TRUE(hasSaid("8.0000")) << "cubes, not areas";
    type("BOX 0,10 2,12 2\n");
    inCommand([this] {
        ZrDbObjectId box;
        ZrDbQuickSpaceIterator each;
        each.setSpace(database()->modelSpaceId());
        // The loop ends with the last entity of the space, which is the box just drawn.
        for (ZrDbStub* at = each.currentStub(); at; at = each.nextStub())
            box = at;
        double volume = 0;
        const ZrDbObjectPointer<ZrDbEntity> solid(box);
        ASSERT_TRUE(extensionOf<ZrDbComputeVolumePE>(box));
        EXPECT_EQ(extensionOf<ZrDbComputeVolumePE>(box)->computeVolume(*solid, volume), Zorv::eOk);
        // The box measures 2 x 2 x 2, and its volume comes from the extension found for its own
        // class, not from the one for circles.
        EXPECT_NEAR(volume, 8, 1e-9);
    });
}
