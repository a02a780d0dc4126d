/*
 * Puts into words how many objects of a selection the user can't see, and why. Each object gets a
 * reason, from whyUnseen or, for a symbol that passes it, from its parts; the reasons are counted
 * by message, and frozen objects and those not opened are added from their own counts. Without any
 * of these the result is an empty string.
 */
#include "selection/private/unseen_objects.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/partial_opening.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbEntity.h"
#include "regeneration/layer_colours.h"
#include "regeneration/seen_parts.h"
#include "regeneration/shown_objects.h"
#include "selection/message_names.h"
#include "selection/ZrQueryEntity.h"

namespace
{

// Clicks and windows meet what is seen.
bool isWithoutSight(LNSEL_TYP how)
{
    constexpr LNSEL_TYP ways[] = {LNSEL_ENTITY, LNSEL_SSET,  LNSEL_ALL,          LNSEL_ALL_X,
                                  LNSEL_GROUP,  LNSEL_OTHER, LNSEL_PICKED_FIRST, LNSEL_PREVIOUS};
    return std::ranges::find(ways, how) != std::end(ways);
}

unsigned messageOf(Unseen why)
{
    switch (why) {
    case Unseen::LayerOff: return Message::ObjectsHidden;
    case Unseen::LayerFrozen: return Message::ObjectsOnFrozenLayers;
    case Unseen::OtherScale: return Message::ObjectsOfOtherScales;
    // Reasons without a message of their own share this one, and so one count.
    default: return Message::ObjectsUnseen;
    }
}

// A symbol that could be seen, but for its parts: all of them lie on hidden layers.
Unseen whyNoPartIsSeen(const ZrDbBlockReference& symbol)
{
    Unseen why = Unseen::No;
    const bool isHidden = forEachPart(symbol.objectId(), [&](const SeenPart& part) {
        const LayerLook& layer = layerCache()[layerCache().indexOf(part.hiddenBy)];
        // The look is used just when the cache entry is really that of the hiding layer. If parts
        // are hidden by several layers, the last one decides.
        if (!part.hiddenBy.isNull() && part.hiddenBy == ZrDbObjectId(layer.layer))
            why = layer.isOff ? Unseen::LayerOff : Unseen::LayerFrozen;
        return !part.hiddenBy.isNull();
    });
    return isHidden ? why : Unseen::No;
}

using Counts = std::map<unsigned, int>; // by their messages

void countUnseen(const SSet& found, const ZrViewport& viewport, Counts& counts)
{
    // Remembers the answer by block definition, so that many references to one block have its
    // parts walked once. The first reference speaks for the others.
    std::map<ZrDbObjectId, Unseen> blocks;
    const auto whyNothingOf = [&](const ZrDbBlockReference& symbol) {
        const auto [known, isNew] = blocks.try_emplace(symbol.blockTableRecord());
        if (isNew)
            known->second = whyNoPartIsSeen(symbol);
        return known->second;
    };
    for (const ent_id& entry : found) {
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
        // What can't be opened isn't counted.
        Unseen why = entity ? whyUnseen(viewport, *entity) : Unseen::No;
        if (const auto* const symbol = ZrDbBlockReference::cast(entity); symbol && why == Unseen::No)
            why = whyNothingOf(*symbol);
        if (why != Unseen::No)
            ++counts[messageOf(why)];
    }
}

} // namespace

ZrString unseenInWords(const ZrQueryEntity& query, LNSEL_TYP how)
{
    Counts counts;
    const ZrViewport* const viewport = GetCurVP();
    // Clicks and windows take what is seen, so their selection is searched just when companions
    // came along, which may be unseen.
    if (viewport && (isWithoutSight(how) || query.HasCompanions()))
        countUnseen(query.GetSelectionSet(), *viewport, counts);
    if (const int frozen = query.GetNumberOfFrozen())
        counts[Message::ObjectsFrozen] = frozen;
    if (const int others = how == LNSEL_ALL && !workingInPaperSpace() ? zrdbCountLeftOut(curDwg) : 0)
        counts[Message::ObjectsNotOpen] = others;
    ZrString words;
    // The map is ordered by message number, so the sentences come in the same order whatever the
    // selection's order was.
    for (const auto& [message, count] : counts)
        words += ZrString::format(rcCoreMsg(message), count);
    return words;
}
