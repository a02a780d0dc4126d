// RULESURF, TABSURF, REVSURF and EDGESURF: meshes between curves. Curves begin at the end that lies nearer to
// where the user picked them.
#include <algorithm>
#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbRay.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "modeler/mesh.h"
#include "polylines/polyline_forms.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/read_status.h"
#include "requests/typed_places.h"
#include "selection/refused_picks.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/mesh_conversion.h"
#include "variables/system_variables.h"

namespace
{
using Row = std::vector<ZrGePoint3d>; // world

// The members are read before the constructor's body runs, so the message shows the numbers that
// are used. A command makes one of these at its start and counts all its rows with it.
struct Densities {
    Densities()
    {
        if (muttering())
            say(Message::MeshDensities, m, n);
    }
    // m counts the steps of a ruled or swept curve, the turns of a revolved mesh and the steps
    // along the first edge of four. n counts the steps of a revolved curve and those along the
    // second edge.
    const int m = getSysVarInt(L"SURFTAB1"), n = getSysVarInt(L"SURFTAB2");
};

// A curve that was picked, or a point.
class Carrier
{
public:
    // Null: the user has ended. `accepts` says which ones are of use; others are refused with these words.
    template <class Accepts>
    static std::unique_ptr<Carrier> pick(const ZrString& question, const std::vector<ZrDbObjectId>& earlier,
                                         FailureText refusal, const Accepts& accepts)
    {
        // Each refusal leads back to the same question. The loop ends only with a carrier that is
        // of use, or with null when no answer is given.
        for (;;) {
            EntityPick pick;
            if (!askObject({question, ZrString()}, pick, {.isChanged = false}).isGiven())
                return nullptr;
            // The entity is open for this pass only. The carrier therefore takes its id and its
            // geometry, and keeps no pointer to it.
            const ZrDbObjectPointer<ZrDbEntity> entity(pick.entry.entity);
            if (!entity) {
                refuseEmptyPick(pick);
                continue;
            }
            // A mesh needs different curves: one that was picked twice would be spanned with
            // itself, or would stand in the ring of edges twice.
            if (std::ranges::find(earlier, entity->objectId()) != earlier.end()) {
                say(Message::PickedAlready);
                continue;
            }
            // The constructor is private, which rules out make_unique. An entity that is neither a
            // point nor a curve with ends leaves both tests below false, so `accepts` never sees
            // it.
            std::unique_ptr<Carrier> carrier(new Carrier(*entity, pick));
            if ((carrier->m_shape || carrier->m_isPoint) && accepts(*entity, *carrier))
                return carrier;
            say(refusal);
        }
    }

    ZrDbObjectId id() const { return m_id; }
    bool isPoint() const { return m_isPoint; }
    bool isClosed() const { return m_shape && m_shape->isClosed(); }
    const ZrGePoint3d& start() const { return m_start; }
    const ZrGePoint3d& end() const { return m_end; }

    // In steps of the same length; the start of a closed one comes once. A point is a row by itself.
    Row inSteps(int count) const
    {
        // As many places as an open curve has, count + 1, so that both rows of a ruled mesh match.
        if (m_isPoint)
            return Row(static_cast<std::size_t>(count) + 1, m_start);
        std::vector<double> lengths;
        const double whole = m_shape->length();
        // Only the places between the ends are measured; the ends are taken from the shape itself,
        // so that no rounding moves them. With a count of 4 these are the lengths at 1/4, 2/4 and
        // 3/4, and the row has five points, or four if the curve is closed.
        for (int i = 1; i < count; ++i)
            lengths.push_back(whole * i / count);
        Row row{m_shape->startPoint()};
        for (const double param : m_shape->paramsAtLengths(lengths))
            row.push_back(m_shape->evalPoint(param));
        row.push_back(m_shape->endPoint());
        if (isClosed())
            row.pop_back();
        // Everything above runs in the shape's own direction; the turn comes last.
        return ordered(std::move(row));
    }

