// Edges of any bodies that the user clicks on. They are marked as long as this lives.
#pragma once

#include <memory>

#include "modeler/surface_recipe.h"
#include "questions/questions.h"
#include "solidediting/picked_parts.h"

class PickedEdges
{
public:
    enum class Of { Surfaces, AnyBody };
    explicit PickedEdges(Of kind) : m_kind(kind) {}

    // Click after click. What ended it: Enter, an option or Escape.
    Answer ask(unsigned question);
    // The same; its options CHain and Edges choose between all edges that go on without a corner, and single
    // ones.
    Answer askChains(unsigned question);

    using OfBody = ChosenParts;
    const std::vector<std::unique_ptr<OfBody>>& bodies() const { return m_bodies; }
    std::vector<zr::SurfaceSource> sources(int line = 0) const;
    bool isEmpty() const { return m_bodies.empty(); }
    void clear() { m_bodies.clear(); }

private:
    TakenEdges taken(const EntityPick& pick) const; // by a click
    void add(ZrDbObjectId object, const std::vector<int>& edges);

    const Of m_kind;
    bool m_takesChains = false;
    std::vector<std::unique_ptr<OfBody>> m_bodies;
};
