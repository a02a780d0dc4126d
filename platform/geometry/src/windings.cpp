/*
 * Answers which pieces of a curve lie near a point, and whether the near ones have it on the side
 * away from the offset. Bent pieces are first split at their spans, then a tree of flat boxes
 * picks candidates by x and y, and exact distances decide.
 */
#include "geometry/src/windings.h"

#include <cmath>

#include "geometry/src/spans.h"

namespace zr
{
using Curves = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Of a spline with many windings only one would be the nearest.
static Curves partedAtSpans(const Curves& pieces)
{
    Curves parts;
    for (const auto& piece : pieces) {
        const bool isBent = !piece->isKindOf(ZrGe::kLinearEnt3d) && !piece->isKindOf(ZrGe::kCircArc3d);
        const auto spans = isBent ? piece->spans() : std::vector<Span>();
        // Spans without length are skipped; lines, arcs and curves without spans are copied whole
        // below.
        for (const Span& span : spans)
            if (span.to > span.from)
                parts.emplace_back(piece->copy())->setInterval({span.from, span.to});
        if (spans.empty())
            parts.emplace_back(piece->copy());
    }
    return parts;
}

// The tree is built from the parted pieces, so m_pieces has to stay declared before m_tree.
Windings::Windings(const Curves& pieces, double distance, const ZrGeVector3d& normal)
    : m_pieces(partedAtSpans(pieces)), m_distance(distance), m_normal(normal), m_tree(boxesOf(m_pieces))
{
}

bool Windings::turnTheirBacksOn(const ZrGePoint3d& point) const
{
    FlatBox around = FlatBox::around({point.x, point.y}, {point.x, point.y});
    around.swell(std::fabs(m_distance));
    bool allDo = true;
    m_tree.visit(around, [&](std::size_t i) {
        double place = 0;
        if (!allDo)
            return;
        const ZrGeVector3d way = point - m_pieces[i]->closestPointTo(point, place);
        if (way.length() >= std::fabs(m_distance))
            return;
        const ZrGeVector3d left = m_normal.crossProduct(m_pieces[i]->derivative(place, 1));
        // Negative when the point is on the other side than the distance: at distance 2, a point 1
        // to the right gives -1 * 2. With no piece nearer than the distance, the answer stays
        // true.
        allDo = left.dotProduct(way) * m_distance < 0;
    });
    return allDo;
}

// The pointers belong to this object and last no longer than it does.
std::vector<const ZrGeCurve3d*> Windings::thoseAt(const ZrGePoint3d& point, double reach) const
{
    FlatBox around = FlatBox::around({point.x, point.y}, {point.x, point.y});
    around.swell(reach);
    std::vector<const ZrGeCurve3d*> found;
    m_tree.visit(around, [&](std::size_t i) {
        if (m_pieces[i]->distanceTo(point) < reach)
            found.push_back(m_pieces[i].get());
    });
    return found;
}

} // namespace zr
