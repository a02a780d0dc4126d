// What is done to a million segments at once, as when all objects are selected and erased. Nothing is noted
// as damaged: who calls paints the whole picture anew.
#include "graphics/scene/scene.h"

namespace zr
{

void Scene::highlightAll(std::span<const SegmentId> ids, int look)
{
    if (const std::size_t known = m_highlights.size(); m_highlights.capacity() < known + ids.size())
        m_highlights.reserve(known + std::max(known, ids.size()));
    for (const SegmentId id : ids) {
        const auto slot = slotOf(id);
        if (slot == noSlot)
            continue;
        if (m_segments[slot].highlight != noSlot) {
            highlight(id, {}, -1, look, false);
            continue;
        }
        m_highlights.push_back({.segment = id, .look = static_cast<std::int8_t>(look)});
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
        newest.partOfIt.reset();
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
