/*
 * Gives out handles for dimensions and hatches that wait to follow a change, and lets one follow
 * at once or stay as it is. No table of handles is kept: a handle is the object's id with its bits
 * inverted. Each use turns it back and asks again whether that object still waits, so a handle
 * loses its effect by itself once the waiting is over.
 */
#include "modules/documents/waiting_followers.h"

#include <cstdint>

#include "database/ZrDbHatch.h"
#include "hatch/hatch_following.h"
#include "text/annotation_following.h"

namespace
{
// No pointer that anybody could use as an object.
const void* watcherOf(ZrDbObjectId id)
{
    // Inverting twice gives the id back: on 64 bits 0x1000 becomes 0xFFFFFFFFFFFFEFFF and then
    // 0x1000 again. A null id would give a handle that isn't null, so callers ask first whether
    // the object waits.
    return reinterpret_cast<const void*>(~reinterpret_cast<std::uintptr_t>(static_cast<ZrDbStub*>(id)));
}

ZrDbObjectId watchedBy(const void* watcher, bool (*waits)(ZrDbObjectId))
{
    const ZrDbObjectId id(reinterpret_cast<ZrDbStub*>(~reinterpret_cast<std::uintptr_t>(watcher)));
    // A null handle turns back into an id of all ones, which must not reach the question whether
    // it waits.
    return watcher && waits(id) ? id : ZrDbObjectId();
}
} // namespace

const void* zredDimCmdWatcherGetFromId(ZrDbObjectId ties)
{
    return dimensionWaits(ties) ? watcherOf(ties) : nullptr;
}

ZrDbObjectId zredDimCmdWatcherGetDimAssocId(const void* watcher)
{
    return watchedBy(watcher, dimensionWaits);
}

bool zredDimCmdWatcherUpRootIt(const void* watcher)
{
    return leaveDimension(watchedBy(watcher, dimensionWaits));
}

bool zredDimCmdWatcherCommandEnded(const void* watcher, const wchar_t*)
{
    // The name of the command plays no part; the call itself is the sign to follow.
    return followDimensionNow(watchedBy(watcher, dimensionWaits));
}

const void* zredHatchCmdWatcherGetFromId(ZrDbObjectId hatch)
{
    return hatchWaits(hatch) ? watcherOf(hatch) : nullptr;
}

ZrDbObjectId zredHatchCmdWatcherGetHatchId(const void* watcher)
{
    return watchedBy(watcher, hatchWaits);
}

bool zredHatchCmdWatcherCommandEnded(const void* watcher, const wchar_t*)
{
    return followBoundaryNow(watchedBy(watcher, hatchWaits));
}

Zorv::ErrorStatus zredManageHatchEditorReactor(ZrDbObjectId hatch, ZrHatchEdReact action,
                                               ZrDbObjectId changed)
{
    // Compared for the very class, so an object of a class derived from it is refused too.
    if (hatch.objectClass() != ZrDbHatch::desc())
        return Zorv::eBadArgument;
    if (action == ZrHatchEdReact::FollowNow)
        return followBoundaryNow(hatch) ? Zorv::eOk : Zorv::eNothingThere;
    // Whatever is neither of the two named actions counts as a change of the boundary.
    if (action == ZrHatchEdReact::Stop)
        leaveHatch(hatch);
    else
        followBoundaryLater(hatch, changed.isNull() ? hatch : changed);
    return Zorv::eOk;
}
