/*
 * A solid made of flat faces, for pictures of visual styles. The create methods each discard the
 * old shape and fill three lists: corners, faces that refer to corners by index, and a visibility
 * for each edge of the faces. Round shapes are rings of corners joined by addBand. subWorldDraw
 * passes the lists on as one shell, while extents and transformations need the corners alone.
 */
#include "spaceviews/CZrVsSwatchGeoemtry.h"

#include <cmath>
#include <numbers>
#include <numeric>

#include "geometry/matrices.h"
#include "gi/ZrGiFaceData.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_QUEUED_CLASS(CZrVsSwatchGeoemtry, L"ZrDbEntity", nullptr)

namespace
{
// Must be a multiple of 4: addBand divides it into quarters, and createSphere needs half of it to
// reach the upper pole exactly.
constexpr int segments = 32;

ZrGeVector3d onCircle(int segment)
{
    // Segment 0 lies on the x axis, and a quarter of the circle on, segment 8 gives (0, 1, 0).
    const double angle = 2 * std::numbers::pi * segment / segments;
    return {std::cos(angle), std::sin(angle), 0};
}
} // namespace

void CZrVsSwatchGeoemtry::clear()
{
    m_corners.clear();
    m_faces.clear();
    m_edges.clear();
}

// A face is stored as its number of corners and then their indices: {4, 5, 6} adds 3, 4, 5, 6. The
// edges get one entry per corner, in the same order, so both lists must grow together.
void CZrVsSwatchGeoemtry::addFace(const std::vector<int>& corners, unsigned char edges)
{
    m_faces.push_back(static_cast<int>(corners.size()));
    m_faces.insert(m_faces.end(), corners.begin(), corners.end());
    m_edges.insert(m_edges.end(), corners.size(), edges);
}

// Triangles: what is made of them counts as round, and has an outline.
void CZrVsSwatchGeoemtry::addBand(int ring, int nextRing)
{
    constexpr int everyOf = segments / 4; // lines enough to see that it is round
    // At a pole or the tip of a cone the corners of a ring coincide. The triangle that would have
    // two of them is left out, as it has no area.
    const auto isPoint = [&](int i, int j) {
        return m_corners[static_cast<std::size_t>(i)].isEqualTo(m_corners[static_cast<std::size_t>(j)]);
    };
    for (int i = 0; i < segments; ++i) {
        const int next = (i + 1) % segments, a = ring + i, b = ring + next, c = nextRing + next,
                  d = nextRing + i;
        if (!isPoint(a, b))
            addFace({a, b, c}, ZrGiEdgeData::Hidden);
        if (!isPoint(c, d))
            addFace({a, c, d}, ZrGiEdgeData::Hidden);
        // The last edge of the face just added runs from the next ring back to this one at i.
        // Showing it for i = 0, 8, 16 and 24 gives four lines along the shape. At a tip the last
        // face is {a, b, c}, and as c and d coincide there, its last edge is the same line.
        if (i % everyOf == 0)
            m_edges.back() = ZrGiEdgeData::Visible;
    }
}

void CZrVsSwatchGeoemtry::createBox(double x, double y, double z)
{
    clear();
    // Corners 0 to 3 lie at the bottom and 4 to 7 above them, so corner i + 4 is over corner i.
    // The base is centred on the origin.
    for (const double height : {0., z})
        for (const auto& [right, behind] : {std::pair(-0.5, -0.5), {0.5, -0.5}, {0.5, 0.5}, {-0.5, 0.5}})
            m_corners.emplace_back(x * right, y * behind, height);
    // Each face runs counterclockwise as seen from outside; that's why the bottom is 0, 3, 2, 1
    // and the top 4, 5, 6, 7.
    for (const auto& face :
         {std::vector{0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}, {0, 3, 2, 1}, {4, 5, 6, 7}})
        addFace(face, ZrGiEdgeData::Visible);
}

void CZrVsSwatchGeoemtry::createFrustum(double height, double bottomRadius, double topRadius)
{
    clear();
    // The lower ring takes the indices 0 to 31, the upper one 32 to 63, also where the radius is
    // 0: addBand counts on full rings.
    for (const auto& [radius, z] : {std::pair(bottomRadius, 0.), {topRadius, height}})
        for (int i = 0; i < segments; ++i)
            m_corners.push_back(ZrGePoint3d(0, 0, z) + onCircle(i) * radius);
    addBand(0, segments);
    std::vector<int> end(segments);
    std::iota(end.begin(), end.end(), segments);
    if (topRadius > 0)
        addFace(end, ZrGiEdgeData::Visible);
    // Filled from the back, which gives 31 down to 0, so that the bottom faces downwards. An end
    // without a radius gets no face.
    std::iota(end.rbegin(), end.rend(), 0); // seen from below
    if (bottomRadius > 0)
        addFace(end, ZrGiEdgeData::Visible);
}

void CZrVsSwatchGeoemtry::createTorus(double majorRadius, double minorRadius)
{
    clear();
    for (int tube = 0; tube < segments; ++tube)
        for (int i = 0; i < segments; ++i) {
            const ZrGeVector3d across = onCircle(tube) * minorRadius;
            // The tube's circle gives each ring its height and its distance from the axis: ring 0
            // is the outermost, ring 8 the top.
            m_corners.push_back(ZrGePoint3d(0, 0, across.y) + onCircle(i) * (majorRadius + across.x));
        }
    for (int tube = 0; tube < segments; ++tube)
        addBand(tube * segments, (tube + 1) % segments * segments);
}

void CZrVsSwatchGeoemtry::createSphere(double radius)
{
    constexpr int rings = segments / 2;
    clear();
    // One ring more than there are bands, as both poles have one: 17 rings. Ring 0 is at -radius,
    // ring 8 is the equator, ring 16 is at +radius.
    for (int ring = 0; ring <= rings; ++ring)
        for (int i = 0; i < segments; ++i) {
            const ZrGeVector3d up = onCircle(ring) * radius; // from the lower pole on
            m_corners.push_back(ZrGePoint3d(0, 0, -up.x) + onCircle(i) * up.y);
        }
    for (int ring = 0; ring < rings; ++ring)
        addBand(ring * segments, (ring + 1) * segments);
}

bool CZrVsSwatchGeoemtry::subWorldDraw(ZrGiWorldDraw* draw)
{
    fillsFaces(*draw);
    ZrGiEdgeData edges;
    // Only borrowed for the call of shell below, which needs the visibilities in the order of the
    // edges in m_faces.
    edges.visibility = m_edges.data();
    draw->geometry().shell(static_cast<unsigned>(m_corners.size()), m_corners.data(),
                           static_cast<unsigned>(m_faces.size()), m_faces.data(), &edges);
    return true;
}

Zorv::ErrorStatus CZrVsSwatchGeoemtry::subGetGeomExtents(ZrDbExtents& extents) const
{
    for (const ZrGePoint3d& each : m_corners)
        extents.grow(each);
    // Without corners the extents are left as they were, and the status tells that there are none.
    return m_corners.empty() ? Zorv::eNoExtents : Zorv::eOk;
}

Zorv::ErrorStatus CZrVsSwatchGeoemtry::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // Faces and edges refer to corners by index, so they stay valid when the corners move.
    for (ZrGePoint3d& each : m_corners)
        each = matrix * each;
    return Zorv::eOk;
}
