/*
 * Reads whole numbers, real numbers with fractions, and angles from typed text. The small readers
 * share one cursor: they take a reference to the text pointer and move it behind what they have
 * read, so the order of the calls is the order of the grammar. The functions outside the namespace
 * check that nothing is left over and only then write their results. An angle is first tried as a
 * bearing, then as a signed number whose unit comes from its letter, the caller or the working
 * database.
 */
#include "database/classic_numbers.h"

#include <charconv>
#include <climits>
#include <cmath>
#include <cwchar>
#include <cwctype>
#include <initializer_list>
#include <numbers>
#include <string>
#include <utility>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"

namespace
{

void skipBlanks(const wchar_t*& text)
{
    while (*text == L' ')
        ++text;
}

bool startsDecimal(const wchar_t* text)
{
    return std::iswdigit(text[0]) || (text[0] == L'.' && std::iswdigit(text[1]));
}

bool mayBelongToDecimal(wchar_t character)
{
    return (character >= L'0' && character <= L'9') || character == L'.' || character == L'e' ||
           character == L'E' || character == L'+' || character == L'-';
}

// Not the hexadecimal and special numbers that the C library knows.
bool readDecimal(const wchar_t*& text, double& value)
{
    const bool isHexadecimal = text[0] == L'0' && std::towlower(text[1]) == L'x';
    if (!startsDecimal(text) || isHexadecimal)
        return false;
    // The candidates are cut out generously, and from_chars decides where the number ends: for
    // 1-1/2 it gets 1-1 and stops behind the 1, for 45E it leaves the E to the bearing.
    const wchar_t* behind = text;
    while (mayBelongToDecimal(*behind))
        ++behind;
    const std::string number(text, behind);
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    text += end - number.data();
    return error == std::errc();
}

bool readFraction(const wchar_t*& text, double& value)
{
    // A copy moves, so text stays where it was unless a whole fraction with a divisor other than 0
    // is there.
    const wchar_t* at = text;
    double top = 0, bottom = 0;
    if (!readDecimal(at, top) || *at != L'/' || !readDecimal(++at, bottom) || bottom == 0)
        return false;
    text = at;
    value = top / bottom;
    return true;
}

double readSign(const wchar_t*& text)
{
    skipBlanks(text);
    const double sign = *text == L'-' ? -1 : 1;
    if (*text == L'-' || *text == L'+')
        ++text;
    return sign;
}

// aunits() and getang's units are cast to this type, so the numbers must stay as they are.
enum class AngleUnit { Degrees = 0, DegreesMinutesSeconds = 1, Grads = 2, Radians = 3, Surveyor = 4 };

struct AngleStyle {
    AngleUnit unit = AngleUnit::Degrees;
    double base = 0;
    bool clockwise = false;
};

AngleStyle styleFor(int mode)
{
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    AngleStyle style;
    if (!drawing || mode == AngleMode::Degrees)
        return style;
    style.unit = static_cast<AngleUnit>(drawing->aunits());
    // The remaining modes take only the unit from the drawing: the base stays 0 and the direction
    // counter-clockwise.
    if (mode == AngleMode::Drawing) {
        style.base = drawing->angbase();
        style.clockwise = drawing->angdir();
    }
    return style;
}

// Books and catalogs have signs where the keyboard has letters and quotes.
wchar_t typedFor(wchar_t sign)
{
    constexpr wchar_t degree = L'\u00B0', minute = L'\u2032', second = L'\u2033';
    return sign == degree ? L'd' : sign == minute ? L'\'' : sign == second ? L'"' : sign;
}

// Behind a number: a letter names its unit whatever the drawing's is; minutes and seconds follow degrees.
void readAngleRest(const wchar_t*& text, AngleUnit unit, double& degrees)
{
    const wchar_t letter = static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(typedFor(*text))));
    if (letter == L'g' || letter == L'r' || letter == L'd') {
        unit = letter == L'g' ? AngleUnit::Grads : letter == L'r' ? AngleUnit::Radians : AngleUnit::Degrees;
        ++text;
    }
    if (unit == AngleUnit::Grads)
        degrees *= 0.9;
    else if (unit == AngleUnit::Radians)
        degrees *= 180 / std::numbers::pi;
    if (letter != L'd')
        return;
    double part = 0;
    // 12d30'15" adds 30/60 and then 15/3600. In 12d15" the first pass meets a mark that isn't its
    // own and leaves the 15 to the second.
    for (const auto& [mark, share] : {std::pair(L'\'', 60.0), std::pair(L'"', 3600.0)}) {
        const wchar_t* at = text;
        if (!readDecimal(at, part))
            continue;
        const bool isLast =
            !*at || *at == L' ' || std::iswalpha(static_cast<std::wint_t>(*at)); // 12d30, N12d30E
        const bool isMarked = typedFor(*at) == mark;
        if (!isMarked && !isLast)
            continue;
        degrees += part / share;
        text = isMarked ? at + 1 : at;
        if (isLast)
            return;
    }
}