    // Polylines at their corners, and their arcs in steps; all others in steps.
    Row atCorners(int count) const
    {
        ZrArray<ZrGeCurve3d*> pieces;
        ZrArray<int> isNew;
        // Whatever does not come apart into pieces is divided evenly instead.
        if (!m_isPolyline || !m_shape->explode(pieces, isNew))
            return inSteps(count);
        Row row{m_shape->startPoint()};
        for (int i = 0; i < pieces.length(); ++i) {
            // Only pieces that are marked as new belong to the caller. For the others this holds
            // null and deletes nothing.
            const std::unique_ptr<ZrGeCurve3d> owned(isNew[i] ? pieces[i] : nullptr);
            ZrGeLine3d line;
            // A piece starts where the one before ended, so k begins at 1 and each piece adds its
            // end. With a count of 6, a line, an arc and a line give 1 + 1 + 6 + 1 = 9 points.
            const int steps = pieces[i]->isLinear(line) ? 1 : count;
            const ZrGeInterval range = pieces[i]->interval();
            for (int k = 1; k <= steps; ++k)
                row.push_back(pieces[i]->evalPoint(range.lowerBound() + range.length() * k / steps));
        }
        if (isClosed())
            row.pop_back();
        return ordered(std::move(row));
    }

private:
    // Leaves m_shape null for points, for endless lines, which have no ends to begin at, and for
    // what is no curve.
    Carrier(const ZrDbEntity& entity, const EntityPick& pick) : m_id(entity.objectId())
    {
        if (const auto* const point = ZrDbPoint::cast(&entity)) {
            m_isPoint = true;
            m_start = m_end = point->position();
        }
        if (const auto* const curve = ZrDbCurve::cast(&entity); curve && !ZrDbEndlessLine::cast(&entity))
            m_shape.reset(curve->toGeCurve());
        if (!m_shape)
            return;
        m_isPolyline = isPolyline(&entity);
        m_start = m_shape->startPoint();
        m_end = m_shape->endPoint();
        // A curve that was named and not clicked keeps its direction, and so does a closed one.
        // The ends are swapped here but m_shape is not, so rows that are taken from it must pass
        // through ordered().
        m_isTurned = !isClosed() && pick.place && isMeantNearer(inWorld(*pick.place), m_end, m_start);
        if (m_isTurned)
            std::swap(m_start, m_end);
    }

    Row ordered(Row row) const
    {
        if (m_isTurned)
            std::ranges::reverse(row);
        return row;
    }

    ZrDbObjectId m_id;
    // Null for a point; inSteps() must test m_isPoint before it uses this.
    std::unique_ptr<ZrGeCurve3d> m_shape;
    ZrGePoint3d m_start, m_end;
    bool m_isPoint = false, m_isPolyline = false, m_isTurned = false;
};

// Closed ones are tested first, because their start and end coincide although they have a length.
bool hasLength(const ZrDbEntity&, const Carrier& carrier)
{
    return !carrier.isPoint() && (carrier.isClosed() || carrier.start() != carrier.end());
}

// Lines and open polylines.
bool isWay(const ZrDbEntity& entity, const Carrier& carrier)
{
    // Only the straight way from start to end is used later, as a shift or as an axis, also where
    // a polyline bends. It must not be zero, hence the tests for length and for closed ones.
    return (ZrDbLine::cast(&entity) || isPolyline(&entity)) && hasLength(entity, carrier) &&
           !carrier.isClosed();
}

// Takes the point farthest from the first one and measures how far all others lie from the line
// through both. The cross product is that distance times the line's length, so a line of 1000
// allows 1e-6. Where all points coincide both sides are zero, and that counts as a line too. The
// first row must not be empty.
bool liesInOneLine(const std::vector<Row>& rows)
{
    constexpr double thinnest = 1e-9; // share of its length
    const ZrGePoint3d start = rows.front().front();
    ZrGeVector3d longest;
    for (const Row& row : rows)
        for (const ZrGePoint3d& point : row)
            if ((point - start).length() > longest.length())
                longest = point - start;
    return std::ranges::all_of(rows, [&](const Row& row) {
        return std::ranges::all_of(row, [&](const ZrGePoint3d& point) {
            return (point - start).crossProduct(longest).length() <= thinnest * longest.lengthSqrd();
        });
    });
}

// All rows must be as long as the first, since the points go into one flat list, row after row.
// Closed across joins the last row to the first, closed along joins the last column to the first.
void addMesh(const std::vector<Row>& rows, bool isClosedAcross, bool isClosedAlong)
{
    if (liesInOneLine(rows)) {
        say(Message::MeshLiesInOneLine);
        return;
    }
    const std::size_t columns = rows.front().size();
    // Tested before the sizes are narrowed to int.
    if (rows.size() > ZrDbPolygonMesh::mostVertices || columns > ZrDbPolygonMesh::mostVertices) {
        say(Message::MeshHasTooMany);
        return;
    }
    ZrArray<ZrGePoint3d> points;
    for (const Row& row : rows)
        for (const ZrGePoint3d& point : row)
            points.append(point);
    std::unique_ptr<ZrDbEntity> made =
        std::make_unique<ZrDbPolygonMesh>(ZrDbPolygonMesh::kNoFit, static_cast<int>(rows.size()),
                                          static_cast<int>(columns), points, isClosedAcross, isClosedAlong);
    // Only this conversion can leave null, which is told below as too many.
    if (getSysVarInt(L"MESHTYPE") != 0)
        made = meshOfFaces(*made); // that the user can smooth
    if (made)
        addToDrawing(std::move(made));
    else
        say(Message::MeshHasTooMany);
}

// Works on its own copy, so that a caller can move the same row again and again.
Row moved(Row row, const ZrGeMatrix3d& matrix)
{
    for (ZrGePoint3d& point : row)
        point = matrix * point;
    return row;
}
} // namespace

