/*
 * Keeps the known snap modes in one list and those switched on in another, and finds a mode by its
 * typed name. Adding, activating and asking all go through findOsnapMode, so they accept the same
 * short forms and the earliest added match wins. Both lists hold plain pointers that are not
 * deleted here.
 */
#include "database/custom_snaps.h"

#include <algorithm>

#include "runtime/fold.h"

ZR_RX_CLASS(ZrDbCustomOsnapInfo, L"ZrRxObject", nullptr)

using Status = Zorv::ErrorStatus;

namespace
{

// A leading "_" asks for the name that is the same everywhere. Its capital letters at the front are enough.
bool hasName(const ZrDbCustomOsnapMode& mode, const ZrString& typed)
{
    const bool isGlobal = typed.front() == L'_';
    const ZrString name = isGlobal ? mode.globalModeString() : mode.localModeString();
    const ZrString word = isGlobal ? typed.substr(1) : typed;
    const ZrString capitals = ZrString(name).makeUpper();
    // For a name such as CENtroid this becomes 3: "cen" and "centr" match, "ce" does not. Without
    // leading capitals one character is enough.
    std::size_t needed = 1;
    while (needed < name.size() && name[needed] == capitals[needed])
        ++needed;
    return word.size() >= needed && word.size() <= name.size() &&
           zr::compareFolded(word, ZrString(name.substr(0, word.size()))) == 0;
}

} // namespace

Status ZrDbCustomOsnapManager::addCustomOsnapMode(ZrDbCustomOsnapMode* mode)
{
    if (!mode)
        return Zorv::eNullObject;
    // A local name that would pass as a short form of a mode already listed is refused too.
    if (findOsnapMode(mode->localModeString()))
        return Zorv::eDuplicateRecord;
    m_modes.push_back(mode);
    return Zorv::eOk;
}

Status ZrDbCustomOsnapManager::removeCustomOsnapMode(ZrDbCustomOsnapMode* mode)
{
    std::erase(m_active, mode);
    return std::erase(m_modes, mode) ? Zorv::eOk : Zorv::eKeyNotFound;
}

ZrDbCustomOsnapMode* ZrDbCustomOsnapManager::findOsnapMode(const wchar_t* name) const
{
    const auto found =
        std::ranges::find_if(m_modes, [&](const ZrDbCustomOsnapMode* mode) { return hasName(*mode, name); });
    return found == m_modes.end() ? nullptr : *found;
}

Status ZrDbCustomOsnapManager::activateOsnapMode(const wchar_t* name, bool on)
{
    ZrDbCustomOsnapMode* const mode = findOsnapMode(name);
    if (!mode)
        return Zorv::eKeyNotFound;
    // Erasing first keeps a mode from being listed twice when it is activated again.
    std::erase(m_active, mode);
    if (on)
        m_active.push_back(mode);
    return Zorv::eOk;
}

bool ZrDbCustomOsnapManager::isActive(const wchar_t* name) const
{
    return std::ranges::count(m_active, findOsnapMode(name));
}

ZrDbCustomOsnapManager* zrdbCustomOsnapManager()
{
    static ZrDbCustomOsnapManager manager;
    return &manager;
}
