// What dimensions tell of lengths, where another unit counts than in the drawing that they come from.
#include "database/dimensions/lengths_told.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <regex>

#include "database/dimensions/dimension_data.h"
#include "database/dimensions/numbers_at_home.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/typed_lengths.h"
#include "database/dimensions/unit_signs.h"
#include "database/drawing_units.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/unit_texts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/units.h"

namespace
{

using Names = std::initializer_list<const wchar_t*>;

constexpr Names tolerance = {L"DIMTOL", L"DIMLIM", L"DIMTP", L"DIMTM"},
                inBrackets = {L"DIMALT",   L"DIMALTF",   L"DIMALTU",  L"DIMALTD", L"DIMALTZ",
                              L"DIMAPOST", L"DIMALTRND", L"DIMALTTD", L"DIMALTTZ"},
                formOfNumbers = {L"DIMLUNIT", L"DIMDEC", L"DIMZIN", L"DIMFRAC"};

bool isSame(double one, double other)
{
    constexpr double rounding = 1e-6;
    return std::abs(one / other - 1) < rounding;
}

ZrDbHeaderValue valueIn(const ZrDbHeader& look, const wchar_t* name)
{
    return zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look);
}

void take(ZrDbDimension& dimension, Names names, const ZrDbHeader& from)
{
    const ZrDbHeader now = zr::lookOf(dimension);
    for (const wchar_t* const name : names)
        if (const ZrDbHeaderValue value = valueIn(from, name); value != valueIn(now, name))
            zr::setOwnValue(dimension, name, value);
}

constexpr short decimal = 2, engineering = 3, architectural = 4, fractional = 5, ofDesktop = 6;
constexpr short alternateOfDesktop = 8; // in brackets

// Feet and inches, and fractions.
bool isInFeet(const ZrDbHeader& look)
{
    return look.dimlunit() >= engineering && look.dimlunit() <= fractional;
}

bool isInParts(const ZrDbHeader& look)
{
    return look.dimlunit() == architectural || look.dimlunit() == fractional;
}

bool isDecimal(const ZrDbHeader& look)
{
    return look.dimlunit() == decimal || look.dimlunit() == ofDesktop;
}

constexpr int inches = 1; // as INSUNITS has it

// 7/8 of a foot would be 10 1/8 inches as well.
bool isInOddParts(const ZrDbHeader& look, int unit)
{
    return look.dimlunit() == fractional && unit != inches;
}

const wchar_t* signOf(double metres) // null: there is none
{
    const auto* const found = std::ranges::find_if(
        zr::unitSigns, [&](const zr::UnitSign& each) { return isSame(zr::metresOfUnit(each.unit), metres); });
    return found == std::end(zr::unitSigns) ? nullptr : found->text;
}

// What names the unit of a number: right behind it, as in 12 mm wide, or at the end.
struct Letters {
    std::size_t at = 0, count = 0;
    int unit = 0;           // 0: nothing does
    bool mayBeWord = false; // 12 in oak
};

Letters lettersBehind(std::size_t number, const ZrString& form)
{
    static const std::wstring ofParagraphs = LR"(^(?:[\s({\[]|\\[~XPLlOoKk]|\\[HFfCcAWTQp][^;]*;)*)";
    static const std::wstring sign = L"(" + std::wstring(zr::anyUnitSign) + L")";
    static const std::wregex behind(ofParagraphs + sign + LR"((\s+[[:alnum:]])?)");
    static const std::wregex atEnd(LR"((?:^|[^\d\s]\s+|[^[:alnum:]\s]))" + sign + L"$()"); // not: + 5 mm
    std::wcmatch found;
    const wchar_t* const text = form.c_str() + number;
    if (!std::regex_search(text, found, behind) && !std::regex_search(text, found, atEnd))
        return {};
    const ZrString named(found.str(1));
    const int unit = std::ranges::find_if(zr::unitSigns, [&](const zr::UnitSign& each) {
                         return named.equalsNoCase(each.text);
                     })->unit;
    return {number + static_cast<std::size_t>(found.position(1)), named.size(), unit,
            named.equalsNoCase(L"in") && found.length(2) > 0};
}

