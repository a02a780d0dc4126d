// Tells hosts, through the variable CompletableState, that the user may end the present step at once: they
// can offer a button for it.
#pragma once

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
