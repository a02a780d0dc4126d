// A hatch on a face of a solid, or on all that it covers, ends at the edges there. Others that are seen over
// it, as those of the upper end of a tapered column over its foot, never bound it.
#pragma once

#include <map>
#include <vector>

#include "hatch/followed_areas.h"
#include "regeneration/seen_parts.h"

class HatchedFaces
{
public:
    HatchedFaces() = default;
    HatchedFaces(const ZrDbHatch& hatch, const ChangedBoundary& changed); // the hatch is as before the change

    // Of a solid's edges before the change those that could end the hatch. Null: all.
    zr::SharedEdges edgesAmong(const zr::SharedEdges& before, ZrDbObjectId id) const;
    // The same of its edges now, where the hatch lies now.
    SomeEdgesSeen::Edges edgesFor(const ZrDbHatch& hatch) const;

private:
    struct Face {
        std::vector<bool> edges; // of the solid, which of them are its
        bool isInPlane;          // else it is all that the solid covers
    };
    std::map<ZrDbObjectId, Face> m_faces;
};
