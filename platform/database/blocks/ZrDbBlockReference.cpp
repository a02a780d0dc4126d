/*
 * Keeps the place, size and turn of an inserted block, alone or in rows and columns, and answers
 * for it as an entity when it is filed, drawn, measured, gripped or exploded. Plain references and
 * arrays share one data object, so drawing, extents and edges take the same path for both,
 * repeating what belongs to one place at the offsets of the others. Moves multiply a matrix with
 * the present one and let setTransform split the result into fields again, after which the
 * attributes follow. Grips are numbered by the list from freeAttributes, so listing and moving
 * them must both ask for it.
 */
#include "database/ZrDbBlockReference.h"
#include "database/annotative/annotation_data.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "database/blocks/block_contents.h"
#include "database/blocks/pieces.h"
#include "database/curves/snap_points.h"
#include "database/dynamic_blocks.h"
#include "database/entity/common_answers.h"
#include "database/entity/front.h"
#include "database/entity/setters.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbSpatialFilter.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiContext.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbBlockReference, L"ZrDbEntity", zrrxInstantiateClass<ZrDbBlockReference>, 0, L"INSERT")
ZR_RX_CLASS(ZrDbMInsertBlock, L"ZrDbBlockReference", zrrxInstantiateClass<ZrDbMInsertBlock>, 0, L"INSERT")

using Status = Zorv::ErrorStatus;
using Data = ZrDbImpBlockReference;

static Data& data(const ZrDbBlockReference* reference)
{
    // Unchecked: an imp handed to the second constructor has to be a Data, for arrays too, which
    // keep their counts and spacings in it.
    return static_cast<Data&>(*reference->imp());
}

ZrDbBlockReference::ZrDbBlockReference() : ZrDbEntity(new Data) {}
ZrDbBlockReference::ZrDbBlockReference(ZrDbImpEntity* imp) : ZrDbEntity(imp) {}
ZrDbBlockReference::ZrDbBlockReference(const ZrGePoint3d& position, ZrDbObjectId block) : ZrDbBlockReference()
{
    setPosition(position);
    // The setter's answer is dropped: a block of the wrong kind leaves the field as the new Data
    // had it.
    setBlock(block);
}

ZrDbObjectId ZrDbBlockReference::blockTableRecord() const
{
    return data(this).block;
}
ZrGePoint3d ZrDbBlockReference::position() const
{
    return data(this).position;
}
ZrGeScale3d ZrDbBlockReference::blockScale() const
{
    return data(this).scale;
}
double ZrDbBlockReference::rotation() const
{
    return data(this).rotation;
}
ZrGeVector3d ZrDbBlockReference::normal() const
{
    return data(this).normal;
}

