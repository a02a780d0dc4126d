#include "application/class_queue.h"

#include "runtime/fold.h"
#include "runtime/modules.h"
#include "runtime/ZrRxClass.h"

namespace
{
struct QueuedClass {
    ZrRxClass** stored;
    void (*initialize)();
};

// Static initialisers fill these before any object of this file is made, so they are made on first use. They
// stay filled: a program may start the core, end it and start it again.
std::vector<QueuedClass>& queuedClasses()
{
    static auto* queue = new std::vector<QueuedClass>;
    return *queue;
}

struct QueuedGlobal {
    ZrString name;
    void* (*make)();
};

std::vector<QueuedGlobal>& queuedGlobals()
{
    static auto* queue = new std::vector<QueuedGlobal>;
    return *queue;
}

int initializations = 0;
} // namespace

int zrrxQueueClassForInitialization(ZrRxClass** storedClass, void (*initialize)())
{
    queuedClasses().push_back({storedClass, initialize});
    return 0;
}

void zrrxInitializeClassObjects()
{
    if (initializations++ > 0)
        return;
    for (const QueuedClass& queued : queuedClasses())
        queued.initialize();
    zrrxBuildClassHierarchy(); // a child may stand before its parent
}

void zrrxDeleteClassObjects()
{
    if (initializations == 0 || --initializations > 0)
        return;
    for (const QueuedClass& queued : queuedClasses()) {
        if (*queued.stored)
            deleteZrRxClass(*queued.stored);
        *queued.stored = nullptr;
    }
}

bool ZrRxStaticLinkSafeGlobal::queue(const wchar_t* name, void* (*make)())
{
    queuedGlobals().push_back({name, make});
    return true;
}

void ZrRxStaticLinkSafeGlobal::init(const wchar_t* name)
{
    const auto queue = queuedGlobals(); // making one may queue others
    for (const QueuedGlobal& global : queue)
        if (global.name.equalsNoCase(name))
            global.make();
}
