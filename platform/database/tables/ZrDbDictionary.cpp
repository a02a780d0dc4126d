/*
 * Keeps a list of keys and the objects they name, and finds an object by its key whatever the
 * case, through an index that is built when somebody searches. Erased objects stay in the list,
 * hidden from most questions, so that their keys return with them. The index holds positions:
 * appending needs no care, as the next search takes in the new tail, but whatever moves or renames
 * entries must call forgetKeys(). The variant with a default answers for missing keys, and the
 * iterator walks a copy of the list.
 */
#include "database/ZrDbDictionary.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "database/known_by_name.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "runtime/encoded_text.h"
#include "runtime/fold.h"

ZR_RX_CLASS(ZrDbDictionary, L"ZrDbObject", zrrxInstantiateClass<ZrDbDictionary>, 0, L"DICTIONARY")
ZR_RX_CLASS(ZrDbDictionaryWithDefault, L"ZrDbDictionary", zrrxInstantiateClass<ZrDbDictionaryWithDefault>)
ZR_RX_CLASS(ZrDbPlaceHolder, L"ZrDbObject", zrrxInstantiateClass<ZrDbPlaceHolder>)

ZrDbPlaceHolder::ZrDbPlaceHolder() : ZrDbObject(new ZrDbImpObject) {}

namespace
{

// id mustn't be null: searching, counting and walking ask it for isErased() without a check.
struct Entry {
    ZrString key;
    ZrDbStub* id;
};

class Data : public ZrDbImpObject
{
public:
    std::vector<Entry> entries;
    ZrDbObjectId defaultId;

    // Places by folded key, made when somebody searches.
    std::unordered_multimap<std::uint64_t, std::size_t> places;
    // The entries before this position are in places. With 5 entries and placed at 3, the next
    // search adds positions 3 and 4.
    std::size_t placed = 0;
    // Both go together: with placed at 0 the next search indexes the whole list again. Clearing
    // only places would leave the old entries unfindable.
    void forgetKeys()
    {
        places.clear();
        placed = 0;
    }
};

Data& data(const ZrDbDictionary* dictionary)
{
    return static_cast<Data&>(*dictionary->imp());
}

// Composes and folds as the comparison in find() does. Keys that are equal there must have equal
// hashes, or the search would look in the wrong place.
std::uint64_t hashOf(const ZrString& key)
{
    const ZrString letters = zr::composed(key);
    return zr::hashFolded(letters.c_str(), letters.size());
}

// With erased ones: their keys come back when the object does.
Entry* find(const ZrDbDictionary* dictionary, const wchar_t* key, bool erasedToo)
{
    // First brings the index up to date. The pointer that is returned goes into the vector, so it
    // holds only until entries are added or removed.
    Data& all = data(dictionary);
    for (; all.placed < all.entries.size(); ++all.placed)
        all.places.emplace(hashOf(all.entries[all.placed].key), all.placed);
    const ZrString wanted = zr::composed(key);
    const auto [first, last] = all.places.equal_range(hashOf(wanted));
    // Different keys can share a hash, so each candidate is compared in full. An erased one is
    // passed over, unless it is wanted, and the search goes on.
    for (auto place = first; place != last; ++place)
        if (Entry& entry = all.entries[place->second];
            wanted.equalsNoCase(zr::composed(entry.key)) && (erasedToo || !entry.id->isErased()))
            return &entry;
    return nullptr;
}

} // namespace

ZrDbDictionary::ZrDbDictionary() : ZrDbDictionary(new Data) {}
// imp must be a Data, as data() casts to it without a check.
ZrDbDictionary::ZrDbDictionary(ZrDbImpObject* imp) : ZrDbObject(imp) {}

Zorv::ErrorStatus ZrDbDictionary::getAt(const wchar_t* key, ZrDbObjectId& id) const
{
    const Entry* const entry = find(this, key, false);
    id = entry ? entry->id : nullptr;
    return entry ? Zorv::eOk : Zorv::eKeyNotFound;
}

// Looks through the whole list, since the index goes by key. Erased objects are found as well,
// which is why has() asks for that separately.
Zorv::ErrorStatus ZrDbDictionary::nameAt(ZrDbObjectId id, ZrString& key) const
{
    for (const Entry& entry : data(this).entries)
        if (entry.id == static_cast<ZrDbStub*>(id)) {
            key = entry.key;
            return Zorv::eOk;
        }
    return Zorv::eKeyNotFound;
}

