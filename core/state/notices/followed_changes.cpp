/*
 * Remembers what an object was like before a change, and later tells whether it still looks the
 * same, by which matrix it moved and where a place on it has gone. The constructor of
 * FollowedChange records what suits the kind of object: block reference, shape, curve or other
 * entity. beginChange, add and goOn then gather the moves as they happen. The questions take the
 * object's id, open it as it is now and compare it with the record. ShownBlock and RowsOfBlock do
 * the part of block references, including those repeated in rows and columns.
 */
#include "notices/followed_changes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "database/blocks/block_contents.h"
#include "database/curves/snap_points.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/tied_points.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbViewport.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "modeler/shape_drawing.h"
#include "modeler/shaped_entity.h"

// The corners of what a text covers, for which hatches leave room; none of anything else.
static ZrArray<ZrGePoint3d> frameOf(const ZrDbEntity& entity)
{
    ZrArray<ZrGePoint3d> corners;
    if (const auto* const text = ZrDbText::cast(&entity))
        text->getBoundingPoints(corners);
    else if (const auto* const paragraphs = ZrDbMText::cast(&entity))
        paragraphs->getBoundingPoints(corners);
    return corners;
}

// The same of the texts of a symbol. While one is being changed it still is as before.
static ZrArray<ZrGePoint3d> framesOfAttributes(const ZrDbBlockReference& reference)
{
    ZrArray<ZrGePoint3d> corners;
    for (int i = 0; i < reference.numAttributes(); ++i)
        if (const ZrDbAttribute* const text = reference.attributeAt(i); text && !text->isInvisible())
            corners.append(frameOf(*text));
    return corners;
}

static bool isSameRoom(const ZrDbExtents& one, const ZrDbExtents& other)
{
    return one.minPoint() == other.minPoint() && one.maxPoint() == other.maxPoint();
}

static zr::SharedShape shapeOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // A null object gives a null cast, so an id that can't be opened ends in nullptr, just like an
    // entity without a shape.
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
    return shaped ? shaped->shape() : nullptr;
}

static zr::SharedEdges edgesOf(const ZrDbEntity& entity)
{
    auto edges = std::make_shared<std::vector<std::unique_ptr<ZrGeCurve3d>>>();
    // Null means that the edges couldn't be got; an empty list means that there are none.
    return entity.getEdges(*edges) == Zorv::eOk ? edges : nullptr;
}

RowsOfBlock::RowsOfBlock(const ZrDbBlockReference& reference) : m_block(reference.blockTableRecord())
{
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    // A single insertion needs no steps, which spares inverting the matrix.
    if (data.columns == 1 && data.rows == 1) // as nearly all of thousands
        return;
    // The steps are kept in the coordinates of the block, as placeNow gets its places in those
    // too. A step of 10 in the drawing is 5 here if the reference is scaled by 2.
    const ZrGeMatrix3d toBlock = reference.blockTransform().inverse();
    m_steps = {Steps{data.columns, toBlock * data.offsetOf(data.columns > 1, 0)},
               Steps{data.rows, toBlock * data.offsetOf(0, data.rows > 1)}};
}

bool RowsOfBlock::operator==(const RowsOfBlock& other) const
{
    // The block itself isn't compared; FollowedChange::showsOthers looks after that.
    return std::ranges::equal(m_steps, other.m_steps, [](const Steps& one, const Steps& two) {
        return one.count == two.count && zr::isSamePlace(ZrGePoint3d() + one.way, ZrGePoint3d() + two.way);
    });
}

// Finds the copy that the place belongs to and shifts the place as far as that copy has shifted.
// Take a block from x 0 to 4 in 3 columns 10 apart, and a place at 21. It lies 19 from the middle
// of the first copy, which is 1.9 steps, so it belongs to copy number 2. With columns now 12 apart
// it goes to 21 + 2 * 2 = 25.
std::optional<ZrGePoint3d> RowsOfBlock::placeNow(const ZrGePoint3d& place, const RowsOfBlock& now) const
{
    if (*this == now)
        return place;
    const ZrDbExtents one = zr::extentsOfBlock(m_block);
    const ZrGeVector3d offset = place - one.minPoint() - (one.maxPoint() - one.minPoint()) / 2;
    ZrGePoint3d later = place;
    for (std::size_t i = 0; i < m_steps.size(); ++i) {
        const auto& [count, way] = m_steps[i];
        // A direction with a single copy may have a step of zero length, by which one can't
        // divide.
        const double steps = way.isZeroLength() ? 0 : offset.dotProduct(way) / way.dotProduct(way);
        // Places beyond the outer copies count as belonging to the nearest one.
        const double number = std::clamp<double>(std::round(steps), 0, count - 1);
        // The copy is gone: number 2 no longer exists when just 2 columns are left, as these are 0
        // and 1.
        if (number >= now.m_steps[i].count)
            return {};
        later += (now.m_steps[i].way - way) * number;
    }
    return later;
}

