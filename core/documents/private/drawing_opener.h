// What one request for a drawing knows.
#pragma once

#include "documents/drawing_open.h"
#include "documents/private/drawing_input.h"

struct ZrDwgOpen::State {
    ZrApDocImpDocument* document;
    bool recover;
    bool readOnly;
    bool interactive;

    ZrString templateName;         // empty: a new drawing starts empty
    bool templateWasNamed = false; // by somebody, who has to hear when it can't be used
    bool named = true;             // the drawing has a file of its own
    ZrString initialView;
    ZrDwgValidationStatus validation = kDwgNotChecked;
    DrawingInput previousInput; // put back when nothing comes of the request
    short fileDialogs = 1;      // FILEDIA before
};
