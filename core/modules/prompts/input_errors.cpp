#include "modules/prompts/input_errors.h"

#include <utility>

#include "input/warnings.h"

void zrutStartCollectingErrors(bool suppressMessages, bool keepRunning)
{
    inputErrors() = {true, suppressMessages, keepRunning, false, {}};
}

void zrutStopCollectingErrors()
{
    CollectedErrors& errors = inputErrors();
    errors.areCollected = errors.areHidden = errors.keepRunning = false;
}

const ZrString& collectedErrors()
{
    return inputErrors().text;
}

bool zrutCollectedErrorsFromLisp()
{
    return inputErrors().areOfListPrograms;
}

void TD_SetGotTokenCallback(void (*callback)())
{
    static void (*known)() = nullptr;
    [[maybe_unused]] static const bool follows = itemIsRead.follow([] {
        const auto called = std::exchange(known, nullptr);
        if (!called)
            return;
        try {
            called();
            if (!known)
                known = called;
        } catch (...) { // whatever it was, the read goes on
        }
    });
    known = callback;
}
