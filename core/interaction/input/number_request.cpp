// Numbers and angles.
#include <cerrno>
#include <cmath>
#include <cwchar>
#include <cwctype>

#include "application/messages.h"
#include "base/old_globals.h"
#include "database/classic_numbers.h"
#include "database/coordinates.h"
#include "geometry/classic_vectors.h"
#include "input/message_names.h"
#include "input/private/ValueRequest.h"
#include "requests/prompts.h"
#include "requests/typed_places.h"
#include "requests/typed_text.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"

namespace
{

constexpr short endOfSentence = 13;
constexpr short orOption = 12;

// Accepts text only if all of it is one number: "12a", empty text, "-0" and numbers too large for
// long long fail. errno is cleared first because wcstoll sets it on overflow but doesn't reset it
// on success.
bool readWholeNumber(const wchar_t* text, long long& value)
{
    wchar_t* end = nullptr;
    errno = 0;
    value = std::wcstoll(text, &end, 10);
    return end != text && !*end && !errno && !(value == 0 && *text == L'-');
}

// What would fit, in words.
ZrString rangeText(long long low, long long high)
{
    // From 3 to 3 names one number, from 0 to 1 names two, and from 1 to 5 gives a range. With
    // long long, low + 1 can't overflow for limits that come from int.
    if (low == high)
        return ZrString::format(rcCoreMsg(Message::OneNumberExpected), low);
    return ZrString::format(
        rcCoreMsg(low + 1 == high ? Message::TwoNumbersExpected : Message::NumberInRangeExpected), low, high);
}

// Reads numbers until one fits.
template <class Number, class Parse>
int readNumber(CZrGetUserInput& input, ValueRequest& request, upacket& packet, Number& value,
               const ZrString& expected, const Parse& parse)
{
    // The loop ends with the first status other than Invalid. value is written only after a number
    // was parsed and not rejected, so any other outcome leaves the caller's number as it was.
    packet.controlBits |= InputControl::Field;
    for (;;) {
        // Text that was already read serves for the first pass only; the bit is cleared below so
        // that the next pass reads again.
        if (!request.has(InputControl::AlreadyRead))
            input.egetdat(&packet);
        packet.controlBits &= ~InputControl::AlreadyRead;
        // Comes first after the read, before the answer or the request is used any further.
        if (request.isGone())
            return UDStatus::Cancelled;
        Number number{};
        // After a cancel the text isn't parsed at all, and nvalid is set just as for a wrong
        // number.
        nvalid = cancel() || !parse(number);
        if (!nvalid) {
            if (request.rejects(static_cast<double>(number)))
                continue;
            value = number;
        }
        if (const int status = request.status(expected); status != UDStatus::Invalid)
            return status;
    }
}

// The angle of the user's X axis in the plane of flat entities.
double userAxisAngle()
{
    // An axis that comes out as (0, 1, 0) gives atan2(1, 0), about 1.5708, a quarter turn.
    ZrGeVector3d axis = ZrGeVector3d::kXAxis;
    cvutlv(axis.data(), axis.data());
    return std::atan2(axis.y, axis.x);
}

} // namespace

int CZrGetUserInput::GetReal(double* value)
{
    return GetReal(&m_packet, value);
}

// value has to point to a number, since it is handed to the begin notice and to the reading loop.
// The answer is parsed by scanrval, which is told whether the packet asks for a factor.
int CZrGetUserInput::GetReal(upacket* packet, double* value)
{
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::NoDocument;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingFor(*packet, endOfSentence, orOption));
    request.begin(&ZrEdInputContextReactor::beginGetReal, value);
    const int status = readNumber(*this, request, *packet, *value, rcCoreMsg(Message::NumberExpected),
                                  [&](double& number) { return scanrval(tbfr, &number, isFactor(*packet)); });
    return request.end(&ZrEdInputContextReactor::endGetReal, status, *value);
}

int CZrGetUserInput::GetInt(int& value, int low, int high)
{
    return GetInt(&m_packet, value, low, high);
}