// N 45d E: from north or south towards east or west. Degrees from the X axis, counter-clockwise.
bool readBearing(const wchar_t*& text, double& degrees)
{
    const auto letter = [&] {
        skipBlanks(text);
        return static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(*text)));
    };
    const wchar_t from = letter();
    if (from == L'e' || from == L'w') {
        ++text;
        degrees = from == L'e' ? 0 : 180;
        return true;
    }
    if (from != L'n' && from != L's')
        return false;
    ++text;
    skipBlanks(text);
    const double start = from == L'n' ? 90 : 270;
    double turn = 0;
    degrees = start;
    if (!readDecimal(text, turn))
        return true; // north or south itself
    readAngleRest(text, AngleUnit::Degrees, turn);
    const wchar_t to = letter();
    if (to != L'e' && to != L'w')
        return false;
    ++text;
    // From north towards west and from south towards east is counter-clockwise: N 45d W is 90 + 45
    // = 135, S 45d E is 270 + 45 = 315, but N 45d E is 90 - 45 = 45.
    degrees = start + ((from == L'n') == (to == L'w') ? turn : -turn);
    return true;
}

} // namespace

bool scannat(const wchar_t* text, int* value)
{
    long long number = 0;
    const wchar_t* c = text;
    // Stops at the first number above INT_MAX, long before a long long could overflow.
    for (; *c >= L'0' && *c <= L'9' && number <= INT_MAX; ++c)
        number = number * 10 + (*c - L'0');
    if (c == text || *c || number > INT_MAX)
        return false;
    *value = static_cast<int>(number);
    return true;
}

bool scanrval(const wchar_t* text, double* value, bool fractions)
{
    const double sign = readSign(text);
    double number = 0, part = 0;
    if (!(fractions && readFraction(text, number))) {
        if (!readDecimal(text, number))
            return false;
        // 1-1/2 is read as 1 and then 1/2. The copy goes ahead alone, so a blank or - without a
        // fraction after it stays unread.
        const wchar_t* behind = text;
        if (fractions && (*behind == L'-' || *behind == L' ') && readFraction(++behind, part)) {
            number += part;
            text = behind;
        }
    }
    skipBlanks(text);
    if (*text)
        return false;
    *value = sign * number;
    return true;
}

bool getang(const wchar_t* text, int mode, double* angle, double* raw, int units)
{
    AngleStyle style = styleFor(mode);
    if (units >= 0)
        style.unit = static_cast<AngleUnit>(units);
    double degrees = 0;
    const bool isBearing = readBearing(text, degrees);
    if (!isBearing) {
        const double sign = readSign(text);
        if (!readDecimal(text, degrees))
            return false;
        readAngleRest(text, style.unit, degrees);
        // The sign comes last because minutes and seconds were added to the bare degrees: -12d30'
        // is -12.5, not -11.5.
        degrees *= sign;
    }
    skipBlanks(text);
    if (*text)
        return false;
    // Bearings count from the X axis whatever the drawing says, so base and direction don't touch
    // them.
    const double typed = degrees * std::numbers::pi / 180;
    *angle = isBearing ? typed : style.base + (style.clockwise ? -typed : typed);
    // The angle before base and direction: with a base of 90 degrees and clockwise angles, 30
    // gives an angle of 60 and a raw one of 30, both in radians.
    if (raw)
        *raw = typed;
    return true;
}
