/*
 * Opens the objects that a recipe names and hands out their curves, edges and shapes. The
 * constructor of RecipeSources loads the curves once, one entry for each source and in the same
 * order, so that an index means the same in the recipe and here; the other methods pick from these
 * or ask for the shapes again. A source that is gone leaves an empty entry and makes the whole
 * incomplete, so callers ask isComplete before they rely on what they get. The curves handed out
 * are bare pointers into the RecipeSources, which must outlive them.
 */
#include "modeler/shape/recipe_sources.h"

#include <algorithm>

#include "database/curve_conversion.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/curves3d.h"
#include "modeler/shape/numbers.h"
#include "modeler/surface_trims.h"

namespace zr
{

std::string_view meaningsOfNumbers(SurfaceRecipe::Kind kind)
{
    // In the order of the kinds, as the kind is the index. The length of each text is also the
    // most numbers that readRecipe accepts, so a new number needs its letter here.
    static constexpr std::string_view meanings[] = {"",
                                                    "dddn",
                                                    "pppdddaa",
                                                    "nnnnnanpppndddddd",
                                                    "nnnnnnnnnnnnnpppnppp",
                                                    "",
                                                    "l",
                                                    "",
                                                    "nn",
                                                    "nnnn",
                                                    "",
                                                    "pppdddpppdddl",
                                                    "",
                                                    "nnl"};
    return meanings[kind];
}

std::unique_ptr<ZrGeCurve3d> curveOf(const ZrDbCurve& curve)
{
    ZrGeCurve3d* made = nullptr;
    return std::unique_ptr<ZrGeCurve3d>(
        zrdbConvertZrDbCurveToGelibCurve(&curve, made) == Zorv::eOk ? made : nullptr);
}

std::unique_ptr<ZrGeCurve3d> curveOf(const SurfaceSource& source)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(source.object);
    if (std::unique_ptr<ZrGeCurve3d> made = curve ? curveOf(*curve) : nullptr)
        return made;
    // Only what isn't a curve is asked for a shape; a curve without such a form gives null at
    // once.
    const SharedShape shape = curve ? nullptr : shapeOfSource(source.object);
    const bool isEdge =
        shape && source.edge >= 0 && source.edge < static_cast<int>(shape->tables().edges.size());
    return isEdge ? shape->edgeCurve(source.edge) : nullptr;
}

Curves SourceCurves::line() const
{
    Curves line;
    for (const auto& curve : curves)
        line.push_back(curve.get());
    return line;
}

SourceCurves edgesOf(const SurfaceSource& source)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(source.object);
    SourceCurves edges;
    // If getEdges fails, curves that it may have put there already are dropped.
    const bool areThere = entity && !entity->isErased() && entity->getEdges(edges.curves) == Zorv::eOk;
    return areThere ? std::move(edges) : SourceCurves();
}

RecipeSources::RecipeSources(const SurfaceRecipe& recipe) : m_recipe(recipe)
{
    for (const SurfaceSource& source : recipe.sources) {
        // Also for marks, which get no curves: without their entry all later ones would move up.
        m_sources.emplace_back();
        if (source.isMark())
            continue;
        if (source.edge != SurfaceSource::whole)
            takeEdge(source, m_sources.back());
        else if (m_sources.back() = edgesOf(source); m_sources.back().curves.empty())
            m_isComplete &= shapeOfSource(source.object) != nullptr; // spheres have no edges
    }
}

std::vector<Curves> RecipeSources::lines(SurfaceSource::Role role, int ofLine) const
{
    std::vector<Curves> lines;
    // A source without curves gives an empty line, not none, so callers check for that.
    for (std::size_t i = 0; i < m_sources.size(); ++i)
        if (m_recipe.sources[i].role == role && (ofLine < 0 || m_recipe.sources[i].line == ofLine))
            lines.push_back(m_sources[i].line());
    return lines;
}

Curves RecipeSources::joined(SurfaceSource::Role role) const
{
    Curves all;
    for (const Curves& line : lines(role))
        all.insert(all.end(), line.begin(), line.end());
    return all;
}

std::vector<Curves> RecipeSources::sections() const
{
    std::vector<Curves> sections;
    int last = 0;
    for (std::size_t i = 0; i < m_sources.size(); ++i) {
        const SurfaceSource& source = m_recipe.sources[i];
        if (source.role != SurfaceSource::Section)
            continue;
        const Curves line = m_sources[i].line();
        if (source.line > 0 && source.line == last)
            sections.back().insert(sections.back().end(), line.begin(), line.end());
        else
            sections.push_back(line);
        last = source.line;
    }
    return sections;
}

std::vector<EdgeOfShape> RecipeSources::edgesAtEnd(bool isStart) const
{
    std::vector<EdgeOfShape> edges;
    const SurfaceSource* end = nullptr;
    // For the start the first section is kept; for the end each later one replaces it.
    for (const SurfaceSource& source : m_recipe.sources)
        if (source.role == SurfaceSource::Section && (!end || !isStart))
            end = &source;
    for (const SurfaceSource& source : m_recipe.sources)
        if (end && source.edge != SurfaceSource::whole &&
            (&source == end || (source.line > 0 && source.line == end->line)))
            edges.push_back({shapeOfSource(source.object), source.edge});
    return edges;
}

std::vector<EdgeOfShape> RecipeSources::edges(int ofLine) const
{
    std::vector<EdgeOfShape> edges;
    for (const auto& [line, edge] : m_edges)
        if (line == ofLine)
            edges.push_back(edge);
    return edges;
}

std::vector<SharedShape> RecipeSources::shapes() const
{
    std::vector<SharedShape> shapes;
    for (const SurfaceSource& source : m_recipe.sources)
        shapes.push_back(shapeOfSource(source.object));
    return shapes;
}

void RecipeSources::takeEdge(const SurfaceSource& source, SourceCurves& into)
{
    const SharedShape shape = shapeOfSource(source.object);
    const bool isThere =
        shape && source.edge >= 0 && source.edge < static_cast<int>(shape->tables().edges.size());
    m_isComplete &= isThere;
    if (isThere)
        into.curves.push_back(shape->edgeCurve(source.edge));
    // Kept even when the edge is gone, then perhaps without a shape; isComplete tells.
    m_edges.push_back({source.line, {shape, source.edge}});
}

std::array<SeenSheet, 2> sheetsOfFillet(const SurfaceRecipe& recipe)
{
    if (recipe.sources.size() != 2)
        return {};
    Numbers in(recipe.numbers);
    const auto sight = [&] {
        const ZrGePoint3d point = in.point();
        return Sight{point, in.vector()};
    };
    const ZrDbObjectId first = recipe.sources[0].object, second = recipe.sources[1].object;
    // Both read from the same numbers, so they must come one after the other: 0 to 5 for the
    // first, 6 to 11 for the second. As arguments of one call their order would be open.
    const Sight onFirst = sight(), onSecond = sight();
    return {sheetForFillet(first, second, onFirst), sheetForFillet(second, first, onSecond)};
}

} // namespace zr
