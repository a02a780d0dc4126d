/*
 * Decides which viewports drawing goes to; the list itself is in outputState(). It can be changed
 * for a while by a push and pop of copies, kept per document, by GenerationListScope, or by
 * OneViewport, which swaps only the drawn span. Each has to be undone in reverse order.
 */
#include "viewports/generation_list.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "regeneration/private/output_state.h"
#include "viewports/ZrViewport.h"

std::vector<ZrViewport*> allViewports()
{
    std::vector<ZrViewport*> all;
    for (ZrViewport* each = windlist; each; each = each->next())
        all.push_back(each);
    return all;
}

namespace
{
// What the pushes of one document have set aside.
struct GenerationStack {
    std::vector<std::vector<ZrViewport*>> lists;
};

// Null without a document; a push or pop then does nothing.
GenerationStack* stack()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<GenerationStack>() : nullptr;
}

std::vector<ZrViewport*> currentViewport()
{
    ZrViewport* const current = GetCurVP();
    return current ? std::vector{current} : std::vector<ZrViewport*>();
}

} // namespace

void setGenerationList()
{
    // A drag keeps the list it has.
    if (!dragging)
        setGenerationList(allViewports());
}

void setGenerationList(const std::vector<ZrViewport*>& viewports)
{
    outputState().viewports.set(viewports);
}

std::span<ZrViewport* const> generationList()
{
    return outputState().viewports.drawn();
}

std::vector<ZrViewport*> generationViewports()
{
    const std::span<ZrViewport* const> drawn = generationList();
    // A copy, because the span only refers to a list that may change.
    return {drawn.begin(), drawn.end()};
}

void pushGenerationList()
{
    if (GenerationStack* const saved = stack())
        saved->lists.push_back(generationViewports());
}

void popGenerationList()
{
    GenerationStack* const saved = stack();
    if (!saved || saved->lists.empty())
        return;
    const std::vector<ZrViewport*> before = std::move(saved->lists.back());
    saved->lists.pop_back();
    setGenerationList(before);
}

namespace
{
std::vector<ZrViewport*> named(GenerationListScope::Viewports viewports)
{
    switch (viewports) {
    // Empty, not a list with a null in it, if no viewport is current.
    case GenerationListScope::Viewports::Current: return currentViewport();
    case GenerationListScope::Viewports::All: return allViewports();
    default: return generationViewports();
    }
}
} // namespace

GenerationListScope::GenerationListScope(Viewports viewports) : GenerationListScope(named(viewports)) {}

GenerationListScope::GenerationListScope(const std::vector<ZrViewport*>& viewports)
    : m_before(outputState().viewports.push(viewports)), m_globals(GetDocGlobals())
{
}

GenerationListScope::~GenerationListScope()
{
    // If another document has become current meanwhile, the old list isn't put back, since it
    // belongs to the former one.
    if (m_globals == GetDocGlobals())
        outputState().viewports.pop(m_before);
}

// The span points at m_viewport inside this object, so that member must be declared before
// m_before, and the object can't be copied.
OneViewport::OneViewport(ZrViewport* viewport)
    : m_viewport(viewport), m_list(outputState().viewports), m_before(m_list.draw({&m_viewport, 1}))
{
}

OneViewport::~OneViewport()
{
    m_list.draw(m_before);
}
