// The vertices and settings of light polylines, and how they are stored.
#include "database/ZrDbPolyline.h"

#include "database/entity/setters.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpPolyline.h"
#include "geometry/curves3d.h"

ZR_RX_CLASS(ZrDbPolyline, L"ZrDbCurve", zrrxInstantiateClass<ZrDbPolyline>, 0, L"LWPOLYLINE")

using Status = Zorv::ErrorStatus;
using Data = ZrDbImpPolyline;

// The reference is writable even when the polyline is const, so the const methods here have to
// read through it without changing anything.
static Data& data(const ZrDbPolyline* polyline)
{
    return static_cast<Data&>(*polyline->imp());
}

// Changes one vertex, if there is one and the value makes sense.
template <class Change>
static Status changeVertex(ZrDbPolyline* polyline, unsigned index, bool valid, const Change& change)
{
    // The index is judged before the value, so a bad index gives eBadIndex even when the value is
    // bad too, and the lambda is not run.
    if (index >= polyline->numVerts())
        return Zorv::eBadIndex;
    return zr::change(polyline, valid, [&] { change(data(polyline)); });
}

// A width of -1 is the one negative value let in: 0, 2.5 and -1 pass, while -0.5 does not. Both
// ends of a segment are tested separately, so one may be -1 and the other not.
static bool isWidth(double width)
{
    return zr::isFinite(width) && (width >= 0 || width == -1);
}

ZrDbPolyline::ZrDbPolyline() : ZrDbCurve(new Data) {}
ZrDbPolyline::ZrDbPolyline(unsigned vertices) : ZrDbPolyline()
{
    // This sets room aside and nothing more: made with 4, the polyline still has a numVerts() of 0
    // until addVertexAt is called.
    data(this).points.reserve(vertices);
}

unsigned ZrDbPolyline::numVerts() const
{
    return static_cast<unsigned>(data(this).count());
}

Status ZrDbPolyline::getPointAt(unsigned index, ZrGePoint2d& point) const
{
    if (index >= numVerts())
        return Zorv::eBadIndex;
    point = data(this).points[index];
    return Zorv::eOk;
}

Status ZrDbPolyline::getPointAt(unsigned index, ZrGePoint3d& point) const
{
    if (index >= numVerts())
        return Zorv::eBadIndex;
    // Unlike the 2d overload, which hands out the pair as it is stored, this one goes through
    // worldPoint.
    point = data(this).worldPoint(index);
    return Zorv::eOk;
}

Status ZrDbPolyline::getBulgeAt(unsigned index, double& bulge) const
{
    if (index >= numVerts())
        return Zorv::eBadIndex;
    bulge = data(this).bulges.at(index);
    return Zorv::eOk;
}

Status ZrDbPolyline::getWidthsAt(unsigned index, double& start, double& end) const
{
    if (index >= numVerts())
        return Zorv::eBadIndex;
    // This asks widthsAt of the data, not the raw entry widths.at, which is what dwgOutFields
    // files.
    const Data::Widths widths = data(this).widthsAt(index);
    start = widths.start;
    end = widths.end;
    return Zorv::eOk;
}

Status ZrDbPolyline::getVertexIdentifierAt(unsigned index, int& identifier) const
{
    if (index >= numVerts())
        return Zorv::eBadIndex;
    identifier = data(this).identifiers.at(index);
    return Zorv::eOk;
}

Status ZrDbPolyline::setPointAt(unsigned index, const ZrGePoint2d& point)
{
    return changeVertex(this, index, zr::isFinite(point), [&](Data& all) { all.points[index] = point; });
}
Status ZrDbPolyline::setBulgeAt(unsigned index, double bulge)
{
    // Bulges, widths and identifiers are lists apart from the points, so each set is told how many
    // vertices there are.
    return changeVertex(this, index, zr::isFinite(bulge),
                        [&](Data& all) { all.bulges.set(index, bulge, all.count()); });
}
Status ZrDbPolyline::setWidthsAt(unsigned index, double start, double end)
{
    return changeVertex(this, index, isWidth(start) && isWidth(end), [&](Data& all) {
        all.widths.set(index, {start, end}, all.count());
    });
}
Status ZrDbPolyline::setVertexIdentifierAt(unsigned index, int identifier)
{
    return changeVertex(this, index, true,
                        [&](Data& all) { all.identifiers.set(index, identifier, all.count()); });
}

