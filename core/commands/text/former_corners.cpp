/*
 * Remembers where the corners of pieces in blocks lay before a command and finds where the same
 * corners lie afterwards. begin() makes it a reactor of the current drawing; contents are then
 * kept as a block is first opened for change, or by keep() and keepAsThere(). The first question
 * about a block compares old and new contents once, in changedBlock(), so questions belong after
 * the changes. placeNow() takes a point into the block, down through nested references, and back
 * out, and answers only if all candidates agree. Results stay in m_blocks until forget().
 */
#include "text/former_corners.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <numeric>
#include <utility>

#include "application/current_drawing.h"
#include "database/blocks/block_contents.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "text/moved_blocks.h"

namespace
{
// Mostly a distance in drawing units, but shares from 0 to 1 and the product in mirrorOf() are
// measured against it as well.
constexpr double near = 1e-6;
constexpr int axes = -1; // beside the kinds of corners that getOsnapPoints() has

bool areSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= near;
}

// The axes aren't normalised, so scale and mirroring are kept. A block at (5, 0, 0) with scale 2
// gives (5, 0, 0), (7, 0, 0), (5, 2, 0) and (5, 0, 2).
std::vector<ZrGePoint3d> endsOfAxes(const ZrGeMatrix3d& place)
{
    const ZrGePoint3d origin = place * ZrGePoint3d();
    return {origin, origin + place * ZrGeVector3d::kXAxis, origin + place * ZrGeVector3d::kYAxis,
            origin + place * ZrGeVector3d::kZAxis};
}
// Undoes endsOfAxes(): the differences from the first point are the axes again.
ZrGeMatrix3d placeWithAxes(const std::vector<ZrGePoint3d>& ends)
{
    return ZrGeMatrix3d().setCoordSystem(ends[0], ends[1] - ends[0], ends[2] - ends[0], ends[3] - ends[0]);
}

ZrDbExtents boxOf(const std::vector<ZrGePoint3d>& corners)
{
    ZrDbExtents box;
    for (const ZrGePoint3d& corner : corners)
        box.grow(corner);
    return box;
}

// Where corners lie in the box round all of them, from 0 to 1 in each direction.
std::vector<ZrGePoint3d> sharesOf(const std::vector<ZrGePoint3d>& corners)
{
    const ZrDbExtents box = boxOf(corners);
    std::vector<ZrGePoint3d> shares = corners;
    for (ZrGePoint3d& share : shares)
        for (int axis = 0; axis < 3; ++axis) {
            // With corners at 10, 15 and 20 the shares are 0, 0.5 and 1. A flat direction gives 0
            // rather than a division by nothing.
            const double least = box.minPoint()[axis], size = box.maxPoint()[axis] - least;
            share[axis] = size > near ? (share[axis] - least) / size : 0;
        }
    return shares;
}

// Who draws a piece anew may begin at another corner, or run the other way round. It lies as before then.
std::vector<ZrGePoint3d> inOrderOf(const std::vector<ZrGePoint3d>& before,
                                   const std::vector<ZrGePoint3d>& now)
{
    // Shares are compared, not places, so that a piece which was moved or stretched still finds
    // its order. Both lists need the same length; the form of a piece sees to that.
    const std::vector<ZrGePoint3d> sharesBefore = sharesOf(before), sharesNow = sharesOf(now);
    const std::size_t count = now.size();
    // For 4 corners and start 1 this gives 1, 2, 3, 0, or reversed 1, 0, 3, 2.
    const auto placeOf = [=](std::size_t i, std::size_t start, bool isReversed) {
        return (start + (isReversed ? count - i : i)) % count;
    };
    double least = std::numeric_limits<double>::max();
    std::pair<std::size_t, bool> best;
    for (std::size_t start = 0; start < count; ++start)
        for (const bool isReversed : {false, true}) {
            double away = near;
            for (std::size_t i = 0; i < count && away < least; ++i)
                away += sharesBefore[i].distanceTo(sharesNow[placeOf(i, start, isReversed)]);
            if (away < least) {
                least = away;
                best = {start, isReversed};
            }
        }
    std::vector<ZrGePoint3d> ordered;
    for (std::size_t i = 0; i < count; ++i)
        ordered.push_back(now[placeOf(i, best.first, best.second)]);
    return ordered;
}

bool areCongruent(const std::vector<ZrGePoint3d>& one, const std::vector<ZrGePoint3d>& other)
{
    // Compares the sides and the distances to the first corner. A mirror image passes too, as
    // lengths don't tell on which side a corner lies.
    for (std::size_t i = 1; i < one.size(); ++i)
        for (const std::size_t from : {i - 1, std::size_t{0}})
            if (std::abs(one[i].distanceTo(one[from]) - other[i].distanceTo(other[from])) > near)
                return false;
    return true;
}

