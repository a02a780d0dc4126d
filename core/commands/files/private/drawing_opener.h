// What one request for a drawing knows.
#pragma once

#include "documents/drawing_input.h"
#include "files/drawing_open.h"

ZrString drawingExtensions();  // as file requests want them
ZrString openableExtensions(); // with backups and automatic saves

// Keys that are typed while a drawing opens belong to nobody, unless the opening asks something.
class OpeningAsks
{
public:
    explicit OpeningAsks(const ZrApDocImpDocument& document);
    ~OpeningAsks();
    OpeningAsks(const OpeningAsks&) = delete;
    OpeningAsks& operator=(const OpeningAsks&) = delete;

private:
    CCmdThroat* const m_throat;
    const bool m_tookKeys;
};

struct ZrDwgOpen::State {
    ZrApDocImpDocument* document;
    bool recover;
    bool readOnly;
    bool interactive; // and dialogs may be shown
    bool tells;       // the user asked for it, and hears what goes wrong

    ZrString templateName;         // empty: a new drawing starts empty
    bool templateWasNamed = false; // by somebody, who has to hear when it can't be used
    bool quickNew = false;         // without a question
    bool named = true;             // the drawing has a file of its own
    bool isUnsavedWork = false;    // which a crash has left
    ZrString initialView;
    ZrDwgValidationStatus validation = kDwgNotChecked;
    ZrApDocImpDocument* openBefore = nullptr; // the user is in it already, and goes there
    DrawingInput previousInput;               // put back when nothing comes of the request
    short fileDialogs = 1;                    // FILEDIA before
};
