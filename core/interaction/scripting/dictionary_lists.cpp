// Dictionaries, entry by entry.
#include <map>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/annotation_scales.h"
#include "database/classic_lists.h"
#include "database/exchange/dictionary_keys.h"
#include "database/open_objects.h"
#include "database/symbol_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbTableStyle.h"
#include "documents/current_database.h"
#include "scripting/object_lists.h"
#include "scripting/private/named_objects.h"

namespace
{

using Dictionary = ZrDbObjectPointer<ZrDbDictionary>;

struct LastEntries { // that programs have seen, in one drawing
    std::map<ZrDbObjectId, ZrDbObjectId> ofDictionary;
};

ZrDbObjectId& lastEntryOf(const ZrDbDictionary& dictionary)
{
    // A dictionary not seen before gets a null entry here, which makes the walk begin at its
    // start.
    return GetDocGlobals()->part<LastEntries>().ofDictionary[dictionary.objectId()];
}

// What programs may do with the drawing's own dictionaries.
struct Policy {
    ZrDbObjectId (ZrDbDatabase::*dictionary)() const;
    ZrRxClass* holds; // null: any object
    bool keysAreNames, mayRemove, mayRename;
};

// Compares ids with those of the current drawing, which must exist. A dictionary that isn't in the
// table gets the last policy: it holds any object that mayHold lets through, and its keys may be
// removed and renamed.
Policy policyOf(ZrDbObjectId dictionary)
{
    const Policy known[] = {
        {&ZrDbDatabase::groupDictionaryId, ZrDbGroup::desc(), true, true, true},
        {&ZrDbDatabase::layoutDictionaryId, ZrDbLayout::desc(), false, false, false},
        {&ZrDbDatabase::plotSettingsDictionaryId, ZrDbPlotSettings::desc(), false, false, true},
        {&ZrDbDatabase::plotStyleNameDictionaryId, ZrDbPlaceHolder::desc(), false, false, true},
        {&ZrDbDatabase::scaleListDictionaryId, ZrDbScale::desc(), false, false, true},
        {&ZrDbDatabase::mLStyleDictionaryId, ZrDbMlineStyle::desc(), true, true, true},
        {&ZrDbDatabase::tableStyleDictionaryId, ZrDbTableStyle::desc(), true, true, true},
    };
    for (const Policy& each : known)
        if ((curDwg->*each.dictionary)() == dictionary)
            return each;
    return {nullptr, nullptr, false, true, true};
}

// The drawing's own dictionaries are also found by the names that lists of groups show.
ZrDbObjectId entryOf(const ZrDbDictionary& dictionary, const ZrString& key)
{
    ZrDbObjectId id;
    // The qualified call uses the lookup of the base class even where a derived class overrides
    // it.
    if (dictionary.ZrDbDictionary::getAt(key, id) == Zorv::eOk || !curDwg ||
        dictionary.objectId() != curDwg->namedObjectsDictionaryId())
        return id;
    const ZrString own = zr::ownDictionaryKey(ZrString(key).makeUpper(), zr::DictionaryOf::Drawing);
    // The translated key is used only if it leads back to the given text, apart from case.
    // Otherwise a key that merely resembles one of these names could find an entry.
    if (key.equalsNoCase(zr::exchangeDictionaryKey(own, zr::DictionaryOf::Drawing)))
        dictionary.ZrDbDictionary::getAt(own, id);
    return id;
}

// Drawings can't do without these.
bool isNeeded(const ZrDbDictionary& dictionary, const wchar_t* key)
{
    // A missing key isn't needed; the caller then goes on and reports what the dictionary itself
    // says about it.
    const ZrDbObjectId entry = entryOf(dictionary, key);
    if (entry.isNull())
        return false;
    if (dictionary.objectId() == curDwg->mLStyleDictionaryId() ||
        dictionary.objectId() == curDwg->tableStyleDictionaryId())
        return ZrString(key).equalsNoCase(L"Standard");
    // An entry of the named objects dictionary is needed if policyOf knows it, which shows in its
    // member pointer being set. The list of scales is the exception and may go.
    return dictionary.objectId() == curDwg->namedObjectsDictionaryId() && policyOf(entry).dictionary &&
           entry != curDwg->scaleListDictionaryId();
}

bool isPossibleKey(const Policy& policy, const wchar_t* key)
{
    // The rules for symbol names apply only where the key is also the name of the object;
    // elsewhere any text that isn't empty will do.
    return key && *key && (!policy.keysAreNames || zrdbIsValidOldSymbolName(key, false));
}

bool mayHold(const Policy& policy, const ZrDbObject& object)
{
    // Entities and records of symbol tables are refused in any dictionary, before the policy's own
    // class is looked at.
    return !object.isKindOf(ZrDbEntity::desc()) && !object.isKindOf(ZrDbSymbolTableRecord::desc()) &&
           (!policy.holds || object.isKindOf(policy.holds));
}

// Open for writing; else ERRNO says why not.
Dictionary dictionaryToChange(const zds_name* name)
{
    // Callers must test the result before using it. If it is open, a current drawing exists, too,
    // which policyOf and isNeeded rely on.
    const ZrDbObjectId id = objectNamed(name);
    Dictionary dictionary;
    if (isOfOtherDrawing(id))
        refuse(ListError::ForeignName);
    else if (id.isNull() || !curDwg)
        refuse(ListError::NoDictionary);
    else if (const Zorv::ErrorStatus status = dictionary.open(id, ZrDb::kForWrite); status != Zorv::eOk)
        refuse(ListError::OfDrawing + status);
    return dictionary;
}

int answer(Zorv::ErrorStatus status)
{
    // Errors of the drawing are moved up by OfDrawing, so that they don't meet the list functions'
    // own numbers.
    return status == Zorv::eOk ? ListStatus::Normal : refuse(ListError::OfDrawing + status);
}
} // namespace

