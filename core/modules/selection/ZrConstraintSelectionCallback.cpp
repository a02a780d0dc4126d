/*
 * Spreads each selection event over the registered callbacks through a single shared instance,
 * which is itself a callback. Registering and unregistering change its list, and askAll walks that
 * list from the last entry to the first until one of them ends the round.
 */
#include "modules/selection/ZrConstraintSelectionCallback.h"

namespace
{

class ZrConstraintSelectionMultiCallback : public ZrConstraintSelectionCallback
{
public:
    void selectedObject(const ZrGePoint3d& point, const ZrDbFullSubentPath& path) override
    {
        askAll([&](auto& callback) {
            callback.selectedObject(point, path);
            return true;
        });
    }
    void inputPoint(const ZrGePoint3d& point, ConstraintType type, unsigned flags) override
    {
        askAll([&](auto& callback) {
            callback.inputPoint(point, type, flags);
            return true;
        });
    }
    void aboutToSelect(ConstraintType type, const ZrDbFullSubentPath& path, bool& isRefused) override
    {
        isRefused = false;
        // The flag is shared by the whole round: the first callback that sets it ends the round,
        // and earlier ones aren't asked.
        askAll([&](auto& callback) {
            callback.aboutToSelect(type, path, isRefused);
            return !isRefused;
        });
    }

    std::vector<ZrConstraintSelectionCallback*> callbacks;

private:
    // One may leave meanwhile.
    template <class Ask> void askAll(Ask ask)
    {
        // Walks a copy, since a callback may change the list while it is called. Each pointer is
        // looked up in the live list before use; those added meanwhile wait for the next round.
        const std::vector<ZrConstraintSelectionCallback*> all = callbacks;
        for (auto callback = all.rbegin(); callback != all.rend(); ++callback)
            if (std::ranges::count(callbacks, *callback) && !ask(**callback))
                return;
    }
};

ZrConstraintSelectionMultiCallback& globalInstance()
{
    static ZrConstraintSelectionMultiCallback instance;
    return instance;
}

} // namespace

ZrConstraintSelectionCallback* globalZrConstraintSelectionCallback()
{
    return &globalInstance();
}

void zredRegisterConstraintSelectionCallback(ZrConstraintSelectionCallback* callback)
{
    // The shared instance must not be in its own list, or it would call itself without end.
    if (callback && callback != &globalInstance())
        globalInstance().callbacks.push_back(callback);
}

void zredUnregisterConstraintSelectionCallback(ZrConstraintSelectionCallback* callback)
{
    auto& callbacks = globalInstance().callbacks;
    if (const auto found = std::ranges::find(callbacks, callback); found != callbacks.end())
        callbacks.erase(found);
}
