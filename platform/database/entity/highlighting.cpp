// Entities stand out where the editor draws them; without one they are only told so.
#include "database/editor_hooks.h"
#include "database/ZrDbEntity.h"

static Zorv::ErrorStatus show(const ZrDbEntity& entity, const ZrDbFullSubentPath& path, int style)
{
    // Without an id no path could be made, so the hook isn't told.
    if (entity.objectId().isNull())
        return Zorv::eNotInDb;
    // The hook may be unset; that is still eOk. A path without ids is completed with the entity's
    // own id and keeps its subentity.
    if (const auto tell = zrdbEditorHooks().highlight)
        tell(path.objectIds().isEmpty() ? ZrDbFullSubentPath(entity.objectId(), path.subentId()) : path,
             style);
    return Zorv::eOk;
}

// The second argument has no effect here: the hook gets the same call either way.
Zorv::ErrorStatus ZrDbEntity::highlight(const ZrDbFullSubentPath& path, bool) const
{
    return show(*this, path, kHighlightSelected);
}
Zorv::ErrorStatus ZrDbEntity::unhighlight(const ZrDbFullSubentPath& path, bool) const
{
    return show(*this, path, kHighlightNone);
}
Zorv::ErrorStatus ZrDbEntity::pushHighlight(const ZrDbFullSubentPath& path, ZrGiHighlightStyle style) const
{
    return show(*this, path, style);
}
Zorv::ErrorStatus ZrDbEntity::popHighlight(const ZrDbFullSubentPath& path) const
{
    return show(*this, path, kHighlightNone);
}
