/*
 * Keeps a leader, a line through vertices that may end at a note, and lets its last vertex follow
 * that note. Attaching stores the way from the last vertex to the note's place; when the note
 * changes, a hook is told, and followAnnotation puts the vertex back at the note's place minus
 * that way. Transforms and grip edits therefore have to keep the stored way in step with the
 * vertices. The picture is put together afresh from the vertices, the dimension style and the
 * note's current width.
 */
#include "database/ZrDbLeader.h"

#include <algorithm>
#include <memory>

#include "database/annotative/annotation_data.h"
#include "database/dimensions/leader_data.h"
#include "database/dimensions/leader_line.h"
#include "database/dimensions/own_values.h"
#include "database/editor_hooks.h"
#include "database/entity/front.h"
#include "database/entity/setters.h"
#include "database/fields/field_code.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbText.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbLeader, L"ZrDbCurve", zrrxInstantiateClass<ZrDbLeader>, 0, L"LEADER")

using Status = Zorv::ErrorStatus;
using Data = zr::LeaderData;

// Relies on the constructor having passed a LeaderData to the base; the cast itself checks
// nothing.
Data& zr::dataOf(const ZrDbLeader* leader)
{
    return static_cast<Data&>(*leader->imp());
}
static Data& data(const ZrDbLeader* leader)
{
    return zr::dataOf(leader);
}

ZrDbLeader::ZrDbLeader() : ZrDbCurve(new Data) {}

int ZrDbLeader::numVertices() const
{
    return static_cast<int>(data(this).vertices.size());
}
ZrGePoint3d ZrDbLeader::vertexAt(int index) const
{
    // An index out of range gives a default point instead of an error, unlike setVertexAt, which
    // answers eBadIndex.
    return index >= 0 && index < numVertices() ? data(this).vertices[static_cast<std::size_t>(index)]
                                               : ZrGePoint3d();
}
Status ZrDbLeader::appendVertex(const ZrGePoint3d& point)
{
    return zr::change(this, zr::isFinite(point), [&] { data(this).vertices.push_back(point); });
}
Status ZrDbLeader::setVertexAt(int index, const ZrGePoint3d& point)
{
    if (index < 0 || index >= numVertices())
        return Zorv::eBadIndex;
    return zr::setValue(this, data(this).vertices[static_cast<std::size_t>(index)], point);
}
bool ZrDbLeader::isSplined() const
{
    return data(this).isSplined;
}
Status ZrDbLeader::setIsSplined(bool isSplined)
{
    return zr::change(this, true, [&] { data(this).isSplined = isSplined; });
}
bool ZrDbLeader::hasArrowHead() const
{
    return data(this).hasArrowhead;
}
Status ZrDbLeader::setHasArrowHead(bool has)
{
    return zr::change(this, true, [&] { data(this).hasArrowhead = has; });
}
ZrGeVector3d ZrDbLeader::normal() const
{
    return data(this).plane.normal();
}
Status ZrDbLeader::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).plane, normal);
}
ZrDbObjectId ZrDbLeader::dimensionStyle() const
{
    return zr::usedDimensionStyle(*this, data(this).style);
}
Status ZrDbLeader::setDimensionStyle(ZrDbObjectId style)
{
    return zr::change(this, zr::isDimensionStyle(style), [&] { data(this).style = style; });
}

// The note

// By which its place is known.
static bool findPlace(const ZrDbObject* annotation, ZrGePoint3d& place)
{
    // The order of the casts decides nothing but speed as long as the four classes don't derive
    // from one another. For other objects the place is left untouched and the answer is false.
    if (const auto* const paragraphs = ZrDbMText::cast(annotation))
        place = paragraphs->location();
    else if (const auto* const text = ZrDbText::cast(annotation))
        place = text->position();
    else if (const auto* const tolerance = ZrDbFcf::cast(annotation))
        place = tolerance->location();
    else if (const auto* const block = ZrDbBlockReference::cast(annotation))
        place = block->position();
    else
        return false;
    return true;
}

// An erased note counts as none, but its id stays stored, so the leader finds it again if the
// erasure is undone.
ZrDbObjectId ZrDbLeader::annotationObjId() const
{
    return data(this).annotation && !data(this).annotation->isErased() ? data(this).annotation : nullptr;
}