Status ZrDbBlockReference::setBlock(ZrDbObjectId block)
{
    // Null passes and takes the block away. It is tested first, as it has no class to ask.
    if (!block.isNull() && !block.objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
        return Zorv::eWrongKind;
    return zr::change(this, true, [&] { data(this).block = block; });
}
Status ZrDbBlockReference::setPosition(const ZrGePoint3d& position)
{
    return zr::setValue(this, data(this).position, position);
}

// Else nobody could tell where a place lies in the block.
static bool canBeScaledBack(const ZrGeScale3d& factors)
{
    // One product answers for three factors, since a zero, an infinity or a NaN among them shows
    // in it. So do factors that are too small together: three of 1e-200 multiply to 0 and are
    // refused, while 1e-300 beside two of 1 passes.
    const double volume = factors.sx * factors.sy * factors.sz;
    return std::isfinite(volume) && volume != 0;
}

Status ZrDbBlockReference::setBlockScale(const ZrGeScale3d& factors)
{
    return zr::change(this, canBeScaledBack(factors), [&] { data(this).scale = factors; });
}
Status ZrDbBlockReference::setRotation(double angle)
{
    return zr::setValue(this, data(this).rotation, angle);
}
Status ZrDbBlockReference::setNormal(const ZrGeVector3d& normal)
{
    // Kept at length 1, because offsetOf multiplies by the normal and a longer one would stretch
    // the row spacing.
    return zr::change(this, zr::isFinite(normal) && !normal.isZeroLength(),
                      [&] { data(this).normal = normal.normal(); });
}

ZrGeMatrix3d ZrDbBlockReference::blockTransform() const
{
    return data(this).getBlockRefXform();
}

Status ZrDbBlockReference::setBlockTransform(const ZrGeMatrix3d& matrix)
{
    const Status status = assertWriteEnabled();
    if (status != Zorv::eOk)
        return status;
    // Refused when the axes of the matrix are not at right angles or one has no length. Spacings
    // and attributes stay as they are here, unlike in subTransformBy.
    return data(this).setTransform(matrix, data(this).blockOrigin()) ? Zorv::eOk : Zorv::eNotApplicable;
}

// Attributes

Status ZrDbBlockReference::appendAttribute(ZrDbAttribute* attribute)
{
    const Status status = assertWriteEnabled();
    return status == Zorv::eOk ? data(this).attributes.insert(this, data(this).attributes.count(), attribute)
                               : status;
}

Status ZrDbBlockReference::appendAttribute(ZrDbObjectId& id, ZrDbAttribute* attribute)
{
    const Status status = appendAttribute(attribute);
    // Null on failure, so that the caller isn't left with an id from before.
    id = status == Zorv::eOk ? attribute->objectId() : ZrDbObjectId();
    return status;
}

// Damaged files may list something else among them.
int ZrDbBlockReference::numAttributes() const
{
    const zr::Parts& parts = data(this).attributes;
    int living = 0;
    for (std::size_t i = 0; i < parts.count(); ++i)
        living += ZrDbAttribute::cast(parts.at(i)) != nullptr;
    return living;
}

ZrDbAttribute* ZrDbBlockReference::attributeAt(int index) const
{
    // Counts as numAttributes does. In a list of attribute, stray entry, attribute, index 1 drops
    // to 0 at the first; the stray leaves it alone, because && stops before index--; the last one
    // is returned. A negative index or one past the end gives null.
    const zr::Parts& parts = data(this).attributes;
    for (std::size_t i = 0; i < parts.count(); ++i)
        if (ZrDbAttribute* const attribute = ZrDbAttribute::cast(parts.at(i)); attribute && index-- == 0)
            return attribute;
    return nullptr;
}

// Filing

namespace
{
// Bits of the byte that says which optional fields follow. They stand in stored drawings, so their
// values have to stay.
enum Part : std::uint8_t { IsScaled = 1, IsTilted = 2, IsArray = 4 };
}

void ZrDbBlockReference::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    const Data& reference = data(this);
    const ZrGeScale3d& scale = reference.scale;
    const ZrGeVector3d& normal = reference.normal;
    // Compared exactly, so that a factor of 1.0000001 is written rather than lost. A single
    // reference with neither scale nor tilt gives 0; an untilted array scaled by 2 gives 1 | 4 =
    // 5. The array bit comes from the class, so even one row and one column are written.
    const int parts = (scale.sx == 1 && scale.sy == 1 && scale.sz == 1 ? 0 : IsScaled) |
                      (normal.x == 0 && normal.y == 0 && normal.z == 1 ? 0 : IsTilted) |
                      (isKindOf(ZrDbMInsertBlock::desc()) ? IsArray : 0);
    filer->writeByte(static_cast<std::uint8_t>(parts));
    filer->writeHardPointerId(reference.block);
    filer->writePoint(reference.position);
    filer->writeReal(reference.rotation);
    if (parts & IsScaled)
        filer->writeVector({scale.sx, scale.sy, scale.sz});
    if (parts & IsTilted)
        filer->writeVector(normal);
    if (parts & IsArray) {
        filer->writeInt(reference.columns);
        filer->writeInt(reference.rows);
        filer->writeReal(reference.columnStep);
        filer->writeReal(reference.rowStep);
    }
    reference.attributes.out(filer);
}

