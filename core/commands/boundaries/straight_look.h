// The user's plane, as it is seen from straight before it. Typed numbers mean the same in all views, so this
// one tells what lies at them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "viewports/pview.h"
#include "viewports/view_scale.h"

class DepthPicture;

bool isSeenStraight(); // by the viewer
// There furniture stands before other parts of the wall than those it covers from the front. In a plan
// objects at all heights are seen, and so are surveyed places.
bool isOnWallSeenAslant();
// He sees no ground through what stands there, and hasn't set how high he works.
bool mayMeanTops();
double sideOfViewer(); // of the plane: 1 above, -1 below; 0: he sees it on edge

// What faces hide from there, round a place of the plane.
class StraightLook
{
public:
    explicit StraightLook(const ZrGePoint3d& local);

    std::shared_ptr<const DepthPicture> faces() const; // null: nothing is hidden from the user
    bool reachOver(ZrGePoint2d min, ZrGePoint2d max);  // false: all of that was seen already

private:
    std::optional<pview> m_view; // nothing: he looks aslant, and so he means it
    DisplayRect m_seen;
    const double m_height;
};

// What stands straight over a place of the plane, as the viewport shows it: the highest first.
struct Cover {
    ZrDbObjectId object;
    double height; // of the user's plane there
    bool isLevel, isSeenThrough;
};
std::vector<Cover> coversOver(const ZrGePoint3d& local);
