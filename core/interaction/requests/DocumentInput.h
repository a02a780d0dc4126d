// What a document remembers between two reads: how the last one ended, prompts, who supplies the input.
#pragma once

#include "base/forward.h"
#include "database/local_points.h"
#include "runtime/ZrString.h"

class ZrEdInputValidator;
class ZrFenceService;
enum class PointSource : int;

// The character that ended a read.
namespace InputEnd
{
inline constexpr int Cancelled = 3;
inline constexpr int Tab = 9;
inline constexpr int Enter = 10;
inline constexpr int Neutral = 32;
} // namespace InputEnd

// Where input comes from.
namespace InputSource
{
inline constexpr unsigned char Program = 0x1;
inline constexpr unsigned char ProgramEnded = 0x2;
inline constexpr unsigned char MenuWaits = 0x4; // a macro is suspended or repeats
inline constexpr unsigned char Menu = 0x8;
inline constexpr unsigned char MenuPick = 0x10;
inline constexpr unsigned char ProgramSuspended = 0x20;
} // namespace InputSource

struct DocumentInput {
    int end = InputEnd::Neutral;
    unsigned char sources = 0; // InputSource

    bool pendingCancel = false;
    bool automaticEmptyAnswer = false;
    bool keepsInput = false; // the next read goes on with the text: a drag sample interrupted it
    bool promptsAreShown = true;
    bool echoOff = false;
    bool isTried = false;   // a preview changes the drawing, and takes it back: nobody keeps a record of it
    ZrString programAnswer; // the last that a program has given
    bool waitForEnter = false;
    bool menuEcho = true;
    bool windowIsDrawn = false; // from its first corner to the pointer
    bool bandIsDashed = false;  // from the last point to the pointer
    bool lassoIsDrawn = false;  // its points mean no places
    bool sizeIsTyped = false;   // beside what is dragged

    ZrString mainPrompt;
    ZrString secondaryPrompt;
    ZrString keywordList;                    // of the request that an application set up
    ZrEdInputValidator* validator = nullptr; // for one read; not owned
    const ZrFenceService* fence = nullptr;   // that the user is drawing; not owned

    // Where the pointer is in the drawing.
    int trackingLevel = 0;   // 0 not yet, 1 snapped, 2 ortho considered, 3 ortho moved it
    LocalPoint pointerPoint; // as it is
    LocalPoint drawingPoint; // on the grid
    LocalPoint tentativePoint;
    bool tentativeIsTyped = false; // it says nothing of the pointer
    bool typedHasHeight = false;   // with three numbers; with two any height may be meant
    bool typedByProgram = false;   // which gives all places three
    PointSource lastPointSource{};
    bool orthoApplies = false;
    bool outsideLimits = false;
    int crosshairDevice = 0; // that moves it: DeviceKind
};

DocumentInput* documentInput(); // of the current document; null without one

void resetCommandInputToNeutralState();
