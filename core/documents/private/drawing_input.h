// The file that a document's drawing is read from, as long as it is held.
#pragma once

#include <memory>

#include "runtime/ZrString.h"

class ZrDwgFileHandle;
class ZrDxfFileHandle;

struct DrawingInput {
    std::shared_ptr<ZrDwgFileHandle> drawing;
    ZrString exchangeFile; // read instead

    bool open(const wchar_t* path, bool readOnly); // false: it can't be read, or somebody else holds it
    bool isOpen() const { return drawing || !exchangeFile.empty(); }
    void close();
};
