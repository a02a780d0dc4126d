/*
 * Checks meshes from their tables to the solids made of them: smoothing, creases, moving and
 * extruding faces, rays, saving and reading, and the basic shapes. Nearly all tests start from one
 * cube of volume 8, change it and compare volumes or counts of faces with values worked out by
 * hand. Volumes are taken by converting to a solid, so they also tell whether a mesh is closed.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "database/ZrDbDwgUndoFiler.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "modeler/mesh.h"
#include "modeler/surface.h"

namespace
{
// From 0 to 2 along each axis, its faces outwards.
zr::MeshTables cube()
{
    // The bits of a point's number give its place: 1 for x, 2 for y, 4 for z, so point 5 is 2,0,2.
    // Corners run against the clock seen from outside, which makes the faces point outwards.
    zr::MeshTables tables;
    for (int i = 0; i < 8; ++i)
        tables.points.emplace_back(i & 1 ? 2 : 0, i & 2 ? 2 : 0, i & 4 ? 2 : 0);
    const int faces[][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4},
                            {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    for (const auto& face : faces)
        tables.addFace(face);
    return tables;
}

double volumeOf(const ZrDbSubDMesh& mesh, bool isSmooth)
{
    // The solid is handed over to the unique_ptr at once, whatever the status is, and is looked
    // into only after eOk. A failure gives -1, which no volume can be.
    ZrDb3dSolid* made = nullptr;
    zr::MassProperties properties;
    const Zorv::ErrorStatus status = mesh.convertToSolid(isSmooth, true, made);
    const std::unique_ptr<ZrDb3dSolid> solid(made);
    return status == Zorv::eOk && solid->getMassProp(properties) == Zorv::eOk ? properties.volume : -1;
}

ZrArray<ZrDbFullSubentPath> face(int number)
{
    return {ZrDbFullSubentPath(ZrDbObjectId(), {ZrDb::kFaceSubentType, number})};
}
// Parts are numbered from 1, unlike the tables: 2 means the second face in cube(), the one at z =
// 2.
constexpr int top = 2;
} // namespace

TEST(Meshes, GrowRoundAsTheyAreSmoothed)
{
    ZrDbSubDMesh mesh;
    ASSERT_EQ(mesh.setMesh(zr::Mesh::make(cube())), Zorv::eOk);
    EXPECT_TRUE(mesh.isWatertight());
    EXPECT_NEAR(volumeOf(mesh, false), 8, 1e-9);
    const double round = volumeOf(mesh, true);
    EXPECT_GT(round, 2);
    EXPECT_LT(round, 4);

    // What is drawn comes closer to that with each level, and edges are drawn as lines along it.
    ASSERT_EQ(mesh.setSmoothLevel(4), Zorv::eOk);
    // Each level splits a face with four corners into four, so level 4 makes 4 * 4 * 4 * 4 = 256
    // of each.
    EXPECT_EQ(mesh.shown()->tables().faceCount(), 6 * 256);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    mesh.getEdges(edges);
    EXPECT_EQ(edges.size(), 12u);
    ZrDbExtents drawn;
    ASSERT_EQ(mesh.getGeomExtents(drawn), Zorv::eOk);
    // The cube began at z = 0; smoothing has drawn its bottom inwards.
    EXPECT_GT(drawn.minPoint().z, 0.1);

    // Beyond the limits it stays as it was.
    EXPECT_EQ(mesh.setSmoothLevel(5), Zorv::eObjectTooLarge);
    EXPECT_EQ(mesh.smoothLevel(), 4);

    // Gives all edges of the cube the same sharpness and returns the volume of the rounded body. A
    // mesh is made first because the tables hold no list of edges. The sharper the edges, the
    // closer the volume comes to 8, and it reaches that with edges that stay sharp always.
    const auto volumeWithEdges = [&](double sharpness) {
        zr::MeshTables sharp = cube();
        const zr::SharedMesh smooth = zr::Mesh::make(sharp);
        for (const zr::Mesh::Edge& edge : smooth->edges())
            sharp.creases.push_back({edge.start, edge.end, sharpness});
        mesh.setMesh(zr::Mesh::make(sharp));
        return volumeOf(mesh, true);
    };
    const double little = volumeWithEdges(1), more = volumeWithEdges(2);
    EXPECT_GT(little, round + 0.1);
    EXPECT_GT(more, little + 0.1);
    EXPECT_LT(more, 8 - 0.1);
    EXPECT_NEAR(volumeWithEdges(zr::MeshTables::Crease::always), 8, 1e-6);
}

TEST(Meshes, LetTheirPartsBeMovedPulledAndErased)
{
    ZrDbSubDMesh mesh;
    mesh.setMesh(zr::Mesh::make(cube()));
    ASSERT_EQ(mesh.transformSubentPathsBy(face(top), ZrGeMatrix3d::translation({0, 0, 1})), Zorv::eOk);
    EXPECT_NEAR(volumeOf(mesh, false), 12, 1e-9);
    ASSERT_EQ(mesh.extrudeFaces(face(top), {.height = 2}), Zorv::eOk);
    EXPECT_NEAR(volumeOf(mesh, false), 20, 1e-9);
    // An extruded face leaves four sides behind, so 6 faces become 10, and the lifted one gets the
    // last number. That is why 10 is extruded next, and then 14.
    EXPECT_EQ(mesh.mesh()->tables().faceCount(), 10);

    // A stump: 1 high, its top 1 wide.
    ASSERT_EQ(mesh.extrudeFaces(face(10), {.height = 1, .taper = std::atan(0.5)}), Zorv::eOk);
    EXPECT_NEAR(volumeOf(mesh, false), 20 + 7. / 3, 1e-9);
    // With this taper the top, 1 wide, would close to a point at height 1. Height 5 is refused,
    // and the mesh must still be closed afterwards.
    EXPECT_EQ(mesh.extrudeFaces(face(14), {.height = 5, .taper = std::atan(0.5)}), Zorv::eNoSuchShape);
    EXPECT_TRUE(mesh.isWatertight());

    // Round a corner, square to the way.
    mesh.setMesh(zr::Mesh::make(cube()));
    // The path is 3 up and 3 aside. With the section of 4 kept square to it, the volume is 4 times
    // its length of 6.
    ASSERT_EQ(mesh.extrudeFaces(face(top), {.path = {{0, 0, 0}, {0, 0, 3}, {3, 0, 3}}}), Zorv::eOk);
    EXPECT_NEAR(volumeOf(mesh, false), 8 + 4 * 6, 1e-9);

    // Without its bottom the cube encloses nothing, so no solid can be made and volumeOf gives -1.
    ASSERT_EQ(mesh.deleteSubentPaths(face(1)), Zorv::eOk);
    EXPECT_FALSE(mesh.isWatertight());
    EXPECT_EQ(volumeOf(mesh, false), -1);
    EXPECT_EQ(mesh.deleteSubentPaths(face(99)), Zorv::ePartsCannotFollow);

    // Two faces of a cube meet at an edge and three at a corner, so 4 or 3 are left.
    const std::pair<ZrDb::SubentType, int> takeFacesAlong[] = {{ZrDb::kEdgeSubentType, 2},
                                                               {ZrDb::kVertexSubentType, 3}};
    for (const auto& [type, count] : takeFacesAlong) {
        mesh.setMesh(zr::Mesh::make(cube()));
        ASSERT_EQ(mesh.deleteSubentPaths({ZrDbFullSubentPath(ZrDbObjectId(), {type, 1})}), Zorv::eOk);
        EXPECT_EQ(mesh.mesh()->tables().faceCount(), 6 - count);
    }
}

TEST(Meshes, AreMetByRays)
{
    ZrDbSubDMesh mesh;
    mesh.setMesh(zr::Mesh::make(cube()));
    std::vector<ZrDbSubentId> faces;
    std::vector<double> distances;
    // Distances are true lengths, not multiples of the direction: from z = 9 to the bottom is 9,
    // although the vector is 3 long. The nearest face comes first.
    ASSERT_EQ(mesh.computeRayIntersection({0.5, 0.7, 9}, {0, 0, -3}, faces, distances), Zorv::eOk);
    ASSERT_EQ(faces.size(), 2u);
    EXPECT_EQ(faces[0].index(), top);
    EXPECT_NEAR(distances[1], 9, 1e-9);
    faces.clear();
    mesh.setSmoothLevel(2);
    ASSERT_EQ(mesh.computeRayIntersection({0.9, 1.1, 9}, {0, 0, -3}, faces, distances), Zorv::eOk);
    ASSERT_EQ(faces.size(), 2u);
    EXPECT_EQ(faces[0].index(), top) << "however many it is drawn with";
    ZrGePlane plane;
    ASSERT_EQ(mesh.getFacePlane(face(top)[0], plane), Zorv::eOk);
    EXPECT_EQ(plane.normal(), ZrGeVector3d::kZAxis);
}

TEST(Meshes, ComeBackFromTheirRecordUnlessItIsDamaged)
{
    zr::MeshTables tables = cube();
    tables.creases = {{0, 1, 2.5}};
    ZrDbSubDMesh mesh;
    mesh.setMesh(zr::Mesh::make(tables));
    mesh.setSmoothLevel(3);
    ZrDbDwgUndoFiler filer;
    filer.beginWriting();
    mesh.dwgOutFields(&filer);
    const std::vector<unsigned char> bytes(filer.data(), filer.data() + filer.size());
    filer.beginReading(bytes.data(), bytes.size());
    ZrDbSubDMesh copy;
    ASSERT_EQ(copy.dwgInFields(&filer), Zorv::eOk);
    EXPECT_EQ(copy.smoothLevel(), 3);
    EXPECT_EQ(copy.mesh()->tables().corners, tables.corners);
    // The edge from 0 to 1 is the fourth that the first face, 0 2 3 1, goes along.
    EXPECT_EQ(copy.mesh()->edges()[3].sharpness, 2.5);

    // Whatever the bytes are, nothing else than a mesh comes of them.
    std::minstd_rand random;
    // One to three bytes are changed each time. The generator has its default seed, so a failure
    // comes back in the next run. Reading may fail or give an empty mesh, but a mesh that is
    // accepted must have extents.
    for (int i = 0; i < 3000; ++i) {
        std::vector<unsigned char> damaged = bytes;
        for (int changes = 1 + i % 3; changes > 0; --changes)
            damaged[random() % damaged.size()] = static_cast<unsigned char>(random());
        ZrDbDwgUndoFiler other; // errors stay
        other.beginReading(damaged.data(), damaged.size());
        ZrDbSubDMesh read;
        ZrDbExtents box;
        if (read.dwgInFields(&other) == Zorv::eOk && !read.isNull()) {
            EXPECT_EQ(read.getGeomExtents(box), Zorv::eOk);
        }
    }

    // Each damage is done to a new cube. Corner 8 is one past the last point, 7; the second damage
    // makes a face visit point 7 twice; the last creases an edge to point -1. The plus signs turn
    // the lambdas into plain function pointers, so that the list has one type.
    for (const auto& damage :
         {+[](zr::MeshTables& t) { t.corners[5] = 8; },
          +[](zr::MeshTables& t) { t.corners[5] = t.corners[6]; },
          +[](zr::MeshTables& t) { t.faceEnds[2] = 9; }, +[](zr::MeshTables& t) { t.faceEnds.back() += 1; },
          +[](zr::MeshTables& t) {
              t.creases = {{0, -1}};
          }}) {
        zr::MeshTables damaged = cube();
        damage(damaged);
        EXPECT_EQ(zr::Mesh::make(damaged), nullptr);
    }
}

// Volumes of what the flat faces enclose.
TEST(Meshes, AreMadeAsBasicShapes)
{
    const auto regular = [](int sides) { return sides / 2. * std::sin(2 * M_PI / sides); }; // area, radius 1
    // Scaling comes first, then the shift. Doubled lengths make volumes 8 times as large, which is
    // the factor in check.
    const ZrGeMatrix3d place = ZrGeMatrix3d::translation({10, 20, 30}) * ZrGeMatrix3d::scaling(2);
    const auto check = [&](const char* name, double volume, int faces, auto set) {
        ZrDbSubDMesh mesh;
        ASSERT_EQ(set(mesh), Zorv::eOk) << name;
        EXPECT_TRUE(mesh.isWatertight()) << name;
        EXPECT_EQ(mesh.mesh()->tables().faceCount(), faces) << name;
        EXPECT_NEAR(volumeOf(mesh, false), 8 * volume, 1e-6) << name;
    };
    check("box", 8, 52, [&](auto& mesh) { return mesh.setBox(place, 2, 3, 4, 0); });
    check("wedge", 4, (2 + 2 * 2) * 6, [&](auto& mesh) { return mesh.setWedge(place, 1, 2, 2, 3, 2, 0); });
    check("cylinder", 2 * regular(8), 8 * 5, [&](auto& mesh) { return mesh.setCylinder(place, 8, 3, 1, 0); });
    check("cone", 2 * regular(6) / 3, 6 * 3, [&](auto& mesh) { return mesh.setCone(place, 6, 2, 1, 0, 0); });
    // A stump with half the radius on top has areas 1 and 0.25 and their mean 0.5, times height
    // over 3. The faces are 2 rows up the side and 1 ring at each end, by 6 round.
    check("truncated cone", 2 * regular(6) / 3 * (1 + 0.5 + 0.25), 6 * 4,
          [&](auto& mesh) { return mesh.setCone(place, 6, 2, 1, 0.5, 0); });
    check("pyramid", 2 * regular(5) / 3, 5 * 2 * 3,
          [&](auto& mesh) { return mesh.setPyramid(place, 2, 2, 1, 5, 0, 0); });
    check("sphere", regular(4) * 2 / 3, 8, [&](auto& mesh) { return mesh.setSphere(place, 4, 2, 0); });
    check("torus, a square tube round a square", 2, 16,
          [&](auto& mesh) { return mesh.setTorus(place, 4, 4, 0.5, 360, 0); });

    ZrDbSubDMesh mesh;
    EXPECT_EQ(mesh.setBox(place, 0, 1, 1, 0), Zorv::eBadArgument);
    EXPECT_EQ(mesh.setBox(ZrGeMatrix3d::scaling(0), 1, 1, 1, 0), Zorv::eBadArgument);
    // Neither refused call may leave half a shape behind.
    EXPECT_TRUE(mesh.isNull());
    EXPECT_EQ(mesh.setBox(place, 1, 1, 1, 2), Zorv::eOk);
    EXPECT_EQ(mesh.shown()->tables().faceCount(), 96);
}
