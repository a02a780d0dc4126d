/*
 * Passes construction on to CZrCoreInput, and sets and tests the extended bits of a request's
 * packet.
 */
#include "input/CZrGetUserInput.h"

#include "requests/request_bits.h"

CZrGetUserInput::CZrGetUserInput() : CZrGetUserInput(0, nullptr) {}

CZrGetUserInput::CZrGetUserInput(int flags, const wchar_t* keywords) : CZrCoreInput(flags, keywords) {}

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
    // Without HasExtended the answer is 0, whatever the extended bits hold.
    const bool isValid = m_packet.controlBits & InputControl::HasExtended;
    return isValid ? static_cast<int>(m_packet.extendedBits) & bits : 0;
}
