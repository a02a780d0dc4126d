#include "modeler/drawn_facets.h"

#include <utility>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "modeler/shape/plain_facets.h"
#include "pal/workers.h"

namespace zr
{

static FacetsAhead* innermost = nullptr; // of the main thread, which draws

static double wantedDeviation(const Shape& shape)
{
    constexpr double usual = 3e-4; // of the shape's size
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    const double size = (shape.box().maxPoint() - shape.box().minPoint()).length();
    return size * usual / (drawing ? drawing->facetres() : 1);
}

Facets cutIntoFacets(const SharedShape& shape, double deviation)
{
    if (std::optional<Facets> flat = plainFacets(*shape, deviation))
        return std::move(*flat);
    ShapeKernel* const kernel = shapeKernel();
    return kernel ? kernel->facets(shape, deviation) : Facets();
}

std::shared_ptr<const Facets> drawnFacets(const SharedShape& shape)
{
    const auto make = [&] {
        return std::make_shared<const Facets>(cutIntoFacets(shape, wantedDeviation(*shape)));
    };
    if (!innermost)
        return make();
    std::shared_ptr<const Facets>& made = innermost->m_made[shape];
    if (!made)
        made = make();
    return made;
}

FacetsAhead::FacetsAhead() : m_outer(std::exchange(innermost, this)) {}

FacetsAhead::~FacetsAhead()
{
    innermost = m_outer;
}

void FacetsAhead::make(const std::vector<SharedShape>& next)
{
    m_made.clear();
    for (const SharedShape& shape : next)
        m_made.try_emplace(shape);
    struct Wanted {
        const SharedShape& shape;
        std::shared_ptr<const Facets>& facets;
        double deviation;
    };
    std::vector<Wanted> wanted;
    for (auto& [shape, facets] : m_made)
        wanted.push_back({shape, facets, wantedDeviation(*shape)});
    parallel(wanted.size(), [&](std::size_t i) {
        wanted[i].facets =
            std::make_shared<const Facets>(cutIntoFacets(wanted[i].shape, wanted[i].deviation));
    });
}

} // namespace zr
