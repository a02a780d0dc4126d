// Patches that hide what lies below them, as a table does with the tiles on which it stands.
#pragma once

#include <map>
#include <optional>
#include <unordered_set>
#include <vector>

#include "boundaries/traced_area.h"
#include "geometry/box_tree.h"

class ZrDbHatch;

// A picture or a page of a document: one draws on it as well.
bool isScan(ZrDbObjectId object);

class PatchHere
{
public:
    // The uppermost one round a place of the user's plane, of a symbol or a reference, too.
    static std::optional<PatchHere> under(const ZrGePoint3d& localPoint);
    static std::vector<PatchHere> allIn(ZrDbObjectId object); // or it is one
    // The uppermost one of those objects on which a hatch lies at that place of its plane.
    static std::optional<PatchHere> below(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects,
                                          ZrGePoint2d place);

    zr::FlatBox box() const;
    std::vector<double> endsOn(const TracedEdge& edge) const;  // where the edge goes below it, and comes out
    bool hides(const TracedEdge& piece) const;                 // that doesn't reach across its border
    bool hides(const SeenPart& part, ZrGePoint2d place) const; // there
    bool hides(ZrDbObjectId object, const ZrGePoint3d& localPoint) const; // whatever it shows there
    bool hidesText(const TracedLoop& text, double height) const;

private:
    using Way = std::vector<ZrDbObjectId>; // the references around a part, the outermost first, then itself
    static Way wayTo(const SeenPart& part);

    PatchHere(Way way, std::vector<ZrGePoint2d> frame, double height)
        : m_way(std::move(way)), m_frame(std::move(frame)), m_height(height)
    {
    }
    bool isOver(const Way& other) const;
    bool isRound(ZrGePoint2d place, const std::optional<PatchHere>& lower) const; // and over that one

    Way m_way;
    std::vector<ZrGePoint2d> m_frame;
    double m_height; // of the frame, over the plane in which the user draws
    mutable std::map<ZrDbObjectId, std::unordered_set<const ZrDbStub*>> m_below; // in its block
};
