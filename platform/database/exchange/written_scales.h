// What other programs keep for each annotation scale of an object, made anew for their files: here it belongs
// to the object itself.
#pragma once

#include <set>
#include <unordered_map>
#include <vector>

#include "database/exchange/places_at_scales.h"
#include "database/exchange/scale_records.h"

class ZrDbDictionary;
class ZrDbImpDatabase;

namespace zr
{

// Records that came with the drawing: some say more than its objects do, so new ones begin as one of them.
class ScalePatterns
{
public:
    explicit ScalePatterns(ZrDbImpDatabase& drawing) : m_records(othersRecords(drawing)) {}
    // The object's own if there is such, or that of another one of its kind.
    const ZrDbXrecord* find(const ZrDbEntity& entity, ZrDbObjectId scale = {}) const;

private:
    const std::map<ZrDbStub*, OthersRecords> m_records;
};

class WrittenScales
{
public:
    // Of all annotative objects. The new dictionaries and records take handles from the first one on.
    WrittenScales(ZrDbImpDatabase& drawing, const ScalePatterns& patterns, std::uint64_t firstHandle);

    std::uint64_t handleCount() const { return m_handleCount; }
    std::set<const ScaleRecordKind*> kinds() const;

    // 0: nothing was made for it.
    std::uint64_t dictionaryFor(const ZrDbObject& object) const; // which has none in the drawing
    void writeEntry(GroupWriter& out, const ZrDbDictionary& dictionary) const; // of one that the drawing has
    void writeObjects(FieldWriter& f) const;

private:
    struct Object {
        ZrDbStub* stub;
        std::uint64_t firstHandle;
        std::size_t scales;
        bool hasDictionary;

        std::uint64_t dictionary() const { return firstHandle; }
        std::uint64_t manager() const { return firstHandle + 1; }
        std::uint64_t list() const { return firstHandle + 2; }
        std::uint64_t record(std::size_t scale) const { return firstHandle + 3 + scale; }
    };

    void add(const ZrDbEntity& entity, std::size_t scales);
    const Object* find(const ZrDbStub* stub) const;
    void writeDictionaries(GroupWriter& out, const Object& object) const;
    void writeScales(FieldWriter& f, const ZrDbEntity& entity) const;
    struct Scale {
        std::size_t index; // among those of the object
        ZrDbObjectId id;
    };
    void writeRecord(FieldWriter& f, const ZrDbEntity& entity, const Scale& scale,
                     const ZrDbEntity& shown) const;
    void writeHead(GroupWriter& out, std::string_view type, const ZrDbEntity& entity,
                   const Scale& scale) const;

    const ScalePatterns& m_patterns;
    std::uint64_t m_firstHandle, m_handleCount = 0;
    std::vector<ZrDbStub*> m_entities; // without the attributes, which go with their references
    std::unordered_map<const ZrDbStub*, Object> m_objects;
};

} // namespace zr
