// When and in which order transients are drawn: once for each picture that the user gets, however often they
// have changed.
#include <algorithm>
#include <set>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/ZrDisplay.h"
#include "gi/ZrGiDrawable.h"
#include "regeneration/plot_queries.h"
#include "runtime/ZrPoint.h"
#include "transients/private/transient_picture.h"
#include "transients/private/ZrTransientOcttree.h"
#include "transients/transient_calls.h"
#include "transients/transient_modes.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

using Manager = ZrGiTransientManagerImp;

// Before a picture

bool Manager::Seen::operator==(const Seen& other) const
{
    // These values decide where and whether a transient is seen in a viewport. Any difference
    // makes the pictures there outdated.
    return inSpace == other.inSpace && std::ranges::equal(view, other.view) &&
           unitsPerDisplay == other.unitsPerDisplay && direction == other.direction &&
           isLeftOut == other.isLeftOut;
}

static bool isLeftOut(const ZrViewport& viewport)
{
    // Compares addresses: with the switch on, only the viewport that windlist points to keeps its
    // transients.
    return zredIsTransientExclusiveToCvp() && &viewport != windlist;
}

void Manager::refresh()
{
    // m_isDrawing stops a drawable that causes another refresh while it draws itself from starting
    // a second round inside the first.
    if (!curDwg || m_shown.empty() || m_isDrawing || !isCurrent() || m_display->IsSegmentOpen(kMainMode))
        return;
    if (m_display->IsSegmentOpen(kFeedbackMode)) { // they would go with what monitors of points draw there
        m_display->UpdateDisplay();
        return;
    }
    // Has to come before the search below, which relies on the isOutdated flags set here.
    noteChangedViews();
    m_isDrawing = true;
    // The stamp of this round. drawNow copies it to what it draws, and outdatedOnes no longer
    // takes a stamped one for outdated. So one that outdates itself while it draws waits for the
    // next refresh instead of keeping the loop going.
    ++m_picture;
    // A drawable may show others while it draws itself: they come after it.
    for (auto outdated = outdatedOnes(); !outdated.empty(); outdated = outdatedOnes())
        for (const ZrGiDrawable* drawable : outdated)
            drawTree(drawable);
    m_isDrawing = false;
}

// Pixels are elsewhere in the drawing then.
void Manager::noteChangedViews()
{
    Viewports changed;
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis()) {
        const PixelRect view = each->logicalView();
        Seen now{each->gsView(),
                 {view.x1, view.y1, view.x2, view.y2},
                 each->scale().unitsPerDisplay,
                 each->cvdtwv(ZrGeVector3d::kZAxis),
                 isLeftOut(*each)};
        // A viewport not met before is compared with an empty Seen that the index operator makes.
        // Note the two keys: m_seen goes by window number, m_places by index.
        if (m_seen[each->windowNumber()] != now) {
            changed.push_back(each->windowNumber());
            m_places.erase(each->index());
        }
        m_seen[each->windowNumber()] = now;
    }
    // Only transients that share a viewport with the changed ones are drawn again; the others keep
    // their pictures.
    for (auto& [drawable, shown] : m_shown)
        if (std::ranges::find_first_of(shown.viewports, changed) != shown.viewports.end())
            shown.isOutdated = true;
}

// A regeneration takes all pictures. Only among objects one can be put in between others: elsewhere what lies
// above has to be drawn once more.
std::vector<const ZrGiDrawable*> Manager::outdatedOnes()
{
    // Modes in which a picture can't be slipped in between others, so that one outdated transient
    // affects those above it.
    const auto isStacked = [](const Shown& root) {
        return root.mode != kTransientAmongObjects && needSubDrawingOrder(root.mode, root.order);
    };
    const auto isOutdated = [this](const Shown& shown) {
        // There was a segment, but its graphics have gone. One that has no segment, since it drew
        // nothing, isn't taken for gone.
        const bool isGone = shown.segment && !m_display->SegmentHasGraphics(shown.segment);
        return (shown.isOutdated || isGone) && shown.picture != m_picture;
    };
    // Spares the sorting when nothing is to be done, as at the end of each refresh loop.
    if (std::ranges::none_of(m_shown, [&](const auto& each) { return isOutdated(each.second); }))
        return {};
    // Holds drawables rather than pointers to Shown: drawing one may take off others in the list,
    // and drawTree looks each of them up again.
    std::vector<const ZrGiDrawable*> outdated;
    std::set<Mode> stacks; // from their first outdated one on
    // Say A, B and C are stacked roots of one mode, from the bottom up, and B is outdated. A is
    // passed over, B enters its mode in `stacks`, and B and C are returned. If only a child of B
    // is outdated, B has already been passed when the child is met, so the first condition adds B
    // afterwards. Children in a stack are not listed themselves, since drawTree reaches them
    // through their root.
    for (const Shown* const shown : fromBottomUp()) {
        const Shown& root = rootOf(*shown);
        if (isStacked(root) && isOutdated(*shown) && stacks.insert(root.mode).second && shown != &root)
            outdated.push_back(root.drawable);
        if (isStacked(root) ? !shown->parent && stacks.contains(root.mode) : isOutdated(*shown))
            outdated.push_back(shown->drawable);
    }
    return outdated;
}

