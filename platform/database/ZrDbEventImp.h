// The object through which drawings tell what happens to them. The editor puts a richer one in its place.
#pragma once

#include "database/ZrRxEvent.h"

// Hands each notice about a drawing to a list of reactors. Code that has something to tell calls a
// send method on the object that zrDbEventObj returns, and because these methods are virtual, a
// derived object put there can change or add to what happens. The list belongs to the single
// object and isn't shared. While a loop over it runs, a removed reactor leaves a null in its
// place, and the holes are closed later, so the count of running loops and the list have to be
// kept in step.
class ZrDbEventImp : public ZrRxEvent
{
    ZR_RX_MEMBERS(ZrDbEventImp)

public:
    ZrDbEventImp() = default;
    ~ZrDbEventImp() override;
    // A copy would have a list of its own, and removing a reactor from one object would leave it
    // in the other.
    ZrDbEventImp(const ZrDbEventImp&) = delete;
    ZrDbEventImp& operator=(const ZrDbEventImp&) = delete;

    static ZrDbEventImp* zrDbEventObj();            // never null
    // A pointer fetched earlier still leads to the former object, so fetch it anew for each
    // notice.
    static void setZrDbEventObj(ZrDbEventImp* imp); // null: the plain one again

    void addReactor(ZrRxEventReactor* reactor) override;
    void removeReactor(ZrRxEventReactor* reactor) override;
    // This is the live list, not a copy. Test each entry for null before calling it.
    const ZrArray<ZrRxEventReactor*>& reactors() const { return m_reactors; } // with holes

