// Who writes records of a kind of his own registers their reader. It first writes a record of the present
// state, so that the way back is the same.
#pragma once

class ZrDocUndoController;

// Kinds of records that the core adds to the drawing's.
namespace UndoRecord
{
inline constexpr unsigned short Mode = 0x0002;
inline constexpr unsigned short WindowConfiguration = 0x8000;
inline constexpr unsigned short View = 0x8001;
inline constexpr unsigned short EntityRegeneration = 0x8003;
inline constexpr unsigned short SysvarMonitor = 0xA003;
inline constexpr unsigned short WindowOrder = 0xC002;
} // namespace UndoRecord

using UndoReader = void (*)(ZrDocUndoController& history, unsigned short flags); // those of the record's code
bool readsUndoRecords(unsigned short kind, UndoReader read); // true, so that a constant can register
