/*
 * Keeps the transients of one document as segments of its display. Adding or updating one puts it
 * in m_waiting, and drawWaiting replaces its old segment, then those of its children and of
 * whatever has to lie above it. The shared state is m_shown: a root holds mode, order and
 * viewports, a child finds them through its parent. While the document isn't the current one,
 * requests just wait; refresh, meant to run before each picture, draws them and also what a
 * changed view or a regeneration has made outdated.
 */
#include "gizmos/ZrGiTransientManagerImp.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "gizmos/private/transient_picture.h"
#include "gizmos/transient_kinds.h"
#include "gizmos/transient_modes.h"
#include "gizmos/ZrCompoundTransient.h"
#include "gizmos/ZrTransientManagerService.h"
#include "runtime/ZrPoint.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

using Manager = ZrGiTransientManagerImp;

namespace
{
Manager::Viewports orAllOnScreen(const Manager::Viewports& viewports)
{
    if (!viewports.empty())
        return viewports;
    Manager::Viewports all;
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis())
        all.push_back(each->windowNumber());
    return all;
}

int usualIfNone(int order)
{
    return order ? order : TransientOrder::Usual;
}
} // namespace

// Document and display are taken from what is current at this moment, so the document must be the
// current one when its manager is made.
Manager::ZrGiTransientManagerImp()
    : m_owner(zrDocManagerPtr()->curDocument()), m_display(ZrDisplay::curDisplay())
{
    m_document.setDocToWatch(m_owner, true);
    ZrTransientManagerService::getTransientManagerService().addManager(this);
}

Manager::~ZrGiTransientManagerImp()
{
    ZrTransientManagerService::getTransientManagerService().removeManager(this);
    // Children carry no mode or order of their own, so only roots can be tested; the anonymous
    // ones belong to the manager, as in eraseTransient.
    for (auto& [drawable, shown] : m_shown)
        if (!shown.parent && isAnonymousSubDrawingMode(shown.mode, shown.order))
            delete shown.drawable;
}

bool Manager::isCurrent() const
{
    return m_display && !m_document.isDestroyed() && ZrDisplay::curDisplay() == m_display;
}

Manager::Shown* Manager::find(const ZrRxObject* drawable)
{
    const auto found = m_shown.find(drawable);
    return found == m_shown.end() ? nullptr : &found->second;
}

const Manager::Shown& Manager::rootOf(const Shown& shown) const
{
    // The climb ends because a child can be added only below a shown parent and only once, and
    // at() finds each parent because remove takes the children off before it.
    return shown.parent ? rootOf(m_shown.at(shown.parent)) : shown;
}

// Showing

bool Manager::addTransient(ZrGiDrawable* drawable, Mode mode, int order, const Viewports& viewports)
{
    // Replaced before anything else, so that the layer test, the search for the same line and the
    // stored entry all see one number.
    order = usualIfNone(order);
    if (!drawable || !m_display || mapTransientDMtoVrelDM(mode, order) == kNoMode)
        return false;
    if (eraseSameLine(drawable, mode, order)) {
        delete drawable; // the second one of a pair that takes itself away
        return true;
    }
    // Without the display at hand an empty list is stored as it is; drawNow fills it in once the
    // document is current again.
    const Viewports wanted = isCurrent() ? orAllOnScreen(viewports) : viewports;
    if (wanted.empty() && isCurrent())
        return false;
    Shown& shown = m_shown[drawable];
    // A drawable that is already shown keeps its first mode, order and age. Only its viewports
    // grow: shown in 2 and added with 2 and 3, it ends up in 2 and 3, and is drawn again.
    if (!shown.drawable) {
        shown.drawable = drawable;
        shown.mode = mode;
        shown.order = order;
        shown.age = ++m_count;
    }
    for (const int number : wanted)
        if (std::ranges::find(shown.viewports, number) == shown.viewports.end())
            shown.viewports.push_back(number);
    draw(drawable);
    return true;
}

bool Manager::eraseSameLine(const ZrGiDrawable* drawable, Mode mode, int order)
{
    const auto* const line = dynamic_cast<const ZrDcGrdrawTransient*>(drawable);
    // A line that is itself shown must not count as its own twin, or adding it again would delete
    // it.
    if (!line || shows(drawable) || !isAnonymousSubDrawingMode(mode, order))
        return false;
    for (const auto& [key, shown] : m_shown) {
        const auto* const other = dynamic_cast<const ZrDcGrdrawTransient*>(shown.drawable);
        // Returning at once matters: the erasing takes the entry out of the map this loop runs
        // over. The empty list means all viewports.
        if (other && shown.mode == mode && shown.order == order && other->isSameLine(*line))
            return eraseTransient(shown.drawable, {});
    }
    return false;
}

