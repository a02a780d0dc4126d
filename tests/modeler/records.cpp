/*
 * Checks that the kernel can tell, for a body it has made, which of its faces, edges and corners
 * come from which parts of the bodies it was given. Six operations run on the same three bodies,
 * at two sizes and two places. The table of changes says how many edges of the first body should
 * vanish and how far its upper corners should move, and one loop compares this with what partsNow
 * reports.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <set>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "modeler/shape_kernel.h"

namespace
{
using Shapes = std::vector<zr::SharedShape>;

// Adds the distances of both ends, once as given and once swapped, and takes the smaller sum, so
// the direction of the curve doesn't matter. Edges without a curve are passed over, and -1 means
// that none fits.
int edgeFrom(const zr::Shape& shape, const ZrGePoint3d& start, const ZrGePoint3d& end)
{
    for (int edge = 0; edge < std::ssize(shape.tables().edges); ++edge)
        if (const auto curve = shape.edgeCurve(edge))
            if (std::min(curve->startPoint().distanceTo(start) + curve->endPoint().distanceTo(end),
                         curve->startPoint().distanceTo(end) + curve->endPoint().distanceTo(start)) < 1e-6)
                return edge;
    return -1;
}

// Shoots a ray straight down and takes the first hit, so the place must lie above the wanted face
// and not within the body.
int faceBelow(const zr::SharedShape& shape, const ZrGePoint3d& place)
{
    const auto hits = zr::shapeKernel()->rayHits(shape, place, -ZrGeVector3d::kZAxis);
    return hits.empty() ? -1 : hits.front().face;
}

struct Change {
    const char* name;
    std::function<zr::ShapeResult(zr::ShapeKernel&, const Shapes& given)> make;
    // Also the number of blend faces expected in place of the chosen edge: 1 when it is rounded or
    // bevelled, else 0.
    int lostEdges; // of the first one
    ZrGeVector3d wayOfTop = {};
};
} // namespace

// A box, a smaller one that stands out of its top, and a bore through both.
TEST(Records, TellWhatBecameOfAllParts)
{
    for (const ZrGeVector3d& place : {ZrGeVector3d(), ZrGeVector3d(3e6, 5e6, 0)})
        for (const double size : {1., 1e-2}) {
            // Scaling comes first, so the offset stays whole while the bodies shrink about the
            // origin.
            const ZrGeMatrix3d way = ZrGeMatrix3d::translation(place) * ZrGeMatrix3d::scaling(size);
            zr::ShapeKernel& kernel = *zr::shapeKernel();
            const Shapes given{
                kernel.transformed(kernel.box(10, 10, 10).shape, way).shape,
                kernel.transformed(kernel.box(4, 4, 14).shape, way).shape,
                kernel.transformed(kernel.frustum(20, 1, 1, 1).shape, way).shape,
            };
            const ZrGePoint3d start = way * ZrGePoint3d(5, -5, 5), end = way * ZrGePoint3d(5, 5, 5);
            // Boxes lie centred on the origin, so the upper edge on the right runs at x = 5, z =
            // 5, and z = 9 is above the top.
            const int edge = edgeFrom(*given[0], start, end),
                      top = faceBelow(given[0], way * ZrGePoint3d(4, 4, 9));
            const ZrGeMatrix3d up = ZrGeMatrix3d::translation({0, 0, 2 * size});
            const Change changes[] = {
                {"united", [](auto& kernel, const Shapes& all) { return kernel.united(all); }, 0},
                {"combined",
                 [](auto& kernel, const Shapes& all) {
                     return kernel.combined(zr::Combination::Unite, all[0], all[1]);
                 },
                 0},
                {"cut",
                 [](auto& kernel, const Shapes& all) {
                     return kernel.leftOf(all[0], {all[1], all[2]});
                 },
                 0},
                {"rounded",
                 [&](auto& kernel, const Shapes& all) {
                     return kernel.rounded(all[0], {{edge, size}});
                 },
                 1},
                {"bevelled",
                 [&](auto& kernel, const Shapes& all) {
                     return kernel.bevelled(all[0], {edge}, top, size, size);
                 },
                 1},
                {"pulled",
                 [&](auto& kernel, const Shapes& all) { return kernel.withFacesMoved(all[0], {top}, up); },
                 0,
                 {0, 0, 2 * size}},
            };
            for (const Change& change : changes) {
                SCOPED_TRACE(std::string(change.name) + " of " + std::to_string(size) + " at " +
                             std::to_string(place.x));
                const zr::ShapeResult made = change.make(kernel, given);
                ASSERT_TRUE(made.shape);
                const auto& tables = made.shape->tables();
                std::set<int> known;
                const auto note = [&](const zr::PartsNow::Numbers& numbers) {
                    for (const auto& each : numbers)
                        known.insert(each.begin(), each.end());
                };
                // A given body that has no record in the result is left out here; the first one
                // must have a record, as asserted below.
                for (const zr::SharedShape& shape : given)
                    if (const auto now = zr::partsNow(*shape, *made.shape)) {
                        note(now->faces);
                        note(now->blends);
                    }
                // The set drops numbers that several given parts share, so equal sizes mean that
                // no face of the result lacks an origin.
                EXPECT_EQ(known.size(), tables.faces.size()) << "each face comes from one before";

                const auto now = zr::partsNow(*given[0], *made.shape);
                ASSERT_TRUE(now);
                EXPECT_EQ(std::ranges::count_if(now->edges, [](const auto& each) { return each.empty(); }),
                          change.lostEdges);
                EXPECT_EQ(now->blends[edge].size(), change.lostEdges);
                for (std::size_t old = 0; old < now->corners.size(); ++old)
                    for (const int corner : now->corners[old]) {
                        ZrGePoint3d before = given[0]->tables().vertices[old].point;
                        // No place shifts z, so the sign tells top corners from bottom ones. At
                        // size 1 a pulled corner goes from z = 5 to z = 7.
                        if (before.z > 0)
                            before += change.wayOfTop;
                        EXPECT_LT(tables.vertices[corner].point.distanceTo(before), 1e-6);
                    }
            }
        }
}