// Vertices should be in place before this is called. Without them the stored way is zero, and a
// later followAnnotation would put the end right on the note's place.
Status ZrDbLeader::attachAnnotation(ZrDbObjectId annotation)
{
    ZrDbObjectPointer<ZrDbEntity> note(annotation);
    ZrGePoint3d place;
    if (!note || !findPlace(note.object(), place))
        return Zorv::eNotApplicable;
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    Data& leader = data(this);
    leader.annotation = annotation;
    leader.annotationKind = note->isKindOf(ZrDbFcf::desc())              ? Data::Tolerance
                            : note->isKindOf(ZrDbBlockReference::desc()) ? Data::Block
                                                                         : Data::Text;
    // With the end at (10, 0) and the note at (12, 1) the way is (2, 1). If the note later moves
    // to (15, 1), followAnnotation puts the end at (13, 0).
    leader.toAnnotation = leader.vertices.empty() ? ZrGeVector3d() : place - leader.vertices.back();
    // Closed first, so that this method no longer holds the note open when the following is set
    // up.
    note.close();
    zr::followObjects(objectId(), {annotation});
    return Zorv::eOk;
}

// The way to the note keeps its old value, which followAnnotation doesn't use while there is no
// note.
Status ZrDbLeader::detachAnnotation()
{
    return zr::change(this, true, [&] {
        data(this).annotation = nullptr;
        data(this).annotationKind = Data::None;
    });
}

// Moves nothing itself: it passes both ids to the hook, if one is set, and only for the object
// that is this leader's note.
void ZrDbLeader::watchedModified(const ZrDbObject* object)
{
    const auto tell = zrdbEditorHooks().mustFollow;
    if (tell && data(this).annotation == static_cast<ZrDbStub*>(object->objectId()))
        tell(objectId(), object->objectId());
}

// Needs a note that isn't erased and at least two vertices, else it answers eNotApplicable and
// changes nothing.
Status ZrDbLeader::followAnnotation()
{
    const ZrDbObjectPointer<ZrDbEntity> note(annotationObjId());
    ZrGePoint3d place;
    if (!note || numVertices() < 2 || !findPlace(note.object(), place))
        return Zorv::eNotApplicable;
    const ZrGePoint3d end = place - data(this).toAnnotation;
    // An end that is already in place isn't set again, which spares the leader a needless
    // modification.
    if (!end.isEqualTo(vertexAt(numVertices() - 1)))
        return setVertexAt(numVertices() - 1, end);
    // No vertex changes here, but the underline drawn for a hook is as long as the note is wide,
    // so write access is still requested.
    return data(this).hasHook ? assertWriteEnabled() : Zorv::eOk; // the note may be longer now
}

// Shape

ZrGeCurve3d* ZrDbLeader::toGeCurve() const
{
    // The caller owns the new curve and gets null for fewer than two vertices. Two vertices give a
    // straight line even when the leader is splined.
    const Data& leader = data(this);
    if (leader.vertices.size() < 2)
        return nullptr;
    if (!leader.isSplined || leader.vertices.size() == 2)
        return new ZrGePolyline3d(leader.vertices);
    return zr::splineThrough(leader.vertices)->toGeCurve();
}

// Tells whether the middle of the note lies behind the end, seen along the note's own direction. A
// middle exactly level with the end doesn't count as behind.
bool zr::liesBehind(const ZrDbMText& note, const ZrGePoint3d& end)
{
    // Attachments run from left to right in rows of three: 1 gives 0, 2 gives 0.5, 3 gives 1, and
    // 4 gives 0 again. For 3 and a width of 10, the middle lies 5 before the location.
    const double share = (note.attachment() - 1) % 3 / 2.0; // of its width, from the left to its location
    const ZrGePoint3d middle = note.location() + note.direction() * (note.actualWidth() * (0.5 - share));
    return note.direction().dotProduct(middle - end) < 0;
}

