// Numbers with which selections are asked for and answered.
#pragma once

// How objects are selected.
enum LNSEL_TYP : int {
    LNSEL_NONE = 0, // above 0: so many picks
    LNSEL_BOX = -1, // a window or a crossing, by its direction
    LNSEL_WINDOW = -2,
    LNSEL_LAST = -3,
    LNSEL_CROSSING = -4,
    LNSEL_ENTITY = -5, // given by a program
    LNSEL_SSET = -6,   // likewise
    LNSEL_ALL = -7,
    LNSEL_FENCE = -8,
    LNSEL_CPOLYGON = -9,
    LNSEL_WPOLYGON = -10,
    LNSEL_PICK_OTHER = -11, // with the key that adds or removes
    LNSEL_PICK = -12,       // a window begins where nothing lies
    LNSEL_IMPLIED = -13,
    LNSEL_ALL_X = -14, // also what can't be seen
    LNSEL_GROUP = -15,
    LNSEL_OTHER = -16, // what a command's own keyword gave
    LNSEL_STOP = -19,
    LNSEL_AREA = -20,
    LNSEL_PICK_ALL = -21, // no window begins
    LNSEL_CANCELLED = -22,
    LNSEL_PICKED_FIRST = -23,
    LNSEL_PREVIOUS = -24,
    LNSEL_OCCLASS = -25,
    LNSEL_QUICKFENCE = -26,
    LNSEL_UNUSABLE = -30
};

// How a selection prompt behaves.
namespace SelectionFlag
{
inline constexpr int KeepsHighlight = 0x1;
inline constexpr int KeepsMenuItem = 0x2;
inline constexpr int AllowsDuplicates = 0x10;
inline constexpr int TakesText = 0x40; // any, in place of a click
inline constexpr int Nested = 0x100;
inline constexpr int RemovesFromGroups = 0x800; // begins by removing, and answers how many went
inline constexpr int AddsToGroups = 0x1000;     // answers how many came
inline constexpr int Single = 0x2000;           // ends with the first answer, also an empty one
inline constexpr int NoWindowByPick = 0x4000;
inline constexpr int ThroughViewports = 0x8000;
inline constexpr int TakesPickedFirst = 0x10000;
inline constexpr int InSpace = 0x40000;
inline constexpr int TakesParts = 0x80000; // whatever keys are held
inline constexpr int OffersParts = 0x100000;
inline constexpr int IgnoresPickedFirst = 0x2000000;
inline constexpr int TakesWays = 0x4000000;      // with Nested: Last and the like name objects, too
inline constexpr int MayFindNothing = 0x8000000; // all is done then
} // namespace SelectionFlag

// How one search works.
namespace QueryFlag
{
inline constexpr int TopLevel = 0x2;
inline constexpr int WithoutGroups = 0x10; // members of a group come alone
inline constexpr int RecordsNesting = 0x20;
inline constexpr int AllowsDuplicates = 0x40;
inline constexpr int AllUnderTheBox = 0x80;
inline constexpr int SortsFence = 0x100;
inline constexpr int ThroughViewports = 0x800;
inline constexpr int LeafOnly = 0x1000;
inline constexpr int InSpace = 0x2000; // also where only an application knows that the object is there
inline constexpr int Parts = 0x8000;
inline constexpr int PointsOnly = 0x40000; // objects are met where they draw points, not by their lines
inline constexpr int EdgesOnly = 0x80000;  // or by their lines alone
inline constexpr int AnyPart = 0x200000;   // whatever the command or SUBOBJSELECTIONMODE wants
inline constexpr int Exact = 0x40000000;   // typed windows, which know nothing of pixels
} // namespace QueryFlag

// Reasons for which a command refuses objects.
namespace RejectBit
{
inline constexpr int NotInUcsPlane = 1 << 0;
inline constexpr int NoOwner = 1 << 1; // a part of something that can't be opened
inline constexpr int Viewport = 1 << 2;
inline constexpr int NoViewport = 1 << 3;
inline constexpr int LockedLayer = 1 << 4;
inline constexpr int InactiveViewport = 1 << 5;
inline constexpr int OtherSpace = 1 << 6;
inline constexpr int SheetViewport = 1 << 7;
inline constexpr int Filter = 1 << 8;
inline constexpr int NotExplodable = 1 << 9;
inline constexpr int Array = 1 << 10;
inline constexpr int Reference = 1 << 11;
inline constexpr int UnevenScale = 1 << 12;
inline constexpr int NoEdge = 1 << 13;          // TRIM can't cut with it
inline constexpr int TurnedDimension = 1 << 14; // out of the user's plane
inline constexpr int NotClippable = 1 << 15;
inline constexpr int OutsideWorkSet = 1 << 16;
inline constexpr int Hatch = 1 << 17;
inline constexpr int OleFrame = 1 << 18;
inline constexpr int Constraint = 1 << 19;
inline constexpr int OutsideArrayEdit = 1 << 20;
inline constexpr int Count = 1 << 21;  // for the summary
inline constexpr int Report = 1 << 22; // each one

inline constexpr int ForEditing = 0x1100D0;                   // what most commands that change objects refuse
inline constexpr int ForReading = OtherSpace | SheetViewport; // and those that leave them as they are
} // namespace RejectBit
