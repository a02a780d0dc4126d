/*
 * Passes each request to one CZrGetUserInput, which lives as long as the object, and turns its
 * answer into the types that callers use. The requests end in take, which stores the status and
 * reports whether a value came; so status() and how() speak of the latest request, and must be
 * read before the next one.
 */
#include "questions/Reading.h"

#include "input/CZrGetUserInput.h"
#include "requests/request_bits.h"

// Keywords are matched only if there are options; without them the input gets null, not an empty
// text.
Reading::Reading(const Wishes& wishes, const ZrString& options)
    : m_input(std::make_unique<CZrGetUserInput>(
          static_cast<int>(wishes.control | (options.empty() ? 0 : InputControl::MatchKeywords)),
          options.empty() ? nullptr : options.c_str()))
{
    if (wishes.extended)
        m_input->ud_xset(static_cast<int>(wishes.extended));
}

// Defined here because the header only declares CZrGetUserInput, and unique_ptr needs the whole
// class to delete it.
Reading::~Reading() = default;

bool Reading::take(int status)
{
    m_status = status;
    return status == UDStatus::Value;
}

bool Reading::point(LocalPoint& point)
{
    return take(m_input->GetPoint(point.numbers().data()));
}

bool Reading::nextPoint(LocalPoint& point)
{
    return take(m_input->GetPointApplyOrtho(point.numbers().data()));
}

bool Reading::displacement(LocalVector& way)
{
    // A copy is filled and then written back. It starts with the old numbers, so they survive if
    // no value comes.
    ZrGeVector3d numbers = way.numbers();
    const bool isGiven = take(m_input->GetDisplacement(numbers.data()));
    way = LocalVector::ofNumbers(numbers);
    return isGiven;
}

bool Reading::length(double& length, std::optional<LocalVector>* way)
{
    m_input->ud_xset(static_cast<int>(InputExtended::LengthAsSeen));
    MeasuredDistance measured;
    // Starts with the caller's length, which therefore comes back unchanged if the request doesn't
    // set another.
    measured.value = length;
    const bool isGiven = take(m_input->GetDistanceAndOrientation(&m_input->packet(), &measured));
    length = measured.value;
    // Cleared also when nothing was given, so that no direction from an earlier look remains.
    if (way)
        *way = isGiven && measured.kind == MeasuredDistance::BetweenPoints
                   ? std::optional(LocalVector::ofNumbers(measured.vector))
                   : std::nullopt;
    return isGiven;
}

bool Reading::factor(double& factor, std::optional<LocalVector>* way)
{
    m_input->ud_xset(static_cast<int>(InputExtended::IsFactor));
    return length(factor, way);
}

bool Reading::cell(double& length, std::optional<UserVector>& diagonal)
{
    MeasuredDistance measured;
    measured.value = length;
    const bool isGiven = take(m_input->GetRectangle(&measured));
    length = measured.value;
    diagonal = isGiven && measured.kind == MeasuredDistance::BetweenPoints
                   ? std::optional(UserVector::ofNumbers(measured.vector))
                   : std::nullopt;
    return isGiven;
}

bool Reading::factors(double& x, double& y, bool* isShown)
{
    const int status = m_input->GetScaleFactor(&x, &y);
    *isShown = status == UDStatus::Value;
    // One typed factor has a status of its own, but counts as a value: 2 gives x = 2 and y = 2,
    // and take gets Value, so callers needn't know OneFactor.
    if (status == UDStatus::OneFactor)
        y = x;
    return take(status == UDStatus::OneFactor ? static_cast<int>(UDStatus::Value) : status);
}

bool Reading::angle(double& angle)
{
    return take(m_input->GetAngle(&angle));
}

bool Reading::direction(double& angle)
{
    return take(m_input->GetOrientationAngle(&angle));
}

bool Reading::count(unsigned& number)
{
    return take(m_input->GetUnsignedLongInteger(&number));
}

unsigned Reading::how() const
{
    return m_input->packet().resultBits;
}

bool Reading::isTyped() const
{
    return how() & InputResult::Typed;
}
