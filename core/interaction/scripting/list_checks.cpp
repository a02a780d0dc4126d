/*
 * Checks and prepares the lists of groups from which programs make or change objects. Entities go
 * through faultOf, symbol records through faultOfRecord; both return the first fault they meet as
 * a ListError, or None. Types in the table of old kinds may hold known groups alone, while for
 * others just the groups with a rule here are tested. Beside the checks stand functions that
 * rewrite a list in place, such as takeLastGroups and faultOfForeignNames, so these need a list of
 * the caller's own. Names are looked up in the current drawing, which must be there.
 */
#include "scripting/private/list_checks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/layout/layouts.h"
#include "database/open_objects.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/usual_sizes.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbMlineStyle.h"
#include "input/symbol_request.h"
#include "runtime/ZrRxClass.h"
#include "scripting/message_names.h"
#include "scripting/object_lists.h"
#include "scripting/private/named_objects.h"

namespace
{

constexpr int extendedData = -3, firstOfPrograms = 1000, classMark = 100;

// `needed` are the groups without which a new object is refused, `others` those that it may have.
// What isCommonGroup knows needs no place in either.
struct OldKind {
    const wchar_t* type;
    std::initializer_list<int> needed, others;
};

#define ZR_LIST(...)                                                                                         \
    {                                                                                                        \
        __VA_ARGS__                                                                                          \
    }
const OldKind* findOldKind(const ZrString& type)
{
    // Each row of the table gives its codes in parentheses, so that their commas don't part the
    // arguments of the macro: `ZR_LIST (10, 40)` becomes `{10, 40}`. Being static, the rows also
    // keep the arrays behind their initializer lists alive.
    static const OldKind kinds[] = {
#define ZR_OLD_KIND(type, needed, others) {type, ZR_LIST needed, ZR_LIST others},
#include "scripting/private/old_kinds.inc"
#undef ZR_OLD_KIND
    };
    const auto* const found =
        std::ranges::find_if(kinds, [&](const OldKind& kind) { return type.equalsNoCase(kind.type); });
    // Null means that the type isn't in the table, and callers then skip the checks that need to
    // know all its groups.
    return found == std::end(kinds) ? nullptr : found;
}
#undef ZR_LIST

bool isOneOf(std::span<const int> codes, int code)
{
    return std::ranges::find(codes, code) != codes.end();
}

bool hasRecord(SymUtil::symEnumType kind, const wchar_t* name)
{
    ZrDbObjectId id;
    return name && SymUtil::getSymbolId(kind, name, id, curDwg) == Zorv::eOk;
}

// What a layout shows isn't for other spaces: it might be among them.
bool hasBlock(const wchar_t* name)
{
    ZrDbObjectId id;
    if (!name || SymUtil::getSymbolId(SymUtil::kBlock, name, id, curDwg) != Zorv::eOk)
        return false;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return block && !block->isLayout();
}

bool hasMlineStyle(const ZrString& name)
{
    // STANDARD passes even where the drawing has no such style.
    return name.equalsNoCase(L"STANDARD") || !mlStyleNamed(*curDwg, name).isNull();
}

bool isTag(const ZrString& text)
{
    return !text.empty() && text.find(L' ') == ZrString::npos;
}

bool hasLayout(const wchar_t* name)
{
    // The layout comes back open, so it has to be closed again here, whatever the caller wants to
    // know.
    ZrDbLayout* const layout = name ? zrdbLayoutManager()->findLayoutNamed(name, curDwg) : nullptr;
    return layout && layout->close() == Zorv::eOk;
}

bool isSize(double value)
{
    // Infinite values and those that aren't numbers are refused along with 0 and less.
    return std::isfinite(value) && value > 0;
}

double lengthOf(const resbuf& direction)
{
    const auto* const at = direction.value.pointValue;
    return std::hypot(at[0], at[1], at[2]);
}

// Tests groups that mean the same for each entity, whatever its type. What has no rule here
// passes; faultOf asks faultOfOwn next.
int faultOfCommon(const resbuf& item)
{
    constexpr int lastColour = 256;
    switch (item.restype) {
    case 6:
        return hasRecord(SymUtil::kLinetype, item.value.stringValue) ? ListError::None : ListError::Linetype;
    case 8:
        // A layer that isn't there yet passes if its name would do for a new one. Linetypes have
        // to be there.
        return hasRecord(SymUtil::kLayer, item.value.stringValue) || mayBeNewName(item.value.stringValue)
                   ? ListError::None
                   : ListError::Layer;
    case 48: return isSize(item.value.realValue) ? ListError::None : ListError::Size;
    case 62:
        // 0 and 256 are allowed for entities, so 257 or -1 is a fault. Layers have another range,
        // see faultOfLayer.
        return item.value.shortValue >= 0 && item.value.shortValue <= lastColour ? ListError::None
                                                                                 : ListError::Colour;
    case 210: return lengthOf(item) > 0 ? ListError::None : ListError::Direction;
    case 410: return hasLayout(item.value.stringValue) ? ListError::None : ListError::NoSuchName;
    default: return ListError::None;
    }
}

// Tests groups whose meaning depends on the type: 40 is a height for texts and a radius for
// circles, but may be anything for others. Such groups pass for types that aren't named here.
int faultOfOwn(const resbuf& item, const ZrString& type, ListUse use)
{
    const auto is = [&](const wchar_t* other) { return type.equalsNoCase(other); };
    const bool isText = is(L"TEXT") || is(L"ATTDEF") || is(L"ATTRIB");
    switch (item.restype) {
    case 2:
        if (is(L"INSERT") && !hasBlock(item.value.stringValue))
            return ListError::NoSuchName;
        if (is(L"MLINE") && !hasMlineStyle(item.value.stringValue))
            return ListError::NoSuchName;
        // Only new attributes are held to this, so that an old one whose tag has a space can still
        // be changed by its list.
        return use == ListUse::New && (is(L"ATTDEF") || is(L"ATTRIB")) && !isTag(item.value.stringValue)
                   ? ListError::Text
                   : ListError::None;
    case 3:
        return !(is(L"DIMENSION") || is(L"LEADER") || is(L"TOLERANCE")) ||
                       hasRecord(SymUtil::kDimStyle, item.value.stringValue)
                   ? ListError::None
                   : ListError::NoSuchName;
    case 7:
        return !(isText || is(L"MTEXT")) || hasRecord(SymUtil::kTextStyle, item.value.stringValue)
                   ? ListError::None
                   : ListError::TextStyle;
    case 40:
        return (isText || is(L"CIRCLE") || is(L"ARC")) && !isSize(item.value.realValue) ? ListError::Size
                                                                                        : ListError::None;
    case 41:
        if ((isText || is(L"HATCH")) && !isSize(item.value.realValue))
            return ListError::Size;
        // Goes on to the scales of an INSERT, which 41, 42 and 43 share.
        [[fallthrough]];
    case 42:
    case 43:
        // Written with a negation so that a value that isn't a number fails, too. A width of 0 is
        // allowed.
        if (item.restype == 43 && is(L"LWPOLYLINE") && !(item.value.realValue >= 0))
            return ListError::Size;
        // The sign is dropped since a negative scale mirrors the symbol: -1 passes, 0 doesn't.
        return is(L"INSERT") && !isSize(std::fabs(item.value.realValue)) ? ListError::Size : ListError::None;
    default: return ListError::None;
    }
}

// Without a row in the table nothing is tested, so null for `kind` gives None.
int faultOfNew(const resbuf* list, const OldKind* kind)
{
    constexpr double tolerance = 1e-6;
    for (const int code : kind ? kind->needed : std::initializer_list<int>())
        if (!itemOf(list, code))
            return ListError::Missing;
    const resbuf* const normal = kind ? itemOf(list, 210) : nullptr;
    // faultOfCommon has only made sure that the direction isn't 0. A new object needs a normal of
    // length 1: (0, 0, 2) has length 2 and is refused, while a rounding error of up to 1e-6
    // passes.
    return normal && std::fabs(lengthOf(*normal) - 1) > tolerance ? ListError::Direction : ListError::None;
}

// Without them there would be nothing to see, or only what nobody has asked for.
bool lacksContents(const resbuf* list, const ZrString& type)
{
    const auto countOf = [&](int code) {
        int count = 0;
        // Stops at the extended data, whose groups don't count as contents.
        for (const resbuf* item = list; item && item->restype != extendedData; item = item->next)
            count += item->restype == code;
        return count;
    };
    // Each row asks for a number of groups of one code, and a type with several rows has to
    // satisfy them all: a WIPEOUT needs both an 11 and a 12.
    static constexpr struct {
        const wchar_t* type;
        int code, fewest;
    } rules[] = {{L"LWPOLYLINE", 10, 2}, {L"LEADER", 10, 2}, {L"MTEXT", 1, 1},    {L"TOLERANCE", 1, 1},
                 {L"IMAGE", 340, 1},     {L"MESH", 10, 3},   {L"WIPEOUT", 11, 1}, {L"WIPEOUT", 12, 1}};
    if (std::ranges::any_of(rules, [&](const auto& rule) {
            return type.equalsNoCase(rule.type) && countOf(rule.code) < rule.fewest;
        }))
        return true;
    if (!type.equalsNoCase(L"DIMENSION"))
        return false;
    constexpr int kindMask = 15, diameter = 3, radius = 4;
    const resbuf* const flags = itemOf(list, 70);
    // The low four bits tell the kind, the higher ones are flags of their own: 163 is 128 + 32 +
    // 3, so the mask leaves 3, a diameter. Without a group 70 the kind is 0.
    const int kind = flags ? flags->value.shortValue & kindMask : 0;
    const bool isOfRound = kind == diameter || kind == radius;
    // All dimensions need 10. Those of diameters and radii need 15 as well, the others both 13 and
    // 14.
    return !itemOf(list, 10) || (isOfRound ? !itemOf(list, 15) : !itemOf(list, 13) || !itemOf(list, 14));
}

// A copy of a list that can be added to. New groups go behind the last ordinary one but before
// extended data and the groups of programs, for most checks here stop reading at these. The list
// must have at least one item, since `m_end` has to point to one.
class NewItems
{
public:
    explicit NewItems(const resbuf* list) : m_list(zrutCopyRb(list))
    {
        m_end = m_list.get();
        while (m_end->next && m_end->next->restype != extendedData && m_end->next->restype < firstOfPrograms)
            m_end = m_end->next;
    }

