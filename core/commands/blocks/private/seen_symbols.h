// Whether anything is seen of a symbol: who counts symbols on a drawing counts no others.
#pragma once

#include <map>
#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "regeneration/clip_boundaries.h"

class ZrDbBlockReference;
class ZrDbEntity;

class SeenSymbols
{
public:
    // By the layers of its parts, where the reference itself lies on this one. `toSpace` leads from its block
    // to the space, through all blocks around it.
    bool isSeen(const ZrDbBlockReference& reference, ZrDbObjectId layer, const ZrGeMatrix3d& toSpace);

    // Also what lies on other layers in it.
    static bool hidesAll(const ZrDbBlockReference& reference, ZrDbObjectId layer);

    std::vector<ClipBoundary> boundaries; // of the reference and those around it

private:
    struct Parts {
        bool areThere = false; // beside texts of its own
        bool areSeen = false;
        bool areSeenWithLayer = false; // while that of the reference is on
        void add(const Parts& others);
    };
    const Parts& partsOf(ZrDbObjectId block);
    Parts partsOf(const ZrDbBlockReference& reference);
    Parts partsOf(const ZrDbEntity& entity);
    bool isCutOff(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toSpace) const;

    std::map<ZrDbObjectId, Parts> m_blocks;
};
