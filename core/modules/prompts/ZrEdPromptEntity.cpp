#include "modules/prompts/ZrEdPromptEntity.h"

#include "application/say.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "requests/keyword_text.h"
#include "requests/typed_text.h"
#include "requests/upacket.h"
#include "selection/message_names.h"
#include "selection/ZrEdSelectionSet.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"

// Classes

ZrEdAllowedClass::ZrEdAllowedClass(const ZrString& name, bool exactMatch)
    : ZrEdAllowedClass(zrrxFindZrRxClass(name.c_str()), exactMatch)
{
}

bool ZrEdAllowedClass::isAllowedClass(const ZrRxClass* kind) const
{
    return m_class && kind && (m_isExact ? kind == m_class : kind->isDerivedFrom(m_class));
}

void ZrEdAllowedClassCollection::addAllowedClass(const ZrEdAllowedClass& kind)
{
    if (const auto known = std::ranges::find(m_classes, kind); known != m_classes.end())
        known->setExactMatch(kind.exactMatch());
    else
        m_classes.push_back(kind);
}

bool ZrEdAllowedClassCollection::removeAllowedClass(const ZrEdAllowedClass& kind)
{
    return std::erase(m_classes, kind) > 0;
}

bool ZrEdAllowedClassCollection::isAllowedClass(const ZrRxClass* kind) const
{
    return m_classes.empty() || std::ranges::any_of(m_classes, [&](const ZrEdAllowedClass& each) {
               return each.isAllowedClass(kind);
           });
}

// Asking

namespace
{

void say(const ZrString& message)
{
    if (!message.empty())
        aprintf(L"%s", message);
}

// One click, or what the user typed instead of it.
struct Picked {
    int status; // Zorv::PromptStatus
    ZrString text;
    EntityPick pick;
    bool asksAgain = false; // nothing was hit, or the text is no answer
};

Picked askOnce(const ZrEdPromptEditor& prompt, int flags)
{
    Picked answer{Zorv::eError, {}, {}};
    const ZrString words = prompt.keywordCollection().initGetString();
    if (prompt.allowArbitraryInput())
        flags |= SelectionFlag::TakesText;
    const int status = ZrEntitySelector().pickEntity(answer.pick, prompt.displayString(), words, flags, 0);
    answer.status = getPromptStatusFromUDStatus(status, words.c_str());
    const bool isMissed = status == UDStatus::Value && answer.pick.entry.entity.isNull();
    answer.asksAgain = isMissed || status == UDStatus::Invalid;
    if (isMissed)
        say(Message::NothingPicked);
    else if (status > 0)
        answer.text = nthGlobalKeyword(words.c_str(), status);
    else if (status == UDStatus::Text)
        answer.text = tbfr;
    return answer;
}

// Until something is picked that may be.
template <class IsAllowed> Picked askUntil(const ZrEdPromptEditor& prompt, int flags, IsAllowed isAllowed)
{
    for (;;) {
        Picked answer = askOnce(prompt, flags);
        if (!answer.asksAgain && (answer.status != Zorv::eNormal || isAllowed(answer.pick.entry.leaf)))
            return answer;
    }
}

} // namespace

void ZrEdPromptEntity::addAllowedClass(const ZrRxClass* kind, bool exactMatch)
{
    m_classes.addAllowedClass(ZrEdAllowedClass(kind, exactMatch));
}
void ZrEdPromptEntity::addAllowedClass(const ZrString& name, bool exactMatch)
{
    m_classes.addAllowedClass(ZrEdAllowedClass(name, exactMatch));
}
bool ZrEdPromptEntity::removeAllowedClass(const ZrRxClass* kind)
{
    return m_classes.removeAllowedClass(ZrEdAllowedClass(kind));
}
bool ZrEdPromptEntity::removeAllowedClass(const ZrString& name)
{
    return m_classes.removeAllowedClass(ZrEdAllowedClass(name));
}

bool ZrEdPromptEntity::isAllowedObject(ZrDbObjectId entity) const
{
    if (!m_classes.isAllowedClass(entity)) {
        say(m_rejectMessage);
        return false;
    }
    ZrRejEntHandler rejects;
    return m_allowsLocked || rejects.chkreject(RejectBit::LockedLayer | RejectBit::Report, entity);
}

void ZrEdPromptEntity::getEntity(ZrEdPromptEntityResult& result)
{
    const Picked answer = askUntil(*this, 0, [this](ZrDbObjectId entity) { return isAllowedObject(entity); });
    const Outcome outcome = outcomeOfPick(answer.status, answer.text);
    result.initResult(outcome.status, outcome.text);
    result.setObjectId(answer.pick.entry.entity);
    result.setPickedPoint(placeForPrograms(answer.pick));
}

void ZrEdPromptNestedEntity::getNestedEntity(ZrEdPromptNestedEntityResult& result)
{
    Picked answer{Zorv::eError, {}, {}};
    if (m_hasPoint) {
        LocalPoint place;
        cvutl(m_point.data(), place.numbers().data());
        ZrQueryEntity query;
        if (const SSet& found = query.DoPick(place, QueryFlag::RecordsNesting, 0); !found.is_empty())
            answer = {Zorv::eNormal, {}, {*found.begin(), place}};
    } else {
        answer = askUntil(*this, SelectionFlag::Nested, [](ZrDbObjectId) { return true; });
    }
    const Outcome outcome = outcomeOfPick(answer.status, answer.text);
    result.initResult(outcome.status, outcome.text);
    if (outcome.status != Zorv::eNormal)
        return;
    const ZrEdSelectedObject object(answer.pick.entry);
    result.setObjectId(object.objectId());
    result.setPickedPoint(placeForPrograms(answer.pick));
    result.setNesting(object.optionalDetails().transform(), object.optionalDetails().containers());
}
