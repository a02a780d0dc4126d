// Other programs keep for each annotation scale of an object a record that says where it lies there, and how
// large it is.
#pragma once

#include "database/exchange/fields.h"
#include "database/group_lists.h"

class ZrDbEntity;
class ZrDbXrecord;

namespace zr
{

inline constexpr std::string_view endOfRecordType = "OBJECTCONTEXTDATA_CLASS";

// One that came with a file.
class ScaleRecord
{
public:
    explicit ScaleRecord(const ZrDbXrecord& record);

    ZrDbObjectId scale() const { return m_scale; } // null: it isn't whole
    bool isFirst() const { return m_isFirst; }     // of that scale are the object's own fields

    double real(int code) const; // 0 without one
    ZrGePoint3d point(int code) const;

private:
    const resbuf* find(int code) const;

    const ValueList m_list;
    const resbuf* m_fields = nullptr; // behind what all of them have
    ZrDbObjectId m_scale;
    bool m_isFirst = false;
};

struct ScaleRecordKind {
    const char *type, *name; // of its class
    const ZrRxClass* aClass;
    void (*write)(FieldWriter& f, const ZrDbEntity& shown);       // of an object as it is at the scale
    void (*place)(const ScaleRecord& record, ZrDbEntity& entity); // puts it where it lies there
};
const ScaleRecordKind* scaleRecordKindOf(const ZrDbEntity& entity); // null: these have none here

} // namespace zr
