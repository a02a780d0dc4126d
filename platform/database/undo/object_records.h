// Old states of objects, in undo files and in memory.
#pragma once

#include <vector>

#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbImpUndoController.h"

class ZrDbObject;
struct ZrDbStub;

namespace zr
{

// Erasing leaves the data of an object as they are: its records do without them.
enum class Kept { OnlyErased, All };

// All that an object is, with its class and whether it is erased.
struct OldState {
    ZrRxClass* objectClass;
    bool erased;
    const unsigned char* data; // as dwgOut writes it
    std::size_t size;

    Kept kept() const { return size ? Kept::All : Kept::OnlyErased; }
};

// One filer for all that is kept for a moment. Main thread.
ZrDbDwgUndoFiler& scratchFiler();

// Bytes that hold the state, and back.
void packState(const ZrDbObject* object, bool wasErased, Kept kept, ZrDbDwgUndoFiler& filer);
OldState unpackState(const unsigned char* bytes, std::size_t size);

void writeObjectRecord(ZrDbImpUndoController& undo, const ZrDbObject* object, bool wasErased, Kept kept);
void writeCreationRecord(ZrDbImpUndoController& undo, const ZrDbStub* stub, bool returns);
// The newest state of the object in the undo file; empty when there is none.
std::vector<unsigned char> newestState(AFILE* undoFile, const ZrDbStub* stub);

// The object takes that state, and its class if it has another one now. Listeners hear of it.
void restoreState(ZrDbStub* stub, const OldState& state);

// Sets a header variable from the bytes that its undo record kept.
void restoreHeaderValue(ZrDbDatabase& database, const SysVarUndoDescriptor& variable,
                        const std::vector<unsigned char>& value);

} // namespace zr
