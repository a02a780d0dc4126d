// After records of the drawing have changed: which objects look different now. These alone are drawn anew.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "base/forward.h"
#include "database/stub.h"
#include "database/ZrDbObject.h"
#include "runtime/status.h"

namespace PropertyKind
{
inline constexpr int Layers = 1;
inline constexpr int Linetypes = 2;
inline constexpr int TextStyles = 4;
inline constexpr int Others = 8;
} // namespace PropertyKind

class ZrDbModPropList
{
public:
    ZrDbModPropList();                  // QUEUEDREGENMAX
    explicit ZrDbModPropList(int most); // so many objects are drawn singly; 0: it takes nothing

    // All of one drawing: 35 for one of another.
    Zorv::ErrorStatus addPropId(ZrDbObjectId record);
    bool hasPropId(ZrDbObjectId record) const;

    // Queues what depends on the records, in model space and in the given one. `regenAll` tells that the
    // whole drawing has to be drawn anew: too many objects, or nobody knows.
    Zorv::ErrorStatus regenEnts(ZrDbObjectId space, int kinds, bool& regenAll);

    bool isAffected(const ZrDbEntity& entity); // it, or something in its block or its attributes
    ZrDbObjectIdArray hatchesRoundTexts();     // that are affected, of all the drawing

private:
    void addDependentRecords();
    bool isBlockAffected(ZrDbObjectId block);

    std::unordered_set<const ZrDbStub*> m_records;
    std::unordered_map<const ZrDbStub*, bool> m_blocks; // those that were looked through
    ZrDbDatabase* m_database = nullptr;
    int m_kinds = 0;
    int m_most;
};

// What looks different for a changed linetype, text style or order of objects is drawn anew with the next
// picture.
void recordChanged(ZrDbObjectId record);
void redrawForChangedRecords();
ZrDbObjectIdArray takeHatchesRoundRestyledTexts(); // since somebody has asked last
void blockHasChanged(
    ZrDbObjectId block); // what lies in it: its references are told once changes have come to rest

// For entity classes of modules: kinds of records whose changes may change how their objects look, though no
// property of the object names the record. Of classes that tell nothing it may be any. Kinds that properties
// do name are found without being told.
Zorv::ErrorStatus zredPutPropChangeFlags(const ZrRxClass* aClass, int namedKinds, int unknownKinds);
