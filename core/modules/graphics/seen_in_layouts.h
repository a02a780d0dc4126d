// Which layouts show an object, also one inside blocks: programs that draw objects anew go by that.
#pragma once

#include <map>

#include "database/ZrDbObject.h"

struct LayoutEntityGroup {
    ZrDbObjectId layout, space;
    // Each object with the one that shows it there: itself, or the outermost reference that it is inside.
    std::map<ZrDbObjectId, ZrDbObjectId> entities;
};

// One group a layout. Unseen, which may be null, gets those that no layout shows.
Zorv::ErrorStatus zredGroupEntitiesForRegen(ZrDbDatabase* drawing, const ZrDbObjectIdArray& entities,
                                            ZrArray<LayoutEntityGroup>& groups, ZrDbObjectIdArray* unseen);

// Drawings keep no graphics beside their objects, which are drawn anew each time: there is nothing to write
// into such files, and none is read. Only what is wrong with the request is told apart.
Zorv::ErrorStatus zredExportDrawStream(const ZrDbObjectIdArray& entities, ZrString& path, int mode,
                                       ZrDbObjectIdArray* unseen = nullptr,
                                       ZrDbObjectIdArray* skipped = nullptr);
Zorv::ErrorStatus zredImportDrawStream(const wchar_t* path, ZrDbDatabase* drawing,
                                       ZrArray<ZrDbHandle>* handles);
