#pragma once

#include <map>

#include "database/assoc/action_data.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"

class ZrDbDimension;

namespace zr
{

struct ConstraintGroupData : ActionData {
    ZrGePlane plane;
    std::vector<ZrDbAssocConstraint> constraints;
    // Where its objects were when all was well, so that the next evaluation knows what the user has changed.
    std::map<ZrDbObjectId, std::vector<double>> known;
    bool adapts = false; // the next evaluation
};
ConstraintGroupData& dataOf(const ZrDbAssoc2dConstraintGroup* group);

// The dimension lies between these points and has this text. Its line keeps its distance from them, or its
// place.
enum class LineOfDimension { KeepsDistance, Stays };
void showValue(ZrDbDimension& dimension, const std::vector<ZrGePoint3d>& points, const ZrString& text,
               LineOfDimension line);
void eraseValue(
    const ZrDbAssocConstraint& constraint); // what showed it, and its variable if nobody else reads that

} // namespace zr
