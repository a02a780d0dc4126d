/*
 * Builds, copies, compares and releases linked lists of typed values, and handles the C strings
 * they own. zrutValueKind maps an item's restype to the kind of its value, and the other list
 * functions choose the union member by it. The restype must therefore go on matching the value for
 * as long as the item lives. Texts and bytes come from the C allocator and belong to their item,
 * while the items themselves use new and delete.
 */
#include "database/classic_lists.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <iterator>

#include "runtime/abort.h"

namespace
{

struct CodeRange {
    short first, last;
    ValueKind kind;
};

// Group codes of the exchange format, ascending. Extended data repeat them, 1000 higher.
constexpr CodeRange codeRanges[] = {
    {0, 9, ValueKind::Text},      {10, 18, ValueKind::Point},   {19, 59, ValueKind::Real},
    {60, 79, ValueKind::Short},   {90, 99, ValueKind::Long},    {100, 109, ValueKind::Text},
    {110, 112, ValueKind::Point}, {113, 149, ValueKind::Real},  {160, 169, ValueKind::Int64},
    {170, 179, ValueKind::Short}, {210, 219, ValueKind::Point}, {220, 239, ValueKind::Real},
    {270, 299, ValueKind::Short}, {300, 309, ValueKind::Text},  {310, 319, ValueKind::Bytes},
    {320, 329, ValueKind::Text},  {330, 369, ValueKind::Name},  {370, 389, ValueKind::Short},
    {390, 399, ValueKind::Name},  {400, 409, ValueKind::Short}, {410, 419, ValueKind::Text},
    {420, 429, ValueKind::Long},  {430, 439, ValueKind::Text},  {440, 459, ValueKind::Long},
    {460, 469, ValueKind::Real},  {470, 479, ValueKind::Text},  {480, 481, ValueKind::Name},
};

// Expects 1000 to 1071, which zrutValueKind ensures. The exceptions come first, then the ranges:
// 1005 is Text, 1011 is Point and 1040 is Real.
ValueKind kindOfExtendedData(int code)
{
    switch (code) {
    case 1004: return ValueKind::Bytes;
    case 1070: return ValueKind::Short;
    case 1071: return ValueKind::Long;
    default: return code <= 1009 ? ValueKind::Text : code <= 1013 ? ValueKind::Point : ValueKind::Real;
    }
}

ValueKind kindOfListItem(int restype)
{
    switch (restype) {
    case RTREAL:
    case RTANG:
    case RTORINT: return ValueKind::Real;
    case RTPOINT:
    case RT3DPOINT: return ValueKind::Point;
    case RTSHORT: return ValueKind::Short;
    case RTLONG: return ValueKind::Long;
    case RTINT64: return ValueKind::Int64;
    case RTSTR: return ValueKind::Text;
    case RTENAME:
    case RTPICKS: return ValueKind::Name;
    default: return ValueKind::None;
    }
}

bool isKnown(int restype)
{
    // Items from ItemType::None up to 5099 are accepted even if they carry no value; other codes
    // need a kind.
    return zrutValueKind(restype) != ValueKind::None || (restype >= ItemType::None && restype < 5100);
}

// Takes values by reference, so that the caller's next va_arg goes on behind this value. Each case
// has to consume exactly the argument passed, or all later ones are misread.
void takeValue(resbuf& item, va_list& values)
{
    switch (zrutValueKind(item.restype)) {
    case ValueKind::Real: item.value.realValue = va_arg(values, double); break;
    case ValueKind::Point:
        std::memcpy(item.value.pointValue, va_arg(values, const double*), sizeof item.value.pointValue);
        break;
    // A short reaches a variadic function as an int and must be fetched as one.
    case ValueKind::Short: item.value.shortValue = static_cast<short>(va_arg(values, int)); break;
    case ValueKind::Long: item.value.longValue = va_arg(values, std::int32_t); break;
    case ValueKind::Int64: item.value.int64Value = va_arg(values, std::int64_t); break;
    // The list gets its own copy, so the caller keeps its text; a null text stays null.
    case ValueKind::Text: item.value.stringValue = strsave(va_arg(values, const wchar_t*)); break;
    case ValueKind::Name:
        // Names are passed by address, and their content is copied into the item.
        std::memcpy(&item.value.nameValue, va_arg(values, const void*), sizeof item.value.nameValue);
        break;
    case ValueKind::Bytes: {
        const auto* const bytes = va_arg(values, const zds_binary*);
        // Allocated with malloc to match the free in zrutRelRb.
        item.value.binaryValue = {bytes->length, static_cast<char*>(std::malloc(std::size_t(bytes->length)))};
        std::memcpy(item.value.binaryValue.bytes, bytes->bytes, std::size_t(bytes->length));
        break;
    }
    case ValueKind::None: break;
    }
}

} // namespace

ValueKind zrutValueKind(int restype)
{
    if (restype >= 5000)
        return kindOfListItem(restype);
    if (restype >= 1000)
        return restype <= 1071 ? kindOfExtendedData(restype) : ValueKind::None;
    // Of the negative codes, -4 is Text, -1 and -2 are Name, and the others have no value.
    if (restype < 0)
        return restype == -4 ? ValueKind::Text : restype >= -2 ? ValueKind::Name : ValueKind::None;
    // Finds the first range that doesn't end before the code, which needs the table in ascending
    // order. 75 finds 60 to 79 and is Short; 85 finds 90 to 99, starts before it and is None.
    const auto* const range = std::lower_bound(std::begin(codeRanges), std::end(codeRanges), restype,
                                               [](const CodeRange& r, int code) { return r.last < code; });
    return range != std::end(codeRanges) && restype >= range->first ? range->kind : ValueKind::None;
}