// Another shape elsewhere.
bool areOthers(const std::vector<ZrGePoint3d>& before, const std::vector<ZrGePoint3d>& now)
{
    return boxOf(before).box().isDisjoint(boxOf(now).box()) && !areCongruent(before, now);
}

bool haveGoneStraight(const std::vector<ZrGePoint3d>& before, const std::vector<ZrGePoint3d>& now)
{
    for (std::size_t i = 1; i < now.size(); ++i)
        if (((now[i] - before[i]) - (now[0] - before[0])).length() > near)
            return false;
    return true;
}

ZrGeVector3d turnOf(const std::vector<ZrGePoint3d>& corners) // up: to the left
{
    // Twice the area, along the normal. The square (0, 0), (1, 0), (1, 1), (0, 1) gives 1 + 1 = 2
    // upwards, and -2 when it runs the other way. Two corners give nothing.
    ZrGeVector3d turn;
    for (std::size_t i = 2; i < corners.size(); ++i)
        turn += (corners[i - 1] - corners[0]).crossProduct(corners[i] - corners[0]);
    return turn;
}

bool runsBack(const std::vector<ZrGePoint3d>& before, const std::vector<ZrGePoint3d>& now)
{
    // Lines have no turn, so the product is 0 and they count as running back.
    return turnOf(before).dotProduct(turnOf(now)) <= 0;
}

// One that was moved or turned as a whole has its corners in the order that they had, unless it was made to
// run the other way round: then it lies where it was, or has gone straight from there.
std::vector<ZrGePoint3d> inOwnOrder(const std::vector<ZrGePoint3d>& before,
                                    const std::vector<ZrGePoint3d>& now)
{
    const std::vector<ZrGePoint3d> likest = inOrderOf(before, now);
    // A square that was turned by a quarter and moved away also looks as if it had gone straight
    // in another order. It runs the same way and its first corner has left, so its own order
    // stays.
    const bool isStraight =
        haveGoneStraight(before, likest) && (runsBack(before, now) || areSame(before[0], likest[0]));
    return isStraight || !areCongruent(before, now) ? likest : now;
}

bool hasSides(const ZrRxClass& kind)
{
    return kind.isDerivedFrom(ZrDbLine::desc()) || kind.isDerivedFrom(ZrDbPolyline::desc());
}

// Lines and polylines keep their order also when they were mirrored, or stretched and turned. REVERSE and
// programs change it: they have gone straight then, or more corners lie where they were.
std::vector<ZrGePoint3d> inOrderOfSides(const std::vector<ZrGePoint3d>& before,
                                        const std::vector<ZrGePoint3d>& now)
{
    const ZrDbExtents box = boxOf(before), boxNow = boxOf(now);
    const bool hasMoved =
        !areSame(box.minPoint(), boxNow.minPoint()) || !areSame(box.maxPoint(), boxNow.maxPoint());
    const bool isWhole = areCongruent(before, now);
    // A piece that kept its shape and has another box was moved or turned: its own order holds.
    if (hasMoved && isWhole)
        return now;
    const auto countStaying = [&](const std::vector<ZrGePoint3d>& corners) {
        return std::transform_reduce(corners.begin(), corners.end(), before.begin(), 0, std::plus(), areSame);
    };
    const std::vector<ZrGePoint3d> likest = inOrderOf(before, now);
    // A line from (0, 0) to (4, 0) that was reversed has 0 corners staying in its own order, but 2
    // in the likest one, which is taken then.
    return (!isWhole && haveGoneStraight(before, likest)) || countStaying(likest) > countStaying(now) ? likest
                                                                                                      : now;
}

// In whatever order. Contours have thousands of corners: the next one lies beside the last one, mostly.
bool becomes(const std::vector<ZrGePoint3d>& before, const std::vector<ZrGePoint3d>& now,
             const ZrGeMatrix3d& way)
{
    const std::size_t count = now.size();
    std::size_t last = 0;
    // Goes one way only: each former corner needs a place among the new ones, and two may share
    // one.
    return std::ranges::all_of(before, [&](const ZrGePoint3d& corner) {
        const ZrGePoint3d place = way * corner;
        // Steps outwards from the last hit on both sides; adding count first keeps the unsigned
        // index from falling below 0.
        for (std::size_t i = 0; i < count; ++i)
            for (const std::size_t each : {(last + i) % count, (last + count - i) % count})
                if (areSame(place, now[each])) {
                    last = each;
                    return true;
                }
        return false;
    });
}