    // The type of the value chooses the member of the union that is written, so it has to suit the
    // code. That is why callers cast to short where a group holds one.
    void add(int code, const ZrString& text) { next(code)->stringValue = strsave(text); }
    void add(int code, double value) { next(code)->realValue = value; }
    void add(int code, short value) { next(code)->shortValue = value; }
    // The bits stay as they are: a value above 2147483647 is stored as a negative number.
    void add(int code, std::uint32_t value) { next(code)->longValue = static_cast<std::int32_t>(value); }
    ValueList take() { return std::move(m_list); }

private:
    zds_u_val* next(int code)
    {
        resbuf* const item = zrutNewRb(code);
        // Linked in between `m_end` and what followed it, so groups that are added one after
        // another keep their order and the tail stays last.
        item->next = m_end->next;
        m_end->next = item;
        m_end = item;
        return &item->value;
    }

    ValueList m_list;
    resbuf* m_end;
};

} // namespace

// Makes the members of the group those that the list names with 340. If it has A, B and C and the
// list names B and D, then A and C are removed, and B and D appended. A list without any 340
// empties the group. Names that lead to no object are passed over.
void setListedMembers(ZrDbGroup& group, const resbuf* list)
{
    constexpr int memberCode = 340;
    ZrDbObjectIdArray listed, present, others;
    for (const resbuf* item = itemOf(list, memberCode); item; item = itemOf(item->next, memberCode))
        if (ZrDbObjectId id; zrdbGetObjectId(id, item->value.nameValue) == Zorv::eOk)
            listed.append(id);
    group.allEntityIds(present);
    // Collected first and removed in one go, so that the group doesn't change while its members
    // are looked through.
    for (const ZrDbObjectId member : present)
        if (!listed.contains(member))
            others.append(member);
    group.remove(others);
    group.append(listed);
}