Status ZrDbBlockReference::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    Data& reference = data(this);
    // Read in the order in which dwgOutFields writes: a step moved in one must move in the other,
    // or the fields after it are misread.
    const std::uint8_t parts = filer->readByte();
    reference.block = filer->readHardPointerId();
    reference.position = filer->readPoint();
    reference.rotation = filer->readReal();
    const ZrGeVector3d scale = parts & IsScaled ? filer->readVector() : ZrGeVector3d(1, 1, 1);
    reference.scale = {scale.x, scale.y, scale.z};
    // Reading goes on to the end all the same; the caller learns of it from the status returned.
    if (!canBeScaledBack(reference.scale))
        filer->setFilerStatus(Zorv::eUnreadable);
    reference.normal = parts & IsTilted ? filer->readVector() : ZrGeVector3d::kZAxis;
    if (parts & IsArray) {
        reference.columns = static_cast<int>(filer->readInt());
        reference.rows = static_cast<int>(filer->readInt());
        reference.columnStep = filer->readReal();
        reference.rowStep = filer->readReal();
    }
    reference.attributes.in(filer);
    return filer->filerStatus();
}

// Rows and columns

static Status setCount(ZrDbMInsertBlock* array, int Data::*which, int count)
{
    // At least one, so that rows - 1 and columns - 1 in inAllPlaces name a place that exists.
    return zr::change(array, count >= 1 && count <= ZrDbMInsertBlock::mostPlaces,
                      [&] { data(array).*which = count; });
}

ZrDbMInsertBlock::ZrDbMInsertBlock() = default;
ZrDbMInsertBlock::ZrDbMInsertBlock(const ZrGePoint3d& position, ZrDbObjectId block, int columns, int rows,
                                   double columnStep, double rowStep)
    : ZrDbBlockReference(position, block)
{
    // Each setter checks for itself: a refused count leaves the one that the new Data began with,
    // and the others are still taken.
    setColumns(columns);
    setRows(rows);
    setColumnStep(columnStep);
    setRowStep(rowStep);
}

int ZrDbMInsertBlock::columns() const
{
    return data(this).columns;
}
int ZrDbMInsertBlock::rows() const
{
    return data(this).rows;
}
double ZrDbMInsertBlock::columnStep() const
{
    return data(this).columnStep;
}
double ZrDbMInsertBlock::rowStep() const
{
    return data(this).rowStep;
}
Status ZrDbMInsertBlock::setColumns(int count)
{
    return setCount(this, &Data::columns, count);
}
Status ZrDbMInsertBlock::setRows(int count)
{
    return setCount(this, &Data::rows, count);
}
Status ZrDbMInsertBlock::setColumnStep(double distance)
{
    return zr::setValue(this, data(this).columnStep, distance);
}
Status ZrDbMInsertBlock::setRowStep(double distance)
{
    return zr::setValue(this, data(this).rowStep, distance);
}

// As an entity

unsigned ZrDbBlockReference::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbEntity::subSetAttributes(traits) | ZrGiAttribute::Nests | ZrGiAttribute::Compound |
           (numAttributes() ? ZrGiAttribute::HasAttributes : 0);
}