Status ZrDbPolyline::addVertexAt(unsigned index, const ZrGePoint2d& point, double bulge, double startWidth,
                                 double endWidth, int identifier)
{
    // An index equal to numVerts() is allowed and appends: with 3 vertices, 0 to 3 are good and 4
    // is not.
    if (index > numVerts())
        return Zorv::eBadIndex;
    const bool valid = zr::isFinite(point) && zr::isFinite(bulge) && isWidth(startWidth) && isWidth(endWidth);
    return zr::change(this, valid, [&] {
        Data& all = data(this);
        // The point goes in first, so that count() already includes the new vertex when the other
        // lists are told it. Adding to 3 vertices passes them 4.
        all.points.insert(all.points.begin() + index, point);
        all.bulges.insert(index, bulge, all.count());
        all.widths.insert(index, {startWidth, endWidth}, all.count());
        all.identifiers.insert(index, identifier, all.count());
    });
}

Status ZrDbPolyline::removeVertexAt(unsigned index)
{
    // The same index leaves all four lists, or the later bulges, widths and identifiers would slip
    // to the wrong vertices.
    return changeVertex(this, index, true, [&](Data& all) {
        all.points.erase(all.points.begin() + index);
        all.bulges.remove(index);
        all.widths.remove(index);
        all.identifiers.remove(index);
    });
}

Status ZrDbPolyline::reset(bool keepRoom, unsigned vertices)
{
    // The polyline ends up without vertices, as the number given is room and not a count. The
    // closed and plinegen flags, constant width, elevation, thickness and normal stay as they
    // were.
    return zr::change(this, true, [&] {
        Data& all = data(this);
        if (!keepRoom)
            all.points = {};
        all.points.clear();
        all.points.reserve(vertices);
        all.bulges.clear();
        all.widths.clear();
        all.identifiers.clear();
    });
}

bool ZrDbPolyline::isBent() const
{
    // This looks at the list as a whole, with the same test that decides whether dwgOutFields
    // files bulges.
    return !data(this).bulges.isUsual();
}

bool ZrDbPolyline::hasWidth() const
{
    const Data& all = data(this);
    // The loop runs when there are widths of the vertices' own, and the constant width counts when
    // there are none. If widthsAt gives nothing but zeros here, the answer is false even with a
    // constantWidth of 2.
    for (std::size_t i = 0; i < all.count() && !all.widths.isUsual(); ++i)
        if (const Data::Widths own = all.widthsAt(i); own.start > 0 || own.end > 0)
            return true;
    return all.widths.isUsual() && all.constantWidth > 0;
}

// As a whole

Status ZrDbPolyline::getConstantWidth(double& width) const
{
    const Data& all = data(this);
    // Without vertices there is nothing to compare, and the constant width itself becomes the
    // answer.
    const Data::Widths first =
        all.count() ? all.widthsAt(0) : Data::Widths{all.constantWidth, all.constantWidth};
    // An open polyline's last vertex starts no segment, so its widths are not compared. At least
    // one vertex is looked at, so a lone one from 1 to 2 still counts as uneven.
    const std::size_t last = std::max<std::size_t>(all.segments(), 1); // where it ends, nothing begins
    // The end is compared with the first start, not the first end, so a taper repeated at every
    // vertex, such as 1 to 2, is refused as well.
    for (std::size_t i = 0; i < std::min(last, all.count()) && !all.widths.isUsual(); ++i)
        if (const Data::Widths own = all.widthsAt(i); own.start != first.start || own.end != first.start)
            return Zorv::eNotApplicable;
    width = first.start;
    return Zorv::eOk;
}

Status ZrDbPolyline::setConstantWidth(double width)
{
    // Here -1 is not accepted, unlike for the widths of a vertex.
    return zr::change(this, zr::isFinite(width) && width >= 0, [&] {
        data(this).constantWidth = width;
        // The vertices' own widths have to go, since hasWidth heeds the constant width just when
        // that list is usual.
        data(this).widths.clear();
    });
}

double ZrDbPolyline::elevation() const
{
    return data(this).elevation;
}
double ZrDbPolyline::thickness() const
{
    return data(this).extruded.thickness();
}
ZrGeVector3d ZrDbPolyline::normal() const
{
    return data(this).extruded.normal();
}
bool ZrDbPolyline::hasPlinegen() const
{
    return data(this).plinegen;
}
bool ZrDbPolyline::isClosed() const
{
    return data(this).closed;
}
Status ZrDbPolyline::setElevation(double elevation)
{
    return zr::setValue(this, data(this).elevation, elevation);
}
Status ZrDbPolyline::setThickness(double thickness)
{
    return zr::setThickness(this, data(this).extruded, thickness);
}
Status ZrDbPolyline::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).extruded, normal);
}
Status ZrDbPolyline::setPlinegen(bool on)
{
    return zr::change(this, true, [&] { data(this).plinegen = on; });
}
Status ZrDbPolyline::setClosed(bool closed)
{
    return zr::change(this, true, [&] { data(this).closed = closed; });
}

