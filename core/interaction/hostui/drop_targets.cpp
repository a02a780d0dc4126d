/*
 * Keeps the drop targets that modules register and passes drags and drops on to them. While an
 * override is set, it alone is asked; otherwise the targets are asked in the order they were
 * added, until one answers something other than notTaken. The pointers are not owned, so a target
 * must be removed before it is destroyed.
 */
#include "hostui/drop_targets.h"

#include <algorithm>
#include <vector>

#include "application/say.h"
#include "hostui/message_names.h"
#include "runtime/modules.h"

namespace
{
COleDropTarget* overriding = nullptr;

std::vector<COleDropTarget*>& ofModules()
{
    static std::vector<COleDropTarget*> targets;
    return targets;
}

// A copy: a target may go meanwhile.
std::vector<COleDropTarget*> targets()
{
    return overriding ? std::vector{overriding} : ofModules();
}

// The first answer that counts.
template <class Ask> DWORD ask(const Ask& ask)
{
    for (COleDropTarget* const each : targets())
        try {
            if (const DWORD effect = ask(*each); effect != DropTargets::notTaken)
                return effect;
        } catch (...) {
            // A target that throws counts as one that didn't take it, and the next is still asked.
            say(Message::DropTargetHasFailed, zrrxThrownReason());
        }
    return DropTargets::notTaken;
}
} // namespace

bool SetOverrideDropTarget(COleDropTarget* target)
{
    // A second override is refused until the first is removed, even if it is the same target.
    if (!target || overriding)
        return false;
    overriding = target;
    return true;
}

bool RemoveOverrideDropTarget(COleDropTarget* target)
{
    if (!target || target != overriding)
        return false;
    overriding = nullptr;
    return true;
}

bool AddZRXDropTarget(COleDropTarget* target)
{
    std::vector<COleDropTarget*>& targets = ofModules();
    if (!target || std::ranges::find(targets, target) != targets.end())
        return false;
    targets.push_back(target);
    return true;
}

bool RemoveZRXDropTarget(COleDropTarget* target)
{
    return std::erase(ofModules(), target) > 0;
}

bool DropTargets::areThere()
{
    return !targets().empty();
}

DWORD DropTargets::drag(COleDataObject& data, DWORD keys, const CPoint& place, bool begins)
{
    return ask([&](COleDropTarget& each) {
        return begins ? each.OnDragEnter(nullptr, &data, keys, place)
                      : each.OnDragOver(nullptr, &data, keys, place);
    });
}

void DropTargets::leave()
{
    ask([](COleDropTarget& each) {
        // Answering notTaken keeps ask going, so that one target's answer doesn't hide the event
        // from the rest.
        each.OnDragLeave(nullptr);
        return notTaken;
    });
}

// Older targets only know the plain drop.
DWORD DropTargets::drop(COleDataObject& data, DWORD effect, const CPoint& place)
{
    const DWORD done =
        ask([&](COleDropTarget& each) { return each.OnDropEx(nullptr, &data, effect, effect, place); });
    // OnDrop says just yes or no, so a yes is reported as the effect passed in.
    return done != notTaken ? done : ask([&](COleDropTarget& each) {
        return each.OnDrop(nullptr, &data, effect, place) ? effect : notTaken;
    });
}