// The limit is computed with the inverse of place, so place must stay declared before limit in the
// class: members are initialised in the order of their declaration.
ShownBlock::ShownBlock(const ZrDbBlockReference& reference)
    : block(reference.blockTableRecord()), place(reference.blockTransform()), rows(reference),
      limit(SeenLimit::of(reference, place.inverse()))
{
}

std::optional<ShownBlock> ShownBlock::by(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    return reference ? std::optional(ShownBlock(*reference)) : std::nullopt;
}

std::shared_ptr<const ShownBlock> ShownBlock::movedBy(const ZrGeMatrix3d& move) const
{
    // Changes a copy, as others may share this one. The move stands on the left, so it acts after
    // the old placement, in coordinates of the drawing.
    auto moved = std::make_shared<ShownBlock>(*this);
    moved->place = move * place;
    return moved;
}

// The first kind that fits wins, and the members for the other kinds aren't filled. Later methods
// tell the kind by which of m_shown, m_shape and m_curve is set, so a new kind needs a member of
// its own or a look at each of them. A curve is cloned, because the object itself is about to
// change. The object must not be null.
FollowedChange::FollowedChange(const ZrDbObject* before) : m_wasErased(before->isErased())
{
    if (const auto* const reference = ZrDbBlockReference::cast(before)) {
        m_shown = std::make_shared<ShownBlock>(*reference);
        m_frame = framesOfAttributes(*reference);
    } else if (const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(before))
        m_shape = shaped->shape();
    else if (const auto* const curve = ZrDbCurve::cast(before))
        m_curve.reset(ZrDbCurve::cast(curve->clone()));
    else if (const auto* const entity = ZrDbEntity::cast(before)) {
        entity->getStretchPoints(m_corners);
        m_outline = zr::outlineOfView(ZrDbViewport::cast(entity));
        m_edges = edgesOf(*entity);
        m_frame = frameOf(*entity);
    }
}

void FollowedChange::beginChange()
{
    // If the change before this one brought no move, the whole is no mere move any more. Take a
    // move, an edit and another move: the edit leaves m_hasMoved false, the third beginning finds
    // that and clears m_isMove, and moveOf has no answer from then on, unless takeMove finds one.
    m_isMove = m_isMove && std::exchange(m_hasMoved, false);
}

void FollowedChange::add(const ZrGeMatrix3d& move)
{
    // The later move stands on the left, so it acts on what the earlier ones gave. After a shift
    // by 5 along x and a quarter turn about the origin, the origin is at (0, 5).
    m_move = move * m_move;
    m_hasMoved = true;
}

void FollowedChange::goOn(const FollowedChange& later)
{
    // Must come before add, as it reads whether the previous change had moved, and add overwrites
    // that.
    beginChange();
    add(later.m_move);
    m_isMove = m_isMove && later.m_isMove;
    // add has just set this to true, whether or not the later change ended with a move, so the
    // true value is put back.
    m_hasMoved = later.m_hasMoved;
    m_isRemade = m_isRemade || later.m_isRemade;
    if (later.m_slopes == zr::SlopesTell::Turns)
        moveParts();
    m_isCutOtherwise = m_isCutOtherwise || later.m_isCutOtherwise;
}

bool FollowedChange::keepsFrame(ZrDbObjectId id) const
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    // Something other than a viewport can't be opened as one here and gets false.
    return viewport && zr::outlineOfView(viewport.object()) == m_outline && keepsPlaces(id);
}

