/*
 * Finds faces that moving ones run over or take along, and makes a change on a solid from which
 * the run-over ones are removed. Both searches spread from face to face over shared edges, and
 * judge a face by points on its edges: how far these lie from the old and the new surface, and how
 * far the face leans there. For a change the used-up faces go first and the gap is closed. The
 * moving faces then have other numbers, so the pieces of both steps are chained to lead from the
 * given solid to the result.
 */
#include "kernel/edits/used_up.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include <Standard_DomainError.hxx>

#include "kernel/edits/face_removal.h"
#include "kernel/edits/new_places.h"
#include "kernel/edits/reshaping.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/forms/surface_field.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
using Faces = std::vector<int>;

constexpr double near = 1e-6;
constexpr double upright = 0.01; // radians

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

bool has(const Faces& all, int one)
{
    return std::ranges::find(all, one) != all.end();
}

// Five places on each edge, with both ends, stand for the whole border. An edge without a curve
// gives its one vertex.
std::vector<gp_Pnt> pointsOn(const Shape& solid, const Faces& edges)
{
    constexpr double shares[] = {0, 0.25, 0.5, 0.75, 1};
    std::vector<gp_Pnt> points;
    for (const int number : edges) {
        const ShapeTables::Edge& edge = solid.tables().edges[at(number)];
        if (edge.curve < 0) { // a tip
            points.push_back(pointOf(solid.tables().vertices[at(edge.start)].point));
            continue;
        }
        const Handle(Geom_Curve) curve = curveOf(solid.tables().curves[at(edge.curve)]);
        for (const double share : shares)
            points.push_back(curve->Value(edge.first + (edge.last - edge.first) * share));
    }
    return points;
}

// How far the surface looks that way at the point. None: the tip of a cone looks nowhere.
std::optional<double> lookAlong(const SurfaceField& surface, const gp_Pnt& point, const gp_Vec& way)
{
    try {
        return surface.at(point).normal.Dot(way);
    } catch (const Standard_DomainError&) {
        return {};
    }
}

// From the surface of a face to the one that it gets.
class Way
{
public:
    Way(const Handle(Geom_Surface) & before, const Handle(Geom_Surface) & after)
        : m_before(before), m_after(after)
    {
    }

    // The first: beyond the way, or it lies in the face's own surface.
    enum Kind { Reaches, Upright, Leaning };
    // The order of the kinds counts, as callers compare them: whoever asks for Upright takes
    // Leaning, too. A face is judged by its border alone.
    Kind kindOf(const Shape& solid, int face) const
    {
        const SurfaceField surface(surfaceOfFace(solid, face));
        bool isOnWay = false, leans = false;
        for (const gp_Pnt& point : pointsOn(solid, solid.edgesOf(face))) {
            const SurfaceField::Value start = m_before.at(point);
            const double end = m_after.at(point).distance;
            // The distances have signs. With 3 before and 1 after, the point is on the same side
            // of both surfaces, so the face reaches beyond the way. With 2 and -3 the move passes
            // over it. A point within the tolerance of either surface is no reason to stop.
            if (std::min(std::fabs(start.distance), std::fabs(end)) > near && start.distance * end > 0)
                return Reaches;
            isOnWay = isOnWay || std::fabs(start.distance) > near;
            // The face's normal is compared with that of the old surface: a wall square to that
            // has a share of 0, a chamfer of 45 degrees about 0.7. At a cone's tip there is no
            // normal, which counts as upright.
            leans = leans || std::fabs(lookAlong(surface, point, start.normal).value_or(0)) > upright;
        }
        // When no point has left the old surface, the face lies in it and isn't run over.
        return !isOnWay ? Reaches : leans ? Leaning : Upright;
    }

private:
    SurfaceField m_before, m_after;
};

// Round the holes in a face, and round what stands on it: all but the longest loop.
Faces innerEdges(const Shape& solid, int face)
{
    // The loops come in no order that this relies on. With widths of 3, 10 and 4 the first is kept
    // as the longest, then makes way for the second and joins the others, as the third does at
    // once.
    Faces longest, others;
    double most = 0;
    for (const auto& loop : solid.tables().faces[at(face)].loops) {
        Faces edges;
        for (const ShapeTables::Use& use : loop)
            edges.push_back(use.edge);
        const std::vector<gp_Pnt> points = pointsOn(solid, edges);
        double width = 0;
        // The farthest distance from the loop's first point is measure enough to compare loops.
        for (const gp_Pnt& point : points)
            width = std::max(width, point.Distance(points.front()));
        if (width > most) {
            most = width;
            std::swap(longest, edges);
        }
        std::ranges::copy(edges, std::back_inserter(others));
    }
    return others;
}

// A face to which the edges belong is found as well, so callers must pass over those that they
// know.
Faces facesAt(const Shape& solid, const Faces& edges)
{
    Faces found;
    for (int face = 0; face < std::ssize(solid.tables().faces); ++face)
        if (std::ranges::any_of(solid.edgesOf(face), [&](int edge) { return has(edges, edge); }))
            found.push_back(face);
    return found;
}

