/*
 * Owns the tools that are shown for entities and ends them when one of their entities is erased or
 * its drawing is forgotten. A tool is made by the factory set for its type and then tied to
 * entities with append; until then erasing an entity doesn't touch it. One reactor serves all
 * tools: it is put on an entity with the first tool that names it and taken off after the last.
 */
#include "gizmos/ZrDbEntToolManagerPE.h"

#include <algorithm>
#include <utility>

#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(ZrDbEntToolManagerPE, L"ZrRxObject", nullptr)

using Manager = ZrDbEntToolManagerPE;

template <class Test> void Manager::destroyWhere(Test test)
{
    // Gathered first, because destroy erases from m_tools and would upset a loop over it.
    std::vector<ZrTmTool*> ending;
    for (const Tool& each : m_tools)
        if (std::ranges::any_of(each.entities, test))
            ending.push_back(each.tool.get());
    for (ZrTmTool* const tool : ending)
        destroy(tool);
}

class Manager::Watcher : public ZrDbEntityReactor
{
public:
    explicit Watcher(Manager& manager) : m_manager(manager) {}
    void erased(const ZrDbObject* object, bool isErasing) override
    {
        // With isErasing false nothing happens: tools that have ended aren't brought back.
        if (isErasing)
            m_manager.destroyWhere([gone = object->objectId()](ZrDbObjectId id) { return id == gone; });
    }

private:
    Manager& m_manager;
};

Manager::ZrDbEntToolManagerPE() : m_watcher(std::make_unique<Watcher>(*this)) {}
Manager::~ZrDbEntToolManagerPE() = default;

Manager& Manager::instance()
{
    static Manager* only = nullptr; // classes end late
    if (!only) {
        // Made with new and never deleted, so that no static destructor takes it away while the
        // class descriptor still points to it.
        only = new Manager;
        ZrDbEntity::desc()->addX(desc(), only);
    }
    return *only;
}

void Manager::setFactory(EntManipType type, Factory factory)
{
    m_factories[type] = std::move(factory);
}

ZrTmTool* Manager::create(const ZrDbEntity& entity, EntManipType type)
{
    const auto factory = m_factories.find(type);
    // A missing factory, an empty one and one that refuses the entity all give null, and then
    // nothing is stored.
    std::unique_ptr<ZrTmTool> made =
        factory == m_factories.end() || !factory->second ? nullptr : factory->second(entity);
    // The returned pointer outlasts growth of m_tools, since the vector moves the owner and not
    // the tool itself.
    return made ? m_tools.emplace_back(Tool{type, std::move(made), {}}).tool.get() : nullptr;
}

std::vector<Manager::Tool>::iterator Manager::find(const ZrTmTool* tool)
{
    return std::ranges::find_if(m_tools, [&](const Tool& each) { return each.tool.get() == tool; });
}

void Manager::unwatchUnused(const std::vector<ZrDbObjectId>& entities)
{
    // Call this after the lists have changed: an id that a tool still names keeps its reactor.
    for (const ZrDbObjectId id : entities)
        if (std::ranges::none_of(m_tools,
                                 [&](const Tool& each) { return std::ranges::count(each.entities, id); }))
            ZrDbObject::removeReactor(id, m_watcher.get());
}

void Manager::destroy(ZrTmTool* tool)
{
    const auto found = find(tool);
    // A pointer that isn't listed is compared but not followed, so ending a tool twice does
    // nothing.
    if (found == m_tools.end())
        return;
    // Taken out of the list before it is hidden, so that calls coming back from hide no longer
    // find it; the local variable keeps it alive until the end.
    const Tool ended = std::move(*found);
    m_tools.erase(found);
    ended.tool->hide(); // in its destructor it would no longer hear of that
    unwatchUnused(ended.entities);
}

bool Manager::append(const ZrDbEntity& entity, ZrTmTool* tool)
{
    const ZrDbObjectId id = entity.objectId();
    const auto found = find(tool);
    if (id.isNull() || found == m_tools.end())
        return false;
    // An entity has at most one tool of each type. Appending the same tool again succeeds without
    // a second entry, another one is refused.
    if (const ZrTmTool* const other = getTool(entity, found->type))
        return other == tool;
    // Asked before the id is added; afterwards it would be true each time and the reactor would
    // never be put on.
    const bool isWatched =
        std::ranges::any_of(m_tools, [&](const Tool& each) { return std::ranges::count(each.entities, id); });
    if (!isWatched)
        ZrDbObject::addReactor(id, m_watcher.get());
    found->entities.push_back(id);
    return true;
}

bool Manager::remove(const ZrDbEntity& entity, ZrTmTool* tool)
{
    const auto found = find(tool);
    if (found == m_tools.end() || std::erase(found->entities, entity.objectId()) == 0)
        return false;
    unwatchUnused({entity.objectId()});
    return true;
}

ZrTmTool* Manager::getTool(const ZrDbEntity& entity, EntManipType type) const
{
    const auto found = std::ranges::find_if(m_tools, [&](const Tool& each) {
        return each.type == type && std::ranges::count(each.entities, entity.objectId());
    });
    return found == m_tools.end() ? nullptr : found->tool.get();
}

void Manager::forget(const ZrDbDatabase* drawing)
{
    destroyWhere([drawing](ZrDbObjectId id) { return id.database() == drawing; });
}

// The variable exists for its initializer, which registers the callback when the program loads.
[[maybe_unused]] static const bool forgets =
    onForgetDrawing([](ZrApDocImpDocument* document) { Manager::instance().forget(document->database()); });
