// What settings and files ask of the command line. The input, which stands above them, fills it in.
#pragma once

struct PromptHooks {
    void (*prompt)(const wchar_t* text);
    bool (*mayShowDialog)();
    bool (*isForUser)(); // a command line is there, and no script drives it
    bool (*isInputPending)();
    void (*showPromptAgain)(); // where something was said while it stood there
};
extern PromptHooks promptHooks;

void alertOrPrompt(const wchar_t* text); // in a box, or on the command line where no dialog may be shown
