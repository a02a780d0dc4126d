#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "database/dimensions/measured_space.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbImpObject.h"

class ZrDbCurve;
class ZrDbViewport;

namespace zr
{

struct CornerInFile {
    std::uint64_t piece;                           // its handle in the file of a reference
    int kind;                                      // as getOsnapPoints() has it
    int index, count;                              // which one, of how many
    std::shared_ptr<const ZrDbEntity> before = {}; // the piece; null: its corners keep their order
    std::vector<std::uint64_t> path = {};          // the references within that one that lead there
    ZrGeMatrix3d toBlock = {};                     // of that one, from where the piece was then
    bool operator==(const CornerInFile&) const = default;
};

// Whoever looks at the model from elsewhere comes back, perhaps on another day: the line, the arc and the
// text then lie again as somebody has put them.
struct PlacesFromElsewhere {
    std::vector<ZrGePoint3d> chosen; // all points of the dimension, with that of its text
    std::vector<ZrGePoint3d> now;    // where it can be stretched. Who has done so since has chosen others
    ZrGeMatrix3d way;                // on paper, of what it measures since then

    bool operator==(const PlacesFromElsewhere&) const = default;
};

class DimensionTies : public ZrDbImpObject
{
public:
    ZrDbObjectId dimension;
    ZrDbPointRef points[ZrDbDimAssoc::mostPoints];
    ZrDbObjectId crossing[ZrDbDimAssoc::mostPoints]; // what others have crossed there, until it is tied
    ZrString origins[ZrDbDimAssoc::mostPoints];      // of what a copy measures in the model that it has left
    std::vector<CornerInFile> cornersInFiles[ZrDbDimAssoc::mostPoints]; // several may lie there
    double scale = 0; // of the view for which the dimension tells its lengths; 0: nobody has said that
    PlacesFromElsewhere places; // none: its view shows it as it was made, in whatever size
};
DimensionTies& dataOf(const ZrDbDimAssoc* ties);

// Those of its points that their objects have no more, and that lie on one of these. What has several of them
// comes first: the edge between two corners, or a circle with its centre.
std::vector<std::pair<int, ZrDbPointRef>>
lostPointsOn(const ZrDbObjectIdArray& objects, const ZrDbDimAssoc& ties, const ZrDbDimension& dimension);

// Whoever ties a dimension may call any point of an object its end, though that has none, and leave out which
// side of a polyline it measures: where it lies tells. What has nothing there is left out.
void tieToPointsThere(const ZrDbDimension& dimension, std::span<ZrDbPointRef> points);

// Somewhere on a curve, but at no corner. A radius is the same all along its arc.
bool isBetweenEnds(const ZrDbPointRef& point, const ZrDbDimension& dimension);
bool setShare(ZrDbPointRef& point, const ZrDbCurve& curve, const ZrGePoint3d& place); // false: it isn't on it

// Whoever ties both sides of an angle may leave out its tip, though one of their objects has that as well, as
// an arc its centre: it goes with them.
void tieTip(const ZrDbDimension& dimension, std::span<ZrDbPointRef> points);

// A piece in the file of a reference that had a measured corner, and how it was.
struct FormerPiece {
    ZrDbObjectId now;
    int kind; // of the corner
    std::shared_ptr<const ZrDbEntity> before;
    ZrGeMatrix3d wasToBlock, toBlock; // of the reference: then, and now
};
std::vector<FormerPiece> formerPieces(const ZrDbDimAssoc& ties, int index); // of which that is known

// In the file of a reference. Where it doesn't, the line of a hatch may be measured.
bool remembersObject(const ZrDbDimAssoc& ties, int index);

// An end of a dimension that follows something.
struct TiedEnd {
    int index;
    ZrDbPointRef point;
    ZrGePoint3d place = {}, foot = {};       // as the dimension shows it, and as high as what it measures
    std::optional<MeasuredSpace> space = {}; // nothing: no view or block shows that there
};
std::vector<TiedEnd> tiedEnds(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension);

void listenTo(ZrDbObjectId object, ZrDbObjectId listener);

// Some of its points go elsewhere. A line that turns with its ends keeps its distance, and an arc goes on
// telling of the same angle.
void movePoints(ZrDbDimension& dimension, const std::function<void()>& move);

// Through which it measures the model now. Null: there is none.
ZrDbObjectId viewOf(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension);

// A dimension on a sheet has come from elsewhere, with its viewport. It measures again what that shows, if
// this is the drawing that it has left, or what stands for the originals here. False: it stays as it is.
bool measureModelAgain(ZrDbDimAssoc& ties, const std::function<ZrDbObjectId(int index)>& counterpart);

} // namespace zr