void Manager::updateTransient(ZrGiDrawable* drawable, const Viewports&)
{
    // Redraws it in all its viewports, whichever are named. A drawable that isn't shown is passed
    // over in drawTree.
    draw(drawable);
}

// A drawable may show others while it draws itself: they come after it.
void Manager::draw(const ZrGiDrawable* drawable)
{
    m_waiting.push_back(drawable);
    // If it can't be drawn now, it stays in the queue: for the running drawWaiting, or for the
    // next refresh.
    if (!m_isDrawing && isCurrent())
        drawWaiting();
}

void Manager::drawWaiting()
{
    m_isDrawing = true;
    // By index, because drawables that show others lengthen m_waiting during the loop, which would
    // invalidate iterators. Entries are looked up anew at each turn, so one that has been removed
    // meanwhile does no harm.
    for (std::size_t i = 0; i < m_waiting.size(); ++i) {
        drawTree(m_waiting[i]);
        for (const ZrGiDrawable* above : drawablesAbove(m_waiting[i]))
            drawTree(above);
    }
    m_waiting.clear();
    m_isDrawing = false;
}

void Manager::drawTree(const ZrGiDrawable* drawable)
{
    Shown* const shown = find(drawable);
    if (!shown)
        return;
    drawNow(*shown);
    // A copy, since drawing a child may add to or take from the list. The parent comes first
    // because segmentBelow places a child after its parent's segments.
    for (const ZrGiDrawable* child : std::vector(shown->children.begin(), shown->children.end()))
        drawTree(child);
}

bool Manager::isBefore(const Shown& a, const Shown& b)
{
    // A lower order lies below; equal orders go by age. Order 5 with age 9 comes before order 6
    // with age 1.
    return a.order != b.order ? a.order < b.order : a.age < b.age;
}

// Children after their parents.
std::vector<const Manager::Shown*> Manager::fromBottomUp() const
{
    std::vector<const Shown*> all;
    for (const auto& [drawable, shown] : m_shown)
        all.push_back(&shown);
    // Whole trees stay together: two entries are compared by their roots, and by age only if they
    // share one. A parent is older than its children, since it must be shown before they can be
    // added.
    std::ranges::sort(all, [this](const Shown* a, const Shown* b) {
        const Shown &first = rootOf(*a), &second = rootOf(*b);
        return first.mode != second.mode ? first.mode < second.mode
               : &first != &second       ? isBefore(first, second)
                                         : a->age < b->age;
    });
    return all;
}

// Only among objects a picture can be put in between: elsewhere what lies above has to be drawn once more.
std::vector<const ZrGiDrawable*> Manager::drawablesAbove(const ZrGiDrawable* drawable)
{
    const Shown* const shown = find(drawable);
    if (!shown)
        return {};
    const Shown& root = rootOf(*shown);
    // Among objects, openSegment can insert the new segment at its place, so nothing above needs
    // drawing again.
    if (root.mode == kTransientAmongObjects || !needSubDrawingOrder(root.mode, root.order))
        return {};
    std::vector<const Shown*> above;
    // With roots of orders 10, 20 and 30 in one mode, a change of 20 gives just 30. Children are
    // left out because drawTree brings them along.
    for (const auto& [key, other] : m_shown)
        if (!other.parent && other.mode == root.mode && isBefore(root, other))
            above.push_back(&other);
    std::ranges::sort(above, [](const Shown* a, const Shown* b) { return isBefore(*a, *b); });
    std::vector<const ZrGiDrawable*> drawables;
    for (const Shown* each : above)
        drawables.push_back(each->drawable);
    return drawables;
}

void Manager::drawNow(Shown& shown)
{
    // The old segment has to go before the new one is placed, or segmentBelow could choose it as
    // the neighbour of its own replacement.
    removePicture(shown);
    if (!shown.parent)
        shown.viewports = orAllOnScreen(shown.viewports); // another document was the current one
    const Shown& root = rootOf(shown);
    const TransientPlaces places = placesOf(root);
    // None of its viewports exists now: the entry stays, without a segment.
    if (places.isEmpty())
        return;
    const DrawingMode mode = mapTransientDMtoVrelDM(root.mode, root.order);
    openSegment(shown, mode);
    // The segment is open during this call. Transients added from within are only queued, so
    // segments don't nest, and the reference to shown survives because a map doesn't move its
    // entries when it grows.
    drawTransient(*shown.drawable, mode, places);
    shown.segment = m_display->CloseSegment(mode);
}

