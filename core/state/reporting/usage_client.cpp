/*
 * Keeps the one slot for an installed usage client and falls back to a default client that lives
 * as long as the program, so callers needn't test for null.
 */
#include "reporting/usage_client.h"

#include "runtime/modules.h"

namespace
{
// Made on first request: others may ask while the library still loads.
ZrTallyUtil* defaultClient()
{
    static ZrTallyUtil client;
    return &client;
}

ZrTallyUtil* installed = nullptr;
} // namespace

void ZrEdTally::ZrWaypoint::addAttribute(const wchar_t* name, double value)
{
    addAttribute(name, ZrString::format(L"%e", value).c_str());
}

void ZrEdTally::ZrWaypoint::addAttribute(const wchar_t* name, bool value)
{
    addAttribute(name, value ? L"True" : L"False");
}

ZrEdTally* ZrTallyUtil::getZrEdTally()
{
    static ZrEdTally recorder;
    return &recorder;
}

ZrTallyUtil* zrtallyUtil()
{
    return installed ? installed : defaultClient();
}

ZrTallyUtil* zredRegisterZrTALLY(ZrTallyUtil* client)
{
    // Read through zrtallyUtil, so the first registration returns the default client and not null.
    ZrTallyUtil* const before = zrtallyUtil();
    installed = client;
    return before;
}
