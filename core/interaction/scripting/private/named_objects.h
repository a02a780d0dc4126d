// Between the names that programs use and the objects of the current drawing.
#pragma once

#include "application/current_drawing.h"
#include "database/classic_names.h"
#include "database/group_lists.h"
#include "throat/list_errors.h"

// Null, and ERRNO is set, for a foreign name.
inline ZrDbObjectId objectNamed(const zds_name* name)
{
    ZrDbObjectId id;
    if (!name || zrdbValKey(*name) != Zorv::eOk || zrdbGetObjectId(id, *name) != Zorv::eOk)
        failed(ListError::ForeignName);
    return id;
}

// Referenced drawings and others that are open are read, but changed there alone.
inline bool isOfOtherDrawing(ZrDbObjectId id)
{
    return !id.isNull() && id.database() != curDwg;
}
inline ZrDbObjectId ownObjectNamed(const zds_name* name)
{
    const ZrDbObjectId id = objectNamed(name);
    if (!isOfOtherDrawing(id))
        return id;
    failed(ListError::ForeignName);
    return {};
}

inline int refuse(int errorNumber, int status = ListStatus::Error)
{
    ol_errno = static_cast<short>(errorNumber);
    return status;
}

// After an object was made or changed by a list: whom it follows hears of it, and fields in its text are
// found.
void completeFromList(ZrDbObjectId id);
ZrDbObjectId blockOfLayout(const ZrString& name); // null: there is no such layout

// An object that is erased has none.
resbuf* listOfObject(ZrDbObjectId id, const ZrDbObjectIdArray* applications = nullptr);
