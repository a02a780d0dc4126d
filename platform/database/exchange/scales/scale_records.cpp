/*
 * Reads and writes the records that tell how an object lies at one annotation scale. ScaleRecord
 * parts a record into the head that all kinds share and the kind's own fields behind it. A table
 * then picks, by the object's class, how to put the object where the record says and how to write
 * a record from it. Kinds with `write` are written afresh from the object. Those with `rewrite`
 * change values in the groups of a record that came with a file and pass the other groups on;
 * rewriteRecord sets the head before it hands them the list.
 */
#include "database/exchange/scales/scale_records.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "database/classic_lists.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/leader_data.h"
#include "database/exchange/computed_pictures.h"
#include "database/exchange/kinds/mleader_fields.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/originals.h"
#include "database/exchange/others/text_frame.h"
#include "database/exchange/scales/hatches_at_scales.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbXrecord.h"
#include "geometry/matrices.h"

namespace zr
{

static ZrGePoint3d pointIn(const resbuf& item)
{
    const double* const place = item.value.pointValue;
    return {place[0], place[1], place[2]};
}

static void put(const ZrGePoint3d& point, resbuf& item)
{
    double* const place = item.value.pointValue;
    std::tie(place[0], place[1], place[2]) = std::tuple(point.x, point.y, point.z);
}

// The group of the scale ends the head. Before it only the mark of the first scale is looked for;
// what follows it belongs to the kind. Without a scale m_scale stays null and m_fields starts at
// the beginning of the list. m_fields points into m_list, so what fields() answers lasts no longer
// than this record.
ScaleRecord::ScaleRecord(const ZrDbXrecord& record, ObjectFinder* finder)
    : m_list(fieldsOfForeign(record)), m_finder(finder)
{
    const resbuf* item = m_list.get();
    for (; item && item->restype != ScaleCode::Scale; item = item->next)
        m_isFirst |= item->restype == ScaleCode::IsFirst && item->value.shortValue != 0;
    if (item)
        m_scale = reinterpret_cast<ZrDbStub*>(item->value.nameValue[0]);
    m_fields = item ? item->next : m_list.get();
}

// Starts behind the head because codes are used twice: 70 is the version there, but a text's mode
// or attachment in the kind's own fields. Of groups with the same code only the first is found, so
// a reader of repeated ones has to walk fields() itself.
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

bool ScaleRecord::flag(int code) const
{
    const resbuf* const item = find(code);
    return item && item->value.shortValue != 0;
}

ZrString ScaleRecord::text(int code) const
{
    const resbuf* const item = find(code);
    return item ? ZrString(item->value.stringValue) : ZrString();
}

ZrGePoint3d ScaleRecord::point(int code) const
{
    const resbuf* const item = find(code);
    return item ? pointIn(*item) : ZrGePoint3d();
}

namespace
{

// Texts lie flat in their plane, whose height the record doesn't say.

void writeText(FieldWriter& f, const ZrDbEntity& shown)
{
    const auto& text = static_cast<const ZrDbText&>(shown);
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(text.normal());
    const auto flat = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d inPlane = toPlane * place;
        return ZrGePoint2d(inPlane.x, inPlane.y);
    };
    f.put(70, text.horizontalMode());
    f.putAngle(50, text.rotation());
    f.put(10, flat(text.position()));
    // A text without alignment gets a zero point here, which placeText passes over for the same
    // reason.
    f.put(11, text.isJustified() ? flat(text.alignmentPoint()) : ZrGePoint2d());
}

void placeText(const ScaleRecord& record, const ScaleRecord&, ZrDbEntity& entity)
{
    auto& text = static_cast<ZrDbText&>(entity);
    // Must be taken before the position is set: the record has only x and y, and the object is the
    // one source of the height. A text at height 5 in its plane with a record of (2, 3) goes to
    // (2, 3, 5) there.
    const double height = (ZrGeMatrix3d::worldToPlane(text.normal()) * text.position()).z;
    const auto inWorld = [&](const ZrGePoint3d& place) {
        return ZrGeMatrix3d::planeToWorld(text.normal()) * ZrGePoint3d(place.x, place.y, height);
    };
    text.setRotation(record.real(50) * degree);
    text.setPosition(inWorld(record.point(10)));
    // For other texts the record holds zeros, which would pull the alignment point to the origin
    // of the plane.
    if (text.isJustified())
        text.setAlignmentPoint(inWorld(record.point(11)));
}

void writeParagraphs(FieldWriter& f, const ZrDbEntity& shown)
{
    const auto& text = static_cast<const ZrDbMText&>(shown);
    f.put(70, text.attachment());
    writeFrame(f, text);
}

// Direction and location are taken as they are, with no way through the plane of the text. A
// missing group reads as zero, so a record without 40 sets the width to 0.
void placeParagraphs(const ScaleRecord& record, const ScaleRecord&, ZrDbEntity& entity)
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
    // Others expect the whole size at the scale in the factors: a block scale of 2 with an
    // annotation factor of 50 is written as 100. On the way back placeReference takes only
    // rotation and position and leaves these factors alone.
    const double grown = reference.imp()->annotationFactor();
    f.putAngle(50, reference.rotation());
    f.put(10, ZrGeMatrix3d::worldToPlane(reference.normal()) * reference.position());
    f.put(41, factors.sx * grown);
    f.put(42, factors.sy * grown);
    f.put(43, factors.sz * grown);
}

