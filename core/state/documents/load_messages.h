// What modules hear, above all about drawings: of each one once, when it can be changed.
#pragma once

#include <set>

#include "base/forward.h"
#include "runtime/modules.h"
#include "runtime/status.h"

// eOk: told, or told later. eKeyExists: it waits already, or was told at once.
Zorv::ErrorStatus addAppToPendingLoadDwgMsgList(ZrApDocument* document, const wchar_t* moduleName);
void flushPendingLoadDwgMsgs();                       // of the current document
void tellAllAppsAboutDrawing(ZrApDocument* document); // at the next flush
bool waitsForLoadDwgMsg(const ZrApDocument* document, const wchar_t* moduleName);

void sendMsgToAllApps(ZrRx::AppMsgCode message);
bool sendMsgToApp(ZrRx::AppMsgCode message, const wchar_t* name); // false: no such module
void initAllRXZDSApps();
void sendAllRXZDSAppsDocClosing(ZrApDocument* document);

// Tells modules about a document that opened before they were loaded, or that stays open when they go.
class ModuleWatch : public ZrRxDLinkerReactor
{
public:
    explicit ModuleWatch(ZrApDocument* document);
    ~ModuleWatch() override;

    void rxAppLoaded(const wchar_t* name) override;
    void rxAppWillBeUnloaded(const wchar_t* name) override;

private:
    void tellKnownObjects();

    ZrApDocument* const m_document;
    std::set<ZrString> m_known; // classes of objects that the drawing was opened without
};
