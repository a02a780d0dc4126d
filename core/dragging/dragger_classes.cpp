// Draggers, their callbacks and their reactors.
#include "base/listeners.h"
#include "database/ZrDbEntity.h"
#include "dragging/private/ZrEdDraggerImp.h"
#include "dragging/ZrDragger.h"
#include "runtime/ZrRxClass.h"

ZR_RX_CLASS(ZrEdDraggerManager, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDraggerManagerReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDragger, L"ZrRxObject", zrrxInstantiateClass<ZrEdDragger>)
ZR_RX_CLASS(ZrEdAsynchronousDragger, L"ZrEdDragger", zrrxInstantiateClass<ZrEdAsynchronousDragger>)
ZR_RX_CLASS(ZrEdDraggerReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdDraggerCallback, L"ZrRxObject", nullptr)

namespace
{
// Lists that live as long as the process: reactors of modules may leave late.
ListenerList<ZrEdDraggerReactor*>& reactors()
{
    // Shared by all draggers and documents: a reactor added through one dragger hears about the
    // drags of others too, and tells them apart by the dragger it is handed.
    static auto* list = new ListenerList<ZrEdDraggerReactor*>;
    return *list;
}
ListenerList<ZrEdDraggerManagerReactor*>& managerReactors()
{
    static auto* list = new ListenerList<ZrEdDraggerManagerReactor*>;
    return *list;
}

using Status = ZrEdJig::DragStatus;
// subDrag() casts this to Status when there is no engine or no dragger, so a caller can get it
// without any notice having been sent from there.
constexpr int noDrag = -15;
} // namespace

void initDraggerRxClasses()
{
    ZrEdDraggerManager::rxInit();
    ZrEdDraggerManagerReactor::rxInit();
    // Registered ahead of ZrEdAsynchronousDragger, which names this class as its parent.
    ZrEdDragger::rxInit();
    ZrEdAsynchronousDragger::rxInit();
    ZrEdDraggerReactor::rxInit();
    ZrEdDraggerCallback::rxInit();
}

void uninitDraggerRxClasses()
{
    // The asynchronous dragger's class is deleted before ZrEdDragger, so that no class is left
    // behind whose parent is already gone.
    for (ZrRxClass* type :
         {ZrEdDraggerManager::desc(), ZrEdDraggerManagerReactor::desc(), ZrEdAsynchronousDragger::desc(),
          ZrEdDragger::desc(), ZrEdDraggerReactor::desc(), ZrEdDraggerCallback::desc()})
        deleteZrRxClass(type);
}

// The manager

ZrEdDraggerManager* ZrEdDraggerManager::instance()
{
    // Created on the first call and not deleted here, so the pointer stays good for callers that
    // run late in the shutdown of the process.
    static auto* const manager = new ZrEdDraggerManager;
    return manager;
}

Status ZrEdDraggerManager::drag(const ZrApDocument* document, ZrEdDragger* dragger)
{
    return subDrag(document, dragger);
}

// Ties the dragger to the document before the engine runs, because draw(), cancel() and end() find
// their engine through that pointer. The dragger has to outlive the call: it is looked at again
// after the engine returns.
Status ZrEdDraggerManager::subDrag(const ZrApDocument* document, ZrEdDragger* dragger)
{
    ZrDragger* engine = ZrDragger::of(document);
    if (!engine || !dragger)
        return Status(noDrag);
    ZrEdDraggerImp& imp = ZrEdDraggerImp::getImp(*dragger);
    imp.document = document;
    const int status = engine->subDrag(dragger);
    // An asynchronous dragger keeps its document, since processSample() needs it to find the
    // engine for later points. For the others the drag is over here, and a later draw() answers
    // eNoDocument.
    if (!zrrxIsKindOf<ZrEdAsynchronousDragger>(dragger))
        imp.document = nullptr;
    return Status(status);
}

// Null when the document has no engine; otherwise whatever the engine holds as its dragger, which
// may come from a caller of drag().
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
void ZrEdDragger::setCallback(ZrEdDraggerCallback* callback)
{
    m_imp->callback = callback;
}
ZrEdDraggerCallback* ZrEdDragger::callback() const
{
    return m_imp->callback;
}

// Draws through the engine of the document that subDrag() stored, so it works only while that is
// set. Each obstacle has its own status: eInUse for a drawable that is no entity, eNoDocument
// outside a drag, eNothingThere without an engine.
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
    // Index 0 becomes item 1 and 4 becomes 5, while a negative index such as -1 passes unchanged
    // and so can't collide with a real item.
    const int item = index < 0 ? index : index + 1; // the engine counts from 1
    // The engine answers false only when rgbrk is set, which is why false is reported as a
    // cancelled drag and not as a drawing error.
    return engine->subDrawEntity(entity, item, zrrxIsKindOf<ZrEdAsynchronousDragger>(this))
               ? Zorv::eOk
               : Zorv::eCancelled;
}

