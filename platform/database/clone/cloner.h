// Copies objects with all that they own, within a drawing or into another one; there also with what they
// refer to.
#pragma once

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbObject.h"

namespace zr
{

class Cloner
{
public:
    Cloner(ZrDbIdMapping& map, ZrDbImpDatabase& destination) : m_map(map), m_to(destination) {}

    // Notes the object, to be owned by `owner` in the destination; answers its copy's id. Nothing is made
    // yet. Null: its class is unknown, and it can't be copied.
    ZrDbStub* take(ZrDbStub* original, ZrDbStub* owner, bool primary);
    // Makes all that was taken, and what that needs. Nothing stays of it on failure. Copies are closed, but
    // for the first when `keepFirstOpen`.
    Zorv::ErrorStatus make(bool keepFirstOpen = false);

private:
    struct Copy {
        ZrDbStub *original, *stub, *owner;
        ZrString key; // in a table or dictionary of the destination
    };

    void takeNeeds(const Copy& copy);
    void bring(ZrDbStub* original);
    void bringRecord(ZrDbStub* original, ZrDbSymbolTable& table);
    void bringEntry(ZrDbStub* original, ZrDbDictionary& dictionary);
    ZrDbObjectId counterpart(const ZrDbStub* dictionary);
    bool fill(const Copy& copy);
    void place(const Copy& copy);

    ZrDbIdMapping& m_map;
    ZrDbImpDatabase& m_to;
    std::vector<Copy> m_copies;
};

// After copies were made one by one: what refers to an original that has a copy gets the copy.
void translateCopies(const ZrDbIdMapping& map, ZrDbImpDatabase& destination);

} // namespace zr
