/*
 * Carries what another program's exchange file says through the drawing as lists in ZrDbXrecord
 * objects, and writes it back from there. While a file is read, make turns an object into such a
 * list, and head variables and classes gather in two members. finish runs once all of it is in: it
 * discards objects nobody owns, takes over settings, and stores both gathered lists under keys of
 * the named objects dictionary. Writers later read these lists back, so they depend on the heading
 * and on the order in which groups were added.
 */
#include "database/exchange/others/foreign_objects.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <iterator>
#include <set>
#include <utility>

#include "database/annotation_scales.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/header_methods.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"

namespace zr
{
namespace
{

constexpr const wchar_t *standsForObject = L"ZORV_ORIGINAL", *keyOfVariables = L"ZORV_ORIGINAL_SETTINGS",
                        *keyOfClasses = L"ZORV_ORIGINAL_CLASSES";

// Of the file's list of classes.
enum ClassCode : int {
    // This code also begins a new class when the list is read back.
    TypeCode = 1,
    NameCode = 2,
    ModuleCode = 3,
    AbilitiesCode = 90,
    IsProxyCode = 280,
    IsEntityCode = 281
};

constexpr int binaryProgramCode = 3; // behind the version

resbuf* textItem(const ZrString& text)
{
    resbuf* const item = zrutNewRb(1);
    item->value.stringValue = strsave(text);
    return item;
}

// Lists have three coordinates for each point. Those that others left out, as plans of sites do, are -0 here.
bool isLeftOut(double coordinate)
{
    return coordinate == 0 && std::signbit(coordinate);
}

// Every point becomes three groups, since the list holds points whole. With 10, 20 and then 40 in
// the file, a 30 holding -0 goes in before the 40. A coordinate really given as -0 becomes plain
// 0, so that the sign marks nothing but a gap.
ValueList readOthers(const ObjectGroups& from, std::span<const Group> groups, ObjectFinder& finder)
{
    std::vector<Group> whole;
    whole.reserve(groups.size());
    for (std::size_t i = 0; i < groups.size(); ++i) {
        const int code = groups[i].code;
        whole.push_back(groups[i]);
        for (int axis = 1; axis < 3 && zrutValueKind(code) == ValueKind::Point; ++axis) {
            // Looks only at the group right behind. If 20 is absent but 30 is there, i stays where
            // it is for the first axis, and the second one still finds its 30.
            const bool isThere = i + 1 < groups.size() && groups[i + 1].code == code + 10 * axis;
            Group& next = whole.emplace_back(isThere ? groups[++i] : Group{});
            next.code = code + 10 * axis;
            next.real = !isThere ? -0.0 : next.real == 0 ? 0 : next.real;
        }
    }
    return ValueList(readList(from, whole, finder));
}

ZrDbObjectId idIn(const resbuf& item)
{
    // The list holds the object's stub itself in the first half of the name value, not a handle.
    return reinterpret_cast<ZrDbStub*>(item.value.nameValue[0]);
}

// Those that are there, behind their number.
void forgetMissing(const FieldWriter& f, resbuf* list)
{
    constexpr int countCode = 90, memberCode = 330;
    resbuf* count = nullptr;
    int members = 0;
    for (resbuf* item = list; item; item = item->next) {
        if (item->restype == countCode)
            count = item;
        // Looks one item ahead to be able to unlink it, so the first item of the list itself is
        // never removed. The loop repeats because several missing members may follow each other.
        while (item->next && item->next->restype == memberCode && !f.writes(idIn(*item->next))) {
            resbuf* const gone = std::exchange(item->next, item->next->next);
            // Releasing frees a whole chain, so the item is cut off first; otherwise the rest of
            // the list would go with it.
            gone->next = nullptr;
            zrutRelRb(gone);
        }
        members += item->restype == memberCode;
    }
    // The number stands ahead of its members and can be set only after they are counted: 90 = 3
    // with one member gone becomes 2.
    if (count)
        count->value.longValue = members;
}

// Settings of this program that others keep in objects: type and group. Without a name that of the object.
struct KeptSetting {
    const wchar_t* type;
    int code;
    const wchar_t* variable;
};
// Types are compared by their ending, so a prefix before these names does no harm. The last entry
// has no variable of its own: its objects are named by their key in the dictionary that owns them.
constexpr KeptSetting keptSettings[] = {{L"WIPEOUTVARIABLES", 70, L"WIPEOUTFRAME"},
                                        {L"RASTERVARIABLES", 70, L"IMAGEFRAME"},
                                        {L"DICTIONARYVAR", 1, nullptr}};

struct FoundSetting {
    const ZrHdrMethod* variable = nullptr;
    int code = 0;
};

FoundSetting settingIn(const ZrDbXrecord& record)
{
    const ZrString type = foreignTypeOf(record);
    const auto* const kept = std::ranges::find_if(
        keptSettings, [&](const KeptSetting& each) { return type.ends_with(each.type); });
    // Lists of this program have an empty type and hold no setting. Callers must check variable
    // for null, as the name found may also be unknown here.
    if (type.empty() || kept == std::end(keptSettings))
        return {};
    ZrString name = kept->variable ? kept->variable : L"";
    if (const ZrDbObjectPointer<ZrDbDictionary> owner(record.ownerId()); name.empty() && owner)
        owner->nameAt(record.objectId(), name);
    return {zrdbName2HdrMethod()->lookupHdrMethod(name), kept->code};
}

// Others name the model's scale; the drawing has it as an object.
bool isScale(const ZrHdrMethod& variable)
{
    return ZrString(variable.undo.name) == L"CANNOSCALE";
}

// If no scale of the drawing has this name, the current one stays.
void takeScale(const ZrString& name, ZrDbDatabase& drawing)
{
    for (const ZrDbObjectId id : zrdbScaleIds(&drawing))
        if (const ZrDbObjectPointer<ZrDbScale> scale(id); scale && scale->scaleName() == name)
            drawing.setCannoscaleId(id);
}

void take(const ZrDbXrecord& record, ZrDbImpDatabase& drawing)
{
    const FoundSetting setting = settingIn(record);
    const ValueList list(record.rbChain());
    const resbuf* item = list.get();
    // The two heading items are passed over without a look at their codes. They are texts with
    // code 1, as is the value of a DICTIONARYVAR, and would otherwise be taken for it.
    for (int heading = 2; item && (heading > 0 || item->restype != setting.code); --heading)
        item = item->next;
    if (!setting.variable || !item)
        return;
    // The present value is read first because it decides which type the variant holds. Only whole
    // numbers are replaced below; a variable of another type is set again to what it was.
    ZrDbHeaderValue value = setting.variable->get(drawing.header());
    const bool isText = zrutValueKind(setting.code) == ValueKind::Text;
    if (isText && isScale(*setting.variable))
        return takeScale(item->value.stringValue, *drawing.database());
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

// The list starts with the mark and the type, both with code 1, and the object's own groups
// follow. All readers of these lists count on exactly two heading items.
ZrDbXrecord* ForeignObjects::make(const ObjectGroups& from, ObjectFinder& finder)
{
    if (!from.handle || !from.owner)
        return nullptr;
    const ValueList list(textItem(standsForObject));
    list->next = textItem(decoded(from.type()));
    list->next->next = readOthers(from, from.fields(), finder).release();
    auto* const record = new ZrDbXrecord;
    record->setFromRbChain(list.get());
    return record;
}

static void append(std::span<const Group> groups, const ObjectGroups& from, ObjectGroups& to)
{
    // The empty group takes the place of the one that names an object's type, so that these groups
    // look like those of an object; keep drops it again.
    if (to.groups.empty())
        to.groups.emplace_back();
    to.isBinary = from.isBinary;
    to.groups.insert(to.groups.end(), groups.begin(), groups.end());
}

void ForeignObjects::addVariable(const ObjectGroups& variable)
{
    append(variable.groups, variable, m_variables);
}

void ForeignObjects::addClass(const ObjectGroups& aClass)
{
    // The group that says CLASS is left off, and the classes follow each other in one list. Where
    // each begins is seen from its TypeCode.
    if (aClass.type() == "CLASS")
        append(std::span(aClass.groups).subspan(1), aClass, m_classes);
}

// Dictionaries list the first ones, and these may own further ones: the parameters of a door, a constraint.
std::set<ZrDbStub*> ForeignObjects::owned() const
{
    // Starts from objects that a dictionary lists or a table owns, then follows the names in their
    // lists. A named object counts only if its owner is the one naming it, so a mere reference
    // keeps nothing alive. Each object enters open once, so circles end too.
    const std::set<ZrDbStub*> all(m_objects.begin(), m_objects.end());
    std::set<ZrDbStub*> found;
    std::vector<ZrDbStub*> open;
    const auto add = [&](ZrDbStub* object) {
        if (found.insert(object).second)
            open.push_back(object);
    };
    for (ZrDbStub* const each : m_objects) {
        const ZrDbObjectPointer<ZrDbObject> owner(each->owner);
        const auto* const dictionary = ZrDbDictionary::cast(owner.object());
        if (dictionary ? dictionary->has(ZrDbObjectId(each)) : ZrDbTable::cast(owner.object()) != nullptr)
            add(each); // tables own the fields of their cells
    }
    while (!open.empty()) {
        ZrDbStub* const owner = open.back();
        open.pop_back();
        // The cast holds because the objects added here are the lists that make has built.
        const ValueList list(static_cast<const ZrDbXrecord&>(*owner->object).rbChain());
        for (const resbuf* item = list.get(); item; item = item->next)
            if (zrutValueKind(item->restype) == ValueKind::Name)
                if (auto* const named = reinterpret_cast<ZrDbStub*>(item->value.nameValue[0]);
                    all.contains(named) && named->owner == owner)
                    add(named);
    }
    return found;
}

void ForeignObjects::finish(ObjectFinder& finder)
{
    // Has to be complete before the first object is discarded, since the search goes through
    // owners and lists of all of them.
    const std::set<ZrDbStub*> stay = owned();
    for (ZrDbStub* const each : m_objects)
        if (stay.contains(each))
            take(static_cast<const ZrDbXrecord&>(*each->object), m_drawing);
        else
            m_drawing.discard(each);
    // Without gathered groups nothing is stored, and a list the drawing already has under that key
    // stays.
    keep(keyOfVariables, m_variables, finder);
    keep(keyOfClasses, m_classes, finder);
}

static void keepUnder(const wchar_t* key, const ValueList& list, const ZrDbImpDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionary, ZrDb::kForWrite);
    if (!named || !list)
        return;
    ZrDbObjectId id;
    // A list already under the key gets the new content and remains the same object.
    if (named->getAt(key, id) == Zorv::eOk) // this program wrote the file
        if (const ZrDbObjectPointer<ZrDbXrecord> known(id, ZrDb::kForWrite); known) {
            known->setFromRbChain(list.get());
            return;
        }
    auto* const record = new ZrDbXrecord;
    record->setFromRbChain(list.get());
    // Once the dictionary has taken the record it owns it, and closing is enough; if it refuses,
    // the record is still ours to delete.
    if (named->setAt(key, record, id) == Zorv::eOk)
        record->close();
    else
        delete record;
}

void ForeignObjects::keep(const wchar_t* key, const ObjectGroups& groups, ObjectFinder& finder)
{
    if (!groups.groups.empty())
        keepUnder(key, readOthers(groups, std::span(groups.groups).subspan(1), finder), m_drawing);
}

ZrString foreignTypeOf(const ZrDbXrecord& record)
{
    const ValueList list(record.rbChain());
    // Both headings must be there, which also lets fieldsOfForeign take off two items without
    // looking.
    const bool isOthers = list && list->restype == 1 && list->next && list->next->restype == 1 &&
                          ZrString(list->value.stringValue) == standsForObject;
    return isOthers ? ZrString(list->next->value.stringValue) : ZrString();
}

void writeForeignFields(GroupWriter& out, const resbuf* list)
{
    for (const resbuf* item = list; item; item = item->next) {
        if (zrutValueKind(item->restype) != ValueKind::Point) {
            writeItem(out, *item);
            continue;
        }
        // The first coordinate is always written; of the others, those marked with -0 are left out
        // again, so a point that came with 10 and 20 goes back without 30.
        out.real(item->restype, item->value.pointValue[0]);
        for (int axis = 1; axis < 3; ++axis)
            if (const double coordinate = item->value.pointValue[axis]; !isLeftOut(coordinate))
                out.real(item->restype + 10 * axis, coordinate);
    }
}

ValueList fieldsOfForeign(const ZrDbXrecord& record)
{
    constexpr int heading = 2;
    resbuf* list = record.rbChain();
    // Only for records whose foreignTypeOf isn't empty. Each heading is cut from its successor
    // before it is released, as releasing frees all that hangs on it.
    for (int i = 0; i < heading; ++i)
        zrutRelRb(std::exchange(list, std::exchange(list->next, nullptr)));
    return ValueList(list);
}

void writeForeignObject(FieldWriter& f, const ZrDbXrecord& record)
{
    const ValueList list = fieldsOfForeign(record);
    resbuf* const groups = list.get();
    const FoundSetting setting = settingIn(record);
    const ZrDbDatabase* const drawing = record.database();
    // Settings may have changed since the file was read, so the present value replaces the kept
    // one, in this copy of the list only. The scale goes out by its name, and numbers as text or
    // short, as the group's code demands.
    for (resbuf* item = groups; item && setting.variable && drawing; item = item->next)
        if (item->restype == setting.code)
            std::visit(
                [&]<class T>(const T& now) {
                    if constexpr (std::is_same_v<T, ZrDbObjectId>) {
                        if (const ZrDbObjectPointer<ZrDbScale> scale(now); scale)
                            zrutUpdString(item->value.stringValue, scale->scaleName());
                    } else if constexpr (std::is_integral_v<T>) {
                        if (zrutValueKind(setting.code) == ValueKind::Text)
                            zrutUpdString(item->value.stringValue,
                                          ZrString::format(L"%d", static_cast<int>(now)));
                        else
                            item->value.shortValue = static_cast<short>(now);
                    }
                },
                setting.variable->get(drawing->imp()->header()));
    if (foreignTypeOf(record) == L"FIELDLIST")
        forgetMissing(f, groups);
    writeForeignFields(f.out, groups);
}

static ValueList keptUnder(const wchar_t* key, const ZrDbImpDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionary);
    ZrDbObjectId id;
    if (!named || named->getAt(key, id) != Zorv::eOk)
        return nullptr;
    const ZrDbObjectPointer<ZrDbXrecord> record(id);
    return ValueList(record ? record->rbChain() : nullptr);
}

// The version stands before all others.
std::optional<ProgramNames> namesOfSender(const ZrDbImpDatabase& drawing)
{
    const ValueList list = keptUnder(keyOfVariables, drawing);
    const resbuf* const value = list ? list->next : nullptr;
    // Code 9 holds a variable's name and code 1 its value. Anything else at the start means that
    // no version was kept, so the version has to be the first variable added.
    if (!value || list->restype != 9 || value->restype != 1)
        return {};
    std::optional<ProgramNames> names =
        ProgramNames::ofFile(toUtf8(list->value.stringValue), toUtf8(value->value.stringValue));
    if (names && value->next && value->next->restype == binaryProgramCode)
        names->setBinaryProgram(toUtf8(value->next->value.stringValue));
    return names;
}

void keepSender(const ZrDbImpDatabase& from, ZrDbImpDatabase& part)
{
    if (!namesOfSender(from))
        return;
    const ValueList variables = keptUnder(keyOfVariables, from);
    // There is a next item, because namesOfSender has checked the first two.
    resbuf* last = variables->next;
    if (last->next && last->next->restype == binaryProgramCode)
        last = last->next;
    zrutRelRb(std::exchange(last->next, nullptr)); // the others are of the whole
    keepUnder(keyOfVariables, variables, part);
    keepUnder(keyOfClasses, keptUnder(keyOfClasses, from), part);
}

void writeForeignVariables(GroupWriter& out, const ZrDbImpDatabase& drawing)
{
    const ValueList list = keptUnder(keyOfVariables, drawing);
    const resbuf* next = list.get();
    // The version is passed over, name and value, and below also the program that may stand behind
    // it. With only these in the list, next is null and nothing is written.
    if (namesOfSender(drawing))
        next = next->next->next;
    if (next && next->restype == binaryProgramCode)
        next = next->next;
    writeForeignFields(out, next);
}

std::vector<ForeignClass> classesOfSender(const ZrDbImpDatabase& drawing)
{
    std::vector<ForeignClass> classes;
    const ValueList list = keptUnder(keyOfClasses, drawing);
    for (const resbuf* item = list.get(); item; item = item->next) {
        if (item->restype == TypeCode)
            classes.emplace_back();
        // Items ahead of the first TypeCode belong to no class and are skipped.
        if (classes.empty())
            continue;
        ForeignClass& last = classes.back();
        switch (item->restype) {
        case TypeCode: last.type = item->value.stringValue; break;
        case NameCode: last.name = item->value.stringValue; break;
        case ModuleCode: last.module = item->value.stringValue; break;
        case AbilitiesCode: last.abilities = item->value.longValue; break;
        case IsProxyCode: last.isProxy = item->value.shortValue != 0; break;
        case IsEntityCode: last.isEntity = item->value.shortValue != 0; break;
        default: break;
        }
    }
    return classes;
}

} // namespace zr
