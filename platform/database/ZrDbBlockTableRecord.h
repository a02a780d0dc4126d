// A block: a named set of entities. Model space and the sheets of paper space are blocks too.
#pragma once

#include "database/ZrDbSpace.h"
#include "database/ZrDbSymbolTable.h"
#include "geometry/points.h"

class ZrDbBlockTableRecordIterator;

namespace ZrDb
{
// What became of the drawing that a block refers to.
enum XrefStatus : int {
    kXrfNotAnXref = 0,
    kXrfResolved = 1,     // it is shown
    kXrfUnloaded = 2,     // the user doesn't want to see it now
    kXrfUnreferenced = 3, // only drawings that aren't loaded refer to it
    kXrfFileNotFound = 4,
    kXrfUnresolved = 5 // not read yet, or it can't be read
};
} // namespace ZrDb

class ZrDbBlockTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbBlockTableRecord)

public:
    ZrDbBlockTableRecord();

    // The drawing owns the entity from then on; it stays open for writing. On failure it stays the caller's.
    [[nodiscard]] Zorv::ErrorStatus appendZrDbEntity(ZrDbEntity* entity);
    [[nodiscard]] Zorv::ErrorStatus appendZrDbEntity(ZrDbObjectId& id, ZrDbEntity* entity,
                                                     std::uint64_t handle = 0);
    ZrDbSpace* space() const;
    // The caller's.
    Zorv::ErrorStatus newIterator(ZrDbBlockTableRecordIterator*& iterator, bool atBeginning = true,
                                  bool skipErased = true) const;

    // The order in which its entities are drawn, if it is another than that of their creation. eKeyNotFound.
    Zorv::ErrorStatus openSortentsTable(ZrDbSortentsTable*& table, ZrDb::OpenMode mode = ZrDb::kForRead,
                                        bool createIfMissing = false);

    // The references that show it; not direct ones too: those that show it through other blocks.
    Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectIdArray& ids, bool directOnly = true,
                                           bool forceValidity = false) const;
    void queueBlkRefsForRegen() const; // all of them are to be drawn anew

    ZrGePoint3d origin() const;
    Zorv::ErrorStatus setOrigin(const ZrGePoint3d& origin);
    const ZrString& comments() const;
    Zorv::ErrorStatus setComments(const wchar_t* text);
    ZrDbObjectId getLayoutId() const;
    Zorv::ErrorStatus setLayoutId(ZrDbObjectId layout);
    bool isLayout() const;    // model space, or a sheet
    bool isAnonymous() const; // its name begins with a star and belongs to the program
    int blockInsertUnits() const;
    Zorv::ErrorStatus setBlockInsertUnits(int units);
    enum BlockScaling : int { kAny, kUniform }; // references may stretch it, or not
    BlockScaling blockScaling() const;
    Zorv::ErrorStatus setBlockScaling(BlockScaling scaling);
    bool explodable() const; // references may be taken apart
    Zorv::ErrorStatus setExplodable(bool on);

    // A block may show another drawing instead of entities of its own: external_references.h.
    bool isFromExternalReference() const;
    bool isFromOverlayReference() const; // where this drawing is referenced itself, it isn't seen
    bool isNestedReference() const;      // this drawing doesn't name it, but one that is referenced here does
    bool isUnloaded() const;
    ZrDb::XrefStatus xrefStatus() const;
    ZrDbDatabase* xrefDatabase() const; // null: nothing is loaded
    const ZrString& pathName() const;   // of the file, as the user gave it
    bool isXrefNotified() const;        // the user was told that the file has changed since it was loaded
    void setXrefNotified(bool notified) const;
    Zorv::ErrorStatus setPathName(const wchar_t* path);
    Zorv::ErrorStatus setIsFromOverlayReference(bool overlay);
    Zorv::ErrorStatus setIsNestedReference(bool nested);
    Zorv::ErrorStatus setIsUnloaded(bool unloaded);

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
};

class ZrDbBlockTableRecordIterator
{
public:
    ZrDbBlockTableRecordIterator(const ZrDbSpace* space, bool atBeginning, bool skipErased);

    void start(bool atBeginning = true);
    bool done() const { return !m_current; }
    void step(bool forward = true);
    ZrDbObjectId getEntityId() const { return m_current; }
    Zorv::ErrorStatus getEntity(ZrDbEntity*& entity, ZrDb::OpenMode mode = ZrDb::kForRead,
                                bool openErased = false) const;

private:
    const ZrDbSpace* m_space;
    bool m_skipErased;
    ZrDbStub* m_current = nullptr;
};
