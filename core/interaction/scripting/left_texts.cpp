#include "scripting/left_texts.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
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
    std::vector<ZrGePoint3d> texts;

    explicit Symbol(const ZrDbBlockReference& reference) : place(reference.blockTransform())
    {
        for (int i = 0; i < reference.numAttributes(); ++i)
            if (const ZrDbAttribute* const text = reference.attributeAt(i); text && !text->isInvisible())
                texts.push_back(text->position());
    }
};

struct ChangingSymbols { // of a document: a program may close it before its end
    std::map<ZrDbObjectId, Symbol> all;
};

bool hasLeftTexts(const std::pair<const ZrDbObjectId, Symbol>& before)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(before.first);
    if (!reference)
        return false;
    const Symbol now(*reference);
    return !now.place.isEqualTo(before.second.place) && now.texts == before.second.texts;
}

void tellOfLeftTexts(const RestOfChanges& rest)
{
    if (!rest.isLast || !GetDocGlobals())
        return;
    const auto changed = std::exchange(GetDocGlobals()->part<ChangingSymbols>().all, {});
    if (const auto count = std::ranges::count_if(changed, hasLeftTexts))
        sayLoss(Message::TextsStayBehind, static_cast<int>(count));
}
[[maybe_unused]] const bool isFollowed = changesRest.follow(tellOfLeftTexts);
} // namespace

void noteTextsOf(const ZrDbObject& object)
{
    const auto* const reference = ZrDbBlockReference::cast(&object);
    if (reference && reference->numAttributes() > 0 && GetDocGlobals())
        GetDocGlobals()->part<ChangingSymbols>().all.try_emplace(reference->objectId(), *reference);
}
