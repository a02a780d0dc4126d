/*
 * Keeps the records of one document's transients and takes their pictures away. Adding enters a
 * drawable into m_shown and marks it outdated; segmentOf and boundsOf call refresh before they
 * read a segment. A root holds the mode, order and viewports, and a child finds them by way of its
 * parents. Erasing runs from eraseTransient through remove to removePicture. Roots for which
 * isAnonymousSubDrawingMode holds belong to the manager, which deletes them.
 */
#include "transients/ZrGiTransientManagerImp.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "transients/private/transient_picture.h"
#include "transients/private/ZrTransientOcttree.h"
#include "transients/transient_kinds.h"
#include "transients/transient_modes.h"
#include "transients/ZrCompoundTransient.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

using Manager = ZrGiTransientManagerImp;

namespace
{
int usualIfNone(int order)
{
    return order ? order : TransientOrder::Usual;
}

ZrDisplay* displayOf(const ZrApDocImpDocument& document)
{
    // Null if the document has no display at this moment. m_display keeps the answer, and with
    // null addTransient refuses each drawable.
    const ZrRgDoc* const shown = document.rgDoc();
    return shown && shown->display() ? shown->display()->display() : nullptr;
}
} // namespace

Manager::ZrGiTransientManagerImp(ZrDocGlobals& globals)
    : m_owner(globals.document()), m_display(displayOf(*globals.document()))
{
    m_document.setDocToWatch(m_owner, true);
    ZrTransientManagerService::getTransientManagerService().addManager(this);
}

Manager::~ZrGiTransientManagerImp()
{
    ZrTransientManagerService::getTransientManagerService().removeManager(this);
    // Roots in an anonymous mode are owned and die with the manager. Children and other roots are
    // left to whoever added them.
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
    // at needs an entry for each parent. remove keeps to this by taking children off before their
    // parent.
    return shown.parent ? rootOf(m_shown.at(shown.parent)) : shown;
}

// Showing

bool Manager::addTransient(ZrGiDrawable* drawable, Mode mode, int order, const Viewports& viewports)
{
    order = usualIfNone(order);
    if (!drawable || !m_display || mapTransientDMtoVrelDM(mode, order) == kNoMode)
        return false;
    if (eraseSameLine(drawable, mode, order, viewports)) {
        delete drawable; // the second one of a pair that takes itself away
        return true;
    }
    // If the document isn't current, the list is kept as given, even an empty one, and the check
    // below is skipped. Otherwise there must be a viewport to show it in, and for kTransientIn3d
    // at least one in space.
    const Viewports wanted = isCurrent() ? orAllOnScreen(viewports) : viewports;
    const auto isInSpace = [](int number) { return VsUtil::is3DViewport(findvport(number), true); };
    if (isCurrent() &&
        (wanted.empty() || (mode == kTransientIn3d && std::ranges::none_of(wanted, isInSpace))))
        return false;
    Shown& shown = m_shown[drawable];
    // A null drawable marks an entry that the lookup has just made. Adding a transient again keeps
    // its mode, order and age and merely brings in further viewports: shown in 2 and added for 2
    // and 3, it ends up with 2 and 3.
    if (!shown.drawable) {
        shown.drawable = drawable;
        shown.mode = mode;
        shown.order = order;
        shown.age = ++m_count;
        if (const auto* const stroke = dynamic_cast<const ZrDcGrdrawTransient*>(drawable)) {
            shown.strokeKey = stroke->key();
            m_strokes.emplace(stroke->key(), drawable);
        }
    }
    for (const int number : wanted)
        if (std::ranges::find(shown.viewports, number) == shown.viewports.end())
            shown.viewports.push_back(number);
    markOutdated(drawable);
    return true;
}

bool Manager::eraseSameLine(const ZrGiDrawable* drawable, Mode mode, int order, const Viewports& viewports)
{
    const auto* const line = dynamic_cast<const ZrDcGrdrawTransient*>(drawable);
    if (!line || shows(drawable) || !isAnonymousSubDrawingMode(mode, order))
        return false;
    // The key narrows the search and isSameLine decides, since different lines may share a key. A
    // drawable that is already shown doesn't get here, or it would count as its own twin.
    const auto [begin, end] = m_strokes.equal_range(line->key());
    for (auto each = begin; each != end; ++each) {
        const Shown& shown = m_shown.at(each->second);
        const bool isThere = viewports.empty() ||
                             std::ranges::find(shown.viewports, viewports.front()) != shown.viewports.end();
        // The empty list takes the twin off in all its viewports. The loop has to end here,
        // because eraseTransient also removes the element of m_strokes that each points to.
        if (isThere && shown.mode == mode && shown.order == order &&
            static_cast<const ZrDcGrdrawTransient*>(each->second)->isSameLine(*line))
            return eraseTransient(each->second, {});
    }
    return false;
}

