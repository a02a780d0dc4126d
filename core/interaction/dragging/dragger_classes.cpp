// Draggers, their callbacks and their reactors.
#include "base/listeners.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpatialFilter.h"
#include "dragging/private/ZrEdDraggerImp.h"
#include "dragging/ZrDragger.h"
#include "runtime/ZrRxClass.h"

// Of these classes, only the two draggers name a function that makes instances.
ZR_RX_CLASS(ZrEdDraggerManager, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDraggerManagerOverrule, L"ZrRxOverrule", nullptr)
ZR_RX_CLASS(ZrEdDraggerManagerReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDragger, L"ZrRxObject", zrrxInstantiateClass<ZrEdDragger>)
ZR_RX_CLASS(ZrEdAsynchronousDragger, L"ZrEdDragger", zrrxInstantiateClass<ZrEdAsynchronousDragger>)
ZR_RX_CLASS(ZrEdDraggerReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDraggerCallback, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDraggerCallbackOverrule, L"ZrRxOverrule", nullptr)

namespace
{
// Lists that live as long as the process: reactors of modules may leave late.
ListenerList<ZrEdDraggerReactor*>& reactors()
{
    static auto* list = new ListenerList<ZrEdDraggerReactor*>;
    return *list;
}
ListenerList<ZrEdDraggerManagerReactor*>& managerReactors()
{
    static auto* list = new ListenerList<ZrEdDraggerManagerReactor*>;
    return *list;
}

using Status = ZrEdJig::DragStatus;
constexpr int noDrag = -15;

// The overrule that is asked first, while the line lives.
template <class Overrule> Overrule* firstOf(const ZrRxOverruleLine& line)
{
    return Overrule::cast(line.first());
}
} // namespace

// ZrEdDragger comes before ZrEdAsynchronousDragger, which names it as its parent.
void initDraggerRxClasses()
{
    ZrEdDraggerManager::rxInit();
    ZrEdDraggerManagerOverrule::rxInit();
    ZrEdDraggerManagerReactor::rxInit();
    ZrEdDragger::rxInit();
    ZrEdAsynchronousDragger::rxInit();
    ZrEdDraggerReactor::rxInit();
    ZrEdDraggerCallback::rxInit();
    ZrEdDraggerCallbackOverrule::rxInit();
}

void uninitDraggerRxClasses()
{
    // Here the asynchronous dragger goes before ZrEdDragger, so that no class loses its parent
    // while it still exists.
    for (ZrRxClass* type :
         {ZrEdDraggerManager::desc(), ZrEdDraggerManagerOverrule::desc(), ZrEdDraggerManagerReactor::desc(),
          ZrEdAsynchronousDragger::desc(), ZrEdDragger::desc(), ZrEdDraggerReactor::desc(),
          ZrEdDraggerCallback::desc(), ZrEdDraggerCallbackOverrule::desc()})
        deleteZrRxClass(type);
}

// The manager

ZrEdDraggerManager* ZrEdDraggerManager::instance()
{
    // Made at the first call and not deleted, so it can still be used while the process shuts
    // down.
    static auto* const manager = new ZrEdDraggerManager;
    return manager;
}

// The way into a drag that overrules can change. The first overrule gets the call and decides
// whether it goes on; without one the manager's own step runs at once.
Status ZrEdDraggerManager::drag(const ZrApDocument* document, ZrEdDragger* dragger)
{
    // A named local, because the overrule found through the line is good only while the line
    // lives, and that has to cover the whole drag.
    const ZrRxOverruleLine line(this, ZrEdDraggerManagerOverrule::desc());
    if (auto* const first = firstOf<ZrEdDraggerManagerOverrule>(line))
        return first->drag(this, document, dragger);
    return subDrag(document, dragger);
}

// Passes the call along the line. With overrules A and B, A hands over to B, and B, having no next
// one, calls subDrag(). Calling drag() there instead would start again at A without end. An
// overrule that does not call this base version keeps the drag from happening.
Status ZrEdDraggerManagerOverrule::drag(ZrEdDraggerManager* manager, const ZrApDocument* document,
                                        ZrEdDragger* dragger)
{
    if (auto* const other = cast(next()))
        return other->drag(manager, document, dragger);
    return manager->subDrag(document, dragger);
}