// Groups that faultOf and faultOfStrangers accept for all old kinds, without their being in the
// table.
bool isCommonGroup(int code)
{
    static constexpr int codes[] = {-1,  0,   5,   6,   8,   38,  48,  60,  62,  66,  67,  100, 102, 105,
                                    284, 330, 347, 348, 360, 370, 380, 390, 410, 420, 430, 440, 480, 481};
    return isOneOf(codes, code);
}

// Gives the first item with the code, or null, also for an empty list. It looks through the whole
// chain, past inner objects and extended data. To find the next one, callers go on with
// `item->next`.
const resbuf* itemOf(const resbuf* list, int code)
{
    while (list && list->restype != code)
        list = list->next;
    return list;
}

namespace
{
using Groups = std::map<int, std::vector<resbuf*>>; // by their codes, each in the order of the list

constexpr int ofEntities[] = {6, 8, 48, 60, 62, 370, 420, 430, 440}; // no object inside of one has them

// What a program appends belongs to the object, also where the list ends with another one inside of it.
void takeOutOfInner(resbuf* list)
{
    constexpr int columnHeight = 46; // each column may have its own
    // Ends at the item before the mark, or at the last one when there is no mark; then the loop
    // below has nothing to do.
    while (list && list->next && list->next->restype != innerObjectCode)
        list = list->next;
    std::set<int> inner;
    for (resbuf* last = list ? list->next : nullptr; last && last->next &&
                                                     last->next->restype != extendedData &&
                                                     last->next->restype < firstOfPrograms;) {
        resbuf* const item = last->next;
        if (isOneOf(ofEntities, item->restype) ||
            (item->restype != columnHeight && !inner.insert(item->restype).second)) {
            last->next = item->next;
            item->next = list->next;
            // `list` moves on to the item just placed, so that several keep the order in which
            // they were appended.
            list = list->next = item;
        } else
            last = item;
    }
}

// Groups by code what belongs to the object itself: nothing from braces, inner objects, extended
// data or programs. Codes of 0 and less are left out as well, so takeLastGroups never touches the
// type or the name.
Groups ownGroups(resbuf* list)
{
    constexpr int braces = 102;
    Groups groups;
    bool isInBraces = false; // there stands what others keep with the object
    for (resbuf* item = list; item && item->restype != extendedData && item->restype != innerObjectCode &&
                              item->restype < firstOfPrograms;
         item = item->next)
        if (item->restype == braces)
            isInBraces = !ZrString(item->value.stringValue).equalsNoCase(L"}");
        else if (!isInBraces && item->restype > 0)
            groups[item->restype].push_back(item);
    return groups;
}

// Others may stand in a list several times on purpose.
bool isSingleGroup(int code, const ZrString& type, const Groups& groups)
{
    static constexpr int ofPlace[] = {5, 67, classMark, 330, 360, 410};
    static constexpr const wchar_t* plain[] = {L"DIMENSION", L"ELLIPSE",   L"XLINE",
                                               L"RAY",       L"TOLERANCE", L"LAYER",
                                               L"STYLE",     L"DIMSTYLE",  L"BLOCK_RECORD"};
    static const struct {
        const wchar_t* type;
        std::vector<int> codes;
    } others[] = {{L"LWPOLYLINE", {38, 39, 70}},
                  {L"MTEXT", {1, 7, 10, 11, 40, 41, 44, 50, 71, 72, 73}},
                  {L"HATCH", {2, 41, 52}}};
    const auto is = [&](const wchar_t* name) { return type.equalsNoCase(name); };
    // Comes first, since the next test would say yes to every code of an old kind.
    if (isOneOf(ofPlace, code))
        return false;
    if (findOldKind(type) || std::ranges::any_of(plain, is))
        return true;
    if (is(L"TABLE") || is(L"MULTILEADER")) // their parts have colors, too
        return code == 8;
    if (is(L"MTEXT") && code == 1 && groups.contains(3)) // the end of a long text
        return false;
    return isOneOf(ofEntities, code) || std::ranges::any_of(others, [&](const auto& row) {
               return is(row.type) && isOneOf(row.codes, code);
           });
}

ValueList copyOf(const resbuf& item)
{
    resbuf single = item;
    // Cut off from its neighbours, else the whole rest of the list would be copied with it.
    single.next = nullptr;
    return ValueList(zrutCopyRb(&single));
}

} // namespace