// Its own points, and some between, as those of arcs don't tell how far these bulge.
static bool liesAsBefore(const ZrDbCurve& now, const ZrDbCurve& before)
{
    // A polyline of 5 sides has parameters from 0 to 5 and gets 10 samples, a circle from 0 to 2
    // pi gets 13, and a single side gets the least, 8.
    constexpr double least = 8, most = 100'000, inSide = 2; // polylines count by their sides
    double start = 0, end = 0, startBefore = 0, endBefore = 0;
    ZrArray<ZrGePoint3d> points, pointsBefore;
    ZrDbExtents room, roomBefore; // thickness fills some
    // Runs from cheap to costly and stops at the first difference. The negated comparison with
    // most also turns away ranges that are not a number, and endless ones, which couldn't be
    // converted to a count below.
    if (now.isA() != before.isA() || now.paramRange(start, end) != Zorv::eOk ||
        before.paramRange(startBefore, endBefore) != Zorv::eOk || start != startBefore || end != endBefore ||
        !(end - start < most) || now.getStretchPoints(points) != Zorv::eOk ||
        before.getStretchPoints(pointsBefore) != Zorv::eOk || !std::ranges::equal(points, pointsBefore) ||
        now.getGeomExtents(room) != before.getGeomExtents(roomBefore) || !isSameRoom(room, roomBefore))
        return false;
    const int samples = static_cast<int>(std::max(least, std::ceil(inSide * (end - start))));
    for (int i = 0; i <= samples; ++i) {
        // std::lerp gives exactly start and end for the first and last sample, so rounding can't
        // lead outside the range.
        const double at = std::lerp(start, end, static_cast<double>(i) / samples);
        ZrGePoint3d place, placeBefore;
        if (now.pointAt(at, place) != Zorv::eOk || before.pointAt(at, placeBefore) != Zorv::eOk ||
            place != placeBefore)
            return false;
    }
    return true;
}

bool FollowedChange::keepsShape(ZrDbObjectId id) const
{
    // A null id opens nothing, so whatever has moved or was erased before gets false without being
    // looked at.
    const ZrDbObjectPointer<ZrDbEntity> entity(m_hasMoved || m_wasErased ? ZrDbObjectId() : id);
    if (!entity)
        return false;
    if (m_curve)
        return ZrDbCurve::cast(entity.object()) && liesAsBefore(*ZrDbCurve::cast(entity.object()), *m_curve);
    if (m_shape)
        return shapeOf(id) == m_shape;
    if (const auto* const reference = ZrDbBlockReference::cast(entity.object()); m_shown && reference)
        return !showsOthers(id) && reference->blockTransform() == m_shown->place &&
               std::ranges::equal(framesOfAttributes(*reference), m_frame) &&
               ShownBlock(*reference).isSamePartAs(*m_shown);
    // A frame that was empty proves nothing, so entities without text get false even if their
    // corners are the same.
    return !m_frame.isEmpty() && std::ranges::equal(frameOf(*entity), m_frame) && keepsPlaces(id);
}

bool FollowedChange::keepsPlaces(ZrDbObjectId id) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(m_wasErased ? ZrDbObjectId() : id);
    ZrArray<ZrGePoint3d> corners;
    // Corners are compared in order. An entity that had none and still has none counts as
    // unchanged.
    return entity && entity->getStretchPoints(corners) == Zorv::eOk &&
           std::ranges::equal(corners, m_corners,
                              [](const auto& now, const auto& before) { return now.isEqualTo(before); });
}

// Its corners, and the middles of its edges: round ones may have no corner.
static std::vector<ZrGePoint3d> marksOf(const zr::Shape& shape)
{
    std::vector<ZrGePoint3d> marks;
    for (const zr::ShapeTables::Vertex& corner : shape.tables().vertices)
        marks.push_back(corner.point);
    for (const int edge : zr::visibleEdges(shape))
        if (const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge)) {
            const ZrGeInterval range = curve->interval();
            // The middle by parameter, which needn't be the middle by length.
            marks.push_back(curve->evalPoint(range.lowerBound() + range.length() / 2));
        }
    return marks;
}

// Tests whether a shape that was replaced is merely the old one moved, and if so records that
// move. If not, nothing is changed. The move has to lead from the recorded shape to the present
// one, as it replaces m_move and isn't multiplied with it.
bool FollowedChange::takeMove(ZrDbObjectId id, const ZrGeMatrix3d& move)
{
    const zr::SharedShape now = m_shape ? shapeOf(id) : nullptr;
    // Cheap check first: a shape with another number of edges can't be the old one moved.
    if (!now || now->tables().edges.size() != m_shape->tables().edges.size())
        return false;
    const std::vector<ZrGePoint3d> before = marksOf(*m_shape), after = marksOf(*now);
    // Each old mark, once moved, must have a new one within the blur at that place. The order may
    // differ, so each is held against all: a box with 12 visible edges has 8 corners and 12
    // middles, thus up to 20 * 20 comparisons.
    const bool isThere = std::ranges::all_of(before, [&](const ZrGePoint3d& mark) {
        const ZrGePoint3d there = move * mark;
        return std::ranges::any_of(
            after, [&](const ZrGePoint3d& each) { return each.distanceTo(there) <= zr::blurAt(there); });
    });
    if (isThere) {
        m_move = move;
        m_isMove = m_hasMoved = true;
    }
    return isThere;
}