bool Manager::isBefore(const Shown& a, const Shown& b)
{
    // The order decides; among equals the one with the smaller age lies lower.
    return a.order != b.order ? a.order < b.order : a.age < b.age;
}

// Children after their parents.
std::vector<const Manager::Shown*> Manager::fromBottomUp() const
{
    std::vector<const Shown*> all;
    for (const auto& [drawable, shown] : m_shown)
        all.push_back(&shown);
    std::ranges::sort(all, [this](const Shown* a, const Shown* b) { return isBelow(a, b); });
    return all;
}

bool Manager::isBelow(const Shown* a, const Shown* b) const
{
    // Two from different trees compare by their roots alone, mode first. So a tree stays together:
    // nothing foreign gets between a parent and its children.
    const Shown &first = rootOf(*a), &second = rootOf(*b);
    return first.mode != second.mode ? first.mode < second.mode
           : &first != &second       ? isBefore(first, second)
                                     : a->age < b->age;
}

// Drawing

void Manager::drawTree(const ZrGiDrawable* drawable)
{
    if (Shown* const shown = find(drawable))
        drawNow(*shown);
    // The copy keeps the loop valid when a child adds or removes siblings as it draws. A child
    // removed meanwhile is no longer found and is passed over.
    if (const Shown* const shown = find(drawable)) // it may have taken itself off
        for (const ZrGiDrawable* child : std::vector(shown->children.begin(), shown->children.end()))
            drawTree(child);
}

void Manager::drawNow(Shown& shown)
{
    removePicture(shown);
    // Cleared before drawing, not after: a change that the drawable reports while it draws then
    // still counts for the next refresh.
    shown.isOutdated = false;
    shown.picture = m_picture;
    if (!shown.parent)
        shown.viewports = orAllOnScreen(shown.viewports); // another document was the current one
    // Before the test for places, because one that is seen only in views in space has none and
    // would be lost at the return.
    showInSpace(shown);
    const Shown& root = rootOf(shown);
    const TransientPlaces places = placesOf(root);
    if (places.isEmpty())
        return;
    const DrawingMode mode = mapTransientDMtoVrelDM(root.mode, root.order);
    // Copied, because `shown` may be gone once the drawable has drawn itself. From there on only a
    // new find() tells whether the entry still exists.
    ZrGiDrawable* const drawable = shown.drawable;
    openSegment(shown, mode);
    drawTransient(*drawable, mode, places);
    const Vrel::Segment segment = m_display->CloseSegment(mode);
    if (Shown* const still = find(drawable)) {
        // If the transient took itself off while drawing, no entry holds the new segment any more,
        // so it is removed at once below.
        still->segment = segment;
        if (!m_places.empty())
            m_unplaced.insert(drawable);
    } else if (segment)
        m_display->RemoveSegment(segment, mode, Vrel::kDropHighlight);
}

Manager::Viewports Manager::orAllOnScreen(const Viewports& viewports)
{
    if (!viewports.empty())
        return viewports;
    Viewports all;
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis())
        all.push_back(each->windowNumber());
    return all;
}

namespace
{
bool isInSpace(const ZrViewport& viewport)
{
    return !inPlotPreview() && viewport.isCoveredByView();
}
} // namespace

