#include "text/former_corners.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "database/blocks/block_contents.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"

namespace
{
constexpr double near = 1e-6;

bool areSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= near;
}

bool hasTies(const ZrDbDatabase& drawing) // most have none, and needn't remember anything
{
    const ZrDbImpDatabase& imp = *drawing.imp();
    for (std::uint32_t i = 0; i < imp.classCount(); ++i)
        if (imp.classAt(i) == ZrDbDimAssoc::desc())
            return true;
    return false;
}

// Which sides of the box round all corners one lies on.
unsigned sidesOf(const ZrGePoint3d& corner, const std::vector<ZrGePoint3d>& all)
{
    unsigned sides = 0, bit = 1;
    for (int axis = 0; axis < 3; ++axis)
        for (const double sign : {1, -1}) {
            const bool isOutermost = std::ranges::none_of(
                all, [&](const ZrGePoint3d& each) { return sign * (each[axis] - corner[axis]) > near; });
            sides |= isOutermost ? bit : 0;
            bit <<= 1;
        }
    return sides;
}

} // namespace

// There may be very many in one block.
class FormerCorners::PiecesInPlace
{
public:
    void add(const Piece& piece)
    {
        m_byPlace.emplace(piece.corners.front().x, m_pieces.size());
        m_pieces.push_back(&piece);
    }
    const Piece* takeSame(const Piece& piece) // null: there is none
    {
        const double x = piece.corners.front().x;
        for (auto each = m_byPlace.lower_bound(x - near); each != m_byPlace.end() && each->first <= x + near;
             ++each)
            if (const Piece* const found = m_pieces[each->second];
                std::ranges::equal(found->corners, piece.corners, areSame)) {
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
};

void FormerCorners::begin()
{
    end();
    if (!curDwg || !hasTies(*curDwg))
        return;
    m_drawing = curDwg;
    m_drawing->addReactor(this);
}

void FormerCorners::end()
{
    if (ZrDbDatabase* const drawing = std::exchange(m_drawing, nullptr))
        drawing->removeReactor(this);
    m_blocks.clear();
}

void FormerCorners::goodbye(const ZrDbDatabase*)
{
    m_drawing = nullptr;
    m_blocks.clear();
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
        std::ranges::any_of(zr::referencesTo({static_cast<ZrDbStub*>(reference)}, false), isMeasured))
        appendAll(reference, m_blocks[reference].before);
}

void FormerCorners::append(const ZrDbEntity& piece, Pieces& pieces)
{
    ZrArray<ZrGePoint3d> corners;
    ZrArray<int> ids;
    piece.getOsnapPoints(ZrDbPointRef::End, 0, {}, {}, {}, corners, ids, {});
    if (!corners.isEmpty())
        pieces.push_back({piece.isA(), {corners.begin(), corners.end()}});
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
    using Form = std::pair<const ZrRxClass*, std::size_t>;
    std::map<Form, PiecesInPlace> now;
    for (const Piece& each : block.now)
        now[Form(each.kind, each.corners.size())].add(each);
    std::map<Form, std::vector<std::size_t>> changed;
    block.later.clear();
    for (const Piece& each : block.before) {
        const Form form(each.kind, each.corners.size());
        block.later.push_back(now[form].takeSame(each));
        if (!block.later.back())
            changed[form].push_back(block.later.size() - 1);
    }
    for (const auto& [form, places] : changed)
        if (const std::vector<const Piece*> left = now[form].left(); left.size() == places.size())
            for (std::size_t i = 0; i < places.size(); ++i)
                block.later[places[i]] = left[i];
}

FormerCorners::Block* FormerCorners::changedBlock(ZrDbObjectId id)
{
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

std::optional<ZrGePoint3d> FormerCorners::placeNow(ZrDbObjectId id, const ZrGePoint3d& place)
{
    const Block* const block = changedBlock(id);
    std::optional<ZrGePoint3d> found;
    for (std::size_t i = 0; block && i < block->before.size(); ++i) {
        const std::vector<ZrGePoint3d>& corners = block->before[i].corners;
        for (std::size_t corner = 0; corner < corners.size(); ++corner) {
            if (!areSame(corners[corner], place))
                continue;
            const Piece* const later = block->later[i];
            if (!later)
                return {};
            std::size_t still = 0;
            for (std::size_t other = 0; other < corners.size(); ++other)
                still += areSame(corners[other], later->corners[other]);
            const ZrGePoint3d& now = later->corners[corner];
            if (still == 0 || (found && !areSame(*found, now)))
                return {};
            found = now;
        }
    }
    return found;
}

bool FormerCorners::haveLeft(ZrDbObjectId id, const ZrGePoint3d& place)
{
    Block* const changed = changedBlock(id);
    if (!changed)
        return false;
    const Block& block = *changed;
    bool isKnown = false;
    for (std::size_t i = 0; i < block.before.size(); ++i) {
        const std::vector<ZrGePoint3d>& corners = block.before[i].corners;
        const auto corner =
            std::ranges::find_if(corners, [&](const auto& each) { return areSame(each, place); });
        if (corner == corners.end())
            continue;
        const Piece* const later = block.later[i];
        if (!later || areSame(later->corners[static_cast<std::size_t>(corner - corners.begin())], place))
            return false;
        const bool isThere = // it may have been drawn the other way round
            std::ranges::any_of(later->corners, [&](const auto& each) { return areSame(each, place); });
        if (isThere && sidesOf(place, later->corners) == sidesOf(place, corners))
            return false;
        isKnown = true;
    }
    return isKnown;
}
