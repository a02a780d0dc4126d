// Solids, surfaces and regions in exchange files, for other programs.
#include "database/exchange/others/foreign.h"
#include "modeler/region.h"
#include "modeler/shape_text.h"
#include "modeler/surface.h"

namespace zr
{
namespace
{

std::string write(const ZrDbEntity& entity, std::string_view original)
{
    // Other kinds of entities give null here and, like a body without a shape, end as an empty
    // string.
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(&entity);
    return shaped && !shaped->isNull() ? shapesAsExchangeText({shaped}, 1, original) : std::string();
}

// Flat surfaces look like regions there.
std::unique_ptr<ZrDbEntity> read(std::string_view text, std::string_view type)
{
    ShapesOfText all = shapesFromText(text);
    if (all.objects.empty())
        return nullptr;
    std::unique_ptr<ZrDbShapedEntity> first = std::move(all.objects.front());
    // Only the first object counts. A region is returned as it is unless the type ends with
    // SURFACE, as PLANESURFACE does; then a new surface gets its shape and looks.
    if (!type.ends_with("SURFACE") || !ZrDbRegion::cast(first.get()))
        return first;
    auto surface = std::make_unique<ZrDbSurface>();
    surface->setShape(first->shape());
    surface->setPartLooks(first->partLooks());
    return surface;
}

// Initialising this constant hands both functions over as the program or library loads.
[[maybe_unused]] const bool isUsed = useModelerText({write, read});

} // namespace
} // namespace zr
