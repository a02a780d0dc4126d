/*
 * Queues extensions per module, creates and attaches them when the module is initialised, and
 * detaches and deletes them when it ends. The queue entries stay, so a module can come back. They
 * keep the module's name as a bare pointer, so its text must live as long.
 */
#include "runtime/extensions.h"

#include <vector>

namespace
{

struct Queued {
    const wchar_t* module;
    ZrRxClassGetter protocolClass, hostClass;
    ZrRxCreator creator;
    ZrRxObject* object = nullptr; // while attached
};

std::vector<Queued>& queue()
{
    static auto& all = *new std::vector<Queued>; // modules may still leave while the program ends
    return all;
}

} // namespace

bool zrrxQueuePEForInit(const wchar_t* module, ZrRxClassGetter protocolClass, ZrRxCreator creator,
                        ZrRxClassGetter hostClass)
{
    queue().push_back({module, protocolClass, hostClass, creator});
    return true;
}

void zrrxInitPEsForModule(const wchar_t* module)
{
    for (Queued& each : queue()) {
        ZrRxClass *host = each.hostClass(), *protocol = each.protocolClass();
        // An entry already attached is skipped, so a further call only attaches what isn't
        // attached yet, such as entries whose classes were missing before.
        if (each.object || !host || !protocol || !ZrString(each.module).equalsNoCase(module))
            continue;
        each.object = each.creator();
        host->addX(protocol, each.object);
    }
}

void zrrxTermPEsForModule(const wchar_t* module)
{
    for (Queued& each : queue()) {
        if (!each.object || !ZrString(each.module).equalsNoCase(module))
            continue;
        ZrRxClass *host = each.hostClass(), *protocol = each.protocolClass();
        // Another extension may have replaced this one on the host; that one stays attached.
        if (host && protocol && host->getX(protocol) == each.object)
            host->delX(protocol);
        delete each.object;
        each.object = nullptr;
    }
}
