/*
 * Offers the points by which a block can be inserted, and finds how it could align with what is
 * under the pointer. While a Watch lives, the Control key steps through the candidates, and
 * takeChange() hands out the newly chosen point once. For a candidate with a direction a monitor
 * follows the pointer's input, and alignment() turns its world result into a local place and an
 * angle.
 */
#include "blocks/private/InsertionPoints.h"

#include <algorithm>
#include <utility>

#include "database/block_insertion_points.h"
#include "database/dynamic_blocks.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "drawing/new_curves.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/input_records.h"
#include "requests/ZrEdImpInputPointManager.h"

// Finds what the pointer's place could align with.
class InsertCommandPointMonitor : public ZrEdInputPointMonitor
{
public:
    // The document may be another one by the time that it ends.
    explicit InsertCommandPointMonitor(ZrEdImpInputPointManager& watchers) : m_watchers(watchers)
    {
        // The destructor undoes these two steps in reverse order, so forced picking is on for as
        // long as the monitor is registered.
        m_watchers.turnOnForcedPick();
        m_watchers.addPointMonitor(this);
    }
    ~InsertCommandPointMonitor() override
    {
        m_watchers.removePointMonitor(this);
        m_watchers.turnOffForcedPick();
    }

    const ZrGePoint3d& place() const { return m_place; }          // world, as the direction is
    const ZrGeVector3d& direction() const { return m_direction; } // no length: nothing was found

private:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override
    {
        // A failure is recorded only as a direction without length, so the place must not be used
        // before the direction has been tested.
        if (zrdbAlignmentInputPoint(input.computedPoint(), input.pickedEntities(), planeNormal(), m_place,
                                    m_direction) != Zorv::eOk)
            m_direction = {};
        return Zorv::eOk;
    }

    ZrEdImpInputPointManager& m_watchers;
    ZrGePoint3d m_place;
    ZrGeVector3d m_direction;
};

// The first candidate exists even if the block can't be opened. The list therefore never becomes
// empty, and the index and the remainder in KeyCountChanged() stay valid.
InsertionPoints::InsertionPoints(ZrDbObjectId id) : m_candidates(1) // the base
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block)
        return;
    if (const ZrDbObjectPointer<ZrDbEvalGraph> dynamic(ZrDbEvalGraph::ofBlock(id)); dynamic)
        for (const ZrDbEvalGraph::InsertionPoint& each : dynamic->insertionPoints())
            add({each.point, each.direction});
    for (ZrDbBlockInsertionPoints* const provider : ZrDbBlockInsertionPoints::all()) {
        ZrArray<ZrGePoint3d> points;
        ZrArray<ZrGeVector3d> directions;
        if (provider->getInsertionPoints(*block, points, directions) != Zorv::eOk ||
            points.length() != directions.length())
            continue;
        for (int i = 0; i < points.length(); ++i)
            add({points[i], directions[i]});
    }
}

// Keeps points unique, so that the key doesn't stop twice at the same one. A known point takes
// over a later direction if that has a length; this is also how the base can get one.
void InsertionPoints::add(const Candidate& candidate)
{
    const auto known = std::ranges::find(m_candidates, candidate.point, &Candidate::point);
    if (known == m_candidates.end())
        m_candidates.push_back(candidate);
    else if (!candidate.direction.isZeroLength())
        known->direction = candidate.direction;
}

InsertionPoints::~InsertionPoints() = default;

InsertionPoints::Watch::Watch(InsertionPoints& points) : m_points(points), m_snaps(!points.aligns())
{
    zredRegDraggerKeyHandler(static_cast<Key>(zr::Key::Control), &m_points);
    m_points.watchAlignment(true);
}

InsertionPoints::Watch::~Watch()
{
    m_points.watchAlignment(false);
    zredUnregDraggerKeyHandler(&m_points);
}

void InsertionPoints::watchAlignment(bool on)
{
    // The old monitor must go before a new one registers; plain assignment would destroy it only
    // afterwards and turn forced picking off last.
    m_monitor.reset();
    ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    if (on && watchers && !m_candidates[m_current].direction.isZeroLength())
        m_monitor = std::make_unique<InsertCommandPointMonitor>(*watchers);
}

bool InsertionPoints::aligns() const
{
    return std::ranges::any_of(m_candidates,
                               [](const Candidate& each) { return !each.direction.isZeroLength(); });
}

bool InsertionPoints::KeyCountChanged(Key, int)
{
    const std::size_t count = m_candidates.size();
    const bool isBackwards = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
    // Going back adds count - 1, as the unsigned index can't go below zero: with 3 candidates, 0
    // leads to (0 + 2) % 3 = 2.
    m_current = (m_current + (isBackwards ? count - 1 : 1)) % count;
    m_isChanged = count > 1;
    // Renewed because the candidate now chosen may have a direction where the last had none, or
    // the reverse.
    watchAlignment(true);
    return m_isChanged;
}

std::optional<ZrGePoint3d> InsertionPoints::takeChange()
{
    return std::exchange(m_isChanged, false) ? std::optional(m_candidates[m_current].point) : std::nullopt;
}

std::optional<InsertionPoints::Alignment> InsertionPoints::alignment() const
{
    if (!m_monitor || m_monitor->direction().isZeroLength())
        return {};
    Alignment aligned;
    aligned.place = LocalPoint::fromWorld(m_monitor->place());
    // The angle is how far the block must turn for its own direction to meet the one found: 90
    // degrees found and 30 in the block give 60.
    aligned.angle = angleOf(LocalVector::fromWorld(m_monitor->direction()).numbers()) -
                    angleOf(m_candidates[m_current].direction);
    return aligned;
}
