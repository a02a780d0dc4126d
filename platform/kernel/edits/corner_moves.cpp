#include "kernel/edits/corner_moves.h"

#include <algorithm>
#include <cmath>

#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-7;

[[noreturn]] void giveUp()
{
    throw Refusal(Zorv::ePartsCannotFollow);
}

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

class CornerMove
{
    using Use = ShapeTables::Use;
    using Loop = std::vector<Use>;

public:
    CornerMove(const Shape& solid, const std::vector<int>& corners, const gp_Trsf& way)
        : m_old(solid.tables()), m_tables(m_old), m_isMoved(m_tables.vertices.size())
    {
        for (const int corner : corners) {
            m_isMoved.at(at(corner)) = true;
            const gp_Pnt place = pointOf(m_old.vertices[at(corner)].point).Transformed(way);
            m_tables.vertices[at(corner)].point = {place.X(), place.Y(), place.Z()};
        }
    }

    ShapeTables run()
    {
        for (int edge = 0; edge < std::ssize(m_old.edges); ++edge)
            if (const ShapeTables::Edge& row = m_old.edges[at(edge)]; isMoved(row.start) || isMoved(row.end))
                straighten(edge);
        for (int face = 0; face < std::ssize(m_old.faces); ++face)
            if (std::ranges::any_of(m_old.faces[at(face)].loops, [&](const Loop& loop) {
                    return std::ranges::any_of(loop, [&](const Use& use) { return isMoved(startOf(use)); });
                }))
                change(face);
        return std::move(m_tables);
    }

private:
    bool isMoved(int corner) const { return corner >= 0 && m_isMoved[at(corner)]; }
    int startOf(const Use& use) const
    {
        const ShapeTables::Edge& edge = m_tables.edges[at(use.edge)];
        return use.turn == 1 ? edge.end : edge.start;
    }
    const ZrGePoint3d& place(int corner) const { return m_tables.vertices[at(corner)].point; }

    void straighten(int edge)
    {
        ShapeTables::Edge& row = m_tables.edges[at(edge)];
        if (row.curve < 0 || m_tables.curves[at(row.curve)].kind != Form::Line)
            giveUp();
        const ZrGeVector3d way = place(row.end) - place(row.start);
        if (way.length() < near)
            giveUp();
        const ZrGePoint3d start = place(row.start);
        const ZrGeVector3d direction = way.normal();
        row.curve = static_cast<int>(m_tables.curves.size());
        row.first = 0;
        row.last = way.length();
        m_tables.curves.push_back(
            {Form::Line, {start.x, start.y, start.z, direction.x, direction.y, direction.z}});
    }
    int newEdge(int start, int end)
    {
        const auto edge = static_cast<int>(m_tables.edges.size());
        m_tables.curves.push_back({Form::Line, {}});
        m_tables.edges.push_back({static_cast<int>(m_tables.curves.size()) - 1, 0, 0, start, end, near});
        return edge;
    }

    int endOf(const Use& use) const
    {
        const ShapeTables::Edge& edge = m_tables.edges[at(use.edge)];
        return use.turn == 1 ? edge.start : edge.end;
    }
    // Each begins where the one before it ends.
    Loop inOrder(Loop loop) const
    {
        for (std::size_t i = 1; i < loop.size(); ++i) {
            const auto rest = loop.begin() + static_cast<std::ptrdiff_t>(i);
            const auto next = std::find_if(
                rest, loop.end(), [&](const Use& use) { return startOf(use) == endOf(loop[i - 1]); });
            if (next == loop.end())
                giveUp();
            std::iter_swap(rest, next);
        }
        return loop;
    }

