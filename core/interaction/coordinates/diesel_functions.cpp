/*
 * Holds the functions that expressions can call, in a table from name to code. A function gets its
 * arguments unevaluated and asks DieselArguments for them as text, number or integer, which runs
 * diesel on that one argument. When it returns false, the caller shows an error text in place of
 * the value. The texts of system variables and dates are made here as well, and dieselVariable and
 * dieselDate give them to code outside of expressions.
 */
#include "coordinates/private/diesel_functions.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "coordinates/diesel.h"
#include "coordinates/message_names.h"
#include "coordinates/status_line.h"
#include "database/ZrDbDate.h"
#include "database/ZrDbHostApplicationServices.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

using Arguments = DieselArguments;

bool DieselArguments::text(int index, ZrString& value) const
{
    // One is added because the name stands first: index 0 is the first argument. An unknown
    // function inside the argument isn't a failure here, since its error text is an ordinary
    // result with status 0.
    const auto item = static_cast<std::size_t>(index) + 1;
    return item < m_items.size() && diesel(m_items[item], value) == 0;
}

bool DieselArguments::number(int index, double& value) const
{
    ZrString typed;
    if (!text(index, typed))
        return false;
    wchar_t* end = nullptr;
    // Reads as far as a number goes: "12abc" gives 12, while an empty text or "abc" moves the end
    // nowhere and fails. "nan" and "inf" count as numbers too.
    value = std::wcstod(typed.c_str(), &end);
    return end != typed.c_str();
}

bool DieselArguments::integer(int index, int& value) const
{
    ZrString typed;
    if (!text(index, typed))
        return false;
    wchar_t* end = nullptr;
    // Base 0 also makes a leading zero octal, so "010" is 8, and "2.9" stops at the point and
    // gives 2.
    value = static_cast<int>(std::wcstol(typed.c_str(), &end, 0)); // "0x0F" too
    return end != typed.c_str();
}

