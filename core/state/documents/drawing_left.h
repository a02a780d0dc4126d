// While a drawing is being opened it has nothing yet: what the user has defined lies in the one that he comes
// from. A part of the document's globals.
#pragma once

class ZrApDocument;

struct DrawingLeft {
    ZrApDocument* document = nullptr; // null: it is the first one
};