namespace
{
// Limits what is drawn while it lives. Rows and columns are limited as a whole.
class ShownPart
{
public:
    ShownPart(const ZrDbBlockReference& reference, ZrGiWorldDraw& draw)
        : m_reference(reference), m_geometry(draw.geometry())
    {
        // Without a stored boundary m_isLimited stays false, and neither drawFrame nor the
        // destructor pops anything.
        const ZrGiClipBoundary* const stored = getClipBoundaryFromBlockReference(&reference);
        if (!stored)
            return;
        m_hasFrame = isFrameShown(reference, *draw.context());
        // A copy, because isDrawn is switched here and in drawFrame while the stored boundary must
        // stay as it is.
        m_boundary = *stored;
        m_boundary.isDrawn = false;
        begin();
    }
    // Over what has been drawn: a fill would cover half of it.
    void drawFrame()
    {
        if (!m_isLimited || !m_hasFrame)
            return;
        // Exchanges the boundary for the same one with its frame. That stays on until the
        // destructor, so attributes drawn afterwards are limited as well.
        m_geometry.popClipBoundary();
        m_boundary.isDrawn = true;
        begin();
    }
    ~ShownPart()
    {
        if (m_isLimited)
            m_geometry.popClipBoundary();
    }
    // A copy would pop the same boundary a second time.
    ShownPart(const ShownPart&) = delete;
    ShownPart& operator=(const ShownPart&) = delete;

private:
    void begin()
    {
        // The transform is there just while the boundary is pushed. It has to be off again before
        // the contents, which push their own at each place.
        m_geometry.pushModelTransform(m_reference.blockTransform());
        m_isLimited = m_geometry.pushClipBoundary(&m_boundary);
        m_geometry.popModelTransform();
    }

    static bool isFrameShown(const ZrDbBlockReference& reference, const ZrGiContext& context)
    {
        enum { Hidden, Shown, ShownOnScreen };
        // Without a database there is no setting to ask, and no frame. With 1 the frame is drawn
        // everywhere, with 2 not while a plot is generated.
        const int frame =
            reference.database() ? reference.database()->imp()->header().xclipframe() : int{Hidden};
        return frame == Shown || (frame == ShownOnScreen && !context.isPlotGeneration());
    }

    const ZrDbBlockReference& m_reference;
    ZrGiWorldGeometry& m_geometry;
    ZrGiClipBoundary m_boundary;
    bool m_isLimited = false, m_hasFrame = false;
};
} // namespace

bool ZrDbBlockReference::subWorldDraw(ZrGiWorldDraw* draw)
{
    const Data& reference = data(this);
    ShownPart part(*this, *draw);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference.block);
    ZrGiWorldGeometry& geometry = draw->geometry();
    // Blocks may hold references themselves, so drawing can come back here from within. Too deep,
    // the contents are left out, but the frame and the attributes are still drawn.
    if (block && !zr::BlockDepth::isTooDeep()) {
        const zr::BlockDepth deeper;
        const ZrGeMatrix3d first = reference.getBlockRefXform();
        for (int row = 0; row < reference.rows; ++row)
            for (int column = 0; column < reference.columns && !draw->regenAbort(); ++column) {
                // The offset stands on the left and so works on the block after it is scaled and
                // turned: spacings are distances in the world, whatever the scale.
                geometry.pushModelTransform(ZrGeMatrix3d::translation(reference.offsetOf(column, row)) *
                                            first);
                geometry.draw(block.object());
                geometry.popModelTransform();
            }
    }
    part.drawFrame();
    if (reference.attributes.count() == 0)
        return true;
    geometry.startAttributesSegment();
    for (int row = 0; row < reference.rows; ++row)
        for (int column = 0; column < reference.columns && !draw->regenAbort(); ++column) {
            // Just the offset, without the block's transform: attributes already lie in the world,
            // as transformAttribute moves them along with the reference.
            geometry.pushModelTransform(ZrGeMatrix3d::translation(reference.offsetOf(column, row)));
            for (std::size_t i = 0; i < reference.attributes.count(); ++i)
                if (ZrDbEntity* const attribute = reference.attributes.at(i);
                    attribute && zr::isSeenInReferences(*attribute, reference.database()))
                    geometry.draw(attribute);
            geometry.popModelTransform();
        }
    return true;
}

// Turned there and back, a box reaches beyond where it was.
static ZrDbExtents within(const ZrDbExtents& whole, const ZrDbExtents& part)
{
    // Clamped on each axis: a part from -2 to 6 in a whole from 0 to 10 becomes 0 to 6. The whole
    // must be valid, since clamp needs its limits in order.
    ZrGePoint3d low, high;
    for (int i = 0; i < 3; ++i) {
        low[i] = std::clamp(part.minPoint()[i], whole.minPoint()[i], whole.maxPoint()[i]);
        high[i] = std::clamp(part.maxPoint()[i], whole.minPoint()[i], whole.maxPoint()[i]);
    }
    return {low, high};
}