    // As long as twice the area within, on the side from which the loop runs counterclockwise.
    ZrGeVector3d normalOf(const Loop& loop, const ShapeTables& tables) const
    {
        ZrGeVector3d normal;
        const ZrGePoint3d origin = tables.vertices[at(startOf(loop.front()))].point;
        for (std::size_t i = 1; i + 1 < loop.size(); ++i)
            normal += (tables.vertices[at(startOf(loop[i]))].point - origin)
                          .crossProduct(tables.vertices[at(startOf(loop[i + 1]))].point - origin);
        return normal;
    }
    bool isFlat(const ShapeTables::Face& face, const ZrGePoint3d& point, const ZrGeVector3d& normal) const
    {
        return std::ranges::all_of(face.loops, [&](const Loop& loop) {
            return std::ranges::all_of(loop, [&](const Use& use) {
                return std::abs((place(startOf(use)) - point).dotProduct(normal)) < near;
            });
        });
    }
    bool isStraight(const ShapeTables::Face& face) const
    {
        return std::ranges::all_of(face.loops, [&](const Loop& loop) {
            return std::ranges::all_of(loop, [&](const Use& use) {
                const int curve = m_tables.edges[at(use.edge)].curve;
                return curve >= 0 && m_tables.curves[at(curve)].kind == Form::Line;
            });
        });
    }

    void change(int number)
    {
        ShapeTables::Face& old = m_tables.faces[at(number)];
        for (Loop& loop : old.loops)
            loop = inOrder(loop);
        const Form& surface = m_old.surfaces[at(old.surface)];
        if (surface.kind != Form::Plane)
            giveUp();
        const auto& n = surface.numbers;
        const ZrGeVector3d plane(n[3], n[4], n[5]);
        if (isFlat(old, {n[0], n[1], n[2]}, plane))
            return;
        // Of the plane against that of the loops, which a fold keeps.
        const double sense = normalOf(old.loops.front(), m_old).dotProduct(plane) < 0 ? -1 : 1;
        const ZrGeVector3d now = normalOf(old.loops.front(), m_tables) * sense;
        if (now.length() > near * near && isStraight(old) &&
            isFlat(old, place(startOf(old.loops.front().front())), now.normal())) {
            old.surface = newPlane(old.loops.front(), sense);
            return;
        }
        const auto moved =
            std::ranges::count_if(old.loops.front(), [&](const Use& use) { return isMoved(startOf(use)); });
        constexpr std::size_t corners = 4;
        if (old.loops.size() == 1 && old.loops.front().size() == corners && isStraight(old) && moved > 1)
            halve(number, sense);
        else
            fold(number, sense);
    }

    int newPlane(const Loop& loop, double sense)
    {
        const ZrGeVector3d whole = normalOf(loop, m_tables) * sense;
        if (whole.length() < near * near)
            giveUp();
        const ZrGeVector3d normal = whole.normal(), across = normal.perpVector().normal();
        const ZrGePoint3d origin = place(startOf(loop.front()));
        m_tables.surfaces.push_back(
            {Form::Plane,
             {origin.x, origin.y, origin.z, normal.x, normal.y, normal.z, across.x, across.y, across.z, 0}});
        return static_cast<int>(m_tables.surfaces.size()) - 1;
    }

    // Two triangles. The one corner that stays gets its own; else the shorter diagonal parts them.
    void halve(int number, double sense)
    {
        Loop loop = m_tables.faces[at(number)].loops.front();
        const auto corner = [&](std::size_t i) { return startOf(loop[i]); };
        const auto length = [&](std::size_t i) { return place(corner(i)).distanceTo(place(corner(i + 2))); };
        const auto staying =
            std::ranges::find_if(loop, [&](const Use& use) { return !isMoved(startOf(use)); });
        const bool isAlone =
            std::ranges::count_if(loop, [&](const Use& use) { return !isMoved(startOf(use)); }) == 1;
        if (isAlone)
            std::ranges::rotate(loop, staying);
        if (isAlone || length(1) < length(0) - near)
            std::ranges::rotate(loop, loop.begin() + 1);
        const int edge = newEdge(corner(0), corner(2));
        straighten(edge);
        const Loop half{{edge, -1, 0}, loop[2], loop[3]};
        addFace(number, {loop[0], loop[1], {edge, -1, 1}}, sense);
        m_tables.faces[at(number)].loops = {half};
        m_tables.faces[at(number)].surface = newPlane(half, sense);
    }