namespace
{

ZrString numberText(double value)
{
    constexpr int decimal = 2, places = 8;
    ZrString text;
    zrdbRToS(value, text, decimal, places);
    // Zeros are taken off only behind a decimal point: "2.50000000" becomes "2.5" and "3.00000000"
    // becomes "3", but "100" stays. With an exponent the last zeros belong to it, as in "1.5E+10".
    if (text.find(L'.') != ZrString::npos && text.find(L'E') == ZrString::npos) {
        while (text.back() == L'0')
            text.erase(text.size() - 1);
        if (text.back() == L'.')
            text.erase(text.size() - 1);
    }
    return text;
}

ZrString yesOrNo(bool yes)
{
    return yes ? L"1" : L"0";
}

// From left to right. False in the operation: it can't be done.
bool calculate(const Arguments& arguments, ZrString& result, double none, bool (*operation)(double&, double))
{
    // Without arguments this is the answer, so $(+) gives 0 and $(*) gives 1.
    double value = none;
    for (int i = 0; i < arguments.count(); ++i) {
        double next = 0;
        if (!arguments.number(i, next))
            return false;
        // The first number is the start and isn't combined with none: $(-,10,3,2) goes from 10 to
        // 7 to 5, and $(-,5) stays 5.
        if (i == 0)
            value = next;
        else if (!operation(value, next))
            return false;
    }
    result = numberText(value);
    return true;
}

bool compare(const Arguments& arguments, ZrString& result, bool (*holds)(double, double))
{
    double a = 0, b = 0;
    if (arguments.count() != 2 || !arguments.number(0, a) || !arguments.number(1, b))
        return false;
    result = yesOrNo(holds(a, b));
    return true;
}

bool isSame(double a, double b)
{
    // Only = and != allow for this small difference. For 1 and 1.0000005 both = and < hold.
    return std::abs(a - b) < 0.000001;
}

// Works like calculate, but on whole numbers and with operations that can't fail: $(AND,7,6,12)
// goes from 7 to 6 to 4.
bool combine(const Arguments& arguments, ZrString& result, int none, int (*operation)(int, int))
{
    int value = none;
    for (int i = 0; i < arguments.count(); ++i) {
        int next = 0;
        if (!arguments.integer(i, next))
            return false;
        value = i == 0 ? next : operation(value, next);
    }
    result = ZrString::format(L"%d", value);
    return true;
}

// Compares the texts after evaluation, so 1 and 1.0 differ here, though = finds them the same.
bool equal(const Arguments& arguments, ZrString& result)
{
    ZrString a, b;
    if (arguments.count() != 2 || !arguments.text(0, a) || !arguments.text(1, b))
        return false;
    result = yesOrNo(a == b);
    return true;
}

bool evaluateTwice(const Arguments& arguments, ZrString& result)
{
    constexpr int deepest = 10; // a text may call for itself
    // Static, because an inner EVAL comes back through diesel, which has no way to hand the count
    // on.
    static int depth = 0;
    ZrString text;
    if (arguments.count() != 1 || depth >= deepest || !arguments.text(0, text))
        return false;
    // Counts just the second evaluation, as the argument was evaluated before it. The guard lowers
    // the count again on return, also when the inner text fails.
    const ZrScopeGuard nested([] { ++depth; }, [] { --depth; });
    return diesel(text, result) == 0;
}

bool truncate(const Arguments& arguments, ZrString& result)
{
    using Limits = std::numeric_limits<int>;
    double value = 0;
    if (arguments.count() != 1 || !arguments.number(0, value) || std::isnan(value))
        return false;
    // Brought into range before the cast, which is undefined for a double that no int can hold.
    // NaN would pass through the clamp, so it is refused above. The cast cuts towards zero: -2.7
    // gives -2.
    value = std::clamp<double>(value, Limits::min(), Limits::max());
    result = ZrString::format(L"%d", static_cast<int>(value));
    return true;
}

bool choose(const Arguments& arguments, ZrString& result)
{
    int condition = 0;
    if (arguments.count() < 2 || !arguments.integer(0, condition))
        return false;
    // Evaluates the chosen branch alone. Without a third argument a condition of 0 succeeds and
    // leaves the result empty.
    return condition ? arguments.text(1, result) : arguments.count() < 3 || arguments.text(2, result);
}

// Items count from 0 within one argument, so its commas must be quoted or come from a call. For 1
// in "a,bb,c" the comma at 1 moves from to 2, the next one is at 4, and two characters give "bb".
// Past the last item the result is empty, but it is no error.
bool itemOfList(const Arguments& arguments, ZrString& result)
{
    int which = 0;
    ZrString list;
    if (!arguments.integer(0, which) || which < 0 || !arguments.text(1, list))
        return false;
    std::size_t from = 0;
    for (; which > 0 && from != ZrString::npos; --which) {
        const std::size_t comma = list.find(L',', from);
        from = comma == ZrString::npos ? comma : comma + 1;
    }
    // For the last item find gives npos, which min turns into the end of the list.
    if (from != ZrString::npos)
        result = list.substr(from, std::min(list.find(L',', from), list.size()) - from);
    return true;
}

bool nthArgument(const Arguments& arguments, ZrString& result)
{
    int which = 0;
    // Counts from 0 behind the first argument: $(nth,1,a,b) reads argument 2 and gives "b". Unlike
    // INDEX, a number out of range is an error.
    return arguments.integer(0, which) && which >= 0 && which < arguments.count() - 1 &&
           arguments.text(which + 1, result);
}

bool length(const Arguments& arguments, ZrString& result)
{
    ZrString text;
    if (!arguments.text(0, text))
        return false;
    result = ZrString::format(L"%d", static_cast<int>(text.size()));
    return true;
}

bool part(const Arguments& arguments, ZrString& result)
{
    int start = 0, count = 257; // all that a text can have
    ZrString text;
    if (arguments.count() == 0)
        return true;
    if (!arguments.text(0, text) || !arguments.integer(1, start) ||
        (arguments.count() > 2 && !arguments.integer(2, count)))
        return false;
    // The start counts from 1: $(substr,abcdef,3,2) takes two characters from position 2 and gives
    // "cd". A start outside of the text or a count of 0 gives an empty text without an error.
    if (start > 0 && count > 0 && start <= static_cast<int>(text.size()))
        result = text.substr(static_cast<std::size_t>(start) - 1, static_cast<std::size_t>(count));
    return true;
}

bool capitals(const Arguments& arguments, ZrString& result)
{
    if (arguments.count() > 0 && !arguments.text(0, result))
        return false;
    result.makeUpper();
    return true;
}

// Units and precision are those of the drawing unless they are given.
bool inUnits(const Arguments& arguments, ZrString& result, int (*write)(double, ZrString&, int, int))
{
    constexpr int ofDrawing = -1;
    double value = 0;
    // These stay as they are for arguments left out, so $(rtos,3.5,2) sets the units but keeps the
    // precision of the drawing.
    int units = ofDrawing, precision = ofDrawing;
    if (!arguments.number(0, value) || (arguments.count() > 1 && !arguments.integer(1, units)) ||
        (arguments.count() > 2 && !arguments.integer(2, precision)))
        return false;
    write(value, result, units, precision);
    return true;
}

bool environment(const Arguments& arguments, ZrString& result)
{
    ZrString name;
    if (!arguments.text(0, name))
        return false;
    // A blank after the comma is part of the argument, so it is taken off before the name is
    // looked up.
    result = zrdbHostApplicationServices()->getEnv(name.trimLeft());
    return true;
}

// A name for a macro: a backslash would wait for the user there.
void protectBackslashes(ZrString& text)
{
    constexpr const wchar_t* plainBackslash = L"\x13";
    // Without a document or a menu command the text keeps its backslashes.
    if (const ZrDocGlobals* const globals = GetDocGlobals(); globals && !globals->GetMenuCommand().empty())
        text.replaceAll(L"\\", plainBackslash);
}

bool variableText(const ZrString& name, ZrString& result)
{
    constexpr std::size_t longestName = 80, longestText = 235;
    resbuf value{};
    if (name.size() > longestName || zredGetVar(name, &value) != ListStatus::Normal)
        return false;
    const double* const point = value.value.pointValue;
    // A type that isn't listed leaves the result empty and still counts as found.
    switch (value.restype) {
    case RTREAL:
    case RTANG:
    case RTORINT: result = numberText(value.value.realValue); break;
    // The commas let INDEX take a point apart: $(index,0,…) around a GETVAR of a point gives its
    // x.
    case RTPOINT: result = numberText(point[0]) + L"," + numberText(point[1]); break;
    case RT3DPOINT:
        result = numberText(point[0]) + L"," + numberText(point[1]) + L"," + numberText(point[2]);
        break;
    case RTSHORT: result = ZrString::format(L"%d", value.value.shortValue); break;
    case RTLONG: result = ZrString::format(L"%d", value.value.longValue); break;
    case RTSTR:
        // One less than mostDieselText, so a long value on its own is cut here instead of being
        // replaced by the mark for too long a text.
        result = ZrString(value.value.stringValue).substr(0, longestText);
        // The string of the resbuf belongs to this function after the call, and can go once the
        // result has its copy.
        std::free(value.value.stringValue);
        if (name.equalsNoCase(L"SAVENAME"))
            protectBackslashes(result);
        break;
    }
    return true;
}

bool variable(const Arguments& arguments, ZrString& result)
{
    ZrString name;
    return arguments.text(0, name) && variableText(name.trimLeft(), result);
}

bool lineLength(const Arguments& arguments, ZrString& result)
{
    if (arguments.count() != 0)
        return false;
    result = ZrString::format(L"%d", static_cast<int>(statusLineWidth));
    return true;
}

// --- Dates

ZrString nth(unsigned message, int index)
{
    // The message holds the names in one line with blanks between them. Index 2 in "Jan Feb Mar"
    // erases "Jan " and "Feb " and leaves "Mar".
    ZrString words = rcCoreMsg(message);
    for (; index > 0; --index)
        words.erase(0, words.find(L' ') + 1);
    return words.substr(0, words.find(L' '));
}

ZrString noon(const ZrDbDate& date, wchar_t model)
{
    // Hour 0 is A and hour 12 is P. The case follows the letter in the picture.
    const wchar_t letter = date.hour() < 12 ? L'A' : L'P';
    return ZrString(1, std::iswlower(model) ? std::towlower(letter) : letter);
}

// The hour is passed along because it depends on the whole picture, not on the code alone. The
// picture pointer starts at the code found, so write can see its case.
struct DateCode {
    const wchar_t* code;
    ZrString (*write)(const ZrDbDate& date, int hour, const wchar_t* picture);
};

template <int (ZrDbDate::*Value)() const> ZrString twoDigits(const ZrDbDate& date, int, const wchar_t*)
{
    // Two digits are the least, not the most, so a year keeps its four.
    return ZrString::format(L"%02d", (date.*Value)());
}

// The longer ones come first.
constexpr DateCode dateCodes[] = {
    {L"MONTH", [](auto& date, int, auto) { return nth(Message::MonthNames, date.month() - 1); }},
    {L"MON", [](auto& date, int, auto) { return nth(Message::ShortMonthNames, date.month() - 1); }},
    {L"DDDD", [](auto& date, int, auto) { return nth(Message::DayNames, date.julianDay() % 7); }},
    {L"DDD", [](auto& date, int, auto) { return nth(Message::ShortDayNames, date.julianDay() % 7); }},
    {L"AM/PM", [](auto& date, int, auto picture) { return noon(date, picture[0]) + picture[1]; }},
    {L"A/P", [](auto& date, int, auto picture) { return noon(date, picture[0]); }},
    {L"MSEC", [](auto& date, int, auto) { return ZrString::format(L"%03d", date.millisecond()); }},
    {L"YYYY", twoDigits<&ZrDbDate::year>},
    {L"DD", twoDigits<&ZrDbDate::day>},
    {L"HH", [](auto&, int hour, auto) { return ZrString::format(L"%02d", hour); }},
    {L"MM", twoDigits<&ZrDbDate::minute>},
    {L"MO", twoDigits<&ZrDbDate::month>},
    {L"SS", twoDigits<&ZrDbDate::second>},
    {L"YY", [](auto& date, int, auto) { return ZrString::format(L"%02d", date.year() % 100); }},
    {L"D", [](auto& date, int, auto) { return ZrString::format(L"%d", date.day()); }},
    {L"H", [](auto&, int hour, auto) { return ZrString::format(L"%d", hour); }},
    {L"M", [](auto& date, int, auto) { return ZrString::format(L"%d", date.month()); }},
};

int shownHour(const ZrDbDate& date, const ZrString& picture)
{
    // Looks through the whole picture first, since the mark mostly stands behind the hour. With
    // one, 0 and 12 are shown as 12 and 13 as 1.
    for (const wchar_t* half : {L"AM/PM", L"A/P", L"am/pm", L"a/p"})
        if (picture.find(half) != ZrString::npos)
            return date.hour() % 12 ? date.hour() % 12 : 12;
    return date.hour();
}

ZrString dateText(const ZrDbDate& date, const ZrString& picture)
{
    ZrString result;
    const int hour = shownHour(date, picture);
    for (std::size_t i = 0; i < picture.size();) {
        if (result.size() > mostDieselText) {
            result += L" $(++)";
            break;
        }
        // The first row that fits wins, so a new code must stand before those that it begins with:
        // MONTH, MON, MO, M. Case doesn't matter. MM is the minute; the month is MO or M.
        const auto found = std::find_if(std::begin(dateCodes), std::end(dateCodes), [&](const DateCode& row) {
            const ZrString code = row.code;
            return picture.substr(i, code.size()).equalsNoCase(code);
        });
        // Pictures have no quoting of their own: in "Date" the D becomes the day and "ate" is
        // copied.
        if (found == std::end(dateCodes)) {
            result += picture[i++];
            continue;
        }
        result += found->write(date, hour, picture.c_str() + i);
        i += ZrString(found->code).size();
    }
    return result;
}

ZrString dateText(double time, const ZrString& picture)
{
    // Exactly 0 stands for the present local time, so $(edtime,0,…) works as a clock.
    return dateText(time == 0 ? ZrDbDate(ZrDbDate::kLocalNow) : ZrDbDate::fromJulianFraction(time), picture);
}

bool dateByPicture(const Arguments& arguments, ZrString& result)
{
    double time = 0;
    ZrString picture;
    // Arguments after the second aren't read, so a picture with a comma has to be quoted.
    if (!arguments.number(0, time) || !arguments.text(1, picture))
        return false;
    result = dateText(time, picture);
    return true;
}

// Names must be in capitals, as call turns the typed name into capitals before it searches here.
constexpr struct {
    const wchar_t* name;
    DieselFunction function;
} functions[] = {
    {L"+",
     [](auto& a, auto& r) {
         return calculate(a, r, 0, [](double& x, double y) {
             x += y;
             return true;
         });
     }},
    {L"-",
     [](auto& a, auto& r) {
         return calculate(a, r, 0, [](double& x, double y) {
             x -= y;
             return true;
         });
     }},
    {L"*",
     [](auto& a, auto& r) {
         return calculate(a, r, 1, [](double& x, double y) {
             x *= y;
             return true;
         });
     }},
    {L"/",
     [](auto& a, auto& r) {
         return calculate(a, r, 0, [](double& x, double y) {
             x /= y;
             return y != 0;
         });
     }},
    {L"=", [](auto& a, auto& r) { return compare(a, r, isSame); }},
    {L"<", [](auto& a, auto& r) { return compare(a, r, [](double x, double y) { return x < y; }); }},
    {L">", [](auto& a, auto& r) { return compare(a, r, [](double x, double y) { return x > y; }); }},
    {L"!=", [](auto& a, auto& r) { return compare(a, r, [](double x, double y) { return !isSame(x, y); }); }},
    {L"<=", [](auto& a, auto& r) { return compare(a, r, [](double x, double y) { return x <= y; }); }},
    {L">=", [](auto& a, auto& r) { return compare(a, r, [](double x, double y) { return x >= y; }); }},
    {L"AND", [](auto& a, auto& r) { return combine(a, r, 1, [](int x, int y) { return x & y; }); }},
    {L"OR", [](auto& a, auto& r) { return combine(a, r, 0, [](int x, int y) { return x | y; }); }},
    {L"XOR", [](auto& a, auto& r) { return combine(a, r, 0, [](int x, int y) { return x ^ y; }); }},
    {L"EQ", equal},
    {L"EVAL", evaluateTwice},
    {L"FIX", truncate},
    {L"IF", choose},
    {L"INDEX", itemOfList},
    {L"NTH", nthArgument},
    {L"STRLEN", length},
    {L"SUBSTR", part},
    {L"UPPER", capitals},
    {L"ANGTOS", [](auto& a, auto& r) { return inUnits(a, r, zrdbAngToS); }},
    {L"RTOS", [](auto& a, auto& r) { return inUnits(a, r, zrdbRToS); }},
    {L"EDTIME", dateByPicture},
    {L"GETENV", environment},
    {L"GETVAR", variable},
    {L"LINELEN", lineLength},
};

} // namespace

DieselFunction findDieselFunction(const ZrString& name)
{
    for (const auto& row : functions)
        if (name == row.name)
            return row.function;
    return nullptr;
}

ZrString dieselDate(const ZrDbDate& date, const ZrString& picture)
{
    // Takes the date as it is; the meaning of 0 as now belongs to the overload for numbers.
    return dateText(date, picture);
}

bool dieselVariable(const ZrString& name, const ZrString& picture, ZrString& text)
{
    if (picture.empty())
        return variableText(name, text);
    const double time = getSysVarReal(name);
    text = dateText(time, picture);
    // Text is written even when this is false, and for 0 it holds the present date, so the answer
    // has to be looked at first.
    return time > 0;
}
