#include "text/former_corners.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <utility>

#include "application/current_drawing.h"
#include "database/blocks/block_contents.h"
#include "database/clone/other_units.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "hatchfollowing/moved_blocks.h"

namespace
{
constexpr double near = 1e-6;

bool areSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= near;
}

// Where corners lie in the box round all of them, from 0 to 1 in each direction.
std::vector<ZrGePoint3d> sharesOf(const std::vector<ZrGePoint3d>& corners)
{
    ZrDbExtents box;
    for (const ZrGePoint3d& corner : corners)
        box.grow(corner);
    std::vector<ZrGePoint3d> shares = corners;
    for (ZrGePoint3d& share : shares)
        for (int axis = 0; axis < 3; ++axis) {
            const double least = box.minPoint()[axis], size = box.maxPoint()[axis] - least;
            share[axis] = size > near ? (share[axis] - least) / size : 0;
        }
    return shares;
}

// Who draws a piece anew may begin at another corner, or run the other way round. It lies as before then.
std::vector<ZrGePoint3d> inOrderOf(const std::vector<ZrGePoint3d>& before,
                                   const std::vector<ZrGePoint3d>& now)
{
    const std::vector<ZrGePoint3d> sharesBefore = sharesOf(before), sharesNow = sharesOf(now);
    const std::size_t count = now.size();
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

// In the same direction from its middle. None: it isn't on the former one.
std::optional<ZrGePoint3d> placeOnCircle(const ZrGePoint3d& place, const std::vector<ZrGePoint3d>& before,
                                         const std::vector<ZrGePoint3d>& now)
{
    const auto middleOf = [](const std::vector<ZrGePoint3d>& quadrants) {
        return quadrants[0] + (quadrants[2] - quadrants[0]) / 2;
    };
    const ZrGePoint3d from = middleOf(before), to = middleOf(now);
    const ZrGeVector3d x = before[0] - from, y = before[1] - from, way = place - from;
    const double alongX = way.dotProduct(x) / x.dotProduct(x), alongY = way.dotProduct(y) / y.dotProduct(y);
    const bool isOnIt =
        std::abs(std::hypot(alongX, alongY) - 1) <= near && areSame(from + x * alongX + y * alongY, place);
    return isOnIt ? std::optional(to + (now[0] - to) * alongX + (now[1] - to) * alongY) : std::nullopt;
}

bool shareCorner(const std::vector<ZrGePoint3d>& one, const std::vector<ZrGePoint3d>& other)
{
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
        m_byPlace.emplace(piece.corners.front().x, m_pieces.size());
        m_byId.emplace(piece.id, m_pieces.size());
        m_pieces.push_back(&piece);
    }
    std::size_t count() const { return m_pieces.size(); }
    const Piece* takeItself(const Piece& piece) // null: it is gone
    {
        const auto known = m_byId.find(piece.id);
        return known == m_byId.end() ? nullptr : std::exchange(m_pieces[known->second], nullptr);
    }
    const Piece* takeSame(const Piece& piece) // null: there is none
    {
        const double x = piece.corners.front().x;
        for (auto each = m_byPlace.lower_bound(x - near); each != m_byPlace.end() && each->first <= x + near;
             ++each)
            if (const Piece* const found = m_pieces[each->second];
                found && std::ranges::equal(found->corners, piece.corners, areSame)) {
                m_pieces[each->second] = nullptr;
                m_byPlace.erase(each);
                return found;
            }
        return nullptr;
    }
    std::vector<const Piece*> left() const
    {
        std::vector<const Piece*> all = m_pieces;
        std::erase(all, nullptr);
        return all;
    }

private:
    std::vector<const Piece*> m_pieces; // null: taken
    std::multimap<double, std::size_t> m_byPlace;
    std::map<ZrDbObjectId, std::size_t> m_byId;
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
    if (ZrDbDatabase* const drawing = std::exchange(m_drawing, nullptr))
        drawing->removeReactor(this);
    forget();
}

void FormerCorners::forget()
{
    m_blocks.clear();
    m_references.clear();
}

void FormerCorners::goodbye(const ZrDbDatabase*)
{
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
    Pieces& before = m_blocks[owner].before;
    if (!block || block->isLayout())
        return;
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
    if (reference.database() == m_drawing && !m_blocks.contains(reference) &&
        std::ranges::any_of(zrdbReferencesShowing({static_cast<ZrDbStub*>(reference)}), isMeasured))
        appendAll(reference, m_blocks[reference].before);
}

void FormerCorners::keepAsThere(const zr::OtherBlock& block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> ours(block.ours), theirs(block.theirs);
    if (!ours || !theirs)
        return;
    Pieces& before = m_blocks[block.ours].before;
    appendAll(block.theirs, before);
    const ZrGeMatrix3d toOurUnit = ZrGeMatrix3d::scaling(zr::factorBetween(*ours, *theirs));
    for (Piece& piece : before)
        for (ZrGePoint3d& corner : piece.corners)
            corner = toOurUnit * corner;
}