// Of DIMPOST and DIMAPOST, which follow the number as a whole if they have no mark for it.
Letters lettersOf(const ZrString& form)
{
    for (const ZrString mark : {ZrDbDimension::valueMark, ZrDbDimension::alternateMark})
        if (const std::size_t at = form.find(mark); at != form.npos)
            return lettersBehind(at + mark.size(), form);
    return lettersBehind(0, form);
}

// Typed beside the mark of a number.
Letters lettersIn(const ZrString& words, const ZrString& mark)
{
    const std::size_t at = words.find(mark);
    return at == words.npos ? Letters() : lettersBehind(at + mark.size(), words);
}

// The number is so many times larger now, so its unit is as much smaller.
ZrString renamed(ZrString form, const Letters& letters, double growth)
{
    if (!letters.unit)
        return form;
    if (const wchar_t* const now = signOf(zr::metresOfUnit(letters.unit) / growth))
        return form.replace(letters.at, letters.count, now);
    const std::size_t blank = letters.at > 0 && form[letters.at - 1] == L' ' ? 1 : 0;
    return form.erase(letters.at - blank, letters.count + blank);
}

// As the style here names the unit, if nothing has named it so far.
ZrString formIn(const ZrString& form, double growth, const ZrString& ofStyle)
{
    if (const Letters letters = lettersOf(form); letters.unit)
        return renamed(form, letters, growth);
    const Letters here = lettersOf(ofStyle);
    const ZrString rest = here.unit ? ZrString(ofStyle).erase(here.at, here.count) : ofStyle;
    const bool isOnlyMark = rest == ZrDbDimension::valueMark || rest == ZrDbDimension::alternateMark;
    return rest == form || (form.empty() && isOnlyMark) ? ofStyle : form;
}

// By which a dimension multiplies what it measures. Below 0 it does so only on sheets.
double lengthFactor(const ZrDbHeader& look)
{
    return look.dimlfac() > 0 ? look.dimlfac() : 1;
}

// What tells its unit: the form of its numbers, else its own words.
Letters lettersOf(const ZrDbHeader& look, const ZrString& words)
{
    const Letters ofForm = lettersOf(look.dimpost());
    return ofForm.unit ? ofForm : lettersIn(words, ZrDbDimension::valueMark);
}

// Feet and inches stay where the drawing has no other form for its numbers.
bool tellsOwnFeet(const ZrDbHeader& look, int unitBefore, int unit, const ZrDbHeader& here)
{
    if (!isInFeet(look) || look.dimlunit() == fractional)
        return false;
    return unitBefore == inches ? !zr::isMetricUnit(unit) || isInFeet(here) : lengthFactor(look) != 1;
}

// Lengths such as 32 m in a drawing in millimeters: they are right in each other drawing, too. Without a
// factor they have never been true, unless it is the drawing's unit that was wrong.
bool tellsOwnUnit(const ZrDbHeader& look, const ZrString& words, int unitBefore, int unit,
                  const ZrDbHeader& here)
{
    const Letters letters = lettersOf(look, words);
    if (!letters.unit)
        return tellsOwnFeet(look, unitBefore, unit, here);
    const double factor = lengthFactor(look);
    const bool isTrue = isSame(factor, zr::metresOfUnit(unitBefore) / zr::metresOfUnit(letters.unit));
    return letters.unit != unitBefore &&
           (isTrue || (!letters.mayBeWord && (factor != 1 || letters.unit != unit)));
}

const ZrDbHeader& valuesOfStyle(const ZrDbDimension& dimension)
{
    return zr::valuesOfStyle(dimension, zr::dataOf(&dimension).style);
}

struct Numbers {
    bool areMetric, areOnSheet;
};

// A metric plan whose present numbers are feet and inches tells these throughout.
bool willBeMetric(const ZrDbDimension& dimension, int unit)
{
    return zr::isMetricUnit(unit) && !isInFeet(dimension.database()->imp()->header());
}