void ruledMeshCmd()
{
    const Densities density;
    // Points are welcome too: the mesh then runs together in a tip.
    const auto any = [](const ZrDbEntity&, const Carrier&) { return true; };
    const auto first = Carrier::pick(rcCoreMsg(Message::AskFirstRuledCurve), {}, Message::CantSpanMesh, any);
    const auto second = first ? Carrier::pick(rcCoreMsg(Message::AskSecondRuledCurve), {first->id()},
                                              Message::CantSpanMesh, any)
                              : nullptr;
    if (!second)
        return;
    if (first->isPoint() && second->isPoint()) {
        say(Message::BothArePoints);
        return;
    }
    const bool isClosed = first->isClosed() || second->isClosed();
    std::vector<Row> rows{first->inSteps(density.m), second->inSteps(density.m)};
    // A closed curve has one place fewer than an open one, and a point must follow it. With a
    // density of 6 the closed curve gives 6 places, and the point's 7 become 6.
    for (const Carrier* const each : {first.get(), second.get()})
        if (isClosed && each->isPoint())
            rows[each == first.get() ? 0 : 1].pop_back();
    // Sizes still differ only where one curve is closed and the other open, which leaves a place
    // without a partner.
    if (rows[0].size() == rows[1].size())
        addMesh(rows, false, isClosed);
    else
        say(Message::OpenAndClosed);
}

void sweptMeshCmd()
{
    const Densities density;
    const auto path = Carrier::pick(rcCoreMsg(Message::AskSweptCurve), {}, Message::CantSpanMesh, hasLength);
    const auto way =
        path ? Carrier::pick(rcCoreMsg(Message::AskWay), {path->id()}, Message::IsNoWay, isWay) : nullptr;
    if (!way)
        return;
    // Two rows are enough, the curve and its copy at the far end of the way. Since the way starts
    // at the end that was picked, a vertical line picked near its foot sends the mesh up, and near
    // its top down.
    const Row row = path->atCorners(density.m);
    addMesh({row, moved(row, ZrGeMatrix3d::translation(way->end() - way->start()))}, false, path->isClosed());
}

void revolvedMeshCmd()
{
    const Densities density;
    const auto path =
        Carrier::pick(rcCoreMsg(Message::AskRevolvedCurve), {}, Message::CantSpanMesh, hasLength);
    const auto axis =
        path ? Carrier::pick(rcCoreMsg(Message::AskAxis), {path->id()}, Message::IsNoWay, isWay) : nullptr;
    if (!axis)
        return;
    setLastPoint(LocalPoint::fromWorld(axis->start()));
    constexpr double whole = 2 * M_PI, closes = 1e-6;
    double start = 0, turn = whole;
    // Has a name so that it lives through both angle questions; a temporary would be gone before
    // the first.
    const TurnsRound counted(axis->end() - axis->start());
    if (!askAngle(Message::AskTurnStart, start, {.byDefault = 0}).isGiven() ||
        !askAngle(Message::AskTurn, turn, {.byDefault = whole, .notZero = true}).isGiven())
        return;
    const bool isWhole = std::abs(turn - whole) < closes;
    const Row row = path->atCorners(density.n);
    std::vector<Row> rows;
    // A whole turn leaves out the last row, which would fall on the first, and the mesh closes
    // itself. With 6 steps it has rows at 0, 60 … 300 degrees; a quarter has seven, at 0, 15 … 90.
    // Each is turned from the original row, so rounding does not add up.
    for (int i = 0; i < density.m + (isWhole ? 0 : 1); ++i)
        rows.push_back(moved(row, ZrGeMatrix3d::rotation(start + turn * i / density.m,
                                                         axis->end() - axis->start(), axis->start())));
    addMesh(rows, isWhole, path->isClosed());
}

namespace
{
// An edge with the direction in which the ring runs through it. It only borrows the carrier, so
// the list of edges must outlive the ring.
struct Side {
    const Carrier* carrier;
    bool isTurned;

