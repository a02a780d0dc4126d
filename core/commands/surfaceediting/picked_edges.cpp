#include "surfaceediting/private/picked_edges.h"

#include <algorithm>

#include "application/say.h"
#include "base/codes.h"
#include "modeler/mesh.h"
#include "selection/ZrEntitySelector.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"

int PickedEdges::ask(unsigned question, unsigned keywords)
{
    for (;;) {
        EntityPick pick;
        const int answer = ZrEntitySelector().pickEntity(pick, rcCoreMsg(question), rcCoreMsg(keywords));
        if (answer != UDStatus::Value)
            return answer;
        const PickedPart edge = edgeOf(zr::shapeOfSource(pick.entry.entity), pick);
        const bool serves = edge.number >= 0 && (m_kind == Of::AnyBody || sheetShape(edge.solid));
        serves ? add(edge) : say(Message::NoEdgeHere);
    }
}

int PickedEdges::askChains(unsigned question, unsigned keywords)
{
    constexpr int chains = 1, single = 2;
    for (;;) {
        const int answer = ask(question, keywords);
        if (answer != chains && answer != single)
            return answer;
        m_takesChains = answer == chains;
    }
}

// Round meshes have corners everywhere.
static std::vector<int> chainAt(const PickedPart& edge)
{
    const bool isOfMesh = edge.solid.objectClass()->isDerivedFrom(ZrDbSubDMesh::desc());
    const zr::SharedShape shape = zr::shapeOfSource(edge.solid);
    return isOfMesh ? borderChain(*shape, edge.number) : smoothChain(*shape, edge.number);
}

void PickedEdges::add(const PickedPart& edge)
{
    auto body = std::ranges::find(m_bodies, edge.solid, [](const auto& each) { return each->solid(); });
    if (body == m_bodies.end())
        body = m_bodies.insert(body, std::make_unique<OfBody>(PartKind::Edge));
    for (const int each : m_takesChains ? chainAt(edge) : std::vector<int>{edge.number})
        (*body)->add({edge.solid, each});
}

std::vector<zr::SurfaceSource> PickedEdges::sources(int line) const
{
    std::vector<zr::SurfaceSource> sources;
    for (const auto& body : m_bodies)
        for (const int number : body->numbers())
            sources.push_back({body->solid(), zr::SurfaceSource::Section, number, line});
    return sources;
}