// Where others tell feet and inches, that says nothing of metric numbers.
double factorOf(const ZrDbHeader& others, Numbers numbers)
{
    return numbers.areMetric && isInFeet(others) ? 1 : lengthFactor(others);
}

// As others here do it, if they have this factor. On a sheet the drawing's present one may be for its view,
// and says nothing of the model.
std::optional<double> factorOfOthers(const ZrDbDimension& dimension, double wanted, Numbers numbers)
{
    const double ofStyle = factorOf(valuesOfStyle(dimension), numbers),
                 present =
                     numbers.areOnSheet ? ofStyle : factorOf(dimension.database()->imp()->header(), numbers);
    for (const double each : {ofStyle, present, 1.0})
        if (isSame(each, wanted))
            return each;
    return {};
}

constexpr int feet = 2, metres = 6;
constexpr int decimetres = 14; // nobody means these who doesn't name them

// In which its number counts. 0: centimeters look as a detail 10:1 in millimeters does. Drawings in meters
// and feet get no such details.
int unitTold(int unit, double lengthFactor, int next = 0)
{
    const double size = zr::metresOfUnit(unit) / lengthFactor;
    const auto* const found = std::ranges::find_if(
        zr::unitSigns, [=](const zr::UnitSign& each) { return isSame(zr::metresOfUnit(each.unit), size); });
    if (lengthFactor == 1 || found == std::end(zr::unitSigns))
        return unit;
    const bool mayBeDetail = isSame(lengthFactor, 0.1) && next != metres && next != feet;
    return mayBeDetail || found->unit == decimetres ? 0 : found->unit;
}

// Such as 365 in a plan in meters: elsewhere nothing would say that these are centimeters.
bool tellsUnnamedUnit(int unit, double lengthFactor, const Letters& letters, int next)
{
    const int told = unitTold(unit, lengthFactor, next);
    return !letters.unit && told && told != unit;
}

// The numbers that a dimension shows are so many times larger now.
struct Growth {
    double factor;
    int unitBefore, unit; // in which they count, and that of the drawing
    double length;        // that it tells
};

constexpr int mostDecimals = 8;

// With which numbers that are so many times larger are as accurate as before.
int decimalsFor(const ZrDbHeader& look, double growth)
{
    constexpr double rounding = 1e-6;
    const double smallest = std::pow(isInParts(look) ? 2 : 10, -look.dimdec()) * growth;
    return std::clamp(static_cast<int>(std::ceil(-std::log10(smallest) - rounding)), 0, mostDecimals);
}

// Tolerances keep their digits where these only move, as from millimeters into meters, and get no zeros at
// their end for that. Else they have as many as they need once they are shown.
int toleranceDecimals(const ZrDbHeader& now, const ZrDbHeader& before, double growth)
{
    const double places = std::log10(growth);
    if (!isSame(std::pow(10, std::round(places)), growth))
        return now.dimtdec();
    const auto isZero = [](double tolerance, int place) {
        const double parts = std::pow(10, place);
        return std::fmod(halvesUp(tolerance, parts) * parts + 0.5, 10) < 1;
    };
    int decimals = std::min<int>(before.dimtdec() - static_cast<int>(std::round(places)), mostDecimals);
    while (decimals > now.dimtdec() && isZero(now.dimtp(), decimals) && isZero(now.dimtm(), decimals))
        --decimals;
    return std::max<int>(decimals, now.dimtdec());
}

// The style here has more decimals, and leaves out zeros at their end: 1500.00 would become 1500.
bool losesZeros(const ZrDbHeader& look, const ZrDbHeader& ofStyle)
{
    return look.dimdec() < ofStyle.dimdec() && !(look.dimzin() & DimZin::NoTrailingZeros) &&
           ofStyle.dimzin() & DimZin::NoTrailingZeros;
}

