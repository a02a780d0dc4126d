// The file that a document's drawing is read from, as long as it is held.
#pragma once

#include <memory>

#include "database/ZrDbDatabase.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrDwgFileHandle;

int fileModeOf(const wchar_t* path); // of ZrDwgFileHandle, by its kind

struct DrawingInput {
    std::shared_ptr<ZrDwgFileHandle> drawing;
    std::shared_ptr<ZrDwgFileHandle>
        locked; // the drawing itself, while unsaved work on it is read from elsewhere
    std::unique_ptr<ZrDbDatabase> exchanged; // read already, from an exchange file

    ZrString toRecover; // could not be read well enough, and the user wants what is left of it

    Zorv::ErrorStatus open(const wchar_t* path, bool readOnly, bool recover); // as ZrDwgFileHandle has them
    bool isOpen() const { return drawing || exchanged; }
    void close();
};