// Filing

namespace
{
// These bits are filed, so a value that changes its meaning would make stored polylines read
// wrongly.
enum Part : std::uint8_t {
    IsClosed = 0x01,
    HasPlinegen = 0x02,
    HasBulges = 0x04,
    HasWidths = 0x08,
    HasIdentifiers = 0x10,
    HasConstantWidth = 0x20,
    HasElevation = 0x40
};
}

void ZrDbPolyline::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbCurve::dwgOutFields(filer);
    const Data& all = data(this);
    // What has its usual value is left out and its bit stays clear. A closed polyline with bulges
    // and nothing else gives 0x01 | 0x04 = 0x05.
    const int parts = (all.closed ? IsClosed : 0) | (all.plinegen ? HasPlinegen : 0) |
                      (all.bulges.isUsual() ? 0 : HasBulges) | (all.widths.isUsual() ? 0 : HasWidths) |
                      (all.identifiers.isUsual() ? 0 : HasIdentifiers) |
                      (all.constantWidth == 0 ? 0 : HasConstantWidth) |
                      (all.elevation == 0 ? 0 : HasElevation);
    // The byte comes before what it describes, because dwgInFields needs it to know which values
    // follow. Any change of order here has to be made there too.
    filer->writeByte(static_cast<std::uint8_t>(parts));
    all.extruded.out(filer);
    if (parts & HasConstantWidth)
        filer->writeReal(all.constantWidth);
    if (parts & HasElevation)
        filer->writeReal(all.elevation);
    filer->writeUInt(all.count());
    if (all.count())
        filer->writeBytes(all.points.data(), all.count() * sizeof(ZrGePoint2d));
    // After the block of points, the values go vertex by vertex: bulge, start width, end width,
    // identifier, each if its bit is set.
    for (std::size_t i = 0; i < all.count(); ++i) {
        if (parts & HasBulges)
            filer->writeReal(all.bulges.at(i));
        if (parts & HasWidths) {
            filer->writeReal(all.widths.at(i).start);
            filer->writeReal(all.widths.at(i).end);
        }
        if (parts & HasIdentifiers)
            filer->writeInt(all.identifiers.at(i));
    }
}

Status ZrDbPolyline::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbCurve::dwgInFields(filer);
    Data& all = data(this);
    const std::uint8_t parts = filer->readByte();
    all.closed = parts & IsClosed;
    all.plinegen = parts & HasPlinegen;
    all.extruded.in(filer);
    // A clear bit means 0, which also wipes what the object held before reading.
    all.constantWidth = parts & HasConstantWidth ? filer->readReal() : 0;
    all.elevation = parts & HasElevation ? filer->readReal() : 0;
    // The loop below fills a list just when its bit is set, so older entries would otherwise
    // survive.
    all.bulges.clear();
    all.widths.clear();
    all.identifiers.clear();
    const std::uint64_t count = filer->readUInt();
    // The count is checked before resize, so a damaged one cannot ask for huge memory. Dividing
    // the bytes left avoids the overflow that multiplying the count could bring.
    if (count > filer->bytesLeft() / sizeof(ZrGePoint2d)) {
        // The lists are already empty, so clearing the points too leaves a polyline without
        // vertices, not old points under new settings.
        all.points.clear();
        filer->setFilerStatus(Zorv::eUnreadable);
        return filer->filerStatus();
    }
    all.points.resize(count);
    filer->readAll(all.points);
    for (std::size_t i = 0; i < count; ++i) {
        if (parts & HasBulges)
            all.bulges.set(i, filer->readReal(), count);
        if (parts & HasWidths) {
            // The two are read in the order written, as declarators are worked out from left to
            // right.
            const double start = filer->readReal(), end = filer->readReal();
            all.widths.set(i, {start, end}, count);
        }
        if (parts & HasIdentifiers)
            all.identifiers.set(i, static_cast<int>(filer->readInt()), count);
    }
    return filer->filerStatus();
}
