// Objects that the user picks while no command runs. They stay marked until a command takes them, or leaves
// them as its earlier selection.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

// What happens to them now. For commands that are told by letters.
namespace PickFirst
{
inline constexpr wchar_t Pick = L'A';   // at the pointer; the argument is the pick's upacket
inline constexpr wchar_t Hide = L'D';   // a command takes them: they stay, unmarked
inline constexpr wchar_t Forget = L'E'; // one object, the argument's ZrDbObjectId
inline constexpr wchar_t CopyTo = L'G'; // the argument's SSet
inline constexpr wchar_t Show = L'H';   // marks them
inline constexpr wchar_t AreShown = L'J';
inline constexpr wchar_t Changed = L'N'; // by somebody else
inline constexpr wchar_t LetGo = L'P';   // a command doesn't take them: they become its earlier selection
inline constexpr wchar_t Ask = L'Q';     // only answers
inline constexpr wchar_t Replace = L'S'; // by the argument's SSet; null: by nothing
inline constexpr wchar_t Drop = L'p';    // the same, after dragging
inline constexpr wchar_t Cancel = L'W';  // Escape at the prompt
inline constexpr wchar_t Clear = L'Z';
inline constexpr wchar_t Cull = L'T';        // without those of the argument's SSet; null: only tells it
inline constexpr wchar_t Refresh = L'U';     // one object, the argument's ZrDbObjectId, was drawn anew
inline constexpr wchar_t ForgetEntry = L'e'; // the argument's ent_id
inline constexpr wchar_t Mark = L'f';        // once more: they were drawn anew
} // namespace PickFirst

// True: objects are picked, and PICKFIRST lets commands take them. After Pick: the pick was used; else a
// text was typed instead, which stands in tbfr.
bool pickfirst(wchar_t key, void* argument, void* second);

void tellPickedChanged();    // to whoever listens to the editor
bool hasPickedFirst();       // that a command may take
SSet pickedForPrograms();    // filters hear of it as of a prompt, and may change what the program gets
bool isPickFirstSelecting(); // a window is being drawn at the prompt
// The only class of picked objects that commands may take. Empty: any.
void zredSetPickFirstHandlerFilter(const ZrString& className);

// Picks one object and, of it, the parts between two points of the user's that its application selects.
// False: there are none, or a command runs.
bool zredSubSelect(const ZrDbObjectId& entity, const ZrGePoint3d& from, const ZrGePoint3d& to);
