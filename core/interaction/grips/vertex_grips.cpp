// What the grips of multilines, and of polylines whose vertices are entities, can do besides stretching them.
#include <memory>

#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbMline.h"
#include "geometry/matrices.h"
#include "grips/private/GripsOf.h"

using namespace GripWay;
using Status = Zorv::ErrorStatus;

namespace
{
// A vertex can go only if at least two remain: with three all ways are offered, with two no
// removal.
Ways waysOfVertex(int count)
{
    return count > 2 ? Ways{Stretch, AddVertex, RemoveVertex} : Ways{Stretch, AddVertex};
}

// How far a vertex is from its neighbours, or a new one from that after which it comes.
std::vector<GripMeasure> measuresOf(const ZrDbEntity& entity, bool isClosed, int grip, Way mode)
{
    // Grip points stand for vertices here, so the index of the grip is that of its vertex.
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> snapModes, ids;
    entity.getGripPoints(points, snapModes, ids);
    const int count = points.length();
    if (grip >= count || mode == RemoveVertex)
        return {};
    // The new vertex starts out from the held one, so its distance counts from there and not from
    // the neighbours.
    if (mode == AddVertex)
        return {{points[grip]}};
    std::vector<GripMeasure> measures;
    // Adding count before the remainder keeps the index from going below zero. Of four points,
    // grip 0 of a closed line gets (0 - 1 + 4) % 4 = 3 and 1; of an open one -1 is dropped and
    // only 1 stays. A single closed point would be its own neighbour, which the last condition
    // rules out.
    for (const int step : {-1, 1})
        if (const int other = isClosed ? (grip + step + count) % count : grip + step;
            other >= 0 && other < count && other != grip)
            measures.push_back({points[other]});
    return measures;
}

// Gives write access to a vertex for as long as this object lives. One that has an id is opened
// through it, while one without, as in a copy outside the drawing, is used directly. If opening
// fails the pointer becomes null, so test the object before using it.
template <class Vertex> class Opened // in a drawing or not
{
public:
    explicit Opened(Vertex* vertex) : m_vertex(vertex)
    {
        if (vertex && !vertex->objectId().isNull() &&
            m_open.open(vertex->objectId(), ZrDb::kForWrite) != Zorv::eOk)
            m_vertex = nullptr;
    }
    explicit operator bool() const { return m_vertex; }
    Vertex* operator->() const { return m_vertex; }

private:
    Vertex* m_vertex;
    ZrDbObjectPointer<Vertex> m_open;
};

// Fitted ones are stretched by their corners, and get no further ones here.
template <class Polyline, class Vertex> class VertexGrips : public GripsOf<Polyline>
{
    Ways waysOf(const Polyline& line, int grip) const override
    {
        const int count = countOf(line);
        // Grips past the last vertex get no ways, so that the index can be used to find a vertex
        // in move().
        return line.polyType() == Polyline::kNoFit && grip < count ? waysOfVertex(count) : Ways();
    }
    std::vector<GripMeasure> measure(const Polyline& line, int grip, Way mode) const override
    {
        return measuresOf(line, line.isClosed(), grip, mode);
    }
    // Every mode but RemoveVertex adds a vertex here; plain stretching doesn't come this way, as
    // it has position 0 in the list.
    Status move(Polyline& line, const ZrDbGripData& grip, Way mode, const ZrGeVector3d& way) const override
    {
        Vertex* const held = vertexAt(line, grip.index);
        if (!held)
            return Zorv::eBadIndex;
        if (mode == RemoveVertex)
            return line.removeVertex(held);
        // At the start of an open line the new vertex goes before the held one, which a null
        // predecessor asks for, so the line grows at that end. Elsewhere it follows the held one:
        // at the last vertex of an open line that makes it longer, too.
        const bool isFirst = grip.index == 0 && !line.isClosed();
        std::unique_ptr<Vertex> added = newVertex(line, *held, isFirst, way);
        const Status status = line.insertVertexAt(isFirst ? nullptr : held, added.get());
        // Once inserted the vertex belongs to the polyline, so it is released; after a failure the
        // unique_ptr still deletes it. In a drawing it has got an id and is left open by the
        // insertion, hence the close.
        if (Vertex* const kept = status == Zorv::eOk ? added.release() : nullptr;
            kept && !kept->objectId().isNull())
            kept->close();
        return status;
    }

    // Makes the vertex but doesn't insert it. It may change the held one, whose piece is about to
    // be divided.
    virtual std::unique_ptr<Vertex> newVertex(const Polyline& line, Vertex& held, bool isFirst,
                                              const ZrGeVector3d& way) const = 0;

    static int countOf(const Polyline& line)
    {
        int count = 0;
        for (const std::unique_ptr<ZrDbObjectIterator> each(line.vertexIterator()); !each->done();
             each->step())
            ++count;
        return count;
    }
    static Vertex* vertexAt(const Polyline& line, int index)
    {
        const std::unique_ptr<ZrDbObjectIterator> each(line.vertexIterator());
        while (index-- > 0 && !each->done())
            each->step();
        // An index past the end, or a line without vertices, gives null, which move() answers with
        // eBadIndex.
        return each->done() ? nullptr : Vertex::cast(each->entity());
    }
};

class PolylineInSpaceGrips : public VertexGrips<ZrDb3dPolyline, ZrDb3dPolylineVertex>
{
    std::unique_ptr<ZrDb3dPolylineVertex> newVertex(const ZrDb3dPolyline&, ZrDb3dPolylineVertex& held, bool,
                                                    const ZrGeVector3d& way) const override
    {
        // These positions are in the world, as the way is, so nothing has to be converted.
        return std::make_unique<ZrDb3dPolylineVertex>(held.position() + way);
    }
};

class OldPolylineGrips : public VertexGrips<ZrDb2dPolyline, ZrDb2dVertex>
{
    std::unique_ptr<ZrDb2dVertex> newVertex(const ZrDb2dPolyline& line, ZrDb2dVertex& held, bool isFirst,
                                            const ZrGeVector3d& way) const override
    {
        // Vertices of this kind lie in the plane of the line, but the way is given in the world.
        // Its part along the normal is dropped to keep the vertex in the plane: with the normal
        // (0, 0, 1), a way of (3, 4, 5) moves it by (3, 4, 0).
        const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(line.normal()) * way;
        const ZrGePoint3d place = held.position() + ZrGeVector3d(inPlane.x, inPlane.y, 0);
        // The new first piece is straight and as wide throughout as the old one begins, so they
        // join without a step.
        if (isFirst)
            return std::make_unique<ZrDb2dVertex>(place, 0, held.startWidth(), held.startWidth());
        // Bulge and widths belong to the piece that starts at a vertex. The new one takes over the
        // bulge and goes on at the width with which the held piece ends: if that goes from 0 to 2,
        // it now reaches 2 at the new vertex and stays 2 after it.
        auto added = std::make_unique<ZrDb2dVertex>(place, held.bulge(), held.endWidth(), held.endWidth());
        // The held vertex is open only within this statement, thus closed again before move()
        // inserts behind it.
        if (const Opened<ZrDb2dVertex> before(&held); before)
            before->setBulge(0); // an arc goes on from the new vertex
        return added;
    }
};

class MultilineGrips : public GripsOf<ZrDbMline>
{
    Ways waysOf(const ZrDbMline& lines, int grip) const override
    {
        const int count = lines.numVertices();
        // A closed one counts one less here, so removal is offered from numVertices() 4 on, and
        // from 3 on if it is open.
        return grip < count ? waysOfVertex(lines.closedMline() ? count - 1 : count) : Ways();
    }
    std::vector<GripMeasure> measure(const ZrDbMline& lines, int grip, Way mode) const override
    {
        return measuresOf(lines, lines.closedMline(), grip, mode);
    }
    Status move(ZrDbMline& lines, const ZrDbGripData& grip, Way mode, const ZrGeVector3d& way) const override
    {
        const int count = lines.numVertices();
        const ZrGePoint3d held = lines.vertexAt(grip.index), place = held + way;
        // Multilines find the vertex to remove by its place, not by its index.
        if (mode == RemoveVertex)
            return lines.removeVertex(held);
        if (grip.index == count - 1 && !lines.closedMline())
            return lines.appendSeg(place);
        if (grip.index == 0 && !lines.closedMline()) {
            // Two vertices lie at the same place for a moment; then the one at 0 moves out and the
            // other remains as the old start.
            const Status status = lines.addVertex(held); // the openings stay behind it
            return status == Zorv::eOk ? lines.moveVertexAt(0, place) : status;
        }
        // In the middle of the next piece, where it cuts nothing off; from there it goes to its place.
        const ZrGePoint3d next = lines.vertexAt((grip.index + 1) % count);
        // From (0, 0) to (10, 0) it is added at (5, 0), becomes the vertex after the held one, and
        // is then moved by that index. The remainder above leads from the last vertex back to the
        // first.
        const Status status = lines.addVertex(held + (next - held) / 2);
        return status == Zorv::eOk ? lines.moveVertexAt(grip.index + 1, place) : status;
    }
};

// Constructing these makes the grips known. Nothing else names them, yet they have to stay, and
// being static they last as long as the program.
const PolylineInSpaceGrips inSpace;
const OldPolylineGrips old;
const MultilineGrips multilines;
} // namespace
