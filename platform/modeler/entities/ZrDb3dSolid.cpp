/*
 * Keeps a solid body together with its history, the piece from which its shape can be made again.
 * The create functions, extrude and revolve describe their wish as a piece; make has it turned
 * into a shape, and setMade stores both in one change. The history is kept only if the drawing
 * asks for it, and it must follow whatever happens to the shape: it is moved along, combined or
 * dropped. Slices, sections and mass properties are worked out by the shape kernel, without which
 * they report a missing module.
 */
#include "modeler/solid.h"

#include "database/body_extensions.h"
#include "database/entity/setters.h"
#include "database/field_versions.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "geometry/plane.h"
#include "modeler/entities/entity_data.h"
#include "modeler/region.h"
#include "modeler/surface_recipe.h"

ZR_RX_CLASS(ZrDb3dSolid, L"ZrDbEntity", zrrxInstantiateClass<ZrDb3dSolid>, 0, L"3DSOLID")
ZR_FIELD_VERSION(ZrDb3dSolid, 3)

using Status = Zorv::ErrorStatus;

namespace
{

// An empty history means that only the shape is known.
struct Data : zr::ShapedData {
    zr::Piece history;
};

// The cast holds because the constructor below gives the base class a Data. It also gives const
// methods access that can write, so those must only read.
Data& data(const ZrDb3dSolid* solid)
{
    return static_cast<Data&>(*solid->imp());
}

} // namespace

ZrDb3dSolid::ZrDb3dSolid() : ZrDbShapedEntity(new Data) {}

// --- How it was made ---

const zr::Piece& ZrDb3dSolid::history() const
{
    return data(this).history;
}

bool ZrDb3dSolid::recordsHistory() const
{
    // A solid that is in no drawing yet goes by the working one; without either nothing is
    // recorded.
    const ZrDbDatabase* const drawing =
        database() ? database() : zrdbHostApplicationServices()->workingDatabase();
    return drawing && drawing->solidHist();
}

Status ZrDb3dSolid::setShape(const zr::SharedShape& shape)
{
    // A shape from elsewhere has no known origin, so the old history goes.
    return setMade(shape, {});
}

Status ZrDb3dSolid::setMade(const zr::SharedShape& shape, const zr::Piece& history)
{
    // Having no shape is allowed, and canHave is asked only if there is one to look at. Shape and
    // history are set within the same change, so nobody finds one without the other.
    return zr::change(this, !shape || canHave(*shape), [&] {
        Data& own = data(this);
        own.takeShape(shape);
        own.history = history;
    });
}

Status ZrDb3dSolid::changeHistory(const zr::Piece& changed)
{
    // The history may be edited only while it still describes the shape; otherwise the new shape
    // would lose what was done to the body since. The order matters, as the shape is dereferenced
    // last.
    if (!history() || isNull() || !zr::makes(history(), *shape()))
        return Zorv::eNotApplicable;
    const zr::ShapeResult result = zr::shapeOf(changed);
    // If the changed piece gives no shape, the solid stays as it was. Unlike make, this keeps the
    // history even if the drawing no longer records any.
    return result.shape ? setMade(result.shape, changed) : result.status;
}

Status ZrDb3dSolid::make(const zr::Piece& piece)
{
    const zr::ShapeResult result = zr::shapeOf(piece);
    return result.shape ? setMade(result.shape, recordsHistory() ? piece : zr::Piece()) : result.status;
}

// Without a history the present shape itself serves as the piece, so a combined history can start
// from any body.
zr::Piece ZrDb3dSolid::asPiece() const
{
    return history() ? history() : zr::bodyPiece(shape());
}

Status ZrDb3dSolid::subTransformBy(const ZrGeMatrix3d& matrix)
{
    const Status status = ZrDbShapedEntity::subTransformBy(matrix);
    // Only after the shape has really moved: a history that moved alone would no longer match it.
    if (status == Zorv::eOk && history())
        data(this).history = zr::movedPiece(history(), matrix);
    return status;
}