// Does nothing when the document has no engine, so the caller gets no sign of whether a drag was
// there to cancel.
void ZrEdDragger::cancel()
{
    if (ZrDragger* engine = ZrDragger::of(m_imp->document))
        engine->cancel();
}
void ZrEdDragger::end()
{
    if (ZrDragger* engine = ZrDragger::of(m_imp->document))
        engine->end();
}

// Keeps one object per exact class: a second object of the same class replaces the first.
Zorv::ErrorStatus ZrEdDragger::setCustomDragData(ZrRxObject* data)
{
    if (!data)
        return Zorv::eNullObject;
    m_imp->customData[data->isA()] = data;
    return Zorv::eOk;
}
// Looks for the class that isA() gave when the data was set. Asking for a base class doesn't find
// an object of a derived one.
ZrRxObject* ZrEdDragger::customDragData(const ZrRxClass* type) const
{
    const auto found = m_imp->customData.find(type);
    return found == m_imp->customData.end() ? nullptr : found->second;
}

// A null reactor is dropped here, because the notices below call through each list entry without a
// check.
void ZrEdDragger::addReactor(ZrEdDraggerReactor* reactor)
{
    if (reactor)
        reactors().add(reactor);
}
void ZrEdDragger::removeReactor(ZrEdDraggerReactor* reactor)
{
    reactors().remove(reactor);
}

// Feeds one point to a drag that was started earlier with this dragger. Without an engine it
// answers Cancelled, not the noDrag value that drag() gives.
Status ZrEdAsynchronousDragger::processSample(const ZrGePoint3d& point)
{
    ZrDragger* engine = ZrDragger::of(document());
    return engine ? Status(engine->subDragProcessSample(this, point)) : Status::Cancelled;
}

// Callbacks: without a step of their own they report no change, and drag plain copies

Status ZrEdDraggerCallback::sample(const ZrEdDragger* dragger, ZrGePoint3d& point)
{
    return subSample(dragger, point);
}
ZrDbEntity* ZrEdDraggerCallback::cloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index)
{
    return subCloneEntity(dragger, entity, index);
}
Status ZrEdDraggerCallback::updateEntity(const ZrEdDragger* dragger, ZrDbEntity* entity, int index)
{
    return subUpdateEntity(dragger, entity, index);
}
Zorv::ErrorStatus ZrEdDraggerCallback::drawEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity,
                                                  int index)
{
    return subDrawEntity(dragger, entity, index);
}

// Leaves the point as the caller passed it, in keeping with the answer that nothing changed.
Status ZrEdDraggerCallback::subSample(const ZrEdDragger*, ZrGePoint3d&)
{
    return Status::Unchanged;
}
// Gives null for a null entity and also when the clone is no entity, so callers must be ready for
// an item without a copy.
ZrDbEntity* ZrEdDraggerCallback::subCloneEntity(const ZrEdDragger*, const ZrDbEntity* entity, int)
{
    return entity ? ZrDbEntity::cast(entity->clone()) : nullptr;
}
Status ZrEdDraggerCallback::subUpdateEntity(const ZrEdDragger*, ZrDbEntity*, int)
{
    return Status::Unchanged;
}
// Goes back to the dragger's own draw(), so the statuses of that method, such as eCancelled after
// a break, reach the caller unchanged.
Zorv::ErrorStatus ZrEdDraggerCallback::subDrawEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity,
                                                     int index)
{
    return dragger && entity ? dragger->draw(entity, index) : Zorv::eBadArgument;
}

// Notices: the manager hears the start first and the end last

void DragNotice::beginDrag(ZrEdDragger* dragger)
{
    // The document is read from the dragger while notifying, so this must run after subDrag() has
    // stored it.
    managerReactors().notify([&](auto* reactor) { reactor->beginDrag(dragger->document(), dragger); });
    reactors().notify([&](auto* reactor) { reactor->beginDrag(dragger); });
}
void DragNotice::endDrag(ZrEdDragger* dragger, int status)
{
    reactors().notify([&](auto* reactor) { reactor->endDrag(dragger, Status(status)); });
    // Has to be sent before the engine returns to subDrag(), which clears the document of an
    // ordinary dragger; afterwards the manager's reactors would be told a null document.
    managerReactors().notify(
        [&](auto* reactor) { reactor->endDrag(dragger->document(), dragger, Status(status)); });
}
void DragNotice::beginSample(ZrEdDragger* dragger)
{
    reactors().notify([&](auto* reactor) { reactor->beginSample(dragger); });
}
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
