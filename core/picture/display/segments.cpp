// What is drawn in segments and in single strokes, as far as the display adds something to the device.
#include <algorithm>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/entity_segments.h"
#include "display/private/display_members.h"
#include "regeneration/plot_queries.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int kStrokeColour = 7;

ZrPoint<int> logicalFromPixel(const ZrViewport& viewport, int x, int y)
{
    // The reverse of what LogicalToPixel does with its viewport, without the flip of the row.
    return viewport.cvdtsc(viewport.pixelToDisplay({x, y}));
}

// What programs keep over the drawing stays there when objects come. 0: there is nothing.
Vrel::Segment lowestCover(const ZrDisplay& display)
{
    // The transients asked for are those of the current drawing, so another display than the
    // current one has no cover here.
    const ZrGiTransientManagerImp* const transients =
        ZrDisplay::curDisplay() == &display ? currentTransients() : nullptr;
    return transients ? transients->firstAboveObjects() : 0;
}

// Of objects: behind one that isn't there is the last place.
Vrel::Segment highestPlace(const ZrDisplay& display)
{
    constexpr Vrel::Segment none = ~Vrel::Segment{0};
    const Vrel::Segment cover = lowestCover(display);
    // Under a cover, the place is right behind the segment that comes before it, so new objects
    // stay below the transients.
    return cover ? display.SegmentPrior(cover) : none;
}

// The highest of what lies below all objects: backgrounds, grids and filled faces. 0: there is none.
Vrel::Segment highestGround(const ZrDisplay& display)
{
    constexpr std::size_t mostBetween = 4; // that a viewport has below its objects
    std::vector<Vrel::Segment> grounds;
    for (ZrViewport* const each : allViewports()) {
        const RegenMarks& marks = each->regenMarks();
        // A mark can name a segment without graphics. Such a one is left out, as nothing could be
        // placed by it.
        for (const Vrel::Segment own : {marks.background, marks.gridLines, marks.ground})
            if (own && display.SegmentHasGraphics(own))
                grounds.push_back(own);
    }
    const auto isHighest = [&](Vrel::Segment segment) {
        // The grounds are gathered by viewport, not by height, so each candidate is followed
        // upwards until it meets another ground. The bound keeps this short in a drawing with many
        // objects: three grounds give 12 steps.
        for (std::size_t steps = mostBetween * grounds.size(); steps > 0; --steps) {
            segment = display.SegmentNext(segment);
            if (std::ranges::find(grounds, segment) != grounds.end())
                return false;
        }
        return true;
    };
    const auto highest = std::ranges::find_if(grounds, isHighest);
    return highest == grounds.end() ? 0 : *highest;
}

Vrel::Segment segmentBelow(const ZrDisplay& display, const ZrDbStub* below)
{
    const Vrel::Segment segment = segmentOf(below);
    // With no drawn object below, the new one goes directly over the grounds, not under them.
    return segment ? segment : highestGround(display);
}
} // namespace

// Entities lie over each other as they stand in their space, also when one is drawn anew.
Vrel::Segment ZrDisplay::placeOf(const ZrDbStub& entity) const
{
    // The const of this method doesn't reach through m: the call may read the block's order and
    // keep it. Being highest counts objects that aren't drawn as well, so no neighbour is needed
    // then and the place under the covers is right.
    const auto [below, isHighest] = m->places.of(entity, *this);
    return isHighest ? highestPlace(*this) : segmentBelow(*this, below);
}

bool ZrDisplay::isDrawnAsMade(ZrDbStub* block) const
{
    // The first question about a block may read its order table; later ones use what was kept
    // until it is forgotten.
    return m->places.isAsMade(block);
}

void ZrDisplay::OpenSegment(std::int64_t key, DrawingMode mode, int layer, int visibility, SegmentHint hint)
{
    // Only an outermost segment of the main mode has a place among the entities. One opened inside
    // another belongs to its parent, and other modes don't follow the order of the space.
    const bool isOutermost = mode == kMainMode && !Vrel::IsSegmentOpen(mode);
    if (const ZrDbStub* const entity = isOutermost ? entityOfKey(key) : nullptr)
        Vrel::InsertSegmentAfter(placeOf(*entity), key, mode, layer, visibility, hint);
    else
        Vrel::OpenSegment(key, mode, layer, visibility, hint);
}

Vrel::Segment ZrDisplay::CloneSegment(Segment from, std::int64_t key, bool isLast,
                                      const std::vector<int>& viewports, const std::vector<int>& dx,
                                      const std::vector<int>& dy)
{
    // A caller who knows that the copy lies over all other objects spares the search for its
    // place. A key without an entity gets the same highest place.
    const ZrDbStub* const entity = isLast ? nullptr : entityOfKey(key);
    // One count goes with all three arrays, so dx and dy need an entry for each viewport.
    return Vrel::CloneAndOffsetSegment(entity ? placeOf(*entity) : highestPlace(*this), from, 0, key,
                                       static_cast<int>(viewports.size()), viewports.data(), dx.data(),
                                       dy.data());
}

// Highlights that return after everything was drawn anew

