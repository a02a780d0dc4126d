// Edges and sections that a surface was made of, after their shapes were put together anew or moved.
#include "modeler/surface_recipe.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbPoint.h"
#include "geometry/curves3d.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/recipe_sources.h"

namespace zr
{

// The same as long as only its points move.
static std::uint32_t formOf(const Shape& shape)
{
    // Folded from the loops of each face and the edge numbers in them, without any coordinates. A
    // single face with one loop of the edges 0 and 1 gives 1, then 32, 992 and 30753. The order
    // counts too, so a renumbering nearly always shows as another form.
    std::uint32_t form = 1;
    const auto add = [&](std::size_t number) { form = form * 31 + static_cast<std::uint32_t>(number); };
    for (const ShapeTables::Face& face : shape.tables().faces) {
        add(face.loops.size());
        for (const auto& loop : face.loops)
            for (const ShapeTables::Use& use : loop)
                add(static_cast<std::size_t>(use.edge));
    }
    // Unsigned numbers wrap round and could end at 0, which is turned into 1 here: no shape has
    // the form 0.
    return std::max(form, 1U);
}

// None: there is no such edge.
static std::optional<KnownEdge> placeOf(int edge, const Shape& shape)
{
    const bool isThere = edge >= 0 && edge < std::ssize(shape.tables().edges);
    const std::unique_ptr<ZrGeCurve3d> curve = isThere ? shape.edgeCurve(edge) : nullptr;
    return curve ? std::optional(KnownEdge{curve->startPoint(), middleOf(*curve), curve->endPoint(),
                                           curve->length(), formOf(shape)})
                 : std::nullopt;
}

// Tries the edge of this number first, then any edge with the old length and middle, and last
// whether the numbered one was bent or stretched. A place of length 0 is new and takes the number
// at its word. On success both arguments describe the edge as it is now; on failure neither is
// touched.
bool findEdge(int& edge, KnownEdge& place, const Shape& shape)
{
    constexpr double near = 1e-6;
    const auto lieTogether = [](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        return a.distanceTo(b) < near;
    };
    const auto isAsLong = [&](const KnownEdge& other) {
        return std::abs(other.length - place.length) < near;
    };
    const std::optional<KnownEdge> now = placeOf(edge, shape);
    // The number counts only while the form is the same. After a renumbering it may belong to
    // another edge, and the search by length and middle decides alone.
    const bool isNew = place.length == 0, isThere = now && (isNew || now->form == place.form);
    if (isThere && (isNew || isAsLong(*now))) { // perhaps all has moved
        place = *now;
        return true;
    }
    for (int i = 0; i < std::ssize(shape.tables().edges); ++i)
        if (const auto other = placeOf(i, shape);
            other && isAsLong(*other) && lieTogether(other->middle, place.middle)) {
            edge = i;
            place = *other;
            return true;
        }
    const auto isCorner = [&](const ZrGePoint3d& point) {
        return std::ranges::any_of(shape.tables().vertices, [&](const ShapeTables::Vertex& each) {
            return lieTogether(each.point, point);
        });
    };
    // Reads `now`, so it must not be asked before `isThere` is known to hold; the order of the
    // tests below sees to that.
    const auto isBent = [&] {
        return (lieTogether(now->start, place.start) && lieTogether(now->end, place.end)) ||
               (lieTogether(now->start, place.end) && lieTogether(now->end, place.start));
    };
    // The length has changed by now. If both old ends are still corners and this edge doesn't join
    // them, it is another one. An edge from (0,0,0) to (10,0,0) that now ends at (12,0,0) counts
    // as stretched if no corner is left at (10,0,0).
    if (!isThere || (!isBent() && isCorner(place.start) && isCorner(place.end)))
        return false;
    place = *now; // it is stretched
    return true;
}

// Places of a section by which its moves are known.
static KnownEdge marksOf(const Curves& line)
{
    // The line must have at least one piece.
    const ZrGeCurve3d &first = *line.front(), &other = *line[line.size() / 2];
    const ZrGeInterval range = other.interval();
    // A single curve gives its quarter point, as its half is the second mark already. On a full
    // circle the three marks then don't lie in a row.
    const double share = line.size() > 1 ? 0.5 : 0.25;
    double length = 0;
    for (const ZrGeCurve3d* const piece : line)
        length += piece->length();
    return {first.startPoint(), middleOf(first), other.evalPoint(range.lowerBound() + range.length() * share),
            length};
}

// None: it has got another form.
static std::optional<ZrGeMatrix3d> moveBetween(const KnownEdge& before, const KnownEdge& now)
{
    // Grows with the section, as rounding does: 1e-6 for a tiny one, about 1e-3 for one 1000 long.
    const double near = 1e-6 * (1 + before.length);
    const auto isAsFar = [&](const ZrGePoint3d KnownEdge::*one, const ZrGePoint3d KnownEdge::*other) {
        return std::abs((before.*one).distanceTo(before.*other) - (now.*one).distanceTo(now.*other)) < near;
    };
    if (std::abs(before.length - now.length) > near || !isAsFar(&KnownEdge::start, &KnownEdge::middle) ||
        !isAsFar(&KnownEdge::start, &KnownEdge::end) || !isAsFar(&KnownEdge::middle, &KnownEdge::end))
        return {};
    const auto frameOf = [&](const KnownEdge& marks) {
        const ZrGeVector3d x = (marks.middle - marks.start).normal(),
                           across = x.crossProduct(marks.end - marks.start);
        // Marks in a row leave the turn about their line open; any perpendicular will do then.
        const ZrGeVector3d z = across.length() > near ? across.normal() : x.perpVector();
        ZrGeMatrix3d frame;
        frame.setCoordSystem(marks.start, x, z.crossProduct(x), z);
        return frame;
    };
    // Out of the old frame into the new one. If only the start went from (0,0,0) to (5,0,0), a
    // point at (1,2,0) comes to (6,2,0).
    return frameOf(now) * frameOf(before).inverse();
}

// What of a section hangs on its path goes along with it: who tidies up his plan moves no frame.
static void takeBaseAlong(SurfaceRecipe& sweep)
{
    // Positions in the numbers of a sweep: a flag, then the three coordinates of the base.
    constexpr std::size_t hasBase = 6, base = 7;
    const auto section = std::ranges::find(sweep.sources, SurfaceSource::Section, &SurfaceSource::role);
    if (sweep.numbers[hasBase] == 0 || section == sweep.sources.end() ||
        section->edge != SurfaceSource::whole)
        return;
    SourceCurves pieces = edgesOf(*section);
    std::erase_if(pieces.curves, [](const auto& piece) {
        constexpr double shortest = 1e-6; // a corner that is there twice shows no direction
        return piece->length() < shortest;
    });
    if (pieces.curves.empty())
        return;
    const KnownEdge now = marksOf(pieces.line());
    // A length of 0 means that no marks were taken yet, so this time they are only noted. A
    // section of another form leaves the base where it is.
    if (const auto move = section->place.length > 0 ? moveBetween(section->place, now) : std::nullopt) {
        double* const numbers = sweep.numbers.data() + base;
        const ZrGePoint3d moved = *move * ZrGePoint3d(numbers[0], numbers[1], numbers[2]);
        std::copy_n(moved.data(), 3, numbers);
    }
    // Also after a change of form, so that the next move is measured from here.
    section->place = now;
}

// Marks that can't be found are dropped, and the recipe lives on without them; any other lost
// source makes the answer false. Whole objects, and sources without a shape, count as found. What
// is found gets its new edge number and place on the way.
bool findPlaces(SurfaceRecipe& recipe)
{
    if (recipe.kind == SurfaceRecipe::Swept)
        takeBaseAlong(recipe);
    const auto isThere = [](SurfaceSource& source) {
        const SharedShape shape =
            source.edge == SurfaceSource::whole ? nullptr : shapeOfSource(source.object);
        return !shape || findEdge(source.edge, source.place, *shape);
    };
    std::erase_if(recipe.sources, [&](SurfaceSource& source) { return source.isMark() && !isThere(source); });
    return std::ranges::all_of(recipe.sources, isThere);
}

namespace
{
constexpr double near = 1e-6;
using MaybeNumbers = std::optional<std::vector<double>>; // none: the mark is gone, or bent

MaybeNumbers withTipAt(const SurfaceSource& mark, std::vector<double> loft)
{
    // Each tip takes three numbers, 13 to 15 and 17 to 19, hence at least 20 in all.
    constexpr std::size_t first = 13, second = 17, all = 20;
    const ZrDbObjectPointer<ZrDbPoint> point(mark.object);
    if (!point || loft.size() < all)
        return {};
    double* const tip = loft.data() + (mark.line == 0 ? first : second);
    const ZrGePoint3d now = point->position();
    // Within the tolerance the numbers stay exactly as they were, since followMarks() compares
    // them bit for bit to see whether a mark has moved.
    if (now.distanceTo({tip[0], tip[1], tip[2]}) > near)
        std::copy_n(now.data(), 3, tip);
    return loft;
}

// A line that only became longer, or was turned round, has moved no axis.
MaybeNumbers withAxisAlong(SurfaceSource& mark, std::vector<double> turn)
{
    // The turn must hold six numbers or more: a point on the axis, then its direction.
    const std::unique_ptr<ZrGeCurve3d> line = curveOf(mark);
    const ZrGeVector3d chord = line ? line->endPoint() - line->startPoint() : ZrGeVector3d();
    if (chord.length() < near || line->length() > chord.length() + near)
        return {};
    const ZrGePoint3d point(turn[0], turn[1], turn[2]), start = line->startPoint();
    const ZrGeVector3d axis = ZrGeVector3d(turn[3], turn[4], turn[5]).normal();
    const auto isOnAxis = [&](const ZrGePoint3d& each) {
        return (each - point).crossProduct(axis).length() < near;
    };
    // Notes which way the line runs against the axis. A line from (5,0,0) to (2,0,0) on an axis
    // along +x gets 1; moved to y = 1 later, its chord is reversed and the axis still points along
    // +x.
    if (isOnAxis(start) && isOnAxis(line->endPoint())) {
        mark.line = chord.dotProduct(axis) < 0 ? 1 : 0;
        return turn;
    }
    const ZrGeVector3d now = mark.line == 0 ? chord.normal() : -chord.normal();
    std::copy_n(start.data(), 3, turn.begin());
    std::copy_n(now.data(), 3, turn.begin() + 3);
    return turn;
}
} // namespace

// Either the numbers follow a mark or the mark is left behind. Marks are taken in turn, each
// starting from what the ones before it have changed. One that gives no numbers keeps its role.
void followMarks(SurfaceRecipe& recipe, bool isMoved)
{
    for (SurfaceSource& mark : recipe.sources) {
        MaybeNumbers now;
        if (mark.isMark() && recipe.kind == SurfaceRecipe::Lofted)
            now = withTipAt(mark, recipe.numbers);
        else if (mark.isMark() && recipe.kind == SurfaceRecipe::Revolved)
            now = withAxisAlong(mark, recipe.numbers);
        if (!now)
            continue;
        // If the surface itself was moved, its own numbers win and the mark has left. It stays so
        // until its numbers agree with the recipe's again.
        const bool hasLeft = *now != recipe.numbers && (isMoved || mark.role == SurfaceSource::LeftMark);
        mark.role = hasLeft ? SurfaceSource::LeftMark : SurfaceSource::Mark;
        if (!hasLeft)
            recipe.numbers = *now;
    }
}

} // namespace zr
