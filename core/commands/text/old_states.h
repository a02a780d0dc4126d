// What annotations follow, as it was before it changed.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "geometry/curves3d.h"
#include "notices/followed_changes.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbDimension;

using ChangedObjects = std::set<ZrDbObjectId>;
struct CurveEnds {
    ZrGePoint3d start, end;
};
struct OldState {
    std::unique_ptr<ZrGeCurve3d> segments; // of a polyline, or the one of a line or an arc
    std::optional<CurveEnds> ends;         // of another curve
    double scale;                          // of a viewport
    ZrGeMatrix3d toSheet;                  // and from the model to where it shows that
    FollowedChange change;
    std::vector<ZrGePoint3d> feet; // of a dimension
};
using OldStates = std::map<ZrDbObjectId, OldState>;

OldState oldStateOf(const ZrDbObject* object);
const OldState* stateBefore(ZrDbObjectId id, const OldStates& before); // null: it is as it was
// Where it was moved to as a whole, and the curve that it was. Nothing: nobody knows.
std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id, const OldStates& before);
std::shared_ptr<const ZrDbCurve> curveBefore(ZrDbObjectId id, const OldStates& before);
std::unique_ptr<ZrGeCurve3d> segmentsOf(const ZrDbObject* object); // a line may become part of a polyline

bool isReversed(ZrDbObjectId id, const OldState& before); // and nobody has turned it there
bool hasOpened(ZrDbObjectId id, const OldStates& before); // nothing surrounds its area any more
// The only one that is in another place. None: the dimension has moved as a whole, or its line.
std::optional<int> footMovedAlone(const ZrDbDimension& dimension, const OldState& before);
