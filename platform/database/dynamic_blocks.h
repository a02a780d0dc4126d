// Blocks that know more than what they show: which of their points can go to the place where they are
// inserted, and states in which a part of their entities isn't seen. New references are in the first state.
// One in another state shows a block without a name, which represents the dynamic block in that state.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrDbBlockReference;

class ZrDbEvalGraph : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbEvalGraph)

public:
    ZrDbEvalGraph();

    struct InsertionPoint {
        ZrGePoint3d point;      // in the coordinates of the block
        ZrGeVector3d direction; // wants to lie along what the pointer is on; without length it doesn't
    };
    struct VisibilityState {
        ZrString name;
        ZrDbObjectIdArray hidden; // entities of the block; it may have further ones that are always seen
    };
    const std::vector<InsertionPoint>& insertionPoints() const; // besides the base
    const std::vector<VisibilityState>& visibilityStates() const;
    Zorv::ErrorStatus setInsertionPoints(std::vector<InsertionPoint> points);
    Zorv::ErrorStatus
    setVisibilityStates(std::vector<VisibilityState> states); // eKeyExists: a name comes twice

    // Makes the block dynamic, and shows it in its first state. It stays open for writing; what the block had
    // before is erased.
    Zorv::ErrorStatus postToBlock(ZrDbObjectId block);
    static ZrDbObjectId ofBlock(ZrDbObjectId block);     // also of what represents it. Null: it isn't dynamic
    static Zorv::ErrorStatus remove(ZrDbObjectId block); // eKeyNotFound
    static bool hasGraph(const ZrDbObject* object, const wchar_t* name); // "ZORV_ENHANCEDBLOCK"
};

// A reference as one to a dynamic block.
class ZrDbBlockRefContext
{
public:
    explicit ZrDbBlockRefContext(ZrDbBlockReference& reference) : m_reference(reference) {}

    bool isEnhancedBlock() const;
    ZrString visibilityState() const;                                     // empty: the block has none
    Zorv::ErrorStatus setVisibilityState(const wchar_t* name);            // eKeyNotFound
    Zorv::ErrorStatus replayNonDbHistory(const ZrDbBlockReference& from); // takes over what was chosen there

private:
    ZrDbBlockReference& m_reference;
};

namespace ZrDbBlockRepresentation
{
ZrDbObjectId originalBlockTableRecord(ZrDbObjectId block); // the block itself, if it represents none
ZrDbObjectIdArray all(ZrDbObjectId dynamicBlock);
// Partners' programs make such blocks, too, for sizes and states that only they know.
ZrDbObjectIdArray ofOthers(ZrDbObjectId dynamicBlock);
ZrString nameOf(ZrDbObjectId block); // of the one that it represents, here or there
bool isDynamic(ZrDbObjectId block);  // here or there: what is invisible in it belongs to other states
// After the block has changed. References in states that it hasn't got any more go back to the first one.
void refresh(ZrDbObjectId dynamicBlock);
} // namespace ZrDbBlockRepresentation