    virtual void sendBeginDxfIn(ZrDbDatabase*);
    virtual void sendAbortDxfIn(ZrDbDatabase*);
    virtual void sendDxfInComplete(ZrDbDatabase*);
    virtual void sendBeginDxfOut(ZrDbDatabase*);
    virtual void sendAbortDxfOut(ZrDbDatabase*);
    virtual void sendDxfOutComplete(ZrDbDatabase*);
    virtual void sendDwgFileOpened(ZrDbDatabase*, const wchar_t* fileName);
    virtual void sendDatabaseConstructed(ZrDbDatabase*);
    virtual void sendDatabaseToBeDestroyed(ZrDbDatabase*);
    // The status lets the answer to the notice reach the caller; the two that follow return
    // nothing.
    virtual Zorv::ErrorStatus sendBeginSave(ZrDbDatabase*, const wchar_t* fileName);
    virtual void sendSaveComplete(ZrDbDatabase*, const wchar_t* fileName);
    virtual void sendAbortSave(ZrDbDatabase*, Zorv::ErrorStatus why, const wchar_t* text);
    // Overriding just one overload in a derived class hides the other from calls through that
    // class, unless a using declaration brings it back.
    virtual void sendBeginInsert(ZrDbDatabase* to, const wchar_t* blockName, ZrDbDatabase* from);
    virtual void sendBeginInsert(ZrDbDatabase* to, const ZrGeMatrix3d&, ZrDbDatabase* from);
    virtual void sendOtherInsert(ZrDbDatabase* to, ZrDbIdMapping&, ZrDbDatabase* from);
    virtual void sendAbortInsert(ZrDbDatabase* to);
    virtual void sendEndInsert(ZrDbDatabase* to);
    virtual void sendWblockNotice(ZrDbDatabase*);
    // The pointer is passed by reference, so the call can make it lead to another point.
    virtual void sendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from, const ZrGePoint3d*& insertionPoint);
    virtual void sendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from, ZrDbObjectId block);
    virtual void sendBeginWblock(ZrDbDatabase* to, ZrDbDatabase* from);
    virtual void sendOtherWblock(ZrDbDatabase* to, ZrDbIdMapping&, ZrDbDatabase* from);
    virtual void sendAbortWblock(ZrDbDatabase* to);
    virtual void sendEndWblock(ZrDbDatabase* to);
    virtual void sendBeginDeepClone(ZrDbDatabase* to, ZrDbIdMapping&);
    // An answer can come back only through the status pointer, as nothing is returned.
    virtual void sendBeginDeepCloneXlation(ZrDbIdMapping&, Zorv::ErrorStatus*);
    virtual void sendAbortDeepClone(ZrDbIdMapping&);
    virtual void sendEndDeepClone(ZrDbIdMapping&);
    virtual void sendPartialOpenNotice(ZrDbDatabase*);
    virtual void sendInitialDwgFileOpenComplete(ZrDbDatabase*);
    virtual void sendBeginWblockObjects(ZrDbDatabase*, ZrDbIdMapping&);
    virtual void sendBeginAttach(ZrDbDatabase* to, const wchar_t* fileName, ZrDbDatabase* from);
    virtual void sendOtherAttach(ZrDbDatabase* to, ZrDbDatabase* from);
    // Takes the source, whereas sendEndAttach and sendAbortInsert take the target.
    virtual void sendAbortAttach(ZrDbDatabase* from);
    virtual void sendEndAttach(ZrDbDatabase* to);
    // The new id comes first.
    virtual void sendRedirected(ZrDbObjectId newId, ZrDbObjectId oldId);
    virtual void sendComandeered(ZrDbDatabase* to, ZrDbObjectId, ZrDbDatabase* from);
    virtual Zorv::ErrorStatus sendXrefSubcommandAttachItem(ZrDbDatabase*, int activity, const wchar_t* path);
    virtual Zorv::ErrorStatus sendXrefSubcommandOverlayItem(ZrDbDatabase*, int activity, const wchar_t* path);
    virtual Zorv::ErrorStatus sendXrefSubcommandDetachItem(ZrDbDatabase*, int activity, ZrDbObjectId block);
    virtual Zorv::ErrorStatus sendXrefSubcommandBindItem(ZrDbDatabase*, int activity, ZrDbObjectId block);
    virtual Zorv::ErrorStatus sendXrefSubcommandReloadItem(ZrDbDatabase*, int activity, ZrDbObjectId block);
    virtual void sendBeginRestore(ZrDbDatabase* to, const wchar_t* name, ZrDbDatabase* from);
    virtual void sendAbortRestore(ZrDbDatabase*);
    virtual void sendEndRestore(ZrDbDatabase*);
    virtual Zorv::ErrorStatus sendXrefSubcommandUnloadItem(ZrDbDatabase*, int activity, ZrDbObjectId block);
    // Only blocks knows its length; names and paths are bare pointers.
    virtual Zorv::ErrorStatus sendXrefSubCommandStart(ZrDbDatabase*, ZrXrefSubCommand,
                                                      const ZrArray<ZrDbObjectId>& blocks,
                                                      const wchar_t* const* names,
                                                      const wchar_t* const* paths);
    virtual void sendXrefSubCommandAborted(ZrDbDatabase*, ZrXrefSubCommand,
                                           const ZrArray<ZrDbObjectId>& blocks, const wchar_t* const* names,
                                           const wchar_t* const* paths);
    virtual void sendXrefSubCommandEnd(ZrDbDatabase*, ZrXrefSubCommand, const ZrArray<ZrDbObjectId>& blocks,
                                       const wchar_t* const* names, const wchar_t* const* paths);
    virtual Zorv::ErrorStatus sendXrefPreXrefLockFile(ZrDbDatabase*, ZrDbObjectId block);
    // Closing them shifts later entries, so it must wait until no loop runs.
    virtual void squishReactorArrayIfNeeded(); // closes the holes that removed reactors left
    // Empty here: the plain object tells no reactor of either toolbar change.
    virtual void sendToolbarBitmapSizeWillChange(bool) {}
    virtual void sendToolbarBitmapSizeChanged(bool) {}

protected:
    template <class Notice> void notify(const Notice& notice);

    // Loops nest when a reactor's answer sends another notice: the depth goes from 1 to 2, and
    // back at 1 the outer loop still needs its indices.
    unsigned m_notifyDepth = 0; // loops that run now; a derived object counts its own here too

private:
    // With A, B, C and B removed during its own call, the list is A, null, C. Closed up at once, C
    // would move from index 2 to 1 and the loop would miss it.
    ZrArray<ZrRxEventReactor*> m_reactors; // null: removed while a loop ran
};
