/*
 * Highlights entities in the current display and takes the highlight away again. Each request
 * first looks for the display segment of the entity and ends quietly if there is none, if no
 * display is current or if gHighlightMode is 0.
 */
#include "regeneration/highlight.h"

#include "database/ZrDbFullSubentPath.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"

short gHighlightMode = 1;

namespace
{
// 0: there is nothing to show.
std::uint64_t shownSegment(const ZrDbStub* entity)
{
    // A result other than 0 also means that there is a current display, so callers use it without
    // asking again.
    return gHighlightMode && ZrDisplay::curDisplay() ? segmentOf(entity) : 0;
}
} // namespace

void rementhilit(ZrDbStub* entity, bool)
{
    if (const auto segment = shownSegment(entity))
        ZrDisplay::curDisplay()->HighlightSegment(segment, Vrel::kEntityHighlight);
}

void mentdehilit(ZrDbStub* entity)
{
    if (const auto segment = shownSegment(entity))
        ZrDisplay::curDisplay()->DehighlightSegment(segment, Vrel::kDropHighlight);
}

void highlightPath(const ZrDbFullSubentPath& path, bool highlighted)
{
    const ZrDbObjectIdArray& objects = path.objectIds();
    // The segment is that of the outermost object; what lies inside is found by the keys and the
    // marker.
    const auto segment = objects.isEmpty() ? 0 : shownSegment(objects[0]);
    if (!segment)
        return;
    std::vector<std::int64_t> keys;
    for (const ZrDbObjectId object : objects)
        keys.push_back(segmentKey(object));
    const int length = static_cast<int>(keys.size());
    const long long marker = path.subentId().index();
    constexpr int everyViewport = -1;
    ZrDisplay& display = *ZrDisplay::curDisplay();
    if (highlighted)
        display.HighlightSubsegment(segment, length, keys.data(), marker, everyViewport, Vrel::kDashed,
                                    false);
    else
        display.DehighlightSubsegment(segment, length, keys.data(), marker, everyViewport);
}
