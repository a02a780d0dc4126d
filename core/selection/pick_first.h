// Objects that the user picked before a command.
#pragma once

namespace PickFirst
{
inline constexpr wchar_t Pick = L'A'; // at the pointer
inline constexpr wchar_t UseFilters = L'D';
inline constexpr wchar_t Forget = L'H';
inline constexpr wchar_t Cancel = L'W'; // Escape at the prompt
inline constexpr wchar_t Clear = L'Z';  // also after each command
} // namespace PickFirst

// What happens to them now; the key says what.
bool pickfirst(wchar_t key, void* argument, void* second);

bool hasPickedFirst();       // something is picked now
bool isPickFirstSelecting(); // a window is being drawn at the prompt
