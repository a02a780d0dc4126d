#pragma once

#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "requests/CZrMenuData.h"
#include "requests/CZrUserInputDocumentData.h"
#include "requests/InputRequestRecord.h"
#include "throat/lisp_requests.h"
#include "throat/private/input_queues.h"
#include "throat/program_commands.h"

struct CCmdThroat::State {
    State(CCmdThroat& throat, ZrApDocImpDocument* document)
        : document(document), menu(document ? activityOf(*document->globals()) : alone), bag(throat),
          programs(&throat)
    {
        lastMove.flags = DeviceRequest::Pointer;
        lastMove.kind = DeviceKind::Pointer;
    }

    enum Running : unsigned char { Idle, RunsForApplication, RunsForOther };

    ZrApDocImpDocument* const document;
    Running running = Idle;
    short waitState = WaitsForNothing;
    bool runWhenIdle = false;
    bool editorReady = false;
    bool cmdReadySent = false;
    bool appContextCommand = false;
    bool inputRequest = false;
    bool modelessInterrupt = false;
    bool charsStuffed = false;

    // Input
    KeyQueue keys;
    DynamicTexts texts;
    SpecialKeys specialKeys;
    tagKeyboardBufItem current; // taken, but not used yet; key 0: none
    bool isLastKeyQuiet = false;
    PointerQueue pointer;
    DocumentActivity alone; // where no document is
    CZrMenuData menu;
    ZrString menuMacro; // as menus write it, until its end is told
    bool menuMacroIsTold = false;
    CZrUserInputDocumentData inputData;
    InputRequestRecord request;

    // Pointer
    unsigned short pointerState = PointerEvent::Move; // delivered last
    unsigned short lastKind = DeviceKind::Pointer;
    int pressX = 0;
    int pressY = 0;
    int mode = 0; // of a tablet, and what comes with it
    int modeValue = 0;
    idevpkt lastMove;
    bool replayMove = false; // after a key that changes what a drag shows

    // Breaks
    unsigned breakRequest = 0; // 1: the user's, 2: paged output was cancelled
    bool exitRequested = false;
    unsigned breakChecks = 0; // with a message pump, since a device was last chosen
    bool inBreakPump = false;
    long long lastBeat = 0;
    unsigned long long lispErrorStart = 0; // tick count; 0: no error is being handled
    bool lispFailing = false;

    // Output
    bool flushPending = false;
    bool outputOn = true;
    int pageLine = 0;
    int pageLength = 0; // below 0: the rest is dropped
    int cursorType = 2;

    ZrBag bag;
    ZrCretinState programs;
    resbuf* result = nullptr;
};