// Brings the name to the front and the type behind it, with the others in their old order: 8, -1,
// 0 becomes -1, 0, 8. Lists without a name, or with no type after it, stay as they are.
void beginWithName(resbuf* list)
{
    constexpr int type = 0, name = -1;
    if (!itemOf(itemOf(list, name), type)) // such as a list that runs backwards
        return;
    // The type goes first so that the name, moved after it, ends up before it.
    for (const int code : {type, name})
        if (auto* const own = const_cast<resbuf*>(itemOf(list, code)))
            for (resbuf* each = list; each != own; each = each->next) {
                // Swapping each item in turn with `own` shifts the contents by one: A, B, T
                // becomes T, B, A and then T, A, B. The items themselves stay where they are, so
                // the caller's pointer to the first remains valid.
                std::swap(each->restype, own->restype);
                std::swap(each->value, own->value);
            }
}

// Programs often change an object by appending a group instead of replacing it. Where a code is
// single, the earlier items get the value of the last: 62 with 1 and later 62 with 3 become twice
// 3, and it no longer matters which one is read. Nothing is removed from the list.
void takeLastGroups(resbuf* list)
{
    // Has to come first, for ownGroups stops at an inner object and wouldn't see what was appended
    // behind it.
    takeOutOfInner(list);
    const resbuf* const type = itemOf(list, 0);
    const Groups groups = type ? ownGroups(list) : Groups();
    for (const auto& [code, all] : groups)
        if (all.size() > 1 && isSingleGroup(code, type->value.stringValue, groups))
            for (resbuf* const each : all)
                if (each != all.back())
                    std::swap(each->value, copyOf(*all.back())->value);
}

