// Tells hosts, through the variable CompletableState, that the user may end the present step at once: they
// can offer a button for it.
#pragma once

#include "runtime/ZrString.h"

class ZrEdCompletable
{
public:
    enum State : short {
        kNone = 0,
        kRepeat = 1,    // a pick or placement that repeats
        kSelection = 2, // a selection that holds something
        kSequence = 3   // segments, one after the other
    };

    // Until the running command ends. False, and nothing changes, unless the user started a command that has
    // such steps.
    static bool setState(State state);
    // As long as the command line shows this prompt, and whenever it does so again. Of several lines the last
    // one counts. False likewise, and for kNone, which ends it.
    static bool bindStateWithPrompt(State state, const ZrString& prompt);
    static bool bindStateWithCurrentPrompt(State state);

    // While this lives, selections are such a step as soon as they hold something.
    class CompletableSelectionScope
    {
    public:
        CompletableSelectionScope() { setCompletableSelectionEnabled(true); }
        ~CompletableSelectionScope();
        CompletableSelectionScope(const CompletableSelectionScope&) = delete;
        CompletableSelectionScope& operator=(const CompletableSelectionScope&) = delete;

        static void setCompletableSelectionEnabled(bool on);
        static bool isCompletableSelectionEnabled();
    };
};
