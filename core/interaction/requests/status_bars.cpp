/*
 * Lets applications read and change the status bars, the command line's search settings and the
 * pictures of commands. Both kinds of bar share one system variable, so changing one reads the
 * state of the other and writes the two together. The picture queries stand in one list for the
 * whole process and are asked in the order they were registered.
 */
#include "requests/status_bars.h"

#include <algorithm>
#include <vector>

#include "application/ZrApAppImp.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
const wchar_t* const kStatusBar = L"STATUSBAR";

int valueFor(bool applicationBar, bool drawingBars)
{
    // 0 is neither, 1 the application's bar, 2 both, 3 the drawings' alone. The test for drawing
    // bars relies on this order: they are there from 2 on.
    return applicationBar ? (drawingBars ? 2 : 1) : (drawingBars ? 3 : 0);
}

std::vector<CommandBitmapQuery>& queries()
{
    static std::vector<CommandBitmapQuery> known;
    return known;
}

Zorv::ErrorStatus set(const wchar_t* name, int value)
{
    constexpr auto refused = static_cast<Zorv::ErrorStatus>(3);
    return setSysVarInt(name, value) ? Zorv::eOk : refused;
}
} // namespace

bool zredDrawingStatusBarsVisible()
{
    return getSysVarInt(kStatusBar, 0) >= valueFor(true, true);
}

bool zredIsApplicationStatusBarVisible()
{
    const int bars = getSysVarInt(kStatusBar, 0);
    return bars == valueFor(true, false) || bars == valueFor(true, true);
}

bool zredShowDrawingStatusBars(signed char show)
{
    // Only 1 shows them; -1 hides them just as 0 does.
    const bool wanted = show == 1;
    // Nothing is written if they already are as wanted. Otherwise the application's bar keeps its
    // state: showing turns 1 into 2, hiding turns 3 into 0.
    return zredDrawingStatusBarsVisible() == wanted ||
           setSysVarInt(kStatusBar, valueFor(zredIsApplicationStatusBarVisible(), wanted));
}

void zredShowApplicationStatusBar(bool show)
{
    if (zredIsApplicationStatusBarVisible() != show)
        setSysVarInt(kStatusBar, valueFor(show, zredDrawingStatusBarsVisible()));
}

bool zredRegisterCommandBitmapQuery(CommandBitmapQuery query)
{
    if (std::ranges::find(queries(), query) != queries().end())
        return false;
    queries().push_back(query);
    return true;
}

bool zredRemoveCommandBitmapQuery(CommandBitmapQuery query)
{
    return std::erase(queries(), query) > 0;
}

void* zredGetBitmapQueryForCommand(const wchar_t* command, const unsigned& size)
{
    // The loop walks a copy, because erasing from the list itself would invalidate its iterators.
    for (const CommandBitmapQuery query : std::vector(queries())) // one may remove itself
        if (void* const bitmap = query(command, size))
            return bitmap;
    return nullptr;
}

int zredGetInputSearchDelay()
{
    return getSysVarInt(L"INPUTSEARCHDELAY");
}

Zorv::ErrorStatus zredSetInputSearchDelay(int milliseconds)
{
    return set(L"INPUTSEARCHDELAY", milliseconds);
}

int zredGetInputSearchOptions()
{
    return getSysVarInt(L"INPUTSEARCHOPTIONFLAGS");
}

Zorv::ErrorStatus zredSetInputSearchOptions(int options)
{
    return set(L"INPUTSEARCHOPTIONFLAGS", options);
}
