// Solids, surfaces and regions in exchange files, for other programs.
#include "database/exchange/others/foreign.h"
#include "modeler/shape_text.h"

namespace zr
{
namespace
{

std::string write(const ZrDbEntity& entity, std::string_view original)
{
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(&entity);
    return shaped && !shaped->isNull() ? shapesAsExchangeText({shaped}, 1, original) : std::string();
}

std::unique_ptr<ZrDbEntity> read(std::string_view text)
{
    ShapesOfText all = shapesFromText(text);
    return all.objects.empty() ? nullptr : std::move(all.objects.front());
}

[[maybe_unused]] const bool isUsed = useModelerText({write, read});

} // namespace
} // namespace zr
