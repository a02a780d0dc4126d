#include "panels/layer_choices.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/symbol_search.h"
#include "database/ZrDbLayerTableRecord.h"
#include "imaging/colour_words.h"
#include "panels/context_members.h"
#include "panels/message_names.h"
#include "properties/layer_names.h"
#include "runtime/name_order.h"

namespace
{
Imvel::Image swatchOf(const ZrCmColor& colour)
{
    constexpr int side = 14;
    constexpr Imvel::ImagePixel edge = zr::opaque | 0xA0A0A0; // white ones are seen, too
    Imvel::Image swatch(side, side, edge);
    for (int y = 1; y < side - 1; ++y)
        std::fill_n(swatch.row(y) + 1, side - 2, zr::opaque | zr::swapRedAndBlue(colour.getRGB()));
    return swatch;
}

ZrString withState(const ZrString& name, const ZrDbLayerTableRecord& layer)
{
    const LayerSight sight = sightOf(layer.objectId());
    if (sight == LayerSight::Seen && !layer.isLocked())
        return name;
    const unsigned text = sight == LayerSight::Seen  ? Message::LayerNamedLocked
                          : sight == LayerSight::Off ? Message::LayerNamedOff
                                                     : Message::LayerNamedFrozen;
    return ZrString::format(rcCoreMsg(text), name);
}
} // namespace

std::vector<ZrDiChoice> layerChoices()
{
    std::vector<ZrDiChoice> choices;
    SymUtil::Iterator each(SymUtil::kLayer, curDwg, SymUtil::Iterator::kPattern, L"*");
    for (; !each.done(); each.step())
        choices.push_back({each.recordName(), each.recordName()});
    std::ranges::sort(choices, zr::comesBefore, &ZrDiChoice::text);
    for (ZrDiChoice& choice : choices)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layerNamed(choice.text)); layer) {
            choice.text = withState(choice.text, *layer);
            choice.picture = swatchOf(colourSeenOf(*layer));
        }
    return choices;
}
