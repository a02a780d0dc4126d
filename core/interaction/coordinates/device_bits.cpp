// What device and modifiers mean for the request that reads.
#include "coordinates/CDig.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "variables/system_variables.h"

// Bits of upacket::resultBits that tell about device and modifiers.
namespace
{

// These first bits come straight from the modifiers, while the pick bits below also depend on
// system variables and are worked out in pickBits.
constexpr unsigned shiftHeld = 0x8;
constexpr unsigned controlHeld = 0x30;
constexpr unsigned picksSubentity = 0x200;
constexpr unsigned controlPick = 0x8000;
constexpr unsigned subentityByMode = 0x10000;
// Whatever set_auxbits may set from its device table has to be in this mask too, or it would stay
// in the packet from an earlier event. 0x3E0000 is 0x20000 to 0x200000 of that table together.
constexpr unsigned allDeviceBits = 0x4 | shiftHeld | controlHeld | 0x80 | 0x100 | picksSubentity | 0x800 |
                                   0x1000 | controlPick | subentityByMode | 0x3E0000;

bool isChord(unsigned modifiers)
{
    // Compared with the whole pair, since a plain test for nonzero would take Shift alone for a
    // chord.
    const auto held = [&](unsigned bits) { return (modifiers & bits) == bits; };
    return held(PointerModifier::Shift | PointerModifier::Third) ||
           held(PointerModifier::Control | PointerModifier::Third);
}

unsigned pickBits(unsigned modifiers)
{
    enum { Never = 0, OnlyControl = 1, ByMode = 2 };
    const int legacy = getSysVarInt(L"LEGACYCTRLPICK");
    const bool control = modifiers & PointerModifier::Control;
    const bool byMode = legacy == ByMode && getSysVarInt(L"SUBOBJSELECTIONMODE");
    unsigned bits = 0;
    // With LEGACYCTRLPICK 2 and SUBOBJSELECTIONMODE set, controlPick comes even without Control:
    // the result is 0x8000, and 0x18000 once Control is held.
    if ((control && (legacy == Never || legacy == ByMode)) || byMode)
        bits |= controlPick;
    if (byMode && control)
        bits |= subentityByMode;
    if (legacy == OnlyControl ? control : isChord(modifiers))
        bits |= picksSubentity;
    return bits;
}

} // namespace

void wipe_auxbits(upacket* packet)
{
    packet->resultBits &= ~allDeviceBits;
}

void set_auxbits(upacket* packet, const idevpkt* event)
{
    static constexpr struct {
        unsigned short device;
        unsigned result;
    } devices[] = {{2, 0x20000}, {4, 0x800}, {8, 0x40000}, {16, 0x80000}, {32, 0x100000}, {64, 0x200000}};

    // Bits are only added from here on, so those of the last event must go first.
    wipe_auxbits(packet);
    if (event->kind == DeviceKind::Key) {
        if (event->keyFlags & 1)
            packet->resultBits |= InputResult::ForceEcho;
        // Keys leave here because keyFlags is read as a device mask further down.
        return;
    }
    if (event->code == PointerEvent::PickRelease)
        packet->resultBits |= InputResult::AtRelease;
    if (event->modifiers & PointerModifier::Shift)
        packet->resultBits |= shiftHeld;
    if (event->modifiers & PointerModifier::Control)
        packet->resultBits |= controlHeld;
    packet->resultBits |= pickBits(event->modifiers);
    // Flags can come together: 6 is 2 and 4 and gives 0x20800.
    for (const auto& device : devices)
        if (event->keyFlags & device.device)
            packet->resultBits |= device.result;
}
