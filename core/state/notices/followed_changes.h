// How objects that others follow have changed since these came to rest.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "database/seen_limits.h"
#include "geometry/matrices.h"
#include "modeler/moved_places.h"
#include "modeler/shape.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBlockReference;
class ZrDbCurve;
class ZrDbObject;
class ZrGeCircArc3d;
class ZrGeCurve3d;

namespace zr
{
struct RoundRim;
using SharedEdges = std::shared_ptr<const std::vector<std::unique_ptr<ZrGeCurve3d>>>;
} // namespace zr

// The rows and columns of MINSERT, in the block, where they stay the same wherever it goes as a whole.
class RowsOfBlock
{
public:
    explicit RowsOfBlock(const ZrDbBlockReference& reference);
    bool operator==(const RowsOfBlock& other) const;
    // Of what one of them shows, in the block. Nothing: there are fewer now.
    std::optional<ZrGePoint3d> placeNow(const ZrGePoint3d& place, const RowsOfBlock& now) const;

private:
    struct Steps {
        int count = 1;
        ZrGeVector3d way = {};
    };
    ZrDbObjectId m_block;
    std::array<Steps, 2> m_steps;
};

// What a reference shows, and where.
struct ShownBlock {
    explicit ShownBlock(const ZrDbBlockReference& reference);
    static std::optional<ShownBlock> by(ZrDbObjectId id); // nothing: it is no reference
    std::shared_ptr<const ShownBlock> movedBy(const ZrGeMatrix3d& move) const;
    bool isSamePartAs(const ShownBlock& other) const
    {
        return block == other.block && rows == other.rows && limit == other.limit;
    }

    ZrDbObjectId block;
    ZrGeMatrix3d place;
    RowsOfBlock rows;
    std::optional<SeenLimit> limit; // in the block. Nothing: it shows all of it
};

class FollowedChange
{
public:
    explicit FollowedChange(const ZrDbObject* before);

    void beginChange();
    void add(const ZrGeMatrix3d& move);
    void showOthers() { m_isRemade = true; } // a reference, whose block was made anew
    bool isRemade() const { return m_isRemade; }
    void heedLimit(ZrDbObjectId id);         // then it shows something else, too, where that is another one
    bool showsOthers(ZrDbObjectId id) const; // or it has another block
    void moveParts() { m_slopes = zr::SlopesTell::Turns; } // and nothing was cut off
    void goOn(const FollowedChange& later);
    bool keepsFrame(ZrDbObjectId id) const; // of a view, which shows something else there
    // Its color or layer has changed, and nothing else. Of what can be stretched and is no curve: its points.
    bool keepsShape(ZrDbObjectId id) const;
    bool keepsPlaces(ZrDbObjectId id) const;
    // Of a shape that was made anew: false if it doesn't lie where that takes the old one.
    bool takeMove(ZrDbObjectId id, const ZrGeMatrix3d& move);
    void takeIn(const FollowedChange& other); // of a region that was united with it

    std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id) const; // as a whole; nothing: it has another shape
    // The same without the turn, for a place on a circle: however that is turned, it looks as before, also in
    // a body or block. Nothing: the place lies on none, or nothing has turned.
    std::optional<ZrGeMatrix3d> moveBesideTurn(ZrDbObjectId id, const zr::MeasuredPlace& before) const;
    // Of the face of a solid on which that place was. Nothing: it is there still, or nobody knows.
    std::optional<ZrGeMatrix3d> moveOfFace(ZrDbObjectId id, const ZrGePoint3d& place,
                                           const ZrGeVector3d& normal) const;
    // Of one of its points. Nothing: it was cut away.
    std::optional<zr::LaterPlace> placeNow(ZrDbObjectId id, const zr::MeasuredPlace& before) const;
    const std::shared_ptr<const ZrDbCurve>& curveBefore() const { return m_curve; } // null: it is none
    zr::SharedEdges edgesBefore() const; // null: nobody knows, as of a reference
    const zr::SharedShape& shapeBefore() const { return m_shape; }
    std::shared_ptr<const ShownBlock> shownBefore() const; // null: it is no reference, or nobody knows
    const ZrArray<ZrGePoint3d>& cornersBefore() const { return m_corners; } // of what else can be stretched

private:
    ZrGeMatrix3d moveOfReference(const ZrDbBlockReference& now) const;
    const ZrGeCircArc3d* circleNow(ZrDbObjectId id, const ZrGePoint3d& place,
                                   const ZrGeVector3d& sight) const;

    std::shared_ptr<const ShownBlock> m_shown; // of a reference before
    zr::SharedShape m_shape;                   // of a solid
    std::vector<zr::SharedShape> m_takenIn;
    ZrArray<ZrGePoint3d> m_corners; // of what else is no curve
    ZrArray<ZrGePoint3d> m_frame;   // of a text, or all those of a reference
    ZrDbObjectId m_outline;         // of a view, in place of its border
    std::shared_ptr<const ZrDbCurve> m_curve;
    zr::SharedEdges m_edges;                                   // of a mesh
    mutable std::shared_ptr<std::vector<zr::RoundRim>> m_rims; // thousands of dimensions may ask
    ZrGeMatrix3d m_move;
    bool m_isMove = true, m_hasMoved = true;
    bool m_wasErased; // it comes back, and hasn't been there
    zr::SlopesTell m_slopes = zr::SlopesTell::Cuts;
    bool m_isRemade = false, m_isCutOtherwise = false;
};
bool turnsPlan(const ZrGeMatrix3d& move); // or mirrors it
using FollowedChanges = std::map<ZrDbObjectId, FollowedChange>;

// How an object has moved as a whole. Nothing: it hasn't, or has another shape.
using MoveOf = std::function<std::optional<ZrGeMatrix3d>(ZrDbObjectId)>;
// As it was. Null: it hasn't changed, or is none.
using CurveBefore = std::function<std::shared_ptr<const ZrDbCurve>(ZrDbObjectId)>;