// Of an outline that runs the other way round. None: it has another shape.
std::optional<ZrGeMatrix3d> mirrorOf(const std::vector<ZrGePoint3d>& before,
                                     const std::vector<ZrGePoint3d>& now)
{
    // The turn of the new outline is negated, as mirroring reverses it. Without area, as for a
    // line, the product is 0 and there is no mirror to be found.
    const ZrGeVector3d up = turnOf(before), upNow = -turnOf(now);
    if (up.dotProduct(upNow) <= near || !areCongruent(before, now))
        return {};
    const auto axesOf = [](const std::vector<ZrGePoint3d>& corners, const ZrGeVector3d& z) {
        const ZrGeVector3d x = (corners[1] - corners[0]).normal(), side = z.normal().crossProduct(x);
        return placeWithAxes({corners[0], corners[0] + x, corners[0] + side, corners[0] + z.normal()});
    };
    const ZrGeMatrix3d turnedOver =
        placeWithAxes({ZrGePoint3d(), ZrGePoint3d(1, 0, 0), ZrGePoint3d(0, -1, 0), ZrGePoint3d(0, 0, 1)});
    // From right to left: into the axes of the old outline, flipped there, and out along the axes
    // of the new one. If (0, 0), (1, 0), (1, 1) has become (0, 0), (1, 0), (1, -1), both have the
    // same axes and (1, 1) goes to (1, -1).
    return axesOf(now, upNow) * turnedOver * axesOf(before, up).inverse();
}

// In the same direction from its middle. None: it isn't on the former one.
std::optional<ZrGePoint3d> placeOnCircle(const ZrGePoint3d& place, const std::vector<ZrGePoint3d>& before,
                                         const std::vector<ZrGePoint3d>& now)
{
    // Quadrants 0 and 2 have to lie opposite each other, and 0 and 1 a quarter apart.
    const auto middleOf = [](const std::vector<ZrGePoint3d>& quadrants) {
        return quadrants[0] + (quadrants[2] - quadrants[0]) / 2;
    };
    const ZrGePoint3d from = middleOf(before), to = middleOf(now);
    const ZrGeVector3d x = before[0] - from, y = before[1] - from, way = place - from;
    // Measured in radii along each axis, so an ellipse works as well. On a circle of radius 2
    // round (0, 0), the place (0, 2) has 0 and 1; if the circle is now of radius 3 round (10, 0),
    // it goes to (10, 3). Without a radius, 0 / 0 fails the comparison below.
    const double alongX = way.dotProduct(x) / x.dotProduct(x), alongY = way.dotProduct(y) / y.dotProduct(y);
    const bool isOnIt =
        std::abs(std::hypot(alongX, alongY) - 1) <= near && areSame(from + x * alongX + y * alongY, place);
    return isOnIt ? std::optional(to + (now[0] - to) * alongX + (now[1] - to) * alongY) : std::nullopt;
}

bool shareCorner(const std::vector<ZrGePoint3d>& one, const std::vector<ZrGePoint3d>& other)
{
    // Only corners with the same index count, so both have to be in one order already.
    for (std::size_t i = 0; i < one.size(); ++i)
        if (areSame(one[i], other[i]))
            return true;
    return false;
}

} // namespace

// Those of one form. There may be very many in one block.
class FormerCorners::PiecesInPlace
{
public:
    void add(const Piece& piece)
    {
        // Pointers into the caller's list are kept: it mustn't grow while this is used. A piece
        // needs at least one corner here, which append() sees to.
        m_byPlace.emplace(piece.corners.front().x, m_pieces.size());
        m_byHandle.emplace(piece.id.handle().value(), m_pieces.size());
        m_pieces.push_back(&piece);
    }
    // Those that were taken are counted too.
    std::size_t count() const { return m_pieces.size(); }
    // Null: it is gone, or is to be recognised, and isn't.
    const Piece* takeItself(const Piece& piece, bool isLaterSave, bool isRecognised)
    {
        // By handle, since a file that was loaded again has new ids. A different id passes only if
        // both come from saves of the same drawing.
        const auto known = m_byHandle.find(piece.id.handle().value());
        const Piece* const itself = known == m_byHandle.end() ? nullptr : m_pieces[known->second];
        if (!itself || (itself->id != piece.id && !isLaterSave))
            return nullptr;
        // Variants of a plan that were both worked on give the same name to what has nothing in common.
        if (itself->id != piece.id && zrdbIsFromOtherFile(*itself->id.database()) &&
            areOthers(piece.corners, itself->corners)) {
            // Left to the second round, when all that is certain has been taken.
            if (isRecognised)
                return nullptr;
            if (const Piece* const same = takeSame(piece, {}))
                return same;
        }
        // Null keeps its position in the list, so the indices in both maps stay right and nobody
        // gets it twice.
        return std::exchange(m_pieces[known->second], nullptr);
    }
    const Piece* takeSame(const Piece& piece, const ZrGeVector3d& way) // that far away. Null: there is none
    {
        const double x = piece.corners.front().x + way.x;
        const auto isThere = [&](const ZrGePoint3d& now, const ZrGePoint3d& before) {
            return areSame(now, before + way);
        };
        for (auto each = m_byPlace.lower_bound(x - near); each != m_byPlace.end() && each->first <= x + near;
             ++each)
            if (const Piece* const found = m_pieces[each->second];
                found && std::ranges::equal(found->corners, piece.corners, isThere)) {
                m_pieces[each->second] = nullptr;
                m_byPlace.erase(each);
                return found;
            }
        return nullptr;
    }
    std::vector<const Piece*> left() const
    {
        // In the order in which they were added; findLater() pairs the rest by it.
        std::vector<const Piece*> all = m_pieces;
        std::erase(all, nullptr);
        return all;
    }

private:
    std::vector<const Piece*> m_pieces; // null: taken
    std::multimap<double, std::size_t> m_byPlace;
    std::map<std::uint64_t, std::size_t> m_byHandle;
};

