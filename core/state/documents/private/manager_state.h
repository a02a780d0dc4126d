// What the document manager's sources share.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "application/ZrManageResource.h"
#include "base/listeners.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"

class DatabaseOwners;

struct ZrApDocImpManager::State {
    std::vector<ZrApDocImpDocument*> documents; // in the order in which they were opened
    ZrApDocImpDocument* current = nullptr;
    ZrApDocImpDocument* active = nullptr;
    ZrApDocImpDocument* closing = nullptr;
    ZrApDocImpDocument* startup = nullptr;
    bool hadStartup = false; // no later document takes its place

    NextDocument pending = NextDocument::None;
    ZrApDocImpDocument* pendingTarget = nullptr;

    bool activationEnabled = true;
    int activationDisabled = 0;
    unsigned activationNoticeSuppression = 0;
    bool openGuardHeld = false; // a drawing opens
    bool applicationContext = true;
    CloseAllOrQuit closeAll = kNoClose;
    std::optional<bool> savesAll; // asked anew for the next ones
    bool fileTabClose = false;
    unsigned oemCounter = 0;

    IZrApDocManagerHost* host = nullptr;
    IZrApZorvDocManager* zorvHost = nullptr;
    IZrApDocManagerCloseActionHost* closeActionHost = nullptr;
    ZrApVpMaximizeReactor* maximizeReactor = nullptr;

    ListenerList<ZrApDocManagerReactor*> reactors;
    std::vector<ZrApPlotReactor*> plotReactors;
    ListenerList<ZrApActiveXDocManagerReactor*> activeXReactors;
    std::unique_ptr<DatabaseOwners> databaseOwners;
    std::map<std::wstring, int> openedFiles; // full path in lower case: how many documents showed it at most

    std::vector<std::unique_ptr<ZrManageResource>> resources;

    ZrApDocImpDocument* find(const ZrApDocument* document) const; // null unless it lives
};

// Scripts from outside the process.
class ZrApActiveXDocManagerReactor
{
public:
    virtual void newDocument() = 0;
    virtual void beginFileDrop(const wchar_t* fileName, bool& veto) = 0;

protected:
    ~ZrApActiveXDocManagerReactor() = default;
};

// Links each drawing that is built while a document is current to that document.
class DatabaseOwners
{
public:
    DatabaseOwners();
    ~DatabaseOwners();
    ZrApDocument* ownerOf(const ZrDbDatabase* database) const; // maybe of a closed document

private:
    class Reactor;
    std::unique_ptr<Reactor> m_reactor;
};

// Queued work and pending switches are looked at after each message: without one they would wait for the
// user's next key.
void wakeMessageLoop();