void Manager::showInSpace(const Shown& shown)
{
    // A child has no views of its own here: it goes where its parent is shown.
    if (shown.parent)
        return m_inSpace.showChild(shown.drawable, shown.parent);
    // May stay empty; show() is called all the same.
    std::vector<ZrGsView*> views;
    for (const int number : shown.viewports)
        if (const ZrViewport* const viewport = findvport(number);
            viewport && isInSpace(*viewport) && !isLeftOut(*viewport))
            views.push_back(viewport->gsView());
    m_inSpace.show(shown.drawable, shown.mode, shown.order, views);
}

TransientPlaces Manager::placesOf(const Shown& root)
{
    constexpr int sheet = 1;
    const bool isPartOfSheet =
        root.mode == kTransientAmongObjects && root.order == TransientOrder::BelowSheet;
    TransientPlaces places;
    for (const int number : root.viewports) {
        // The index of the sheet is looked up as window number 1. Number 1 itself means the sheet
        // only for what lies below it among the objects; otherwise it is treated like other
        // viewports and needs an index above 0. Viewports covered by a view in space are passed
        // over here, as showInSpace serves them: both ask isInSpace, so no viewport gets the
        // transient twice.
        ZrViewport* const viewport = findvport(number == ZrDisplay::kSheetIndex ? sheet : number);
        if (number == kWholeWindow)
            places.isWholeWindow = true;
        else if (viewport && (number == ZrDisplay::kSheetIndex || (number == sheet && isPartOfSheet)))
            places.sheet = viewport;
        else if (viewport && viewport->index() > 0 && !isInSpace(*viewport) && !isLeftOut(*viewport) &&
                 (root.mode != kTransientIn3d || viewport->is3dZrGsView()))
            places.viewports.push_back(viewport);
    }
    return places;
}

void Manager::openSegment(const Shown& shown, DrawingMode mode) const
{
    constexpr std::int64_t helper = 1; // draws for no object
    const Vrel::Segment below = segmentBelow(shown);
    const Shown& root = rootOf(shown);
    // Nothing lies below it, yet its order puts it under the usual ones. It is then inserted after
    // segment 0 instead of being opened like the rest.
    const bool isLowest = !below && root.mode == kTransientAmongObjects && root.order < TransientOrder::Usual;
    if (below || isLowest)
        m_display->InsertSegmentAfter(below, helper, mode, 0, 1, SegmentHints::Entity);
    else
        m_display->OpenSegment(helper, mode, 0, 1, SegmentHints::Entity);
}

Vrel::Segment Manager::lastSegmentOf(const Shown& shown) const
{
    // Goes from the last child back and down into each, so the topmost segment is found first.
    // With a root in segment 5, children in 6 and 7, and a child of the latter in 8, the result is
    // 8. Children without a picture are skipped; 0 means that the whole tree has none.
    for (auto child = shown.children.rbegin(); child != shown.children.rend(); ++child)
        if (const Vrel::Segment last = lastSegmentOf(m_shown.at(*child)))
            return last;
    return shown.segment;
}

// The one above which it belongs; 0: the order of the display does.
Vrel::Segment Manager::segmentBelow(const Shown& shown) const
{
    if (shown.parent)
        return lastSegmentOf(m_shown.at(shown.parent));
    if (shown.mode != kTransientAmongObjects)
        return 0;
    // Looks for the highest root that still lies below. With others at orders 10, 20 and 30, one
    // at 25 gets the tree at 20, or the one at 10 if that at 20 has no segment.
    const Shown* below = nullptr;
    for (const auto& [drawable, other] : m_shown)
        if (!other.parent && other.mode == shown.mode && lastSegmentOf(other) && isBefore(other, shown) &&
            (!below || isBefore(*below, other)))
            below = &other;
    return below ? lastSegmentOf(*below) : 0;
}

Vrel::Segment Manager::firstAboveObjects() const
{
    // The lowest root from the usual order upwards that has graphics of its own; pictures of its
    // children don't count.
    const Shown* first = nullptr;
    for (const auto& [drawable, shown] : m_shown)
        if (!shown.parent && shown.mode == kTransientAmongObjects && shown.order >= TransientOrder::Usual &&
            m_display->SegmentHasGraphics(shown.segment) && (!first || isBefore(shown, *first)))
            first = &shown;
    return first ? first->segment : 0;
}
