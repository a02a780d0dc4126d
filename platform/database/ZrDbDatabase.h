// One drawing. It owns all objects that were added to it.
#pragma once

#include <memory>
#include <string>

#include "database/header_kinds.h"
#include "database/symbol_kinds.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"
#include "gi/lineweight.h"

class ZrDbLayerStateManager;
class ZrDbObjectContextManager;
class ZrDbSymbolTable;

class ZrDbDatabase : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbDatabase)

public:
    // An empty drawing with its tables, or nothing at all, to read into. One without a document records
    // nothing for undo.
    explicit ZrDbDatabase(bool buildDefaultDrawing = true, bool noDocument = false);
    ~ZrDbDatabase() override;
    ZrDbDatabase(const ZrDbDatabase&) = delete;
    ZrDbDatabase& operator=(const ZrDbDatabase&) = delete;

    // Objects
    Zorv::ErrorStatus getZrDbObjectId(ZrDbObjectId& id, bool createIfMissing, const ZrDbHandle& handle) const;
    Zorv::ErrorStatus addZrDbObject(ZrDbObject* object); // without owner; it stays open for writing
    Zorv::ErrorStatus addZrDbObject(ZrDbObjectId& id, ZrDbObject* object);
    long long approxNumObjects() const;
    ZrDbHandle handseed() const;

    // Tables. T names the table: ZrDbLayerTable* layers; getSymbolTable(layers, ZrDb::kForRead).
    template <class T> Zorv::ErrorStatus getSymbolTable(T*& table, ZrDb::OpenMode mode) const
    {
        ZrDbSymbolTable* found = nullptr;
        const Zorv::ErrorStatus status = openTable(found, T::kind, mode);
        table = static_cast<T*>(found);
        return status;
    }
    ZrDbObjectId tableId(SymbolKind kind) const;
    ZrDbObjectId modelSpaceId() const;
    ZrDbObjectId paperSpaceId() const;
    ZrDbObjectId currentSpaceId() const; // by TILEMODE
    ZrDbObjectId layerZero() const;
    // Programs that attach data must be known. Nothing happens to one that is.
    Zorv::ErrorStatus registerApp(const wchar_t* name);
    ZrDbObjectId namedObjectsDictionaryId() const;
#define ZR_KNOWN_DICTIONARY(getter, key, Class) ZrDbObjectId getter() const;
#include "database/known_dictionaries.inc"
#undef ZR_KNOWN_DICTIONARY
    ZrDbObjectId byLayerLinetype() const;
    ZrDbObjectId byBlockLinetype() const;
    ZrDbObjectId continuousLinetype() const;

    // Copying. Objects of one drawing, all to be owned by `owner`: a block, a dictionary. Whoever copies one
    // by one calls ZrDbObject::deepClone in between.
    Zorv::ErrorStatus deepCloneObjects(const ZrDbObjectIdArray& ids, ZrDbObjectId owner, ZrDbIdMapping& map,
                                       bool defer = false);
    Zorv::ErrorStatus beginDeepClone(ZrDbIdMapping& map, ZrDb::DeepCloneType type = ZrDb::kDcCopy);
    Zorv::ErrorStatus endDeepClone(ZrDbIdMapping& map);
    void abortDeepClone(ZrDbIdMapping& map); // erases the copies
    // Objects of this drawing into another one, with the layers, blocks … that they need.
    Zorv::ErrorStatus wblockCloneObjects(const ZrDbObjectIdArray& ids, ZrDbObjectId owner, ZrDbIdMapping& map,
                                         ZrDb::DuplicateRecordCloning cloning, bool defer = false);

    // Another drawing as a block of this one; a block of that name gets new contents.
    [[nodiscard]] Zorv::ErrorStatus insert(ZrDbObjectId& block, const wchar_t* name, ZrDbDatabase* source,
                                           bool keepSource = true);
    // One of its blocks.
    [[nodiscard]] Zorv::ErrorStatus insert(ZrDbObjectId& block, const wchar_t* sourceName,
                                           const wchar_t* name, ZrDbDatabase* source, bool keepSource = true);
    // Its entities, into a space. Null: the current one, by TILEMODE.
    [[nodiscard]] Zorv::ErrorStatus insert(const ZrGeMatrix3d& matrix, ZrDbDatabase* source,
                                           bool keepSource = true, ZrDbObjectId space = {});
    // A new drawing, the caller's: the same as this one, a block, or some entities with this point as base.
    [[nodiscard]] Zorv::ErrorStatus wblock(ZrDbDatabase*& drawing);
    [[nodiscard]] Zorv::ErrorStatus wblock(ZrDbDatabase*& drawing, ZrDbObjectId block);
    [[nodiscard]] Zorv::ErrorStatus wblock(ZrDbDatabase*& drawing, const ZrDbObjectIdArray& ids,
                                           const ZrGePoint3d& basePoint);

    // Leaves those in the list that nothing needs.
    Zorv::ErrorStatus purge(ZrDbObjectIdArray& ids);

    ZrDbLayerStateManager* getLayerStateManager() const;

    // Annotation scales: annotation_scales.h, annotative_objects.h.
    ZrDbObjectContextManager* objectContextManager() const;
    std::unique_ptr<ZrDbAnnotationScale> cannoscale() const; // of the model; null: none
    Zorv::ErrorStatus setCannoscale(const ZrDbAnnotationScale* scale);

    ZrDbObjectIdArray getViewportArray() const; // of all layouts, their sheets' own ones too

    // Settings of the header, see ZrDbHeader.
#define ZR_HEADER(name, getter, setter, kind)                                                                \
    const zr::header::kind& getter() const;                                                                  \
    Zorv::ErrorStatus setter(const zr::header::kind& value);
#include "database/header_getters.inc"
#undef ZR_HEADER
    static bool isValidLineWeight(int weight);
    static ZrDb::LineWeight getNearestLineWeight(int hundredths);

    // The file behind it, if any. Its name is empty for a drawing that was made here.
    [[nodiscard]] Zorv::ErrorStatus readDwgFile(const wchar_t* path,
                                                const wchar_t* password = nullptr); // into an empty one
    Zorv::ErrorStatus closeInput(bool releaseFile); // reads what is still to be read; the drawing needs no
                                                    // file then. With `releaseFile` its lock goes too
    const ZrString& getFilename() const;
    int originalFileVersion() const; // of a drawing or an exchange file; 0: it was made here
    bool isPartiallyOpened() const;

    // What the user noted about it; templates are chosen by this.
    const ZrString& comments() const;
    void setComments(const wchar_t* text);
    // A small picture of it for those who choose among files: the bytes of a PNG file, or none.
    const std::string& thumbnail() const;
    void setThumbnail(std::string png);

    void disableUndoRecording(bool disable);
    bool undoRecording() const;

    void addReactor(ZrDbDatabaseReactor* reactor) const;
    void removeReactor(ZrDbDatabaseReactor* reactor) const;

    ZrDbImpDatabase* imp() const
    {
        return m_imp.get();
    }

private:
    Zorv::ErrorStatus openTable(ZrDbSymbolTable*& table, SymbolKind kind, ZrDb::OpenMode mode) const;

    std::unique_ptr<ZrDbImpDatabase> m_imp;
};

// Adds an entity to the current space of a drawing (null: the working one), with a new handle. It is closed,
// or stays open for writing. On failure it stays the caller's.
Zorv::ErrorStatus zrdbPostToDb(ZrDbEntity* entity, ZrDbDatabase* database = nullptr, bool close = true,
                               ZrDbObjectId* id = nullptr);