void FollowedChange::takeIn(const FollowedChange& other)
{
    // Keeps the former shapes of objects that went into this one, also those that the other had
    // taken in itself, so that edgesBefore can still give their edges.
    if (other.m_shape)
        m_takenIn.push_back(other.m_shape);
    m_takenIn.insert(m_takenIn.end(), other.m_takenIn.begin(), other.m_takenIn.end());
}

bool FollowedChange::showsOthers(ZrDbObjectId id) const
{
    // A null id is opened for anything but a block reference, so for those just the two flags
    // count.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(m_shown ? id : ZrDbObjectId());
    return m_isRemade || m_isCutOtherwise || (reference && reference->blockTableRecord() != m_shown->block);
}

void FollowedChange::heedLimit(ZrDbObjectId id)
{
    const std::optional<ShownBlock> now = m_shown ? ShownBlock::by(id) : std::nullopt;
    // Once set this stays set, even if a later change brings the old limit back.
    m_isCutOtherwise = m_isCutOtherwise || (now && now->limit != m_shown->limit);
}

std::shared_ptr<const ShownBlock> FollowedChange::shownBefore() const
{
    return m_isRemade || m_wasErased ? nullptr : m_shown;
}

ZrGeMatrix3d FollowedChange::moveOfReference(const ZrDbBlockReference& now) const
{
    // Undoes the old placement and applies the new one: from a shift by 10 to a shift by 15 the
    // result is a shift by 5. Needs m_shown, so it is for block references alone.
    return now.blockTransform() * m_shown->place.inverse();
}

std::optional<ZrGeMatrix3d> FollowedChange::moveOf(ZrDbObjectId id) const
{
    if (showsOthers(id))
        return {};
    // For a block reference the two placements tell the move, whatever add has gathered. If its
    // rows or columns have changed, its copies moved differently and no single matrix fits.
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(m_shown && !m_wasErased ? id : ZrDbObjectId());
        reference)
        return RowsOfBlock(*reference) == m_shown->rows ? std::optional(moveOfReference(*reference))
                                                        : std::nullopt;
    // For the rest the gathered matrix counts, provided that each change was a move, the last one
    // included.
    return m_isMove && m_hasMoved ? std::optional(m_move) : std::nullopt;
}

std::optional<ZrGeMatrix3d> FollowedChange::moveOfFace(ZrDbObjectId id, const ZrGePoint3d& place,
                                                       const ZrGeVector3d& normal) const
{
    return m_shape ? zr::moveOfFace(m_shape, shapeOf(id), place, normal) : std::nullopt;
}

// Each corner keeps its number.
static ZrGePoint3d cornerNow(ZrDbObjectId id, const ZrArray<ZrGePoint3d>& corners, const ZrGePoint3d& before)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(corners.isEmpty() ? ZrDbObjectId() : id);
    ZrArray<ZrGePoint3d> now;
    // With another number of corners the numbers no longer match, so the place is left where it
    // was.
    if (!entity || entity->getStretchPoints(now) != Zorv::eOk || now.length() != corners.length())
        return before;
    for (int i = 0; i < corners.length(); ++i)
        if (corners[i].isEqualTo(before))
            return now[i];
    // A place that was on no corner stays too.
    return before;
}

// It may have got another radius.
static std::optional<zr::LaterPlace> placeRoundCircle(ZrDbObjectId id, const ZrDbCurve* before,
                                                      const ZrGePoint3d& place)
{
    const auto* const old = ZrDbCircle::cast(before);
    const ZrDbObjectPointer<ZrDbCircle> now(old ? id : ZrDbObjectId());
    // Once the circle is tilted, the direction from its centre can't be carried over.
    if (!now || !now->normal().isParallelTo(old->normal()))
        return {};
    // Keeps the direction from the centre and stretches the distance. With centre (0, 0) and
    // radius 2 before, and centre (10, 0) and radius 5 now, the place (2, 0) goes to (15, 0).
    return zr::LaterPlace{now->center() + (place - old->center()) * (now->radius() / old->radius())};
}

