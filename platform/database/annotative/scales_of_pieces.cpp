#include <algorithm>

#include "database/annotative/annotation_data.h"
#include "database/exploded_pieces.h"
#include "database/ZrDbText.h"

namespace
{
using Pieces = std::vector<std::unique_ptr<ZrDbEntity>>;

Pieces piecesAt(const ZrDbEntity& whole, ZrDbObjectId scale)
{
    const std::unique_ptr<ZrDbEntity> copy = zrdbCopyAtScale(whole, scale);
    ZrArray<void*> made;
    if (!copy || copy->explode(made) != Zorv::eOk)
        return {};
    Pieces pieces;
    for (void* const each : made)
        pieces.emplace_back(static_cast<ZrDbEntity*>(each));
    return pieces;
}
} // namespace

// Lines and grounds are as large at all scales: only what becomes nothing but texts looks right at each one.
// Several lines that keep their direction on the sheet would each turn in their own place.
bool zrdbHandScalesToPieces(const ZrDbEntity& whole, const ZrArray<void*>& pieces)
{
    const zr::AnnotationData& from = zr::annotationOf(whole);
    if (from.contexts.empty())
        return true;
    std::vector<ZrDbText*> texts;
    for (void* const piece : pieces)
        texts.push_back(ZrDbText::cast(static_cast<ZrDbEntity*>(piece)));
    if (std::ranges::count(texts, nullptr) > 0 || (from.followsPaper && texts.size() > 1))
        return false;
    std::vector<zr::AnnotationData> data(texts.size(),
                                         {from.isAnnotative, from.followsPaper, from.shown, from.factor, {}});
    for (const ZrDbObjectContextData& context : from.contexts) {
        const Pieces there = piecesAt(whole, context.scale);
        if (there.size() != texts.size())
            return false;
        for (std::size_t i = 0; i < texts.size(); ++i)
            data[i].contexts.push_back(
                {context.scale, ZrDbAnnotativeObjectPE::of(texts[i])->placeOf(*there[i])});
    }
    for (std::size_t i = 0; i < texts.size(); ++i)
        zr::setAnnotation(*texts[i], std::move(data[i]));
    return true;
}