void zr::limitToClip(ZrDbExtents& box, const ZrDbBlockReference& reference, const ZrGeMatrix3d& turn)
{
    const ZrGiClipBoundary* const clip = getClipBoundaryFromBlockReference(&reference);
    // An inverted boundary hides what is inside it, so what remains may still reach the sides of
    // the box, which is left as it is.
    if (!clip || clip->isInverted || !box.isValid())
        return;
    const ZrGiClipBoundary& boundary = *clip;
    // Inverted below, this leads from where the box lies back to the boundary's own coordinates;
    // toPlane then goes on to the plane of its outline. There the limits run along the axes and
    // can be compared number by number.
    ZrGeMatrix3d moved = turn * data(&reference).getBlockRefXform() * boundary.toBlock;
    if (!moved.invert()) // factors like 1e-300: nothing can be said of its place
        return;
    const ZrGeMatrix3d toPlane = boundary.toPlane * moved;
    ZrGeMatrix3d fromPlane = toPlane;
    if (!fromPlane.invert())
        return;
    const ZrDbExtents whole = box;
    box.transformBy(toPlane);
    ZrDbExtents outline;
    // Stands for the outline by its box, so a slanted or hollow outline gives a result that may be
    // too large, but not too small. The zero for z is not used: depth is limited by back and front
    // alone.
    for (const ZrGePoint2d& point : boundary.points)
        outline.grow({point.x, point.y, 0});
    const ZrGePoint3d least = box.minPoint(), most = box.maxPoint();
    const ZrGePoint3d from(std::max(least.x, outline.minPoint().x), std::max(least.y, outline.minPoint().y),
                           boundary.hasBack ? std::max(least.z, boundary.back) : least.z);
    const ZrGePoint3d to(std::min(most.x, outline.maxPoint().x), std::min(most.y, outline.maxPoint().y),
                         boundary.hasFront ? std::min(most.z, boundary.front) : most.z);
    // A box from 0 to 10 and an outline from 4 to 20 leave 4 to 10. With an outline from 12 to 20,
    // from is 12 and to is 10: nothing is seen, and the box becomes empty.
    box = from.x <= to.x && from.y <= to.y && from.z <= to.z ? ZrDbExtents(from, to) : ZrDbExtents();
    box.transformBy(fromPlane);
    if (box.isValid())
        box = within(whole, box);
}

Status ZrDbBlockReference::subGetGeomExtents(ZrDbExtents& extents) const
{
    const Data& reference = data(this);
    ZrDbExtents one = zr::extentsOfBlock(reference.block, reference.getBlockRefXform());
    // Added before the places are multiplied, because attributes are drawn again at each of them.
    for (std::size_t i = 0; i < reference.attributes.count(); ++i) {
        ZrDbExtents text;
        if (const ZrDbEntity* const attribute = reference.attributes.at(i);
            attribute && zr::isSeenInReferences(*attribute, reference.database()) &&
            attribute->getGeomExtents(text) == Zorv::eOk)
            one.grow(text);
    }
    ZrDbExtents all = reference.inAllPlaces(one);
    // After all places, since the boundary limits the array as a whole. It may leave nothing, and
    // then the caller's extents stay untouched.
    zr::limitToClip(all, *this, {});
    if (!all.isValid())
        return Zorv::eNoExtents;
    extents = all;
    return Zorv::eOk;
}

Status ZrDbBlockReference::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(position(), normal()), plane, planarity);
}

void ZrDbBlockReference::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