// As many as others here have, if these don't round away what it told before: 35 mm aren't 0.04 m.
void tellDecimals(ZrDbDimension& dimension, const ZrDbHeader& look, const Growth& growth)
{
    const ZrDbHeader now = zr::lookOf(dimension), ofStyle = valuesOfStyle(dimension);
    if (isInParts(now) && isInParts(ofStyle) && growth.factor < 1 && now.dimdec() < ofStyle.dimdec())
        zr::leaveToStyle(dimension, L"DIMDEC"); // whole millimeters aren't whole inches
    if (!isDecimal(now))
        return;
    const ZrDbHeader& others = losesZeros(now, ofStyle) ? look
                               : isDecimal(ofStyle)     ? ofStyle
                                                        : dimension.database()->imp()->header();
    const auto isZero = [&](int place) {
        const double parts = std::pow(10, place), digit = halvesUp(growth.length, parts) * parts / 10;
        return std::abs(digit - std::round(digit)) < 0.05;
    };
    int decimals = decimalsFor(look, growth.factor);
    const bool isCut = !isSame(growth.factor, 1) && !(now.dimzin() & DimZin::NoTrailingZeros);
    while (isCut && decimals > others.dimdec() && isZero(decimals))
        --decimals;
    constexpr short ofMetric = 2; // in new drawings; those in inches have more, and may have become metric
    const int usual = growth.factor > 1 && isDecimal(look)
                          ? std::min(others.dimdec(), std::max(look.dimdec(), ofMetric))
                          : others.dimdec();
    ZrDbHeader accurate = now;
    accurate.setDimdec(std::max(decimals, usual));
    if (isDecimal(ofStyle) && accurate.dimdec() == ofStyle.dimdec())
        zr::leaveToStyle(dimension, L"DIMDEC"); // it may tell fractions from now on
    else
        take(dimension, {L"DIMDEC"}, accurate);
}

// In brackets the main number stands as it was, as the style here writes them or as it was written itself.
void putInBrackets(ZrDbDimension& dimension, const ZrDbHeader& look, const Growth& growth)
{
    const ZrDbHeader ofStyle = valuesOfStyle(dimension);
    ZrDbHeader now = ofStyle;
    if (!isSame(ofStyle.dimaltf(), 1 / growth.factor)) {
        now.setDimaltf(1 / growth.factor);
        now.setDimaltu(look.dimlunit() == ofDesktop ? alternateOfDesktop : look.dimlunit());
        now.setDimaltd(look.dimdec());
        now.setDimaltz(look.dimzin());
        now.setDimaltrnd(look.dimrnd());
        now.setDimalttd(look.dimtdec());
        now.setDimalttz(look.dimtzin());
    }
    now.setDimalt(look.dimalt());
    now.setDimapost(formIn(look.dimapost(), 1 / growth.factor, ofStyle.dimapost()));
    take(dimension, inBrackets, now);
    const ZrString& words = dimension.dimensionText();
    dimension.setDimensionText(
        renamed(words, lettersIn(words, ZrDbDimension::alternateMark), 1 / growth.factor));
}

// The length in brackets stays as it is, unless the main number has its unit now.
void tellSecondUnit(ZrDbDimension& dimension, const ZrDbHeader& look, const Growth& growth)
{
    const bool isRightHere =
        isSame(look.dimaltf(), 1 / growth.factor) && !zr::hasOwnValue(dimension, L"DIMALTF");
    if (isSame(look.dimaltf(), growth.factor))
        putInBrackets(dimension, look, growth);
    else if (!isRightHere)
        zr::setOwnValue(dimension, L"DIMALTF", look.dimaltf() / growth.factor);
}

