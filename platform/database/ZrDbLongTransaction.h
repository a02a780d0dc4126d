// Objects that were taken out of a block or a referenced drawing to be edited where they are seen. Their
// copies are the work set: they lie in a layout like all others, for as long as the user likes, and go back
// then.
#pragma once

#include <vector>

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"

class ZrDbLongTransaction : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbLongTransaction)

public:
    enum Source : int { kOwnDrawing = 0, kReference = 1, kOtherDrawing = 2 };
    struct Member {
        ZrDbObjectId id;        // the copy
        ZrDbObjectId origin;    // null: it was made since; itself: it is only looked at
        bool isPrimary = true;  // else it is a symbol that came along
        bool isRemoved = false; // it stays here, and its origin goes
    };

    ZrDbLongTransaction();

    Source type() const;
    ZrDbObjectId originBlock() const; // in another drawing, unless it is kOwnDrawing
    ZrDbObjectId destinationBlock() const;
    Zorv::ErrorStatus getLongTransactionName(ZrString& name) const; // of the block or reference
    // Its origins aren't drawn while it lives.
    Zorv::ErrorStatus setPlaces(Source type, ZrDbObjectId origin, ZrDbObjectId destination,
                                const wchar_t* name);

    // All that the map has copied, and others that belong to it as they are.
    Zorv::ErrorStatus createWorkSet(const ZrDbIdMapping& map, const ZrDbObjectIdArray& secondary);
    std::vector<Member> workSet() const;                 // with what the user has drawn in the layout since
    Zorv::ErrorStatus addToWorkSet(ZrDbObjectId entity); // eAlreadyInDb: it is there
    Zorv::ErrorStatus removeFromWorkSet(ZrDbObjectId entity);
    bool workSetHas(ZrDbObjectId id) const; // removed ones don't count
    ZrDbObjectId originObject(ZrDbObjectId id) const;

    // The reference in which the user has picked them. He can't change it meanwhile.
    void lockReference(ZrDbObjectId reference);

    // Only while objects are taken out or go back.
    ZrDbIdMapping* activeIdMap() const;
    void setActiveIdMap(ZrDbIdMapping* map);

    // Who lies over whom couldn't be taken along, so nobody should count on it.
    bool disallowDrawOrder() const;
    Zorv::ErrorStatus setDisallowDrawOrder(bool disallow);
};

namespace zr
{

bool isTakenOut(const ZrDbStub* origin);
bool isLockedReference(const ZrDbStub* reference);

// Objects whose copies refer to others that have none, and whose place no symbol takes: pairs of who refers,
// and to what. A null one: the object itself can't be taken along, says `isFiltered`.
Zorv::ErrorStatus validateReferences(const ZrDbIdMapping& map, bool (*isFiltered)(ZrRxClass* objectClass),
                                     ZrDbIdMapping& errors); // eStillReferenced

// The copies take the places of their origins, which keep their ids. eStillReferenced: nothing has changed.
Zorv::ErrorStatus returnWorkSet(const ZrDbLongTransaction& transaction, ZrDbIdMapping& map,
                                bool (*isFiltered)(ZrRxClass* objectClass), ZrDbIdMapping& errors);
// What isn't needed in the layout any more.
void eraseWorkSet(const ZrDbLongTransaction& transaction);

} // namespace zr