// The key is known only to the owner, so that is opened. The result is empty for a null id and
// when the owner isn't a dictionary.
ZrString zrdbKeyOf(ZrDbObjectId id)
{
    ZrString key;
    const ZrDbObjectPointer<ZrDbDictionary> owner(id.isNull() ? nullptr : static_cast<ZrDbStub*>(id)->owner);
    if (owner)
        owner->nameAt(id, key);
    return key;
}

bool ZrDbDictionary::has(const wchar_t* key) const
{
    return find(this, key, false);
}

bool ZrDbDictionary::has(ZrDbObjectId id) const
{
    ZrString key;
    return !id.isErased() && nameAt(id, key) == Zorv::eOk;
}

int ZrDbDictionary::numEntries() const
{
    const std::vector<Entry>& entries = data(this).entries;
    return static_cast<int>(std::count_if(entries.begin(), entries.end(),
                                          [](const Entry& entry) { return !entry.id->isErased(); }));
}

// Puts an object under a key: one that is in no drawing is added to this one, one that is in it
// already changes its owner. If the key is taken, the new object replaces the former, which is
// erased.
Zorv::ErrorStatus ZrDbDictionary::setAt(const wchar_t* key, ZrDbObject* object, ZrDbObjectId& id)
{
    id = {};
    if (!object || !key || !*key)
        return object ? Zorv::eBadKey : Zorv::eNullObject;
    ZrDbImpDatabase* const database = imp()->database();
    if (!database)
        return Zorv::eNoDatabase;
    if (object->database() && object->database() != database->database())
        return Zorv::eOtherDatabase;
    ZrString made;
    // The key "*" asks for a name to be made. If *A1 and *A2 are taken, the loop makes *A1, *A2
    // and ends with *A3. made must live as long as key, which then points into it.
    if (ZrString(key) == L"*") {
        for (int number = 1; made.empty() || has(made); ++number)
            made = ZrString::format(L"*A%d", number);
        key = made.c_str();
    }
    // A new object takes its key along when it is undone, and brings it back: for that the others needn't be
    // kept, of which there may be thousands.
    const bool isNew = !object->database() && !find(this, key, true);
    if (const Zorv::ErrorStatus status = assertWriteEnabled(!isNew); status != Zorv::eOk)
        return status;
    const Zorv::ErrorStatus status =
        object->database() ? object->setOwnerId(objectId()) : database->add(object, objectId());
    if (status != Zorv::eOk)
        return status;
    id = object->objectId();
    // Erased ones count here: an entry left by an erased object is taken over, so the list doesn't
    // get the same key twice.
    Entry* const former = find(this, key, true);
    if (!former) {
        data(this).entries.push_back({key, id});
        return Zorv::eOk;
    }
    // The entry keeps its place and the spelling of its key: setting "DOOR" over "Door" leaves
    // "Door". When the same object is set again, replaced equals id and nothing is erased.
    const ZrDbObjectId replaced = std::exchange(former->id, static_cast<ZrDbStub*>(id));
    if (ZrDbObjectPointer<ZrDbObject> old(replaced, ZrDb::kForWrite); replaced != id && old)
        old->erase();
    return Zorv::eOk;
}

// Does none of what setAt() does besides listing: no check of the key, no owner, no write access.
// The caller must bring a new key and an object that isn't null.
void zr::enlist(ZrDbDictionary& dictionary, ZrDbStub* object, const ZrString& key)
{
    data(&dictionary).entries.push_back({key, object});
}

