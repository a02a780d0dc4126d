// GROUP, -GROUP, GROUPEDIT and UNGROUP: sets of objects with a name, which one click selects.
#include <algorithm>
#include <functional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/StubSet.h"
#include "database/symbol_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "documents/DocumentActivity.h"
#include "hostui/command_dialogs.h"
#include "input/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/prompt_status.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

namespace
{
constexpr const wchar_t* unnamed = L"*";

template <class Visit> void forEachGroup(const Visit& visit)
{
    const ZrDbObjectPointer<ZrDbDictionary> groups(curDwg->groupDictionaryId());
    const std::unique_ptr<ZrDbDictionaryIterator> each(groups ? groups->newIterator() : nullptr);
    for (; each && !each->done(); each->next())
        if (const ZrDbObjectPointer<ZrDbGroup> group(each->objectId()); group)
            visit(each->name(), *group);
}

void listGroups()
{
    ZrString pattern;
    if (!askText(Message::AskGroupsToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return;
    forEachGroup([&](const ZrString& name, const ZrDbGroup& group) {
        if (group.isAnonymous() || !wcmatch(name, pattern, true))
            return;
        aprintf(L"  %-31s %s\n", name,
                rcCoreMsg(group.isSelectable() ? Message::GroupIsSelectable : Message::GroupIsNotSelectable));
        if (!group.description().empty())
            aprintf(L"    %s\n", group.description());
    });
}

ZrDbObjectId groupNamed(const ZrString& name)
{
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> groups(curDwg->groupDictionaryId());
    if (groups)
        groups->getAt(name, id);
    return id;
}

int sizeOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbGroup> group(id);
    return group ? group->numEntities() : 0;
}

bool isTaken(const ZrString& name)
{
    return sizeOf(groupNamed(name)) > 0;
}

// One whose objects are all erased stays, without its name: OOPS may bring them back.
void takeNameOfEmptyGroup(const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbDictionary> groups(curDwg->groupDictionaryId(), ZrDb::kForWrite);
    if (groups && groups->has(name) && !isTaken(name))
        groups->setName(name, zrdbNameForUnnamed(*groups));
}

// "?" lists the groups and asks again. Null: cancelled.
ZrDbObjectId askGroup()
{
    ZrString name;
    const auto refusal = [](const ZrString& typed) {
        return groupNamed(typed).isNull() ? Message::NoSuchGroupOfObjects : FailureText();
    };
    return askForName(Message::AskGroupName, name, {.list = listGroups, .refusal = refusal}).isGiven()
               ? groupNamed(name)
               : ZrDbObjectId();
}

// "*", or Enter: without a name. False: cancelled.
enum class NamesInUse { Refused, MayBeReplaced };
bool askNewName(ZrString& name, NamesInUse inUse = NamesInUse::Refused,
                unsigned question = Message::AskGroupName)
{
    constexpr int asksNothing = 2;
    const bool isExpert = getSysVarInt(L"EXPERT") >= asksNothing;
    for (;;) {
        const Answer answer = askForName(question, name, {.list = listGroups});
        if (answer.isCancelled())
            return false;
        if (answer.isNothing() || name == unnamed) {
            name = unnamed;
            return true;
        }
        if (!zrdbIsValidSymbolName(name, false))
            refuseAnswer(Message::NotUnderstood);
        else if (!isTaken(name))
            return true;
        else if (inUse == NamesInUse::MayBeReplaced && isExpert)
            return true;
        else if (inUse == NamesInUse::Refused)
            say(Message::GroupExists, name);
        else {
            say(Message::GroupExists.message, name);
            return askYesNo(Message::AskReplaceGroup, false).is(L"Yes");
        }
    }
}

ZrDbObjectIdArray idsOf(const SSet& objects)
{
    ZrDbObjectIdArray ids;
    StubSet known;
    for (const ent_id& each : objects)
        if (known.insert(each.entity))
            ids.append(each.entity);
    return ids;
}

// Somebody at the keyboard may not want the same group twice.
bool isWanted(const ZrDbObjectIdArray& ids)
{
    const StubSet wanted(ids);
    bool isThere = false;
    forEachGroup([&](const ZrString&, const ZrDbGroup& group) {
        ZrDbObjectIdArray members;
        isThere |= group.allEntityIds(members) == ids.length() &&
                   std::ranges::all_of(members, [&](const ZrDbStub* id) { return wanted.contains(id); });
    });
    return !isThere || activity().scriptAnswers || askYesNo(Message::AskSameGroup, false).is(L"Yes");
}

void makeGroup(const ZrString& name, const ZrString& description, const ZrDbObjectIdArray& ids)
{
    const bool hasName = name != unnamed;
    takeNameOfEmptyGroup(name);
    auto group = std::make_unique<ZrDbGroup>(description.substr(0, ZrDbGroup::longestDescription));
    if (zrdbAddGroup(curDwg, group.get(), hasName ? name.c_str() : nullptr) != Zorv::eOk)
        return;
    ZrDbGroup* const made = group.release();
    made->append(ids);
    made->close();
    say(hasName ? Message::GroupMade : Message::UnnamedGroupMade, name);
}

void eraseGroup(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite); group)
        group->erase();
}

