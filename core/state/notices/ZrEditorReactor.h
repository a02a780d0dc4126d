// Who wants to hear what happens in the editor, beyond what the drawings tell.
#pragma once

#include "base/forward.h"
#include "database/ZrRxEvent.h"
#include "runtime/veto.h"
#include "runtime/ZrArray.h"

// Gives a listener one virtual method per editor event, each with a body that does nothing, so a
// listener overrides just what it wants to hear. Notices of databases come from ZrRxEventReactor,
// and the means to refuse come from VetoingListener, for the notices marked as open to a veto. The
// two classes at the end add notices that the first one lacks. A listener to menu macros or to
// scripts has to derive from the matching one.
class CQnUiPathname;
enum ZrXrefSubCommand : int;

class ZrEditorReactor : public ZrRxEventReactor, public VetoingListener
{
    ZR_RX_MEMBERS(ZrEditorReactor)

public:
    // The array has untyped elements here, while zredSendUnknownCommand takes pointers to
    // ZorvAppInfo, so a listener has to cast them.
    virtual void unknownCommand(const wchar_t*, ZrArray<void*>*) {}
    // The result is void, so a refusal can't be returned from here, unlike in xrefSubCommandStart,
    // which has a status to return.
    virtual void commandWillStart(const wchar_t*) {} // may veto
    virtual void commandEnded(const wchar_t*) {}
    virtual void commandCancelled(const wchar_t*) {}
    virtual void commandFailed(const wchar_t*) {}
    virtual void lispWillStart(const wchar_t*) {}
    virtual void lispEnded() {}
    virtual void lispCancelled() {}
    virtual void beginDwgOpen(const wchar_t*) {}
    virtual void endDwgOpen(const wchar_t*, ZrDbDatabase*) {}
    virtual void curDocOpenUpgraded(ZrDbDatabase*, const CQnUiPathname&) {}
    virtual void curDocOpenDowngraded(ZrDbDatabase*, const CQnUiPathname&) {}
    virtual void sysVarChanged(const wchar_t*, bool) {}
    virtual void sysVarWillChange(const wchar_t*) {}
    virtual void undoSubcommandAuto(int, bool) {}
    virtual void undoSubcommandControl(int, int) {}
    virtual void undoSubcommandBegin(int) {}
    virtual void undoSubcommandEnd(int) {}
    virtual void undoSubcommandMark(int) {}
    virtual void undoSubcommandBack(int) {}
    virtual void undoSubcommandNumber(int, int) {}
    virtual void redoSubcommandNumber(int, int) {}
    // ZrUndoRedoReactorManagerImp counts one step for each of these notices and takes steps off
    // again in subcommandsWillBeUndone.
    virtual void undoWriteBoundary(int) {}
    virtual void subcommandsWillBeUndone(int) {}
    virtual void pickfirstModified() {}
    virtual void layoutSwitched(const wchar_t*) {}
    virtual void layoutToBeSwitched(const wchar_t*, const wchar_t*) {}
    virtual void dwgViewResized(long long) {}
    virtual void fullRegenEnded(ZrDbDatabase*, const ZrArray<int>&) {}
    virtual void docFrameMovedOrResized(long long, bool) {}
    virtual void mainFrameMovedOrResized(long long, bool) {}
    virtual void beginDoubleClick(const ZrGePoint3d&) {}
    virtual void beginRightClick(const ZrGePoint3d&) {}
    virtual void toolbarBitmapSizeWillChange(bool) {}
    virtual void toolbarBitmapSizeChanged(bool) {}
    virtual void objectsLazyLoaded(const ZrArray<ZrDbObjectId>&) {}
    virtual void beginDocClose(ZrDbDatabase*) {} // may veto
    virtual void docCloseAborted(ZrDbDatabase*) {}
    virtual void docCloseWillStart(ZrDbDatabase*) {}
    virtual void beginCloseAll() {} // may veto
    virtual void beginQuit() {}     // may veto
    virtual void quitAborted() {}
    virtual void quitWillStart() {}
    virtual void modelessOperationWillStart(const wchar_t*) {}
    virtual void modelessOperationEnded(const wchar_t*) {}
    virtual void cmdIUnkModified(const wchar_t*) {}
    using ZrRxEventReactor::preXrefLockFile;
    using ZrRxEventReactor::xrefSubCommandStart;
    // A name declared here hides the base's methods of that name. The two using lines above keep
    // those callable through this class.
    virtual Zorv::ErrorStatus xrefSubCommandStart(ZrXrefSubCommand, const ZrArray<ZrDbObjectId>&,
                                                  const wchar_t* const*, const wchar_t* const*) // may veto
    {
        // Who doesn't override this lets the subcommand go on.
        return Zorv::eOk;
    }
    virtual void preXrefLockFile(ZrDbObjectId) {} // may veto
    virtual void viewChanged() {}
    virtual void fullRegenWillStart(ZrDbDatabase*) {}

private:
    // Friendship isn't inherited: the classes below don't open their own private members to
    // ZrEditorImp.
    friend class ZrEditorImp;
};

class ZrEditorReactorEx : public ZrEditorReactor
{
    ZR_RX_MEMBERS(ZrEditorReactorEx)

public:
    virtual void menuMacroWillStart(const wchar_t*) {}
    virtual void menuMacroEnded(const wchar_t*) {}
    virtual void menuMacroCancelled(const wchar_t*) {}
    virtual void beginSingleClick(const ZrGePoint3d&) {}
    virtual void colorSettingsChanged() {}
};

// Derives from ZrEditorReactor directly and not from ZrEditorReactorEx. A class derived from both
// would hold two separate ZrEditorReactor parts, and a cast to that base would be ambiguous.
class ZrEditorReactor3ForScript : public ZrEditorReactor
{
    ZR_RX_MEMBERS(ZrEditorReactor3ForScript)

public:
    virtual void scriptActivated(const wchar_t*) {}
    virtual void scriptDeactivated(const wchar_t*) {}
    virtual void scriptDiscarded(const wchar_t*) {}
};
