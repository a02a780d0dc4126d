// What the undo controller keeps to itself.
#pragma once

#include <vector>

#include "database/ZrDbImpUndoController.h"

struct ZrDbImpUndoController::Imp {
    std::vector<char> forced; // on or off, the newest last; no bits, as each change of an object asks
    int dbmod = 0;
    bool redoing = false; // the undo file gets back what redo reads
    int steps = 0;        // that the last walk took
    bool changed = false; // by it
    std::vector<ZrDbImpDatabase*> databases;

    // The record of erasures that was written last. It grows as long as nothing else is written.
    struct Erasures {
        const AFILE* file = nullptr;
        long long start = 0, end = 0;
        unsigned short code = 0;
    };
    Erasures erasures;

    void clearForced(bool on)
    {
        for (auto place = forced.rbegin(); place != forced.rend(); ++place)
            if (*place == on) {
                forced.erase(std::next(place).base());
                return;
            }
    }
};