    ZrGePoint3d end() const { return isTurned ? carrier->start() : carrier->end(); }
    Row points(int count, bool isBackward) const
    {
        Row row = carrier->inSteps(count);
        // Two reversals cancel out: a turned side that is wanted backward comes in its carrier's
        // own order.
        if (isTurned != isBackward)
            std::ranges::reverse(row);
        return row;
    }
};

// One goes on where the other ends, from the first one's end round to its start. Fewer than four: the last
// one is where the ring breaks.
std::vector<Side> ringOf(const std::vector<std::unique_ptr<Carrier>>& edges)
{
    constexpr double touching = 1e-6;
    // The first edge keeps its direction and sets that of the ring; the others may have been
    // picked in any order.
    std::vector<Side> ring{{edges.front().get(), false}};
    // Each pass adds one edge at most, and the search ends when none goes on from here. If the
    // ring has come to (10,0), an edge from (10,5) to (10,0) joins it turned, and the next one is
    // sought at (10,5).
    for (bool goesOn = true; goesOn && ring.size() < edges.size();) {
        goesOn = false;
        const ZrGePoint3d from = ring.back().end();
        for (const auto& edge : edges) {
            const bool isUsed =
                std::ranges::any_of(ring, [&](const Side& s) { return s.carrier == edge.get(); });
            const bool begins = edge->start().distanceTo(from) <= touching;
            if (isUsed || (!begins && edge->end().distanceTo(from) > touching))
                continue;
            ring.push_back({edge.get(), !begins});
            goesOn = true;
            break;
        }
    }
    // All edges may hang together without coming back to the start. Dropping the last one makes
    // the ring too short, which is how the caller learns of it.
    if (ring.size() == edges.size() && ring.back().end().distanceTo(edges.front()->start()) > touching)
        ring.pop_back();
    return ring;
}

// Each vertex lies between the four sides, and follows the nearer ones more.
std::vector<Row> patch(const std::vector<Side>& ring, const Densities& density)
{
    // The ring runs round, so its third and fourth sides are read backward. Then bottom and top
    // run the same way, and so do left and right, and equal indices face each other.
    const Row bottom = ring[0].points(density.m, false), right = ring[1].points(density.n, false);
    const Row top = ring[2].points(density.m, true), left = ring[3].points(density.n, true);
    // Rises from 0 to 1 and is level at both ends. Of 4 steps the first gives 0.15625 and the
    // second 0.5.
    const auto share = [](int i, int count) {
        const double x = static_cast<double>(i) / count;
        return x * x * (3 - 2 * x);
    };
    std::vector<Row> rows;
    for (int i = 0; i <= density.m; ++i) {
        const double s = share(i, density.m);
        const auto across = static_cast<std::size_t>(i);
        Row row;
        for (int j = 0; j <= density.n; ++j) {
            const double t = share(j, density.n);
            const auto along = static_cast<std::size_t>(j);
            const ZrGeVector3d sides = bottom[across].asVector() * (1 - t) + top[across].asVector() * t +
                                       left[along].asVector() * (1 - s) + right[along].asVector() * s;
            // The sum of the sides counts the corners twice, so their blend is taken off once.
            // Where t is 0, left, right and corners cancel out and the bottom's own point remains:
            // the mesh keeps to its edges, as far as the corners meet.
            const ZrGeVector3d corners =
                (bottom.front().asVector() * (1 - t) + top.front().asVector() * t) * (1 - s) +
                (bottom.back().asVector() * (1 - t) + top.back().asVector() * t) * s;
            row.push_back(ZrGePoint3d() + (sides - corners));
        }
        rows.push_back(std::move(row));
    }
    return rows;
}
} // namespace

void edgeMeshCmd()
{
    const Densities density;
    constexpr std::size_t sides = 4;
    std::vector<std::unique_ptr<Carrier>> edges;
    std::vector<ZrDbObjectId> earlier;
    const auto isOpen = [](const ZrDbEntity& entity, const Carrier& carrier) {
        return hasLength(entity, carrier) && !carrier.isClosed();
    };
    // Both lists grow together, so a place in `earlier` is also the number of the edge, less one.
    while (edges.size() < sides) {
        const ZrString question =
            ZrString::format(rcCoreMsg(Message::AskEdgeOfMesh), static_cast<int>(edges.size()) + 1);
        edges.push_back(Carrier::pick(question, earlier, Message::CantSpanMesh, isOpen));
        if (!edges.back())
            return;
        earlier.push_back(edges.back()->id());
    }
    const std::vector<Side> ring = ringOf(edges);
    if (ring.size() == sides) {
        addMesh(patch(ring, density), false, false);
        return;
    }
    // The ring's order is not that of the picks, so the edge is looked up to name it by the number
    // under which it was asked for.
    const auto last = std::ranges::find(earlier, ring.back().carrier->id());
    say(Message::EdgesDontMeet, static_cast<int>(last - earlier.begin()) + 1);
}
