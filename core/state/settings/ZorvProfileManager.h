// The user's profiles: named sets of settings, of which one is in use. They can be copied, taken to other
// machines in files (.arg), and listened to.
#pragma once

#include "base/listeners.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

// Hears what happens to profiles, by their names.
class ZrApProfileManagerReactor
{
public:
    virtual ~ZrApProfileManagerReactor() = default;
    virtual void currentProfileWillChange(const wchar_t*) {}
    virtual void currentProfileChanged(const wchar_t*) {}
    virtual void currentProfileWillBeReset(const wchar_t*) {}
    virtual void currentProfileReset(const wchar_t*) {}
    virtual void currentProfileWillBeSaved(const wchar_t*) {}
    virtual void currentProfileSaved(const wchar_t*) {}
    virtual void profileWillReset(const wchar_t*) {}
    virtual void profileReset(const wchar_t*) {}
    virtual void profileWillBeSaved(const wchar_t*) {}
    virtual void profileSaved(const wchar_t*) {}
};

class ZorvProfileManager
{
public:
    using Status = Zorv::ErrorStatus;

    static ZorvProfileManager& theOne();

    static ZrString unnamedProfile();
    ZrString ProfileRegistryKey(const wchar_t* name) const; // empty: there is no such profile
    int ProfileListNames(ZrArray<ZrString>& names) const;   // appends them; how many

    // eKeyNotFound: there is no such profile. eBadName: none can have that name. eBadFileName: it must end in
    // ".arg". eInUse: the current profile isn't replaced or deleted. What fails changes nothing.
    Status ProfileExport(const wchar_t* name, const wchar_t* file) const;
    // Without its paths a profile fits other machines: folders, files and projects stay behind.
    Status ProfileImport(const wchar_t* name, const wchar_t* file, const wchar_t* description,
                         bool keepsPaths);
    Status ProfileDelete(const wchar_t* name);
    Status ProfileReset(const wchar_t* name); // to the defaults
    Status ProfileSetCurrent(const wchar_t* name);
    Status ProfileCopy(const wchar_t* newName, const wchar_t* name, const wchar_t* description);
    Status ProfileRename(const wchar_t* newName, const wchar_t* name, const wchar_t* description);

    void addReactor(ZrApProfileManagerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrApProfileManagerReactor* reactor) { m_reactors.remove(reactor); }
    void notify(void (ZrApProfileManagerReactor::*notice)(const wchar_t*), const wchar_t* name)
    {
        m_reactors.notify([=](ZrApProfileManagerReactor* reactor) { (reactor->*notice)(name); });
    }

private:
    ListenerList<ZrApProfileManagerReactor*> m_reactors;
};
