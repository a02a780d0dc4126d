/*
 * Reads one node of an old solid from the extended data of a drawing object. readNode finds the
 * application's entry and the kind, then readBody takes what belongs to that kind and readPlace
 * what follows. They share one Values cursor that only moves forward, so the order of the calls is
 * the order of the record. Missing values aren't checked one by one: the cursor remembers that it
 * ran out, and readNode then rejects the node.
 */
#include "oldsolids/private/node_record.h"

#include "database/group_lists.h"

namespace
{

enum : short { Text = 1000, Application = 1001, Handle = 1005, Point = 1010, Real = 1040, Short = 1070 };

// Each value is the next one of its type, whatever stands before it.
class Values
{
public:
    // The list isn't owned and must outlive this object.
    explicit Values(const resbuf* list) : m_next(list) {}

    bool enter(const wchar_t* application)
    {
        while (const resbuf* const item = take())
            if (item->restype == Application && item->value.stringValue &&
                ZrString(item->value.stringValue).equalsNoCase(application))
                return true;
        return false;
    }
    bool hasEnded() const { return m_hasEnded; } // a value was missing
    const resbuf* take()
    {
        const resbuf* const item = m_next;
        m_next = item ? item->next : nullptr;
        return item;
    }
    void pass(short type, int count = 1)
    {
        while (count-- > 0)
            seek(type);
    }
    short takeShort() { return seek(Short).shortValue; }
    double takeReal() { return seek(Real).realValue; }
    ZrGePoint3d takePoint()
    {
        const zds_u_val& value = seek(Point);
        return {value.pointValue[0], value.pointValue[1], value.pointValue[2]};
    }
    ZrDbHandle takeHandle()
    {
        const wchar_t* const text = seek(Handle).stringValue;
        return text ? ZrDbHandle(text) : ZrDbHandle();
    }

private:
    // Values of other types are skipped for good. If none of the type is left, the cursor stands
    // at the end and each further call gives zeros or a null text, so callers can go on until
    // hasEnded is asked.
    const zds_u_val& seek(short type)
    {
        static constexpr zds_u_val nothing{};
        while (const resbuf* const item = take())
            if (item->restype == type)
                return item->value;
        m_hasEnded = true;
        return nothing;
    }

    const resbuf* m_next;
    bool m_hasEnded = false;
};

std::vector<LgsPoint> takeProfile(Values& values, int count)
{
    std::vector<LgsPoint> profile;
    // The count comes from the record. Without the second condition, a count of 30000 in a short
    // record would append as many empty points. A count below 1 gives none.
    while (count-- > 0 && !values.hasEnded()) {
        const ZrGePoint3d point = values.takePoint();
        // Z carries the flag: 1 and 1.5 give 1, while 0 and 2 give 0.
        profile.push_back({point.x, point.y, point.z >= 1 && point.z < 2 ? 1 : 0});
    }
    return profile;
}

void readBlend(Values& values, LgsNodeRecord& record)
{
    record.blendType = values.takeShort();
    record.sizes = values.takePoint();
    record.moreSizes = values.takePoint();
    for (ZrGeVector3d& normal : record.endNormals)
        normal = values.takePoint().asVector();
}

void readSweep(Values& values, LgsNodeRecord& record)
{
    const int count = values.takeShort();
    if (record.kind == LgsNodeKind::Extrusion)
        record.height = values.takeReal();
    record.angle = values.takeReal();
    record.profile = takeProfile(values, count);
}

// It stands behind what comes next, and may be missing.
bool isExact(Values ahead, bool isLong)
{
    // The cursor is a copy, so readPlace still finds what is taken here, and running out doesn't
    // make readNode reject the node. Two values go whatever their type, so that a Short among them
    // isn't taken for the mode.
    if (isLong) {
        ahead.take();
        ahead.take();
    }
    const short mode = ahead.takeShort();
    // A missing mode counts as not exact, which leads to the coarse tolerance in outlineOf.
    return !ahead.hasEnded() && mode != 1;
}

void readBody(Values& values, LgsNodeRecord& record, bool isLong)
{
    switch (record.kind) {
    case LgsNodeKind::Boolean:
        record.operation = values.takeShort();
        record.left = values.takeHandle();
        record.right = values.takeHandle();
        return;
    case LgsNodeKind::Fillet:
    case LgsNodeKind::Chamfer: return readBlend(values, record);
    case LgsNodeKind::Extrusion:
    case LgsNodeKind::Revolution:
        readSweep(values, record);
        record.isExact = isExact(values, isLong);
        return;
    default: record.sizes = values.takePoint();
    }
}

void readPlace(Values& values, LgsNodeRecord& record, bool isLong, bool isRoot)
{
    values.pass(Handle, 3);
    values.pass(Real);
    record.scale = values.takeReal();
    if (isLong)
        values.pass(Short);
    values.pass(Text, 2);
    // The rest keeps its defaults. Asking for it would make readNode reject a root whose record
    // lacks it.
    if (isRoot)
        return;
    record.origin = values.takePoint();
    record.zAxis = values.takePoint().asVector();
    record.rotation = values.takeReal();
}

} // namespace

std::optional<LgsNodeRecord> readNode(const ZrDbObject& object, bool isRoot)
{
    const ValueList list(object.xData());
    Values values(list.get());
    if (!values.enter(lgsApplication))
        return {};
    const bool isLong = values.takeShort() == 1;
    // The low byte alone is the kind: 265 is 256 + 9 and gives Revolution. The mask also leaves
    // nothing below 0, so one check against the last kind is enough before the cast.
    const int kind = values.takeShort() & 0xff;
    if (kind > static_cast<int>(LgsNodeKind::Wedge))
        return {};
    if (isLong)
        values.pass(Short);
    LgsNodeRecord record;
    record.kind = static_cast<LgsNodeKind>(kind);
    readBody(values, record, isLong);
    readPlace(values, record, isLong, isRoot);
    return values.hasEnded() ? std::nullopt : std::optional(std::move(record));
}