void FormerCorners::begin()
{
    if (m_drawing && m_drawing == curDwg) // a program that has changed something runs a command
        return;
    end();
    if (!curDwg || !mayHold(*curDwg, ZrDbDimAssoc::desc()))
        return;
    m_drawing = curDwg;
    m_drawing->addReactor(this);
}

void FormerCorners::end()
{
    // Null after the first call, so a second one doesn't remove the reactor again.
    if (ZrDbDatabase* const drawing = std::exchange(m_drawing, nullptr))
        drawing->removeReactor(this);
    forget();
}

void FormerCorners::forget()
{
    m_blocks.clear();
    m_inFiles.clear();
    m_files.clear();
    m_references.clear();
}

void FormerCorners::goodbye(const ZrDbDatabase*)
{
    // The drawing is going away: end() mustn't reach for it later.
    m_drawing = nullptr;
    forget();
}

void FormerCorners::objectOpenedForModify(const ZrDbDatabase*, const ZrDbObject* object)
{
    const auto* const entity = ZrDbEntity::cast(object);
    const ZrDbObjectId owner = entity ? object->ownerId() : ZrDbObjectId();
    if (owner.isNull() || owner == m_drawing->modelSpaceId() || m_blocks.contains(owner))
        return;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(owner);
    // The entry comes before the checks: a layout then has an empty one, and its next piece is
    // turned away above.
    Pieces& before = m_blocks[owner].before;
    if (!block || block->isLayout())
        return;
    m_blocks[owner].base = block->origin();
    if (object->isErased()) // whoever makes a block anew begins with the first one
        append(*entity, before);
    appendAll(owner, before);
}

void FormerCorners::keep(ZrDbObjectId reference)
{
    const auto isMeasured = [](ZrDbObjectId place) {
        const ZrDbObjectPointer<ZrDbObject> open(place);
        return open && std::ranges::any_of(open->reactors(), [](ZrDbObjectId follower) {
                   return follower.objectClass() == ZrDbDimAssoc::desc();
               });
    };
    // Reading all that a file holds costs time, so some dimension has to follow one of the
    // references that show it.
    if (reference.database() != m_drawing || m_blocks.contains(reference) ||
        std::ranges::none_of(zrdbReferencesShowing({static_cast<ZrDbStub*>(reference)}), isMeasured))
        return;
    appendAll(reference, m_blocks[reference].before);
    // Kept by name, as the ids of the file are replaced when it is loaded again.
    keepBlocksIn(reference, m_inFiles[reference]);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference);
    if (block)
        m_blocks[reference].base = block->origin();
    if (const ZrDbDatabase* const file = block ? block->xrefDatabase() : nullptr)
        m_files.insert(zrdbOriginOfFile(*file));
}

// The file will bring them anew. Those of other references are kept by themselves.
void FormerCorners::keepBlocksIn(ZrDbObjectId block, std::map<ZrString, Pieces>& inFile)
{
    for (const ZrDbObjectId id : findReferences(block)) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        ZrDbObjectId inner = reference ? reference->blockTableRecord() : ZrDbObjectId();
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(inner.convertToRedirectedId() ? ZrDbObjectId()
                                                                                           : inner);
        // A block that is known by name isn't entered again. That ends the recursion where a block
        // is used many times.
        const auto [kept, isNew] =
            record ? inFile.try_emplace(record->getName()) : std::pair(inFile.end(), false);
        if (!isNew)
            continue;
        appendAll(inner, kept->second);
        keepBlocksIn(inner, inFile);
    }
}

