/*
 * Keeps a variable that stands for a group in step with the members of that group, both ways.
 * Setting the group's variable writes its value to the members; setting a member gives the group's
 * variable their common value, or the one that says they differ. As each write reports back here,
 * `once` lets only the outermost change do any work.
 */
#include "draftingaids/frames.h"

#include <algorithm>
#include <utility>

#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
constexpr const wchar_t* frames[] = {L"IMAGEFRAME", L"WIPEOUTFRAME", L"POINTCLOUDCLIPFRAME", L"DGNFRAME",
                                     L"DWFFRAME",   L"PDFFRAME",     L"XCLIPFRAME"};
constexpr const wchar_t* underlaySnaps[] = {L"PDFOSNAP", L"DGNOSNAP", L"DWFOSNAP"};

template <std::size_t count> int commonValue(const wchar_t* const (&names)[count], int ifTheyDiffer)
{
    // Seven frames at 1 give 1; if one of them is 0, the result is ifTheyDiffer.
    const int first = getSysVarInt(names[0], 0);
    const bool same =
        std::ranges::all_of(names, [=](const wchar_t* name) { return getSysVarInt(name, 0) == first; });
    return same ? first : ifTheyDiffer;
}

// Each sets the other; who began goes on alone.
bool isFollowing = false;
template <class Change> void once(Change change)
{
    // Finds the flag already set when called from within a change, and leaves the work to the
    // caller further out. Without this the two directions would call each other in turn.
    if (std::exchange(isFollowing, true))
        return;
    change();
    isFollowing = false;
}
} // namespace

bool allTheSameFrameValue()
{
    return commonValue(frames, framesDiffer) != framesDiffer;
}

bool allTheSameUnderlaySnap()
{
    return commonValue(underlaySnaps, underlaySnapsDiffer) != underlaySnapsDiffer;
}

void setAllFrames(short value)
{
    // "They differ" is nothing that a member could take over, so they keep what they have.
    if (value == framesDiffer)
        return;
    once([=] {
        for (const wchar_t* name : frames)
            setSysVarInt(name, value);
    });
}

void frameHasChanged()
{
    once([] { setSysVarInt(L"FRAME", commonValue(frames, framesDiffer)); });
}

void setAllUnderlaySnaps(short value)
{
    if (value == underlaySnapsDiffer)
        return;
    once([=] {
        for (const wchar_t* name : underlaySnaps)
            setSysVarInt(name, value);
    });
}

void updateUOsnap()
{
    once([] { setSysVarInt(L"UOSNAP", commonValue(underlaySnaps, underlaySnapsDiffer)); });
}

// The members missing from these two lists, such as IMAGEFRAME and PDFOSNAP, are followed by the
// table in setting_reactors.cpp.
[[maybe_unused]] static const bool followsOthers = [] {
    for (const wchar_t* name : {L"DGNFRAME", L"DWFFRAME", L"PDFFRAME", L"XCLIPFRAME"})
        whenVariableIsSet(name, [](const SysvarValue&) { frameHasChanged(); });
    for (const wchar_t* name : {L"DGNOSNAP", L"DWFOSNAP"})
        whenVariableIsSet(name, [](const SysvarValue&) { updateUOsnap(); });
    return true;
}();
