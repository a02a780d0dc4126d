// What a registered command may do and how it runs.
#pragma once

namespace CommandFlag
{
inline constexpr unsigned Transparent = 0x1;
inline constexpr unsigned UsesPickFirst = 0x2;
inline constexpr unsigned KeepsPickFirst = 0x4;
inline constexpr unsigned NotInPerspective = 0x8;
inline constexpr unsigned EndsMultiple = 0x10;
inline constexpr unsigned OnlyInLayouts = 0x20;
inline constexpr unsigned NotInPaperSpace = 0x40;
inline constexpr unsigned Undefined = 0x200;
inline constexpr unsigned ModalModule = 0x400;
inline constexpr unsigned LispDefined = 0x800;
inline constexpr unsigned MainModule = 0x2000;
inline constexpr unsigned BuiltIn = 0x10000;
inline constexpr unsigned DocumentReadLock = 0x80000;
inline constexpr unsigned DocumentExclusiveLock = 0x100000;
inline constexpr unsigned ApplicationContext = 0x200000;
inline constexpr unsigned ModelessMayInterrupt = 0x400000;
inline constexpr unsigned NotRemembered = 0x800000; // neither "previous command" nor completed
inline constexpr unsigned NoUndoGroup = 0x1000000;
inline constexpr unsigned NotInBlockEditor = 0x2000000;
inline constexpr unsigned Kept26 = 0x4000000; // only kept for modules that ask, as 30 and 31
inline constexpr unsigned ActionMacro = 0x8000000;
// It finds objects by picks and snaps alone, and those draw what waits: what a script makes with many such
// commands is drawn at once.
inline constexpr unsigned NeedsNoPicture = 0x10000000;
inline constexpr unsigned CoreTable = 0x20000000;
inline constexpr unsigned Kept30 = 0x40000000;
inline constexpr unsigned Kept31 = 0x80000000;
} // namespace CommandFlag
