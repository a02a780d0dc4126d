/*
 * Builds solids and regions whose volume, area or edge count can be worked out by hand, runs the
 * modeler on them and compares. The cases go from primitives through booleans, blends, slices and
 * hollowing to stored records, edit histories, facets for drawing and texts with colours. Most
 * checks end in volumeOf or areaOf, which give -1 on failure, so a failed measurement doesn't pass
 * for a positive size. Refused operations are tested too, some of them for leaving the earlier
 * body as it was. Two tests put a local object in the global place for host services and must take
 * it out again before they can return.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <map>
#include <numbers>
#include <set>
#include <tuple>

#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLine.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "modeler/drawn_facets.h"
#include "modeler/region.h"
#include "modeler/shape/plain_facets.h"
#include "modeler/shape/same_parts.h"
#include "modeler/shape_drawing.h"
#include "modeler/shape_text.h"

namespace
{
constexpr double pi = std::numbers::pi;

// The -1 can't be mistaken for a body, as real volumes are positive even after mirroring.
double volumeOf(const ZrDb3dSolid& solid)
{
    zr::MassProperties properties;
    return solid.getMassProp(properties) == Zorv::eOk ? properties.volume : -1;
}

using Make = Zorv::ErrorStatus (*)(ZrDb3dSolid& solid);
struct Primitive {
    const char* name;
    Make make;
    // Below zero where it isn't compared, as for the lemon.
    double volume;
    int edges, isolines; // that one sees
    // The upper corner of the bounding box. Primitives lie centred on the origin, so a box of 4 by
    // 3 by 2 ends at (2, 1.5, 1).
    ZrGePoint3d corner;
};
// The radius of a pyramid reaches to the corners of its base, which lie on the axes: with radius
// √2 the base has an area of 2 · 2 = 4, and the volume is 4 · 3 / 3 = 4. The lemon is an arc of
// radius 2 about x = -1, so it reaches x = 1 and a height of √(4 - 1).
const Primitive primitives[] = {
    {"box", [](ZrDb3dSolid& s) { return s.createBox(4, 3, 2); }, 24, 12, 0, {2, 1.5, 1}},
    {"wedge", [](ZrDb3dSolid& s) { return s.createWedge(4, 3, 2); }, 12, 9, 0, {2, 1.5, 1}},
    {"mirrored wedge", [](ZrDb3dSolid& s) { return s.createWedge(-4, 3, 2); }, 12, 9, 0, {2, 1.5, 1}},
    {"cylinder", [](ZrDb3dSolid& s) { return s.createFrustum(5, 2, 2, 2); }, 20 * pi, 2, 4, {2, 2, 2.5}},
    {"cone", [](ZrDb3dSolid& s) { return s.createFrustum(6, 1, 1, 0); }, 2 * pi, 1, 4, {1, 1, 3}},
    {"stump", [](ZrDb3dSolid& s) { return s.createFrustum(3, 2, 2, 1); }, 7 * pi, 2, 4, {2, 2, 1.5}},
    {"elliptic cylinder",
     [](ZrDb3dSolid& s) { return s.createFrustum(5, 3, 2, 3); },
     30 * pi,
     2,
     4,
     {3, 2, 2.5}},
    {"elliptic cone", [](ZrDb3dSolid& s) { return s.createFrustum(3, 2, 3, 0); }, 6 * pi, 1, 4, {2, 3, 1.5}},
    {"sphere", [](ZrDb3dSolid& s) { return s.createSphere(3); }, 36 * pi, 0, 5, {3, 3, 3}},
    {"torus", [](ZrDb3dSolid& s) { return s.createTorus(3, 1); }, 6 * pi* pi, 0, 8, {4, 4, 1}},
    {"lemon", [](ZrDb3dSolid& s) { return s.createTorus(-1, 2); }, -1, 0, 8, {1, 1, std::sqrt(3)}},
    {"pyramid",
     [](ZrDb3dSolid& s) { return s.createPyramid(3, 4, std::sqrt(2), 0); },
     4,
     8,
     0,
     {1.414213562, 1.414213562, 1.5}},
    {"pyramid's stump", [](ZrDb3dSolid& s) { return s.createPyramid(3, 4, 2, 1); }, 14, 12, 0, {2, 2, 1.5}},
};
} // namespace

TEST(Solids, HaveTheirVolumeEdgesAndBox)
{
    for (const Primitive& each : primitives) {
        SCOPED_TRACE(each.name);
        ZrDb3dSolid solid;
        ASSERT_EQ(each.make(solid), Zorv::eOk);
        const double volume = volumeOf(solid);
        if (each.volume > 0) {
            EXPECT_NEAR(volume, each.volume, each.volume * 1e-5);
        }
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        solid.getEdges(edges);
        EXPECT_EQ(static_cast<int>(edges.size()), each.edges);
        EXPECT_EQ(static_cast<int>(solid.shape()->tables().isolines.size()), each.isolines);
        ZrDbExtents box;
        ASSERT_EQ(solid.getGeomExtents(box), Zorv::eOk);
        EXPECT_NEAR((box.maxPoint() - each.corner).length(), 0, 1e-3);

        const ZrGeMatrix3d turn = ZrGeMatrix3d::rotation(0.7, ZrGeVector3d(1, 2, 3).normal());
        // boxOnceMoved foretells the box of the turned body without turning it, so it must agree
        // closely with the extents of one that was really turned. It may decline with an invalid
        // box, but only for bodies with isolines, that is with curved faces.
        if (const ZrDbExtents told = zr::boxOnceMoved(*solid.shape(), turn); told.isValid()) {
            ZrDb3dSolid turned;
            turned.setShape(solid.shape());
            ASSERT_EQ(turned.transformBy(turn), Zorv::eOk);
            turned.getGeomExtents(box);
            EXPECT_NEAR((told.minPoint() - box.minPoint()).length(), 0, 1e-9);
            EXPECT_NEAR((told.maxPoint() - box.maxPoint()).length(), 0, 1e-9);
        } else
            EXPECT_GT(each.isolines, 0) << "flat faces end at their edges";

        // What a drawing keeps makes the same body again, without what the kernel still knows.
        ZrDbDwgUndoFiler filer;
        filer.beginWriting();
        zr::writeShape(filer, solid.shape());
        // The bytes are copied out before the same filer starts to read, so that it doesn't read
        // from its own buffer.
        const std::vector<unsigned char> bytes(filer.data(), filer.data() + filer.size());
        filer.beginReading(bytes.data(), bytes.size());
        ZrDb3dSolid copy;
        ASSERT_EQ(copy.setShape(zr::readShape(filer)), Zorv::eOk);
        // Compared with the measured volume rather than the one in the table, so the lemon is
        // covered as well.
        EXPECT_NEAR(volumeOf(copy), volume, std::abs(volume) * 1e-9);
    }
}

// Fields tell the volume at each regeneration.

TEST(Solids, RefuseSizesThatMakeNone)
{
    // Each call has one bad size: a width of zero, a negative radius, a second radius of zero, and
    // a pyramid of two sides. The unit box made first shows that a refusal leaves the solid alone.
    ZrDb3dSolid solid;
    solid.createBox(1, 1, 1);
    EXPECT_NE(solid.createBox(4, 0, 2), Zorv::eOk);
    EXPECT_NE(solid.createSphere(-1), Zorv::eOk);
    EXPECT_NE(solid.createFrustum(5, 2, 0, 2), Zorv::eOk);
    EXPECT_NE(solid.createPyramid(3, 2, 1, 0), Zorv::eOk);
    EXPECT_DOUBLE_EQ(volumeOf(solid), 1); // what was there stays
}

// The key means the question that comes after the edit.
TEST(Solids, AreEditedThoughEscapeFollowsTheAnswerAtOnce)
{
    class : public ZrDbHostApplicationServices
    {
        // Answers every question about a break with yes, as if the key were held down. Rounding
        // must still finish.
        bool userBreak(bool) override { return true; }
    } host;
    zrdbSetHostApplicationServices(&host);
    ZrDb3dSolid solid;
    solid.createBox(60, 60, 20);
    std::vector<zr::EdgeRadius> edges;
    for (int i = 0; i < 12; ++i)
        edges.push_back({i, 5});
    const zr::ShapeResult rounded = zr::shapeKernel()->rounded(solid.shape(), edges);
    // Must come before the assertions: a failing ASSERT leaves the test at once, and the global
    // pointer would then outlive the host on the stack.
    zrdbSetHostApplicationServices(nullptr);
    ASSERT_EQ(rounded.status, Zorv::eOk);
    ASSERT_EQ(solid.setShape(rounded.shape), Zorv::eOk);
    // Radius 5 leaves a core of 50 by 50 by 10 with a surface of 7000. Around it lie slabs 5 thick
    // on that surface, quarter cylinders along 4 · (50 + 50 + 10) = 440 of edge, and eight corners
    // that make one whole ball.
    EXPECT_NEAR(volumeOf(solid), 50 * 50 * 10 + 5 * 7000 + pi * 25 / 4 * 440 + pi * 125 * 4 / 3, 0.01);
}

// So many holes that cross at the axis would take half a minute.
TEST(Solids, AreCombinedUntilSomebodyPressesEscape)
{
    class : public ZrDbHostApplicationServices
    {
        bool userBreak(bool) override { return true; }
    } host;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    // Sixty thin rods, each laid flat and then turned about the z axis in steps of 3 degrees. They
    // are 24 long, so they pierce the disc of diameter 20 from side to side and all meet at its
    // middle.
    std::vector<zr::SharedShape> holes;
    for (int i = 0; i < 60; ++i)
        holes.push_back(kernel
                            ->transformed(kernel->frustum(24, 0.2, 0.2, 0.2).shape,
                                          ZrGeMatrix3d::rotation(i * pi / 60, ZrGeVector3d::kZAxis, {}) *
                                              ZrGeMatrix3d::rotation(pi / 2, ZrGeVector3d::kYAxis, {}))
                            .shape);
    const zr::SharedShape disc = kernel->frustum(2, 10, 10, 10).shape;
    // Set only now, so that the rods and the disc are made without a break and the cut alone is
    // cancelled.
    zrdbSetHostApplicationServices(&host);
    const zr::ShapeResult left = kernel->leftOf(disc, holes);
    // Taken out before the check, since the host lives only as long as this test.
    zrdbSetHostApplicationServices(nullptr);
    EXPECT_EQ(left.status, Zorv::eCancelled);
}

// A blend larger than the wall cuts into the room: that had vanished, and the tank weighed eight times as
// much.
TEST(Solids, StayHollowWhateverIsCutOffTheirEdges)
{
    ZrDb3dSolid tank, room;
    tank.createBox(60, 60, 60);
    room.createBox(56, 56, 56);
    ASSERT_EQ(tank.booleanOper(ZrDb::kBoolSubtract, &room), Zorv::eOk);
    const double volume = volumeOf(tank);
    ASSERT_NEAR(volume, 216000 - 56 * 56 * 56, 1e-6);
    int outside = 0;
    // Outer corners have x = ±30 and those of the room ±28, so 29 tells an edge of the outside
    // from one of the room.
    while (std::abs(tank.shape()->edgeCurve(outside)->startPoint().x) < 29)
        ++outside;
    // Bevelling needs a face that the edge bounds, from which the first distance is measured; the
    // first one that lists the edge will do.
    int beside = 0; // a face
    while (std::ranges::count(tank.shape()->edgesOf(beside), outside) == 0)
        ++beside;
    // The walls are 2 thick, so the edge of the room lies 2 · √2 = 2.83 behind the outer edge. A
    // rounding of 10 takes away 10 · (√2 - 1) = 4.14 there and would break through, while one of 3
    // takes only 1.24.
    EXPECT_FALSE(zr::shapeKernel()->rounded(tank.shape(), {{outside, 10}}).shape);
    EXPECT_FALSE(zr::shapeKernel()->bevelled(tank.shape(), {outside}, beside, 10, 10).shape);
    ASSERT_EQ(tank.setShape(zr::shapeKernel()->rounded(tank.shape(), {{outside, 3}}).shape), Zorv::eOk);
    // Along an edge of 60, a rounding of 3 removes the square of 9 less its quarter circle, about
    // 116 in all.
    EXPECT_NEAR(volumeOf(tank), volume - 60 * 9 * (1 - pi / 4), 1e-3);
}

TEST(Solids, AreUnitedCutAndMoved)
{
    const struct {
        ZrDb::BoolOperType operation;
        double volume;
        // The boxes of volume 24 overlap by half: united 24 + 24 - 12 = 36, common 12, left over
        // 24 - 12 = 12. Each result is again a plain box, so 12 edges and 6 faces show that no
        // seam remains.
        int edges;
    } cases[] = {{ZrDb::kBoolUnite, 36, 12}, {ZrDb::kBoolIntersect, 12, 12}, {ZrDb::kBoolSubtract, 12, 12}};
    for (const auto& each : cases) {
        ZrDb3dSolid first, second;
        first.createBox(4, 3, 2);
        second.createBox(4, 3, 2);
        ASSERT_EQ(second.transformBy(ZrGeMatrix3d::translation({2, 0, 0})), Zorv::eOk);
        ASSERT_EQ(first.booleanOper(each.operation, &second), Zorv::eOk);
        EXPECT_NEAR(volumeOf(first), each.volume, 1e-9);
        EXPECT_EQ(first.shape()->tables().faces.size(), 6u); // faces in one plane have become one
        // The second operand is used up by the operation.
        EXPECT_TRUE(second.isNull());
    }
    ZrDb3dSolid first, second;
    first.createBox(1, 1, 1);
    second.createBox(1, 1, 1);
    second.transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
    ZrDb3dSolid copy;
    // The copy takes the shape of the first box and is emptied below, while the first box itself
    // stays for the scaling.
    copy.setShape(first.shape());
    EXPECT_EQ(copy.booleanOper(ZrDb::kBoolIntersect, &second), Zorv::eOk);
    EXPECT_TRUE(copy.isNull() && second.isNull()); // nothing in common
    // Unequal scaling is refused and leaves the box as it was, so the next line still starts from
    // volume 1. A factor of -2 gives 8 and not -8, so the faces must be turned round along with
    // the mirroring.
    EXPECT_EQ(first.transformBy(ZrGeMatrix3d::scaling({1, 2, 1})), Zorv::eNotApplicable);
    ASSERT_EQ(first.transformBy(ZrGeMatrix3d::scaling(-2)), Zorv::eOk); // mirrored
    EXPECT_NEAR(volumeOf(first), 8, 1e-9);
}

TEST(Solids, DamagedRecordsAreRefused)
{
    ZrDb3dSolid solid;
    solid.createFrustum(5, 2, 2, 1);
    ZrDbDwgUndoFiler filer;
    filer.beginWriting();
    zr::writeShape(filer, solid.shape());
    const std::vector<unsigned char> bytes(filer.data(), filer.data() + filer.size());
    int made = 0;
    for (std::size_t at = 1; at < bytes.size(); at += 3) {
        std::vector<unsigned char> damaged = bytes;
        // Flips one bit in each half of the byte. As the position goes on by 3, the shift runs
        // through 0 to 3, so different bits are hit along the record.
        damaged[at] ^= static_cast<unsigned char>(0x11 << at % 4);
        ZrDbDwgUndoFiler reader;
        reader.beginReading(damaged.data(), damaged.size());
        ZrDb3dSolid read;
        // A damaged record may be refused by the reader, refused by setShape, or give some odd
        // body; all three are accepted.
        if (const zr::SharedShape shape = zr::readShape(reader); shape && read.setShape(shape) == Zorv::eOk)
            made += volumeOf(read) > 0; // no crash, whatever comes of it
    }
    // Keeps the loop from passing merely because the reader refuses everything.
    EXPECT_GT(made, 0);
}

TEST(Solids, DamagedHistoriesMakeNothingWorse)
{
    const zr::Piece box = zr::pieceOf(zr::Step::Box, {4, 3, 2}),
                    pyramid = zr::pieceOf(zr::Step::Pyramid, {5, 4, 1, 0.5}),
                    cut = zr::combinedPieces(zr::Combination::Subtract, {box, pyramid});
    // A chamfer keeps the number of edges of the body it was made on as its first size, so the cut
    // has to be evaluated before the history can be written.
    const auto edges = static_cast<double>(zr::shapeOf(cut).shape->tables().edges.size());
    const zr::Piece history = zr::pieceOf(zr::Step::Chamfers, {edges, 0, 0.1, 0.1, 0}, {cut});
    ZrDbDwgUndoFiler filer;
    filer.beginWriting();
    zr::writeHistory(filer, history);
    const std::vector<unsigned char> bytes(filer.data(), filer.data() + filer.size());
    int made = 0;
    for (std::size_t at = 0; at < bytes.size(); at += 5) {
        std::vector<unsigned char> damaged = bytes;
        damaged[at] ^= static_cast<unsigned char>(0x11 << at % 4);
        ZrDbDwgUndoFiler reader;
        reader.beginReading(damaged.data(), damaged.size());
        const zr::Piece read = zr::readHistory(reader);
        // The handles are asked for too, as they read the same sizes without building a shape.
        // Their answers don't matter, only that damaged numbers bring nothing down. Pieces are
        // counted from 1.
        zr::blendHandles(read);
        for (int piece = 1; piece <= zr::pieceCount(read); ++piece)
            zr::sizeHandles(zr::pieceAt(read, piece));
        made += zr::shapeOf(read).shape != nullptr;
    }
    EXPECT_GT(made, 0);
}

// Pieces that are combined anew, or in another order, may give their edges other numbers.
TEST(Solids, KeepFilletsAtTheirEdges)
{
    const auto at = [](const zr::Piece& piece, double x, double y, double z) {
        return zr::movedPiece(piece, ZrGeMatrix3d::translation({x, y, z}));
    };
    // A frustum stands along z, so it is turned to lie along y before it is moved to the middle of
    // the eye.
    const auto lying = [&](double radius, double length) {
        const zr::Piece standing = zr::pieceOf(zr::Step::Frustum, {length, radius, radius, radius});
        return at(zr::movedPiece(standing, ZrGeMatrix3d::rotation(pi / 2, ZrGeVector3d::kXAxis)), 80, 35, 70);
    };
    const zr::Piece plate = at(zr::pieceOf(zr::Step::Box, {160, 70, 20}), 80, 35, 10),
                    web = at(zr::pieceOf(zr::Step::Box, {72, 50, 50}), 80, 35, 45), eye = lying(36, 70);
    // The history unites plate, eye and web in this order, then takes the bore away. That makes
    // the bore piece 4, the number used with withPiece below.
    const zr::Piece whole = zr::combinedPieces(zr::Combination::Unite, {plate, eye, web}),
                    history = zr::combinedPieces(zr::Combination::Subtract, {whole, lying(22, 80)});
    const auto combined = [](zr::Combination how, const zr::SharedShape& one, const zr::Piece& other) {
        return zr::shapeKernel()->combined(how, one, zr::shapeOf(other).shape).shape;
    };
    // The same body once more, but begun with the web and joined step by step, so its edges may be
    // numbered unlike those of the history. The edges in the loop are picked on this one.
    zr::SharedShape solid = zr::shapeOf(web).shape;
    for (const zr::Piece& each : {eye, plate})
        solid = combined(zr::Combination::Unite, solid, each);
    solid = combined(zr::Combination::Subtract, solid, lying(22, 80));
    // Numbers can't be compared between the bodies, so an edge is known by the point halfway along
    // the range of its curve.
    const auto middleOf = [](const zr::SharedShape& shape, double edge) {
        const auto curve = shape->edgeCurve(static_cast<int>(edge));
        const ZrGeInterval range = curve->interval();
        return curve->evalPoint(range.lowerBound() + range.length() / 2);
    };
    constexpr double wider = 3;
    for (int edge = 0; edge < static_cast<int>(solid->tables().edges.size()); ++edge) {
        const zr::Piece rounded =
            zr::blendedPiece(zr::Step::Fillets, {static_cast<double>(edge), 5}, history, *solid);
        const zr::Piece changed = zr::withPiece(rounded, 4, lying(22 + wider, 80));
        ASSERT_TRUE(rounded && changed) << edge;
        const ZrGePoint3d middle = middleOf(solid, edge);
        // Edges on the bore, 22 away from its axis in x and z, move outward by 3 when its radius
        // grows to 25. The others must stay where they are.
        const double ofBore = std::abs(std::hypot(middle.x - 80, middle.z - 70) - 22) < 1e-6 ? wider : 0;
        EXPECT_NEAR(middle.distanceTo(middleOf(zr::shapeOf(history).shape, rounded.step->sizes[1])), 0, 1e-6);
        // pieces[0] is the body beneath the fillet, with the wider bore but still with sharp
        // edges, so the edge to be rounded can be looked up there.
        const zr::SharedShape now = zr::shapeOf(changed.step->pieces[0]).shape;
        EXPECT_NEAR(middle.distanceTo(middleOf(now, changed.step->sizes[1])), ofBore, 1e-6) << edge;
    }
}

namespace
{
zr::Piece boxAt(const ZrGeVector3d& middle, const ZrGeVector3d& size)
{
    return zr::movedPiece(zr::pieceOf(zr::Step::Box, {size.x, size.y, size.z}),
                          ZrGeMatrix3d::translation(middle));
}

double volumeOf(const zr::Piece& history)
{
    // Evaluates the history into a solid first, then measures it with the function of the same
    // name above.
    ZrDb3dSolid solid;
    solid.setShape(zr::shapeOf(history).shape);
    return volumeOf(solid);
}

// The place must lie on some edge, since nothing but a match ends the search. Where several edges
// meet, the lowest number wins, so callers name a point away from the corners.
int edgeAt(const ZrGePoint3d& place, const zr::Shape& solid)
{
    int edge = 0;
    while (solid.edgeCurve(edge)->distanceTo(place) > 1e-6)
        ++edge;
    return edge;
}

zr::Piece withFilletAt(const ZrGePoint3d& place, const zr::Piece& history, double radius = 1)
{
    const zr::SharedShape solid = zr::shapeOf(history).shape;
    const double edge = edgeAt(place, *solid);
    // The edge number holds for this very solid, so the solid is passed along with the history.
    return zr::blendedPiece(zr::Step::Fillets, {edge, radius}, history, *solid);
}

zr::Piece readAgain(const zr::Piece& history)
{
    ZrDbDwgUndoFiler filer;
    filer.beginWriting();
    zr::writeHistory(filer, history);
    // The filer reads what it has just written, so it must go back to the start first.
    filer.rewind();
    return zr::readHistory(filer);
}
} // namespace

// Its edge goes on as one with that of a box that comes beside it, which is sharp.
TEST(Solids, PiecesAreNotMovedToWhereARoundingWouldEndOrSpread)
{
    // The first box ends at x = 10 with its top at z = 5. The high one reaches from z = 2 to 7, so
    // the rounded edge stops at its wall. Moved aside by 1 in y it still does, but the flush one
    // has its top at 5 too, and the edge would run on to x = 20.
    const zr::Piece high = boxAt({15, 2.5, 4.5}, {10, 5, 5}), aside = boxAt({15, 3.5, 4.5}, {10, 5, 5}),
                    flush = boxAt({15, 2.5, 2.5}, {10, 5, 5});
    const zr::Piece boxes =
                        zr::combinedPieces(zr::Combination::Unite, {boxAt({5, 2.5, 2.5}, {10, 5, 5}), high}),
                    solid = withFilletAt({5, 0, 5}, boxes);
    // Two boxes of 250 that only touch, less what a radius of 1 takes off an edge of length 10.
    EXPECT_NEAR(volumeOf(zr::withPiece(solid, 2, aside)), 500 - 10 * (1 - pi / 4), 1e-6);
    EXPECT_FALSE(zr::withPiece(solid, 2, flush));
}

// Some named the numbers of pieces, and had unions of one where something came before the user had made it.
TEST(Solids, HistoriesOfOlderDrawingsAreRead)
{
    // Wraps the rounded box in a union of one piece. After reading, that wrapper mustn't count as
    // a piece of its own, which is why two pieces are expected below.
    const zr::Piece first = boxAt({5, 2.5, 2.5}, {10, 5, 5}), second = boxAt({15, 2.5, 4.5}, {10, 5, 5}),
                    rounded = zr::pieceOf(zr::Step::Union, {}, {withFilletAt({5, 0, 5}, first)});
    const zr::Piece read = readAgain(zr::pieceOf(zr::Step::Union, {2, 1}, {rounded, second}));
    ASSERT_EQ(zr::pieceCount(read), 2);
    const double cut = 10 * (1 - pi / 4);
    EXPECT_NEAR(volumeOf(read), 500 - cut, 1e-6);
    // An empty piece in place of number 2 removes it; the fillet on the first box has to survive
    // that.
    EXPECT_NEAR(volumeOf(zr::withPiece(read, 2, {})), 250 - cut, 1e-6);

    // The kernel numbers edges otherwise by now: this one would round the other side.
    const zr::Piece whole = zr::combinedPieces(zr::Combination::Unite, {first, second});
    ZrDb3dSolid solid;
    // The shape is rounded along y = 0 while its history rounds along y = 5. As the two don't
    // agree, a change that would rebuild the body from the history has to be refused.
    solid.setMade(zr::shapeOf(withFilletAt({5, 0, 5}, whole)).shape, withFilletAt({5, 5, 5}, whole));
    EXPECT_EQ(solid.changeHistory(zr::withPiece(solid.history(), 2, {})), Zorv::eNotApplicable);
}

namespace
{
// Gives an empty list when the curves close no loop, as the status isn't looked at.
std::vector<std::unique_ptr<ZrDbRegion>> regionsOf(const std::vector<const ZrDbEntity*>& curves)
{
    std::vector<std::unique_ptr<ZrDbRegion>> regions;
    ZrDbRegion::createFromCurves(curves, regions);
    return regions;
}
double areaOf(const ZrDbRegion& region)
{
    double area = -1;
    region.getArea(area);
    return area;
}
} // namespace

TEST(Regions, FillLoopsOfCurves)
{
    // A rectangle of 4 by 3 with a half circle in place of its left side. The curves are handed
    // over out of order and don't all run the same way round, so they must be chained by their
    // ends.
    const ZrDbLine bottom({0, 0, 0}, {4, 0, 0}), right({4, 3, 0}, {4, 0, 0}), top({0, 3, 0}, {4, 3, 0});
    const ZrDbArc left({0, 1.5, 0}, 1.5, pi / 2, 3 * pi / 2);
    const ZrDbCircle circle({2, 1.5, 0}, ZrGeVector3d::kZAxis, 1);
    auto regions = regionsOf({&top, &circle, &bottom, &left, &right});
    ASSERT_EQ(regions.size(), 2u);
    // The order in which regions come back isn't relied on; the larger goes first.
    if (areaOf(*regions[0]) < areaOf(*regions[1]))
        std::swap(regions[0], regions[1]);
    // The rectangle has 12 and the half circle of radius 1.5 adds 2.25 · pi / 2. Taking out the
    // circle of radius 1 leaves 12 + 0.125 · pi.
    EXPECT_NEAR(areaOf(*regions[0]), 12 + 1.125 * pi, 1e-6);
    EXPECT_NEAR(areaOf(*regions[1]), pi, 1e-6);
    ASSERT_EQ(regions[0]->booleanOper(ZrDb::kBoolSubtract, regions[1].get()), Zorv::eOk);
    EXPECT_NEAR(areaOf(*regions[0]), 12 + 0.125 * pi, 1e-6);
    double perimeter = 0;
    regions[0]->getPerimeter(perimeter);
    // Three straight sides give 4 + 3 + 4 = 11, the half circle 1.5 · pi, and the rim of the hole
    // counts too, with 2 · pi.
    EXPECT_NEAR(perimeter, 11 + 3.5 * pi, 1e-6);
    ZrArray<void*> pieces;
    ASSERT_EQ(regions[0]->explode(pieces), Zorv::eOk);
    EXPECT_EQ(pieces.length(), 5);
    // The caller owns what explode hands out: three lines, an arc and a circle.
    for (void* const piece : pieces)
        delete static_cast<ZrDbEntity*>(piece);

    EXPECT_TRUE(regionsOf({&top, &bottom, &right}).empty()) << "open";
    // These four lines close up, but the two diagonals cross at (2, 1.5).
    const ZrDbLine up({0, 0, 0}, {4, 3, 0}), down({0, 3, 0}, {4, 0, 0}), back({4, 0, 0}, {0, 0, 0});
    EXPECT_TRUE(regionsOf({&up, &top, &down, &back}).empty()) << "crosses itself";

    ZrDb3dSolid solid;
    ASSERT_EQ(solid.extrude(regions[0].get(), {0, 0, 2}), Zorv::eOk);
    EXPECT_NEAR(volumeOf(solid), 24 + 0.25 * pi, 1e-5);
    // A direction within the plane of the region would sweep out no volume.
    EXPECT_NE(solid.extrude(regions[0].get(), {1, 0, 0}), Zorv::eOk);
    const auto disc = regionsOf({&circle});
    // At 45 degrees the disc of radius 1 shrinks by as much as it rises: at height 0.5 half the
    // radius is left, at height 1 nothing, so a height of 2 is refused.
    EXPECT_EQ(solid.extrude(disc[0].get(), {0, 0, 0.5}, pi / 4), Zorv::eOk);
    EXPECT_NE(solid.extrude(disc[0].get(), {0, 0, 2}, pi / 4), Zorv::eOk) << "beyond the tip";
}

// As stored ones may have, that were made when nobody saw to it.
TEST(Regions, MayHaveAnEdgeAHairBesideTheirPlane)
{
    const ZrDbCircle circle({}, ZrGeVector3d::kZAxis, 2);
    const auto regions = regionsOf({&circle});
    ASSERT_EQ(regions.size(), 1u);
    // Lifts the only curve out of the plane of its face. By 2e-6 the area must stay 4 · pi; by 1
    // the shape is still accepted, but its area is 0.
    for (const auto& [height, area] : {std::pair(2e-6, 4 * pi), {1., 0.}}) {
        zr::ShapeTables tables = regions[0]->shape()->tables();
        tables.curves.at(0).numbers.at(2) = height;
        ZrDbRegion region;
        ASSERT_EQ(region.setShape(std::make_shared<zr::Shape>(std::move(tables))), Zorv::eOk);
        EXPECT_NEAR(areaOf(region), area, 1e-6) << height;
    }
}

TEST(Regions, AreTurnedAboutAnAxisBesideThem)
{
    const ZrDbCircle circle({3, 0, 0}, ZrGeVector3d::kZAxis, 1);
    const auto regions = regionsOf({&circle});
    ASSERT_EQ(regions.size(), 1u);
    ZrDb3dSolid ring;
    ASSERT_EQ(ring.revolve(regions[0].get(), {}, ZrGeVector3d::kYAxis, 2 * pi), Zorv::eOk);
    // The area pi travels along a circle of radius 3, which gives pi · 2 · pi · 3; a quarter turn
    // gives a fourth of that.
    EXPECT_NEAR(volumeOf(ring), 6 * pi * pi, 1e-4);
    ASSERT_EQ(ring.revolve(regions[0].get(), {}, ZrGeVector3d::kYAxis, pi / 2), Zorv::eOk);
    EXPECT_NEAR(volumeOf(ring), 1.5 * pi * pi, 1e-4);
    // This axis runs through the middle of the circle, so the ring would pass through itself. The
    // volume checked next shows that the quarter ring is still there.
    EXPECT_NE(ring.revolve(regions[0].get(), {3, 0, 0}, ZrGeVector3d::kYAxis, pi), Zorv::eOk);
    EXPECT_NEAR(volumeOf(ring), 1.5 * pi * pi, 1e-4);
}

TEST(Solids, AreCutByPlanes)
{
    ZrDb3dSolid solid, *other = nullptr;
    solid.createBox(4, 3, 2);
    // The box reaches from x = -2 to 2. The solid keeps the part on the side the normal points to,
    // 1 · 3 · 2 = 6, and the other part gets 3 · 3 · 2 = 18.
    const ZrGePlane through({1, 0, 0}, ZrGeVector3d::kXAxis);
    ZrDbRegion* section = nullptr;
    ASSERT_EQ(solid.getSection(through, section), Zorv::eOk);
    EXPECT_NEAR(areaOf(*section), 6, 1e-9);
    delete section;
    ASSERT_EQ(solid.getSlice(through, true, other), Zorv::eOk);
    EXPECT_NEAR(volumeOf(solid), 6, 1e-9);
    EXPECT_NEAR(volumeOf(*other), 18, 1e-9);
    // Sections and cut-off parts belong to the caller.
    delete other;
    EXPECT_EQ(solid.getSlice(ZrGePlane({-3, 0, 0}, ZrGeVector3d::kXAxis), true, other), Zorv::ePlaneMisses);
    EXPECT_NEAR(volumeOf(solid), 6, 1e-9);
    // The first plane cuts the torus in a ring. The second lies nearer to the axis than the inner
    // radius of 3, so it cuts the tube in two separate places.
    for (const ZrGePlane& plane :
         {ZrGePlane({0, 0, 1}, ZrGeVector3d::kZAxis), ZrGePlane({2, 0, 0}, ZrGeVector3d::kXAxis)}) {
        solid.createTorus(5, 2);
        const double whole = volumeOf(solid);
        ASSERT_EQ(solid.getSlice(plane, true, other), Zorv::eOk);
        EXPECT_NEAR(volumeOf(solid) + volumeOf(*other), whole, 1e-3);
        delete other;
    }
}

// The kernel tells of the edges of a tub that they may lie a millimeter off. Where that is much beside its
// walls, corners on both sides of them had become one, and a quarter of the sheet metal was gone.
TEST(Solids, OfThinWallsInMetersKeepTheirVolumeInPieces)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // Face 5 is left open, so the room is narrower by two walls in length and width but lower by
    // only one in height: 1.194 by 0.794 by 0.597.
    const zr::ShapeResult tub = kernel.hollowed(kernel.box(1.2, 0.8, 0.6).shape, {5}, 0.003);
    ASSERT_TRUE(tub.shape);
    // Sets the tolerances of corners and edges to a third of the wall, to stand for the shape as
    // it was once stored.
    zr::ShapeTables asInOlderDrawings = tub.shape->tables();
    for (auto& corner : asInOlderDrawings.vertices)
        corner.tolerance = 1e-3;
    for (auto& edge : asInOlderDrawings.edges)
        edge.tolerance = 1e-3;
    ZrDb3dSolid half;
    for (const zr::SharedShape& shape :
         {tub.shape, zr::SharedShape(std::make_shared<zr::Shape>(asInOlderDrawings))})
        for (const ZrGeVector3d& way : {ZrGeVector3d(1, 4, 5), ZrGeVector3d(2, 3, 5)}) {
            double volume = 0;
            // Cuts by the same plane with its normal turned both ways, so the two halves together
            // must give the whole tub. The planes are slanted and thus run through the walls at an
            // angle.
            for (const ZrGeVector3d& side : {way, -way}) {
                ASSERT_EQ(half.setShape(kernel.cut(shape, ZrGePlane({}, side)).shape), Zorv::eOk);
                volume += volumeOf(half);
            }
            EXPECT_NEAR(volume, 1.2 * 0.8 * 0.6 - 1.194 * 0.794 * 0.597, 1e-6);
        }
}

// What is rounded at the rim of a slanting bore of 1 mm had been several percent off in meters.
TEST(Solids, AreTheSameInMetersAndMillimeters)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // Builds the same part in a given unit, with all lengths scaled by it, and divides the volume
    // taken off by the cube of the unit. Equal results then mean that no fixed length within the
    // modeler matters.
    const auto roundedOff = [&](double unit) {
        const zr::SharedShape bar = kernel.box(unit, 0.1 * unit, 0.01 * unit).shape,
                              drill = kernel.frustum(0.1 * unit, 0.0005 * unit, 0.0005 * unit, 0.0005 * unit)
                                          .shape,
                              leaning =
                                  kernel.transformed(drill, ZrGeMatrix3d::rotation(pi / 6, {0, 1, 0})).shape,
                              drilled = kernel.combined(zr::Combination::Subtract, bar, leaning).shape;
        const zr::ShapeTables& tables = drilled->tables();
        // The drill leans by 30 degrees, so it leaves ellipses where it meets the flat faces; the
        // first such edge is taken.
        const auto rim = std::ranges::find_if(tables.edges, [&](const zr::ShapeTables::Edge& edge) {
            return tables.curves[static_cast<std::size_t>(edge.curve)].kind == zr::Form::Ellipse;
        });
        ZrDb3dSolid sharp, round;
        sharp.setShape(drilled);
        round.setShape(
            kernel.rounded(drilled, {{static_cast<int>(rim - tables.edges.begin()), 0.0002 * unit}}).shape);
        return (volumeOf(sharp) - volumeOf(round)) / (unit * unit * unit);
    };
    const double inMillimeters = roundedOff(1000);
    EXPECT_NEAR(inMillimeters, 4.158e-11, 1e-14);
    // Relative to the value in millimeters: the ratio itself is so small that a plain bound would
    // hide large differences.
    EXPECT_NEAR(roundedOff(1), inMillimeters, 1e-3 * inMillimeters);
}

// The kernel draws them on along what stands or leads through there, or leaves a part of the edge sharp, and
// calls that a solid.
TEST(Solids, BlendsThatReachWhatLiesBesideThemAreRefused)
{
    using enum zr::Combination;
    const auto bar = [](double radius, const ZrGeVector3d& place) {
        return zr::movedPiece(zr::pieceOf(zr::Step::Frustum, {30, radius, radius, radius}),
                              ZrGeMatrix3d::translation(place));
    };
    // Lays a bar along y and then turns it about the z axis. The bars given here stand 15 above
    // the origin with a length of 30, so they start at the axis and lead outward from there.
    const auto across = [](const zr::Piece& body, double angle) {
        return zr::movedPiece(body, ZrGeMatrix3d::rotation(angle, ZrGeVector3d::kZAxis) *
                                        ZrGeMatrix3d::rotation(-pi / 2, ZrGeVector3d::kXAxis));
    };
    const zr::Piece plate = boxAt({0, 0, 5}, {40, 20, 10}), wall = boxAt({0, -9, 10}, {40, 2, 20}),
                    shaft = zr::pieceOf(zr::Step::Frustum, {60, 10, 10, 10});
    // In the first five cases a radius of 3 has less room than it needs: 2 between bore and side
    // or between post and wall, 1 between block and side, 2 in the wall of the tube. The point rim
    // marks the edge to be blended.
    const struct {
        const char* what;
        zr::Combination how;
        std::vector<zr::Piece> parts;
        ZrGePoint3d rim;
    } cases[] = {
        {"a side with a bore beside it", Subtract, {plate, bar(4, {0, -4, 0})}, {19, -10, 10}},
        {"a bore near the side", Subtract, {plate, bar(4, {0, -4, 0})}, {0, -8, 10}},
        {"a post near a wall", Unite, {plate, wall, bar(4, {0, -2, 10})}, {0, 2, 10}},
        {"a side with a block beside it", Unite, {plate, boxAt({0, -7, 10}, {4, 4, 20})}, {19, -10, 10}},
        {"a rim of a tube, as wide as that", Subtract, {shaft, bar(8, {0, 0, 20})}, {0, 10, 30}},
        {"bores that meet within a shaft",
         Subtract,
         {shaft, across(bar(3, {0, 0, 15}), 0), across(bar(2, {0, 0, 15}), pi / 4)},
         {0, 10, 3}},
    };
    for (const auto& [what, how, parts, rim] : cases) {
        const zr::SharedShape solid = zr::shapeOf(zr::combinedPieces(how, parts)).shape;
        ASSERT_TRUE(solid) << what;
        const int edge = edgeAt(rim, *solid);
        int face = 0;
        while (!std::ranges::count(solid->edgesOf(face), edge))
            ++face;
        EXPECT_EQ(zr::shapeKernel()->rounded(solid, {{edge, 3}}).status, Zorv::eBlendTooLarge) << what;
        EXPECT_EQ(zr::shapeKernel()->bevelled(solid, {edge}, face, 3, 3).status, Zorv::eBlendTooLarge)
            << what;
    }
}

// Between round walls a rounding is a spline, which had lain off by a percent of so small a radius.
TEST(Solids, HaveTinyWeldsTrueToSize)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const zr::SharedShape branch = kernel
                                       .transformed(kernel.frustum(500, 80, 80, 80).shape,
                                                    ZrGeMatrix3d::translation({250, 0, 0}) *
                                                        ZrGeMatrix3d::rotation(pi / 2, ZrGeVector3d::kYAxis))
                                       .shape;
    const zr::SharedShape pipes =
        kernel.combined(zr::Combination::Unite, kernel.frustum(1000, 120, 120, 120).shape, branch).shape;
    int seam = 0;
    // The branch has its side at y = 80, and the pipe of radius 120 is met there at x = √(14400 -
    // 6400), about 89.4, which gives a point on the seam.
    while (pipes->edgeCurve(seam)->distanceTo({std::sqrt(120 * 120 - 80 * 80), 80, 0}) > 1e-3)
        ++seam;
    ZrDb3dSolid before, after;
    before.setShape(pipes);
    after.setShape(kernel.rounded(pipes, {{seam, 0.05}}).shape);
    // Rounding an inner corner adds material, so the difference is positive. A deviation of one
    // percent would be about 0.0014, seven times the bound.
    EXPECT_NEAR(volumeOf(after) - volumeOf(before), 0.137269, 2e-4);
}

// A tower whose corner stands in the inner corner of its housing, open below.
TEST(Solids, GetTheSameWallsInWhateverOrderTheyWereUnited)
{
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    // Boxes are made centred on the origin, so the block is moved to the middle between its two
    // corners.
    const auto block = [&](const ZrGePoint3d& low, const ZrGePoint3d& high) {
        const ZrGeVector3d size = high - low;
        return kernel
            .transformed(kernel.box(size.x, size.y, size.z).shape,
                         ZrGeMatrix3d::translation((low + size / 2).asVector()))
            .shape;
    };
    // Takes the first face whose first loop has its corners all at z = 0. Every edge of a loop
    // adds its start, and a single corner higher up rules the face out.
    const auto bottomOf = [](const zr::ShapeTables& tables) {
        const auto isBelow = [&](const zr::ShapeTables::Face& face) {
            return std::ranges::all_of(face.loops.front(), [&](const zr::ShapeTables::Use& use) {
                const auto& corner = tables.vertices[static_cast<std::size_t>(
                    tables.edges[static_cast<std::size_t>(use.edge)].start)];
                return std::abs(corner.point.z) < 1e-6;
            });
        };
        return static_cast<int>(std::ranges::find_if(tables.faces, isBelow) - tables.faces.begin());
    };
    const zr::SharedShape housing = block({0, 0, 0}, {60, 30, 10}), arm = block({0, 30, 0}, {30, 60, 10}),
                          tower = block({15, 15, 10}, {30, 30, 30});
    // The blocks only touch: 18000 + 9000 + 4500 = 31500. Walls of 2 inward leave a room of 17888
    // + 2420 = 20308, as the open bottom costs no height and the tower opens into it. Outward, the
    // hull measures 38352 + 7220 = 45572.
    constexpr double volume = 31500, room = (56 * 26 + 26 * 30) * 8 + 11 * 11 * 20,
                     around = (64 * 34 + 34 * 30) * 12 + 19 * 19 * 20;
    const auto oneByOne = [&](const zr::SharedShape& first, const zr::SharedShape& then) {
        const zr::SharedShape both = kernel.combined(zr::Combination::Unite, housing, first).shape;
        return kernel.combined(zr::Combination::Unite, both, then).shape;
    };
    const std::pair<const char*, zr::SharedShape> solids[] = {
        {"tower first", oneByOne(tower, arm)},
        {"tower last", oneByOne(arm, tower)},
        {"at once", kernel.united({housing, arm, tower}).shape}};
    for (const auto& [order, solid] : solids)
        for (const auto& [thickness, walls] : {std::pair(2, volume - room), std::pair(-2, around - volume)}) {
            ZrDb3dSolid hollow;
            hollow.setShape(kernel.hollowed(solid, {bottomOf(solid->tables())}, thickness).shape);
            EXPECT_NEAR(volumeOf(hollow), walls, 1e-6) << thickness << " " << order;
        }
}

namespace
{
struct PointOrder {
    bool operator()(const ZrGePoint3d& a, const ZrGePoint3d& b) const
    {
        // Compares exactly, without a tolerance, so facets count as joined only where neighbours
        // use the very same coordinates.
        return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z);
    }
};

// How many sides of facets have no other facet beside them; the volume within.
std::pair<std::ptrdiff_t, double> gapsAndVolume(const zr::Facets& facets)
{
    std::map<ZrGePoint3d, int, PointOrder> numbers;
    std::multiset<std::pair<int, int>> sides;
    double volume = 0;
    for (const zr::Facets::Face& face : facets.faces)
        for (std::size_t i = 0; i < face.triangles.size(); i += 3) {
            ZrGePoint3d corners[3];
            int places[3];
            for (std::size_t j = 0; j < 3; ++j) {
                corners[j] = face.points[static_cast<std::size_t>(face.triangles[i + j])];
                // A new point gets the next number, while a known one keeps the number it has, as
                // emplace then changes nothing.
                places[j] = numbers.emplace(corners[j], static_cast<int>(numbers.size())).first->second;
            }
            // Sides keep their direction. In a closed skin a side from a to b in one triangle is
            // met by one from b to a in its neighbour, so a triangle that is turned the wrong way
            // shows up as a gap too.
            for (std::size_t j = 0; j < 3; ++j)
                sides.emplace(places[j], places[(j + 1) % 3]);
            const ZrGeVector3d across = corners[1].asVector().crossProduct(corners[2].asVector());
            // Adds the signed tetrahedra between the origin and the triangles. For a closed skin
            // the sum is the volume wherever the body lies, and it is positive when the corners
            // run counterclockwise seen from outside.
            volume += corners[0].asVector().dotProduct(across) / 6;
        }
    const auto gaps = std::ranges::count_if(sides, [&](const auto& side) {
        return sides.count(side) != sides.count({side.second, side.first});
    });
    return {gaps, volume};
}
} // namespace

// Shaded views of very many of them don't wait for the kernel.
TEST(Solids, OfPlainFacesKnowTheirFacets)
{
    std::set<std::string> leftToTheKernel;
    const auto check = [&](const char* name, const ZrDb3dSolid& solid) {
        SCOPED_TRACE(name);
        const std::optional<zr::Facets> facets = zr::plainFacets(*solid.shape(), 0.002);
        // No facets means that the shape needs the kernel. Its name is noted and compared at the
        // end, so a shape that changes sides in either direction fails the test.
        if (!facets)
            return void(leftToTheKernel.insert(name));
        const auto [gaps, volume] = gapsAndVolume(*facets);
        EXPECT_EQ(gaps, 0);
        EXPECT_NEAR(volume, volumeOf(solid), 0.01 * volume);
        for (const zr::Facets::Face& face : facets->faces)
            for (std::size_t i = 0; i < face.triangles.size(); i += 3) {
                const auto at = [&](std::size_t corner) {
                    return static_cast<std::size_t>(face.triangles[i + corner]);
                };
                const ZrGePoint3d start = face.points[at(0)];
                const ZrGeVector3d outward =
                    (face.points[at(1)] - start).crossProduct(face.points[at(2)] - start).normal();
                // The normal for shading must point outward like the triangle itself. On curved
                // faces the two differ a little, and 0.9 allows about 25 degrees.
                EXPECT_GT(face.normals[at(0)].dotProduct(outward), 0.9);
            }
    };
    for (const Primitive& primitive : primitives) {
        ZrDb3dSolid solid;
        ASSERT_EQ(primitive.make(solid), Zorv::eOk);
        check(primitive.name, solid);
        // Mirroring swaps left and right, so the triangles would face inward if their order of
        // corners weren't turned as well.
        ASSERT_EQ(solid.transformBy(ZrGeMatrix3d::mirroring(ZrGePlane({}, {1, 2, 3}))), Zorv::eOk);
        check(primitive.name, solid);
    }
    ZrDb3dSolid pierced, hole;
    pierced.createBox(8, 8, 2);
    hole.createFrustum(4, 1, 1, 1);
    ASSERT_EQ(pierced.booleanOper(ZrDb::kBoolSubtract, &hole), Zorv::eOk);
    check("pierced box", pierced);
    std::vector<zr::EdgeRadius> edges;
    for (int i = 0; i < 12; ++i)
        edges.push_back({i, 0.25});
    ZrDb3dSolid rounded;
    rounded.createBox(4, 3, 2);
    ASSERT_EQ(rounded.setShape(zr::shapeKernel()->rounded(rounded.shape(), edges).shape), Zorv::eOk);
    check("rounded box", rounded);
    EXPECT_EQ(leftToTheKernel, (std::set<std::string>{"elliptic cylinder", "elliptic cone", "lemon"}));
}

TEST(Solids, AreCutIntoTheSameFacetsOnAllCores)
{
    std::vector<zr::SharedShape> shapes;
    for (int i = 0; i < 40; ++i) {
        ZrDb3dSolid solid;
        // Heights run through 1, 2 and 3, so neighbours in the list differ and facets given to the
        // wrong shape would show in the volume.
        solid.createFrustum(1 + i % 3, 3, 2, 3); // elliptic: the kernel does it
        solid.transformBy(ZrGeMatrix3d::translation({10. * i, 0, 0}));
        shapes.push_back(solid.shape());
    }
    zr::FacetsAhead ahead;
    ahead.make(shapes);
    for (const zr::SharedShape& shape : shapes) {
        const std::shared_ptr<const zr::Facets> made = zr::drawnFacets(shape);
        // Asking twice must give the same object, not an equal one made anew.
        EXPECT_EQ(zr::drawnFacets(shape), made);
        const auto [gaps, volume] = gapsAndVolume(*made);
        EXPECT_EQ(gaps, 0);
        // The body is centred, so twice the top is its height, and the ellipse has an area of 3 ·
        // 2 · pi. With i = 4 the height is 2 and the volume 12 · pi.
        EXPECT_NEAR(volume, shape->box().maxPoint().z * 2 * 6 * pi, 0.02 * volume);
    }
}

TEST(Solids, KeepTheColoursOfTheirFacesAndEdgesInTexts)
{
    ZrDb3dSolid solid;
    ASSERT_EQ(solid.createWedge(4, 3, 2), Zorv::eOk);
    const ZrCmEntityColor red(255, 0, 0), green(0, 255, 0);
    solid.setPartLooks({{zr::PartLook::Face, 1, red, {}}, {zr::PartLook::Edge, 1, green, {}}});
    const auto expectColours = [&](const std::string& text) {
        const zr::ShapesOfText read = zr::shapesFromText(text);
        ASSERT_EQ(read.objects.size(), 1u) << text;
        const zr::PartLooks& looks = read.objects[0]->partLooks();
        const zr::Shape& shape = *read.objects[0]->shape();
        ASSERT_EQ(looks.size(), 2u) << text;
        for (const zr::PartLook& look : looks) {
            const bool isFace = look.kind == zr::PartLook::Face;
            EXPECT_EQ(look.colour.getRGB(), (isFace ? red : green).getRGB());
            // Reading may number the parts anew, so the part is looked up that lies where number 1
            // lies in the first solid.
            EXPECT_EQ(look.number, isFace ? zr::faceLike(shape, *solid.shape(), 1)
                                          : zr::edgeLike(shape, *solid.shape(), 1));
        }
    };
    expectColours(zr::shapesAsText({&solid}));
    // Programs that draw with a modeler have words of their own, and get these back.
    const std::string usual = zr::shapesAsExchangeText({&solid}, 2);
    for (const auto& [name, first, second] : {std::tuple("rgb_color-st-attrib", "1 0 0", "0 1 0"),
                                              {"truecolor-x-attrib", "3271491584", "-1040122112"},
                                              {"color-x-attrib", "1", "3"}}) {
        SCOPED_TRACE(name);
        std::string text = usual;
        for (const auto& [old, now] : {std::pair<std::string, std::string>("rgb_color-st-attrib", name),
                                       {" 1 0 0 #", " " + std::string(first) + " #"},
                                       {" 0 1 0 #", " " + std::string(second) + " #"}})
            for (std::size_t at = text.find(old); at != text.npos; at = text.find(old, at + now.size()))
                text.replace(at, old.size(), now);
        expectColours(text);
        // The earlier text is passed along as the pattern, and the new one must use the same
        // attribute name and still give the same colours.
        const std::string back = zr::shapesAsExchangeText({&solid}, 2, text);
        expectColours(back);
        EXPECT_NE(back.find(name), back.npos) << back;
    }
}
