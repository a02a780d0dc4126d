#include <algorithm>
#include <optional>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/machine.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "modeler/solid.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/solid_commands.h"

namespace
{

using Solids = std::vector<ZrDbObjectId>;

bool isSolid(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity);
    return solid && !solid->isNull();
}

// None: cancelled, or fewer than asked for.
std::optional<Solids> askSolids(unsigned question, int least)
{
    ZrEntitySelectorPrompts prompts;
    if (question)
        prompts.firstPrompt = rcCoreMsg(question);
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) < 1)
        return {};
    Solids solids;
    for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
        if (isSolid(each.entity))
            solids.push_back(each.entity);
    if (static_cast<int>(solids.size()) >= least)
        return solids;
    if (muttering())
        least == 1 ? aprint(rcCoreMsg(Message::SelectOneSolid))
                   : aprintf(rcCoreMsg(Message::SelectMoreSolids), least);
    return {};
}

zr::SharedShape shapeOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity);
    return solid ? solid->shape() : nullptr;
}

// Shapes are combined first; the drawing changes when all has worked.
class Combining
{
public:
    explicit Combining(zr::SharedShape first) : m_shape(std::move(first)) {}

    bool with(zr::Combination how, const zr::SharedShape& other)
    {
        if (!m_shape)
            return true; // nothing stays nothing, and is cut by nothing
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        m_status = Zorv::eModuleMissing;
        if (!kernel)
            return false;
        const zr::ShapeResult result = kernel->combined(how, m_shape, other);
        m_status = result.status == Zorv::eNothingThere ? Zorv::eOk : result.status;
        m_shape = result.shape;
        return m_status == Zorv::eOk && !usrbrk();
    }
    bool withAll(zr::Combination how, const Solids& solids)
    {
        return std::ranges::all_of(solids, [&](ZrDbObjectId id) { return with(how, shapeOf(id)); });
    }

    const zr::SharedShape& shape() const { return m_shape; }
    void reportFailure() const
    {
        if (muttering() && m_status != Zorv::eOk)
            aprintf(rcCoreMsg(Message::CannotCombine), zorvErrorStatusText(m_status));
    }

private:
    zr::SharedShape m_shape;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};

// The first solid gets the shape, or goes when there is none; those that went into it go.
void finish(const zr::SharedShape& shape, const Solids& kept, const Solids& consumed, unsigned whenEmpty)
{
    const auto erase = [](ZrDbObjectId id) {
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
    };
    if (const ZrDbObjectPointer<ZrDb3dSolid> first(kept.front(), ZrDb::kForWrite); first && shape)
        first->setShape(shape);
    if (!shape) {
        erase(kept.front());
        if (muttering())
            aprint(rcCoreMsg(whenEmpty));
    }
    std::for_each(kept.begin() + 1, kept.end(), erase);
    std::ranges::for_each(consumed, erase);
}

void combineAll(zr::Combination how)
{
    const auto solids = askSolids(0, 2);
    if (!solids)
        return;
    Combining combining(shapeOf(solids->front()));
    if (!combining.withAll(how, {solids->begin() + 1, solids->end()}))
        return combining.reportFailure();
    finish(combining.shape(), *solids, {}, Message::NothingInCommon);
}

} // namespace

void unionCommand()
{
    combineAll(zr::Combination::Unite);
}

void intersectCommand()
{
    combineAll(zr::Combination::Intersect);
}

// Both sets become one solid each. What was selected twice is kept.
void subtractCommand()
{
    const auto bases = askSolids(Message::AskSolidsToKeep, 1);
    auto tools = bases ? askSolids(Message::AskSolidsToSubtract, 1) : std::nullopt;
    if (!tools)
        return;
    std::erase_if(*tools, [&](ZrDbObjectId id) { return std::ranges::find(*bases, id) != bases->end(); });
    if (tools->empty()) {
        aprint(rcCoreMsg(Message::SelectOneSolid));
        return;
    }

    Combining combining(shapeOf(bases->front()));
    if (!combining.withAll(zr::Combination::Unite, {bases->begin() + 1, bases->end()}) ||
        !combining.withAll(zr::Combination::Subtract, *tools))
        return combining.reportFailure();
    finish(combining.shape(), *bases, *tools, Message::NothingIsLeft);
}
