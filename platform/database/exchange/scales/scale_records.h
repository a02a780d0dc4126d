// Other programs keep for each annotation scale of an object a record that says where it lies there, and how
// large it is.
#pragma once

#include "database/exchange/fields.h"
#include "database/group_lists.h"

class ZrDbEntity;
class ZrDbXrecord;

namespace zr
{

inline constexpr std::string_view endOfRecordType = "CONTEXTDATA_CLASS";

class ComputedPictures;

// Their groups before those of each kind.
namespace ScaleCode
{
inline constexpr int Version = 70, IsFirst = 290, Scale = 340;
inline constexpr int Picture = 2; // of a dimension
} // namespace ScaleCode

// One that came with a file.
class ScaleRecord
{
public:
    explicit ScaleRecord(const ZrDbXrecord& record, ObjectFinder* finder = nullptr);

    ZrDbObjectId scale() const { return m_scale; } // null: it isn't whole
    bool isFirst() const { return m_isFirst; }     // of that scale are the object's own fields

    double real(int code) const; // 0 without one
    bool flag(int code) const;
    ZrString text(int code) const;
    ZrGePoint3d point(int code) const;
    const resbuf* fields() const { return m_fields; } // behind what all of them have
    ObjectFinder& finder() const { return *m_finder; }

private:
    const resbuf* find(int code) const;

    const ValueList m_list;
    const resbuf* m_fields = nullptr;
    ObjectFinder* const m_finder;
    ZrDbObjectId m_scale;
    bool m_isFirst = false;
};

// An object, and how it is at one of its scales.
struct SeenAtScale {
    const ZrDbEntity &entity, &shown;
    ZrDbObjectId scale;
    const ComputedPictures* pictures;
    std::string_view release; // of the file
};

struct ScaleRecordKind {
    const char *type = nullptr, *name = nullptr; // of its class
    const ZrRxClass* aClass = nullptr;
    // Puts an object where it lies there. The first record is that of its own fields.
    void (*place)(const ScaleRecord& record, const ScaleRecord& first, ZrDbEntity& entity) = nullptr;
    void (*write)(FieldWriter& f, const ZrDbEntity& shown) = nullptr; // of an object as it is at the scale
    // Others keep more than the object has here: then one that came with a file is written, with what has
    // changed, and none is new.
    void (*rewrite)(FieldWriter& f, resbuf* record, const SeenAtScale& seen) = nullptr;
    bool (*suits)(const ZrDbXrecord& record, const ZrDbEntity& entity) = nullptr; // not each: to begin as it
};
const ScaleRecordKind* scaleRecordKindOf(const ZrDbEntity& entity); // null: these have none here

void rewriteRecord(FieldWriter& f, const ZrDbXrecord& pattern, const SeenAtScale& seen);

} // namespace zr