Status ZrDbBlockReference::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& reference = data(this);
    // The steps as they are now. They must be taken before setTransform, which changes the normal
    // and rotation they are measured along.
    const ZrGeVector3d x = reference.offsetOf(1, 0), y = reference.offsetOf(0, 1);
    // Taken before the sign of sz may turn, as that would turn this matrix too. The sign is a
    // message to setTransform, which picks the normal by it. Mirrored through its own plane, a
    // block with normal (0,0,1) and sz 1 has its Z axis at (0,0,-1); if the front is to stay
    // (0,0,1), sz becomes -1 and setTransform arrives at that normal.
    const ZrGeMatrix3d next = matrix * reference.getBlockRefXform();
    const ZrGeScale3d scale = reference.scale;
    if (zr::frontAfter(matrix, normal()).dotProduct(matrix * normal()) < 0)
        reference.scale.sz = -scale.sz; // by its sign it faces the other way
    if (!reference.setTransform(next, reference.blockOrigin())) {
        reference.scale = scale;
        return Zorv::eNotApplicable;
    }
    // Spacings grow with the array, and turn round when it is mirrored.
    reference.columnStep = reference.rowStep = 1;
    // With spacings of 1 these are the new directions, so the products below give the new
    // distances. Mirrored left to right with its normal kept, an array at rotation 0 with steps 5
    // and 3 gets the directions (-1,0,0) and (0,-1,0): the columns stay at 5, the rows go to -3,
    // and the places come out mirrored.
    const ZrGeVector3d along = reference.offsetOf(1, 0), across = reference.offsetOf(0, 1);
    reference.columnStep = (matrix * x).dotProduct(along);
    reference.rowStep = (matrix * y).dotProduct(across);
    // Last, because transformAttribute asks the reference's new transform whether it is still
    // mirrored.
    reference.transformAttributes(matrix);
    return Zorv::eOk;
}

void ZrDbImpBlockReference::transformAttributes(const ZrGeMatrix3d& matrix)
{
    for (std::size_t i = 0; i < attributes.count(); ++i)
        transformAttribute(i, matrix);
}

void ZrDbImpBlockReference::transformAttribute(std::size_t index, const ZrGeMatrix3d& matrix)
{
    ZrDbEntity* const attribute = attributes.at(index);
    if (!attribute)
        return;
    // Texts that came mirrored with their block are readable again when that is mirrored back, while others
    // stay as they are.
    const bool isMirroredBack = matrix.det() < 0 && getBlockRefXform().det() > 0;
    const auto transform = [&](ZrDbEntity& open) {
        auto* const text = ZrDbAttribute::cast(&open);
        // Backward and upside down together make half a turn, which is readable; just one of them
        // means mirrored.
        const bool goesBack = isMirroredBack && text && text->isBackward() != text->isUpsideDown() &&
                              !zr::annotationOf(open).isAnnotative;
        std::ignore = goesBack ? text->setAttributeFromBlock(matrix) : open.transformBy(matrix);
    };
    // Texts follow wherever their reference goes, also from a locked layer.
    ZrDbEntity* open = nullptr;
    // Outside a database there is no id to open by, so the attribute is changed directly. Inside,
    // one that can't be opened stays where it was, and the rest still follow.
    if (!database()) {
        transform(*attribute);
    } else if (zrdbForceOpenObjectOnLockedLayer(open, attribute->objectId()) == Zorv::eOk) {
        transform(*open);
        open->close();
    }
}

Status ZrDbBlockReference::subExplode(ZrArray<void*>& pieces) const
{
    const Data& reference = data(this);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference.block);
    // Arrays, references without a readable block and external references are refused before
    // anything is appended.
    if (isKindOf(ZrDbMInsertBlock::desc()) || !block || block->isFromExternalReference())
        return Zorv::eNotApplicable;
    // Of a dynamic block, what is hidden in this state stays behind.
    const bool isDynamic = ZrDbBlockRepresentation::isDynamic(reference.block);
    // The pieces are released into the list, so the caller owns them. The reference's own
    // attribute list is not walked here.
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(reference.block))
        do
            if (const ZrDbEntity* const entity = walk.impEntity();
                entity && !(isDynamic && entity->visibility() == ZrDb::kInvisible))
                for (auto& piece : zr::piecesUnder(*entity, reference.getBlockRefXform()))
                    pieces.append(piece.release());
        while (walk.nextStub());
    return Zorv::eOk;
}

