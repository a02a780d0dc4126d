// Faces in space: their edges, or filled, each with its own look if it has one.
#include <algorithm>
#include <cstdlib>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbHeader.h"
#include "drawcontext/private/Primitive.h"
#include "gi/triangulate.h"
#include "gi/ZrGiFaceData.h"
#include "regeneration/polygon_output.h"

namespace
{
// What the data say of one part. What they leave out stays as it is.
void apply(const ZrGiPartData& data, std::size_t part, ZrGiSubEntityTraitsImp& traits)
{
    if (data.layers)
        traits.setLayer(data.layers[part]);
    if (data.trueColors)
        traits.setTrueColor(data.trueColors[part]);
    else if (data.colors)
        traits.setColor(static_cast<unsigned short>(data.colors[part]));
    if (data.markers)
        traits.setSelectionMarker(data.markers[part]);
}

// False: it is unseen.
bool prepare(const ZrGiEdgeData* edges, std::size_t edge, ZrGiSubEntityTraitsImp& traits)
{
    if (!edges)
        return true;
    // Only Hidden stops an edge. The test comes before the traits are touched, so an unseen edge
    // leaves the look as it was.
    if (edges->visibility && edges->visibility[edge] == ZrGiEdgeData::Hidden)
        return false;
    apply(*edges, edge, traits);
    if (edges->linetypes)
        traits.setLineType(edges->linetypes[edge]);
    return true;
}

bool prepare(const ZrGiFaceData* faces, std::size_t face, ZrGiSubEntityTraitsImp& traits)
{
    if (!faces)
        return true;
    if (faces->visibility && !faces->visibility[face])
        return false;
    apply(*faces, face, traits);
    if (faces->transparencies)
        traits.setTransparency(faces->transparencies[face]);
    return true;
}

// Puts the traits back on every way out. Without it the look of the last edge or face would stay
// for what the object draws next.
class LookScope
{
public:
    explicit LookScope(ZrGiSubEntityTraitsImp& traits) : m_traits(traits), m_before(traits.values()) {}
    ~LookScope() { m_traits.setValues(m_before); }
    LookScope(const LookScope&) = delete;
    LookScope& operator=(const LookScope&) = delete;

private:
    ZrGiSubEntityTraitsImp& m_traits;
    ZrGiSubEntityTraitsImp::Values m_before;
};

// A list of faces: how many corners, then their numbers. A negative count is a hole in the face before.
// Nobody vouches for the list: what leads outside of it ends it.
class FaceList
{
public:
    FaceList(unsigned points, unsigned size, const int* list) : m_points(points), m_size(size), m_list(list)
    {
    }

