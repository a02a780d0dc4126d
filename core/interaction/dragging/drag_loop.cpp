// The loop of a drag: sample the input, redraw, until the input is final.
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHostApplicationServices.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dragging/private/drag_state.h"
#include "dragging/private/ZrEdDraggerImp.h"
#include "requests/last_point.h"
#include "requests/upacket.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrRxClass.h"
#include "selected/pointer_highlight.h"
#include "throat/command_state.h"
#include "throat/named_sets.h"
#include "throat/running_commands.h"
#include "undo/ZrDocUndoController.h"

using namespace DragStatus;

namespace
{
// DRAGMODE
constexpr int neverDrags = 0;
constexpr int dragsAtOnce = 2;
// DRAGMODE is read at each call, so a drag follows the value in force when begin() and dragon()
// ask.
int dragMode()
{
    return zrdbHostApplicationServices()->applicationVariables()->dragmode();
}

// Callbacks of commands, as a dragger wants them.
class CallbackProxy : public ZrEdDraggerCallback
{
public:
    // The proxy keeps bare addresses, so both callbacks have to outlive it. Either may be null and
    // then counts as no change.
    CallbackProxy(const ZrDragCallback* sampler, const ZrDragCallbackInt* updater)
        : m_sampler(sampler), m_updater(updater)
    {
    }

private:
    const ZrDragCallback* m_sampler;
    const ZrDragCallbackInt* m_updater;

    ZrEdJig::DragStatus subSample(const ZrEdDragger*, ZrGePoint3d& point) override
    {
        // The callback gets the three doubles of the caller's point itself, so what it writes
        // there is what the drag goes on with.
        return static_cast<ZrEdJig::DragStatus>(m_sampler ? m_sampler->docallback(point.data()) : NoChange);
    }
    ZrEdJig::DragStatus subUpdateEntity(const ZrEdDragger*, ZrDbEntity*, int index) override
    {
        return static_cast<ZrEdJig::DragStatus>(m_updater ? m_updater->docallback(index) : NoChange);
    }
};

bool isAsynchronous(const ZrEdDragger* dragger)
{
    return zrrxIsKindOf<ZrEdAsynchronousDragger>(dragger);
}

ZrGePoint3d lastPointInWorld()
{
    ZrGePoint3d point = lastInputPoint();
    cvltw(point.data(), point.data());
    return point;
}

// Watchers of the input hear of drags that a prompt waits for.
void tellBegins()
{
    if (ZrEdImpInputPointManager* watchers = currentInputPointManager())
        watchers->sendNotification(&ZrEdInputContextReactor::beginDragSequence, watchers->promptString());
}

// The last argument is the way covered: a drag from (1, 1, 0) that ends at (4, 5, 0) reports (3,
// 4, 0).
void tellEnded(int status, const ZrGePoint3d& start)
{
    const ZrGePoint3d point = lastPointInWorld();
    if (ZrEdImpInputPointManager* watchers = currentInputPointManager())
        watchers->sendNotification(&ZrEdInputContextReactor::endDragSequence,
                                   getPromptStatusFromUDStatus(status, nullptr), point, point - start);
}
} // namespace

// Entry points

int dragger(int flags, const ZrDragCallback* sampler, SSet* set, int (*update)(long long), void (*draw)(),
            ZrEdDragStyle* style)
{
    // The wrappers call their function without a test for null, so their addresses are passed on
    // only where a function was given. They live on this stack, which is enough because start()
    // returns after the drag.
    const ZrDragCallbackIntC updater(update);
    const ZrDragCallbackVoidC drawer(draw);
    return dragger(flags, sampler, set, update ? &updater : nullptr, draw ? &drawer : nullptr, nullptr,
                   style);
}

int dragger(int flags, const ZrDragCallback* sampler, SSet* set, const ZrDragCallbackInt* update,
            const ZrDragCallbackVoid* draw, ZrRxObject* customData, ZrEdDragStyle* style, bool keepGraphics)
{
    ZrDragger* engine = curDragger();
    CallbackProxy callback(sampler, update);
    return engine ? engine->start(flags, draw, set, &callback, keepGraphics, customData, style) : NoDrag;
}