Zorv::ErrorStatus ZrDbDictionary::setName(const wchar_t* key, const wchar_t* newKey)
{
    const Entry* const entry = find(this, key, false);
    if (!entry)
        return Zorv::eKeyNotFound;
    if (!newKey || !*newKey)
        return Zorv::eBadKey;
    // Kept as a position, which still holds should the vector be moved before the key is changed.
    const auto place = static_cast<std::size_t>(entry - data(this).entries.data());
    // A change of case finds the entry itself, as when "Door" becomes "DOOR", and that is allowed.
    if (const Entry* const other = find(this, newKey, false); other && other != entry)
        return Zorv::eKeyExists;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const ZrString before = std::exchange(data(this).entries[place].key, newKey);
    // The hash of the old key is still in the index, so it must go before followNewKey() might
    // search for the new one.
    data(this).forgetKeys();
    zr::followNewKey(*this, before, newKey);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbDictionary::remove(const wchar_t* key, ZrDbObjectId& id)
{
    id = {};
    const Entry* const entry = find(this, key, false);
    if (!entry)
        return Zorv::eKeyNotFound;
    const auto place = entry - data(this).entries.data();
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    std::vector<Entry>& entries = data(this).entries;
    id = entries[static_cast<std::size_t>(place)].id;
    entries.erase(entries.begin() + place);
    // Later entries have moved up: without position 2, what was at 3 is now at 2, and the index
    // would point beside it.
    data(this).forgetKeys();
    // The object isn't erased, it merely has no owner. dwgInFields() gives it back when the entry
    // returns.
    static_cast<ZrDbStub*>(id)->owner = nullptr;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbDictionary::remove(const wchar_t* key)
{
    ZrDbObjectId id;
    return remove(key, id);
}

Zorv::ErrorStatus ZrDbDictionary::remove(ZrDbObjectId id)
{
    ZrString key;
    const Zorv::ErrorStatus status = nameAt(id, key);
    return status == Zorv::eOk ? remove(key) : status;
}

// The caller deletes it.
ZrDbDictionaryIterator* ZrDbDictionary::newIterator() const
{
    return new ZrDbDictionaryIterator(this);
}

void ZrDbDictionary::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    const std::vector<Entry>& entries = data(this).entries;
    // Counts erased entries too, as each is written with its key. The reader has to go through
    // that many pairs, even if it drops some.
    filer->writeUInt(entries.size());
    for (const Entry& entry : entries) {
        filer->writeText(entry.key);
        filer->writeHardOwnershipId(entry.id);
    }
}

Zorv::ErrorStatus ZrDbDictionary::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    Data& all = data(this);
    all.entries.clear();
    all.forgetKeys();
    // Ends at the first failure as well, so a damaged count, however large, doesn't keep it going
    // when the data has run out.
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left) {
        const ZrString key = filer->readText();
        ZrDbStub* const id = filer->readHardOwnershipId();
        if (!id)
            continue; // erased objects aren't saved
        all.entries.push_back({key, id});
        if (!id->owner) // it was taken out, and comes back
            id->owner = objectId();
    }
    return filer->filerStatus();
}

// With a default

ZrDbDictionaryWithDefault::ZrDbDictionaryWithDefault() : ZrDbDictionary(new Data) {}

ZrDbObjectId ZrDbDictionaryWithDefault::defaultId() const
{
    return data(this).defaultId;
}

Zorv::ErrorStatus ZrDbDictionaryWithDefault::setDefaultId(ZrDbObjectId id)
{
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).defaultId = id;
    return status;
}

// A missing key gives the default with eOk, so the status doesn't tell which of the two it was;
// has() still knows just the real keys. eKeyNotFound remains for a default that is itself erased.
Zorv::ErrorStatus ZrDbDictionaryWithDefault::getAt(const wchar_t* key, ZrDbObjectId& id) const
{
    if (ZrDbDictionary::getAt(key, id) != Zorv::eOk)
        id = defaultId();
    return id.isErased() ? Zorv::eKeyNotFound : Zorv::eOk;
}

void ZrDbDictionaryWithDefault::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbDictionary::dwgOutFields(filer);
    // Comes after the base's fields, as it is read. It is a pointer and no ownership, unlike the
    // ids of the entries.
    filer->writeHardPointerId(defaultId());
}

Zorv::ErrorStatus ZrDbDictionaryWithDefault::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbDictionary::dwgInFields(filer);
    data(this).defaultId = filer->readHardPointerId();
    return filer->filerStatus();
}

// Walking

ZrDbDictionaryIterator::ZrDbDictionaryIterator(const ZrDbDictionary* dictionary)
{
    // Copies what is living now, so the dictionary may change during the walk: later entries don't
    // show up, and those removed still do. The :: is needed because the iterator has an Entry of
    // its own.
    for (const ::Entry& entry : data(dictionary).entries)
        if (!entry.id->isErased())
            m_entries.push_back({entry.key, entry.id});
}

bool ZrDbDictionaryIterator::setPosition(ZrDbObjectId id)
{
    const auto found =
        std::find_if(m_entries.begin(), m_entries.end(), [=](const Entry& entry) { return entry.id == id; });
    // An unknown id leaves the position where it was.
    if (found == m_entries.end())
        return false;
    m_at = static_cast<std::size_t>(found - m_entries.begin());
    return true;
}