void tellGrown(ZrDbDimension& dimension, const ZrDbHeader& look, const Growth& growth)
{
    ZrDbHeader now = look;
    now.setDimtp(look.dimtp() * growth.factor);
    now.setDimtm(look.dimtm() * growth.factor);
    now.setDimrnd(look.dimrnd() * growth.factor);
    const ZrDbHeader& others = valuesOfStyle(dimension);
    const bool becomesFeet =
        isInFeet(others) && !isInFeet(look) && !zr::isMetricUnit(growth.unit) &&
        isSame(zr::metresOfUnit(growth.unitBefore) / growth.factor, zr::metresOfUnit(inches));
    const ZrString words = dimension.dimensionText();
    if (const Letters letters = lettersOf(look, words); !letters.unit || letters.unit == growth.unitBefore) {
        const Letters typed = lettersIn(words, ZrDbDimension::valueMark);
        const double renaming =
            becomesFeet && others.dimlunit() != fractional ? 0 : growth.factor; // 0: to none
        now.setDimpost(formIn(look.dimpost(), renaming, typed.unit ? look.dimpost() : others.dimpost()));
        dimension.setDimensionText(renamed(words, typed, renaming));
    }
    take(dimension, {L"DIMTP", L"DIMTM", L"DIMRND", L"DIMPOST"}, now);
    tellSecondUnit(dimension, look, growth);
    if (becomesFeet)
        take(dimension, formOfNumbers, others);
    else if (look.dimtol() && isDecimal(look)) {
        now.setDimtdec(zr::lookOf(dimension).dimtdec());
        now.setDimtdec(toleranceDecimals(now, look, growth.factor));
        take(dimension, {L"DIMTDEC"}, now);
    }
}

// What is read with the number in its middle.
ZrString wordsAround(const ZrDbDimension& dimension, const ZrDbHeader& look)
{
    const ZrString &mark = ZrDbDimension::valueMark, &words = dimension.dimensionText();
    const bool hasMark = look.dimpost().find(mark) != ZrString::npos;
    const ZrString form = hasMark ? look.dimpost() : mark + look.dimpost();
    return words.empty() ? form : ZrString(words).replaceAll(mark, form);
}

void nameUnit(ZrDbDimension& dimension, const zr::TypedLengths& typed, int told, int unit)
{
    const ZrDbHeader look = zr::lookOf(dimension);
    const bool isClear = typed.nameUnit || (isInFeet(look) && look.dimlunit() != fractional) ||
                         (typed.isMetricName && zr::isMetricUnit(told));
    const ZrString form = zr::formNamingUnit(look.dimpost(), isClear ? unit : told, unit);
    if (form == valuesOfStyle(dimension).dimpost())
        zr::leaveToStyle(dimension, L"DIMPOST");
    else if (form != look.dimpost())
        zr::setOwnValue(dimension, L"DIMPOST", form);
}

// Numbers that are so many times a length in this unit tell it in the one that letters name. Without letters
// each may be meant.
bool isTrue(double told, double metres, int named)
{
    return std::ranges::any_of(zr::unitSigns, [&](const zr::UnitSign& each) {
        return (named ? each.unit == named : each.unit != decimetres) &&
               isSame(told, metres / zr::metresOfUnit(each.unit));
    });
}

// Its brackets tell plain numbers.
bool suitsEachUnit(const ZrDbHeader& look)
{
    return (look.dimaltu() == decimal || look.dimaltu() == alternateOfDesktop) &&
           !lettersOf(look.dimapost()).unit;
}

} // namespace

bool zr::tellsTrueLengths(const ZrDbHeader& look, int unit, double scale)
{
    return isTrue(std::abs(look.dimlfac()) * scale, metresOfUnit(unit), lettersOf(look.dimpost()).unit);
}