// Reads a whole number from low to high, both included. Limits left at the ends of int count as
// none and give the plain message instead of a range.
int CZrGetUserInput::GetInt(upacket* packet, int& value, int low, int high)
{
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::NoDocument;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingFor(*packet, endOfSentence, orOption));
    request.begin(&ZrEdInputContextReactor::beginGetInteger, &value);
    // Without NotZero, limits of -5 and 10 become 0 and 10; with it they become 1 and 10.
    if (request.has(InputControl::NotNegative) && low <= 0 && high > low)
        low = request.has(InputControl::NotZero);
    const bool isLimited = low > std::numeric_limits<int>::min() || high < std::numeric_limits<int>::max();
    const int status = readNumber(*this, request, *packet, value,
                                  isLimited ? rangeText(low, high) : rcCoreMsg(Message::WholeNumberExpected),
                                  [&](int& number) {
                                      // Read as long long, so that 3000000000 is found to be above
                                      // high instead of being cut to an int.
                                      long long typed = 0;
                                      if (!readWholeNumber(tbfr, typed) || typed < low || typed > high)
                                          return false;
                                      number = static_cast<int>(typed);
                                      return true;
                                  });
    return request.end(&ZrEdInputContextReactor::endGetInteger, status, value);
}

int CZrGetUserInput::GetUnsignedLongInteger(unsigned* value)
{
    return GetUnsignedLongInteger(&m_packet, value);
}

int CZrGetUserInput::GetUnsignedLongInteger(upacket* packet, unsigned* value)
{
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::NoDocument;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingFor(*packet, endOfSentence, orOption));
    // 4294967295 is shown to them as -1; the caller's value isn't touched by this.
    int shown = static_cast<int>(*value); // listeners know signed numbers only
    request.begin(&ZrEdInputContextReactor::beginGetInteger, &shown);
    const int status = readNumber(
        *this, request, *packet, *value, rcCoreMsg(Message::WholeNumberExpected), [](unsigned& number) {
            // long long holds negative numbers and the whole unsigned range, so both -1 and
            // 4294967296 are recognized and refused.
            long long typed = 0;
            if (!readWholeNumber(tbfr, typed) || typed < 0 || typed > std::numeric_limits<unsigned>::max())
                return false;
            number = static_cast<unsigned>(typed);
            return true;
        });
    // Taken again, because the answer may have changed the value since the begin notice.
    shown = static_cast<int>(*value);
    return request.end(&ZrEdInputContextReactor::endGetInteger, status, shown);
}

int CZrGetUserInput::GetAngle(double* angle)
{
    return GetAngle(&m_packet, angle);
}

int CZrGetUserInput::GetAngle(upacket* packet, double* angle)
{
    return getAngle(*packet, angle, false);
}

int CZrGetUserInput::GetOrientationAngle(double* angle)
{
    return GetOrientationAngle(&m_packet, angle);
}

int CZrGetUserInput::GetOrientationAngle(upacket* packet, double* angle)
{
    return getAngle(*packet, angle, true);
}

// Gets an angle through GetAngle and also returns m_lastRawAngle, which that call leaves behind.
// The notices for the raw angle enclose those that GetAngle sends itself.
int CZrGetUserInput::GetRawAngle(double* angle, double* raw)
{
    constexpr short none = 0;
    ud_xset(static_cast<int>(InputExtended::IsIncluded));
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    upacket told = m_packet; // the request for the angle explains for itself what would fit
    ValueRequest request(*this, told, *m_pRequestRecord, none);
    request.begin(&ZrEdInputContextReactorExtended::beginGetRawAngle, request.basePoint());
    int status = GetAngle(angle);
    // GetAngle tested the angle it returns, but the raw one can differ: typed as 0.5 with ANGDIR
    // on, it becomes -0.5. Therefore it is tested here once more, and a rejected one leads to a
    // new question.
    while (status == UDStatus::Value && !request.isGone() && request.has(InputControl::NotNegative) &&
           request.rejects(m_lastRawAngle))
        status = GetAngle(angle);
    *raw = m_lastRawAngle;
    request.tellEnd(&ZrEdInputContextReactorExtended::endGetRawAngle, status, *raw);
    return status;
}

