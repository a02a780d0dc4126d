#pragma once

#include "display/private/DrawPlaces.h"
#include "display/RegenQueue.h"
#include "display/ZrDisplay.h"

struct ZrDisplay::Members {
    static constexpr int indexCount = 32768;

    ZrGfxWin window;
    ZrRgDoc* document = nullptr;
    ZrDbDatabase* database = nullptr;
    RegenQueue queue;
    DrawPlaces places;
    bool isQueueBlocked = false;
    std::vector<bool> usedIndexes = std::vector<bool>(indexCount);

    bool isRunning = false; // from Init to Term: otherwise nothing is painted
    bool isSuppressed = false;
    bool isPainting = false;
    bool isAskedForPicture = false;
    bool isBatch = false;
    bool isWaiting = false; // an update was asked for during the batch
    bool isInvalid = false;
    bool keepsAnonymousGraphics = false;
    bool usesDrawingWidths = false;
    ZrGiHighlightStyle highlightStyle = kHighlightSelected;

    std::uint64_t lastUpdate = 0;       // of the clock
    unsigned long long updateTimer = 0; // 0: not running
    unsigned long long idleTimer = 0;
    unsigned long long progressTimer = 0;

    struct SavedHighlight {
        ZrDbStub* entity; // the outermost one of a path
        std::vector<std::int64_t> path;
        std::int64_t marker;
        int viewport;
    };
    std::vector<SavedHighlight> savedHighlights;
};
