// Edges and sections that a surface was made of, after their shapes were put together anew or moved.
#include "modeler/surface_recipe.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/recipe_sources.h"

namespace zr
{

// The same as long as only its points move.
static std::uint32_t formOf(const Shape& shape)
{
    std::uint32_t form = 1;
    const auto add = [&](std::size_t number) { form = form * 31 + static_cast<std::uint32_t>(number); };
    for (const ShapeTables::Face& face : shape.tables().faces) {
        add(face.loops.size());
        for (const auto& loop : face.loops)
            for (const ShapeTables::Use& use : loop)
                add(static_cast<std::size_t>(use.edge));
    }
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
    const auto isBent = [&] {
        return (lieTogether(now->start, place.start) && lieTogether(now->end, place.end)) ||
               (lieTogether(now->start, place.end) && lieTogether(now->end, place.start));
    };
    if (!isThere || (!isBent() && isCorner(place.start) && isCorner(place.end)))
        return false;
    place = *now; // it is stretched
    return true;
}

// Places of a section by which its moves are known.
static KnownEdge marksOf(const Curves& line)
{
    const ZrGeCurve3d &first = *line.front(), &other = *line[line.size() / 2];
    const ZrGeInterval range = other.interval();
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
        const ZrGeVector3d z = across.length() > near ? across.normal() : x.perpVector();
        ZrGeMatrix3d frame;
        frame.setCoordSystem(marks.start, x, z.crossProduct(x), z);
        return frame;
    };
    return frameOf(now) * frameOf(before).inverse();
}

// What of a section hangs on its path goes along with it: who tidies up his plan moves no frame.
static void takeBaseAlong(SurfaceRecipe& sweep)
{
    constexpr std::size_t hasBase = 6, base = 7;
    const auto section = std::ranges::find(sweep.sources, SurfaceSource::Section, &SurfaceSource::role);
    if (sweep.numbers[hasBase] == 0 || section == sweep.sources.end() ||
        section->edge != SurfaceSource::whole)
        return;
    SourceCurves pieces;
    const ZrDbObjectPointer<ZrDbEntity> entity(section->object);
    if (!entity || entity->getEdges(pieces.curves) != Zorv::eOk || pieces.curves.empty())
        return;
    const KnownEdge now = marksOf(pieces.line());
    if (const auto move = section->place.length > 0 ? moveBetween(section->place, now) : std::nullopt) {
        double* const numbers = sweep.numbers.data() + base;
        const ZrGePoint3d moved = *move * ZrGePoint3d(numbers[0], numbers[1], numbers[2]);
        std::copy_n(moved.data(), 3, numbers);
    }
    section->place = now;
}

bool findPlaces(SurfaceRecipe& recipe)
{
    if (recipe.kind == SurfaceRecipe::Swept)
        takeBaseAlong(recipe);
    return std::ranges::all_of(recipe.sources, [](SurfaceSource& source) {
        const SharedShape shape =
            source.edge == SurfaceSource::whole ? nullptr : shapeOfSource(source.object);
        return !shape || findEdge(source.edge, source.place, *shape);
    });
}

} // namespace zr