const resbuf* lastItemOf(const resbuf* list, int code)
{
    const resbuf* last = nullptr;
    while ((list = itemOf(list, code))) {
        last = list;
        list = list->next;
    }
    return last;
}

// 67 and 410 both say where an object belongs, and the later one in the list counts, whichever it
// is. takeLastGroups leaves these two alone.
const resbuf* listedPlace(const resbuf* list)
{
    const resbuf* place = nullptr;
    for (; list && list->restype != extendedData; list = list->next)
        if (list->restype == 67 || list->restype == 410)
            place = list;
    return place;
}

// Checks the list of an entity, first group by group, then as a whole if it is to become a new
// one, and its extended data last. The first fault ends it, so faults of single groups come before
// missing ones.
int faultOf(const resbuf* list, const ZrString& type, ListUse use)
{
    const OldKind* const kind = findOldKind(type);
    // A list with class marks may hold groups that the table doesn't have, so unknown ones are let
    // through there.
    const bool knowsAllGroups = kind && !itemOf(list, classMark);
    for (const resbuf* item = list; item && item->restype != extendedData &&
                                    item->restype != innerObjectCode && item->restype < firstOfPrograms;
         item = item->next) {
        int fault = faultOfCommon(*item);
        if (fault == ListError::None)
            fault = faultOfOwn(*item, type, use);
        if (fault != ListError::None)
            return fault;
        const int code = item->restype;
        if (knowsAllGroups && !isCommonGroup(code) && !isOneOf(kind->needed, code) &&
            !isOneOf(kind->others, code)) {
            // Said here, since the code is known only here; the caller gets just the kind of
            // fault.
            say(Message::UnknownGroup, code);
            return ListError::UnknownGroup;
        }
    }
    const resbuf* const data = itemOf(list, extendedData);
    int fault = use == ListUse::New ? faultOfNew(list, kind) : ListError::None;
    if (fault == ListError::None && use == ListUse::New && lacksContents(list, type))
        fault = ListError::Missing;
    return fault == ListError::None && data ? faultOfExtendedData(data->next) : fault;
}

