// Naming a part of an object: a face or an edge of a solid, a segment of a polyline, an object in a block.
#pragma once

#include "database/ZrDbObject.h"

namespace ZrDb
{

enum SubentType : int {
    kNullSubentType = 0,
    kFaceSubentType = 1,
    kEdgeSubentType = 2,
    kVertexSubentType = 3,
    kClassSubentType = 5 // what its class says
};

} // namespace ZrDb

class ZrDbSubentId
{
public:
    constexpr ZrDbSubentId() = default;
    constexpr ZrDbSubentId(ZrDb::SubentType type, long long index, const ZrRxClass* typeClass = nullptr)
        : m_class(typeClass), m_index(index), m_type(type)
    {
    }

    constexpr ZrDb::SubentType type() const { return m_type; }
    constexpr long long index() const { return m_index; } // counted for each type from 1
    constexpr const ZrRxClass* typeClass() const { return m_class; }
    constexpr bool isNull() const { return m_type == ZrDb::kNullSubentType; }
    constexpr bool operator==(const ZrDbSubentId&) const = default;

private:
    const ZrRxClass* m_class = nullptr;
    long long m_index = 0;
    ZrDb::SubentType m_type = ZrDb::kNullSubentType;
};

inline constexpr ZrDbSubentId kNullSubentId{};

// The objects from the outermost container to the one that has the part, then the part. Without a part it
// names that object.
class ZrDbFullSubentPath
{
public:
    ZrDbFullSubentPath() = default;
    explicit ZrDbFullSubentPath(ZrDbObjectId object, ZrDbSubentId part = {}) : m_part(part)
    {
        m_objects.append(object);
    }
    ZrDbFullSubentPath(ZrDbObjectIdArray objects, ZrDbSubentId part)
        : m_objects(static_cast<ZrDbObjectIdArray&&>(objects)), m_part(part)
    {
    }

    const ZrDbObjectIdArray& objectIds() const { return m_objects; }
    ZrDbObjectIdArray& objectIds() { return m_objects; }
    const ZrDbSubentId& subentId() const { return m_part; }
    void setSubentId(const ZrDbSubentId& part) { m_part = part; }
    bool operator==(const ZrDbFullSubentPath& other) const
    {
        return m_part == other.m_part && m_objects == other.m_objects;
    }

private:
    ZrDbObjectIdArray m_objects;
    ZrDbSubentId m_part;
};