void FormerCorners::takeFromFile(ZrDbObjectId id)
{
    if (m_inFiles.empty() || id.database() == m_drawing || m_blocks.contains(id))
        return;
    // Made even if nothing is found, so that the search runs once for each block.
    Block& block = m_blocks[id];
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(id);
    for (const auto& [reference, inFile] : m_inFiles)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> shown(reference);
            record && shown && shown->xrefDatabase() == id.database())
            if (const auto known = inFile.find(record->getName()); known != inFile.end())
                block.before = known->second;
}

bool FormerCorners::isLaterSave(ZrDbObjectId id) const
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    // The block of a reference belongs to our drawing, but its contents come from the other file.
    const ZrDbDatabase* const file =
        block && block->isFromExternalReference() ? block->xrefDatabase() : id.database();
    const ZrString drawing = file ? zrdbOriginOfFile(*file) : ZrString();
    return !drawing.empty() && m_files.contains(drawing); // programs that give none may count anew each time
}

void FormerCorners::keepAsThere(const zr::OtherBlock& block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> ours(block.ours), theirs(block.theirs);
    if (!ours || !theirs)
        return;
    Pieces& before = m_blocks[block.ours].before;
    appendAll(block.theirs, before);
    // The corners count from their base point; countFromBaseOf() moves them to ours.
    m_blocks[block.ours].base = theirs->origin();
}

void FormerCorners::append(const ZrDbEntity& piece, Pieces& pieces)
{
    // The handle of the shown block is part of the form, so a reference pairs only with references
    // to the same block.
    if (const auto* const reference = ZrDbBlockReference::cast(&piece))
        pieces.push_back({piece.objectId(),
                          {piece.isA(), axes, 4, reference->blockTableRecord().handle().value()},
                          endsOfAxes(reference->blockTransform())});
    if (piece.isKindOf(ZrDbHatch::desc())) // its lines end wherever they meet an edge
        return;
    // One piece for each kind: an arc becomes several, with the same id. A kind without corners
    // gives none, so an empty list among the later ones can mean that nothing was found.
    for (const int kind : {ZrDbPointRef::End, ZrDbPointRef::Middle, ZrDbPointRef::Centre,
                           ZrDbPointRef::Quadrant, ZrDbPointRef::Node}) {
        ZrArray<ZrGePoint3d> corners;
        ZrArray<int> ids;
        piece.getOsnapPoints(kind, 0, {}, {}, {}, corners, ids, {});
        if (!corners.isEmpty())
            pieces.push_back({piece.objectId(),
                              {piece.isA(), kind, static_cast<std::size_t>(corners.length())},
                              {corners.begin(), corners.end()}});
    }
}

void FormerCorners::appendAll(ZrDbObjectId block, Pieces& pieces)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
        if (const auto* const entity = ZrDbEntity::cast(walk.currentStub()->slowObject())) // one is open
            append(*entity, pieces);
}

std::vector<ZrGePoint3d> FormerCorners::cornersNow(const Piece& before, const Piece& now)
{
    return before.form.ofCorners == axes ? now.corners : inOrderOf(before.corners, now.corners);
}

// Where all that was drawn anew has gone by just one of its like, each seems to have stayed.
ZrGeVector3d FormerCorners::wayOfThoseAnew(const Block& block)
{
    std::vector<PieceOfBlock> before, now;
    const auto add = [](const Piece& piece, std::vector<PieceOfBlock>& pieces) {
        pieces.push_back({piece.form.ofPiece, boxOf(piece.corners)});
    };
    std::set<ZrDbObjectId> known;
    // Needs the pairs by handle in block.later; what is left on both sides is compared.
    for (std::size_t i = 0; i < block.before.size(); ++i)
        if (block.later[i].corners.empty())
            add(block.before[i], before);
        else
            known.insert(block.later[i].id);
    for (const Piece& each : block.now)
        if (!known.contains(each.id))
            add(each, now);
    const std::optional<WayOfBlock> way = wayBetween(before, std::move(now));
    return way ? way->way : ZrGeVector3d();
}

// In which most have gone that are still there. One that lies alike on both sides seems to have stayed by
// itself. None: they weren't mirrored together.
std::optional<ZrGeMatrix3d> FormerCorners::mirrorOfMost(const Pieces& before, const std::vector<Later>& later)
{
    std::vector<std::size_t> turnedOver;
    std::ptrdiff_t others = 0;
    // Only ends tell which way an outline runs.
    for (std::size_t i = 0; i < before.size(); ++i)
        if (before[i].form.ofCorners != ZrDbPointRef::End || later[i].corners.empty())
            continue;
        else if (runsBack(before[i].corners, later[i].corners))
            turnedOver.push_back(i);
        else
            ++others;
    const auto countOf = [&](const ZrGeMatrix3d& way) {
        return std::ranges::count_if(
            turnedOver, [&](std::size_t i) { return becomes(before[i].corners, later[i].corners, way); });
    };
    // The first outline that yields a mirror decides. With 3 turned over that it explains, 1 other
    // and none that lies as before, 3 > 1 takes it; with 3 others it would be dropped.
    for (const std::size_t i : turnedOver)
        if (const auto mirror = mirrorOf(before[i].corners, later[i].corners))
            return countOf(*mirror) > std::max(others, countOf({})) ? mirror : std::nullopt;
    return {};
}

