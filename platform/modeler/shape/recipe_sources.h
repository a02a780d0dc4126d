// What a surface needs of its sources while it is made or its handles are moved.
#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "modeler/surface_recipe.h"

class ZrDbCurve;

namespace zr
{

// What each number of a kind is: a coordinate of a point (p) or of a direction (d), a length (l), an angle to
// the left, which in a mirror is one to the right (a), or something that no move changes (n).
std::string_view meaningsOfNumbers(SurfaceRecipe::Kind kind);

std::unique_ptr<ZrGeCurve3d> curveOf(const SurfaceSource& source); // null: it is none, or gone
std::unique_ptr<ZrGeCurve3d> curveOf(const ZrDbCurve& curve);      // null: it has no such form

struct SourceCurves {
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;

    Curves line() const;
};

// Of a curve or region. Empty: it is gone, or has none.
SourceCurves edgesOf(const SurfaceSource& source);

// Sources may be gone, or have fewer edges: then it isn't complete. The recipe outlives it.
class RecipeSources
{
public:
    explicit RecipeSources(const SurfaceRecipe& recipe);

    bool isComplete() const { return m_isComplete && !m_sources.empty(); }

    Curves line(std::size_t source) const { return m_sources[source].line(); }
    std::vector<Curves> lines(SurfaceSource::Role role, int ofLine = -1) const;
    Curves joined(SurfaceSource::Role role) const;
    std::vector<Curves> sections() const; // sources with the same line above 0 are one
    // Of the first or the last section; none where it isn't made of edges.
    std::vector<EdgeOfShape> edgesAtEnd(bool isStart) const;
    std::vector<EdgeOfShape> edges(int ofLine = 0) const;
    std::vector<SharedShape> shapes() const;

private:
    void takeEdge(const SurfaceSource& source, SourceCurves& into);

    const SurfaceRecipe& m_recipe;
    std::vector<SourceCurves> m_sources;
    std::vector<std::pair<int, EdgeOfShape>> m_edges;
    bool m_isComplete = true;
};

// As they were before the fillet. Without shapes: one of them is gone.
std::array<SeenSheet, 2> sheetsOfFillet(const SurfaceRecipe& recipe);

} // namespace zr
