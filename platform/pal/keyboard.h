// The one keyboard layout that this program knows: which key gives which character. No dead keys.
#pragma once

namespace zr::Keyboard
{
// The key that gives the character, with or without Shift; 0 when it needs no key of its own.
int keyFor(wchar_t character);
// What the key gives; 0 for none.
wchar_t characterOf(int key, bool shift, bool control);
int scanCodeOf(int key); // never 0
} // namespace zr::Keyboard

// What the message of a key says about it, in the upper half of lParam.
namespace zr::KeyStroke
{
inline constexpr unsigned WithAlt = 0x2000;
inline constexpr unsigned HeldOn = 0x4000; // it was down already
} // namespace zr::KeyStroke
