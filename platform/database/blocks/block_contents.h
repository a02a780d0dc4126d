// What block references need to know of their blocks.
#pragma once

#include <set>

#include "database/ZrDbExtents.h"
#include "database/ZrDbObject.h"
#include "runtime/forward.h"

class ZrDbBlockReference;
class ZrDbIdMapping;

namespace zr
{

// Blocks in blocks: deeper ones aren't looked at, so that even a circle ends.
class BlockDepth
{
public:
    BlockDepth() { ++depth(); }
    ~BlockDepth() { --depth(); }
    BlockDepth(const BlockDepth&) = delete;
    BlockDepth& operator=(const BlockDepth&) = delete;

    static bool isTooDeep() { return depth() >= 100; }

private:
    static int& depth()
    {
        thread_local int blocks = 0;
        return blocks;
    }
};

// In the block's coordinates; invalid when it shows nothing. Kept until the drawing changes, because
// thousands of references may ask.
ZrDbExtents extentsOfBlock(ZrDbStub* block);
// Places of points that it shows, also in blocks within: their marks reach farther than its box.
ZrDbExtents pointsShownBy(const ZrDbBlockReference& reference);
// To what the clip of a reference can leave of a box, which lies turned as well.
void limitToClip(ZrDbExtents& box, const ZrDbBlockReference& reference, const ZrGeMatrix3d& turn);
// As narrow as the entity itself, however it is turned. Invalid: it has no size.
ZrDbExtents extentsOf(const ZrDbEntity& entity, const ZrGeMatrix3d& turn);
// As a reference shows it. The box round a turned block is smaller than the one round its turned box.
ZrDbExtents extentsOfBlock(ZrDbStub* block, const ZrGeMatrix3d& toWorld);
// Patterns of texts are seen only where the block is made; the texts themselves as ATTMODE says.
bool isSeenInReferences(const ZrDbEntity& entity, const ZrDbImpDatabase* drawing);
// Whether the entity is a reference to that block, or to one that shows it.
bool blockContains(const ZrDbEntity* reference, const ZrDbStub* block);
// All that show one of these blocks of a drawing; not direct ones too: those that do so through other blocks.
ZrDbObjectIdArray referencesTo(std::set<const ZrDbStub*> blocks, bool directOnly);
// What shows one of them without a reference: tables, notes, leaders, dimensions.
ZrDbObjectIdArray othersWith(const std::set<const ZrDbStub*>& blocks);
void redrawReferencesTo(std::set<const ZrDbStub*> changed); // blocks of one drawing; tables show them, too

// What a dynamic block knows, for a copy of it in the place of which its entities were mapped to theirs.
void copyGraph(ZrDbObjectId from, ZrDbObjectId to, const ZrDbIdMapping& copies);

} // namespace zr