ZrDbHeader zr::valuesInNewUnit(const ZrDbHeader& look, int unitBefore, int unit, double onPaper)
{
    const double factor = metresOfUnit(unitBefore) / metresOfUnit(unit), lengths = lengthFactor(look);
    const bool staysRight = onPaper > 0 ? !isSame(std::abs(look.dimlfac()) * onPaper, 1)
                                        : isSame(lengths, factor) // meters, of a drawing in millimeters
                                              || tellsOwnUnit(look, {}, unitBefore, unit, look);
    const bool becomesTrue =
        onPaper == 0 && !staysRight && tellsUnnamedUnit(unitBefore, lengths, lettersOf(look.dimpost()), unit);
    const double growth = staysRight ? 1 : becomesTrue ? factor / lengths : factor;
    ZrDbHeader now = look;
    if (onPaper == 0 || look.dimlfac() < 0) // else it is for sheets, where they are as large as before
        now.setDimscale(look.dimscale() * factor);
    if (onPaper > 0)
        now.setDimlfac(look.dimlfac() * growth);
    else if (staysRight)
        now.setDimlfac(isSame(lengths, factor) ? 1 : lengths / factor);
    else if (becomesTrue)
        now.setDimlfac(1);
    now.setDimrnd(look.dimrnd() * growth);
    const bool losesFractions = growth != 1 && isInOddParts(look, unit);
    if (losesFractions)
        now.setDimlunit(decimal);
    if (isDecimal(look) || losesFractions)
        now.setDimdec(std::max<int>(look.dimdec(), decimalsFor(look, growth)));
    if (look.dimtol() || look.dimlim()) {
        now.setDimtp(look.dimtp() * growth);
        now.setDimtm(look.dimtm() * growth);
        if (isDecimal(look))
            now.setDimtdec(toleranceDecimals(now, look, growth));
    }
    if (look.dimalt()) // the old unit goes into the brackets of the new one, unless these are made for theirs
        now.setDimaltf(isSame(look.dimaltf(), growth) && suitsEachUnit(look) ? 1 / growth
                                                                             : look.dimaltf() / growth);
    if (growth != 1 && lettersOf(look.dimpost()).unit == unitBefore)
        now.setDimpost(formIn(look.dimpost(), growth, look.dimpost()));
    return now;
}

void zr::keepLengths(const ZrDbDimension& original, ZrDbDimension& copy)
{
    const ZrDbHeader look = lookOf(original), here = lookOf(copy);
    take(copy, {L"DIMLFAC", L"DIMRND"}, look);
    if (look.dimtol() || look.dimlim() || here.dimtol() || here.dimlim())
        take(copy, tolerance, look);
    if (look.dimalt() || here.dimalt())
        take(copy, inBrackets, look);
    if (look.dimpost() != here.dimpost() &&
        (lettersOf(look.dimpost()).unit || lettersOf(here.dimpost()).unit))
        take(copy, {L"DIMPOST"}, look);
    if (isInFeet(here) && !isInFeet(look))
        take(copy, formOfNumbers, look);
    else if (isDecimal(here) && isDecimal(look)) {
        take(copy, {L"DIMDEC"}, look);
        if (losesZeros(look, here))
            take(copy, {L"DIMZIN"}, look);
    }
    if (typedLengths(wordsAround(original, look)).areThere) // 2.000±.005 has its zeros
        take(copy, {L"DIMZIN", L"DIMDSEP"}, look);
}

void zr::keepNumbersShown(const ZrDbDimension& original, ZrDbDimension& copy)
{
    if (!dataOf(&original).shownBlock())
        return;
    if (const ZrDbHeader look = lookOf(original); isInFeet(look) != isInFeet(lookOf(copy)))
        take(copy, formOfNumbers, look);
}

bool zr::countsInches(const ZrDbDimension& dimension)
{
    const ZrDbHeader look = lookOf(dimension);
    return !dimension.isAngular() && isInFeet(look) && look.dimlunit() != fractional &&
           lengthFactor(look) == 1;
}

// 1 where the style is for details that are drawn larger or smaller: this one has told true lengths.
static double trueFactorOfStyle(const ZrDbDimension& dimension, int unit, Numbers numbers)
{
    const ZrDbHeader& style = ::valuesOfStyle(dimension);
    return zr::tellsTrueLengths(style, unit, 1) ? factorOf(style, numbers) : 1;
}

