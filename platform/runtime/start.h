// How the runtime starts and ends, and what it asks from the layers above it.
#pragma once

struct RxZDSAppTableEntryType;
class ZrRxGenHand;

// What the runtime hands to the editor. All may be missing.
class zrrxZorvHookData
{
public:
    virtual ~zrrxZorvHookData() = default;
    virtual void relGApp() = 0;
    virtual RxZDSAppTableEntryType* getGApp() = 0;
    virtual RxZDSAppTableEntryType* setGApp(RxZDSAppTableEntryType* record) = 0; // the old one
    virtual RxZDSAppTableEntryType* entryOf(ZrRxGenHand& module) = 0;
    virtual void releaseCmdObjects(ZrRxGenHand* module) = 0;
    virtual bool pendingCmdTokens() = 0;
};

// Runs what waits for the start, in the order in which it came. A second call only renews the hooks.
void initializeZrRx(zrrxZorvHookData* hooks);
void terminateZrRx();              // the ends, in reverse
zrrxZorvHookData* zrrxZorvHooks(); // null without an editor

// For libraries with classes or services of their own: called by a static initialiser, which must do nothing
// else. Runs at once when the runtime already stands. Answers true, to initialise something with it.
bool zrrxOnStart(void (*init)(), void (*term)() = nullptr);
