/*
 * Hides the segments of erased objects and shows them again when the erasure is undone. A drawing
 * runs between begin, which decides whether anything may be kept, and end, which changes the
 * display in two batches. In between, keep moves an object's segment into m_added, and giveBack
 * returns one from m_kept and notes it in m_back. Then end merges m_added into m_kept, sorted by
 * handle for the search in giveBack. A change other than an erasure makes drop remove all that is
 * hidden.
 */
#include "display/private/ErasedGraphics.h"

#include <algorithm>
#include <utility>

#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "undo/undo_records.h"
#include "viewports/generation_list.h"
#include "viewports/kept_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
// Differs from 0, which says that nothing was seen. Entries given back stay in the list until end,
// so that m_next and the search by handle hold while the drawing runs.
constexpr Vrel::Segment isBack = ~Vrel::Segment{0}; // in its object's record

// Faces are gathered from the objects that are there, and other layouts remember what to draw anew.
bool isFlatModelAlone()
{
    // The test for exactly one viewport also makes front() below valid.
    if (!isTileModeOn() || hasKeptViewports() || generationList().size() != 1)
        return false;
    const RegenMarks& marks = generationList().front()->regenMarks();
    return !marks.faces && !marks.model && marks.type <= RegenMarks::Vectors;
}

const bool forgetsDrawing =
    onForgetDrawing([](ZrApDocImpDocument* document) { document->globals()->part<ErasedGraphics>() = {}; });
} // namespace

void ErasedGraphics::begin(ZrDisplay& display, unsigned otherChanges)
{
    // The number must be the one that the last end or nothingWaits stored: after 7, a 7 keeps and
    // an 8 drops.
    m_isKeeping = otherChanges == m_changes && isFlatModelAlone();
    m_next = 0;
    if (!m_isKeeping)
        drop(display);
    else if (m_kept.empty())
        m_added.reserve(static_cast<std::size_t>(display.regenQueueCount()));
}

void ErasedGraphics::end(ZrDisplay& display, unsigned otherChanges)
{
    m_changes = otherChanges;
    std::vector<Vrel::Segment> gone;
    gone.reserve(m_added.size());
    for (const Kept& each : m_added)
        if (each.segment)
            gone.push_back(each.segment);
    display.PutSegmentsAway(gone);
    display.ShowSegments(std::exchange(m_back, {}));
    // Objects that came back may reach beyond the old extents, so these are marked stale if at
    // least one entry was given back.
    if (std::erase_if(m_kept, [](const Kept& each) { return each.segment == isBack; }))
        GetDocGlobals()->part<StaleExtents>() = {{true, true}}; // measured when somebody asks
    if (m_kept.empty())
        m_kept.swap(m_added);
    // After the swap above m_added is empty, and this adds nothing.
    m_kept.insert(m_kept.end(), m_added.begin(), m_added.end());
    m_added = {};
    if (!std::ranges::is_sorted(m_kept, {}, age))
        std::ranges::sort(m_kept, {}, age);
    if (m_kept.empty())
        m_kept = {}; // a million have taken much room
}

std::uint64_t ErasedGraphics::age(const Kept& kept)
{
    return kept.entity->handle;
}

void ErasedGraphics::nothingWaits(ZrDisplay& display, unsigned otherChanges)
{
    // The new number is stored in either case, so the next begin compares with it.
    if (std::exchange(m_changes, otherChanges) != otherChanges)
        drop(display);
}

bool ErasedGraphics::keep(ZrDbStub* entity)
{
    if (!m_isKeeping || !entity->graphics)
        return m_isKeeping;
    // The object's record is set to 0, so from here on only this list names the segment and drop
    // can remove it.
    m_added.push_back({entity, static_cast<Vrel::Segment>(std::exchange(entity->graphics->segment, 0))});
    return true;
}

bool ErasedGraphics::giveBack(ZrDisplay& display, ZrDbStub* entity)
{
    if (!m_isKeeping && m_kept.empty()) // as a rule
        return false;
    // Objects mostly return in order of handle, so the entry after the last one found is tried
    // before the binary search.
    if (m_next == m_kept.size() || m_kept[m_next].entity != entity)
        m_next = static_cast<std::size_t>(std::ranges::lower_bound(m_kept, entity->handle, {}, age) -
                                          m_kept.begin());
    if (m_next == m_kept.size() || m_kept[m_next].entity != entity) {
        drop(display); // among those that aren't seen it wouldn't find its place
        return false;
    }
    const Vrel::Segment segment = std::exchange(m_kept[m_next++].segment, isBack);
    entity->graphics->segment = static_cast<std::int64_t>(segment);
    // Without a segment there is nothing to show, yet the object counts as given back and needs no
    // drawing.
    if (segment)
        m_back.push_back(segment);
    return true;
}

void ErasedGraphics::drop(ZrDisplay& display)
{
    // Keeping stops for the rest of this drawing too. Segments marked isBack belong to their
    // objects again and are spared; m_back stays, so end still shows them.
    m_isKeeping = false;
    for (std::vector<Kept>* const list : {&m_kept, &m_added})
        for (const Kept& each : std::exchange(*list, {}))
            if (each.segment && each.segment != isBack)
                display.RemoveSegment(each.segment, kMainMode, Vrel::kDropHighlight);
}
