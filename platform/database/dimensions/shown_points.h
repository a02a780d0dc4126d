// Whether objects have, and references show, the points that dimensions measure on them.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "geometry/box_tree.h"
#include "geometry/curves3d.h"
#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBlockReference;
class ZrDbDimAssoc;
class ZrDbDimension;
class ZrDbEntity;
class ZrGeMatrix3d;
struct ZrDbPointRef;

namespace zr
{
struct MeasuredSpace;

// As getOsnapPoints() has it. Circles that are measured as a whole have their ends anywhere on them.
int kindOfMeasured(const ZrDbDimension& dimension, int index, const ZrDbPointRef& point);

// All points of this kind. Where it has none in that place, or along the sight, also the one that a body
// would have there if nothing had been cut off.
std::vector<ZrGePoint3d> pointsOf(const ZrDbEntity& entity, int kind, const ZrGePoint3d& place,
                                  const ZrGeVector3d& sight = {});
double wayAside(const ZrGePoint3d& from, const ZrGePoint3d& to, const ZrGeVector3d& sight); // as it is seen

double blurAt(const ZrGePoint3d& place); // how far off a point may lie there

enum class EndOf { Object, HatchLine }; // the latter only where there is nothing else

class ShownPoints
{
public:
    // Another corner lies in that place of the block now.
    using IsAnother = std::function<bool(ZrDbObjectId block, const ZrGePoint3d& place, EndOf now)>;
    explicit ShownPoints(IsAnother isAnother = {}) : m_isAnother(std::move(isAnother)) {}

    // True also where nobody knows: the other drawing isn't there.
    bool areOn(ZrDbObjectId reference, const ZrDbDimAssoc& ties);
    // Whether the object has such a point where the dimension measures.
    bool isOn(const ZrDbPointRef& point, const ZrDbDimension& dimension, int index,
              EndOf least = EndOf::HatchLine);
    // The objects of a block that may have a point there.
    std::vector<ZrDbObjectId> near(ZrDbObjectId block, const MeasuredSpace& space, const ZrGePoint3d& place)
    {
        return between(block, space, place, place);
    }
    std::vector<ZrDbObjectId> between(ZrDbObjectId block, const MeasuredSpace& space, const ZrGePoint3d& from,
                                      const ZrGePoint3d& to);
    // The point of this kind, or of a circle, that whoever looks along the sight sees there. Nothing: the
    // reference shows none.
    std::optional<ZrGePoint3d> seenOn(ZrDbObjectId reference, int kind, const ZrGePoint3d& place,
                                      const ZrGeVector3d& sight);

    // Of a place that was seen there: also how deep that point of an object lies.
    ZrGePoint3d withDepth(const ZrDbPointRef& point, int kind, const ZrGePoint3d& seen,
                          const ZrGeVector3d& sight);

private:
    struct Sought {
        ZrGePoint3d place; // beside the dimension
        int kind;          // as getOsnapPoints() has it
        bool isOnSheet;    // heights don't count
        EndOf least;       // that counts, of what a block shows
    };
    struct Pieces {
        std::vector<ZrDbObjectId> ids;
        BoxTree boxes; // in the plane of the block, as there may be very many
    };
    struct Outline {
        std::vector<ZrGePoint3d> points;
        std::vector<ZrGeCircArc3d> arcs;
    };

    bool isOn(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toDimension, const Sought& sought);
    std::optional<EndOf> findAmong(const Pieces& pieces, const ZrGeMatrix3d& toDimension,
                                   const Sought& sought);
    bool isOf(ZrDbObjectId piece, const ZrGeMatrix3d& toDimension, const Sought& sought);
    const Pieces& piecesOf(ZrDbObjectId block);
    const Outline& outlineOf(ZrDbObjectId reference, int kind);

    const IsAnother m_isAnother;
    std::map<ZrDbObjectId, Pieces> m_blocks;                    // thousands of dimensions may ask
    std::map<std::pair<ZrDbObjectId, int>, Outline> m_outlines; // by kind of the points
};

} // namespace zr
