// Dimensions and hatches follow what has changed when a command ends (notices/following.h). Modules that
// change objects themselves may let one follow at once, or leave it as it is. Each has a watcher from the
// change until then.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

// Of a dimension, by its ties (ZrDbDimAssoc). Null, or false: it doesn't wait.
const void* zredDimCmdWatcherGetFromId(ZrDbObjectId ties);
ZrDbObjectId zredDimCmdWatcherGetDimAssocId(const void* watcher);
bool zredDimCmdWatcherUpRootIt(const void* watcher);                             // it stays as it is
bool zredDimCmdWatcherCommandEnded(const void* watcher, const wchar_t* command); // it follows now

const void* zredHatchCmdWatcherGetFromId(ZrDbObjectId hatch);
ZrDbObjectId zredHatchCmdWatcherGetHatchId(const void* watcher);
bool zredHatchCmdWatcherCommandEnded(const void* watcher, const wchar_t* command);

enum class ZrHatchEdReact {
    BoundaryChanged = 1, // the hatch itself, if no other object is given
    Stop = 3,            // it stays as it is
    FollowNow = 6
};
// eBadArgument: it is no hatch. eNothingThere: it should follow now, and doesn't wait.
Zorv::ErrorStatus zredManageHatchEditorReactor(ZrDbObjectId hatch, ZrHatchEdReact action,
                                               ZrDbObjectId changed);
