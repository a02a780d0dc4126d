/*
 * Turns values of list programs into chains of resbuf items and back, in two forms. The plain form
 * marks nested lists with ListBegin, Dot and ListEnd: listFrom and valueAt read it by calling each
 * other, and addTo writes it. The other form describes objects, one item for a group: groupsOf
 * makes pairs of code and value from it, and typedGroups checks such pairs and builds the items
 * again. Both directions share the rules for points and names. typedList, typedItems and
 * typedGroups give null at the first value that they can't write, not half a list.
 */
#include "listprograms/list_values.h"

#include <cstdlib>
#include <cwchar>
#include <limits>

#include "scripting/selection_sets.h"

using zr::lisp::Items;
using zr::lisp::Kind;
using zr::lisp::ListBuilder;
using zr::lisp::Value;

// --- Names ---

NamedThing::~NamedThing()
{
    if (type == RTPICKS)
        zredSSFree(&name);
}

ZrString NamedThing::description() const
{
    return ZrString::format(type == RTPICKS ? L"<Selection set: %llx>" : L"<Entity name: %llx>",
                            static_cast<unsigned long long>(name[0]));
}

bool NamedThing::isEqual(const Foreign& other) const
{
    // Two values made separately for one object are equal, because the names are compared and not
    // the wrappers. The type must match too.
    const auto* const named = dynamic_cast<const NamedThing*>(&other);
    return named && named->type == type && named->name == name;
}

// Each call makes a wrapper of its own. With RTPICKS that wrapper frees the set when it goes, so a
// set must be wrapped once and the Value passed on from there.
Value valueOf(const zds_name& name, short type)
{
    return {Kind::Foreign, new NamedThing(name, type)};
}

// The pointer leads into the wrapper that the value holds. Use it only while that value lives.
const zds_name* nameOf(const Value& value, short type)
{
    const auto* const named =
        value.kind() == Kind::Foreign ? dynamic_cast<const NamedThing*>(value.object()) : nullptr;
    return named && named->type == type ? &named->name : nullptr;
}

// --- Points ---

Value pointValue(const double* point)
{
    ListBuilder numbers;
    for (int i = 0; i < 3; ++i)
        numbers.add(point[i]);
    return numbers.take();
}

// Numbers are written as they are read, so a refused value may already have changed the point:
// (1.0 2.0 "A") sets X and Y and then gives false. One number alone is too few, a fourth element
// too many.
bool takePoint(const Value& value, double* point)
{
    int count = 0;
    for (const Value& each : Items(value)) {
        if (count == 3 || !each.isNumber())
            return false;
        point[count++] = each.number();
    }
    return count >= 2;
}

// --- Values ---

