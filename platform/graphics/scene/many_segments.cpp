// What is done to a million segments at once, as when all objects are selected and erased. Nothing is noted
// as damaged: who calls paints the whole picture anew.
#include "graphics/scene/scene.h"

namespace zr
{

void Scene::highlightAll(std::span<const SegmentId> ids, int look)
{
    for (const SegmentId id : ids) {
        const auto slot = slotOf(id);
        if (slot == noSlot)
            continue;
        if (m_segments[slot].highlight != noSlot) {
            highlight({id, {}, 0, -1, look}, false);
            continue;
        }
        m_highlights.push_back({id, {}, 0, -1, look}); // it may find no memory: only then it is linked
        m_segments[slot].highlight = static_cast<std::uint32_t>(m_highlights.size() - 1);
        m_paleHighlights += look == Highlight::pale;
    }
}

void Scene::removeHighlights(SceneSegment& segment)
{
    while (segment.highlight != noSlot) {
        Highlight& newest = m_highlights[segment.highlight];
        segment.highlight = newest.older;
        m_paleHighlights -= newest.look == Highlight::pale;
        newest.segment = 0;
        newest.path = {};
        ++m_goneHighlights;
    }
}

void Scene::dehighlightAll(std::span<const SegmentId> ids)
{
    for (const SegmentId id : ids) {
        const auto slot = slotOf(id);
        if (slot == noSlot || m_segments[slot].highlight == noSlot)
            continue;
        if (m_highlights[m_segments[slot].highlight].over)
            dehighlight(id, {}, 0, -1); // the older one returns
        else
            removeHighlights(m_segments[slot]);
    }
    packHighlights();
}

void Scene::putAway(std::span<const SegmentId> ids)
{
    for (const SegmentId id : ids) {
        const auto slot = slotOf(id);
        if (slot == noSlot)
            continue;
        removeHighlights(m_segments[slot]);
        for (SceneList& list : listsOf(slot)) {
            list.hidden = true;
            list.look = 0;
        }
    }
    packHighlights();
}

void Scene::bringBack(std::span<const SegmentId> ids)
{
    for (const SegmentId id : ids)
        if (const auto slot = slotOf(id); slot != noSlot)
            for (SceneList& list : listsOf(slot))
                list.hidden = false;
}

} // namespace zr
