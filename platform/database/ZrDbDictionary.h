// Objects by key. Keys are equal whatever their case, and keep the order in which they came.
#pragma once

#include "database/open_objects.h"
#include "runtime/ZrString.h"

class ZrDbDictionaryIterator;

class ZrDbDictionary : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbDictionary)

public:
    ZrDbDictionary();

    Zorv::ErrorStatus getAt(const wchar_t* key, ZrDbObjectId& id) const; // eKeyNotFound
    template <class T> Zorv::ErrorStatus getAt(const wchar_t* key, T*& object, ZrDb::OpenMode mode) const
    {
        ZrDbObjectId id;
        object = nullptr;
        const Zorv::ErrorStatus status = getAt(key, id);
        return status == Zorv::eOk ? zrdbOpenObject(object, id, mode) : status;
    }
    Zorv::ErrorStatus nameAt(ZrDbObjectId id, ZrString& key) const; // eKeyNotFound
    bool has(const wchar_t* key) const;
    bool has(ZrDbObjectId id) const;
    int numEntries() const;

    // The drawing owns a new object from then on; it stays open for writing. One that the key had before is
    // erased. "*" stands for a free key that nobody needs to know.
    Zorv::ErrorStatus setAt(const wchar_t* key, ZrDbObject* object, ZrDbObjectId& id);
    Zorv::ErrorStatus setName(const wchar_t* key, const wchar_t* newKey); // eKeyExists
    // The entry goes; the object stays, without owner.
    Zorv::ErrorStatus remove(const wchar_t* key, ZrDbObjectId& id);
    Zorv::ErrorStatus remove(const wchar_t* key);
    Zorv::ErrorStatus remove(ZrDbObjectId id);

    ZrDbDictionaryIterator* newIterator() const; // the caller's

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    explicit ZrDbDictionary(ZrDbImpObject* imp);
};

// Answers its default for keys that it lacks.
class ZrDbDictionaryWithDefault : public ZrDbDictionary
{
    ZR_RX_MEMBERS(ZrDbDictionaryWithDefault)

public:
    ZrDbDictionaryWithDefault();
    ZrDbObjectId defaultId() const;
    Zorv::ErrorStatus setDefaultId(ZrDbObjectId id);
    Zorv::ErrorStatus getAt(const wchar_t* key, ZrDbObjectId& id) const;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

ZrString zrdbKeyOf(ZrDbObjectId id); // under which its dictionary keeps it; empty: none does

// What programs attach to an object: entries of its extension dictionary, which is made if there is none.
Zorv::ErrorStatus zrdbAttach(ZrDbObject* object, const wchar_t* key, ZrDbObject* attached); // stays open
ZrDbObjectId zrdbAttached(const ZrDbObject* object, const wchar_t* key);                    // null: nothing

// An entry that is nothing but its name.
class ZrDbPlaceHolder : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbPlaceHolder)

public:
    ZrDbPlaceHolder();
};

// Living entries, as they were when it was made; it needs no open dictionary.
class ZrDbDictionaryIterator
{
public:
    explicit ZrDbDictionaryIterator(const ZrDbDictionary* dictionary);

    const wchar_t* name() const { return m_entries[m_at].key.c_str(); }
    ZrDbObjectId objectId() const { return done() ? ZrDbObjectId() : m_entries[m_at].id; }
    template <class T> Zorv::ErrorStatus getObject(T*& object, ZrDb::OpenMode mode = ZrDb::kForRead) const
    {
        return zrdbOpenObject(object, objectId(), mode);
    }
    bool done() const { return m_at >= m_entries.size(); }
    bool next() { return ++m_at < m_entries.size(); }
    bool setPosition(ZrDbObjectId id); // false: it isn't there, and nothing changes

private:
    struct Entry {
        ZrString key;
        ZrDbObjectId id;
    };
    std::vector<Entry> m_entries;
    std::size_t m_at = 0;
};