resbuf* zrutNewRb(int restype)
{
    auto* const item = new resbuf{};
    item->restype = static_cast<short>(restype);
    return item;
}

int zrutRelRb(resbuf* list)
{
    while (list) {
        // Read before the item is deleted. A null list passes through and is fine.
        resbuf* const next = list->next;
        const ValueKind kind = zrutValueKind(list->restype);
        if (kind == ValueKind::Text)
            std::free(list->value.stringValue);
        else if (kind == ValueKind::Bytes)
            std::free(list->value.binaryValue.bytes);
        delete list;
        list = next;
    }
    return ListStatus::Normal;
}

resbuf* zrutBuildListV(int restype, va_list given)
{
    va_list values;
    // Reading from a copy leaves the caller's va_list where it was.
    va_copy(values, given);
    resbuf* list = nullptr;
    // A group code 0 would end the list as well, so it can only stand first.
    for (resbuf** end = &list; restype || !list; restype = va_arg(values, int)) {
        // The type of the argument behind an unknown code can't be told, so reading on is
        // impossible. The whole list is given up and the result is null.
        if (!isKnown(restype)) {
            zrutRelRb(list);
            list = nullptr;
            break;
        }
        *end = zrutNewRb(restype);
        takeValue(**end, values);
        end = &(*end)->next;
    }
    va_end(values);
    return list;
}

resbuf* zrutBuildList(int restype, ...)
{
    va_list values;
    va_start(values, restype);
    resbuf* const list = zrutBuildListV(restype, values);
    va_end(values);
    return list;
}

resbuf* zrutCopyRb(const resbuf* list)
{
    resbuf* copy = nullptr;
    // Copies each item as it is, then cuts the link to the old list and replaces what the item
    // owns. Otherwise both lists would free the same memory.
    for (resbuf** end = &copy; list; list = list->next, end = &(*end)->next) {
        *end = new resbuf(*list);
        (*end)->next = nullptr;
        const ValueKind kind = zrutValueKind(list->restype);
        if (kind == ValueKind::Text) {
            (*end)->value.stringValue = strsave(list->value.stringValue);
        } else if (kind == ValueKind::Bytes) {
            // A negative length counts as 0, since it would turn into a huge size.
            const auto size = std::size_t(std::max<short>(list->value.binaryValue.length, 0));
            (*end)->value.binaryValue.bytes = static_cast<char*>(std::malloc(size));
            std::memcpy((*end)->value.binaryValue.bytes, list->value.binaryValue.bytes, size);
        }
    }
    return copy;
}

// Both items must have the same restype, as only that of a is looked at; zrutEqualRb checks this
// first. Numbers are compared exactly, without a tolerance.
static bool equalValues(const resbuf& a, const resbuf& b)
{
    switch (zrutValueKind(a.restype)) {
    case ValueKind::Real: return a.value.realValue == b.value.realValue;
    case ValueKind::Point: return std::equal(a.value.pointValue, a.value.pointValue + 3, b.value.pointValue);
    case ValueKind::Short: return a.value.shortValue == b.value.shortValue;
    case ValueKind::Long: return a.value.longValue == b.value.longValue;
    case ValueKind::Int64: return a.value.int64Value == b.value.int64Value;
    case ValueKind::Text:
        // Two null texts are equal, but null and an empty text are not.
        return a.value.stringValue && b.value.stringValue
                   ? !std::wcscmp(a.value.stringValue, b.value.stringValue)
                   : a.value.stringValue == b.value.stringValue;
    case ValueKind::Name: return a.value.nameValue == b.value.nameValue;
    case ValueKind::Bytes:
        // The lengths come first, so memcmp doesn't read past the shorter one.
        return a.value.binaryValue.length == b.value.binaryValue.length &&
               !std::memcmp(a.value.binaryValue.bytes, b.value.binaryValue.bytes,
                            std::size_t(a.value.binaryValue.length));
    default: return true;
    }
}

bool zrutEqualRb(const resbuf* a, const resbuf* b)
{
    for (; a && b; a = a->next, b = b->next)
        if (a->restype != b->restype || !equalValues(*a, *b))
            return false;
    // At least one list has ended here, so the pointers are equal only if both have; a longer list
    // is unequal.
    return a == b;
}

resbuf* bagNewResbuf(int restype)
{
    return zrutNewRb(restype);
}
void bagDelResbuf(resbuf* list)
{
    // Releases the whole list from this item on, not the one item alone.
    zrutRelRb(list);
}

wchar_t* zrutNewBuffer(std::size_t characters)
{
    // Zeroed, so the buffer starts as an empty string. The result may be null, which strsave
    // checks for.
    return static_cast<wchar_t*>(std::calloc(characters, sizeof(wchar_t)));
}

void zrutDelBuffer(wchar_t*& buffer)
{
    std::free(buffer);
    // Lets a second call do no harm, as free accepts null.
    buffer = nullptr;
}

void zrutDelString(wchar_t*& text)
{
    zrutDelBuffer(text);
}

wchar_t* strsave(const wchar_t* text)
{
    if (!text)
        return nullptr;
    // Includes the terminating zero.
    const std::size_t size = std::wcslen(text) + 1;
    wchar_t* const copy = zrutNewBuffer(size);
    if (!copy)
        zrrx_abort(L"No memory for a text.");
    return std::wmemcpy(copy, text, size);
}

int zrutNewString(const wchar_t* text, wchar_t*& copy)
{
    // Overwrites the pointer without freeing the old text; zrutUpdString is the one that replaces.
    copy = strsave(text);
    return ListStatus::Normal;
}

// A null text just releases the old one and leaves place null.
int zrutUpdString(wchar_t*& place, const wchar_t* text)
{
    wchar_t* const copy = strsave(text); // first: the new text may lie inside the old one
    zrutDelString(place);
    place = copy;
    return 0;
}
