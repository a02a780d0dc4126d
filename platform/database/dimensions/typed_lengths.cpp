#include "database/dimensions/typed_lengths.h"

#include <algorithm>
#include <cwctype>
#include <regex>

#include "database/dimensions/measured_text.h"
#include "database/dimensions/unit_signs.h"
#include "database/text/paragraph_codes.h"
#include "database/ZrDbDimension.h"

namespace
{

// Stands for what ties a length to the number: the beginning of a stack, or a sign of the font for
// tolerances, such as the one for depth.
constexpr wchar_t tie = L'^';

constexpr const wchar_t* signsOfTolerances = L"\\Fgdt;";

ZrString nameOf(int unit)
{
    const auto* const sign = std::ranges::find_if(zr::unitSigns, [=](const zr::UnitSign& each) {
        return each.unit == unit && std::iswalpha(static_cast<wint_t>(each.text[0]));
    });
    return sign == std::end(zr::unitSigns) ? ZrString() : ZrString(sign->text);
}

// Nobody types this blank, which never parts number and unit: so they are known again.
ZrString joined(int unit)
{
    const ZrString name = nameOf(unit);
    return name.empty() ? name : L"\\~" + name;
}

const std::wregex& joinedUnit()
{
    static const std::wregex any(LR"(\\~(?:mm|cm|dm|km|m|in|ft|yd))");
    return any;
}

// As somebody has typed it, without the codes of paragraphs.
std::wstring readable(const ZrString& contents)
{
    const std::wstring typed = std::regex_replace(std::wstring(contents), joinedUnit(), L"");
    const ZrString words = zr::withSigns(typed).replaceAll(L"\\X", L"\\P").replaceAll(L"\\~", L" ");
    const wchar_t *at = words.c_str(), *const end = at + words.size();
    std::wstring text;
    while (at < end) {
        const wchar_t* const next = zr::behindCode(at, end);
        const ZrString code(std::wstring(at, next));
        if (const wchar_t letter = zr::unicodeLetter(at, end)) {
            text += letter;
            at += zr::unicodeLength;
        } else if (next == at) {
            text += *at++;
        } else if (code.equalsNoCase(signsOfTolerances)) {
            text += tie;
            at = std::find(next, end, L'}');
        } else {
            if (code.starts_with(L"\\S"))
                text += tie + std::wstring(code.begin() + 2, code.end() - 1);
            else if (code == L"\\P")
                text += L' ';
            at = next;
        }
    }
    return text;
}

std::wregex expression(const std::wstring& text)
{
    return std::wregex(text, std::regex::icase | std::regex::optimize);
}

bool has(const std::wstring& text, const std::wregex& wanted)
{
    return std::regex_search(text, wanted);
}

// Scales, angles, slopes, dates and numbers of pieces, and lengths that name their own unit.
std::wstring withoutOtherNumbers(const std::wstring& text)
{
    static const std::wregex others =
        expression(LR"(\d+ *: *[\d.,]+|[\d.,]*\d *[°%]( *\d+'( *[\d.,]+")?)?|\d+\.\d+\.\d+)"
                   LR"(|[-x×(]? *\d+ *(pl|pc|off|hole|eq|req|stk|st[cü])|(\d+' *-? *)?[\d.,/]*\d *)" +
                   std::wstring(zr::anyUnitSign));
    return std::regex_replace(text, others, L"_");
}

bool hasLengths(const std::wstring& text)
{
    // Whole numbers may as well count something, or name it.
    static const std::wregex lengths =
        expression(LR"([.,]\d|<> *[-+x×*/] *\d|[∅⌀] *\d|\d *[x×@] *\d|(^|[^[:alpha:]])[rx×] *\d)"
                   LR"(|\d *(deep|depth|long|thick)|(deep|depth|thick) *\d)");
    return has(withoutOtherNumbers(text), lengths);
}

} // namespace

zr::TypedLengths zr::typedLengths(const ZrString& contents)
{
    if (contents.find(ZrDbDimension::valueMark) == contents.npos || contents == ZrDbDimension::valueMark)
        return {};
    static const std::wregex
        tolerance = expression(LR"([±^][^\d^<>]{0,3}\d[\d.,/]*(?![\d.,/]| *°))"),
        metricName =
            expression(LR"((^|[^[:alpha:]])(m|mj|tr)<>|<> ?\^?(js|[d-hkmnprs])([5-9]|1[0-3])(?!\d))"),
        withUnit = expression(LR"((<>|\d) *)" + std::wstring(anyUnitSign));
    const std::wstring text = readable(contents);
    const bool isMetricName = has(text, metricName);
    return {isMetricName || has(text, tolerance) || hasLengths(text), has(text, withUnit), isMetricName};
}

ZrString zr::formNamingUnit(const ZrString& form, int unit, int unitOfDrawing)
{
    if (std::wcmatch named; std::regex_search(form.c_str(), named, joinedUnit()))
        return named.str() == joined(unitOfDrawing) ? ZrString(named.prefix().str() + named.suffix().str())
                                                    : form;
    const ZrString& mark = ZrDbDimension::valueMark;
    const std::size_t at = form.find(mark);
    const ZrString name = unit == unitOfDrawing ? ZrString() : joined(unit);
    return ZrString(form).insert(at == form.npos ? 0 : at + mark.size(), name);
}

ZrString zr::frameNamingUnit(const ZrString& frame, int unit, int unitOfDrawing)
{
    // Codes, signs and names such as A1; a number; its unit; what tells that it is an angle or a scale, or
    // counts
    static const std::wregex parts =
        expression(LR"(\{\\F[^}]*\}|\\[a-z][^;\\]*;|\^J|%%.|[a-z]+[\d.,]+|([\d.,/]*\d)((?:\\~| )*)" +
                   std::wstring(anyUnitSign) + L")?( *(?:°|%%d|[:x×]))?");
    constexpr int inches = 1, millimetres = 4; // else they may be meant in these, too
    const bool isKnown = unit != unitOfDrawing && (unit == inches || unit == millimetres);
    const ZrString own = joined(unitOfDrawing), name = isKnown ? joined(unit) : ZrString();
    const std::wstring text(frame);
    ZrString named;
    auto from = text.begin();
    for (std::wsregex_iterator part(text.begin(), text.end(), parts), end; part != end; ++part) {
        const auto &number = (*part)[1], &letters = (*part)[2];
        if (!number.matched || (*part)[3].matched)
            continue;
        const ZrString now = !letters.matched ? name : letters.str() == own ? ZrString() : letters.str();
        named += ZrString(std::wstring(from, number.second)) + now;
        from = letters.matched ? letters.second : number.second;
    }
    return named + ZrString(std::wstring(from, text.end()));
}
