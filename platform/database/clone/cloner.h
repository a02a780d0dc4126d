// Copies objects with all that they own, within a drawing or into another one; there also with what they
// refer to.
#pragma once

#include <map>
#include <vector>

#include "database/clone/filers.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbObject.h"

namespace zr
{

class Cloner
{
public:
    Cloner(ZrDbIdMapping& map, ZrDbImpDatabase& destination)
        : m_map(map), m_to(destination), m_filer(map, destination, true)
    {
    }

    // Notes the object, to be owned by `owner` in the destination; answers its copy's id. Nothing is made
    // yet. Null: its class is unknown, and it can't be copied.
    ZrDbStub* take(ZrDbStub* original, ZrDbStub* owner, bool primary);
    // The same for what the caller asked for: into a block, a table of records or a dictionary.
    void takeAll(const ZrDbObjectIdArray& originals, ZrDbObjectId owner);
    // Into the table or the dictionary that they come from.
    void takeRecords(const ZrDbObjectIdArray& originals);
    // Makes all that was taken, and what that needs. Nothing stays of it on failure. Copies are closed, but
    // for the first when `keepFirstOpen`.
    Zorv::ErrorStatus make(bool keepFirstOpen = false);

    // What users should know of it.
    const std::vector<ZrString>& namesHere() const { return m_namesHere; } // those that stay as they are
    int unknown() const { return m_unknown; } // objects that can't be copied, as their module is missing

private:
    struct Copy {
        ZrDbStub *original, *stub, *owner;
        ZrString key; // in a table or dictionary of the destination
    };

    void takeNeeds(const Copy& copy);
    void takeAllNeeds(); // of what comes along too
    bool isSeenThere(ZrDbStub* symbol) const;
    bool isBlockThere(ZrDbStub* symbol) const; // false for what is no block
    void bring(ZrDbStub* original);
    void bringRecord(ZrDbStub* original, ZrDbSymbolTable& table);
    ZrString nameHere(const ZrDbSymbolTableRecord& record) const;
    void bringEntry(ZrDbStub* original, ZrDbDictionary& dictionary);
    ZrString freeNumber(const ZrDbDictionary& dictionary, const ZrString& key) const;
    ZrDbObjectId counterpart(const ZrDbStub* dictionary);
    bool fill(const Copy& copy);
    ZrString nameFreeNow(const ZrDbSymbolTable& table, const ZrString& name);
    void place(const Copy& copy);
    bool replace(const Copy& record);
    void noteNamesHere();
    void keepReferences() const;   // that only other drawings named until now
    void keepAlignedTexts() const; // whose style has other letters here

    ZrDbIdMapping& m_map;
    ZrDbImpDatabase& m_to;
    TranslatingFiler m_filer;
    std::vector<Copy> m_copies;
    std::vector<Copy> m_replaced;              // those that stay, with what the originals have
    std::vector<Copy> m_kept;                  // and as they are
    std::map<ZrString, ZrString> m_references; // that are called otherwise here
    std::map<ZrString, int> m_lastNumbers;     // of names such as "*U7"
    std::vector<ZrString> m_namesHere;
    int m_unknown = 0;
};

// In the table: "*U7" for what the program names, "wall$1" for others.
ZrString freeName(const ZrDbSymbolTable& table, const ZrString& name);

ZrDbObjectIdArray entitiesOf(ZrDbObjectId block);
// From the lowest on. Copies that are made in this order lie over one another as the originals do.
ZrDbObjectIdArray entitiesAsDrawn(ZrDbObjectId block);
// The same for some of a block: all that is copied comes so. Attributes stay as they are, as they are asked
// for.
void arrangeAsDrawn(ZrDbObjectIdArray& entities);
bool holdsProxies(ZrDbObjectId block);  // entities of unknown classes, which copies lack
void eraseContents(ZrDbObjectId block); // also what lies on locked layers

// After copies were made one by one: what refers to an original that has a copy gets the copy.
void translateCopies(const ZrDbIdMapping& map, ZrDbImpDatabase& destination);

// Fields and tables that weren't copied, but tell of originals.
ZrDbObjectIdArray tellingOf(const ZrDbIdMapping& map);
// From now on they tell of the copies.
void tellOfCopies(const ZrDbObjectIdArray& telling, const ZrDbIdMapping& map);

} // namespace zr