ZrDragger* curDragger()
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    return documents ? ZrDragger::of(documents->curDocument()) : nullptr;
}

[[maybe_unused]] static const bool isFound =
    setDragPictureFinder([]() -> DragPicture* { return curDragger(); });

void dragoff(bool erase)
{
    if (ZrDragger* engine = curDragger())
        engine->dragoff(erase);
}

// The engine

ZrDragger::ZrDragger() : m(std::make_unique<State>()) {}
ZrDragger::~ZrDragger() = default;

// The engine is a part of the document's globals, so each document has its own. Null comes back
// without a document or while it has no display, and callers have to test for it.
ZrDragger* ZrDragger::of(const ZrApDocument* document)
{
    const auto* imp = static_cast<const ZrApDocImpDocument*>(document);
    const ZrRgDoc* shown = imp ? imp->rgDoc() : nullptr;
    return shown && shown->display() ? &imp->globals()->part<ZrDragger>() : nullptr;
}

// The innermost drag is the last level. The list must not become empty, which is why dragpop()
// keeps the outermost level. Don't hold the reference across dragpop() or the unwinding in
// start(), which destroy levels.
ZrDragger::Level& ZrDragger::level() const
{
    return m->levels.back();
}
ZrEdDragger* ZrDragger::apiDragger() const
{
    return level().dragger;
}
SSet* ZrDragger::dragSet() const
{
    return level().set;
}
void ZrDragger::setDragSet(SSet* set)
{
    level().set = set;
    level().turned.clear();
    // What was hidden or redrawn for the old set comes back before the style manager learns of the
    // new one. That manager exists only from dragon() to dragoff().
    restoreHiddenEntities();
    level().keys.onDragSetChanged();
    if (level().styles)
        level().styles->setDragSet(set, level().dragger->dragStyle());
}
ZrEdDraggerKeyInputMonitor& ZrDragger::keyInputMonitor() const
{
    return level().keys;
}
void ZrDragger::forget(const IZrEdDraggerKeyHandler* handler)
{
    // dragpush() copies the keys into the inner level, so one handler can sit in several levels,
    // and more than once in one. It is taken out until no level knows it.
    for (Level& each : m->levels)
        while (each.keys.unregDraggerKeyHandler(handler)) {
        }
}
ZrGePoint3d ZrDragger::samplePoint() const
{
    return m->point;
}
ZrDbEntity* ZrDragger::dragEntity() const
{
    return level().entity;
}
void ZrDragger::setDragEntity(ZrDbEntity* entity)
{
    level().entity = entity;
}
void ZrDragger::enableSnapping(bool on)
{
    m->snapsToObjects = on;
}
bool ZrDragger::isSnappingEnabled() const
{
    // Without a dragger on this level the switch does not count, and snapping is on.
    return !level().dragger || m->snapsToObjects;
}

// Wraps the callbacks of a command in a dragger on the stack and sends it through the manager
// rather than straight to subDrag(), so that overrules of the manager take part. The manager then
// comes back to the engine of the current document.
int ZrDragger::start(int flags, const ZrDragCallbackVoid* draw, SSet* set, ZrEdDraggerCallback* callback,
                     bool keepGraphics, ZrRxObject* customData, const ZrEdDragStyle* style)
{
    ZrEdDragger dragger;
    dragger.setFlags(flags);
    dragger.setCallback(callback);
    dragger.setIdentifier(zredGetCurrentCmdStr());
    dragger.setCustomDragData(customData);
    if (style)
        dragger.setDragStyle(*style);

    // Taken before the drag, to notice afterwards whether nested levels were left behind.
    const std::size_t depth = m->levels.size();
    const ZrRolloverBlocker noHighlights;
    level().draw = flags & DragFlag::DrawnByCallback ? draw : nullptr;
    level().set = set;
    m->keepGraphics = keepGraphics;
    const int status = ZrEdDraggerManager::instance()->drag(ZrApDocImpManager::staticCurDocument(), &dragger);

    // A command that was unwound leaves its own drags open.
    if (m->levels.size() > depth) {
        // The levels go first, because dragoff() works on the innermost one and has to meet the
        // level this drag began on.
        m->levels.resize(depth);
        dragoff(true);
        level().dragger = nullptr;
    }
    level().keys.clear();
    return status;
}