// Those that are still there, and as many others of the same form in the same row.
void FormerCorners::findLater(Block& block)
{
    // Goes from certain to doubtful: by handle, by place, then by order. Each step takes pieces
    // out of those there now, so the order of steps decides who gets what.
    const Pieces& before = block.before;
    std::map<Form, PiecesInPlace> now;
    for (const Piece& each : block.now)
        now[each.form].add(each);
    std::map<Form, std::size_t> countBefore;
    std::map<Form, std::vector<std::size_t>> changed;
    block.later.assign(before.size(), {});
    const auto setLater = [&](std::size_t i, const Piece& later, bool isCertain) {
        const std::vector<ZrGePoint3d> corners = cornersNow(before[i], later);
        block.later[i] = {later.id, corners, isCertain || shareCorner(before[i].corners, corners)};
    };
    for (const Piece& each : before)
        ++countBefore[each.form];
    // Doubtful ones look for another at their place in the second round, and would take it from
    // its owner in the first.
    for (const bool isRecognised : {true, false})
        for (std::size_t i = 0; i < before.size(); ++i)
            if (block.later[i].corners.empty())
                if (const Piece* const itself =
                        now[before[i].form].takeItself(before[i], block.isLaterSave, isRecognised))
                    block.later[i] = {itself->id, itself->corners, true};
    // Needs the corners as the pieces give them, so it comes before they are put in order.
    const std::optional<ZrGeMatrix3d> mirror = mirrorOfMost(before, block.later);
    // After this, index i means the same corner before and later, on which placesNow() and
    // haveLeft() rely.
    for (std::size_t i = 0; i < before.size(); ++i)
        if (std::vector<ZrGePoint3d>& corners = block.later[i].corners; corners.empty())
            continue;
        else if (mirror && runsBack(before[i].corners, corners) &&
                 becomes(before[i].corners, corners, *mirror))
            std::ranges::transform(before[i].corners, corners.begin(),
                                   [&](const ZrGePoint3d& corner) { return *mirror * corner; });
        else if (before[i].form.ofCorners != axes)
            corners = hasSides(*before[i].form.ofPiece) ? inOrderOfSides(before[i].corners, corners)
                                                        : inOwnOrder(before[i].corners, corners);
    // First as far away as the rest has gone, then at the old place.
    for (const ZrGeVector3d& way : {wayOfThoseAnew(block), ZrGeVector3d()})
        for (std::size_t i = 0; i < before.size(); ++i)
            if (block.later[i].corners.empty())
                if (const Piece* const same = now[before[i].form].takeSame(before[i], way))
                    setLater(i, *same, true);
    for (std::size_t i = 0; i < before.size(); ++i)
        if (block.later[i].corners.empty())
            changed[before[i].form].push_back(i);
    for (const auto& [form, places] : changed) {
        const std::vector<const Piece*> left = now[form].left();
        std::vector<ZrGePoint3d> allBefore, allNow;
        // With 3 before and 2 left there is no telling which is gone: none is paired, and their
        // later corners stay empty.
        for (std::size_t i = 0; left.size() == places.size() && i < places.size(); ++i) {
            setLater(places[i], *left[i], countBefore[form] == 1 && now[form].count() == 1);
            std::ranges::copy(before[places[i]].corners, std::back_inserter(allBefore));
            std::ranges::copy(block.later[places[i]].corners, std::back_inserter(allNow));
        }
        // A frame that grows from 10 to 20 wide has its right corners at share 1 both times, which
        // confirms the pairs.
        if (!allNow.empty() && std::ranges::equal(sharesOf(allBefore), sharesOf(allNow), areSame))
            for (const std::size_t i : places) // as the sides of a frame that has got another size
                block.later[i].isCertain = true;
    }
    // Where a nested reference lay before, by its present id; placesNow() goes down with it.
    for (std::size_t i = 0; i < before.size(); ++i)
        if (before[i].form.ofCorners == axes && block.later[i].isCertain)
            block.placesOfOld[block.later[i].id] = placeWithAxes(before[i].corners);
}

