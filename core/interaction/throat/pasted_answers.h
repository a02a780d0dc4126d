#pragma once

// Of a document: what waits in its throat was pasted while a command asked. UNDO takes it back at once.
struct PastedAnswers {
    bool wait = false;
};
