/*
 * Gathers edges click by click, with one entry per body in m_bodies, until something other than a
 * click ends the question. Each click goes through taken(), which finds the edge and, while
 * m_takesChains is set, those that go on from it; add() then files them under their body.
 * askChains() merely switches that flag and asks again, so edges picked earlier stay. sources()
 * turns the entries into parts of a recipe.
 */
#include "surfaceediting/private/picked_edges.h"

#include <algorithm>

#include "application/say.h"
#include "modeler/mesh.h"
#include "questions/questions.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/edge_preview.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"

Answer PickedEdges::ask(unsigned question)
{
    // The preview asks taken() just as the click does, so it gets the very edges that a click
    // there would add.
    const EdgePreview preview([this](const EntityPick& under) { return taken(under); });
    for (;;) {
        EntityPick pick;
        const Answer answer = askObject(question, pick, {.needsPlace = hasSeveralEdges});
        if (!answer.isGiven())
            return answer;
        const auto [body, edges] = taken(pick);
        edges.empty() ? say(Message::NoEdgeHere) : add(body, edges);
    }
}

Answer PickedEdges::askChains(unsigned question)
{
    for (;;) {
        const Answer answer = ask(question);
        if (!answer.is(L"CHain") && !answer.is(L"Edges"))
            return answer;
        m_takesChains = answer.is(L"CHain");
    }
}

// Round meshes have corners everywhere.
static std::vector<int> chainAt(const PickedPart& edge)
{
    const bool isOfMesh = edge.solid.objectClass()->isDerivedFrom(ZrDbSubDMesh::desc());
    const zr::SharedShape shape = zr::shapeOfSource(edge.solid);
    return isOfMesh ? borderChain(*shape, edge.number) : smoothChain(*shape, edge.number);
}

TakenEdges PickedEdges::taken(const EntityPick& pick) const
{
    // With Of::Surfaces, solids and meshes offer no edge, as sheetShape() gives null for them.
    const PickedPart edge = edgeOfAnyAt(pick, [this](const EntityPick& each) {
        const ZrDbObjectId body = each.entry.entity;
        return m_kind == Of::AnyBody || sheetShape(body) ? edgeOf(zr::shapeOfSource(body), each)
                                                         : PickedPart();
    });
    if (edge.number < 0)
        return {};
    return {edge.solid, m_takesChains ? chainAt(edge) : std::vector{edge.number}};
}

// Needs at least one edge: with none, a new body would still get an entry, and isEmpty() would
// turn false.
void PickedEdges::add(ZrDbObjectId object, const std::vector<int>& edges)
{
    auto body = std::ranges::find(m_bodies, object, [](const auto& each) { return each->solid(); });
    if (body == m_bodies.end())
        body = m_bodies.insert(body, std::make_unique<OfBody>(PartKind::Edge));
    for (const int each : edges)
        (*body)->add({object, each});
}

std::vector<zr::SurfaceSource> PickedEdges::sources(int line) const
{
    std::vector<zr::SurfaceSource> sources;
    for (const auto& body : m_bodies)
        for (const int number : body->numbers())
            sources.push_back({body->solid(), zr::SurfaceSource::Section, number, line});
    return sources;
}
