#pragma once

#include <map>
#include <set>

#include "database/assoc/action_data.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"

class ZrDbDimension;
class ZrGeMatrix3d;

namespace zr
{

struct ConstraintGroupData : ActionData {
    void fields(Fields& f) override;

    ZrGePlane plane;
    std::vector<ZrDbAssocConstraint> constraints;
    // Where its objects were when all was well, so that the next evaluation knows what the user has changed.
    std::map<ZrDbObjectId, std::vector<double>> known;
    std::set<ZrDbObjectId> scaled; // since the last evaluation
    bool adapts = false;           // the next evaluation
};
ConstraintGroupData& dataOf(const ZrDbAssoc2dConstraintGroup* group);

void tellScaled(const ZrDbEntity& entity, const ZrGeMatrix3d& matrix); // those that constrain it

// The dimension lies between these points and has this text. Its line keeps its distance from them, or its
// place.
enum class LineOfDimension { KeepsDistance, Stays };
void showValue(ZrDbDimension& dimension, const std::vector<ZrGePoint3d>& points, const ZrString& text,
               LineOfDimension line);
void eraseValue(
    const ZrDbAssocConstraint& constraint); // what showed it, and its variable if nobody else reads that

} // namespace zr