    bool next() // false at the end
    {
        // Steps over the loop read last; on the first call m_count is 0. In 4 0 1 2 3 -3 4 5 6 the
        // first call leaves m_at at 1 and m_edge at 0. The second reads the -3, so m_at is 6, the
        // count 3 and m_edge 4. The third finds m_at at 9, the size, and ends.
        m_edge += m_count;
        m_at += m_count;
        m_count = 0;
        if (m_at >= m_size)
            return false;
        m_isHole = m_list[m_at] < 0;
        // Widened first, as the smallest int has no positive counterpart.
        const auto count = static_cast<unsigned>(std::abs(static_cast<long long>(m_list[m_at++])));
        // Compared with what is left, because m_at + count could wrap round and pass.
        if (count > m_size - m_at)
            return false;
        m_count = count;
        return true;
    }
    bool isHole() const { return m_isHole; }
    unsigned count() const { return m_count; }
    unsigned firstEdge() const { return m_edge; }
    // Wraps, so that corner(count()) is the first one again and closes the loop. With a count of 0
    // it would divide by zero: ask isLoop() first.
    unsigned corner(unsigned i) const { return static_cast<unsigned>(m_list[m_at + i % m_count]); }
    void appendTo(std::vector<int>& loops) const // as it stands in the list
    {
        loops.insert(loops.end(), m_list + m_at - 1, m_list + m_at + m_count);
    }
    // A negative number becomes a huge unsigned one and fails as well.
    bool hasCorner(unsigned i) const { return corner(i) < m_points; }
    bool isLoop() const
    {
        constexpr unsigned fewest = 3;
        return m_count >= fewest;
    }
    // For fills, where one bad corner spoils the whole loop; edges are tested corner by corner
    // instead.
    bool isSound() const
    {
        return isLoop() && std::all_of(m_list + m_at, m_list + m_at + m_count, [this](int corner) {
                   return corner >= 0 && static_cast<unsigned>(corner) < m_points;
               });
    }

private:
    unsigned m_points, m_size;
    const int* m_list;
    unsigned m_at = 0, m_count = 0, m_edge = 0;
    bool m_isHole = false;
};

ComplexColor colourOf(const ZrCmEntityColor& color)
{
    return ComplexColor::rgb(color.red(), color.green(), color.blue());
}

// As long as twice the area that the loop encloses.
ZrGeVector3d normalOf(const ZrGePoint3d* points, const std::vector<int>& loops)
{
    // Adds up a fan of triangles from the first corner, so dents cancel out. A unit square gives 1
    // + 1 = 2. Only the outline counts: loops.front() is its length, and the holes behind it
    // aren't read.
    ZrGeVector3d normal;
    const int* const corners = loops.data() + 1;
    for (int i = 1; i + 1 < loops.front(); ++i)
        normal += (points[corners[i]] - points[corners[0]])
                      .crossProduct(points[corners[i + 1]] - points[corners[0]]);
    return normal;
}

class Shader
{
public:
    Shader(const ZrGePoint3d* points, const ZrGiVertexData& vertices) : m_points(points), m_vertices(vertices)
    {
    }

    // A face is complete only when the next outline or the end turns up, so each outline first
    // sends off the face before it.
    void shade(FaceList list)
    {
        while (list.next() && !rgbrk) {
            if (!list.isHole())
                shadeFace();
            // An outline needs m_loops empty, a hole needs it filled. So the holes of an unsound
            // outline are dropped with it.
            if (list.isSound() && list.isHole() != m_loops.empty())
                list.appendTo(m_loops);
        }
        shadeFace();
    }

private:
    void shadeFace()
    {
        // The triangles come back as corner numbers; only then are places moved to the world and
        // colours looked up. The callback captures nothing, so the shader travels as a plain
        // pointer.
        if (!m_loops.empty())
            MQ_Triangulate_Face(
                m_points, normalOf(m_points, m_loops), m_loops.data(), m_loops.data() + m_loops.size(),
                [](void* shader, int i, int j, int k) {
                    const auto& self = *static_cast<Shader*>(shader);
                    shadeTriangle({self.corner(i), self.corner(j), self.corner(k)});
                },
                this);
        m_loops.clear();
    }
    ShadedCorner corner(int number) const
    {
        return {m_toWorld * m_points[number], colourOf(m_vertices.trueColors[number])};
    }

    const ZrGePoint3d* m_points;
    const ZrGiVertexData& m_vertices;
    ZrGeMatrix3d m_toWorld = toMatrix(mp);
    std::vector<int> m_loops; // of the face at hand: its outline, then its holes
};

// Holes hang on the outline by an edge that leads there and back.
bool fillFaces(ZrGiContextImp& context, FaceList list, const ZrGePoint3d* points, const ZrGiFaceData* faces)
{
    std::vector<ZrGePoint3d> outline;
    bool isSeen = false;
    const auto draw = [&] {
        return isSeen && !outline.empty() &&
               context.polygon(static_cast<unsigned>(outline.size()), outline.data());
    };
    for (std::size_t face = 0; list.next();) {
        if (!list.isHole()) {
            // Must come before prepare(), or the face gathered so far would be drawn with the look
            // of the next one.
            if (draw())
                return true;
            outline.clear();
            // Even an unsound outline uses up a number, which keeps the face data in step with the
            // list. Holes have none.
            isSeen = prepare(faces, face++, context.traits());
        }
        if (!list.isSound() || (list.isHole() && outline.empty()))
            continue;
        // A square with a triangular hole gives 4 corners, the first again, then 3 and the first
        // of those again: 9 points. The closing edge, or the way to the next hole, returns to the
        // outline's start.
        if (list.isHole())
            outline.push_back(outline.front());
        for (unsigned i = 0; i < list.count() + list.isHole(); ++i)
            outline.push_back(points[list.corner(i)]);
    }
    return draw() || context.regenAbort();
}
} // namespace