TransientPlaces Manager::placesOf(const Shown& root)
{
    constexpr int sheet = 1;
    const bool isPartOfSheet =
        root.mode == kTransientAmongObjects && root.order == TransientOrder::BelowSheet;
    TransientPlaces places;
    for (const int number : root.viewports) {
        // The index of the sheet is no window number, so it is looked up as window 1. Window 1
        // itself counts as the sheet only for what lies below the sheet; otherwise it must pass
        // the index test like the others. Numbers without a viewport are skipped.
        ZrViewport* const viewport = findvport(number == ZrDisplay::kSheetIndex ? sheet : number);
        if (number == kWholeWindow)
            places.isWholeWindow = true;
        else if (viewport && (number == ZrDisplay::kSheetIndex || (number == sheet && isPartOfSheet)))
            places.sheet = viewport;
        else if (viewport && viewport->index() > 0)
            places.viewports.push_back(viewport);
    }
    return places;
}

void Manager::openSegment(const Shown& shown, DrawingMode mode) const
{
    constexpr std::int64_t helper = 1; // draws for no object
    const Vrel::Segment below = segmentBelow(shown);
    const Shown& root = rootOf(shown);
    // Nothing lies below and the order is under the usual one, so it goes in after segment 0, at
    // the bottom; opened normally, it would land above the objects.
    const bool isLowest = !below && root.mode == kTransientAmongObjects && root.order < TransientOrder::Usual;
    if (below || isLowest)
        m_display->InsertSegmentAfter(below, helper, mode, 0, 1, SegmentHints::Entity);
    else
        m_display->OpenSegment(helper, mode, 0, 1, SegmentHints::Entity);
}

Vrel::Segment Manager::lastSegmentOf(const Shown& shown) const
{
    // Backwards and into the depth: for a parent with segment 5 and children with 6, 7 and 0, the
    // last not drawn, the result is 7. Without drawn children it is the parent's own.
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
    const Shown* below = nullptr;
    // Looks for the highest drawn root below this one: with orders 10, 20 and 40 on display, a new
    // 30 goes above the last segment of 20, children included.
    for (const auto& [drawable, other] : m_shown)
        if (!other.parent && other.mode == shown.mode && lastSegmentOf(other) && isBefore(other, shown) &&
            (!below || isBefore(*below, other)))
            below = &other;
    return below ? lastSegmentOf(*below) : 0;
}

Vrel::Segment Manager::firstAboveObjects() const
{
    const Shown* first = nullptr;
    // Orders under the usual one lie below the drawing and don't count, nor do segments that are
    // empty.
    for (const auto& [drawable, shown] : m_shown)
        if (!shown.parent && shown.mode == kTransientAmongObjects && shown.order >= TransientOrder::Usual &&
            m_display->SegmentHasGraphics(shown.segment) && (!first || isBefore(shown, *first)))
            first = &shown;
    return first ? first->segment : 0;
}

// Taking off

void Manager::removePicture(Shown& shown)
{
    // Once the document is destroyed the display is left alone, and only the number is forgotten.
    if (shown.segment && !m_document.isDestroyed())
        m_display->RemoveSegment(shown.segment,
                                 mapTransientDMtoVrelDM(rootOf(shown).mode, rootOf(shown).order),
                                 Vrel::kDropHighlight);
    shown.segment = 0;
}

void Manager::remove(const ZrRxObject* drawable)
{
    Shown* const shown = find(drawable);
    if (!shown)
        return;
    // Each child erases itself from this list as it goes, hence the copy.
    for (const ZrGiDrawable* child : std::vector(shown->children.begin(), shown->children.end()))
        remove(child);
    removePicture(*shown);
    // For a root the parent is null, which is never a key, so nothing is found.
    if (Shown* const parent = find(shown->parent))
        std::erase(parent->children, shown->drawable);
    m_shown.erase(drawable);
}

void Manager::forget(const ZrRxObject* drawable)
{
    // Listeners hear of it while the entry still exists. remove looks the entry up again, so a
    // listener may already have taken it off. The drawable isn't deleted here, even an anonymous
    // one, because it is ending by itself.
    if (const Shown* const shown = find(drawable))
        ZrTransientManagerService::getTransientManagerService().fireTransientErased(shown->drawable);
    remove(drawable);
}

