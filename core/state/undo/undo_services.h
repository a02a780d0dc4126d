// What the history of a document asks of higher floors. The start of the program fills it in.
#pragma once

#include "base/forward.h"
#include "base/Notice.h"

class ZrDbImpUndoController;

struct UndoServices {
    bool (*moduleCommandRuns)(const ZrApDocImpDocument& document); // one step, whatever commands it runs
    bool (*listProgramRuns)(const ZrApDocImpDocument& document);
    bool (*macroRuns)(const ZrApDocImpDocument& document); // of a menu or a program
    bool (*menuWaits)(const ZrApDocImpDocument& document); // its macro goes on after the command
    ZrDbTransactionManager* (*makeTransactions)(ZrDbImpUndoController* history); // the caller's

    void* (*placeInViewport)(const wchar_t* variable); // null: viewports don't have it
    int (*shownSpace)(ZrApDocument* document);         // as records number them
    void (*layoutsChange)(int code);                   // LayoutChange
    void (*refresh)(unsigned short modes);             // UndoMode: what all records together bring about
};
UndoServices& undoServices();

extern Notice<> programMovesInHistory; // a module undoes or redoes, without a command of the user