// Of the only outline. None: there are several, or one of its arcs goes farther.
std::vector<ZrGePoint3d> FormerCorners::outermostOf(const Pieces& pieces, const ZrGeVector3d& direction)
{
    const auto reach = [&](const ZrGePoint3d& place) { return place.asVector().dotProduct(direction); };
    std::vector<ZrGePoint3d> corners;
    double farthest = std::numeric_limits<double>::lowest();
    for (const Piece& piece : pieces) {
        if (!piece.form.ofPiece->isDerivedFrom(ZrDbPolyline::desc()) ||
            piece.form.ofCorners == ZrDbPointRef::Centre)
            continue;
        if (piece.form.ofCorners == ZrDbPointRef::End && !std::exchange(corners, piece.corners).empty())
            return {};
        for (const ZrGePoint3d& place : piece.corners)
            farthest = std::max(farthest, reach(place));
    }
    // Middles and quadrants have counted for the farthest reach, so an arc that bulges beyond the
    // ends leaves no corner here. For a frame from 0 to 10 and the direction x, the two corners at
    // 10 stay.
    std::erase_if(corners, [&](const ZrGePoint3d& corner) { return reach(corner) < farthest - near; });
    return corners;
}

// Symbols stay where their base point lies, which another file may have elsewhere.
void FormerCorners::countFromBaseOf(ZrDbObjectId id, Block& block)
{
    // A base that goes from (0, 0) to (5, 0) moves a former corner at (2, 0) to (7, 0). Without a
    // known base nothing moves.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block.base ? id : ZrDbObjectId());
    const ZrGeVector3d way = record ? record->origin() - *block.base : ZrGeVector3d();
    for (Piece& piece : block.before)
        for (ZrGePoint3d& corner : piece.corners)
            corner += way;
}

const FormerCorners::Block& FormerCorners::changedBlock(ZrDbObjectId id)
{
    // Stands for blocks about which nothing was kept: callers find no pieces in it.
    static const Block unknown;
    id.convertToRedirectedId(); // a reference within another one names the block of that drawing
    takeFromFile(id);
    const auto known = m_blocks.find(id);
    if (known == m_blocks.end())
        return unknown;
    Block& block = known->second;
    // Compared once; later changes aren't seen until forget(). The base has to be counted in
    // before places are compared.
    if (!std::exchange(block.isCompared, true)) {
        block.isLaterSave = isLaterSave(id);
        appendAll(id, block.now);
        countFromBaseOf(id, block);
        findLater(block);
    }
    return block;
}