bool Manager::eraseTransient(ZrGiDrawable* drawable, const Viewports& viewports)
{
    Shown* const shown = find(drawable);
    // Children go through eraseChildTransient, which checks the parent.
    if (!shown || shown->parent)
        return false;
    std::erase_if(shown->viewports, [&](int number) {
        return viewports.empty() || std::ranges::find(viewports, number) != viewports.end();
    });
    // Shown in 2 and 3 and erased from 3, it is drawn again for 2 alone. Only when no viewport is
    // left does it go altogether.
    if (!shown->viewports.empty()) {
        draw(drawable);
        return true;
    }
    ZrTransientManagerService::getTransientManagerService().fireTransientErased(drawable);
    // Read before remove, which destroys the entry; the drawable is deleted last, when nothing in
    // the map refers to it.
    const bool isOwned = isAnonymousSubDrawingMode(shown->mode, shown->order);
    remove(drawable);
    if (isOwned)
        delete drawable;
    return true;
}

// The order counts as it is given: 0 isn't the usual one here.
bool Manager::eraseTransients(Mode mode, int order, const Viewports& viewports)
{
    const DrawingMode layer = mapTransientDMtoVrelDM(mode, order);
    if (!m_display || m_document.isDestroyed() || layer == kNoMode)
        return false;
    // Collected first, since each erasing changes the map.
    std::vector<ZrGiDrawable*> found;
    for (const auto& [drawable, shown] : m_shown)
        if (!shown.parent && shown.mode == mode && shown.order == order)
            found.push_back(shown.drawable);
    for (ZrGiDrawable* drawable : found)
        if (shows(drawable)) // a listener may have taken it off
            eraseTransient(drawable, viewports);
    if (isErasedAsWhole(layer))
        clearLayer(layer, viewports);
    return true;
}

// With what belongs to no transient. Others of that layer come back with the next picture.
void Manager::clearLayer(DrawingMode mode, const Viewports& viewports)
{
    if (viewports.empty())
        m_display->RemoveGraphics(mode);
    for (const int number : viewports)
        m_display->RemoveGraphics(m_display->getIndexFromVpNumber(number), mode);
}

// Children

bool Manager::addChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    Shown* const above = find(parent);
    // Refusing a child that is already shown keeps every entry in a single tree and rules out
    // circles.
    if (!child || !above || shows(child))
        return false;
    above->children.push_back(child);
    // Mode, order and viewports keep their defaults, as those of the root are used for drawing.
    Shown& shown = m_shown[child];
    shown.drawable = child;
    shown.age = ++m_count;
    shown.parent = parent;
    draw(child);
    return true;
}

bool Manager::eraseChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    const Shown* const shown = find(child);
    if (!shown || shown->parent != parent)
        return false;
    // Its own children go with it. No listener is told and nothing is deleted: the child stays
    // with its caller.
    remove(child);
    return true;
}

void Manager::updateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    const Shown* const shown = find(child);
    if (shown && shown->parent == parent)
        draw(child);
}

int Manager::getFreeSubDrawingMode(Mode mode, int& order, const Viewports&)
{
    enum { None = 0, AsGiven = 1, Another = 2 };
    const auto isFree = [&](int wanted) {
        return std::ranges::none_of(m_shown, [&](const auto& each) {
            return !each.second.parent && each.second.mode == mode && each.second.order == wanted;
        });
    };
    if (mapTransientDMtoVrelDM(mode, usualIfNone(order)) == kNoMode)
        return None;
    if (order && isFree(order))
        return AsGiven;
    // With the usual order and the next one taken, order becomes the usual one plus 2. Only roots
    // of the same mode count as taken; the viewports make no difference.
    for (order = TransientOrder::Usual; !isFree(order); ++order) {
    }
    return Another;
}

// Pixels are elsewhere in the drawing after each change of the view, and a regeneration takes all pictures.

bool Manager::Seen::operator==(const Seen& other) const
{
    return std::ranges::equal(view, other.view) && unitsPerDisplay == other.unitsPerDisplay &&
           direction == other.direction;
}