// Runs a synchronous drag to its end. An asynchronous one is only begun here; its samples come
// through subDragProcessSample() and its end through finishAsynchronous().
int ZrDragger::subDrag(ZrEdDragger* dragger)
{
    if (!dragger || !dragger->callback())
        return NoDrag;
    begin(dragger);
    if (isAsynchronous(dragger)) {
        // Between samples the rest of the program must not see a drag running, so the value of
        // dragging is parked until the next sample or the end.
        m->suspended = std::exchange(dragging, short(0));
        return m->status;
    }
    while (dragging) {
        DragNotice::beginSample(dragger);
        // Drawing in process() may have left a status. It is then dealt with first, without asking
        // for input.
        if (m->status == NoChange) {
            m->status = doSample(dragger, m->point);
            // An unmoved pointer still needs a picture on the first turn and after a nested drag,
            // so no change is passed on as Normal.
            if (m->status == NoChange && (m->forceRedraw || level().interrupted))
                m->status = Normal;
        }
        process(dragger);
    }
    finish(dragger);
    return m->status;
}

void ZrDragger::begin(ZrEdDragger* dragger)
{
    m->point = {notSampled, notSampled, 0};
    m->flags = dragger->flags();
    level().dragger = dragger;
    if (isSetName(dragger->dragSelectionSet()))
        level().set = findSelectionSet(&dragger->dragSelectionSet());
    level().viewport = 0;
    level().place.reset();
    level().drawsEach = false;
    level().turned.clear();
    if (!isAsynchronous(dragger)) {
        m->start = lastPointInWorld();
        tellBegins();
    }
    DragNotice::beginDrag(dragger);
    tellObjects(ZrDb::kDragStart);

    // With DRAGMODE 2 or the flag, dragging starts before the first sample. Otherwise that sample
    // decides: unless it answers StartDragging, dragon() is not called and the answer can already
    // be the result of the drag.
    const bool atOnce = dragMode() == dragsAtOnce || m->flags & DragFlag::AtOnce;
    m->status = atOnce ? StartDragging : doSample(dragger, m->point);
    if (m->status == StartDragging)
        dragon();
    // The loop in subDrag() asks for input only when the status is NoChange, so StartDragging must
    // not stay behind.
    if (dragging)
        m->status = NoChange;
    while (m->status == StartDragging) // DRAGMODE 0: the input alone counts
        m->status = doSample(dragger, m->point);
    m->forceRedraw = true;
}

int ZrDragger::doSample(const ZrEdDragger* dragger, ZrGePoint3d& point)
{
    if (!dragger || !dragger->callback())
        return NoCallback;
    // Marks the next outer level, if dragpush() interrupted it, once a nested drag has asked for
    // input.
    if (m->levels.size() > 1 && m->levels.end()[-2].interrupted)
        m->levels.end()[-2].interrupted = 2;
    return dragger->callback()->sample(dragger, point);
}

int ZrDragger::subDragProcessSample(ZrEdDragger* dragger, const ZrGePoint3d& point)
{
    // A dragger that is no longer the current one on this level must not move its picture.
    if (level().dragger != dragger)
        return NoChange;
    dragging = m->suspended;
    // process() takes a zero in dragret for final input and would end the drag. It is set to 1 for
    // this sample and put back afterwards.
    const signed char answer = std::exchange(dragret, static_cast<signed char>(1));
    m->point = point;
    m->status = Normal;
    const int status = process(dragger);
    m->suspended = std::exchange(dragging, short(0));
    dragret = answer;
    return status;
}

