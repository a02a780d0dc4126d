/*
 * Keeps objects and header variables of other programs in extended records, so that they can be
 * written out again. An object's record starts with a marking text and the type name, and its
 * groups follow; the functions that read or write such records count on these two items. finish
 * comes after all calls of make and addVariable: it takes known settings from the objects into the
 * header, discards objects that their owner doesn't list, and stores the variables under a key of
 * their own. On writing, the settings get their present values from the header, and the sender's
 * names are left out of the variables.
 */
#include "database/exchange/foreign_objects.h"

#include <algorithm>
#include <cwchar>
#include <iterator>

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/header_methods.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"

namespace zr
{
namespace
{

// Both texts are saved in drawings. With other wording, records from earlier files would no longer
// be recognised.
constexpr const wchar_t *standsForObject = L"ZORV_ORIGINAL", *keyOfVariables = L"ZORV_ORIGINAL_SETTINGS";

constexpr int binaryProgramCode = 3; // behind the version

resbuf* textItem(const ZrString& text)
{
    resbuf* const item = zrutNewRb(1);
    item->value.stringValue = strsave(text);
    return item;
}

// Settings of this program that others keep in objects: type and group. Without a name that of the object.
struct KeptSetting {
    const wchar_t* type;
    int code;
    const wchar_t* variable;
};
constexpr KeptSetting keptSettings[] = {{L"WIPEOUTVARIABLES", 70, L"WIPEOUTFRAME"},
                                        {L"RASTERVARIABLES", 70, L"IMAGEFRAME"},
                                        {L"DICTIONARYVAR", 1, nullptr}};

struct FoundSetting {
    const ZrHdrMethod* variable = nullptr;
    int code = 0;
};

// The variable is null if the type isn't in the table or the name isn't known, so callers must
// test it. For DICTIONARYVAR the name is the key under which the owner has the record.
FoundSetting settingIn(const ZrDbXrecord& record)
{
    const ZrString type = foreignTypeOf(record);
    const auto* const kept = std::ranges::find_if(
        keptSettings, [&](const KeptSetting& each) { return type.ends_with(each.type); });
    if (type.empty() || kept == std::end(keptSettings))
        return {};
    ZrString name = kept->variable ? kept->variable : L"";
    if (const ZrDbObjectPointer<ZrDbDictionary> owner(record.ownerId()); name.empty() && owner)
        owner->nameAt(record.objectId(), name);
    return {zrdbName2HdrMethod()->lookupHdrMethod(name), kept->code};
}

void take(const ZrDbXrecord& record, ZrDbImpDatabase& drawing)
{
    const FoundSetting setting = settingIn(record);
    const ValueList list(record.rbChain());
    const resbuf* item = list.get();
    // heading makes the loop pass the marking text and the type in any case. Both have code 1, so
    // a search for code 1 would otherwise stop at the marking text instead of the value.
    for (int heading = 2; item && (heading > 0 || item->restype != setting.code); --heading)
        item = item->next;
    if (!setting.variable || !item)
        return;
    // The present value is fetched first because it already has the variable's type, and the
    // visitor only replaces the number in it. Settings that aren't integers go back unchanged.
    ZrDbHeaderValue value = setting.variable->get(drawing.header());
    const bool isText = zrutValueKind(setting.code) == ValueKind::Text;
    const long number =
        isText ? std::wcstol(item->value.stringValue, nullptr, 10) : long{item->value.shortValue};
    std::visit(
        [&]<class T>(T& plain) {
            if constexpr (std::is_integral_v<T>)
                plain = static_cast<T>(number);
        },
        value);
    setting.variable->set(drawing.header(), value);
}

} // namespace

ZrDbXrecord* ForeignObjects::make(const ObjectGroups& from, ObjectFinder& finder)
{
    const bool isListOfFields = from.type() == "FIELDLIST"; // which live in their texts here
    // finish finds an object through its owner's entry for it, so one without handle or owner
    // couldn't be kept.
    if (!from.handle || !from.owner || isListOfFields)
        return nullptr;
    const ValueList list(textItem(standsForObject));
    list->next = textItem(decoded(from.type()));
    list->next->next = readList(from, from.fields(), finder);
    auto* const record = new ZrDbXrecord;
    record->setFromRbChain(list.get());
    return record;
}

void ForeignObjects::addVariable(const ObjectGroups& variable)
{
    // The blank first group is put in once and skipped again by keepVariables. The variables
    // follow it in the order of the calls.
    if (m_variables.groups.empty())
        m_variables.groups.emplace_back();
    m_variables.isBinary = variable.isBinary;
    m_variables.groups.insert(m_variables.groups.end(), variable.groups.begin(), variable.groups.end());
}

void ForeignObjects::finish(ObjectFinder& finder)
{
    for (ZrDbStub* const each : m_objects) {
        const ZrDbObjectPointer<ZrDbDictionary> owner(each->owner);
        // The cast isn't checked, so m_objects may hold nothing but extended records.
        if (owner && owner->has(ZrDbObjectId(each)))
            take(static_cast<const ZrDbXrecord&>(*each->object), m_drawing);
        else
            m_drawing.discard(each);
    }
    if (!m_variables.groups.empty())
        keepVariables(finder);
}

void ForeignObjects::keepVariables(ObjectFinder& finder)
{
    const ZrDbObjectPointer<ZrDbDictionary> named(m_drawing.namedObjectsDictionary, ZrDb::kForWrite);
    if (!named)
        return;
    const ValueList list(readList(m_variables, std::span(m_variables.groups).subspan(1), finder));
    ZrDbObjectId id;
    // A record that is already there gets the new list, so the dictionary doesn't end up with a
    // second one.
    if (named->getAt(keyOfVariables, id) == Zorv::eOk) // this program wrote the file
        if (const ZrDbObjectPointer<ZrDbXrecord> known(id, ZrDb::kForWrite); known) {
            known->setFromRbChain(list.get());
            return;
        }
    auto* const record = new ZrDbXrecord;
    record->setFromRbChain(list.get());
    // The dictionary takes the record only on success; otherwise it still belongs to this function
    // and has to be deleted.
    if (named->setAt(keyOfVariables, record, id) == Zorv::eOk)
        record->close();
    else
        delete record;
}

// An empty result means that the record is an ordinary one.
ZrString foreignTypeOf(const ZrDbXrecord& record)
{
    const ValueList list(record.rbChain());
    const bool isOthers = list && list->restype == 1 && list->next && list->next->restype == 1 &&
                          ZrString(list->value.stringValue) == standsForObject;
    return isOthers ? ZrString(list->next->value.stringValue) : ZrString();
}

void writeForeignObject(GroupWriter& out, const ZrDbXrecord& record)
{
    const ValueList list(record.rbChain());
    // Call this only for records to which foreignTypeOf gives a type, as the two leading items
    // aren't tested here. They are for this program alone and aren't written.
    resbuf* const groups = list->next->next;
    const FoundSetting setting = settingIn(record);
    const ZrDbDatabase* const drawing = record.database();
    // The header may have changed since the file was read, so its value replaces the kept one: if
    // WIPEOUTFRAME is now 1, group 70 of WIPEOUTVARIABLES is written as 1. Without a known setting
    // or a database the groups go out as they were.
    for (resbuf* item = groups; item && setting.variable && drawing; item = item->next)
        if (item->restype == setting.code)
            std::visit(
                [&]<class T>(const T& now) {
                    if constexpr (!std::is_integral_v<T>)
                        return;
                    else if (zrutValueKind(setting.code) == ValueKind::Text)
                        zrutUpdString(item->value.stringValue,
                                      ZrString::format(L"%d", static_cast<int>(now)));
                    else
                        item->value.shortValue = static_cast<short>(now);
                },
                setting.variable->get(drawing->imp()->header()));
    writeList(out, groups);
}

static ValueList variablesOfOthers(const ZrDbImpDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionary);
    ZrDbObjectId id;
    if (!named || named->getAt(keyOfVariables, id) != Zorv::eOk)
        return nullptr;
    const ZrDbObjectPointer<ZrDbXrecord> record(id);
    return ValueList(record ? record->rbChain() : nullptr);
}

// The version stands before all others.
std::optional<ProgramNames> namesOfSender(const ZrDbImpDatabase& drawing)
{
    const ValueList list = variablesOfOthers(drawing);
    const resbuf* const value = list ? list->next : nullptr;
    // The first variable must be a name in code 9 with a text in code 1 behind it, or there are no
    // names to give.
    if (!value || list->restype != 9 || value->restype != 1)
        return {};
    std::optional<ProgramNames> names =
        ProgramNames::ofFile(toUtf8(list->value.stringValue), toUtf8(value->value.stringValue));
    if (names && value->next && value->next->restype == binaryProgramCode)
        names->setBinaryProgram(toUtf8(value->next->value.stringValue));
    return names;
}

void writeForeignVariables(GroupWriter& out, const ZrDbImpDatabase& drawing)
{
    const ValueList list = variablesOfOthers(drawing);
    const resbuf* next = list.get();
    // A result from namesOfSender proves that the list has at least two items, so both steps have
    // something to stand on. For items with the codes 9, 1, 3, 9, 70, writing starts at the second
    // 9.
    if (namesOfSender(drawing))
        next = next->next->next;
    if (next && next->restype == binaryProgramCode)
        next = next->next;
    writeList(out, next);
}

} // namespace zr