void Manager::refresh()
{
    // The first test also guards the display: without one nothing gets into m_shown. An open
    // segment or a running drawWaiting would be disturbed by new ones.
    if (m_shown.empty() || m_isDrawing || m_display->IsSegmentOpen(kMainMode))
        return;
    drawWaiting();
    Viewports changed;
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis()) {
        const PixelRect view = each->logicalView();
        Seen now{{view.x1, view.y1, view.x2, view.y2},
                 each->scale().unitsPerDisplay,
                 each->cvdtwv(ZrGeVector3d::kZAxis)};
        // A window met for the first time gets an empty entry with scale 0, which differs from a
        // real view, so it counts as changed.
        if (m_seen[each->windowNumber()] != now)
            changed.push_back(each->windowNumber());
        m_seen[each->windowNumber()] = now;
    }
    std::vector<const ZrGiDrawable*> outdated;
    for (const auto& [drawable, shown] : m_shown) {
        // The list of a child is empty, so a moved view finds roots only, and drawTree redraws
        // their children. The second test below finds pictures that a regeneration has emptied.
        const bool isElsewhere =
            std::ranges::find_first_of(shown.viewports, changed) != shown.viewports.end();
        if (isElsewhere || (shown.segment && !m_display->SegmentHasGraphics(shown.segment)))
            outdated.push_back(shown.drawable);
    }
    for (const ZrGiDrawable* drawable : outdated)
        draw(drawable);
}

// Questions of others

std::vector<ZrGiDrawable*> Manager::getRootDrawableList() const
{
    std::vector<ZrGiDrawable*> roots;
    for (const Shown* const shown : fromBottomUp())
        if (!shown->parent)
            roots.push_back(shown->drawable);
    return roots;
}

namespace
{
// Lends one part of a compound to drawTransient as a drawable of its own. It declines the common
// pass, so the part is drawn viewport by viewport.
class PartAlone : public ZrGiDrawable
{
public:
    explicit PartAlone(const ZrDcTransient& part) : m_part(const_cast<ZrDcTransient&>(part)) {}

private:
    ZrDcTransient& m_part;

    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override { m_part.drawAlone(draw); }
};

const ZrGiDrawable& outermostOf(const ZrDcTransient& part)
{
    return part.parent() ? outermostOf(*part.parent()) : part;
}

void addBounds(ZrDbExtents& bounds, Vrel::Segment segment, ZrViewport& viewport)
{
    // The box starts inside out; if the segment has nothing in this viewport it stays so, and x1 >
    // x2 tells.
    int x1 = ViewScale::largestUnit, y1 = x1, x2 = -x1, y2 = -x1;
    viewport.display()->AccumulateSegmentBounds(segment, viewport.index(), x1, y1, x2, y2);
    if (x1 > x2)
        return;
    const OverrideCurrentVp current(&viewport);
    // All four corners are needed in a turned view. At 45 degrees, (0,0) and (10,10) can land on
    // one vertical line and give width 0; the other two add about 7 on either side.
    for (const ZrPoint<int>& corner : {ZrPoint<int>{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}) {
        ZrGePoint3d place = viewport.cvuvtl(viewport.cvsctd(corner));
        cvltw(place.data(), place.data());
        bounds.grow(place);
    }
}
} // namespace

// A part of a compound has no segment of its own: for a moment it gets one.
ZrDbExtents Manager::boundsOf(const ZrGiDrawable& drawable)
{
    // Pixel sizes depend on the view, so outdated segments are redrawn before they are measured.
    refresh();
    const auto* const part = shows(&drawable) ? nullptr : dynamic_cast<const ZrDcTransient*>(&drawable);
    // A part isn't in the map itself; the compound around it is, and lends its mode, order and
    // viewports.
    const Shown* const shown = find(part ? &outermostOf(*part) : &drawable);
    ZrDbExtents bounds;
    if (!shown || !isCurrent())
        return bounds;
    const Shown& root = rootOf(*shown);
    const TransientPlaces places = placesOf(root);
    const DrawingMode mode = mapTransientDMtoVrelDM(root.mode, root.order);
    Vrel::Segment segment = shown->segment;
    if (part) {
        PartAlone alone(*part);
        openSegment(*shown, mode);
        drawTransient(alone, mode, places);
        segment = m_display->CloseSegment(mode);
    }
    for (ZrViewport* const viewport : places.viewports)
        addBounds(bounds, segment, *viewport);
    // Only the temporary segment of a part is removed; that of a shown drawable is still in use.
    if (part && segment)
        m_display->RemoveSegment(segment, mode, Vrel::kDropHighlight);
    return bounds;
}
