// What only a file for others has in the dictionaries of its objects. Some objects get one for that.
#pragma once

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "database/ZrDbObject.h"

class ZrDbDictionary;

namespace zr
{

class GroupWriter;

class WrittenAttachments
{
public:
    explicit WrittenAttachments(std::uint64_t firstHandle) : m_firstHandle(firstHandle) {}

    // Answers the entry's handle; the next ones are free for what belongs to it. `known`: it has one already.
    std::uint64_t add(ZrDbStub* owner, const std::string& key, std::uint64_t further,
                      std::uint64_t known = 0);
    bool has(const ZrDbObject& object) const { return find(object.objectId()); }
    std::uint64_t nextHandle() const { return m_firstHandle; }

    std::uint64_t dictionaryFor(const ZrDbObject& object) const; // made here; 0: none was needed
    void writeEntry(GroupWriter& out, const ZrDbDictionary& dictionary) const; // of one that the drawing has
    // That of the owner, if it was made here; answers its handle.
    std::uint64_t writeDictionary(GroupWriter& out, const ZrDbObject& owner) const;

private:
    struct Dictionary {
        std::uint64_t handle = 0;
        bool isInDrawing = false;
        std::vector<std::pair<std::string, std::uint64_t>> entries;
    };
    const Dictionary* find(const ZrDbStub* owner) const;

    std::uint64_t m_firstHandle;
    std::unordered_map<const ZrDbStub*, Dictionary> m_dictionaries;
};

// A dictionary that owns what it names.
void beginDictionary(GroupWriter& out, std::uint64_t handle, std::uint64_t owner);
void writeEntry(GroupWriter& out, const std::string& key, std::uint64_t handle);

} // namespace zr
