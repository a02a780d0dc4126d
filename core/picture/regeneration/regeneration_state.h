// Which regenerations wait.
#pragma once

#include <functional>

struct DrsubsState {
    static constexpr short Model = 1, Paper = 2;

    short pending = 0;                         // of these spaces
    bool isQueued = false;                     // put off until the transparent command has ended
    bool isRunning = false;                    // in which case another request does nothing
    bool wasInterrupted = false;               // the last one: what it drew isn't whole
    bool isModelMeasured = false;              // all of it has been drawn, so its index and extents are there
    bool isFinishedLater = false;              // then: the user only wants to end what he does with the view
    std::function<void(double part)> progress; // hears now and then how much is drawn, from 0 to 1
};

DrsubsState& regenerationState(); // of the current document
// While all is drawn anew nobody changes symbols: their numbers may be kept from one object to the next.
bool symbolCachingIsActive();

// The viewports on the generation list, from the drawing.
void fullregen();
// Their objects alone. False: the user interrupted.
bool ipregen();
