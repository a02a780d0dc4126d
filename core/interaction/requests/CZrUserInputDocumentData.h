// What point requests remember in their document, one record for each request inside another.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/forward.h"
#include "geometry/points.h"
#include "requests/KeptPoint.h"
#include "runtime/ZrDbObjectId.h"

using PacqExpression = std::shared_ptr<const PacqNode>;

// Points that lead to the answer, each straight across from the one before.
namespace TrackingFlag
{
inline constexpr short Runs = 0x1;
inline constexpr short SecondAxis = 0x4; // horizontal, where nobody has turned the grid
inline constexpr short AxisIsChosen = 0x8;
} // namespace TrackingFlag

struct GeditLevel {
    short filterWord = 0;
    double point[3] = {};
    unsigned savedResultBits = 0;
    PacqExpression savedPointExpr;
    int snapOverride = -1;                             // SnapMode, for the next point alone; below 0: none
    std::vector<ZrDbCustomOsnapMode*> customOverrides; // of modules, with it
    ZrDbObjectId firstToCross;           // the next point lies where another object crosses this one
    std::optional<KeptPoint> offsetBase; // "@" starts from it until the point is given
    bool hasReference = false;           // the point is measured from another one
    // In which the coordinates of a point count that is taken apart. Null: in the user's present one.
    std::shared_ptr<const ZrDbUcsPlane> system;
    // From another point, coordinate by coordinate, or as a part of another answer: sizes that are shown
    // beside what is drawn don't tell it.
    bool isTakenApart = false;
};

class CZrUserInputDocumentData
{
public:
    static constexpr int Levels = 6;

    PacqExpression lastPointExpr;  // "@" starts from it
    short trackFlags[Levels] = {}; // TrackingFlag
    GeditLevel levels[Levels];
};
