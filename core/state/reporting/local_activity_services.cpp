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
        const ZrString otherwise = ownFolder() + L"/EventsToPost";
        return Quenlark::Zorvexa::PAL::Settings::read().roaming(L"Tolvan").getString(L"EventsToPost",
                                                                                     otherwise);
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