ZrDbObjectIdArray FormerCorners::findReferences(ZrDbObjectId block)
{
    ZrDbObjectIdArray references;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
        if (const ZrDbObjectId id = walk.currentStub();
            id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
            references.append(id);
    return references;
}

const ZrDbObjectIdArray& FormerCorners::referencesIn(ZrDbObjectId block)
{
    const auto [known, isNew] = m_references.try_emplace(block);
    if (isNew)
        known->second = findReferences(block);
    return known->second;
}

// It is shown by a block that has changed, and moved there, say.
void FormerCorners::keepUnchanged(ZrDbObjectId id)
{
    id.convertToRedirectedId();
    // What it holds now counts as before, so the comparison finds each piece at its place.
    if (id.database() == m_drawing && !m_blocks.contains(id))
        appendAll(id, m_blocks[id].before);
}

std::vector<ZrGePoint3d> FormerCorners::placesNow(const Piece& piece, const Later& later,
                                                  const CornerOfBlock& corner)
{
    std::vector<ZrGePoint3d> places;
    for (std::size_t i = 0; i < piece.corners.size(); ++i)
        if (piece.form.ofCorners == corner.kind && areSame(piece.corners[i], corner.place))
            places.push_back(later.corners[i]);
    constexpr std::size_t ofCircle = 4;
    if (corner.kind == ZrDbPointRef::Nearest && piece.form.ofCorners == ZrDbPointRef::Quadrant &&
        piece.corners.size() == ofCircle)
        if (const auto place = placeOnCircle(corner.place, piece.corners, later.corners))
            places.push_back(*place);
    return places;
}

std::vector<ZrGePoint3d> FormerCorners::outermostNow(const Block& block, const CornerOfBlock& corner)
{
    const auto isCorner = [&](const ZrGePoint3d& each) { return areSame(each, corner.place); };
    const auto distance = [&](const ZrGePoint3d& each) { return each.distanceTo(corner.place); };
    // Either side of the measured direction may be meant. A corner (10, 0) of a frame that has
    // grown from 10 to 20 goes to (20, 0), the nearest of the new outermost corners.
    for (const ZrGeVector3d& side : {corner.measured, -corner.measured}) {
        const std::vector<ZrGePoint3d> now = outermostOf(block.now, side);
        if (!now.empty() && std::ranges::any_of(outermostOf(block.before, side), isCorner))
            return {*std::ranges::min_element(now, {}, distance)};
    }
    return {};
}

// Of each that may be meant.
std::vector<ZrGePoint3d> FormerCorners::placesNow(ZrDbObjectId id, const CornerOfBlock& corner)
{
    const Block& block = changedBlock(id);
    const Pieces& before = block.before;
    const auto isCorner = [](const Piece& piece) { return piece.form.ofCorners != axes; };
    // With a measured direction the block's own outline decides alone; nested blocks are asked
    // only if it has no corners itself.
    if (!corner.measured.isZeroLength() && std::ranges::any_of(before, isCorner))
        return outermostNow(block, corner);
    std::vector<ZrGePoint3d> places;
    for (std::size_t i = 0; i < before.size(); ++i)
        if (block.later[i].isCertain)
            std::ranges::copy(placesNow(before[i], block.later[i], corner), std::back_inserter(places));
    // Own pieces come first. The depth limit ends the descent where blocks are nested too deep.
    if (!places.empty() || zr::BlockDepth::isTooDeep())
        return places;
    const zr::BlockDepth deeper;
    for (const ZrDbObjectId inner : referencesIn(id)) {
        const auto old = block.placesOfOld.find(inner);
        // The block was compared, but there is no old place for this reference: it is new or
        // wasn't recognised with certainty.
        const bool isNew = block.isCompared && old == block.placesOfOld.end();
        const ZrDbObjectPointer<ZrDbBlockReference> reference(isNew ? ZrDbObjectId() : inner);
        if (!reference)
            continue;
        // Adds to m_blocks while block refers into it, so that container has to keep its
        // references valid.
        if (block.isCompared)
            keepUnchanged(reference->blockTableRecord());
        // In a block that wasn't compared, the present place is also taken as the former one.
        std::ranges::copy(
            placesNow(*reference, block.isCompared ? old->second : reference->blockTransform(), corner),
            std::back_inserter(places));
    }
    return places;
}

std::vector<ZrGePoint3d> FormerCorners::placesNow(const ZrDbBlockReference& reference,
                                                  const ZrGeMatrix3d& before, const CornerOfBlock& corner)
{
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    std::vector<ZrGePoint3d> places;
    for (int row = 0; row < data.rows; ++row)
        for (int column = 0; column < data.columns; ++column) {
            const ZrGeMatrix3d offset = ZrGeMatrix3d::translation(data.offsetOf(column, row));
            // In with the former place, out with the present one. If a reference went from (10, 0)
            // to (30, 0), a corner at (12, 0) is (2, 0) in the block and comes out at (32, 0).
            const ZrGeMatrix3d toBlock = (offset * before).inverse();
            const std::vector<ZrGePoint3d> inBlock =
                placesNow(reference.blockTableRecord(),
                          {toBlock * corner.place, corner.kind, toBlock * corner.measured});
            if (inBlock.empty()) // nearly all of thousands of symbols
                continue;
            const ZrGeMatrix3d fromBlock = offset * reference.blockTransform();
            for (const ZrGePoint3d& place : inBlock)
                places.push_back(fromBlock * place);
        }
    return places;
}

std::optional<ZrGePoint3d> FormerCorners::placeNow(const ZrDbBlockReference& reference,
                                                   const CornerOfBlock& corner)
{
    // The reference's present place serves as its former one: only changes inside its block show
    // here.
    const std::vector<ZrGePoint3d> places = placesNow(reference, reference.blockTransform(), corner);
    // Candidates at different places give no answer rather than a guess.
    const bool isOne = !places.empty() && std::ranges::all_of(places, [&](const ZrGePoint3d& each) {
        return areSame(each, places.front());
    });
    return isOne ? std::optional(places.front()) : std::nullopt;
}

bool FormerCorners::haveLeft(ZrDbObjectId id, const ZrGePoint3d& place, zr::EndOf now)
{
    const Block& block = changedBlock(id);
    const Pieces& before = block.before;
    bool isKnown = false;
    for (std::size_t i = 0; i < before.size(); ++i) {
        const std::vector<ZrGePoint3d>&corners = before[i].corners, &later = block.later[i].corners;
        const auto corner =
            std::ranges::find_if(corners, [&](const auto& each) { return areSame(each, place); });
        if (before[i].form.ofCorners != ZrDbPointRef::End || corner == corners.end())
            continue;
        // Without a later piece nothing can be compared, so what asks decides: only the end of a
        // hatch line counts as left.
        if (later.empty())
            return now == zr::EndOf::HatchLine;
        // One piece that still ends there is enough for a no.
        if (areSame(later[static_cast<std::size_t>(corner - corners.begin())], place))
            return false;
        isKnown = true;
    }
    // False also where no piece ended at the place before.
    return isKnown;
}