// Where texts stand above their lines, the end of a leader with a hook underlines its note.
static ZrGeVector3d wayBelowNote(const ZrDbLeader& leader, const ZrDbHeader& look)
{
    // The result is a zero vector unless the leader has a hook, the style puts texts above their
    // lines and the note is an ZrDbMText. The caller must make sure that there are vertices, as
    // the last one is read below.
    const ZrDbObjectId id = leader.annotationObjId();
    const auto* const note = data(&leader).hasHook && look.dimtad() != 0 && !id.isNull()
                                 ? ZrDbMText::cast(static_cast<ZrDbStub*>(id)->slowObject())
                                 : nullptr;
    if (!note)
        return {};
    // Brings the note's width to the leader's scale. With factors 2 and 1, a width of 6 counts as
    // 12; a gap of 0.5 at scale 1 makes the underline 12.5 long.
    const double grown = leader.imp()->annotationFactor() / note->imp()->annotationFactor(); // at its scale
    // The gap may be negative in a dimension style, so only its size counts.
    const double length = std::abs(look.dimgap()) * zr::scaleOf(look) + note->actualWidth() * grown;
    return note->direction() * (zr::liesBehind(*note, data(&leader).vertices.back()) ? -length : length);
}

// Shared by drawing and exploding, so both give the same pieces. Fewer than two vertices give
// none, which also guarantees a last vertex for the underline.
static zr::Pieces piecesOf(const ZrDbLeader& leader)
{
    const Data& from = data(&leader);
    const ZrDbHeader look = zr::lookOf(leader, from.style);
    zr::StyledPieces pieces(leader);
    if (from.vertices.size() < 2)
        return pieces.take();
    const double size = look.dimasz() * zr::scaleOf(look);
    const zr::PieceLook line{look.dimclrd(), look.dimlwd(), look.dimltype()};
    // A missing arrowhead is passed on as size 0.
    zr::addLeaderLine(
        pieces,
        {from.vertices, from.isSplined, leader.normal(), look.dimldrblk(), from.hasArrowhead ? size : 0},
        line);
    const ZrGePoint3d& end = from.vertices.back();
    pieces.addLine(end, end + wayBelowNote(leader, look), line);
    return pieces.take();
}

unsigned ZrDbLeader::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbCurve::subSetAttributes(traits) | ZrGiAttribute::Nests | ZrGiAttribute::Compound;
}
bool ZrDbLeader::subWorldDraw(ZrGiWorldDraw* draw)
{
    for (const auto& piece : piecesOf(*this))
        draw->geometry().draw(piece.get());
    return true;
}
Status ZrDbLeader::subExplode(ZrArray<void*>& pieces) const
{
    // Each piece is released to the caller, who owns it from then on.
    for (auto& piece : piecesOf(*this))
        pieces.append(piece.release());
    return Zorv::eOk;
}

// A mirrored note stays readable, and so its place isn't the mirrored one. It is mirrored before its leader,
// or after.
static ZrGeVector3d mirroredWayToNote(const ZrDbLeader& leader, const ZrGeMatrix3d& mirror)
{
    // Works out the way from the mirrored end to where the note stands, or will stand, once
    // mirrored. It reads the old vertices and the old way, so it must run before either is
    // changed.
    const ZrGeVector3d way = data(&leader).toAnnotation;
    const ZrDbObjectPointer<ZrDbEntity> own(leader.annotationObjId());
    if (!own)
        return mirror * way;
    // Both may lie elsewhere for other scales of annotations.
    const ZrDbObjectId scale = zr::annotationOf(leader).shown;
    const bool isOfOtherScale = !scale.isNull() && zr::annotationOf(*own).shown != scale;
    // The note is taken at the scale the leader is shown at, so that the two places belong
    // together. The copy is a temporary one, and the note itself isn't touched.
    const std::unique_ptr<ZrDbEntity> atScale = isOfOtherScale ? zrdbCopyAtScale(*own, scale) : nullptr;
    const ZrDbEntity* const note = atScale ? atScale.get() : own.object();
    ZrGePoint3d now;
    if (leader.numVertices() == 0 || !findPlace(note, now))
        return mirror * way;
    // A transformed copy shows where the note would put itself, including any turn to stay
    // readable. If that fails, its place is simply transformed.
    const auto placeAfter = [&](const ZrGeMatrix3d& matrix) {
        ZrDbEntity* made = nullptr;
        const Status status = note->getTransformedCopy(matrix, made);
        const std::unique_ptr<ZrDbEntity> copy(made);
        ZrGePoint3d place;
        return status == Zorv::eOk && findPlace(made, place) ? place : matrix * now;
    };
    // The note should stand at the end plus the way if it hasn't been mirrored yet; if it has,
    // undoing the mirror should bring it there.
    const ZrGePoint3d expected = leader.vertexAt(leader.numVertices() - 1) + way,
                      earlier = placeAfter(mirror.inverse());
    const bool isMirrored = earlier.distanceTo(expected) < now.distanceTo(expected);
    // Mirror x at 0, with the end at 10, the way 2 and a tolerance 6 wide at 12. Its mirrored
    // picture covers -18 to -12 and, kept readable, starts at -18. The end goes to -10, so both
    // branches give a way of -8, whichever of the two was mirrored first. A tie counts as not
    // mirrored yet.
    return isMirrored ? now - mirror * (earlier - way) : placeAfter(mirror) - mirror * (now - way);
}