void placeReference(const ScaleRecord& record, const ScaleRecord&, ZrDbEntity& entity)
{
    auto& reference = static_cast<ZrDbBlockReference&>(entity);
    reference.setRotation(record.real(50) * degree);
    reference.setPosition(ZrGeMatrix3d::planeToWorld(reference.normal()) * record.point(10));
}

// Of a dimension others also keep how its arrows stand there, and where its text lies even if it has its
// usual place.
constexpr int textCode = 10, hasUsualTextCode = 294, textRotationCode = 140;

// `lineCode` is the group of the point that places the dimension line; 0 stands for kinds whose
// records have none, and then the points stay. The data is changed directly and not by the setters
// of the dimension.
template <int lineCode>
void placeDimension(const ScaleRecord& record, const ScaleRecord& first, ZrDbEntity& entity)
{
    const auto& dimension = static_cast<const ZrDbDimension&>(entity);
    DimensionData& data = dataOf(&dimension);
    if (lineCode)
        data.points[linePointOf(dimension)] = record.point(lineCode);
    // Only a difference from the first record counts, since the object holds the state of its
    // first scale. With 1 there and 0 here isTextPlaced turns from false to true; with equal flags
    // it stays as it is.
    if (record.flag(hasUsualTextCode) != first.flag(hasUsualTextCode))
        data.isTextPlaced = !data.isTextPlaced;
    const ZrGePoint3d text = record.point(textCode);
    data.textPlace =
        ZrGeMatrix3d::planeToWorld(dimension.normal()) * ZrGePoint3d(text.x, text.y, dimension.elevation());
}

// Changes the record only when there is a new picture for this scale, because text place, line and
// picture have to fit each other. The object itself is asked for when it is shown as it is,
// otherwise its picture at the scale.
template <int lineCode> void rewriteDimension(FieldWriter& f, resbuf* record, const SeenAtScale& seen)
{
    const auto& now = static_cast<const ZrDbDimension&>(seen.entity);
    const ZrString picture =
        &seen.shown == &seen.entity ? seen.pictures->blockOf(now) : seen.pictures->blockAt(now, seen.scale);
    if (picture.empty()) // that of the record still holds
        return writeForeignFields(f.out, record);
    const auto& dimension = static_cast<const ZrDbDimension&>(seen.shown);
    const ZrGePoint3d text = ZrGeMatrix3d::worldToPlane(dimension.normal()) * dimension.textPosition();
    const ZrGePoint3d line = dataOf(&dimension).points[linePointOf(dimension)];
    for (resbuf* item = record; item; item = item->next) {
        double* const point = item->value.pointValue;
        // Only x and y are replaced; the third number stays as it came, as placeDimension takes
        // the height from the elevation.
        if (item->restype == textCode)
            std::tie(point[0], point[1]) = std::pair(text.x, text.y);
        else if (item->restype == lineCode)
            put(line, *item);
        else if (item->restype == hasUsualTextCode)
            item->value.shortValue = dimension.usingDefaultTextPosition();
        else if (item->restype == textRotationCode)
            item->value.realValue = dimension.textRotation();
        else if (item->restype == ScaleCode::Picture)
            zrutUpdString(item->value.stringValue, picture);
    }
    writeForeignFields(f.out, record);
}

// Leaves `type`, `name` and `write` empty: such a record is written only over a pattern and takes
// its type from there.
template <class Dimension, int lineCode> ScaleRecordKind ofDimension()
{
    return {.aClass = Dimension::desc(),
            .place = placeDimension<lineCode>,
            .rewrite = rewriteDimension<lineCode>};
}

constexpr int placeCode = 10; // of each vertex; where the note lies from there is as at the first scale

void placeLeader(const ScaleRecord& record, const ScaleRecord&, ZrDbEntity& entity)
{
    std::vector<ZrGePoint3d>& vertices = dataOf(static_cast<const ZrDbLeader*>(&entity)).vertices;
    // The vertices of the first scale have to go, as the record lists its own in full and may have
    // another number of them.
    vertices.clear();
    for (const resbuf* item = record.fields(); item; item = item->next)
        if (item->restype == placeCode)
            vertices.push_back(pointIn(*item));
}

void rewriteLeader(FieldWriter& f, resbuf* record, const SeenAtScale& seen)
{
    const std::vector<ZrGePoint3d>& vertices = dataOf(static_cast<const ZrDbLeader*>(&seen.shown)).vertices;
    // Moves on only at a vertex group, so the second vertex goes to the second such group whatever
    // stands between them. The test against the end keeps it from being read beyond the last
    // vertex.
    auto next = vertices.begin();
    for (resbuf* item = record; item; item = item->next)
        if (item->restype == placeCode && next != vertices.end())
            put(*next++, *item);
    writeForeignFields(f.out, record);
}