// One sample: the end of the drag, or a new picture.
int ZrDragger::process(ZrEdDragger* dragger)
{
    // Kept aside because m->status is overwritten before drawing, which may set a status of its
    // own.
    const int sampled = m->status;
    level().interrupted = 0;
    m->forceRedraw = sampled != Normal && sampled != NoChange;

    // The input is final when dragret is zero. A Normal sample then turns dragging off and is
    // returned as it is, which also ends the loop in subDrag().
    if (!dragret || sampled == Cancelled) {
        if (sampled == StartDragging)
            return m->status = NoChange; // asked for together with a final input: go on
        dragoff(!m->keepGraphics);
        return sampled;
    }
    if (!dragging)
        return sampled;
    if (hasLeftForSheet()) {
        dragoff(true);
        return m->status = Cancelled;
    }
    dragging = 1;
    m->status = NoChange;
    if (changesPicture(sampled))
        drugdraw(dragger);
    // A status set while drawing wins: Normal from the sample and Cancelled from drugdraw() are
    // reported as Cancelled.
    const int reported = m->status != NoChange ? m->status : sampled;
    // If drawing has ended the drag, dragoff() has already sent this notice, and it must not be
    // sent twice.
    if (dragging)
        DragNotice::endSample(dragger, reported);
    return reported;
}

void ZrDragger::finish(ZrEdDragger* dragger)
{
    rgbrk = 0;
    // A drag that ends with nothing to report counts as a success, so the objects hear kDragEnd
    // and not kDragAbort.
    if (m->status == NoChange)
        m->status = Normal;
    DragNotice::endDrag(dragger, m->status);
    if (!isAsynchronous(dragger))
        tellEnded(m->status, m->start);
    tellObjects(m->status == Normal ? ZrDb::kDragEnd : ZrDb::kDragAbort);
    if (isSetName(dragger->dragSelectionSet()))
        level().set = nullptr; // its owner may free it now
    level().dragger = nullptr;
    level().draw = nullptr;
}

// A synchronous drag sees that dragging is off, and ends itself.
void ZrDragger::end()
{
    finishAsynchronous(Normal);
}
void ZrDragger::cancel()
{
    finishAsynchronous(Cancelled);
}

void ZrDragger::finishAsynchronous(int status)
{
    ZrEdDragger* dragger = level().dragger;
    m->status = status;
    // dragoff() does nothing while dragging is zero, so the parked value has to come back first,
    // or the picture and the styles would stay.
    if (dragger && isAsynchronous(dragger) && !dragging)
        dragging = m->suspended;
    dragoff(true);
    if (dragger && isAsynchronous(dragger))
        finish(dragger);
}

// Graphics

void ZrDragger::dragon()
{
    if (dragMode() == neverDrags)
        return;
    showUnlessTypedAhead(false);
    dragging = 1;
    level().interrupted = 0;
    level().styles = std::make_unique<ZrDragStyleManager>();
    level().styles->setDragSet(level().set, level().dragger->dragStyle());
}

void ZrDragger::restoreHiddenEntities()
{
    level().inWireframe.reset();
}

// Calling this again is harmless, since it returns once dragging is zero. The notice goes out
// first, while the styles and copies still exist.
void ZrDragger::dragoff(bool erase)
{
    if (!dragging)
        return;
    if (level().dragger)
        DragNotice::endSample(level().dragger, m->status);
    if (erase)
        dragclr();
    dragging = 0;
    level().interrupted = 0;
    level().dimensionGraphics.reset();
    restoreHiddenEntities();
    level().styles.reset();
    level().clones.clear();
    level().turned.clear();
}

// Nested drags

void ZrDragger::dragpush()
{
    if (dragging) {
        dragclr();
        level().dimensionGraphics.reset();
        // Remembers that this level has a drag to take up again. With dragging at zero the nested
        // drag can start on its own.
        level().interrupted = 1;
        dragging = 0;
    }
    const Level& outer = level();
    Level inner;
    // The inner level starts with what the outer one drags, but without its copies and styles. It
    // is complete before push_back(), after which level() means the inner one.
    inner.set = outer.set;
    inner.draw = outer.draw;
    inner.dragger = outer.dragger;
    inner.keys = outer.keys;
    m->levels.push_back(std::move(inner));
}

void ZrDragger::dragpop()
{
    // A nested drag that is still running keeps its level.
    if (dragging || m->levels.size() == 1)
        return;
    m->levels.pop_back();
    // Any value but zero keeps the loop of the outer drag going; process() sets it back to 1.
    if (level().interrupted)
        dragging = 2; // the next sample draws anew
}