Status ZrEdDraggerManager::subDrag(const ZrApDocument* document, ZrEdDragger* dragger)
{
    ZrDragger* engine = ZrDragger::of(document);
    if (!engine || !dragger)
        return Status(noDrag);
    ZrEdDraggerImp& imp = ZrEdDraggerImp::getImp(*dragger);
    // Has to be set before the engine starts: draw(), cloneEntity(), cancel() and end() find their
    // engine through the document, and callbacks use them during the drag.
    imp.document = document;
    const int status = engine->subDrag(dragger);
    // An asynchronous drag goes on after this return and still needs its document. finish() clears
    // it at the end.
    if (!zrrxIsKindOf<ZrEdAsynchronousDragger>(dragger))
        imp.document = nullptr;
    return Status(status);
}

// Null means that the document has no engine, or that no dragger is at work on its innermost
// level.
ZrEdDragger* ZrEdDraggerManager::currentDragger(const ZrApDocument* document) const
{
    const ZrDragger* engine = ZrDragger::of(document);
    return engine ? engine->apiDragger() : nullptr;
}

void ZrEdDraggerManager::addReactor(ZrEdDraggerManagerReactor* reactor)
{
    if (reactor)
        managerReactors().add(reactor);
}
void ZrEdDraggerManager::removeReactor(ZrEdDraggerManagerReactor* reactor)
{
    managerReactors().remove(reactor);
}

// Draggers

ZrEdDragger::ZrEdDragger() : m_imp(std::make_unique<ZrEdDraggerImp>()) {}
ZrEdDragger::~ZrEdDragger() = default;

void ZrEdDragger::setIdentifier(const ZrString& text)
{
    m_imp->identifier = text;
}
const ZrString& ZrEdDragger::identifier() const
{
    return m_imp->identifier;
}
const ZrApDocument* ZrEdDragger::document() const
{
    return m_imp->document;
}
void ZrEdDragger::setDragSelectionSet(const zds_name& set)
{
    m_imp->dragSet = set;
}
const zds_name& ZrEdDragger::dragSelectionSet() const
{
    return m_imp->dragSet;
}
void ZrEdDragger::setFlags(int flags)
{
    m_imp->flags = flags;
}
int ZrEdDragger::flags() const
{
    return m_imp->flags;
}
void ZrEdDragger::setDragStyle(const ZrEdDragStyle& style)
{
    m_imp->style = style;
}
const ZrEdDragStyle& ZrEdDragger::dragStyle() const
{
    return m_imp->style;
}
// The callback has to stay alive as long as the drag. Without one the engine refuses the drag with
// NoDrag.
void ZrEdDragger::setCallback(ZrEdDraggerCallback* callback)
{
    m_imp->callback = callback;
}
ZrEdDraggerCallback* ZrEdDragger::callback() const
{
    return m_imp->callback;
}

// Draws one entity into the picture of the running drag. It works only between the start and the
// end of a drag, since the document is unknown otherwise, and reports eCancelled when the engine
// did not finish the drawing.
Zorv::ErrorStatus ZrEdDragger::draw(const ZrGiDrawable* drawable, int index) const
{
    auto* entity = ZrDbEntity::cast(drawable);
    if (!entity)
        return Zorv::eInUse;
    if (!m_imp->document)
        return Zorv::eNoDocument;
    ZrDragger* engine = ZrDragger::of(m_imp->document);
    if (!engine)
        return Zorv::eNothingThere;
    // Index 0 becomes 1 and 4 becomes 5, while a negative index is passed on as it is.
    const int item = index < 0 ? index : index + 1; // the engine counts from 1
    return engine->subDrawEntity(entity, item, zrrxIsKindOf<ZrEdAsynchronousDragger>(this))
               ? Zorv::eOk
               : Zorv::eCancelled;
}

// The index goes to the engine unshifted here, unlike in draw(). On the early returns clone is
// left as the caller had it.
Zorv::ErrorStatus ZrEdDragger::cloneEntity(const ZrDbEntity* entity, ZrDbEntity*& clone, int index) const
{
    if (!entity)
        return Zorv::eNullObject;
    if (!m_imp->document)
        return Zorv::eNoDocument;
    ZrDragger* const engine = ZrDragger::of(m_imp->document);
    return engine ? engine->subCloneEntity(entity, clone, index) : Zorv::eNothingThere;
}

