// Everything that a drawing holds. The public object is a vtable and a pointer to its data; its id, once it
// is in a drawing, never changes.
//
// An object of a drawing is opened before use and closed afterwards: by many for reading, or by one for
// writing. An object that is in no drawing yet belongs to who made it, and needs no opening.
#pragma once

#include <cstddef>

#include "database/ZrDbHandle.h"
#include "gi/ZrGiDrawable.h"
#include "runtime/forward.h"
#include "runtime/ZrArray.h"

class BagInFiler;
class BagOutFiler;
class ZrDbDwgFiler;
class ZrDbImpObject;
struct resbuf;

using ZrDbObjectIdArray = ZrArray<ZrDbObjectId>;

namespace ZrDb
{

enum OpenMode : int { kForRead = 0, kForWrite = 1, kForNotify = 2 };

} // namespace ZrDb

class ZrDbObject : public ZrGiDrawable
{
    ZR_RX_MEMBERS(ZrDbObject)

public:
    ~ZrDbObject() override;
    ZrDbObject(const ZrDbObject&) = delete;
    ZrDbObject& operator=(const ZrDbObject&) = delete;
    static void* operator new(std::size_t size);
    static void operator delete(void* object, std::size_t size);

    // Identity
    ZrDbObjectId objectId() const;
    ZrDbObjectId ownerId() const;
    Zorv::ErrorStatus setOwnerId(ZrDbObjectId owner);
    ZrDbDatabase* database() const;
    ZrDbHandle getZrDbHandle() const;
    ZrDbObjectId id() const override { return objectId(); }
    bool isPersistent() const override;

    // Opening. An object in no drawing is always writable, and needs no closing.
    bool isReadEnabled() const;
    bool isWriteEnabled() const;
    bool isModified() const; // since it was opened, or last upgraded
    bool isErased() const;
    bool isNewObject() const;          // added in this open
    Zorv::ErrorStatus upgradeOpen();   // eOpenForRead: others read it
    Zorv::ErrorStatus downgradeOpen(); // ends the change: listeners and display hear of it
    Zorv::ErrorStatus close();
    Zorv::ErrorStatus cancel(); // takes the change back; a new object is deleted

    // Every setter begins with this. The first call of an open keeps the old state for undo and tells the
    // listeners. eNotForWrite: it is open for reading only, and the setter does nothing.
    Zorv::ErrorStatus assertWriteEnabled(bool autoUndo = true, bool recordModified = true);
    Zorv::ErrorStatus assertReadEnabled() const;
    void disableUndoRecording(bool disable);
    bool isUndoRecordingForObjectAllowed() const;

    virtual Zorv::ErrorStatus erase(bool erasing = true); // false brings it back

    // Its place in the drawing with id, handle and listeners goes to a new object, which is then open for
    // writing. eDeleteOld: done, and the caller deletes this one.
    Zorv::ErrorStatus handOverTo(ZrDbObject* successor, bool keepXData = true, bool keepExtDict = true);

    // Filing. A class writes its own data and its base's; the reader assigns all of them.
    void dwgOut(ZrDbDwgFiler* filer) const;
    Zorv::ErrorStatus dwgIn(ZrDbDwgFiler* filer);
    virtual void dwgOutFields(ZrDbDwgFiler* filer) const;
    virtual Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer);

    // As a list of values with group codes (database/group_lists.h): with the extended data of these
    // programs, or of all. What is read takes the place of all its data but its vertices or attributes.
    Zorv::ErrorStatus dxfOut(BagOutFiler* filer, bool allXData = false,
                             const ZrDbObjectIdArray* programs = nullptr) const;
    Zorv::ErrorStatus dxfIn(BagInFiler* filer);

    // Copying: a new object in no drawing, the caller's. Ids that it holds stay as they are.
    ZrRxObject* clone() const override;
    // Into a drawing, with all that it owns, below `owner`; open for writing. Belongs between beginDeepClone
    // and endDeepClone of that drawing. Null when the map has a copy already.
    Zorv::ErrorStatus deepClone(ZrDbObject* owner, ZrDbObject*& copy, ZrDbIdMapping& map,
                                bool isPrimary = true) const;
    Zorv::ErrorStatus copyFrom(const ZrRxObject* other) override;

    // Listeners. Transient ones hear until they are removed, whatever the object is open for; persistent ones
    // are objects of the drawing and are saved.
    void addReactor(ZrDbObjectReactor* reactor) const;
    void removeReactor(ZrDbObjectReactor* reactor) const;
    static Zorv::ErrorStatus addReactor(ZrDbObjectId id, ZrDbObjectReactor* reactor);
    static Zorv::ErrorStatus removeReactor(ZrDbObjectId id, ZrDbObjectReactor* reactor);
    Zorv::ErrorStatus addPersistentReactor(ZrDbObjectId reactor);
    Zorv::ErrorStatus removePersistentReactor(ZrDbObjectId reactor);
    bool hasPersistentReactor(ZrDbObjectId reactor) const;
    const ZrDbObjectIdArray& reactors() const; // the persistent ones

    // What programs attach: lists that each begin with code 1001 and the program's name, and objects by key.
    resbuf* xData(const wchar_t* application = nullptr) const; // the caller's; null: there is none
    // Takes the place of what those programs had; 1001 alone takes it away. eKeyNotFound: the drawing doesn't
    // know the program (ZrDbDatabase::registerApp); eObjectTooLarge: more than 16 KB in all.
    Zorv::ErrorStatus setXData(const resbuf* list);
    Zorv::ErrorStatus copyXData(const ZrDbObject* from); // all of it, in place of its own
    ZrDbObjectId extensionDictionary() const;
    Zorv::ErrorStatus createExtensionDictionary();  // eKeyExists
    Zorv::ErrorStatus releaseExtensionDictionary(); // when it is empty, else eInUse

    ZrDbImpObject* imp() const { return m_imp; }

protected:
    explicit ZrDbObject(ZrDbImpObject* imp); // owned from now on

    // What a persistent listener hears of the objects that it watches, and an owner of those it owns.
    virtual void subObjModified(const ZrDbObject* /*object*/) {}
    virtual void watchedModified(const ZrDbObject* /*object*/) {}
    virtual void watchedErased(const ZrDbObject* /*object*/, bool /*erasing*/) {}

private:
    friend class ZrDbObjectOpener;

    ZrDbImpObject* m_imp;
};
