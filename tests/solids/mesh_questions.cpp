// Modules make meshes of the basic shapes: they ask as the commands for solids do.
#include "modules/solids/mesh_questions.h"
#include "modeler/mesh.h"
#include "modeler/solid.h"
#include "solids/solid_making.h"
#include "support/Drafting.h"

// Types answers to the questions for boxes, wedges, cones, pyramids, spheres and tori, makes a
// mesh from the sizes they return, and checks the volume of the solid it converts to. A test hands
// volumeOf a callback that asks and then fills the mesh; volumeOf runs it inside a command. The
// callbacks share one matrix, which the questions set and the scaling reads afterwards.
class MeshQuestions : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        lastSolid() = {}; // pyramids go on with its number of sides
    }

    // What the typed answers make, as volume; -1: the user gave up.
    double volumeOf(const std::string& typed,
                    const std::function<bool(ZrDbSubDMesh& mesh, int& smoothLevel)>& ask)
    {
        double volume = -1;
        // The answers are typed only after this call, and the body writes to locals by reference,
        // so the command must have ended before the method returns.
        inCommand([&] {
            ZrDbSubDMesh mesh;
            int smoothLevel = -1;
            ZrDb3dSolid* made = nullptr;
            if (!ask(mesh, smoothLevel) || mesh.convertToSolid(false, true, made) != Zorv::eOk)
                return;
            const std::unique_ptr<ZrDb3dSolid> solid(made);
            zr::MassProperties properties;
            solid->getMassProp(properties);
            // A level other than 0 also gives -1, so an ask that leaves smoothLevel unset can't
            // pass.
            volume = smoothLevel == 0 ? properties.volume : -1;
        });
        type(typed);
        return volume;
    }
};

TEST_F(MeshQuestions, AskAsSolidsDoAndAddNothing)
{
    ZrGeMatrix3d place;
    const auto scaled = [&](double x, double y, double z) {
        return place * ZrGeMatrix3d::scaling({x, y, z});
    };
    const auto askBox = [&](bool wedge) {
        // wedge is copied, as askBox has returned by the time this runs.
        return [&, wedge](ZrDbSubDMesh& mesh, int& level) {
            double length, width, height;
            const bool isGiven = subdCmdDynBox(wedge, place, length, width, height, level);
            // Halves, because the unscaled box reaches from -1 to 1: 4 x 3 x 2 is scaled by 2, 1.5
            // and 1, and 8 * 2 * 1.5 * 1 = 24.
            const ZrGeMatrix3d box = scaled(length / 2, width / 2, height / 2);
            return isGiven &&
                   (wedge ? mesh.setWedge(box, 1, 1, 1, 1, 1, 0) : mesh.setBox(box, 1, 2, 3, 0)) == Zorv::eOk;
        };
    };
    EXPECT_NEAR(volumeOf("1,1\n5,4\n2\n", askBox(false)), 24, 1e-9);
    // Still the place of the box above: its centre, halfway up, not its first corner.
    EXPECT_EQ(place * ZrGePoint3d::kOrigin, ZrGePoint3d(3, 2.5, 1));
    EXPECT_NEAR(volumeOf("1,1\n5,4\n2\n", askBox(true)), 12, 1e-9);
    EXPECT_EQ(volumeOf("1,1\n\x1b", askBox(false)), -1);

    // Four sides make the base a square with corners at radius 3, so its area is 2 * 3 * 3 = 18.
    // The top is half as wide: 1 + 0.5 + 0.25 = 1.75.
    EXPECT_NEAR(volumeOf("1,1\n3\n_T\n1.5\n4\n",
                         [&](ZrDbSubDMesh& mesh, int& level) {
                             double xRadius, yRadius, topRadius, height;
                             return subdCmdDynCone(true, place, xRadius, yRadius, topRadius, height, level) &&
                                    mesh.setCone(scaled(xRadius, yRadius, height / 2), 4, 1, 1,
                                                 topRadius / xRadius, 0) == Zorv::eOk;
                         }),
                18 * 4 / 3. * 1.75, 1e-9);
    // Here the radius reaches the middle of a side: the base is 6 x 6.
    EXPECT_NEAR(volumeOf("1,1\n3\n4\n",
                         [&](ZrDbSubDMesh& mesh, int& level) {
                             int sides;
                             double radius, topRadius, height;
                             return subdCmdDynPyramid(place, sides, radius, topRadius, height, level) &&
                                    mesh.setPyramid(scaled(radius, radius, height / 2), 1, 1, 1, sides, 0,
                                                    0) == Zorv::eOk;
                         }),
                36 * 4 / 3., 1e-9);
    // So coarse a sphere is an octahedron: two pyramids of height 3 on a square of 18.
    EXPECT_NEAR(volumeOf("1,1\n3\n",
                         [&](ZrDbSubDMesh& mesh, int& level) {
                             double radius;
                             return subdCmdDynSphere(place, radius, level) &&
                                    mesh.setSphere(scaled(radius, radius, radius), 4, 2, 0) == Zorv::eOk;
                         }),
                18 * 6 / 3., 1e-9);
    // At height z the ring lies between squares with corners at 4 - w and 4 + w, where w = 2 -
    // |z|. Its area is 32w, which adds up to 128.
    EXPECT_NEAR(volumeOf("1,1\n4\n2\n",
                         [&](ZrDbSubDMesh& mesh, int& level) {
                             double radius, tube;
                             return subdCmdDynTorus(place, radius, tube, level) &&
                                    mesh.setTorus(scaled(radius, radius, radius), 4, 4, tube / radius, 360,
                                                  0) == Zorv::eOk;
                         }),
                2 * 64, 1e-9);
    type("(princ (if (ssget \"_X\") \"objects\" \"no objects\"))\n");
    EXPECT_TRUE(hasSaid("no objects"));
}