void ZrDb3dSolid::dwgOutFields(ZrDbDwgFiler* filer) const
{
    // The order of the fields is the file format: those of the base class, then the history, then
    // the looks. dwgInFields must read them in just this order, and new ones go to the end with a
    // higher field version.
    ZrDbShapedEntity::dwgOutFields(filer);
    zr::writeHistory(*filer, history());
    zr::writeLooks(*filer, partLooks());
}

Status ZrDb3dSolid::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbShapedEntity::dwgInFields(filer);
    // The history came with field version 2 and the looks with 3. Older data gets empty ones, so
    // that nothing remains from before the reading.
    data(this).history = filer->hasFields(desc(), 2) ? zr::readHistory(*filer) : zr::Piece();
    // The looks are read with the help of the shape, which therefore has to be there already.
    data(this).looks = filer->hasFields(desc(), 3) ? zr::readLooks(*filer, shape()) : zr::PartLooks();
    return filer->filerStatus();
}

// --- Making ---

Status ZrDb3dSolid::createBox(double length, double width, double height)
{
    // The numbers of a piece have no names, only positions: a box of 4 by 3 by 2 is {4, 3, 2}. The
    // same goes for the other shapes below.
    return make(zr::pieceOf(zr::Step::Box, {length, width, height}));
}
Status ZrDb3dSolid::createWedge(double length, double width, double height)
{
    return make(zr::pieceOf(zr::Step::Wedge, {length, width, height}));
}
Status ZrDb3dSolid::createFrustum(double height, double xRadius, double yRadius, double topXRadius)
{
    return make(zr::pieceOf(zr::Step::Frustum, {height, xRadius, yRadius, topXRadius}));
}
Status ZrDb3dSolid::createSphere(double radius)
{
    return make(zr::pieceOf(zr::Step::Sphere, {radius}));
}
Status ZrDb3dSolid::createTorus(double majorRadius, double minorRadius)
{
    return make(zr::pieceOf(zr::Step::Torus, {majorRadius, minorRadius}));
}
Status ZrDb3dSolid::createPyramid(double height, int sides, double radius, double topRadius)
{
    return make(zr::pieceOf(zr::Step::Pyramid, {height, static_cast<double>(sides), radius, topRadius}));
}

Status ZrDb3dSolid::extrude(const ZrDbRegion* region, const ZrGeVector3d& way, double taper)
{
    // Has to come first, since the region's shape is used below.
    if (!region || region->isNull())
        return Zorv::eBadArgument;
    // The piece takes the region's shape and not the region, so the history doesn't refer to an
    // entity that may change or be erased.
    return make(
        zr::pieceOf(zr::Step::Extrusion, {way.x, way.y, way.z, taper}, {zr::bodyPiece(region->shape())}));
}
Status ZrDb3dSolid::revolve(const ZrDbRegion* region, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                            double angle)
{
    if (!region || region->isNull())
        return Zorv::eBadArgument;
    return make(zr::pieceOf(zr::Step::Revolution, {point.x, point.y, point.z, axis.x, axis.y, axis.z, angle},
                            {zr::bodyPiece(region->shape())}));
}

// Lines that it follows can't be changed through the history: such a loft is only its faces.
Status ZrDb3dSolid::loft(const std::vector<const ZrDbRegion*>& regions, const zr::LoftWishes& wishes)
{
    std::vector<zr::SharedShape> areas;
    std::vector<zr::Piece> pieces;
    for (const ZrDbRegion* const region : regions) {
        areas.push_back(region->shape());
        pieces.push_back(zr::bodyPiece(region->shape()));
    }
    // Only the regions and the plain numbers of the wishes fit into a piece, so a path or guides
    // lead to the kernel directly.
    if (wishes.path.empty() && wishes.guides.empty())
        return make(zr::pieceOf(zr::Step::Loft, zr::numbersOf(wishes), std::move(pieces)));
    return create([&](zr::ShapeKernel& kernel) { return kernel.lofted(areas, wishes); });
}