void ZrEdDragger::cancel()
{
    finish(&ZrDragger::cancel);
}
void ZrEdDragger::end()
{
    finish(&ZrDragger::end);
}
// Shared by cancel() and end(), which differ only in the engine's method they name. Without a
// document there is no drag to finish, and nothing happens.
void ZrEdDragger::finish(void (ZrDragger::*how)())
{
    ZrDragger* const engine = m_imp->document ? ZrDragger::of(m_imp->document) : nullptr;
    if (!engine)
        return;
    (engine->*how)();
    // A synchronous drag is still inside subDrag() of the manager, which clears the document when
    // the loop has ended. Here nobody else would do it, and a later call would reach a drag that
    // is over.
    if (zrrxIsKindOf<ZrEdAsynchronousDragger>(this))
        m_imp->document = nullptr;
}

// ZrDragger::start() calls this with null when a command has no data and ignores the status, so
// null must stay harmless.
Zorv::ErrorStatus ZrEdDragger::setCustomDragData(ZrRxObject* data)
{
    if (!data)
        return Zorv::eNullObject;
    if (!data->isA())
        return Zorv::eKeyNotFound;
    // The class is the key, so a second object of the same class takes the place of the first. The
    // dragger keeps just the pointer.
    m_imp->customData[data->isA()] = data;
    return Zorv::eOk;
}
ZrRxObject* ZrEdDragger::customDragData(const ZrRxClass* type) const
{
    // The search is for the exact class: asking for a base class does not find an object stored
    // under a derived one.
    const auto found = m_imp->customData.find(type);
    return found == m_imp->customData.end() ? nullptr : found->second;
}

void ZrEdDragger::addReactor(ZrEdDraggerReactor* reactor)
{
    if (reactor)
        reactors().add(reactor);
}
void ZrEdDragger::removeReactor(ZrEdDraggerReactor* reactor)
{
    reactors().remove(reactor);
}

// Hands one point to the engine, which runs a single turn of the loop for it. After end() or
// cancel() the document is gone, and the answer is Cancelled.
Status ZrEdAsynchronousDragger::processSample(const ZrGePoint3d& point)
{
    ZrDragger* engine = document() ? ZrDragger::of(document()) : nullptr;
    return engine ? Status(engine->subDragProcessSample(this, point)) : Status::Cancelled;
}

Zorv::ErrorStatus ZrEdAsynchronousDragger::setEntityDragStyle(const ZrDbObjectId& entity,
                                                              const ZrEdDragStyle& style)
{
    if (!document())
        return Zorv::eNoDocument;
    ZrDragger* const engine = ZrDragger::of(document());
    // eNoDocument means that no drag is under way; eBadArgument here means that the document has
    // no engine to ask.
    return engine ? engine->setEntityDragStyle(entity, style) : Zorv::eBadArgument;
}

// Callbacks: without a step of their own they report no change, and drag plain copies

Status ZrEdDraggerCallback::sample(const ZrEdDragger* dragger, ZrGePoint3d& point)
{
    // The four steps of a callback, sample, clone, update and draw, go the same way as a drag of
    // the manager: first overrule, then the rest of the line, then the callback's own sub method.
    const ZrRxOverruleLine line(this, ZrEdDraggerCallbackOverrule::desc());
    if (auto* const first = firstOf<ZrEdDraggerCallbackOverrule>(line))
        return first->sample(this, dragger, point);
    return subSample(dragger, point);
}
Status ZrEdDraggerCallbackOverrule::sample(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                           ZrGePoint3d& point)
{
    if (auto* const other = cast(next()))
        return other->sample(callback, dragger, point);
    // The point is passed by reference down the whole line, so an overrule can change it before or
    // after this call and the engine sees the result.
    return callback->subSample(dragger, point);
}

ZrDbEntity* ZrEdDraggerCallback::cloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index)
{
    const ZrRxOverruleLine line(this, ZrEdDraggerCallbackOverrule::desc());
    if (auto* const first = firstOf<ZrEdDraggerCallbackOverrule>(line))
        return first->cloneEntity(this, dragger, entity, index);
    return subCloneEntity(dragger, entity, index);
}
ZrDbEntity* ZrEdDraggerCallbackOverrule::cloneEntity(ZrEdDraggerCallback* callback,
                                                     const ZrEdDragger* dragger, const ZrDbEntity* entity,
                                                     int index)
{
    if (auto* const other = cast(next()))
        return other->cloneEntity(callback, dragger, entity, index);
    // Ends at the step of the callback that was passed in, since one overrule may serve many
    // callbacks and keeps none of them.
    return callback->subCloneEntity(dragger, entity, index);
}

