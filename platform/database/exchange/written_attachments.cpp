/*
 * Gives handles to objects that are to hang on the extension dictionaries of others, and links
 * them there. add() has to come first for an owner. When the owner is written, dictionaryFor()
 * names a new dictionary or writeEntry() extends the one it has, and writeDictionary() later
 * writes the new one.
 */
#include "database/exchange/written_attachments.h"

#include "database/exchange/groups.h"
#include "database/stub.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHandle.h"

namespace zr
{

// Reserves `further` handles behind the entry for what it holds. From 200 on, with 4 further ones
// and no dictionary yet, the dictionary gets 200, the entry 201, and the next call begins at 206.
std::uint64_t WrittenAttachments::add(ZrDbStub* owner, const std::string& key, std::uint64_t further)
{
    const ZrDbObjectId own = owner->slowObject()->extensionDictionary();
    const std::uint64_t made = own.isErased() ? m_firstHandle++ : 0, entry = m_firstHandle;
    m_entries[owner] = {key, made ? made : own.handle().value(), entry, made == 0};
    m_firstHandle += 1 + further;
    return entry;
}

const WrittenAttachments::Entry* WrittenAttachments::find(const ZrDbStub* owner) const
{
    const auto found = m_entries.find(owner);
    return found == m_entries.end() ? nullptr : &found->second;
}

// Gives 0 if the drawing's own dictionary serves, since the owner names that one anyway.
std::uint64_t WrittenAttachments::dictionaryFor(const ZrDbObject& object) const
{
    const Entry* const entry = find(object.objectId());
    return entry && !entry->isInDrawing ? entry->dictionary : 0;
}

void WrittenAttachments::writeEntry(GroupWriter& out, const ZrDbDictionary& dictionary) const
{
    if (const Entry* const entry = find(dictionary.ownerId()); entry && entry->isInDrawing)
        zr::writeEntry(out, entry->key, entry->handle);
}

// The owner must have been added. What is returned is the owner of the entry, whether new or not.
std::uint64_t WrittenAttachments::writeDictionary(GroupWriter& out, const ZrDbObject& owner) const
{
    const Entry& entry = *find(owner.objectId());
    if (!entry.isInDrawing) {
        beginDictionary(out, entry.dictionary, owner.objectId().handle().value());
        zr::writeEntry(out, entry.key, entry.handle);
    }
    return entry.dictionary;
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
