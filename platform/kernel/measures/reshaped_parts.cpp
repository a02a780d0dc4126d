/*
 * Compares two states of a solid edge by edge and has a body built from just the faces that
 * differ. The constructor of ChangedParts notes how far each edge has moved, or that it has
 * another form; run picks faces by these notes, and isSoundWhereChanged takes a null body as
 * unsound. Edges and faces are matched by number alone, so both solids must number them alike.
 */
#include "kernel/measures/reshaped_parts.h"

#include <algorithm>
#include <optional>

#include <Bnd_Box.hxx>
#include <BRepCheck_Analyzer.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

class ChangedParts
{
public:
    // Both members refer to the tables of the given shapes, which must outlive this object.
    ChangedParts(const Shape& before, const Shape& now) : m_before(before.tables()), m_now(now.tables())
    {
        for (int edge = 0; edge < std::ssize(m_now.edges); ++edge)
            m_moves.push_back(moveOf(edge));
    }

    // The faces that have changed, without holes that lie far from all changes.
    ShapeTables run() const
    {
        // Edges, curves, surfaces and vertices are kept whole, unused ones too, so that the
        // numbers within the copied faces stay valid.
        ShapeTables parts = m_now;
        parts.faces.clear();
        parts.shells.clear();
        parts.lumps.clear();
        for (int face = 0; face < std::ssize(m_now.faces); ++face)
            if (!isAsBefore(face)) {
                // The shell comes before its face, while the size is still the number the face
                // will get: 0 for the first.
                parts.shells.push_back({{static_cast<int>(parts.faces.size())}, false});
                parts.faces.push_back(withoutFarHoles(face));
            }
        return parts;
    }

private:
    using Places = std::vector<gp_Pnt>;
    static constexpr int pieces = 8;

    // An edge without a curve gives its start vertex, any other gives nine places: a range from 0
    // to 4 is read at 0, 0.5, 1 and on to 4.
    static Places placesOf(const ShapeTables& tables, int edge)
    {
        const ShapeTables::Edge& row = tables.edges[at(edge)];
        Places places;
        if (row.curve < 0)
            return {pointOf(tables.vertices[at(row.start)].point)};
        const Handle(Geom_Curve) curve = curveOf(tables.curves[at(row.curve)]);
        for (int i = 0; i <= pieces; ++i)
            places.push_back(curve->Value(row.first + (row.last - row.first) * i / pieces));
        return places;
    }
    // None: it has another form now.
    std::optional<gp_Vec> moveOf(int edge) const
    {
        const Places old = placesOf(m_before, edge), now = placesOf(m_now, edge);
        // The first place sets the vector and the rest must follow it: a shift by (5, 0, 0) is a
        // move, while a circle that grows has none.
        const gp_Vec way(old.front(), now.front());
        for (std::size_t i = 0; i < old.size(); ++i)
            if (i >= now.size() || gp_Vec(old[i], now[i]).Subtracted(way).Magnitude() > 1e-9)
                return {};
        return way;
    }
    bool hasChanged(int edge) const
    {
        const std::optional<gp_Vec>& move = m_moves[at(edge)];
        return !move || move->Magnitude() > 1e-9;
    }

    // All its edges have gone the same way, and a flat face with them.
    bool isAsBefore(int number) const
    {
        const ShapeTables::Face& face = m_now.faces[at(number)];
        std::optional<gp_Vec> way;
        for (const auto& loop : face.loops)
            for (const ShapeTables::Use& use : loop) {
                const std::optional<gp_Vec>& move = m_moves[at(use.edge)];
                if (!move || (way && move->Subtracted(*way).Magnitude() > 1e-9))
                    return false;
                way = move;
            }
        // A plane whose edges have all shifted alike keeps its form. A curved face must not have
        // moved at all and must still name the same surface number. A face without edges leaves
        // way empty and counts as changed.
        const bool isFlat = m_now.surfaces[at(face.surface)].kind == Form::Plane;
        return way &&
               (isFlat || (way->Magnitude() <= 1e-9 && face.surface == m_before.faces[at(number)].surface));
    }

    static void add(Bnd_Box& box, const Places& places)
    {
        for (const gp_Pnt& place : places)
            box.Add(place);
    }
    ShapeTables::Face withoutFarHoles(int number) const
    {
        ShapeTables::Face face = m_now.faces[at(number)];
        if (m_now.surfaces[at(face.surface)].kind != Form::Plane)
            return face;
        Bnd_Box changes; // with all that has been passed over
        for (const auto& loop : face.loops)
            for (const ShapeTables::Use& use : loop)
                if (hasChanged(use.edge)) {
                    add(changes, placesOf(m_before, use.edge));
                    add(changes, placesOf(m_now, use.edge));
                }
        const auto isFar = [&](const std::vector<ShapeTables::Use>& loop) {
            Bnd_Box hole;
            for (const ShapeTables::Use& use : loop)
                add(hole, placesOf(m_now, use.edge));
            // A diagonal of 16 widens the box by 2.
            hole.Enlarge(std::sqrt(hole.SquareExtent()) / pieces); // bent between the places
            return hole.IsOut(changes);
        };
        // The first loop is taken for the outline and stays, however far it lies.
        const auto holes = std::next(face.loops.begin());
        face.loops.erase(std::remove_if(holes, face.loops.end(), isFar), face.loops.end());
        return face;
    }

    const ShapeTables &m_before, &m_now;
    std::vector<std::optional<gp_Vec>> m_moves; // of the edges
};
} // namespace

bool isSoundWhereChanged(const Shape& before, const Shape& now)
{
    return guarded(
        [&] {
            const Shape parts(ChangedParts(before, now).run());
            return parts.tables().faces.empty() || !newBodyOf(parts).IsNull();
        },
        false);
}
} // namespace zr::kernel