namespace
{
// Programs see bytes as text, two hexadecimal digits each, so that they can hand them back.
constexpr const wchar_t* digits = L"0123456789ABCDEF";

Value textOf(const zds_binary& bytes)
{
    ZrString text;
    for (int i = 0; i < bytes.length; ++i) {
        // A plain char may be negative, and the shift would then give an index before the first
        // digit. Byte 0x3A gives 3 and 10, so "3A".
        const auto byte = static_cast<unsigned char>(bytes.bytes[i]);
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return {text.c_str()};
}

bool takeBytes(const Value& value, zds_binary& bytes)
{
    // What is no text becomes "?", whose odd length lets the test below refuse it. Small letters
    // are accepted as well.
    const ZrString text = value.kind() == Kind::Text ? ZrString(value.text()).makeUpper() : L"?";
    const std::size_t size = text.size() / 2;
    // The length is kept in a short, which limits the size. All tests come before the allocation,
    // so a refused text leaves the bytes untouched.
    if (text.size() % 2 || size > std::numeric_limits<short>::max() ||
        text.find_first_not_of(digits) != ZrString::npos)
        return false;
    bytes = {static_cast<short>(size), static_cast<char*>(std::malloc(size + 1))};
    const auto valueOf = [](wchar_t digit) { return std::wcschr(digits, digit) - digits; };
    for (std::size_t i = 0; i < size; ++i)
        bytes.bytes[i] = static_cast<char>(valueOf(text[2 * i]) << 4 | valueOf(text[2 * i + 1]));
    return true;
}

// One item without regard to its neighbours; the marks of lists are handled by valueAt. Only
// RTPOINT gives two numbers, other points give three. An RTPICKS item yields a wrapper that frees
// the set later, so converting the same item twice would make two owners.
Value single(const resbuf& item)
{
    const auto& value = item.value;
    switch (zrutValueKind(item.restype)) {
    case ValueKind::Real: return value.realValue;
    case ValueKind::Point:
        return item.restype == RTPOINT ? Value(value.pointValue[0], Value(value.pointValue[1], {}))
                                       : pointValue(value.pointValue);
    case ValueKind::Short: return std::int32_t{value.shortValue};
    case ValueKind::Long: return value.longValue;
    case ValueKind::Int64: return static_cast<double>(value.int64Value);
    case ValueKind::Text: return value.stringValue ? Value(value.stringValue) : Value(L"");
    case ValueKind::Name: return valueOf(value.nameValue, item.restype == RTPICKS ? RTPICKS : RTENAME);
    case ValueKind::Bytes: return textOf(value.binaryValue);
    default: return {};
    }
}

Value valueAt(const resbuf*& item, const zr::lisp::Interpreter& interpreter);

// Reads up to the ListEnd that closes this list and leaves the item there, so that the loop of the
// caller steps over it. After a Dot the next value becomes the tail instead of an element: "A",
// Dot, 1 gives ("A" . 1).
Value listFrom(const resbuf*& item, const zr::lisp::Interpreter& interpreter)
{
    ListBuilder values;
    for (bool isRest = false; item && item->restype != ItemType::ListEnd; item = item->next) {
        if (item->restype == ItemType::Dot) {
            isRest = true;
            continue;
        }
        const Value value = valueAt(item, interpreter);
        isRest ? values.end(value) : values.add(value);
        // A nested list without its ListEnd has used up the chain. The step of the loop would then
        // follow a null pointer.
        if (!item)
            break;
    }
    return values.take();
}

Value valueAt(const resbuf*& item, const zr::lisp::Interpreter& interpreter)
{
    if (item->restype == ItemType::ListBegin) {
        item = item->next;
        return listFrom(item, interpreter);
    }
    return item->restype == ItemType::True ? interpreter.truth(true) : single(*item);
}

bool isPoint(const Value& value)
{
    double ignored[3];
    return takePoint(value, ignored);
}

// Each level of parentheses is a further call of addTo, so this bounds the use of the stack.
// Elements side by side are handled in a loop and don't count.
constexpr int deepestNesting = 1000;

// Appends one value, with all that is nested in it. After false the list may hold a part of the
// value, so callers must give up the whole list.
bool addTo(ValueListBuilder& list, const Value& value, int depth = 0)
{
    switch (value.kind()) {
    case Kind::Nil: list.add(zrutNewRb(ItemType::Nil)); return true;
    case Kind::Integer: list.add(zrutBuildList(RTLONG, value.integer(), 0)); return true;
    case Kind::Real: list.add(zrutBuildList(RTREAL, value.number(), 0)); return true;
    case Kind::Text: list.add(zrutBuildList(RTSTR, value.text().c_str(), 0)); return true;
    case Kind::Symbol: // modules know no other one, and would take each for "yes"
        if (value.symbol()->name != L"T")
            return false;
        list.add(zrutNewRb(ItemType::True));
        return true;
    case Kind::Foreign:
        for (const short type : {RTENAME, RTPICKS})
            if (const zds_name* const name = nameOf(value, type)) {
                list.add(zrutBuildList(type, name, 0));
                return true;
            }
        return false;
    case Kind::Pair: break;
    default: return false;
    }
    // Must come before the parentheses are written: a list of two or three numbers leaves as a
    // single point item. (1.0 2.0) becomes one RTPOINT, (1.0 2.0 3.0) one RT3DPOINT, but four
    // numbers become a list.
    if (isPoint(value)) {
        double point[3] = {};
        takePoint(value, point);
        list.add(zrutBuildList(value.rest().rest().isNil() ? RTPOINT : RT3DPOINT, point, 0));
        return true;
    }
    list.add(zrutNewRb(ItemType::ListBegin));
    Value rest = value;
    for (; rest.isPair(); rest = rest.rest())
        if (depth > deepestNesting || !addTo(list, rest.first(), depth + 1))
            return false;
    // The loop ends at the first tail that is no pair. If that isn't nil the list was dotted: ("A"
    // . 1) is written as ListBegin, "A", Dot, 1, ListEnd, the order that listFrom expects.
    if (!rest.isNil()) {
        list.add(zrutNewRb(ItemType::Dot));
        if (!addTo(list, rest, depth + 1))
            return false;
    }
    list.add(zrutNewRb(ItemType::ListEnd));
    return true;
}
} // namespace

Value valueOf(const resbuf* list, const zr::lisp::Interpreter& interpreter)
{
    const Value values = listFrom(list, interpreter);
    // A single item is returned bare, without a list around it.
    return values.rest().isNil() ? values.first() : values;
}

ValueList typedList(const Value& value)
{
    ValueListBuilder list;
    return addTo(list, value) ? list.take() : nullptr;
}

ValueList typedItems(const Value& items)
{
    ValueListBuilder list;
    for (const Value& each : Items(items))
        if (!addTo(list, each))
            return nullptr;
    return list.take();
}

ValueList typedTexts(const Value& texts)
{
    ValueListBuilder list;
    // Other elements are skipped, not refused as in typedItems.
    for (const Value& each : Items(texts))
        if (each.kind() == Kind::Text)
            list.add(zrutBuildList(RTSTR, each.text().c_str(), 0));
    return list.take();
}

// --- Objects ---

namespace
{
constexpr short ExtendedData = -3, Application = 1001;

// From the name of an application up to the next.
Value extendedDataOf(const resbuf* item)
{
    // Expects to stand on the item with the name of an application. That name goes in bare, the
    // items after it as pairs: 1001 "APP", 1000 "text" gives ("APP" (1000 . "text")). The inner
    // loop stops at the next 1001 or at the end, and so moves the outer one on.
    ListBuilder applications;
    while (item) {
        ListBuilder data;
        data.add(single(*item));
        for (item = item->next; item && item->restype != Application; item = item->next)
            data.add(Value(Value(std::int32_t{item->restype}), single(*item)));
        applications.add(data.take());
    }
    return applications.take();
}

// Takes reals too and cuts off their fraction: 2.7 becomes 2. The range is tested before the cast,
// as the result of a cast that doesn't fit is undefined; for a short, 40000 is refused and the
// place keeps its content.
template <class Whole> bool takeWhole(const Value& value, Whole& place)
{
    const bool fits = value.isNumber() && value.number() >= std::numeric_limits<Whole>::lowest() &&
                      value.number() <= static_cast<double>(std::numeric_limits<Whole>::max());
    if (fits)
        place = static_cast<Whole>(value.number());
    return fits;
}

// The code of a group fixes the kind, and the value has to suit it; nothing is turned into text or
// the other way round. Names must be those of objects, as a selection set can't stand in a group.
bool takeContent(const Value& value, ValueKind kind, zds_u_val& content)
{
    switch (kind) {
    case ValueKind::Real: content.realValue = value.isNumber() ? value.number() : 0; return value.isNumber();
    case ValueKind::Point: return takePoint(value, content.pointValue);
    case ValueKind::Short: return takeWhole(value, content.shortValue);
    case ValueKind::Long: return takeWhole(value, content.longValue);
    case ValueKind::Int64: return takeWhole(value, content.int64Value);
    case ValueKind::Text:
        return value.kind() == Kind::Text &&
               zrutNewString(value.text(), content.stringValue) == ListStatus::Normal;
    case ValueKind::Name:
        if (const zds_name* const name = nameOf(value, RTENAME)) {
            content.nameValue = *name;
            return true;
        }
        return false;
    case ValueKind::Bytes: return takeBytes(value, content.binaryValue);
    default: return false;
    }
}

// (code . value), points as (code x y z)
resbuf* typedGroup(const Value& pair)
{
    // The rest of the pair is the value in both spellings: "0" in (8 . "0"), and the list (1.0 2.0
    // 0.0) in (10 1.0 2.0 0.0). The item belongs to the ValueList until its content has been
    // accepted; after release the caller owns it.
    if (!pair.isPair() || pair.first().kind() != Kind::Integer)
        return nullptr;
    const auto code = static_cast<short>(pair.first().integer());
    ValueList item(zrutNewRb(code));
    return takeContent(pair.rest(), zrutValueKind(code), item->value) ? item.release() : nullptr;
}

// Undoes extendedDataOf: the bare name is paired with 1001 again, so that it passes the same
// checks as any other group. The item -3 comes first, and sizeOfData relies on that.
bool addExtendedData(ValueListBuilder& list, const Value& applications)
{
    list.add(zrutNewRb(ExtendedData));
    for (const Value& data : Items(applications)) {
        resbuf* const application = typedGroup(Value(Value(std::int32_t{Application}), data.first()));
        if (!application)
            return false;
        list.add(application);
        for (const Value& pair : Items(data.rest())) {
            resbuf* const item = typedGroup(pair);
            if (!item)
                return false;
            list.add(item);
        }
    }
    return true;
}
} // namespace

// Their vertices have two coordinates: programs append the height, which stands in a group of its own.
static bool hasFlatVertices(const resbuf* list)
{
    // The first group 0 names the kind of object and decides; later ones aren't looked at.
    for (; list; list = list->next)
        if (list->restype == 0)
            return list->value.stringValue && std::wcscmp(list->value.stringValue, L"LWPOLYLINE") == 0;
    return false;
}

Value groupsOf(const resbuf* list)
{
    constexpr short vertex = 10;
    const bool isFlat = hasFlatVertices(list);
    ListBuilder groups;
    for (; list; list = list->next) {
        const Value code(std::int32_t{list->restype});
        if (list->restype == ExtendedData) {
            // All items behind -3 are extended data and are read there up to the end, so the loop
            // must not go over them again.
            groups.add(Value(code, extendedDataOf(list->next)));
            break;
        }
        const double* const point = list->value.pointValue;
        // A vertex of an LWPOLYLINE gives (10 1.0 2.0), the start of a LINE (10 1.0 2.0 0.0).
        // typedGroup takes both back.
        groups.add(Value(code, isFlat && list->restype == vertex ? Value(point[0], Value(point[1], {}))
                                                                 : single(*list)));
    }
    return groups.take();
}

ValueList typedGroups(const Value& groups)
{
    ValueListBuilder list;
    for (const Value& group : Items(groups)) {
        const bool isExtended =
            group.first().kind() == Kind::Integer && group.first().integer() == ExtendedData;
        resbuf* const item = isExtended ? nullptr : typedGroup(group);
        // addExtendedData appends its items itself and leaves the item here null; any other group
        // has to yield exactly one item.
        if (isExtended ? !addExtendedData(list, group.rest()) : !item)
            return nullptr;
        if (item)
            list.add(item);
    }
    return list.take();
}
