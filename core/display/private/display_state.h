#pragma once

#include <memory>

#include "display/ZrDisplay.h"
#include "graphics/vrel.h"

struct ZrDisplay::State {
    std::unique_ptr<Vrel, decltype(&DeleteVrelClass)> device;
    ZrGfxWin window;
    ZrRgDoc* document = nullptr;
    ZrDbDatabase* database = nullptr;

    bool isRunning = false; // from Init to Term: otherwise nothing is painted
    bool isSuppressed = false;
    bool isPainting = false;
    bool isBatch = false;
    bool isWaiting = false; // an update was asked for during the batch

    std::uint64_t lastUpdate = 0;       // of the clock
    unsigned long long updateTimer = 0; // 0: not running
    unsigned long long idleTimer = 0;

    explicit State(bool disableTrueColor) : device(CreateVrelClass(disableTrueColor), DeleteVrelClass) {}
};
