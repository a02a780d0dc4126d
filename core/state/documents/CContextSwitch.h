// Makes another document current. Only here is decided which one is: old state of the process is saved into
// the document that leaves and taken from the one that comes.
#pragma once

#include <functional>

#include "application/document_region.h"
#include "runtime/status.h"

class CContextSwitch;

class ZrContext
{
public:
    ZrContext() = default;
    explicit ZrContext(CContextSwitch* scope);
    virtual ~ZrContext();
    ZrContext(const ZrContext&) = delete;
    ZrContext& operator=(const ZrContext&) = delete;

    void SetSwitch(CContextSwitch* scope);
    bool IsCorrect(const ZrApDocument* document) const;
    bool IsLocked() const; // by the scope of somebody else: users can't activate documents now

    bool SetCurrent(ZrApDocImpDocument* document); // false: it is already, or the switch failed
    bool SwitchContext(ZrApDocImpDocument* document);
    Zorv::ErrorStatus SaveContext(ZrApDocImpDocument* document);
    void ClearDocumentGlobals(); // no document is current afterwards
    void SetChildWindowContext(ZrApDocument* document);
    void ReInitializeZorvGlobals(); // from a document that has just been made

private:
    CContextSwitch* m_switch = nullptr;
};

// The document is current until the scope ends. Nobody is told that it became current, and what the user
// activates meanwhile waits.
class CContextSwitch
{
public:
    explicit CContextSwitch(ZrApDocument* document);
    ~CContextSwitch();
    CContextSwitch(const CContextSwitch&) = delete;
    CContextSwitch& operator=(const CContextSwitch&) = delete;

private:
    bool m_switched = false;
    ZrApDocImpDocument* m_previous = nullptr;
    DestroyedDocWatcher m_watcher;
    ZrContext m_context;
};

// What the user chooses for all drawings shows in each that is open.
void inEachDocument(const std::function<void()>& change);
