/*
 * Keeps account of entries that a written file has in the dictionaries of objects beyond those of
 * the drawing. add() hands out handles from one running number and must have been called for an
 * owner before its dictionary is written. Entries for a dictionary of the drawing are added by
 * writeEntry while that one is written; a dictionary made here is written whole by
 * writeDictionary.
 */
#include "database/exchange/scales/written_attachments.h"

#include "database/exchange/groups.h"
#include "database/stub.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHandle.h"

namespace zr
{

std::uint64_t WrittenAttachments::add(ZrDbStub* owner, const std::string& key, std::uint64_t further,
                                      std::uint64_t known)
{
    const auto [place, isNew] = m_dictionaries.try_emplace(owner);
    Dictionary& dictionary = place->second;
    if (isNew) {
        const ZrDbObjectId own = owner->slowObject()->extensionDictionary();
        dictionary.isInDrawing = !own.isErased();
        dictionary.handle = dictionary.isInDrawing ? own.handle().value() : m_firstHandle++;
    }
    // With 100 as the next handle, an owner without a dictionary and 3 further ones, the
    // dictionary gets 100 and the entry 101; 102 to 104 are left to the caller, and 105 is next.
    // With `known` the dictionary names that handle, but the new one is still reserved and
    // answered.
    const std::uint64_t entry = m_firstHandle;
    dictionary.entries.emplace_back(key, known ? known : entry);
    m_firstHandle += 1 + further;
    return entry;
}

const WrittenAttachments::Dictionary* WrittenAttachments::find(const ZrDbStub* owner) const
{
    const auto found = m_dictionaries.find(owner);
    return found == m_dictionaries.end() ? nullptr : &found->second;
}

std::uint64_t WrittenAttachments::dictionaryFor(const ZrDbObject& object) const
{
    const Dictionary* const made = find(object.objectId());
    return made && !made->isInDrawing ? made->handle : 0;
}

void WrittenAttachments::writeEntry(GroupWriter& out, const ZrDbDictionary& dictionary) const
{
    if (const Dictionary* const known = find(dictionary.ownerId()); known && known->isInDrawing)
        for (const auto& [key, handle] : known->entries)
            zr::writeEntry(out, key, handle);
}

std::uint64_t WrittenAttachments::writeDictionary(GroupWriter& out, const ZrDbObject& owner) const
{
    // The owner must have been added, as the result of find is used without a test.
    const Dictionary& dictionary = *find(owner.objectId());
    if (!dictionary.isInDrawing) {
        beginDictionary(out, dictionary.handle, owner.objectId().handle().value());
        for (const auto& [key, handle] : dictionary.entries)
            zr::writeEntry(out, key, handle);
    }
    return dictionary.handle;
}

void beginDictionary(GroupWriter& out, std::uint64_t handle, std::uint64_t owner)
{
    out.text(0, "DICTIONARY");
    out.handle(5, handle);
    out.handle(330, owner);
    out.text(100, "ZrDbDictionary");
    out.integer(280, 1); // its entries are copied with the object
    out.integer(281, 1);
}

void writeEntry(GroupWriter& out, const std::string& key, std::uint64_t handle)
{
    constexpr int keyCode = 3, ownedCode = 360;
    out.text(keyCode, key);
    out.handle(ownedCode, handle);
}

} // namespace zr
