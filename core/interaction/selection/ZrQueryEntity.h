// Finds objects by where they are on the screen, or by what they are. Each search answers one set, which the
// next one empties.
//
//     ZrQueryEntity query;
//     for (const ent_id& entry : query.DoCrossing({0, 0}, {10, 5}, QueryFlag::TopLevel,
//     RejectBit::ForEditing))
//         …
//
// Searches look at the current viewport. Flags are QueryFlag, masks RejectBit.
#pragma once

#include "database/local_points.h"
#include "selected/selection_codes.h"
#include "selected/SSet.h"
#include "selection/ZrRejEntHandler.h"

// A straight way in display coordinates, and how far beside it objects still count.
struct SeenWay {
    ZrGePoint2d from, to;
    double reach = 0;
};

class ZrQueryEntity
{
public:
    ZrQueryEntity();
    ~ZrQueryEntity();
    ZrQueryEntity(const ZrQueryEntity&) = delete;
    ZrQueryEntity& operator=(const ZrQueryEntity&) = delete;

    // Under the pick box around a local point: the one on top, or all with QueryFlag::AllUnderTheBox.
    SSet& DoPick(const LocalPoint& point, int flags, int rejectMask, bool touch = false);
    SSet& DoPicks(const std::vector<LocalPoint>& points, int flags, int rejectMask);
    // What lies there, one on each other: an object, a group or a part each.
    std::vector<SSet> DoOffers(const ZrGePoint3d& point, int flags, int rejectMask);
    // Shows what lies there one after the other, a whole group at a time; each further click goes on to the
    // next, Enter takes it. Nothing after a cancel.
    SSet& DoWhichPick(const ZrGePoint3d& point, int flags, int rejectMask);

    // Corners in display coordinates. A window takes what lies in it, a crossing also what it touches.
    SSet& DoWindow(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask);
    SSet& DoCrossing(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask);
    SSet& DoBox(ZrGePoint2d from, ZrGePoint2d to, int flags,
                int rejectMask); // a window when drawn rightwards

    // Points in display coordinates. A fence answers in the order in which it meets the objects.
    SSet& DoFence(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask);
    // By the border of a box, whichever way that was drawn, or of another outline.
    SSet& DoBorder(ZrGePoint2d from, ZrGePoint2d to, int flags, int rejectMask);
    SSet& DoBorder(std::vector<ZrGePoint2d> outline, int flags, int rejectMask);
    SSet& DoWPolygon(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask);
    SSet& DoCPolygon(const std::vector<ZrGePoint2d>& points, int flags, int rejectMask);

    // Whose box comes near the path: for who looks for crossings with a curve himself. In no order.
    SSet& DoNear(const std::vector<SeenWay>& path, int flags, int rejectMask);

    SSet& DoAll(int flags, int rejectMask, bool includeHidden);
    SSet& DoLast(int flags, int rejectMask); // the newest object that can be seen
    SSet& DoPrevious(int flags, int rejectMask);
    SSet& DoImplied(int flags, int rejectMask); // what was picked before the command
    SSet& DoSelection(const SSet& set, int flags, int rejectMask);
    SSet& DoGroup(const SSet& members, int flags, int rejectMask); // as far as they aren't frozen

    // For previews: searches end without an answer once the function says that nobody waits for it any more.
    void GiveUpWhen(bool (*isOutdated)());
    bool HasGivenUp() const;      // the last one
    bool HasPassedNewer() const;  // DoLast: the newest object lies outside of the view
    bool HasPassedHidden() const; // … or on a layer that isn't shown

    SSet& GetSelectionSet() const; // the last answer
    ZrRejEntHandler& GetRejectHandler() const;
    int GetNumberOfSelectedGroups() const; // that the last search has found by their members
    // With QueryFlag::ThroughViewports: the viewports of the layout behind which something was found, and the
    // place in the answer at which the objects of each begin.
    ZrDbObjectIdArray GetTransVpIds() const;
    ZrArray<int> GetTransStartInds() const;
    ZrDbObjectId viewportOfFirst() const;       // null: none
    SelectorPtr GetSelector() const;            // how the last search was made
    void SetMaxWindowOrPolygonSelection(int n); // more: nothing is found; −1: any number
    // Of the object that the search looks at now, by somebody who knows better what of it was hit.
    void SetMarker(long long marker);
    // What is selected already, and whether the answer comes to it.
    void SetSelected(const SSet* selected, bool adds);

private:
    struct Search;
    std::unique_ptr<Search> m;
};

// What a command shows in the drawing while it still asks: clicks and windows go through it. May be null, and
// answer null.
extern ZrDbObjectId (*growingObject)();