// The engine should call this and not subUpdateEntity(), or overrules would be passed over.
Status ZrEdDraggerCallback::updateEntity(const ZrEdDragger* dragger, ZrDbEntity* entity, int index)
{
    const ZrRxOverruleLine line(this, ZrEdDraggerCallbackOverrule::desc());
    if (auto* const first = firstOf<ZrEdDraggerCallbackOverrule>(line))
        return first->updateEntity(this, dragger, entity, index);
    return subUpdateEntity(dragger, entity, index);
}
Status ZrEdDraggerCallbackOverrule::updateEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                                 ZrDbEntity* entity, int index)
{
    if (auto* const other = cast(next()))
        return other->updateEntity(callback, dragger, entity, index);
    return callback->subUpdateEntity(dragger, entity, index);
}

Zorv::ErrorStatus ZrEdDraggerCallback::drawEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity,
                                                  int index)
{
    const ZrRxOverruleLine line(this, ZrEdDraggerCallbackOverrule::desc());
    if (auto* const first = firstOf<ZrEdDraggerCallbackOverrule>(line))
        return first->drawEntity(this, dragger, entity, index);
    return subDrawEntity(dragger, entity, index);
}
Zorv::ErrorStatus ZrEdDraggerCallbackOverrule::drawEntity(ZrEdDraggerCallback* callback,
                                                          const ZrEdDragger* dragger,
                                                          const ZrDbEntity* entity, int index)
{
    if (auto* const other = cast(next()))
        return other->drawEntity(callback, dragger, entity, index);
    return callback->subDrawEntity(dragger, entity, index);
}

Status ZrEdDraggerCallback::subSample(const ZrEdDragger*, ZrGePoint3d&)
{
    return Status::Unchanged;
}
ZrDbEntity* ZrEdDraggerCallback::subCloneEntity(const ZrEdDragger*, const ZrDbEntity* entity, int)
{
    // Null, for a missing entity or a failed clone, is handed on, so callers have to test the
    // result.
    ZrDbEntity* const copy = entity ? ZrDbEntity::cast(entity->clone()) : nullptr;
    if (copy)
        zrdbCutLike(*copy, *entity);
    return copy;
}
Status ZrEdDraggerCallback::subUpdateEntity(const ZrEdDragger*, ZrDbEntity*, int)
{
    return Status::Unchanged;
}
// Goes back to the dragger, whose draw() finds the engine. A callback that draws something else in
// place of the entity can call the same method with its own.
Zorv::ErrorStatus ZrEdDraggerCallback::subDrawEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity,
                                                     int index)
{
    return dragger && entity ? dragger->draw(entity, index) : Zorv::eBadArgument;
}

// Notices: the manager hears the start first and the end last

void DragNotice::beginDrag(ZrEdDragger* dragger)
{
    managerReactors().notify([&](auto* reactor) { reactor->beginDrag(dragger->document(), dragger); });
    reactors().notify([&](auto* reactor) { reactor->beginDrag(dragger); });
}
void DragNotice::endDrag(ZrEdDragger* dragger, int status)
{
    // The reverse of beginDrag(), so that the notices of the manager enclose those of the dragger.
    // The document is still set at this point, because it is cleared after the engine has
    // finished.
    reactors().notify([&](auto* reactor) { reactor->endDrag(dragger, Status(status)); });
    managerReactors().notify(
        [&](auto* reactor) { reactor->endDrag(dragger->document(), dragger, Status(status)); });
}
// Samples and items are reported to the reactors of draggers alone; those of the manager hear just
// the start and the end of a drag.
void DragNotice::beginSample(ZrEdDragger* dragger)
{
    reactors().notify([&](auto* reactor) { reactor->beginSample(dragger); });
}
// Comes from process() while the drag goes on, and from dragoff() when it stops.
void DragNotice::endSample(ZrEdDragger* dragger, int status)
{
    reactors().notify([&](auto* reactor) { reactor->endSample(dragger, Status(status)); });
}
void DragNotice::beginProcessItem(ZrEdDragger* dragger, int index)
{
    reactors().notify([&](auto* reactor) { reactor->beginProcessItem(dragger, index); });
}
void DragNotice::endProcessItem(ZrEdDragger* dragger, int index, int status)
{
    reactors().notify([&](auto* reactor) { reactor->endProcessItem(dragger, index, Status(status)); });
}