int zrdbNamedObjDict(zds_name* dictionary)
{
    const ZrDbObjectId id = zrdbNamedObjDict();
    return listStatus(dictionary && !id.isNull() && zrdbGetZdsName(*dictionary, id) == Zorv::eOk);
}

resbuf* zrdbDictNext(const zds_name* name, int rewind)
{
    const Dictionary dictionary(objectNamed(name));
    if (!dictionary) {
        refuse(ListError::NoEntry);
        return nullptr;
    }
    ZrDbObjectId& last = lastEntryOf(*dictionary);
    // An entry that was removed since the last call can't be continued from, so the walk starts
    // anew.
    if (rewind || !dictionary->has(last))
        last = {};
    const std::unique_ptr<ZrDbDictionaryIterator> each(dictionary->newIterator());
    // The iterator steps on only if it found the last entry: after A in A, B, C it stands on B.
    if (each->setPosition(last))
        each->next();
    // Entries that give no list are passed over. The position moves only when a list is returned,
    // so after the last entry further calls keep returning null until a rewind.
    for (; !each->done(); each->next())
        if (resbuf* const list = listOfObject(each->objectId())) {
            last = each->objectId();
            return list;
        }
    return nullptr;
}

resbuf* zrdbDictSearch(const zds_name* name, const wchar_t* key, int setNext)
{
    const Dictionary dictionary(objectNamed(name));
    const ZrDbObjectId id = dictionary ? entryOf(*dictionary, key ? key : L"") : ZrDbObjectId();
    resbuf* const list = id.isNull() ? nullptr : listOfObject(id);
    if (!list)
        refuse(ListError::NoEntry);
    else if (setNext)
        lastEntryOf(*dictionary) = id;
    return list;
}

int zrdbDictAdd(const zds_name* name, const wchar_t* key, const zds_name* objectName)
{
    const Dictionary dictionary = dictionaryToChange(name);
    if (!dictionary)
        return ListStatus::Error;
    const Policy policy = policyOf(dictionary->objectId());
    if (!isPossibleKey(policy, key))
        return refuse(ListError::KeyRefused);
    // An existing key is refused here, since an entry is not to be replaced by adding.
    if (dictionary->has(key))
        return refuse(ListError::KeyExists);
    const ZrDbObjectId id = ownObjectNamed(objectName);
    if (id.isNull())
        return ListStatus::Error;
    const ZrDbObjectPointer<ZrDbObject> object(id, ZrDb::kForWrite);
    if (!object)
        return refuse(ListError::OfDrawing + object.openStatus());
    if (!mayHold(policy, *object))
        return refuse(ListError::WrongObject);
    ZrDbObjectId added;
    return answer(dictionary->setAt(key, &*object, added));
}

int zrdbDictRemove(const zds_name* name, const wchar_t* key)
{
    const Dictionary dictionary = dictionaryToChange(name);
    if (!dictionary)
        return ListStatus::Error;
    const Policy policy = policyOf(dictionary->objectId());
    if (!isPossibleKey(policy, key) || !policy.mayRemove || isNeeded(*dictionary, key))
        return refuse(ListError::KeyRefused);
    // The id has to be caught during removal, because afterwards the key no longer leads to the
    // object.
    ZrDbObjectId removed;
    if (const Zorv::ErrorStatus status = dictionary->remove(key, removed); status != Zorv::eOk)
        return answer(status);
    if (!policy.keysAreNames)
        return ListStatus::Normal; // the program has the object still
    // Where keys are names, as with groups and styles for multiple lines or tables, the object is
    // erased with its entry.
    const ZrDbObjectPointer<ZrDbObject> object(removed, ZrDb::kForWrite);
    return answer(object ? object->erase() : object.openStatus());
}

int zrdbDictRename(const zds_name* name, const wchar_t* oldKey, const wchar_t* newKey)
{
    const Dictionary dictionary = dictionaryToChange(name);
    if (!dictionary)
        return ListStatus::Error;
    const Policy policy = policyOf(dictionary->objectId());
    if (!isPossibleKey(policy, oldKey) || !isPossibleKey(policy, newKey) || !policy.mayRename ||
        isNeeded(*dictionary, oldKey))
        return refuse(ListError::KeyRefused);
    // Renaming a key to itself is refused as well, because the new key is then found.
    return dictionary->has(newKey) ? refuse(ListError::KeyExists)
                                   : answer(dictionary->setName(oldKey, newKey));
}
