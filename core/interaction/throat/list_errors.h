// Why a request of a list program or a module failed: users read the number as ERRNO, and programs.md
// explains it.
#pragma once

#include "runtime/resbuf.h"
#include "variables/asymb.h"

namespace ListError
{
inline constexpr int None = 0;
inline constexpr int NoSuchName = 1;
inline constexpr int ForeignName = 2;
inline constexpr int TooManySets = 3;
inline constexpr int NoSuchSet = 4;
inline constexpr int NoEntity = 5;
inline constexpr int NothingPicked = 7; // programs tell a miss from Enter by it
inline constexpr int EmptyList = 8;
inline constexpr int NothingThere = 10;
inline constexpr int NoSuchObject = 13;
inline constexpr int BadSystem = 15;
inline constexpr int FromPaper = 16;
inline constexpr int NothingToTransform = 17;
inline constexpr int NoPlane = 17;
inline constexpr int NoDictionary = 18;
inline constexpr int NoEntry = 19;
inline constexpr int VertexFlags = 20;
inline constexpr int Text = 22;
inline constexpr int OtherType = 24;
inline constexpr int Layer = 25;
inline constexpr int Linetype = 26;
inline constexpr int Colour = 27;
inline constexpr int TextStyle = 28;
inline constexpr int UnknownGroup = 30;
inline constexpr int SequenceEnd = 32;
inline constexpr int Handle = 33;
inline constexpr int LockedLayer = 35;
inline constexpr int CantBeMade = 36;
inline constexpr int Vertices = 37;
inline constexpr int Direction = 42;
inline constexpr int NoBlockName = 43;
inline constexpr int NoBlockFlags = 44;
inline constexpr int BlockName = 45;
inline constexpr int BlockFailed = 46;
inline constexpr int Missing = 47;
inline constexpr int DataGroup = 48;
inline constexpr int Braces = 49;
inline constexpr int NoApplication = 50;
inline constexpr int TooMuchData = 51;
inline constexpr int NothingAnswered = 52;
inline constexpr int SameApplication = 53;
inline constexpr int Viewport = 54;
inline constexpr int BlockOfReference = 55;
inline constexpr int NoValue = 72;
inline constexpr int FileNotFound = 73;
inline constexpr int UnevenMatrix = 82;
inline constexpr int InvalidSymbol = 83;
inline constexpr int NotAList = 84;
inline constexpr int NobodyToAsk = 85;
inline constexpr int CommandIsRunning = 92;
inline constexpr int ModuleNotLoaded = 93;
inline constexpr int NoSuchViewport = 94;
inline constexpr int InvalidView = 95;
inline constexpr int UnknownMode = 98;
inline constexpr int PolylineFlags = 103;
inline constexpr int Size = 1003;
inline constexpr int KeyExists = 1023;
inline constexpr int KeyRefused = 1033;
inline constexpr int WrongObject = 1034;
inline constexpr int ModuleNotUnloaded = 94;
// From 1000 on it is a status of the drawing, and this.
inline constexpr int OfDrawing = 1000;
} // namespace ListError

inline int failed(int error)
{
    ol_errno = static_cast<short>(error);
    return ListStatus::Error;
}

inline int listStatus(bool isDone)
{
    return isDone ? ListStatus::Normal : ListStatus::Error;
}