void Manager::updateTransient(ZrGiDrawable* drawable, const Viewports&)
{
    // The viewports don't matter: one segment serves all of them, so it is outdated as a whole.
    markOutdated(drawable);
}

void Manager::markOutdated(const ZrGiDrawable* drawable)
{
    if (Shown* const shown = find(drawable)) {
        shown->isOutdated = true;
        askForPicture();
    }
}

// Not every change comes with a prompt or a moved pointer, after which the window is painted anyway.
void Manager::askForPicture()
{
    // While transients are being drawn no further picture is asked for, so a drawable that reports
    // a change from its own drawing doesn't set off another one.
    if (!m_isDrawing && isCurrent())
        m_display->UpdateDisplay();
}

// Taking off

void Manager::removePicture(Shown& shown)
{
    // A child's own mode is just the default, so the layer comes from its root, whose entry must
    // still exist. Segment 0 means that nothing was drawn, and after the document's end the
    // display isn't called.
    if (shown.segment && !m_document.isDestroyed())
        m_display->RemoveSegment(shown.segment,
                                 mapTransientDMtoVrelDM(rootOf(shown).mode, rootOf(shown).order),
                                 Vrel::kDropHighlight);
    shown.segment = 0;
    m_unplaced.erase(shown.drawable);
    for (const auto& [viewport, places] : m_places)
        places->eraseTransient(shown.drawable);
}

// Null by constant initialization, which comes before dynamic initialization. A constant in
// another source file can therefore register at startup without being overwritten later.
static void (*tellErased)(const ZrApDocument*, const ZrGiDrawable*) = nullptr;

bool whenTransientIsErased(void (*follow)(const ZrApDocument*, const ZrGiDrawable*))
{
    // There is one place for a follower: a second call replaces the first.
    tellErased = follow;
    return true;
}

void Manager::remove(const ZrRxObject* drawable)
{
    Shown* const shown = find(drawable);
    if (!shown)
        return;
    // Works on a copy, because each child strikes itself from the parent's list further down.
    // Children go first, as they need this entry to find their root. shown stays valid meanwhile,
    // since a std::map keeps its other elements in place.
    for (const ZrGiDrawable* child : std::vector(shown->children.begin(), shown->children.end()))
        remove(child);
    removePicture(*shown);
    m_inSpace.erase(shown->drawable);
    if (tellErased)
        tellErased(m_owner, shown->drawable);
    if (Shown* const parent = find(shown->parent))
        std::erase(parent->children, shown->drawable);
    if (shown->strokeKey) {
        // Several strokes can share the key, so the one with this very drawable is looked for. It
        // is there, because addTransient sets strokeKey and fills m_strokes together.
        const auto [begin, end] = m_strokes.equal_range(*shown->strokeKey);
        const auto found =
            std::find_if(begin, end, [=](const auto& each) { return each.second == shown->drawable; });
        m_strokes.erase(found);
    }
    // Last, since shown points into this entry.
    m_shown.erase(drawable);
}

void Manager::forget(const ZrRxObject* drawable)
{
    // Unlike eraseTransient, this also accepts children and deletes no drawable. remove looks the
    // drawable up again, so if a listener has taken it off meanwhile, nothing is left to do.
    if (const Shown* const shown = find(drawable))
        ZrTransientManagerService::getTransientManagerService().fireTransientErased(shown->drawable);
    remove(drawable);
}

bool Manager::eraseTransient(ZrGiDrawable* drawable, const Viewports& viewports)
{
    Shown* const shown = find(drawable);
    if (!shown || shown->parent)
        return false;
    // An empty list means all viewports. Shown in 2 and 3, a transient erased for 3 stays in 2 and
    // is drawn anew; erased for 2 as well, it goes altogether. One without viewports goes at once.
    std::erase_if(shown->viewports, [&](int number) {
        return viewports.empty() || std::ranges::find(viewports, number) != viewports.end();
    });
    if (!shown->viewports.empty()) {
        markOutdated(drawable);
        return true;
    }
    ZrTransientManagerService::getTransientManagerService().fireTransientErased(drawable);
    // Read before remove destroys the entry. The delete waits until the records that hold the
    // drawable's address are gone.
    const bool isOwned = isAnonymousSubDrawingMode(shown->mode, shown->order);
    remove(drawable);
    if (isOwned)
        delete drawable;
    askForPicture();
    return true;
}