bool ZrGiContextImp::mesh(unsigned rows, unsigned columns, const ZrGePoint3d* points,
                          const ZrGiEdgeData* edges, const ZrGiFaceData* faces)
{
    if (rows < 2 || columns < 2 || regenAbort())
        return regenAbort();
    const LookScope look(m->traits);
    const auto at = [&](unsigned row, unsigned column) {
        return points[static_cast<std::size_t>(row) * columns + column];
    };
    if (m->traits.fillType() == kFilled) {
        std::size_t face = 0;
        for (unsigned row = 0; row + 1 < rows; ++row)
            for (unsigned column = 0; column + 1 < columns; ++column, ++face) {
                // Round the cell, not row by row, which would cross the sides over.
                const ZrGePoint3d cell[] = {at(row, column), at(row, column + 1), at(row + 1, column + 1),
                                            at(row + 1, column)};
                if (prepare(faces, face, m->traits) && polygon(4, cell))
                    return true;
            }
        return regenAbort();
    }
    // Edges are numbered along the rows first, then along the columns. With 3 rows of 4 points, 0
    // to 8 are in the rows and 9 to 16 in the columns.
    std::size_t edge = 0;
    const auto draw = [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
        const ZrGePoint3d ends[] = {from, to};
        // The number moves on for unseen edges too. The marker -1 leaves the one that prepare()
        // has set.
        return prepare(edges, edge++, m->traits) && polyline(2, ends, nullptr, false, -1);
    };
    for (unsigned row = 0; row < rows; ++row)
        for (unsigned column = 1; column < columns; ++column)
            if (draw(at(row, column - 1), at(row, column)))
                return true;
    for (unsigned column = 0; column < columns; ++column)
        for (unsigned row = 1; row < rows; ++row)
            if (draw(at(row - 1, column), at(row, column)))
                return true;
    return regenAbort();
}

bool ZrGiContextImp::shell(unsigned count, const ZrGePoint3d* points, unsigned listSize, const int* list,
                           const ZrGiEdgeData* edges, const ZrGiFaceData* faces,
                           const ZrGiVertexData* vertices)
{
    if (regenAbort())
        return true;
    FaceList loops(count, listSize, list);
    if (vertices && vertices->trueColors) {
        if (!dragging && activeHeader() && activeHeader()->fillmode()) {
            const Primitive primitive(*this);
            Shader(points, *vertices).shade(loops);
        }
        return regenAbort();
    }
    const LookScope look(m->traits);
    if (m->traits.fillType() == kFilled)
        return fillFaces(*this, loops, points, faces);
    while (loops.next()) {
        for (unsigned i = 0; loops.isLoop() && i < loops.count(); ++i) {
            // A bad corner costs only the edges that meet there, not the loop.
            if (!loops.hasCorner(i) || !loops.hasCorner(i + 1))
                continue;
            const ZrGePoint3d ends[] = {points[loops.corner(i)], points[loops.corner(i + 1)]};
            if (prepare(edges, loops.firstEdge() + i, m->traits) && polyline(2, ends, nullptr, false, -1))
                return true;
        }
    }
    return regenAbort();
}
