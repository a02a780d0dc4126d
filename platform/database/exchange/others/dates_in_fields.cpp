/*
 * Translates date fields of other programs into the names and format pictures used here, and tells
 * whether a text differs from its field only by the day. withOwnDate finds the name in one table
 * and rewrites the format code by code with another. isSameOnAnotherDay works on the result: it
 * looks for the translated names, so a field has to be converted before it is asked about.
 */
#include "database/exchange/others/dates_in_fields.h"

#include <algorithm>
#include <iterator>

#include "database/fields/field_code.h"
#include "database/ZrDbField.h"

namespace zr
{

namespace
{

// The same thing in both ways of writing; used for names of dates and for codes in formats.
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

// "dd.MM.yyyy HH:mm" becomes "DD.MO.YYYY HH:MM". Case matters, since MM are months there and mm
// minutes.
ZrString ownPicture(const ZrString& format)
{
    ZrString picture;
    for (std::size_t at = 0; at < format.size();) {
        const ZrString rest = format.substr(at);
        // The first match wins, which is why long codes must stand first: with M in front, "MMMM"
        // would stay as it is and not become MONTH.
        const auto* const code =
            std::ranges::find_if(codes, [&](const Twin& each) { return rest.starts_with(each.theirs); });
        // What is no code, such as a point or a blank, is copied as a single character.
        picture += code == std::end(codes) ? rest.substr(0, 1) : ZrString(code->own);
        at += code == std::end(codes) ? 1 : ZrString(code->theirs).size();
    }
    return picture;
}

bool isDate(const ZrString& field)
{
    return std::ranges::any_of(dates,
                               [&](const Twin& each) { return field.find(each.own) != ZrString::npos; });
}

} // namespace

ZrString withOwnDate(const ZrString& variable)
{
    // The mark of the format holds a blank itself, so a blank is there whenever the mark is.
    const std::size_t blank = variable.find(L' '), begin = variable.find(formatBegin);
    const ZrString name = variable.substr(0, blank);
    const auto* const date =
        std::ranges::find_if(dates, [&](const Twin& each) { return name.equalsNoCase(each.theirs); });
    if (date == std::end(dates) || begin == ZrString::npos)
        return variable;
    // In the example of the header the blank is at 4, the mark at 5, the format from 9 to 17. The
    // piece from 4 to 9 and the closing quote are taken over unchanged. Without a closing quote
    // everything stays.
    const std::size_t from = begin + ZrString(formatBegin).size(), end = variable.find(L'"', from);
    return end == ZrString::npos ? variable
                                 : date->own + variable.substr(blank, from - blank) +
                                       ownPicture(variable.substr(from, end - from)) + variable.substr(end);
}

bool isSameOnAnotherDay(const ZrDbField& text, const ZrString& shown)
{
    // Only a text with exactly one field is compared; with more it wouldn't be clear which part
    // may differ.
    const ZrString now = text.getFieldCode(ZrDbField::kEvaluatedText),
                   value = text.childCount() == 1 ? text.childText(0) : ZrString();
    // If the field now gives "Plotted Monday by A", "Plotted Friday by A" is the same on another
    // day: beginning and end agree. The shown text must be longer than the 13 characters around
    // the day, so that both can't overlap and something is left for the date. An empty value is
    // sorted out here, because it would be found anywhere.
    const std::size_t begin = value.empty() ? ZrString::npos : now.find(value);
    // The drawing may have no such day, as files that don't say when they were saved.
    return begin != ZrString::npos && value != noAnswer && isDate(text.childCode(0)) &&
           shown.size() > now.size() - value.size() && shown.starts_with(now.substr(0, begin)) &&
           shown.ends_with(now.substr(begin + value.size()));
}

} // namespace zr