const ZrGeCircArc3d* FollowedChange::circleNow(ZrDbObjectId id, const ZrGePoint3d& place,
                                               const ZrGeVector3d& sight) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // Gathered at the first question and kept for the following ones, although the method is
    // const.
    if (entity && !m_rims)
        m_rims = std::make_shared<std::vector<zr::RoundRim>>(zr::rimsOf(*entity));
    return entity ? zr::circleThrough(*entity, *m_rims, place, sight) : nullptr;
}

bool turnsPlan(const ZrGeMatrix3d& move)
{
    // A shift or an even enlargement keeps both axes in their directions. A mirroring turns at
    // least one of them round and so counts as a turn.
    return !(move * ZrGeVector3d::kXAxis).isCodirectionalTo(ZrGeVector3d::kXAxis) ||
           !(move * ZrGeVector3d::kYAxis).isCodirectionalTo(ZrGeVector3d::kYAxis);
}

// For places on a circle that don't turn along with it, such as its quadrants. Gives the move
// without its turn, just the shift of the centre and the change of size. After a quarter turn
// about the origin the centre (10, 0) is at (0, 10), and the quadrant (11, 0) goes to (1, 10),
// where the full move would bring it to (0, 11).
std::optional<ZrGeMatrix3d> FollowedChange::moveBesideTurn(ZrDbObjectId id,
                                                           const zr::MeasuredPlace& before) const
{
    const std::optional<ZrGeMatrix3d> move = moveOf(id);
    const bool isOfCircle = before.kind == zr::SnapQuadrant || before.kind == zr::SnapNearest || m_curve;
    if (!isOfCircle || !move || !turnsPlan(*move))
        return {};
    // The place and the sight were measured before the move, so they are moved first to meet the
    // circle as it is now.
    const ZrGeCircArc3d* const circle = circleNow(id, *move * before.place, *move * before.sight);
    const ZrGeMatrix3d back = move->inverse();
    // The circle must still face the same way, or else its quadrants can't be compared.
    if (!circle || !(back * circle->normal()).isParallelTo(circle->normal()))
        return {};
    const ZrGePoint3d centre = back * circle->center();
    // Read from the right: first enlarged about the old centre, then shifted. If the object was
    // enlarged by 2, going back shrinks a vector of length 1 to 0.5, and 1 / 0.5 gives the 2
    // again.
    return ZrGeMatrix3d::translation(circle->center() - centre) *
           ZrGeMatrix3d::scaling(1 / (back * circle->refVec()).length(), centre);
}

// Tries the surest way first: the placement of a block reference, then a move of the whole, then a
// circle with a new radius, then a comparison of the shapes, and last the corners by number.
std::optional<zr::LaterPlace> FollowedChange::placeNow(ZrDbObjectId id, const zr::MeasuredPlace& before) const
{
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(m_shown && !m_wasErased ? id : ZrDbObjectId());
        reference) { // whatever it shows there
        // Into the block with the old placement, to the copy's new position there, and out again
        // with the new placement. Nothing is returned if that copy is gone.
        const auto inBlock =
            m_shown->rows.placeNow(m_shown->place.inverse() * before.place, RowsOfBlock(*reference));
        return inBlock ? std::optional(zr::LaterPlace{reference->blockTransform() * *inBlock}) : std::nullopt;
    }
    if (const auto move = moveOf(id))
        return zr::LaterPlace{*move * before.place};
    if (const auto place = placeRoundCircle(id, m_curve.get(), before.place))
        return place;
    const zr::SharedShape now = m_shape ? shapeOf(id) : nullptr;
    // The corners are the last resort; they give the old place where they find no match.
    return now ? zr::placeBeyondChange(*m_shape, *now, before, m_slopes)
               : zr::LaterPlace{cornerNow(id, m_corners, before.place)};
}

static void addEdgesOf(const zr::Shape& shape, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges)
{
    for (const int number : zr::visibleEdges(shape))
        if (auto edge = shape.edgeCurve(number))
            edges.push_back(std::move(edge));
}

zr::SharedEdges FollowedChange::edgesBefore() const
{
    // Without a shape the edges come from the clone of the curve or were recorded at the start,
    // and may be null. Shapes taken in are added just for an object that had a shape itself.
    if (!m_shape)
        return m_curve ? edgesOf(*m_curve) : m_edges;
    auto edges = std::make_shared<std::vector<std::unique_ptr<ZrGeCurve3d>>>();
    addEdgesOf(*m_shape, *edges);
    for (const zr::SharedShape& shape : m_takenIn)
        addEdgesOf(*shape, *edges);
    return edges;
}
