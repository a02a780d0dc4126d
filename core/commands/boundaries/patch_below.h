// Patches that hide what lies below them, as a table does with the tiles on which it stands.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "boundaries/traced_area.h"

class PatchHere
{
public:
    // The uppermost one round a place of the user's plane, of a symbol, too.
    static std::optional<PatchHere> under(const ZrGePoint3d& localPoint);
    static bool isIn(ZrDbObjectId object); // or it is one

    std::vector<double> endsOn(const TracedEdge& edge) const; // where the edge goes below it, and comes out
    bool hides(const TracedEdge& piece) const;                // that doesn't reach across its border
    bool hides(ZrDbObjectId object, ZrGePoint2d place) const; // there
    bool isOver(ZrDbObjectId other) const;                    // as they are drawn

private:
    PatchHere(ZrDbObjectId object, std::vector<ZrGePoint2d> frame)
        : m_object(object), m_frame(std::move(frame))
    {
    }

    ZrDbObjectId m_object;
    std::vector<ZrGePoint2d> m_frame;
    mutable std::map<ZrDbObjectId, bool> m_isOver;
};
