// Codes of the records in an undo file.
#pragma once

// The kind of a record: its code with the bits of KindMask alone. The other bits are flags of the kind.
namespace UndoRecord
{
inline constexpr unsigned short KindMask = 0xE003;
inline constexpr unsigned short Control = 0x0003;
inline constexpr unsigned short XrefRestore = 0x2000;
inline constexpr unsigned short DbSpecial = 0x2001;
inline constexpr unsigned short Control2 = 0x2003;
inline constexpr unsigned short SysVarWillChange = 0xA000;
inline constexpr unsigned short SysVarChanged = 0xA001;
inline constexpr unsigned short HeaderVariable = 0xA002;
inline constexpr unsigned short SystemVariable = 0xC000;
inline constexpr unsigned short Text = 0xE000;
inline constexpr unsigned short Object = 0xE002;
inline constexpr unsigned short ObjectCreation = 0xE003;
} // namespace UndoRecord

// Flags of control records.
namespace UndoControl
{
inline constexpr unsigned short SubcommandBoundary = 0x0004;
inline constexpr unsigned short CommandBoundary = 0x0008;
inline constexpr unsigned short CommandBoundary2 = 0x0800;
inline constexpr unsigned short Mark = 0x0010;
inline constexpr unsigned short TransactionBoundary = 0x0020;
inline constexpr unsigned short TransactionWall = 0x0040;
inline constexpr unsigned short Offset = 0x0080; // 64 bits, behind group begins and marks
inline constexpr unsigned short GroupBegin = 0x0100;
inline constexpr unsigned short GroupEnd = 0x0200;
inline constexpr unsigned short CommandName = 0x0400; // 16-bit length in bytes, wide characters with a zero
inline constexpr unsigned short TaggedName = 0x1000; // a name that ends in the tag of a run of zooms and such
} // namespace UndoControl

// What a walk counts.
namespace UndoWalk
{
inline constexpr int Subcommands = 0; // never beyond a command boundary
inline constexpr int Steps = 1;       // count -1: to the mark, or all
inline constexpr int Transactions = 2;
inline constexpr int CountedSteps = 3; // as another walk has counted them: no run makes them more
} // namespace UndoWalk
