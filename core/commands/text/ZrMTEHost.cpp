/*
 * Makes one static host that registers itself with ZrMTEServices while the program loads, so that
 * getHost() can hand it to whoever starts tasks for references.
 */
#include "text/ZrMTEServices.h"

#include "references/watch_data.h"
#include "references/watch_pass.h"

namespace
{

class ZrMTEHost : public IZrMTEHost
{
public:
    ZrMTEHost() { ZrMTEServices::setHost(this); }

    void setExitEvent() override { stopLookingAtReferences(); }

    bool xrefNotificationStartTask(ZrDbDatabase* database) override
    {
        const bool isFirst = makeXrefNotificationTaskData();
        xrefNotificationTaskData()->addDatabase(database);
        return isFirst;
    }
};

ZrMTEHost host;

} // namespace