// Whether a click takes a whole group, for as long as it lives, whatever the user prefers.
class GroupPicking
{
public:
    explicit GroupPicking(bool takesGroups)
    {
        constexpr int groups = 1;
        setSysVarInt(L"PICKSTYLE", takesGroups ? m_before | groups : 0);
    }
    ~GroupPicking() { setSysVarInt(L"PICKSTYLE", m_before); }
    GroupPicking(const GroupPicking&) = delete;
    GroupPicking& operator=(const GroupPicking&) = delete;

private:
    const int m_before = getSysVarInt(L"PICKSTYLE");
};

void changeMembers(ZrDbObjectId id, bool adds)
{
    EditedObjects objects;
    {
        std::optional<GroupPicking> alone;
        if (!adds)
            alone.emplace(false);
        if (!objects.select())
            return;
    }
    const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite);
    if (!group)
        return;
    adds ? group->append(idsOf(objects)) : group->remove(idsOf(objects));
}

void rename(ZrDbObjectId id)
{
    ZrString before, now;
    if (!askNewName(now, NamesInUse::Refused, Message::AskGroupNewName) || now == unnamed)
        return;
    takeNameOfEmptyGroup(now);
    const ZrDbObjectPointer<ZrDbDictionary> groups(curDwg->groupDictionaryId(), ZrDb::kForWrite);
    if (groups && groups->nameAt(id, before) == Zorv::eOk)
        groups->setName(before, now);
}

void edit(ZrDbObjectId id, const Answer& option)
{
    if (option.is(L"Add") || option.is(L"Remove"))
        changeMembers(id, option.is(L"Add"));
    else if (option.is(L"reName"))
        rename(id);
}

void toggleSelectable(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite);
    if (!group)
        return;
    sayLine(group->isSelectable() ? Message::GroupIsSelectable : Message::GroupIsNotSelectable);
    if (askYesNo(Message::AskToggleSelectable, true).is(L"Yes"))
        group->setSelectable(!group->isSelectable());
}

// False: cancelled.
bool askPlace(unsigned question, int last, int& place)
{
    return askInteger({question, last}, place, {.least = 0, .most = last}).isGiven();
}

void order(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbGroup> group(id, ZrDb::kForWrite);
    ZrDbObjectIdArray members;
    if (!group || group->allEntityIds(members) < 2) {
        say(Message::NothingToOrder);
        return;
    }
    const int last = members.length() - 1;
    int from = 0, to = 0, count = 1;
    const Answer first = askInteger({Message::AskOrderFrom, last}, from, {.least = 0, .most = last});
    if (first.is(L"Reverse")) {
        std::ranges::reverse(members);
    } else {
        if (!first.isGiven() || !askPlace(Message::AskOrderTo, last, to) ||
            !askPlace(Message::AskOrderCount, members.length() - std::max(from, to), count))
            return;
        const auto begin = members.begin() + from, end = begin + count;
        if (to < from)
            std::rotate(members.begin() + to, begin, end);
        else
            std::rotate(begin, end, end + (to - from));
    }
    group->setOrder(members);
}

void create()
{
    ZrString name, description;
    EditedObjects objects;
    if (!askNewName(name, NamesInUse::MayBeReplaced) ||
        askText(Message::AskGroupDescription, description).isCancelled() || !objects.select())
        return;
    if (name != unnamed && isTaken(name))
        eraseGroup(groupNamed(name));
    makeGroup(name, description, idsOf(objects));
}

void highlight(ZrDbObjectId id, bool on)
{
    ZrDbObjectIdArray members;
    if (const ZrDbObjectPointer<ZrDbGroup> group(id); group)
        group->allEntityIds(members);
    for (const ZrDbObjectId each : members)
        highlightEntry(ent_id(each), on);
}

// The largest one is shown first. Null: cancelled.
ZrDbObjectId chooseGroup(ZrDbObjectIdArray groups)
{
    std::ranges::stable_sort(groups, std::greater(), sizeOf);
    for (int shown = 0; groups.length() > 1; shown = (shown + 1) % groups.length()) {
        highlight(groups[shown], true);
        const Answer answer = askWord(Message::AskGroupChoice);
        highlight(groups[shown], false);
        if (answer.isCancelled())
            return {};
        if (!answer.is(L"Next"))
            return groups[shown];
    }
    return groups.isEmpty() ? ZrDbObjectId() : groups[0];
}

