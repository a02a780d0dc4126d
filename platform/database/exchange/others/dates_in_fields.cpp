#include "database/exchange/others/dates_in_fields.h"

#include <algorithm>
#include <cwctype>
#include <iterator>

#include "database/editor_hooks.h"
#include "database/fields/field_code.h"
#include "database/ZrDbDate.h"
#include "database/ZrDbField.h"

namespace zr
{

namespace
{

struct Twin {
    const wchar_t *theirs, *own;
};

constexpr Twin dates[] = {
    {L"Date", L"DATE"}, {L"PlotDate", L"DATE"}, {L"SaveDate", L"TDUPDATE"}, {L"CreateDate", L"TDCREATE"}};

// Pictures as in $(edtime). The longer ones come first.
constexpr Twin codes[] = {{L"dddd", L"DDDD"},  {L"ddd", L"DDD"}, {L"dd", L"DD"}, {L"d", L"D"},
                          {L"MMMM", L"MONTH"}, {L"MMM", L"MON"}, {L"MM", L"MO"}, {L"M", L"M"},
                          {L"yyyy", L"YYYY"},  {L"yy", L"YY"},   {L"HH", L"HH"}, {L"H", L"H"},
                          {L"hh", L"HH"},      {L"h", L"H"},     {L"mm", L"MM"}, {L"ss", L"SS"},
                          {L"tt", L"AM/PM"}};

constexpr const wchar_t* formatBegin = L"\\f \"";

ZrString ownPicture(const ZrString& format)
{
    ZrString picture;
    for (std::size_t at = 0; at < format.size();) {
        const ZrString rest = format.substr(at);
        const auto* const code =
            std::ranges::find_if(codes, [&](const Twin& each) { return rest.starts_with(each.theirs); });
        picture += code == std::end(codes) ? rest.substr(0, 1) : ZrString(code->own);
        at += code == std::end(codes) ? 1 : ZrString(code->theirs).size();
    }
    return picture;
}

// "5. May 2024" is "0. May 0".
ZrString withoutDigits(const ZrString& text)
{
    ZrString result;
    for (const wchar_t letter : text)
        if (!std::iswdigit(letter))
            result += letter;
        else if (result.empty() || result.back() != L'0')
            result += L'0';
    return result;
}

// Empty: the field is no date.
ZrString pictureOf(const ZrString& field)
{
    const bool isDate =
        std::ranges::any_of(dates, [&](const Twin& each) { return field.find(each.own) != ZrString::npos; });
    const std::size_t begin = field.find(formatBegin);
    if (!isDate || begin == ZrString::npos)
        return {};
    const std::size_t from = begin + ZrString(formatBegin).size();
    return field.substr(from, field.find(L'"', from) - from);
}

bool showsSomeDay(const ZrString& picture, const ZrString& shown)
{
    constexpr int daysOfYear = 366; // each month and each day of the week with it
    const auto write = zrdbEditorHooks().dateText;
    const ZrString wanted = withoutDigits(shown);
    const int today = ZrDbDate(ZrDbDate::kLocalNow).julianDay();
    for (int day = today; write && day > today - daysOfYear; --day)
        if (withoutDigits(write(ZrDbDate(day, 0), picture)) == wanted)
            return true;
    return false;
}

} // namespace

ZrString withOwnDate(const ZrString& variable)
{
    const std::size_t blank = variable.find(L' '), begin = variable.find(formatBegin);
    const ZrString name = variable.substr(0, blank);
    const auto* const date =
        std::ranges::find_if(dates, [&](const Twin& each) { return name.equalsNoCase(each.theirs); });
    if (date == std::end(dates) || begin == ZrString::npos)
        return variable;
    const std::size_t from = begin + ZrString(formatBegin).size(), end = variable.find(L'"', from);
    return end == ZrString::npos ? variable
                                 : date->own + variable.substr(blank, from - blank) +
                                       ownPicture(variable.substr(from, end - from)) + variable.substr(end);
}

bool isSameOnAnotherDay(const ZrDbField& text, const ZrString& shown)
{
    const ZrString now = text.getFieldCode(ZrDbField::kEvaluatedText);
    std::size_t atNow = 0, atShown = 0; // both are the same up to there
    const auto goesOnWith = [&](const ZrString& same) {
        const bool isSame = shown.substr(atShown, same.size()) == same;
        atShown += same.size();
        return isSame;
    };
    for (int i = 0; i < text.childCount(); ++i) {
        const ZrString value = text.childText(i), picture = pictureOf(text.childCode(i));
        const std::size_t begin = now.find(value, atNow);
        if (begin == ZrString::npos || !goesOnWith(now.substr(atNow, begin - atNow)))
            return false;
        atNow = begin + value.size();
        if (value == noAnswer) // the drawing has no such day, as files that don't say when they were saved
            return false;
        if (picture.empty() && !goesOnWith(value))
            return false;
        if (picture.empty())
            continue;
        const std::size_t next =
            i + 1 < text.childCount() ? now.find(text.childText(i + 1), atNow) : now.size();
        const ZrString behind = now.substr(atNow, next - atNow);
        std::size_t end = behind.empty() ? shown.size() : shown.find(behind, atShown);
        while (end != ZrString::npos && !showsSomeDay(picture, shown.substr(atShown, end - atShown)))
            end = behind.empty() ? ZrString::npos : shown.find(behind, end + 1); // dates have full stops, too
        if (end == ZrString::npos)
            return false;
        atShown = end;
    }
    return goesOnWith(now.substr(atNow)) && atShown == shown.size();
}

} // namespace zr