    // Each moved corner gets a triangle with its neighbours; what is left of the face stays where it is.
    void fold(int number, double sense)
    {
        for (std::size_t i = 0; i < m_tables.faces[at(number)].loops.size(); ++i) {
            Loop loop = m_tables.faces[at(number)].loops[i], left;
            const std::size_t count = loop.size();
            const auto first =
                std::ranges::find_if(loop, [&](const Use& use) { return !isMoved(startOf(use)); });
            if (first == loop.end())
                giveUp();
            std::ranges::rotate(loop, first);
            for (std::size_t k = 0; k < count; ++k) {
                const Use& next = loop[(k + 1) % count];
                if (!isMoved(startOf(next))) {
                    left.push_back(loop[k]);
                    continue;
                }
                const int after = startOf(loop[(k + 2) % count]);
                if (isMoved(after) || count < 4)
                    giveUp();
                needEar(number, startOf(loop[k]), startOf(next), after);
                const int edge = newEdge(startOf(loop[k]), after);
                straighten(edge);
                addFace(number, {loop[k], next, {edge, -1, 1}}, sense);
                left.push_back({edge, -1, 0});
                ++k;
            }
            constexpr std::size_t fewest = 3;
            if (left.size() < fewest && left.size() < count)
                giveUp();
            m_tables.faces[at(number)].loops[i] = left;
        }
    }

    // The triangle was part of the face.
    void needEar(int number, int before, int corner, int after) const
    {
        const auto was = [&](int each) { return m_old.vertices[at(each)].point; };
        const ShapeTables::Face& face = m_tables.faces[at(number)];
        const ZrGeVector3d normal = normalOf(face.loops.front(), m_old).normal();
        const int ear[] = {before, corner, after};
        const auto isLeftOf = [&](const ZrGePoint3d& point, int side) {
            const ZrGePoint3d start = was(ear[side]);
            return (was(ear[(side + 1) % 3]) - start).crossProduct(point - start).dotProduct(normal) > -near;
        };
        if (!isLeftOf(was(after), 0))
            giveUp();
        for (const Loop& loop : face.loops)
            for (const Use& use : loop)
                if (const int other = startOf(use); std::ranges::count(ear, other) == 0 &&
                                                    isLeftOf(was(other), 0) && isLeftOf(was(other), 1) &&
                                                    isLeftOf(was(other), 2))
                    giveUp();
    }

    void addFace(int beside, const Loop& loop, double sense)
    {
        ShapeTables::Face face = m_tables.faces[at(beside)];
        face.loops = {loop};
        face.surface = newPlane(loop, sense);
        m_tables.faces.push_back(face);
        for (ShapeTables::Shell& shell : m_tables.shells)
            if (std::ranges::count(shell.faces, beside))
                shell.faces.push_back(static_cast<int>(m_tables.faces.size()) - 1);
    }

    const ShapeTables& m_old;
    ShapeTables m_tables;
    std::vector<bool> m_isMoved;
};
} // namespace

SharedShape movedCorners(const SharedShape& solid, const std::vector<int>& corners, const gp_Trsf& way)
{
    const Shape made(CornerMove(*solid, corners, way).run());
    const TopoDS_Shape body = guarded([&] { return newBodyOf(made); }, {});
    if (body.IsNull() || !isSound(body) || roughVolumeOf(body) <= 0 || isPierced(body, facesOf(body)))
        throw Refusal(Zorv::ePartsCannotFollow);
    const ShapeResult result = shapeOf(body);
    if (!result.shape || !result.shape->isSolid())
        throw Refusal(Zorv::ePartsCannotFollow);
    return result.shape;
}
} // namespace zr::kernel
