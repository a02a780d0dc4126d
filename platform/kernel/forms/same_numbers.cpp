/*
 * Pairs the edges and corners of a new body with those of an older one by walking the faces, loops
 * and edge uses of both in step, then puts the new body's lists into the older order. Only
 * connections are compared, so places and sizes may differ. The pairs must be found and proven
 * complete before the tables and the kept body are rebuilt from them; otherwise the result is
 * null.
 */
#include "kernel/forms/same_numbers.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "kernel/forms/kept_body.h"

namespace zr::kernel
{
namespace
{
// From the new numbers of parts to the old ones.
class OldNumbers
{
public:
    explicit OldNumbers(std::size_t count) : m_old(count, unknown) {}

    // False: it has another one already.
    bool note(int now, int old)
    {
        // Negative numbers have no entry in the list, so they agree only with an equal one.
        if (now < 0 || old < 0)
            return now == old;
        int& known = m_old[static_cast<std::size_t>(now)];
        if (known == unknown)
            known = old;
        return known == old;
    }

    bool areAll(std::size_t count) const
    {
        // Sorted, the old numbers must read 0, 1, 2 and so on: {2, 0, 1} passes, {0, 0, 2} fails
        // for a duplicate, {-1, 0, 1} for a part never reached. note() can't see two new parts
        // claiming one old part.
        std::vector<int> sorted = m_old;
        std::ranges::sort(sorted);
        return std::ranges::equal(sorted, std::views::iota(0, static_cast<int>(count)));
    }

    int operator[](int now) const { return now < 0 ? now : m_old[static_cast<std::size_t>(now)]; }

    // Part i goes to the slot of its old number: with {2, 0, 1}, part 0 lands in slot 2. It needs
    // areAll() to have held, and a list as long as m_old.
    template <class Part> void putBack(std::vector<Part>& parts) const
    {
        std::vector<Part> inOrder(parts.size());
        for (std::size_t i = 0; i < parts.size(); ++i)
            inOrder[static_cast<std::size_t>(m_old[i])] = parts[i];
        parts = std::move(inOrder);
    }

private:
    static constexpr int unknown = -1;
    std::vector<int> m_old;
};

// The kernel keeps the order of faces and of what runs round them.
class Renumbering
{
public:
    Renumbering(const ShapeTables& before, const ShapeTables& now)
        : m_before(before), m_now(now), m_edges(now.edges.size()), m_corners(now.vertices.size())
    {
    }

    bool find()
    {
        // The comparison also fills m_edges and m_corners as it goes, and stops at the first
        // conflict.
        const auto isSameFace = [this](const ShapeTables::Face& now, const ShapeTables::Face& old) {
            return std::ranges::equal(now.loops, old.loops, [this](const auto& loop, const auto& oldLoop) {
                return std::ranges::equal(loop, oldLoop, [this](const auto& use, const auto& oldUse) {
                    return noteEdge(use.edge, oldUse.edge);
                });
            });
        };
        return std::ranges::equal(m_now.faces, m_before.faces, isSameFace) &&
               m_edges.areAll(m_before.edges.size()) && m_corners.areAll(m_before.vertices.size());
    }

    // Valid only once find() has returned true. Faces stay where they are, since find() matched
    // them in order.
    ShapeTables tables() const
    {
        ShapeTables tables = m_now;
        for (ShapeTables::Edge& edge : tables.edges) {
            edge.start = m_corners[edge.start];
            edge.end = m_corners[edge.end];
        }
        for (ShapeTables::Face& face : tables.faces)
            for (auto& loop : face.loops)
                for (ShapeTables::Use& use : loop)
                    use.edge = m_edges[use.edge];
        m_edges.putBack(tables.edges);
        m_corners.putBack(tables.vertices);
        return tables;
    }

    std::shared_ptr<const KeptBody> body(const KeptBody& made) const
    {
        // The same pairs serve here, so the kept body must list its edges and corners in the order
        // of the new tables.
        NumberedBody body = made.parts();
        m_edges.putBack(body.edges);
        m_corners.putBack(body.corners);
        return std::make_shared<KeptBody>(std::move(body));
    }

private:
    bool noteEdge(int now, int old)
    {
        const ShapeTables::Edge &edge = m_now.edges[static_cast<std::size_t>(now)],
                                &oldEdge = m_before.edges[static_cast<std::size_t>(old)];
        return m_edges.note(now, old) && m_corners.note(edge.start, oldEdge.start) &&
               m_corners.note(edge.end, oldEdge.end);
    }

    const ShapeTables &m_before, &m_now;
    OldNumbers m_edges, m_corners;
};
} // namespace

SharedShape numberedAs(const Shape& before, const SharedShape& made)
{
    Renumbering numbers(before.tables(), made->tables());
    if (!numbers.find())
        return nullptr;
    auto same = std::make_shared<Shape>(numbers.tables(), numbers.body(keptBodyOf(*made)));
    same->setNumbers(before.numbers());
    return same;
}
} // namespace zr::kernel
