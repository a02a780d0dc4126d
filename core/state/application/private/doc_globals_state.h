// What one document's working state holds.
#pragma once

#include "application/private/switched_state.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "runtime/variable_rows.h"

struct DocumentVariables {
#define ZR_VALUE(name, getter, setter, type) type getter = firstValue<type>(L"" #name);
#define ZR_TEXT(name, getter, setter) ZrString getter = firstValue<ZrString>(L"" #name);
#include "application/document_variables.inc"
#undef ZR_VALUE
#undef ZR_TEXT
};

struct ZrDocGlobals::State {
    State(ZrDocGlobals* globals, ZrApDocImpDocument* owner, std::shared_ptr<ZrViewport> ofSheet)
        : document(owner), sheet(std::move(ofSheet)), regen(globals)
    {
    }

    ZrApDocImpDocument* document; // null: a default set
    SwitchedState switched;
    DocumentVariables variables;
    std::shared_ptr<ZrViewport> sheet;
    ZrViewport* currentViewport = nullptr;

    short commandInProgress = 0;
    int programInput = 0;
    ZrString menuCommand;

    ZrString associatedUrl;
    ZrString commandUrl;
    bool savedToAssociatedUrl = false;
    ZrString saveFileName;
    long long lastAutoSave = 0;
    bool messagesAreDisplayed = true;
    bool selectionRejectWarning = true;
    std::vector<int> dbmodStack;

    ZrRegenGlobals regen;
};
