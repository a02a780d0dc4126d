// The viewports that an object is drawn in: those on the generation list, but on a layout the sheet shows
// only what lies on it, and the viewports on it show the model.
#pragma once

#include <optional>

#include "viewports/generation_list.h"

class EntityViewports
{
public:
    explicit EntityViewports(const ZrDbStub* entity); // null: those of the object around it

private:
    std::optional<GenerationListScope> m_narrowed; // in a layout
};

// While what lies inside an object is drawn: where the layer of that object is frozen, nothing of it is seen.
class SeenInside
{
public:
    explicit SeenInside(int layer);
    ~SeenInside();
    SeenInside(const SeenInside&) = delete;
    SeenInside& operator=(const SeenInside&) = delete;

private:
    std::vector<const ZrViewport*>& m_unseen;
    const std::size_t m_before;
};
