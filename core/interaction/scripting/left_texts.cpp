/*
 * Finds out which symbols a program has moved, turned or given another block without their
 * attribute texts. Each symbol is noted before its first change, in a map that the document holds.
 * Once the last of the changes is through, the noted symbols are compared with what they are now,
 * and the two kinds of loss are counted and told. The note has to be taken before the change, for
 * afterwards there is nothing left to compare with.
 */
#include "scripting/left_texts.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/block_values.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "geometry/matrices.h"
#include "notices/following.h"
#include "scripting/message_names.h"

namespace
{
struct Symbol {
    ZrGeMatrix3d place;
    ZrDbObjectId block;
    std::vector<ZrGePoint3d> texts;

    explicit Symbol(const ZrDbBlockReference& reference)
        : place(reference.blockTransform()), block(reference.blockTableRecord())
    {
        for (int i = 0; i < reference.numAttributes(); ++i)
            if (const ZrDbAttribute* const text = reference.attributeAt(i); text && !text->isInvisible())
                texts.push_back(text->position());
    }
};

struct ChangingSymbols { // of a document: a program may close it before its end
    std::map<ZrDbObjectId, Symbol> all;
};

std::map<ZrString, ZrGePoint3d> placesOfTexts(ZrDbObjectId block) // by their tags
{
    std::map<ZrString, ZrGePoint3d> places;
    for (const ZrDbObjectId id : zr::definitionsToFill(block))
        if (const ZrDbObjectPointer<ZrDbAttributeDefinition> text(id); text && !text->isInvisible())
            places[text->tag()] = text->position();
    return places;
}

enum class Left : std::uint8_t { Nothing, TextsBehind, TextsOfOldBlock };

Left leftBy(const std::pair<const ZrDbObjectId, Symbol>& changed)
{
    const Symbol& before = changed.second;
    const ZrDbObjectPointer<ZrDbBlockReference> reference(changed.first);
    // One that can't be opened any more, such as an erased one, is compared with itself and so
    // counts as nothing left.
    const Symbol now = reference ? Symbol(*reference) : before;
    // One text that has moved, come or gone is enough: then the program has seen to the texts
    // itself.
    if (now.texts != before.texts)
        return Left::Nothing;
    if (!now.place.isEqualTo(before.place))
        return Left::TextsBehind;
    return now.block != before.block && placesOfTexts(now.block) != placesOfTexts(before.block)
               ? Left::TextsOfOldBlock
               : Left::Nothing;
}

void tellOfLeftTexts(const RestOfChanges& rest)
{
    if (!rest.isLast || !GetDocGlobals())
        return;
    // Emptied before it is counted, so that the next program begins without old notes.
    const auto changed = std::exchange(GetDocGlobals()->part<ChangingSymbols>().all, {});
    for (const auto& [left, message] : {std::pair(Left::TextsBehind, Message::TextsStayBehind),
                                        {Left::TextsOfOldBlock, Message::TextsStayAsInOldBlock}})
        if (const auto count = std::ranges::count(changed, left, leftBy))
            sayLoss(message, static_cast<int>(count));
}
[[maybe_unused]] const bool isFollowed = changesRest.follow(tellOfLeftTexts);
} // namespace

void noteTextsOf(const ZrDbObject& object)
{
    const auto* const reference = ZrDbBlockReference::cast(&object);
    // try_emplace keeps the first note: a symbol that is moved twice is compared with where it
    // stood before both.
    if (reference && reference->numAttributes() > 0 && GetDocGlobals())
        GetDocGlobals()->part<ChangingSymbols>().all.try_emplace(reference->objectId(), *reference);
}