Status ZrDbLeader::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& leader = data(this);
    // Computed while the vertices are still the old ones, but stored only after the plane was
    // accepted, so a singular matrix leaves the way and the vertices as they were.
    const ZrGeVector3d toAnnotation =
        matrix.det() < 0 ? mirroredWayToNote(*this, matrix) : matrix * leader.toAnnotation;
    bool isMirrored = false;
    if (!zr::transformFront(leader.plane, matrix, isMirrored))
        return Zorv::eSingular;
    for (ZrGePoint3d& vertex : leader.vertices)
        vertex = matrix * vertex;
    leader.toAnnotation = toAnnotation;
    // Its end stays at the note, which may not have come along: else it would spring back some day.
    if (const auto tell = zrdbEditorHooks().mustFollow; tell && !annotationObjId().isNull() && database())
        tell(objectId(), objectId());
    return Zorv::eOk;
}

// Filing

void zr::LeaderData::fields(zr::Fields& f)
{
    // The annotation is the one field passed with watched() instead of 0. As with any such list,
    // the sequence of the calls matters to whatever goes by it.
    ZrDbImpEntity::fields(f);
    f(0, plane);
    f(0, style);
    f(watched(), annotation);
    f.byte(0, annotationKind);
    f(0, toAnnotation);
    for (bool* const flag : {&isSplined, &hasArrowhead, &hasHook})
        f(0, *flag);
    f.list(vertices, [&](ZrGePoint3d& each) { f(0, each); });
}

void ZrDbLeader::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbCurve::dwgOutFields(filer);
    zr::writeOwnRecords(*filer, *this);
}

Status ZrDbLeader::dwgInFields(ZrDbDwgFiler* filer)
{
    // The base's part is read first, matching dwgOutFields.
    ZrDbCurve::dwgInFields(filer);
    zr::readOwnRecords(*filer, *this);
    return filer->filerStatus();
}

// Grips and stretching

Status ZrDbLeader::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    return subGetStretchPoints(points);
}
Status ZrDbLeader::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The note stays put while the end moves, so the way shrinks by the same offset: an end at 10
    // with a way of 2, dragged by 1, becomes 11 and 1, still meeting the note at 12. When all
    // vertices move, the way is kept. The comparison of counts expects each index once.
    if (indices.contains(numVertices() - 1) && indices.length() < numVertices()) // away from the note
        data(this).toAnnotation -= offset;
    return subMoveStretchPointsAt(indices, offset);
}
Status ZrDbLeader::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (const ZrGePoint3d& vertex : data(this).vertices)
        points.append(vertex);
    return Zorv::eOk;
}
Status ZrDbLeader::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& leader = data(this);
    // Indices out of range are skipped, and a repeated one moves its vertex again. The way to the
    // note isn't adjusted here; only the grip method does that before it calls this one.
    for (const int index : indices)
        if (index >= 0 && index < numVertices())
            leader.vertices[static_cast<std::size_t>(index)] += offset;
    return Zorv::eOk;
}
