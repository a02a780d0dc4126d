// What other programs keep for each annotation scale of an object, made anew for their files: here it belongs
// to the object itself.
#pragma once

#include <set>
#include <unordered_map>
#include <vector>

#include "database/exchange/scales/places_at_scales.h"
#include "database/exchange/scales/scale_records.h"
#include "database/exchange/scales/written_attachments.h"
#include "database/ZrDbEntity.h"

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
    // Whether it came with a picture for that scale, and nobody has changed it since.
    bool hasPictureAt(const ZrDbDimension& dimension, ZrDbObjectId scale) const;

private:
    const std::map<ZrDbStub*, OthersRecords> m_records;
};

class WrittenScales
{
public:
    // Of all annotative objects, and those in which views show them.
    WrittenScales(ZrDbImpDatabase& drawing, const ScalePatterns& patterns, const ProgramNames& names,
                  std::string_view release, std::uint64_t firstHandle);

    const WrittenAttachments& attachments() const { return m_attachments; }
    WrittenAttachments& attachments() { return m_attachments; } // others add theirs
    int withScales() const { return m_withScales; }             // with several
    int withoutScales() const { return m_withoutScales; }       // and those of them that lack these there
    std::set<const ScaleRecordKind*> kinds() const;
    void writeObjects(FieldWriter& f) const;

private:
    void add(const ZrDbEntity& entity, std::size_t scales);
    void addViews(const ZrDbDatabase& drawing);
    // The manager lists the list, and this a record for each scale.
    std::uint64_t managerOf(const ZrDbEntity& entity) const;
    std::uint64_t listOf(const ZrDbEntity& entity) const { return m_managers.at(entity.objectId()) + 1; }
    std::uint64_t recordOf(const ZrDbEntity& entity, std::size_t scale) const
    {
        return listOf(entity) + 1 + scale;
    }
    void writeDictionaries(GroupWriter& out, const ZrDbEntity& entity, std::size_t scales) const;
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
    const std::string_view m_release;
    const std::string m_keyOfManagers;
    WrittenAttachments m_attachments;
    std::vector<ZrDbStub*> m_entities; // without the attributes, which go with their references
    int m_withScales = 0, m_withoutScales = 0;
    std::unordered_map<ZrDbStub*, std::uint64_t> m_managers;
    std::vector<std::pair<ZrDbStub*, std::uint64_t>> m_views; // and what names their scale
};

} // namespace zr
