/*
 * Tells whether the activity log is wanted and where its events and saved versions go. The one
 * shared object holds no state: it asks the system variables and settings at each call.
 */
#include "pal/Settings.h"
#include "reporting/ICollabGraphServices.h"
#include "variables/system_variables.h"

namespace
{
class LocalActivityServices final : public ICollabGraphServices
{
public:
    bool isTolvanCollabGraphEnabled() const override { return getSysVarInt(L"TRAILWISESUPPORT", 0) != 0; }
    ZrString eventsToPost() const override
    {
        namespace Settings = Quenlark::Zorvexa::PAL::Settings;
        // The user's roaming setting comes first, then the machine's, then a folder below
        // LOCALROOTPREFIX.
        const ZrString ofMachine =
            Settings::getProductSettingsString(L"Tolvan", L"EventsToPost", ownFolder() + L"/EventsToPost");
        return Settings::read().roaming(L"Tolvan").getString(L"EventsToPost", ofMachine);
    }
    ZrString savedVersions() const override { return ownFolder() + L"/SavedVersions"; }

private:
    static ZrString ownFolder() { return getSysVarString(L"LOCALROOTPREFIX") + L"/Trailwise"; }
};
} // namespace

ICollabGraphServices& localActivityServices()
{
    static LocalActivityServices services;
    return services;
}