// Takes the angle from two points or, if there are none, from typed text. Both ways also set
// m_lastRawAngle.
int CZrGetUserInput::getAngle(upacket& packet, double* angle, bool isOrientation)
{
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, packet, *m_pRequestRecord, endingWithPoints(packet));
    // Added after endingWithPoints has looked at the packet, so the ending follows from the
    // caller's own bits.
    packet.controlBits |= InputControl::AtUcsElevation | InputControl::ThreeDimensionalPoint;
    request.begin(isOrientation ? &ZrEdInputContextReactor::beginGetOrientation
                                : &ZrEdInputContextReactor::beginGetAngle,
                  request.basePoint());
    int status = UDStatus::Invalid;
    while (status == UDStatus::Invalid) {
        // Set in each pass, before the points are read, so that a repeated question accepts a
        // number or an angle as well.
        ud_xset(&packet, InputExtended::NumberIsAnswer | InputExtended::AngleIsAnswer);
        ZrGePoint3d first, second;
        const int points = Get2Points(&packet, first.data(), second.data());
        if (request.isGone())
            return UDStatus::Cancelled;
        double answer = 0;
        if (points == 2) {
            answer = angleBetween(first, second, isOrientation);
        } else if (!points && nvalid && !cancel() && readAngle(tbfr, answer, isOrientation)) {
            nvalid = 0;
            // continue leaves status at Invalid, so the loop asks again. While dragret is set the
            // answer isn't put to rejects.
            if (!dragret && request.rejects(answer))
                continue;
        }
        // With an invalid or empty answer the caller's angle stays as it was.
        if (!nvalid)
            *angle = answer;
        // Cleared first, so that a pass that ends with points doesn't keep the mark of a typed
        // answer before it.
        packet.resultBits &= ~InputResult::Typed;
        packet.resultBits |= points ? 0 : InputResult::Typed;
        status = request.status(rcCoreMsg(Message::AngleExpected));
    }
    return request.end(isOrientation ? &ZrEdInputContextReactor::endGetOrientation
                                     : &ZrEdInputContextReactor::endGetAngle,
                       status, *angle);
}

bool CZrGetUserInput::isSlope() const
{
    return ud_xtest(static_cast<int>(InputExtended::IsSlope)) || turnsOutOfPlane();
}

// An orientation is a direction in the drawing; an angle turns something, so the base angle isn't part of it.
double CZrGetUserInput::angleBetween(const ZrGePoint3d& first, const ZrGePoint3d& second, bool isOrientation)
{
    const double direction = std::atan2(second.y - first.y, second.x - first.x);
    const double base = isSlope() ? 0 : getSysVarReal(L"ANGBASE");
    // With a direction of 90 degrees, a user axis at 30 and a base of 10, an angle is 50 and an
    // orientation stays 90. The raw angle is the same as the result here, unlike for typed text.
    m_lastRawAngle = fixangle(isOrientation ? direction : direction - userAxisAngle() - base);
    return m_lastRawAngle;
}

// N 45d E is the same direction whichever way angles count.
static bool isBearing(const wchar_t* text)
{
    while (*text == L' ')
        ++text;
    return std::iswalpha(static_cast<std::wint_t>(*text));
}

// Reads a typed angle with the drawing's settings or, after leading "<" marks, with fewer of them.
// On failure m_lastRawAngle keeps its former value.
bool CZrGetUserInput::readAngle(const wchar_t* text, double& angle, bool isOrientation)
{
    int marks = 0; // each takes away one of the drawing's settings
    while (text[marks] == L'<')
        ++marks;
    double raw = 0;
    // The number of marks serves as the mode itself: "<<45" is read as "45" in mode 2. For an
    // angle fewer than two marks mean Units, and for an orientation the mode is at least Drawing.
    const int mode = isOrientation ? std::max(marks, AngleMode::Drawing)
                     : marks < 2   ? AngleMode::Units
                                   : marks;
    if (!getang(text + marks, mode, &angle, &raw))
        return false;
    if (isOrientation) {
        // A typed orientation counts from the user's X axis, so 30 degrees with the axis at 90
        // gives 120 in the drawing. raw gets the same turn but doesn't go through fixangle.
        angle = fixangle(angle + userAxisAngle());
        raw += userAxisAngle();
    } else if (marks < 2 && getSysVarInt(L"ANGDIR") && !isSlope() && !isBearing(text + marks)) {
        // With ANGDIR on, a typed 30 turns the other way and raw becomes -30. Two marks, a slope
        // or a bearing leave the sign alone.
        angle = fixangle(-angle);
        raw = -raw;
    }
    m_lastRawAngle = raw;
    return true;
}