static void tellInNewUnit(ZrDbDimension& dimension, int unitBefore, int unit, double onPaper)
{
    using namespace zr;
    const double factor = metresOfUnit(unitBefore) / metresOfUnit(unit);
    ZrDbHeader look = lookOf(dimension);
    const double own = look.dimlfac();
    if (onPaper > 0) // as if it measured the model itself
        look.setDimlfac(std::abs(own) * onPaper);
    const double before = lengthFactor(look);
    const bool isLength = !dimension.isAngular();
    const TypedLengths typed = isLength ? typedLengths(wordsAround(dimension, look)) : TypedLengths();
    const bool stays =
        typed.areThere || (isLength && tellsOwnUnit(look, dimension.dimensionText(), unitBefore, unit,
                                                    dimension.database()->imp()->header()));
    const double same = before / factor; // tells the same number
    // Centimeters that a plan in millimeters tells would be a detail, but not where they came as true
    // lengths.
    const NumbersAtHome home = numbersAtHome(dimension);
    const int next = home.unit != unitBefore && home.wereTrue(own) ? metres : unit;
    const Numbers numbers{.areMetric = !stays && willBeMetric(dimension, unit), .areOnSheet = onPaper > 0};
    const Letters letters = lettersOf(look, dimension.dimensionText());
    const bool tellsTruth =
        before == 1 || (onPaper == 0 && tellsUnnamedUnit(unitBefore, before, letters, next));
    double now = factorOfOthers(dimension, same, numbers)
                     .value_or(stays        ? same
                               : tellsTruth ? trueFactorOfStyle(dimension, unit, numbers)
                                            : before); // others belong to details that are drawn larger
    if (!stays && letters.unit == unitBefore && !signOf(metresOfUnit(unitBefore) * before / (now * factor)))
        now = before; // a style for details here
    if (now != before)
        setOwnValue(dimension, L"DIMLFAC", onPaper > 0 ? own * now / before : now);
    if (typed.areThere)
        nameUnit(dimension, typed, unitTold(unitBefore, before), unit);
    const double length = dimension.measurement() * now * (onPaper > 0 ? factor / onPaper : 1);
    const int told = tellsTruth ? unitTold(unitBefore, before, next) : unitBefore;
    const Growth growth{now * factor / before, told, unit, length};
    if (!isSame(growth.factor, 1) && isLength)
        tellGrown(dimension, look, growth);
    if (!stays &&
        ((isMetricUnit(unit) && isInFeet(look)) || (growth.factor != 1 && isInOddParts(look, unit))))
        take(dimension, formOfNumbers, dimension.database()->imp()->header());
    if (!stays && isLength)
        tellDecimals(dimension, look, growth);
    dimension.recomputeDimBlock(true);
}

// What is typed, or in brackets, may name the unit as well.
static bool isPlain(const ZrDbDimension& dimension, const ZrDbHeader& look)
{
    return dimension.dimensionText().empty() && !look.dimalt();
}

// 100 times a length in a plan in millimeters is a detail 1:100 there, and centimeters in a plan in meters.
// Feet may be those of a plan in millimeters. Those that follow their style come home as it has done.
static zr::NumbersAtHome homeOf(const ZrDbDimension& dimension, int unitBefore)
{
    const ZrDbHeader look = zr::lookOf(dimension);
    const bool isInUnit = unitTold(unitBefore, lengthFactor(look)) == unitBefore && !isInFeet(look);
    if (zr::NumbersAtHome own = zr::numbersAtHome(dimension); isPlain(dimension, look) && own.unit)
        return own;
    if (isInUnit)
        return {};
    const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(zr::styleInUse(dimension));
    return style ? zr::numbersAtHome(*style) : zr::NumbersAtHome();
}

// Feet that a plan in millimeters tells are feet again there, though they were inches in between.
static bool comesHome(ZrDbDimension& dimension, int unitBefore, int unit)
{
    const zr::NumbersAtHome home = homeOf(dimension, unitBefore);
    ZrDbHeader look = zr::lookOf(dimension);
    if (home.unit != unit || !home.areMissing(look, unitBefore))
        return false;
    zr::enlargeNumbers(look, zr::metresOfUnit(unitBefore) / zr::metresOfUnit(unit));
    zr::comeHome(look, home);
    if (const ZrDbHeader& style = valuesOfStyle(dimension);
        isInFeet(style) && style.dimlfac() != 1 && isSame(style.dimlfac(), look.dimlfac()))
        for (const wchar_t* const name : formOfNumbers) // the style of that name elsewhere had no feet
            zrdbName2HdrMethod()->lookupHdrMethod(name)->set(look, valueIn(style, name));
    if (isInFeet(look) && look.dimlunit() != fractional && unit != inches && lengthFactor(look) == 1)
        return false; // 12 mm would be a foot
    take(dimension, zr::valuesOfNumbers, look);
    take(dimension, {L"DIMRND", L"DIMTP", L"DIMTM"}, look);
    dimension.recomputeDimBlock(true);
    return true;
}

