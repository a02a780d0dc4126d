/*
 * Carries the place of texts, paragraphs and block references at one annotation scale to and from
 * records. scaleRecordKindOf picks the row that fits an entity; its write function puts out the
 * fields, and its place function reads them back by their codes through a ScaleRecord. Both
 * functions of a row must agree on what a code means, since the same code means different things
 * in different rows.
 */
#include "database/exchange/scale_records.h"

#include <algorithm>

#include "database/classic_lists.h"
#include "database/exchange/text_frame.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbXrecord.h"
#include "geometry/matrices.h"

namespace zr
{

// m_fields points into the chain that m_list holds, so it is good for as long as the ScaleRecord
// lives.
ScaleRecord::ScaleRecord(const ZrDbXrecord& record) : m_list(record.rbChain())
{
    constexpr int firstCode = 290, scaleCode = 340;
    const resbuf* item = m_list.get();
    // Only what stands before the first 340 counts as the head. From 290 1, 340 S, 50 90, 10 P
    // come isFirst true, the scale S, and fields that begin at the 50. Without a 340 the scale
    // stays null and the fields begin at the front of the list.
    for (; item && item->restype != scaleCode; item = item->next)
        m_isFirst |= item->restype == firstCode && item->value.shortValue != 0;
    if (item)
        m_scale = reinterpret_cast<ZrDbStub*>(item->value.nameValue[0]);
    m_fields = item ? item->next : m_list.get();
}

// Finds the first item with the code, so a second one of the same code is never seen. Null if
// there is none.
const resbuf* ScaleRecord::find(int code) const
{
    const resbuf* item = m_fields;
    while (item && item->restype != code)
        item = item->next;
    return item;
}

double ScaleRecord::real(int code) const
{
    const resbuf* const item = find(code);
    return item ? item->value.realValue : 0;
}

// Gives the origin if the code is missing, so callers can't tell that from a point that really
// lies there.
ZrGePoint3d ScaleRecord::point(int code) const
{
    const resbuf* const item = find(code);
    const double* const place = item ? item->value.pointValue : nullptr;
    return place ? ZrGePoint3d(place[0], place[1], place[2]) : ZrGePoint3d();
}

namespace
{

// Texts lie flat in their plane, whose height the record doesn't say.

void writeText(FieldWriter& f, const ZrDbEntity& shown)
{
    // The cast relies on scaleRecordKindOf, which hands out this function only for entities of
    // that class; the other write and place functions do the same.
    const auto& text = static_cast<const ZrDbText&>(shown);
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(text.normal());
    const auto flat = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d inPlane = toPlane * place;
        return ZrGePoint2d(inPlane.x, inPlane.y);
    };
    f.put(70, text.horizontalMode());
    f.putAngle(50, text.rotation());
    f.put(10, flat(text.position()));
    // The group is written for texts without justification too, then with zeros; placeText passes
    // over it for them.
    f.put(11, text.isJustified() ? flat(text.alignmentPoint()) : ZrGePoint2d());
}

void placeText(const ScaleRecord& record, ZrDbEntity& entity)
{
    auto& text = static_cast<ZrDbText&>(entity);
    // Must be taken before the position changes, as it comes from where the text lies now. With
    // the normal along z, a text at (4, 5, 7) and a record that says (1, 2), the text goes to (1,
    // 2, 7).
    const double height = (ZrGeMatrix3d::worldToPlane(text.normal()) * text.position()).z;
    const auto inWorld = [&](const ZrGePoint3d& place) {
        return ZrGeMatrix3d::planeToWorld(text.normal()) * ZrGePoint3d(place.x, place.y, height);
    };
    // Records hold degrees and entities radians: 90 becomes about 1.5708.
    text.setRotation(record.real(50) * degree);
    text.setPosition(inWorld(record.point(10)));
    if (text.isJustified())
        text.setAlignmentPoint(inWorld(record.point(11)));
}

void writeParagraphs(FieldWriter& f, const ZrDbEntity& shown)
{
    const auto& text = static_cast<const ZrDbMText&>(shown);
    f.put(70, text.attachment());
    writeFrame(f, text);
}

// Unlike in texts, 10 is the direction here and 11 the place. Both are used as they stand, without
// a turn from the plane into the world.
void placeParagraphs(const ScaleRecord& record, ZrDbEntity& entity)
{
    auto& text = static_cast<ZrDbMText&>(entity);
    text.setDirection(record.point(10).asVector());
    text.setLocation(record.point(11));
    text.setWidth(record.real(40));
}

void writeReference(FieldWriter& f, const ZrDbEntity& shown)
{
    const auto& reference = static_cast<const ZrDbBlockReference&>(shown);
    const ZrGeScale3d factors = reference.blockScale();
    const double grown = reference.imp()->annotationFactor();
    f.putAngle(50, reference.rotation());
    f.put(10, ZrGeMatrix3d::worldToPlane(reference.normal()) * reference.position());
    // The factors in the record include the growth at the scale: a block scale of 2 with an
    // annotation factor of 50 gives 100.
    f.put(41, factors.sx * grown);
    f.put(42, factors.sy * grown);
    f.put(43, factors.sz * grown);
}

// Sets rotation and position only. The position goes from the plane of the reference back into the
// world, the reverse of writeReference, and the factors in 41 to 43 aren't read.
void placeReference(const ScaleRecord& record, ZrDbEntity& entity)
{
    auto& reference = static_cast<ZrDbBlockReference&>(entity);
    reference.setRotation(record.real(50) * degree);
    reference.setPosition(ZrGeMatrix3d::planeToWorld(reference.normal()) * record.point(10));
}

} // namespace

// The table is static, so the pointer stays good after the call. Derived classes match as well,
// and the first row that fits wins.
const ScaleRecordKind* scaleRecordKindOf(const ZrDbEntity& entity)
{
    static const ScaleRecordKind kinds[] = {
        {"ZRDB_TEXTOBJECTCONTEXTDATA_CLASS", "ZrDbTextObjectContextData", ZrDbText::desc(), writeText,
         placeText},
        {"ZRDB_MTEXTOBJECTCONTEXTDATA_CLASS", "ZrDbMTextObjectContextData", ZrDbMText::desc(),
         writeParagraphs, placeParagraphs},
        {"ZRDB_BLKREFOBJECTCONTEXTDATA_CLASS", "ZrDbBlkrefObjectContextData", ZrDbBlockReference::desc(),
         writeReference, placeReference},
    };
    const auto* const found = std::ranges::find_if(
        kinds, [&](const ScaleRecordKind& each) { return entity.isKindOf(each.aClass); });
    return found == std::end(kinds) ? nullptr : found;
}

} // namespace zr
