// What a set shows on the screen.
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "regeneration/highlight.h"
#include "selected/document_selections.h"
#include "selected/private/set_state.h"

void highlightEntry(const ent_id& entry, bool highlighted)
{
    // An entry whose object is null has nothing to draw, and nobody is told of it.
    if (entry.entity.isNull())
        return;
    if (highlighted)
        objectIsLit.tell(entry.entity);
    // An entry with parts never touches the object as a whole: each part becomes the markers of
    // its strokes, and each marker gets its own path. An entity that can't be opened leaves the
    // markers empty, so nothing is drawn for it.
    if (entry.parts) {
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
        for (const subent_id& part : *entry.parts) {
            // The display knows a part by the numbers with which it was drawn.
            ZrArray<long long> markers;
            if (entity)
                entity->getGsMarkersAtSubentPath(ZrDbFullSubentPath(entry.entity, part.id), markers);
            for (const long long marker : markers)
                highlightPath(ZrDbFullSubentPath(entry.entity, {part.id.type(), marker}), highlighted);
        }
    } else if (highlighted) {
        rementhilit(entry.entity, true);
    } else {
        mentdehilit(entry.entity);
    }
}

void SSet::highlight(int place, bool highlighted) const
{
    // Custom paths replace the ordinary highlight of an entry, but not when only parts of it are
    // selected: then the parts win and the paths are ignored.
    const auto custom = m->customHighlights.find(place);
    if (custom == m->customHighlights.end() || at(place).parts)
        return highlightEntry(at(place), highlighted);
    for (const ZrDbFullSubentPath& path : custom->second)
        highlightPath(path, highlighted);
}

void SSet::draw(bool highlighted) const
{
    if (!highlighted && !isAnythingHighlighted())
        return;
    // Whole objects are gathered and handed over in one call. Entries with parts or custom paths
    // need paths of their own and go through highlight() one by one.
    std::vector<ZrDbStub*> wholes;
    wholes.reserve(static_cast<std::size_t>(node_count()));
    for (Walk walk = begin(); walk != end(); ++walk) {
        if (walk->parts || m->customHighlights.contains(walk.place())) {
            highlight(walk.place(), highlighted);
            continue;
        }
        // Objects in the common call bypass highlightEntry, which otherwise tells of them, so it's
        // done here.
        if (highlighted)
            objectIsLit.tell(walk->entity);
        wholes.push_back(walk->entity);
    }
    highlightObjects(wholes, highlighted);
}

void SSet::addCustomHighlight(int place, const ZrDbFullSubentPath& path)
{
    // Paths for a place that the set doesn't hold are dropped. Several calls for one place add up.
    if (m->holds(place))
        own().customHighlights[place].push_back(path);
}

std::vector<ZrDbFullSubentPath> SSet::getCustomHighlight(int place) const
{
    const auto found = m->customHighlights.find(place);
    return found == m->customHighlights.end() ? std::vector<ZrDbFullSubentPath>() : found->second;
}

void SSet::removeCustomHighlight(int place)
{
    own().customHighlights.erase(place);
}