static void noteHome(ZrDbDimension& dimension, const ZrDbHeader& before, bool hadOwnUnit, int unitBefore)
{
    const ZrDbHeader now = zr::lookOf(dimension);
    const bool hasOther = !zr::tellSameUnit(before, now), isScaled = lengthFactor(now) != 1;
    if (isScaled ||
        (isPlain(dimension, before) &&
         ((hadOwnUnit && hasOther) || zr::numbersAtHome(dimension).areMissing(before, unitBefore))))
        zr::noteNumbers(dimension, before, now, unitBefore);
}

void zr::tellLengthsAnew(ZrDbDimension& dimension, int unitBefore, int unit, double onPaper)
{
    if (onPaper > 0 || dimension.isAngular())
        return tellInNewUnit(dimension, unitBefore, unit, onPaper);
    if (comesHome(dimension, unitBefore, unit))
        return;
    const ZrDbHeader before = lookOf(dimension);
    const bool hasOwnUnit = // others come home with their style
        hasOwnValue(dimension, L"DIMLFAC") || hasOwnValue(dimension, L"DIMLUNIT");
    tellInNewUnit(dimension, unitBefore, unit, onPaper);
    noteHome(dimension, before, hasOwnUnit, unitBefore);
}

bool zr::isForView(const ZrDbDimension& dimension, double scale)
{
    const ZrDbHeader look = lookOf(dimension);
    const int named = lettersOf(look, dimension.dimensionText()).unit,
              unit = dimension.database()->insunits();
    const double factor = std::abs(look.dimlfac()), inModel = factor * scale;
    constexpr int millimetres = 4; // many draw in these and never set INSUNITS
    if (factor == 1)
        return false; // for views of all scales
    if (!named)       // 10 tells millimeters of a model in centimeters, also in a view 1:10
        return isSame(inModel, 1) && !isSame(factor, metresOfUnit(unit) / metresOfUnit(millimetres));
    return isTrue(inModel, metresOfUnit(unit ? unit : inches), named) ||
           (unit <= inches && isTrue(inModel, metresOfUnit(millimetres), named));
}

zr::LengthsTold zr::lengthsTold(const ZrDbDimension& dimension, double scale)
{
    const ZrDbHeader look = lookOf(dimension);
    const int named = lettersOf(look, dimension.dimensionText()).unit,
              unit = dimension.database()->insunits();
    const double factor = std::abs(look.dimlfac()), inModel = factor * scale;
    const auto isTrue = [&](double told, double metres) { return ::isTrue(told, metres, named); };
    constexpr double millimetre = 0.001; // sheets count in these or in inches, whatever the model does
    if ((!isTrue(factor, millimetre) && !isTrue(factor, inch * millimetre)) ||
        isSame(inModel, std::abs(::valuesOfStyle(dimension).dimlfac())))
        return LengthsTold::OfModel;
    const bool isInUnit = isTrue(inModel, metresOfUnit(unit ? unit : inches));
    if (named && isInUnit)
        return LengthsTold::OfModel;
    // Many draw in metric units and never set INSUNITS.
    const auto isTrueIn = [&](int usual) { return isTrue(inModel, metresOfUnit(usual)); };
    constexpr int millimetres = 4, centimetres = 5, metres = 6;
    return isInUnit || std::ranges::any_of(std::array{millimetres, centimetres, metres}, isTrueIn)
               ? LengthsTold::OfEither
               : LengthsTold::OfPaper;
}