void ZrDisplay::SaveHighlights()
{
    m->savedHighlights.clear();
    // It captures nothing, so that it can be passed as a plain function; the members come back
    // through the context pointer.
    const auto keep = [](void* context, HighlightRecord& record) {
        Members::SavedHighlight saved{{}, {}, record.marker, record.viewport};
        // The path is copied because the list is used after this call has returned.
        if (record.hasPath)
            saved.path.assign(record.path, record.path + record.pathLength);
        // Where there is a path, its first key is that of the outermost entity, which is the one
        // whose segment is looked up later.
        saved.entity = entityOfKey(record.hasPath ? record.path[0] : record.entity);
        static_cast<Members*>(context)->savedHighlights.push_back(std::move(saved));
    };
    Vrel::RetrieveHighlights(keep, m.get());
}

void ZrDisplay::HighlightSavedHighlights()
{
    for (const auto& saved : m->savedHighlights) {
        // Segments are looked up through the entity and not saved, since drawing anew can give it
        // another one. Entities that have none now are passed over.
        const auto segment = segmentOf(saved.entity);
        if (!segment)
            continue;
        // An empty path means the whole object; otherwise only the part that path and marker name
        // is highlighted. The list isn't cleared, so it also serves DehighlightSavedHighlights.
        if (saved.path.empty())
            Vrel::HighlightSegment(segment, saved.viewport, kEntityHighlight);
        else
            Vrel::HighlightSubsegment(segment, static_cast<int>(saved.path.size()), saved.path.data(),
                                      saved.marker, saved.viewport, kUsual, false);
    }
}

void ZrDisplay::DehighlightSavedHighlights()
{
    for (const auto& saved : m->savedHighlights) {
        const auto segment = segmentOf(saved.entity);
        if (!segment)
            continue;
        // Makes the same choice as HighlightSavedHighlights, so that what was highlighted by path
        // is also taken back by path.
        if (saved.path.empty())
            Vrel::DehighlightSegment(segment, saved.viewport, kDropHighlight);
        else
            Vrel::DehighlightSubsegment(segment, static_cast<int>(saved.path.size()), saved.path.data(),
                                        saved.marker, saved.viewport);
    }
}

// Strokes

void ZrDisplay::addStroke(int viewport, const int (&ends)[4], ComplexColor colour, DrawingMode mode)
{
    Vrel::AddVector(viewport, ends[0], ends[1], ends[2], ends[3], colour, mode,
                    VrelLineAttributes::weightByLayer, VrelLineType::None, {});
}

void ZrDisplay::VectorLogicalNonDraw(int x1, int y1, int x2, int y2, DrawingMode mode)
{
    // Takes the display's present colour, where the Xor strokes use a fixed one or that of the
    // caller. Without a current viewport nothing is drawn.
    if (const ZrViewport* const viewport = GetCurVP())
        addStroke(viewport->index(), {x1, y1, x2, y2}, color, mode);
}

// The device cuts it to the viewport.
void ZrDisplay::VectorLogicalXor(int x1, int y1, int x2, int y2, DrawingMode mode)
{
    if (const ZrViewport* const viewport = GetCurVP())
        addStroke(viewport->index(), {x1, y1, x2, y2}, ComplexColor::index(kStrokeColour), mode);
}

void ZrDisplay::VectorWindowXor(int x1, int y1, int x2, int y2, DrawingMode mode)
{
    VectorWindowXorColor(x1, y1, x2, y2, kStrokeColour, mode);
}

void ZrDisplay::VectorWindowXorColor(int x1, int y1, int x2, int y2, int colour, DrawingMode mode)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    // addStroke wants logical units for a viewport, so both ends are converted from pixels first.
    const auto [fromX, fromY] = logicalFromPixel(*viewport, x1, y1);
    const auto [toX, toY] = logicalFromPixel(*viewport, x2, y2);
    addStroke(viewport->index(), {fromX, fromY, toX, toY}, ComplexColor::index(colour), mode);
}

void ZrDisplay::VectorAbsoluteXorNonDraw(int x1, int y1, int x2, int y2, DrawingMode mode)
{
    constexpr int wholeWindow = 0;
    // No viewport is asked for and the coordinates go on unconverted, so this stroke doesn't
    // depend on a current viewport.
    addStroke(wholeWindow, {x1, y1, x2, y2}, ComplexColor::index(kStrokeColour), mode);
}

void ZrDisplay::AddSolidFill(const int* xy, int count, DrawingMode mode)
{
    const ZrViewport* const viewport = GetCurVP();
    // Leaving out 2D graphics concerns the main mode only; fills in other modes are still added.
    if (!viewport || (mode == kMainMode && viewport->regen2dDisable()))
        return;
    std::vector<int> corners;
    for (int i = 0; i < count; ++i) {
        // The count is of corners, not of numbers: 4 corners read xy[0] to xy[7].
        const auto [x, y] = logicalFromPixel(*viewport, xy[2 * i], xy[2 * i + 1]);
        corners.insert(corners.end(), {x, y});
    }
    Vrel::AddFillRegion(viewport->index(), count, corners.data(), ComplexColor::index(kStrokeColour), mode,
                        VrelLineAttributes::weightByLayer, {});
}

// Free functions

bool regen2dDisable(bool ignorePaperViewport)
{
    // Plots and their previews need the 2D graphics whatever the preference says.
    if (inPlot() || inPlotPreview() || !prefs().SKIP2DREGENS)
        return false;
    // One viewport that its view doesn't cover is enough to need them. If the list holds none but
    // an ignored paper viewport, the answer is true.
    for (const ZrViewport* const each : generationList())
        if (!(ignorePaperViewport && each->isPaperspace()) && !each->isCoveredByView())
            return false;
    return true;
}