static int faultOfLayer(const resbuf* list)
{
    constexpr int lastColour = 255; // below 0 for a layer that is off
    const resbuf *const linetype = itemOf(list, 6), *const colour = itemOf(list, 62);
    if (linetype && !hasRecord(SymUtil::kLinetype, linetype->value.stringValue))
        return ListError::Linetype;
    // The sign only tells whether the layer is on, so -7 is as good as 7. Neither 0 nor 256 will
    // do for a layer, though both do for entities. Without a colour, 1 stands in and passes.
    const int number = colour ? std::abs(colour->value.shortValue) : 1;
    return number >= 1 && number <= lastColour ? ListError::None : ListError::Colour;
}

// Users can't type such a name either: "site|walls" would pass for a layer of a reference.
static bool isRefusedAsNew(const resbuf* name, const ZrString& type)
{
    const bool isOfProgram = type.equalsNoCase(L"APPID") || type.equalsNoCase(L"VPORT"); // "*Active"
    return !isOfProgram && !mayBeNewName(name->value.stringValue);
}

// Checks the list of a symbol record or other object without graphics. `present` is the record
// that the list will change, or null for a new one. A list without a type gets no further than the
// tests of its name.
int faultOfRecord(const resbuf* list, const ZrDbSymbolTableRecord* present)
{
    const resbuf *const type = itemOf(list, 0), *const name = itemOf(list, 2);
    const auto is = [&](const wchar_t* other) {
        return type && ZrString(type->value.stringValue).equalsNoCase(other);
    };
    const bool isNamed = name && name->value.stringValue && *name->value.stringValue;
    const bool isRecord = present || whatIsInThisResbufChain(list) == ListContents::SymbolRecord;
    // Only a new record has to bring its name; one that is there keeps what it has.
    if (isRecord && !isNamed && !present)
        return ListError::Missing;
    // A record may keep a name that would be refused as new, so only a different one is tested.
    if (isRecord && isNamed && !(present && present->getName() == name->value.stringValue) &&
        isRefusedAsNew(name, present ? zrdbTypeName(*present) : ZrString(type->value.stringValue)))
        return ListError::NoSuchName;
    if (is(L"LAYER"))
        return faultOfLayer(list);
    const resbuf *const height = itemOf(list, 40), *const width = itemOf(list, 41);
    const bool isStyle = is(L"STYLE"); // whose height may be 0: then each text has its own
    if (!isStyle && !is(L"VIEW"))
        return ListError::None;
    const bool isHigh =
        !height || isSize(height->value.realValue) || (isStyle && height->value.realValue == 0);
    // For styles and views alike, a width that is given must be above 0, and one that is left out
    // passes.
    return isHigh && (!width || isSize(width->value.realValue)) ? ListError::None : ListError::Size;
}

