/*
 * Judges the text of one input field against the request it answers. validate() tries keywords
 * first, then a scale factor, then an integer or a number as the field's type demands, and last a
 * whole place with separators; the outcome is kept in validity. Strict checks want a finished
 * value, while the others let through what can still become one, such as "-" or "5,".
 */
#include "dynamicinput/CZrDynInputData.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <cwchar>

#include "application/messages.h"
#include "database/classic_numbers.h"
#include "requests/keyword_text.h"
#include "requests/message_names.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"

using namespace ZrDynInput;

namespace
{
constexpr wchar_t modifiers[] = L"#*@", beginnings[] = L"#*+-.@";

bool isNumber(const ZrString& text, DiFieldType type, double& number)
{
    switch (type) {
    case X:
    case Y:
    case Z:
    case Distance: return scanDistance(text, &number);
    case Orientation:
    case Angle: return getang(text, 1, &number);
    case Real: return scanrval(text, &number, false);
    default: return false;
    }
}
} // namespace

DiCoordModifier getCoordModifier(const ZrString& text)
{
    return text == L"@" ? Relative : text == L"#" ? Absolute : text == L"*" ? World : NoModifier;
}

bool startsBearing(wchar_t character)
{
    constexpr int surveyor = 4;
    // With other angle units an N is no bearing, and callers can take it for an option.
    return getSysVarInt(L"AUNITS") == surveyor && isCompassPoint(character);
}

bool isCompassPoint(wchar_t character)
{
    return ZrString(L"nsewNSEW").find(character) != ZrString::npos;
}

bool CZrDynInputData::numericValue(double& number, bool strict) const
{
    // Empty text is accepted and leaves number as it was, so the caller has to set it beforehand.
    if (value.empty() || isNumber(value, fieldType, number))
        return true;
    // The range test relies on the order of DiFieldType: types outside X to Distance get no second
    // chance.
    if (fieldType < X || fieldType > Distance || !std::wcschr(beginnings, value.front()))
        return false;
    // A modifier belongs to the first field: "@5" passes there and fails in a later one.
    if (value.size() > 1 && !isFirst && std::wcschr(modifiers, value.front()))
        return false;
    const std::size_t start = value.find_first_not_of(beginnings);
    // Nothing but signs and modifiers so far, which is enough unless strict.
    if (start == ZrString::npos)
        return !strict;
    return scanDistance(value.substr(start), &number);
}

CZrDynInputData::Validity CZrDynInputData::keywordIn(const upacket& request, bool strict) const
{
    const auto among = [&](const wchar_t* list, bool collect) {
        short count = 0;
        ZrString candidates;
        const bool fits = matchKeyword(value, list, collect, count, candidates) > 0;
        return !fits ? Valid : count < 2 ? OneKeyword : SeveralKeywords;
    };
    const bool hasOwn = !request.keywordList.empty();
    // The request's own keywords win over the general ones. Unless strict, they are compared only
    // if the request has MatchKeywords set.
    if (hasOwn && (strict || (request.controlBits & InputControl::MatchKeywords)))
        if (const Validity own = among(request.keywordList, strict); own != Valid)
            return own;
    // What may stand in place of any point.
    for (const unsigned list : {Message::ReferenceKeywords, Message::TrackingKeywords,
                                Message::OffsetKeywords, Message::MiddleKeywords, Message::SnapKeywords})
        if (const Validity other = among(rcCoreMsg(list), true); other != Valid)
            return other;
    return Valid;
}

CZrDynInputData::Validity CZrDynInputData::integerFor(const upacket& request) const
{
    const bool isShort = fieldType == ShortInteger;
    const bool notZero = request.controlBits & InputControl::NotZero;
    const bool notNegative = request.controlBits & InputControl::NotNegative;
    wchar_t* end = nullptr;
    // Read into a wider type, so that a number too large for the field is refused below instead of
    // wrapping.
    const long long number = std::wcstoll(value, &end, 10);
    // As a number, notZero is 1 or 0, which is just the lowest value allowed when negatives
    // aren't. If only zero is barred, the last test below catches it.
    const long long low = notNegative ? notZero : isShort ? SHRT_MIN : INT_MIN;
    const long long high = isShort ? SHRT_MAX : INT_MAX;
    const bool isAllowed = end != value.c_str() && number >= low && number <= high && !(notZero && !number);
    return isAllowed ? Valid : Invalid;
}

// "5,5" or "@3<45".
bool CZrDynInputData::isPlace(bool strict) const
{
    const std::size_t start = value.find_first_not_of(L"@#*"), separator = value.find_first_of(L",<");
    if (start >= separator || separator == ZrString::npos)
        return false;
    CZrDynInputData part;
    const auto isPart = [&](std::size_t from, std::size_t to, DiFieldType type) {
        double number = 0;
        part.fieldType = type;
        part.value = value.substr(from, to - from);
        return part.value.empty() ? !strict : part.numericValue(number, strict);
    };
    // Without a second comma find gives npos, and min makes that the end of the text. For "@3<45"
    // the parts are "3" as Distance and "45" as Orientation; "1,2,3" has its Z from position 4 on.
    const std::size_t second = separator + 1, end = std::min(value.find(L',', second), value.size());
    return isPart(start, separator, Distance) &&
           isPart(second, end, value[separator] == L'<' ? Orientation : X) &&
           (end == value.size() || isPart(end + 1, value.size(), Z));
}

CZrDynInputData::Validity CZrDynInputData::validate(const upacket* request, bool strict, bool skipKeywords)
{
    // Without a request there are no rules to apply, and any text is Valid.
    validity = value.empty() ? Empty : Valid;
    if (value.empty() || !request)
        return validity;
    if (!skipKeywords)
        validity = keywordIn(*request, strict);
    if (validity != Valid)
        return validity;
    double number = 0;
    // Text that is no factor isn't refused yet; it goes on to the test for the field's type.
    if (isFactor(*request) && scanrval(value, &number, true))
        return Valid;
    if (fieldType == ShortInteger || fieldType == LongInteger)
        validity = integerFor(*request);
    else if (fieldType != NoNumber && fieldType != Text)
        validity = numericValue(number, strict) || (takesPlace && isPlace(strict)) ? Valid : Invalid;
    return validity;
}
