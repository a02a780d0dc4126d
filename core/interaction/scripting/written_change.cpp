/*
 * Finds out whether an object has taken the groups a program wrote. The constructor reads the
 * object's list before the change and picks the written groups that differ from it. After the
 * change, end reads the list again, tells the user of groups that are as before, and rejects the
 * change if none was taken. The picked groups are pointers into the program's list, which must
 * therefore live until end has run.
 */
#include "scripting/written_change.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>
#include <utility>

#include "application/say.h"
#include "database/classic_lists.h"
#include "notices/following.h"
#include "scripting/message_names.h"
#include "scripting/private/list_checks.h"
#include "scripting/private/named_objects.h"

namespace
{
constexpr double tolerance = 1e-9;

bool areNear(double a, double b)
{
    // The tolerance grows with the numbers but doesn't shrink below that for 1: near 1000000 a
    // difference of 0.001 passes, near 0.5 one of 1e-9.
    return std::fabs(a - b) <= tolerance * std::max({1., std::fabs(a), std::fabs(b)});
}

// Some tell angles from 0 to a whole turn.
bool isSameAngle(double a, double b)
{
    // The remainder drops whole turns, so 0 and 2π are the same, and so are −π/2 and 3π/2.
    return std::fabs(std::remainder(a - b, 2 * std::numbers::pi)) <= tolerance;
}

bool isAngle(int code)
{
    return code >= 50 && code < 59;
}

bool isSamePoint(const resbuf& a, const resbuf& b)
{
    const auto &one = a.value.pointValue, &other = b.value.pointValue;
    const bool isFlat = a.restype >= 10 && a.restype < 20; // programs leave their height out
    return areNear(one[0], other[0]) && areNear(one[1], other[1]) && (isFlat || areNear(one[2], other[2]));
}

bool isSameValue(const resbuf& a, const resbuf& b)
{
    if (a.restype != b.restype)
        return false;
    switch (zrutValueKind(a.restype)) {
    case ValueKind::Real:
        return areNear(a.value.realValue, b.value.realValue) ||
               (isAngle(a.restype) && isSameAngle(a.value.realValue, b.value.realValue));
    case ValueKind::Point: return isSamePoint(a, b);
    case ValueKind::Short: return a.value.shortValue == b.value.shortValue;
    case ValueKind::Long: return a.value.longValue == b.value.longValue;
    case ValueKind::Text: return ZrString(a.value.stringValue).equalsNoCase(b.value.stringValue);
    default: return true; // names and bytes have checks of their own
    }
}

// Looks through all groups of that code, as one may occur many times, and is content with one
// match.
bool tells(const resbuf* list, const resbuf& written)
{
    for (const resbuf* item = itemOf(list, written.restype); item; item = itemOf(item->next, written.restype))
        if (isSameValue(*item, written))
            return true;
    return false;
}

// Compares the groups of one code pair by pair. Both lists must run out together: a, b against a,
// b, c is a difference.
bool tellsSame(const resbuf* before, const resbuf* now, int code)
{
    before = itemOf(before, code);
    now = itemOf(now, code);
    while (before && now && isSameValue(*before, *now)) {
        before = itemOf(before->next, code);
        now = itemOf(now->next, code);
    }
    return !before && !now;
}

ZrString typeIn(const resbuf* list)
{
    const resbuf* const type = itemOf(list, 0);
    return type ? type->value.stringValue : L"";
}

// Points, names and bytes are never nothing, whatever they hold.
bool isNothing(const resbuf& item)
{
    switch (zrutValueKind(item.restype)) {
    case ValueKind::Real: return item.value.realValue == 0;
    case ValueKind::Short: return item.value.shortValue == 0;
    case ValueKind::Long: return item.value.longValue == 0;
    case ValueKind::Text: return !item.value.stringValue || !*item.value.stringValue;
    default: return false;
    }
}

// Else it may have been usual already.
bool isToldWhenTaken(const resbuf& item, const resbuf* before)
{
    constexpr int firstOfPrograms = 1000, classMark = 100, braces = 102;
    const int code = item.restype;
    if (code <= 0 || code >= firstOfPrograms || code == classMark || code == braces)
        return false;
    // A group the object had before is always followed. One it lacked is followed only if it is
    // neither common nor zero or empty, since lists may leave such values out and its absence
    // later would prove nothing.
    return itemOf(before, code) || !(isCommonGroup(code) || isNothing(item));
}

// Programs write these with others: left texts have one point, and flags of dimensions one that is always
// set.
bool isWrittenByHabit(const ZrString& type, int code)
{
    constexpr struct {
        const wchar_t* type;
        int code;
    } habits[] = {{L"TEXT", 11}, {L"ATTRIB", 11}, {L"ATTDEF", 11}, {L"DIMENSION", 70}};
    return std::ranges::any_of(
        habits, [&](const auto& row) { return row.code == code && type.equalsNoCase(row.type); });
}

// A program may change thousands of them.
std::set<std::pair<ZrString, int>> told;
// The bool serves only to run follow at program start. After each such notice a group that stays
// is told to the user again.
[[maybe_unused]] const bool isToldAnew = changesRest.follow([](const RestOfChanges&) { told.clear(); });
} // namespace

WrittenChange::WrittenChange(const resbuf* list, const WrittenGroups& written)
    : m_object(written.empty() ? ZrDbObjectId() : toldObject(list))
{
    // Without written groups or an object no list is read, and end has nothing to check.
    if (m_object.isNull())
        return;
    m_before.reset(listOfObject(m_object));
    const resbuf* const before = m_before.get();
    for (const resbuf* item = list; item; item = item->next)
        if (written.contains(item) && isToldWhenTaken(*item, before) &&
            !isWrittenByHabit(typeIn(before), item->restype) && !tells(before, *item))
            m_written.push_back(item);
}

// Normal also when nothing that was written differed from the object.
int WrittenChange::end() const
{
    if (m_written.empty())
        return ListStatus::Normal;
    const ValueList now(listOfObject(m_object));
    const auto isLeft = [&](const resbuf* item) {
        // A group is left only if its code reads exactly as before. With 2.5 before and −1
        // written, 2.5 afterwards means left, but 1 means taken, as the object has made something
        // of it.
        return !tells(now.get(), *item) && tellsSame(m_before.get(), now.get(), item->restype);
    };
    const bool isAnyTaken = !std::ranges::all_of(m_written, isLeft);
    const ZrString name = typeIn(m_before.get());
    for (const resbuf* const item : m_written)
        if (isLeft(item) && told.emplace(name, item->restype).second)
            sayLoss(Message::GroupStays, item->restype, name);
    return isAnyTaken ? ListStatus::Normal : refuse(ListError::UnknownGroup, ListStatus::Rejected);
}