void placeTolerance(const ScaleRecord& record, const ScaleRecord&, ZrDbEntity& entity)
{
    static_cast<ZrDbFcf&>(entity).setLocation(record.point(placeCode));
}

void rewriteTolerance(FieldWriter& f, resbuf* record, const SeenAtScale& seen)
{
    for (resbuf* item = record; item; item = item->next)
        if (item->restype == placeCode)
            put(static_cast<const ZrDbFcf&>(seen.shown).location(), *item);
    writeForeignFields(f.out, record);
}

// Like ScaleRecord::find, but from whichever item it is given, so that the end of a note can be
// sought behind its beginning. Null if the code doesn't follow.
const resbuf* findItem(const resbuf* list, int code)
{
    while (list && list->restype != code)
        list = list->next;
    return list;
}

// Needs a record that was made with a finder, as it is dereferenced for the note. Without a note
// in the record the object stays where it is.
void placeMLeader(const ScaleRecord& record, const ScaleRecord&, ZrDbEntity& entity)
{
    if (const resbuf* const note = findItem(record.fields(), noteBegins))
        takeNote(note, record.finder(), static_cast<ZrDbMLeader&>(entity));
}

void rewriteMLeader(FieldWriter& f, resbuf* record, const SeenAtScale& seen)
{
    GroupWriter original(true, 16);
    // Stops at the item before the note and not at the note itself, because the list is to be cut
    // behind it.
    resbuf* note = record;
    while (note->next && note->next->restype != noteBegins)
        note = note->next;
    const resbuf* const end = findItem(note, noteEnds);
    if (!end || findOriginal(seen.entity, seen.release, original)) // nobody has changed it
        return writeForeignFields(f.out, record);
    // From groups A, B, note, C the list keeps A and B, and `old` holds the rest. So A and B are
    // written first, then the new note, then C. `old` has to live until the last line, since `end`
    // points into it.
    const ValueList old(std::exchange(note->next, nullptr));
    writeForeignFields(f.out, record);
    writeNote(f, static_cast<const ZrDbMLeader&>(seen.shown));
    writeForeignFields(f.out, end->next);
}

void stay(const ScaleRecord&, const ScaleRecord&, ZrDbEntity&) {}

} // namespace

const ScaleRecordKind* scaleRecordKindOf(const ZrDbEntity& entity)
{
    // The first entry that fits wins, and isKindOf also accepts derived classes: a derived class
    // with an entry of its own would have to stand before its base. The table is static, so an
    // entry keeps its address and callers can compare kinds by pointer.
    static const ScaleRecordKind kinds[] = {
        {"ZRDB_TEXTOBJECTCONTEXTDATA_CLASS", "ZrDbTextObjectContextData", ZrDbText::desc(), placeText,
         writeText},
        {"ZRDB_MTEXTOBJECTCONTEXTDATA_CLASS", "ZrDbMTextObjectContextData", ZrDbMText::desc(),
         placeParagraphs, writeParagraphs},
        {"ZRDB_BLKREFOBJECTCONTEXTDATA_CLASS", "ZrDbBlkrefObjectContextData", ZrDbBlockReference::desc(),
         placeReference, writeReference},
        ofDimension<ZrDbRotatedDimension, 11>(),
        ofDimension<ZrDbAlignedDimension, 11>(),
        ofDimension<ZrDb2LineAngularDimension, 11>(),
        ofDimension<ZrDb3PointAngularDimension, 11>(),
        ofDimension<ZrDbOrdinateDimension, 12>(),
        ofDimension<ZrDbRadialDimension, 0>(),
        ofDimension<ZrDbDiametricDimension, 0>(),
        {.aClass = ZrDbLeader::desc(), .place = placeLeader, .rewrite = rewriteLeader},
        {.aClass = ZrDbFcf::desc(), .place = placeTolerance, .rewrite = rewriteTolerance},
        {.aClass = ZrDbMLeader::desc(), .place = placeMLeader, .rewrite = rewriteMLeader},
        {.aClass = ZrDbHatch::desc(), .place = stay, .rewrite = rewriteHatch, .suits = suitsHatch},
    };
    const auto* const found = std::ranges::find_if(
        kinds, [&](const ScaleRecordKind& each) { return entity.isKindOf(each.aClass); });
    return found == std::end(kinds) ? nullptr : found;
}

// For kinds with a `rewrite` only. The pattern may be of another scale or another object, so the
// head is set anew before the kind sees the list.
void rewriteRecord(FieldWriter& f, const ZrDbXrecord& pattern, const SeenAtScale& seen)
{
    const ValueList list = fieldsOfForeign(pattern);
    for (resbuf* item = list.get(); item; item = item->next)
        if (item->restype == ScaleCode::IsFirst) {
            // The object's own fields are those of the scale at which it is shown as it is,
            // without a copy; hence addresses are compared.
            item->value.shortValue = &seen.entity == &seen.shown;
        } else if (item->restype == ScaleCode::Scale) {
            item->value.nameValue[0] = reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(seen.scale));
            // The head ends here. Groups behind it may use the same codes for something else.
            break;
        }
    scaleRecordKindOf(seen.entity)->rewrite(f, list.get(), seen);
}

} // namespace zr
