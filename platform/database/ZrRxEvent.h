// What happens to whole drawings: built, read, saved, inserted, cloned, referenced. Applications add their
// reactors to the one ZrRxEvent object of the process.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

// Lets applications follow work on whole drawings: they derive from ZrRxEventReactor, override the
// notices they want and hand the object to ZrRxEvent. Each default body is empty, so a reactor may
// leave out whatever it doesn't need. Many notices form families, with a begin and then an end or
// an abort, and a reactor that keeps state between them has to be ready for either outcome.
enum ZrXrefSubCommand : int;

class ZrRxEventReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxEventReactor)

public:
    virtual void dwgFileOpened(ZrDbDatabase*, const wchar_t*) {}
    virtual void initialDwgFileOpenComplete(ZrDbDatabase*) {}
    virtual void databaseConstructed(ZrDbDatabase*) {}
    // Whatever a reactor keeps under this pointer should go now, as a later drawing may get the
    // same address.
    virtual void databaseToBeDestroyed(ZrDbDatabase*) {}

    virtual void beginSave(ZrDbDatabase*, const wchar_t*) {} // editor reactors may veto
    virtual void saveComplete(ZrDbDatabase*, const wchar_t*) {}
    // Gets no path, unlike the other two, so a reactor that needs it here has to remember it from
    // beginSave.
    virtual void abortSave(ZrDbDatabase*) {}

    virtual void beginDxfIn(ZrDbDatabase*) {}
    virtual void abortDxfIn(ZrDbDatabase*) {}
    virtual void dxfInComplete(ZrDbDatabase*) {}
    virtual void beginDxfOut(ZrDbDatabase*) {}
    virtual void abortDxfOut(ZrDbDatabase*) {}
    virtual void dxfOutComplete(ZrDbDatabase*) {}

    // The first drawing receives, the last one gives.
    virtual void beginInsert(ZrDbDatabase*, const wchar_t*, ZrDbDatabase*) {}
    // Differs from the overload above by its matrix. A subclass that overrides just one hides the
    // other from calls through its own type.
    virtual void beginInsert(ZrDbDatabase*, const ZrGeMatrix3d&, ZrDbDatabase*) {}
    virtual void otherInsert(ZrDbDatabase*, ZrDbIdMapping&, ZrDbDatabase*) {}
    virtual void abortInsert(ZrDbDatabase*) {}
    virtual void endInsert(ZrDbDatabase*) {}

    virtual void wblockNotice(ZrDbDatabase*) {}
    // The point comes as a reference to a pointer, and an override has to repeat that exactly, or
    // it becomes a separate function.
    virtual void beginWblock(ZrDbDatabase*, ZrDbDatabase*, const ZrGePoint3d*&) {}
    virtual void beginWblock(ZrDbDatabase*, ZrDbDatabase*, ZrDbObjectId) {}
    virtual void beginWblock(ZrDbDatabase*, ZrDbDatabase*) {}
    virtual void otherWblock(ZrDbDatabase*, ZrDbIdMapping&, ZrDbDatabase*) {}
    virtual void abortWblock(ZrDbDatabase*) {}
    virtual void endWblock(ZrDbDatabase*) {}
    virtual void beginWblockObjects(ZrDbDatabase*, ZrDbIdMapping&) {}

    virtual void beginDeepClone(ZrDbDatabase*, ZrDbIdMapping&) {}
    // Returns nothing, so failure can go out only through the pointer. No drawing is passed from
    // here to the end or abort: state has to be found by the mapping.
    virtual void beginDeepCloneXlation(ZrDbIdMapping&, Zorv::ErrorStatus*) {} // may set the status
    virtual void abortDeepClone(ZrDbIdMapping&) {}
    virtual void endDeepClone(ZrDbIdMapping&) {}
    virtual void partialOpenNotice(ZrDbDatabase*) {}

    // References between drawings.
    virtual void beginAttach(ZrDbDatabase*, const wchar_t*, ZrDbDatabase*) {}
    virtual void otherAttach(ZrDbDatabase*, ZrDbDatabase*) {}
    virtual void abortAttach(ZrDbDatabase*) {}
    virtual void endAttach(ZrDbDatabase*) {}
    // Both ids have one type, so the compiler won't notice when they are swapped.
    virtual void redirected(ZrDbObjectId, ZrDbObjectId) {} // new id, old id
    virtual void comandeered(ZrDbDatabase*, ZrDbObjectId, ZrDbDatabase*) {}
    virtual void beginRestore(ZrDbDatabase*, const wchar_t*, ZrDbDatabase*) {}
    virtual void abortRestore(ZrDbDatabase*) {}
    virtual void endRestore(ZrDbDatabase*) {}
    // These item notices take a plain int; with ZrXrefSubCommand in its place a function wouldn't
    // override them.
    virtual void xrefSubcommandBindItem(ZrDbDatabase*, int, ZrDbObjectId) {}
    virtual void xrefSubcommandAttachItem(ZrDbDatabase*, int, const wchar_t*) {}
    virtual void xrefSubcommandOverlayItem(ZrDbDatabase*, int, const wchar_t*) {}
    virtual void xrefSubcommandDetachItem(ZrDbDatabase*, int, ZrDbObjectId) {}
    // The one item notice without a drawing, which has to be found through the id.
    virtual void xrefSubcommandPathItem(int, ZrDbObjectId, const wchar_t*) {}
    virtual void xrefSubcommandReloadItem(ZrDbDatabase*, int, ZrDbObjectId) {}
    virtual void xrefSubcommandUnloadItem(ZrDbDatabase*, int, ZrDbObjectId) {}
    // Both lists of texts are bare pointers without a count beside them, so an override can't tell
    // their length from the pointers.
    virtual void xrefSubCommandStart(ZrDbDatabase*, ZrXrefSubCommand, const ZrArray<ZrDbObjectId>&,
                                     const wchar_t* const*, const wchar_t* const*)
    {
    }
    virtual void xrefSubCommandAborted(ZrDbDatabase*, ZrXrefSubCommand, const ZrArray<ZrDbObjectId>&,
                                       const wchar_t* const*, const wchar_t* const*)
    {
    }
    virtual void xrefSubCommandEnd(ZrDbDatabase*, ZrXrefSubCommand, const ZrArray<ZrDbObjectId>&,
                                   const wchar_t* const*, const wchar_t* const*)
    {
    }
    virtual void preXrefLockFile(ZrDbDatabase*, ZrDbObjectId) {}
};

class ZrRxEvent : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxEvent)

public:
    // Does nothing here; registration takes effect only in a subclass that overrides it.
    virtual void addReactor(ZrRxEventReactor*) {}
    virtual void removeReactor(ZrRxEventReactor*) {}
};