ZrDbObjectIdArray groupsOf(const SSet& objects)
{
    ZrDbObjectIdArray found, of;
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity) {
            entityToGroups(entity, of, false);
            for (const ZrDbObjectId group : of)
                if (!found.contains(group))
                    found.append(group);
        }
    return found;
}

// They share an object, so they were picked with it.
bool areOfOneObject(const ZrDbObjectIdArray& groups, const SSet& objects)
{
    return std::ranges::any_of(objects.ids(), [&](ZrDbObjectId id) {
        ZrDbObjectIdArray of;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
            entityToGroups(entity, of, false);
        return of.length() == groups.length();
    });
}

// By name, or by an object; by several, where `takesMany`. None: cancelled.
ZrDbObjectIdArray pickGroups(bool takesMany)
{
    const GroupPicking takesGroups(true);
    for (;;) {
        ZrEntitySelectorPrompts prompts;
        prompts.keywords = rcCoreOptions(Message::AskGroupByObject);
        prompts.firstPrompt = rcCoreMsg(Message::AskGroupByObject);
        ZrEidSelHandler selector;
        const int count = selector.MakeEntitySelection(ZrEidSelHandler::Editing | SelectionFlag::Single,
                                                       RejectBit::ForEditing, prompts);
        if (selector.promptStatus() == Zorv::eKeyword) {
            const ZrDbObjectId named = askGroup();
            return named.isNull() ? ZrDbObjectIdArray() : ZrDbObjectIdArray{named};
        }
        if (count < 1 && (selector.promptStatus() == Zorv::eCancel || !selector.hasAnswer()))
            return {};
        const SSet objects = count < 1 ? SSet() : documentSelections()->previous;
        objects.draw(false);
        const ZrDbObjectIdArray groups = groupsOf(objects);
        if (groups.isEmpty()) {
            say(Message::NotInGroups);
            continue;
        }
        if (takesMany && !areOfOneObject(groups, objects))
            return groups;
        const ZrDbObjectId chosen = chooseGroup(groups);
        return chosen.isNull() ? ZrDbObjectIdArray() : ZrDbObjectIdArray{chosen};
    }
}

void groupPicked()
{
    const GroupPicking takesGroups(true);
    SSet objects;
    ZrString name = unnamed, description;
    for (bool goesOn = true; goesOn;) {
        ZrEntitySelectorPrompts prompts;
        prompts.keywords = rcCoreOptions(Message::AskGroupObjects);
        prompts.firstPrompt = rcCoreMsg(Message::AskGroupObjects);
        ZrEidSelHandler selector;
        if (selector.MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) > 0)
            objects.plus(documentSelections()->previous);
        goesOn = selector.promptStatus() == Zorv::eKeyword;
        if (!goesOn)
            break;
        const bool isName = selector.keyword().equalsNoCase(L"Name");
        if (isName ? !askNewName(name) : askText(Message::AskGroupDescription, description).isCancelled())
            return;
        goesOn = objects.is_empty();
    }
    if (const ZrDbObjectIdArray ids = idsOf(objects); !ids.isEmpty() && isWanted(ids))
        makeGroup(name, description, ids);
}
} // namespace

void ccGROUP()
{
    constexpr int neverInDialog = 3;
    zredGetCommandVersion() < neverInDialog ? runInDialogOr<ZrApHostDialogGroup>(groupPicked) : groupPicked();
}

void cchGROUP()
{
    const Answer option = askWord(Message::AskGroupOption, {.byDefault = L"Create"});
    if (option.is(L"?"))
        return listGroups();
    if (option.is(L"Create"))
        return create();
    const ZrDbObjectId group = option.isOption() ? askGroup() : ZrDbObjectId();
    if (group.isNull())
        return;
    if (option.is(L"Order"))
        order(group);
    else if (option.is(L"Explode"))
        eraseGroup(group);
    else if (option.is(L"Selectable"))
        toggleSelectable(group);
    else
        edit(group, option);
}

void ccGROUPEDIT()
{
    const ZrDbObjectIdArray groups = pickGroups(false);
    if (groups.isEmpty())
        return;
    highlight(groups[0], true);
    const Answer option = askWord(Message::AskGroupEditOption, {.isNeeded = true});
    highlight(groups[0], false);
    edit(groups[0], option);
}

void ccUNGROUP()
{
    const ZrDbObjectIdArray groups = pickGroups(true);
    const int count = groups.length();
    if (count > 1 && !askYesNo({Message::AskUngroupAll, count}, false).is(L"Yes"))
        return;
    for (const ZrDbObjectId group : groups)
        eraseGroup(group);
    if (count)
        say(Message::Ungrouped, count);
}
