/*
 * Keeps the extended bits of a request's packet in step with the flag that makes them count, and
 * holds the request's own polar values in a private State. Distance and angle requests end as
 * cancelled and leave their outputs untouched.
 */
#include "input/CZrGetUserInput.h"

struct CZrGetUserInput::State {
    double lastPolarAngle = 0;
    double lastPolarDistance = 0;
};

CZrGetUserInput::CZrGetUserInput() : CZrGetUserInput(0, nullptr) {}

CZrGetUserInput::CZrGetUserInput(int flags, const wchar_t* keywords)
    : CZrCoreInput(flags, keywords), m(std::make_unique<State>())
{
}

// Defined here because unique_ptr needs the complete State to delete it.
CZrGetUserInput::~CZrGetUserInput() = default;

// Copies the values into this object's own State; the inherited packet stays as it was.
CZrGetUserInput& CZrGetUserInput::operator=(const CZrGetUserInput& other)
{
    *m = *other.m;
    return *this;
}

void CZrGetUserInput::ud_xset(int bits)
{
    ::ud_xset(&m_packet, bits);
}

void CZrGetUserInput::ud_xset(upacket* packet, int bits)
{
    ::ud_xset(packet, bits);
}

int CZrGetUserInput::ud_xtest(int bits) const
{
    const bool isValid = m_packet.controlBits & InputControl::HasExtended;
    return isValid ? static_cast<int>(m_packet.extendedBits) & bits : 0;
}

void CZrGetUserInput::ud_xclear(int bits)
{
    m_packet.extendedBits &= ~static_cast<unsigned>(bits);
    // The flag goes with the last bit: clearing 2 from 6 leaves 4 and keeps it, clearing 4 then
    // drops it.
    if (!m_packet.extendedBits)
        m_packet.controlBits &= ~InputControl::HasExtended;
}

// Values between two points come with the measuring commands.
int CZrGetUserInput::GetDistance(double*)
{
    return UDStatus::Cancelled;
}

int CZrGetUserInput::GetDistance(upacket*, double*)
{
    return UDStatus::Cancelled;
}

int CZrGetUserInput::GetDistanceAndInputType(double*, short*)
{
    return UDStatus::Cancelled;
}

int CZrGetUserInput::GetAngle(double*)
{
    return UDStatus::Cancelled;
}

int CZrGetUserInput::GetAngle(upacket*, double*)
{
    return UDStatus::Cancelled;
}

bool CZrGetUserInput::GetDUCSMode()
{
    return false;
}

bool zredIsLassoSelectionActive()
{
    return false;
}