Status ZrDb3dSolid::booleanOper(ZrDb::BoolOperType operation, ZrDb3dSolid* other)
{
    // A solid can't be combined with itself, as it would be both what is changed and what is used.
    if (!other || other == this || isNull() || other->isNull())
        return Zorv::eBadArgument;
    // The values of both enumerations must match, since the number is taken over as it is.
    const auto how = static_cast<zr::Combination>(operation);
    // Put together before the shapes are combined: asPiece may fall back on the present shape,
    // which would then already be the result.
    const zr::Piece pieces =
        recordsHistory() ? zr::combinedPieces(how, {asPiece(), other->asPiece()}) : zr::Piece();
    const Status status = combineWith(how, *other);
    // Also when nothing is recorded: the empty piece then replaces a history that no longer fits.
    // After a failure the old one stays.
    if (status == Zorv::eOk && !isNull())
        data(this).history = pieces;
    return status;
}

Status ZrDb3dSolid::getSlice(const ZrGePlane& plane, bool wantsOtherHalf, ZrDb3dSolid*& otherHalf)
{
    otherHalf = nullptr;
    if (isNull())
        return Zorv::eNullObject;
    auto other = std::make_unique<ZrDb3dSolid>();
    if (wantsOtherHalf) {
        // The same plane facing the other way, so that the cut keeps the other side.
        const ZrGePlane turned(plane.pointOnPlane(), -plane.normal());
        const Status status =
            other->create([&](zr::ShapeKernel& kernel) { return kernel.cut(shape(), turned); });
        // This half is made first, while the shape is still whole, and a failure here leaves the
        // solid untouched.
        if (status != Zorv::eOk)
            return status;
        other->setPropertiesFrom(this);
    }
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const zr::ShapeResult rest =
        kernel ? kernel->cut(shape(), plane) : zr::ShapeResult{Zorv::eModuleMissing, nullptr};
    const Status status = rest.shape ? setRest(rest.shape) : rest.status;
    // The caller owns the other half, but gets it only if this solid could be cut too; otherwise
    // it is deleted here and the pointer stays null.
    if (status == Zorv::eOk && wantsOtherHalf)
        otherHalf = other.release();
    return status;
}

Status ZrDb3dSolid::getSection(const ZrGePlane& plane, ZrDbRegion*& section) const
{
    section = nullptr;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (isNull() || !kernel)
        return isNull() ? Zorv::eNullObject : Zorv::eModuleMissing;
    const zr::ShapeResult result = kernel->section(shape(), plane);
    auto region = std::make_unique<ZrDbRegion>();
    // Here the status decides and not, as in make, whether there is a shape.
    const Status status = result.status == Zorv::eOk ? region->setShape(result.shape) : result.status;
    // From here on the region belongs to the caller; after a failure it is deleted and `section`
    // stays null.
    if (status == Zorv::eOk)
        section = region.release();
    return status;
}

Status ZrDb3dSolid::getMassProp(zr::MassProperties& properties) const
{
    if (isNull())
        return Zorv::eNullObject;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    return kernel ? kernel->massProperties(shape(), properties) : Zorv::eModuleMissing;
}

namespace
{
// Lets code that knows only entities ask for a volume. The cast is right because it is registered
// for ZrDb3dSolid alone. After a failure `volume` keeps its old value.
struct VolumeOfSolid : ZrDbComputeVolumePE {
    Status computeVolume(const ZrDbEntity& body, double& volume) const override
    {
        zr::MassProperties properties;
        const Status status = static_cast<const ZrDb3dSolid&>(body).getMassProp(properties);
        if (status == Zorv::eOk)
            volume = properties.volume;
        return status;
    }
};
const VolumeOfSolid volumeOfSolid;

// Runs when the program or library is loaded. It stands behind volumeOfSolid because objects in
// one source file are set up in their order, and the one registered must exist by then.
[[maybe_unused]] const bool isMeasured = [] {
    ZrDb3dSolid::rxInit()->addX(ZrDbComputeVolumePE::rxInit(), const_cast<VolumeOfSolid*>(&volumeOfSolid));
    return true;
}();
} // namespace