void FormerCorners::append(const ZrDbEntity& piece, Pieces& pieces)
{
    if (piece.isKindOf(ZrDbHatch::desc())) // its lines end wherever they meet an edge
        return;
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

// Those that are still there, and as many others of the same form in the same row.
void FormerCorners::findLater(Block& block)
{
    std::map<Form, PiecesInPlace> now;
    for (const Piece& each : block.now)
        now[each.form].add(each);
    std::map<Form, std::size_t> countBefore;
    std::map<Form, std::vector<std::size_t>> changed;
    block.later.assign(block.before.size(), {});
    const auto setLater = [&](std::size_t i, const Piece& later, bool isCertain) {
        const std::vector<ZrGePoint3d>& before = block.before[i].corners;
        block.later[i].corners = inOrderOf(before, later.corners);
        block.later[i].isCertain = isCertain || shareCorner(before, block.later[i].corners);
    };
    for (std::size_t i = 0; i < block.before.size(); ++i) {
        ++countBefore[block.before[i].form];
        if (const Piece* const itself = now[block.before[i].form].takeItself(block.before[i]))
            setLater(i, *itself, true);
    }
    for (std::size_t i = 0; i < block.before.size(); ++i) {
        const Piece& piece = block.before[i];
        if (!block.later[i].corners.empty())
            continue;
        if (const Piece* const same = now[piece.form].takeSame(piece))
            setLater(i, *same, true);
        else
            changed[piece.form].push_back(i);
    }
    for (const auto& [form, places] : changed) {
        const std::vector<const Piece*> left = now[form].left();
        std::vector<ZrGePoint3d> allBefore, allNow;
        for (std::size_t i = 0; left.size() == places.size() && i < places.size(); ++i) {
            setLater(places[i], *left[i], countBefore[form] == 1 && now[form].count() == 1);
            std::ranges::copy(block.before[places[i]].corners, std::back_inserter(allBefore));
            std::ranges::copy(block.later[places[i]].corners, std::back_inserter(allNow));
        }
        if (!allNow.empty() && std::ranges::equal(sharesOf(allBefore), sharesOf(allNow), areSame))
            for (const std::size_t i : places) // as the sides of a frame that has got another size
                block.later[i].isCertain = true;
    }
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
    std::erase_if(corners, [&](const ZrGePoint3d& corner) { return reach(corner) < farthest - near; });
    return corners;
}

FormerCorners::Block* FormerCorners::changedBlock(ZrDbObjectId id)
{
    id.convertToRedirectedId(); // a reference within another one names the block of that drawing
    const auto known = m_blocks.find(id);
    if (known == m_blocks.end() || known->second.before.empty())
        return nullptr;
    Block& block = known->second;
    if (block.later.empty()) {
        appendAll(id, block.now);
        findLater(block);
    }
    return &block;
}

const ZrDbObjectIdArray& FormerCorners::referencesIn(ZrDbObjectId block)
{
    const auto [known, isNew] = m_references.try_emplace(block);
    ZrDbQuickSpaceIterator walk;
    if (isNew)
        for (walk.setSpace(block); walk.currentStub(); walk.nextStub())
            if (const ZrDbObjectId id = walk.currentStub();
                id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
                known->second.append(id);
    return known->second;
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
    const Block* const block = changedBlock(id);
    if (block && !corner.measured.isZeroLength())
        return outermostNow(*block, corner);
    std::vector<ZrGePoint3d> places;
    for (std::size_t i = 0; block && i < block->before.size(); ++i)
        if (block->later[i].isCertain)
            std::ranges::copy(placesNow(block->before[i], block->later[i], corner),
                              std::back_inserter(places));
    if (!places.empty() || zr::BlockDepth::isTooDeep())
        return places;
    const zr::BlockDepth deeper;
    for (const ZrDbObjectId inner : referencesIn(id))
        if (const ZrDbObjectPointer<ZrDbBlockReference> reference(inner); reference)
            std::ranges::copy(placesNow(*reference, corner), std::back_inserter(places));
    return places;
}

std::vector<ZrGePoint3d> FormerCorners::placesNow(const ZrDbBlockReference& reference,
                                                  const CornerOfBlock& corner)
{
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    std::vector<ZrGePoint3d> places;
    for (int row = 0; row < data.rows; ++row)
        for (int column = 0; column < data.columns; ++column) {
            const ZrGeMatrix3d fromBlock =
                ZrGeMatrix3d::translation(data.offsetOf(column, row)) * reference.blockTransform();
            const ZrGeMatrix3d toBlock = fromBlock.inverse();
            for (const ZrGePoint3d& place :
                 placesNow(reference.blockTableRecord(),
                           {toBlock * corner.place, corner.kind, toBlock * corner.measured}))
                places.push_back(fromBlock * place);
        }
    return places;
}

std::optional<ZrGePoint3d> FormerCorners::placeNow(const ZrDbBlockReference& reference,
                                                   const CornerOfBlock& corner)
{
    const std::vector<ZrGePoint3d> places = placesNow(reference, corner);
    const bool isOne = !places.empty() && std::ranges::all_of(places, [&](const ZrGePoint3d& each) {
        return areSame(each, places.front());
    });
    return isOne ? std::optional(places.front()) : std::nullopt;
}

bool FormerCorners::haveLeft(ZrDbObjectId id, const ZrGePoint3d& place, zr::EndOf now)
{
    const Block* const block = changedBlock(id);
    bool isKnown = false;
    for (std::size_t i = 0; block && i < block->before.size(); ++i) {
        const std::vector<ZrGePoint3d>&corners = block->before[i].corners, &later = block->later[i].corners;
        const auto corner =
            std::ranges::find_if(corners, [&](const auto& each) { return areSame(each, place); });
        if (block->before[i].form.ofCorners != ZrDbPointRef::End || corner == corners.end())
            continue;
        if (later.empty())
            return now == zr::EndOf::HatchLine;
        if (areSame(later[static_cast<std::size_t>(corner - corners.begin())], place))
            return false;
        isKnown = true;
    }
    return isKnown;
}