// The order counts as it is given: 0 isn't the usual one here.
bool Manager::eraseTransients(Mode mode, int order, const Viewports& viewports)
{
    const DrawingMode layer = mapTransientDMtoVrelDM(mode, order);
    if (!m_display || m_document.isDestroyed() || layer == kNoMode)
        return false;
    // Collected first, because eraseTransient takes entries out of m_shown, which would break a
    // loop over it.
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
    // The display counts viewports by index, callers by window number.
    for (const int number : viewports)
        m_display->RemoveGraphics(m_display->getIndexFromVpNumber(number), mode);
}

// Children

bool Manager::addChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    // The parent must be shown already and the child must not be, so a drawable has one parent at
    // most. The child gets no mode or viewports of its own.
    Shown* const above = find(parent);
    if (!child || !above || shows(child))
        return false;
    above->children.push_back(child);
    Shown& shown = m_shown[child];
    shown.drawable = child;
    shown.age = ++m_count;
    shown.parent = parent;
    markOutdated(child);
    return true;
}

bool Manager::eraseChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    const Shown* const shown = find(child);
    if (!shown || shown->parent != parent)
        return false;
    remove(child);
    return true;
}

void Manager::updateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    const Shown* const shown = find(child);
    if (shown && shown->parent == parent)
        markOutdated(child);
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
    // A taken order isn't simply counted on: if 5 was wanted and is in use, the search starts
    // again at Usual and stops at the first free one. The caller finds it in order. Use in any
    // viewport counts as taken.
    for (order = TransientOrder::Usual; !isFree(order); ++order) {
    }
    return Another;
}

ZrGsModel* Manager::getZrGsModel(Mode mode, int order, int viewport)
{
    const ZrViewport* const found = isCurrent() ? findvport(viewport) : nullptr;
    if (!found || !found->gsView())
        return nullptr;
    // In a viewport covered by its view, a model is merely looked up and may be null; elsewhere it
    // is made on demand. modelFor stores the order as given, so 0 is replaced here.
    return found->isCoveredByView()
               ? m_inSpace.findGsModel(found->gsView(), mode, order)
               : m_inSpace.modelFor(*found->gsView(), mode, order ? order : TransientOrder::Usual);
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
// Lets a part be drawn without the rest of its compound. The world pass draws nothing and returns
// false, which leaves the work to drawAlone in the viewport pass.
class PartAlone : public ZrGiDrawable
{
public:
    explicit PartAlone(const ZrDcTransient& part) : m_part(const_cast<ZrDcTransient&>(part)) {}

private:
    ZrDcTransient& m_part;

    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override { m_part.drawAlone(draw); }
};

// Compounds can be nested, and the outermost one is what m_shown can have an entry for.
const ZrGiDrawable& outermostOf(const ZrDcTransient& part)
{
    return part.parent() ? outermostOf(*part.parent()) : part;
}
} // namespace

Vrel::Segment Manager::segmentOf(const ZrGiDrawable& drawable)
{
    // First of all, since drawing anew can change the segment.
    refresh();
    const Shown* const shown = find(&drawable);
    return shown ? shown->segment : 0;
}

// A part of a compound has no segment of its own: for a moment it gets one.
ZrDbExtents Manager::boundsOf(const ZrGiDrawable& drawable)
{
    refresh();
    // Set if the drawable has no entry of its own but may be part of a compound. Then the entry of
    // the outermost compound supplies the mode and the viewports.
    const auto* const part = shows(&drawable) ? nullptr : dynamic_cast<const ZrDcTransient*>(&drawable);
    const Shown* const shown = find(part ? &outermostOf(*part) : &drawable);
    ZrDbExtents bounds;
    // The bounds stay as constructed if nothing is shown or another display is current.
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
        bounds.grow(boundsOfSegment(segment, *viewport));
    // The segment made for measuring goes again, or the part would be in the picture twice. A
    // transient's own segment stays.
    if (part && segment)
        m_display->RemoveSegment(segment, mode, Vrel::kDropHighlight);
    return bounds;
}