// Along its outer border a face runs over what leans, as chamfers do: a step beside it stays.
Faces usedUp(const Shape& solid, const Faces& faces, const NewSurface& newSurface)
{
    Faces found;
    for (const int face : faces) {
        const Way way(surfaceOfFace(solid, face), newSurface(solid, face));
        const auto follow = [&](const Faces& edges, Way::Kind least) {
            // The list grows while it is walked, hence the index. A face may come up several
            // times, but is taken once. From one that is taken the search goes on to its
            // neighbours, and stops at those that don't qualify or move themselves.
            Faces ahead = facesAt(solid, edges);
            for (std::size_t i = 0; i < ahead.size(); ++i)
                if (!has(faces, ahead[i]) && !has(found, ahead[i]) && way.kindOf(solid, ahead[i]) >= least) {
                    found.push_back(ahead[i]);
                    std::ranges::copy(facesAt(solid, solid.edgesOf(ahead[i])), std::back_inserter(ahead));
                }
        };
        // Holes and bosses have upright walls, so these go along here. At the outer border an
        // upright wall is the part's own side, and must stay.
        follow(innerEdges(solid, face), Way::Upright);
        follow(solid.edgesOf(face), Way::Leaning);
    }
    return found;
}

// Towards where the flat face looks: above 0; sideways: 0.
struct Looks {
    double least = 1, most = -1;
};
// The least and the greatest share of the face's normal along the way, found on its border. For a
// way upwards a chamfer of 45 degrees has about 0.7 for both, an upright wall 0. Without a usable
// point least stays 1 and most -1.
Looks looksOf(const Shape& solid, int face, const gp_Vec& ahead)
{
    const SurfaceField surface(surfaceOfFace(solid, face));
    // The surface's own normal may point into the solid: the face's sense turns it outwards.
    const double sense = solid.tables().faces[at(face)].isReversed ? -1 : 1;
    Looks looks;
    for (const gp_Pnt& point : pointsOn(solid, solid.edgesOf(face))) {
        if (const auto share = lookAlong(surface, point, ahead * sense)) {
            looks.least = std::min(looks.least, *share);
            looks.most = std::max(looks.most, *share);
        }
    }
    return looks;
}
} // namespace

ChangedSolid changedWithoutUsedUp(const SharedShape& solid, const Faces& faces, const NewSurface& newSurface,
                                  const BareChange& change)
{
    const Faces gone = usedUp(*solid, faces, newSurface);
    // With nothing to take away the change would be the plain one, which is not what the caller
    // asked for.
    if (gone.empty())
        throw Refusal(Zorv::eFacesMiss);
    const ChangedSolid without = closedOver(solid, gone);
    Faces now;
    // A moving face may have changed its number or come apart when the gap was closed, so its
    // pieces are what is changed.
    for (const int face : faces)
        std::ranges::copy(without.pieces[at(face)], std::back_inserter(now));
    const ChangedSolid changed = change(without.shape, now);
    return {changed.shape, piecesOfPieces(without.pieces, changed.pieces)};
}

// Spreads from the face over what leans ahead, and ends at upright walls. One neighbour that looks
// back or wholly ahead makes the result empty, even when others were already found.
Faces stretchedWith(const Shape& solid, int face)
{
    const gp_Vec ahead = outwardNormal(solid, face);
    Faces found{face};
    for (std::size_t i = 0; i < found.size(); ++i)
        for (const int next : facesAt(solid, solid.edgesOf(found[i]))) {
            // For a face that is already found, shares of 0 pass neither of the tests below.
            const Looks looks = has(found, next) ? Looks{0, 0} : looksOf(solid, next, ahead);
            const bool isOtherTop =
                !has(found, next) && looks.least > 1 - upright; // beyond a groove or a step
            // With a limit of 0.01, a least share of -0.005 still counts as an upright wall, and
            // -0.02 as looking back.
            if (looks.least < -upright || isOtherTop)
                return {};
            if (looks.most > upright)
                found.push_back(next);
        }
    return found;
}

// At a sharp corner four faces meet: two sides, and a chamfer of each. Before a round one the rounding leads
// into the chamfer's.
bool hasChamfersRoundCorners(const Shape& solid, int face)
{
    const gp_Vec ahead = outwardNormal(solid, face);
    const auto leansAhead = [&](int next) {
        return next != face && looksOf(solid, next, ahead).most > upright;
    };
    const std::vector<Rounding> roundings = roundingsOf(solid);
    const auto isRounding = [&](int one) {
        return std::ranges::find(roundings, one, &Rounding::face) != roundings.end();
    };
    // A rounded corner shows as a rounding that rests on the face and borders on something that
    // leans ahead but is no rounding itself.
    for (const Rounding& rounding : roundings)
        if (has(rounding.supports, face) &&
            std::ranges::any_of(facesAt(solid, solid.edgesOf(rounding.face)),
                                [&](int next) { return !isRounding(next) && leansAhead(next); }))
            return true;
    const auto cornersOf = [&](int one) {
        // A set, as neighbouring edges share their vertices: otherwise a face would count twice at
        // one corner.
        std::set<int> corners;
        for (const int edge : solid.edgesOf(one))
            corners.insert({solid.tables().edges[at(edge)].start, solid.tables().edges[at(edge)].end});
        return corners;
    };
    std::map<int, Faces> meeting;
    // This makes an empty entry for each corner of the face, so that the search below passes over
    // corners elsewhere.
    for (const int corner : cornersOf(face))
        meeting[corner];
    for (int other = 0; other < std::ssize(solid.tables().faces); ++other)
        for (const int corner : cornersOf(other))
            if (const auto own = meeting.find(corner); own != meeting.end())
                own->second.push_back(other);
    return std::ranges::any_of(meeting, [&](const auto& corner) {
        // The face itself is among those counted. At a plain corner of a box three meet, which is
        // too few.
        return corner.second.size() > 3 && std::ranges::any_of(corner.second, leansAhead);
    });
}
} // namespace zr::kernel
