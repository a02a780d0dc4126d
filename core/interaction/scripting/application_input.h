// What applications ask the user. Points are in the user's coordinate system, angles radians; texts of
// prompts may be null. All answer a ListStatus: None for Enter, Keyword when a keyword was typed, which
// zredGetInput gives then.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

struct osnapData;
struct ZrEdJigInputData;

// What the next request accepts, and only that one.
namespace InputRule
{
inline constexpr int NotNull = 0x1;
inline constexpr int NotZero = 0x2;
inline constexpr int NotNegative = 0x4;
inline constexpr int BeyondLimits = 0x8;
inline constexpr int DashedLine = 0x20;
inline constexpr int TwoDimensional = 0x40;
inline constexpr int AnyText = 0x80;
inline constexpr int NumberIsDistance = 0x100; // towards the pointer, also with AnyText
inline constexpr int DynamicUcs = 0x200;       // the user's system lies down on the face under the pointer
inline constexpr int NoZAngles = 0x400;
inline constexpr int NoObjectSnap = 0x800;
inline constexpr int NumberIsAnswer = 0x1000; // not a distance towards the pointer
} // namespace InputRule
int zredInitGet(int rules, const wchar_t* keywords);

int zredGetPoint(const double* base, const wchar_t* prompt, double* point);
// Also tells what the point snapped to.
int zds_getpointx(const double* base, const wchar_t* prompt, double* point, osnapData* snaps);
// The same with a point in the drawing's working coordinates, at any text as an answer, and with the editor's
// own status. Control below 0: as above.
inline constexpr int PointAtElevation = 0x8000; // of the control: in the user's plane
int zds_getpointxEx(const double* base, const wchar_t* prompt, double* point, osnapData* snaps, int control,
                    int* status, bool hasOwnBand);
int zredGetCorner(const double* base, const wchar_t* prompt, double* point); // the base is needed
// Where a point snaps to by modes such as "mid,end", as if it were clicked. Error: to nothing.
int zredOsnap(const double* point, const wchar_t* modes, double* place);
int zredGetDist(const double* base, const wchar_t* prompt, double* distance);
int zredGetAngle(const double* base, const wchar_t* prompt, double* angle);
int zredGetOrient(const double* base, const wchar_t* prompt, double* angle); // from the user's X axis
int zredGetReal(const wchar_t* prompt, double* value);
int zredGetInt(const wchar_t* prompt, int& value);
int zredGetInt(const wchar_t* prompt, int& value, int low, int high);
int zredGetString(int blanks, const wchar_t* prompt, ZrString& text); // 0: a blank ends it
// With blanks it ends at Enter only: any text may be an answer, too.
int zredGetKword(const wchar_t* prompt, ZrString& keyword, bool takesBlanks = false);
int zredGetSymbolName(bool blanks, const wchar_t* prompt, ZrString& name); // of a layer, a block …
int zredGetInput(ZrString& text);
void keepInputText(const ZrString& text); // for zredGetInput
ZrEdJigInputData zredGetInputData();      // how the last request was answered, and with which device
int zredPrompt(const wchar_t* text);

// The same into buffers of so many characters.
int zredGetString(int blanks, const wchar_t* prompt, wchar_t* buffer, std::size_t size);
int zredGetKword(const wchar_t* prompt, wchar_t* buffer, std::size_t size);
int zredGetInput(wchar_t* buffer, std::size_t size);

// What "$" begins in a menu macro, without that sign. Keyword when it stands for a text, such as the value of
// an expression behind "M=": zredGetInput gives it.
int zredMenuCmd(const wchar_t* text);