// Lists that programs have got hold more than those of new objects.
int faultOfStrangers(const ZrDbObject& object, const resbuf* list)
{
    const OldKind* const kind = findOldKind(zrdbTypeName(object));
    ValueList own;
    for (const resbuf* item = list; kind && item && item->restype != extendedData; item = item->next) {
        const int code = item->restype;
        if (code < 0 || isCommonGroup(code) || isOneOf(kind->needed, code) || isOneOf(kind->others, code))
            continue;
        // Fetched once, at the first group that is in doubt; most lists don't need it.
        if (!own)
            own = zrdbFieldList(object);
        if (!itemOf(own.get(), code)) {
            say(Message::UnknownGroup, code);
            return ListError::UnknownGroup;
        }
    }
    return ListError::None;
}

// Looks for names of objects from another drawing. An owner from there, outside of braces and
// before the first class mark, shows that the list was read from an object of that drawing: from
// then on such names are set to 0. Before that they are a fault, unless they stand in braces. The
// order of the groups thus matters, and the list is changed.
int faultOfForeignNames(resbuf* list)
{
    constexpr int ownerCode = 330, markCode = 102;
    bool isAttached = false, isCopy = false, hasClass = false;
    for (resbuf* item = list; item && item->restype != extendedData; item = item->next) {
        hasClass |= item->restype == classMark;
        // Each 102 turns this over: the first opens the braces, the next closes them.
        if (item->restype == markCode)
            isAttached = !isAttached;
        ZrDbObjectId id;
        const bool isName = item->restype > 0 && zrutValueKind(item->restype) == ValueKind::Name;
        if (!isName || zrdbGetObjectId(id, item->value.nameValue) != Zorv::eOk || !isOfOtherDrawing(id))
            continue;
        isCopy |= item->restype == ownerCode && !isAttached && !hasClass;
        if (!isCopy && !isAttached)
            return ListError::ForeignName;
        item->value.nameValue[0] = item->value.nameValue[1] = 0;
    }
    return ListError::None;
}

// Returns a copy of the list in which the drawing's current settings fill in what the program left
// out. What the list does give is kept, and what equals the default, such as a colour by layer,
// isn't added.
ValueList withCurrentProperties(const resbuf* list, const ZrString& type)
{
    NewItems items(list);
    constexpr short onSheet = 1;
    const auto isFree = [&](int code) { return !itemOf(list, code); };
    // Either group already names a place, so one is added only when both are missing and the user
    // works outside of model space.
    if (isFree(67) && isFree(410) && workedSpaceId() != curDwg->modelSpaceId())
        items.add(67, onSheet);
    if (isFree(8))
        items.add(8, ZrDbSymbolUtilities::getSymbolName(curDwg->clayer()));
    if (isFree(6) && curDwg->celtype() != curDwg->byLayerLinetype())
        items.add(6, ZrDbSymbolUtilities::getSymbolName(curDwg->celtype()));
    // The three groups tell one colour together, so a single one of them in the list keeps all the
    // current ones out. A true colour gets 420 besides its index, one from a colour book 430 as
    // well.
    if (const ZrCmColor color = curDwg->cecolor();
        isFree(62) && isFree(420) && isFree(430) && !color.isByLayer()) {
        items.add(62, color.colorIndex());
        if (color.isByRGB())
            items.add(420, color.getRGB());
        if (color.hasNames())
            items.add(430, color.dictionaryKey());
    }
    if (isFree(48))
        items.add(48, curDwg->celtscale());
    if (isFree(370))
        items.add(370, static_cast<short>(curDwg->celweight()));
    // Added only for types whose row in the table allows it, else faultOf would have refused the
    // same group.
    if (const OldKind* const kind = findOldKind(type); kind && isFree(39) && isOneOf(kind->others, 39))
        items.add(39, curDwg->thickness());
    if (isFree(40) && type.equalsNoCase(L"MTEXT"))
        items.add(40, zr::heightOfNewTexts(*curDwg));
    return items.take();
}