Status ZrDbBlockReference::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    const Data& reference = data(this);
    if (zr::BlockDepth::isTooDeep())
        return Zorv::eNestedTooDeep;
    const zr::BlockDepth deeper;
    // Gathered once in the block's coordinates and then copied for each place, so a large array
    // doesn't walk its block again and again. Nested references add theirs through this same
    // method, one level deeper.
    std::vector<std::unique_ptr<ZrGeCurve3d>> inBlock;
    ZrDbQuickSpaceIterator walk;
    if (walk.setSpace(reference.block))
        do
            if (const ZrDbEntity* const entity = walk.impEntity();
                entity && entity->visibility() == ZrDb::kVisible)
                entity->getEdges(inBlock);
        while (walk.nextStub());
    for (int row = 0; row < reference.rows; ++row)
        for (int column = 0; column < reference.columns; ++column) {
            const ZrGeMatrix3d matrix =
                ZrGeMatrix3d::translation(reference.offsetOf(column, row)) * reference.getBlockRefXform();
            for (const auto& edge : inBlock)
                edges.emplace_back(edge->transformedCopy(matrix));
        }
    return Zorv::eOk;
}

static bool isOnLockedLayer(const ZrDbEntity& entity)
{
    // An entity without a layer counts as not locked.
    const ZrDbStub* const layer = entity.impEntity()->layer;
    return layer && layer->has(ZrDbStubFlag::Locked);
}

// Attributes that are seen and may leave their place in the block, by number.
std::vector<std::size_t> ZrDbImpBlockReference::freeAttributes() const
{
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < attributes.count(); ++i) {
        const auto* const attribute = ZrDbAttribute::cast(attributes.at(i));
        // The lock of a layer keeps an attribute from being dragged alone, though not from
        // following its reference.
        if (attribute && !attribute->lockPositionInBlock() && !isOnLockedLayer(*attribute) &&
            zr::isSeenInReferences(*attribute, database()))
            found.push_back(i);
    }
    return found;
}

// Its own place, then those of its attributes. Who adds others to them moves it as a whole.
Status ZrDbBlockReference::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    points.append(position());
    for (const std::size_t index : data(this).freeAttributes()) {
        const auto& attribute = *ZrDbAttribute::cast(data(this).attributes.at(index));
        // Justified texts hang on their alignment point, so the grip is put there.
        points.append(attribute.isJustified() ? attribute.alignmentPoint() : attribute.position());
    }
    return Zorv::eOk;
}

Status ZrDbBlockReference::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const ZrGeMatrix3d way = ZrGeMatrix3d::translation(offset);
    // Grip 0 is the reference, grip n the entry n - 1 of this list. If attributes 1 and 3 are
    // free, grip 2 moves attribute 3.
    const std::vector<std::size_t> attributes = data(this).freeAttributes();
    const auto isAttribute = [&](int index) {
        return index > 0 && index <= static_cast<int>(attributes.size());
    };
    // One index outside the list, 0 included, moves the whole reference once, and its attributes
    // with it; moving the chosen ones as well would take them twice as far. An empty list passes
    // the test and moves nothing.
    if (!std::ranges::all_of(indices, isAttribute))
        return subTransformBy(way);
    for (const int index : indices)
        data(this).transformAttribute(attributes[static_cast<std::size_t>(index) - 1], way);
    return Zorv::eOk;
}

Status ZrDbBlockReference::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(position());
    return Zorv::eOk;
}

Status ZrDbBlockReference::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // There is one stretch point, so whichever index comes means the whole.
    return indices.isEmpty() ? Zorv::eOk : subTransformBy(ZrGeMatrix3d::translation(offset));
}

// Those of the entities in the block are found by going into it.
Status ZrDbBlockReference::subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                             const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                             const ZrGeMatrix3d&) const
{
    return zr::answerInsertion(position(), mode, points);
}
