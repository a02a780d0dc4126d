// The user's profiles and who listens to their changes.
#pragma once

#include "runtime/ZrString.h"

// Has no fields: the registry path is put together anew on each call, from the roaming root and
// the name.
class ZorvProfileManager
{
public:
    // Made on the first call and kept until the program ends; callers get a reference and must not
    // delete it.
    static ZorvProfileManager& theOne();

    static ZrString unnamedProfile();
    ZrString ProfileRegistryKey(const wchar_t* name) const;

    void sendCurrentProfileWillChange(const wchar_t*) {}
    void sendCurrentProfileChanged(const wchar_t*) {}
    void sendProfileWillReset(const wchar_t*) {}
    void sendProfileReset(const wchar_t*) {}
    void sendProfileWillBeSaved(const wchar_t*) {}
    void sendProfileSaved(const wchar_t*) {}
    void sendCurrentProfileWillBeReset(const wchar_t*) {}
    void sendCurrentProfileReset(const wchar_t*) {}
    void sendCurrentProfileWillBeSaved(const wchar_t*) {}
    void sendCurrentProfileSaved(const wchar_t*) {}
};
