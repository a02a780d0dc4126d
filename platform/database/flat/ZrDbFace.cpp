#include "database/ZrDbFace.h"

#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/message_names.h"
#include "database/ZrDbDatabase.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbFace, L"ZrDbEntity", zrrxInstantiateClass<ZrDbFace>, 0, L"3DFACE")

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : ZrDbImpEntity {
    int tcode() const override { return 22; }
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        for (int i = 0; i < 4; ++i) {
            if (f.reads() && i > 0)
                corners[i] = corners[i - 1]; // files may leave out the last one of a triangle
            f({10 + i, Message::ListedPoint}, corners[i]);
        }
        f({70, 0, zr::Is::Plain, true}, hiddenEdges);
    }

    ZrGePoint3d corners[4];
    std::uint8_t hiddenEdges = 0; // a bit for each
};

Data& data(const ZrDbFace* face)
{
    return static_cast<Data&>(*face->imp());
}

bool isCorner(int index)
{
    return index >= 0 && index < 4;
}

} // namespace

ZrDbFace::ZrDbFace() : ZrDbEntity(new Data) {}
ZrDbFace::ZrDbFace(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3)
    : ZrDbFace()
{
    const ZrGePoint3d* const corners[] = {&p0, &p1, &p2, &p3};
    for (int i = 0; i < 4; ++i)
        setVertexAt(i, *corners[i]);
}
ZrDbFace::ZrDbFace(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2)
    : ZrDbFace(p0, p1, p2, p2)
{
}

Status ZrDbFace::getVertexAt(int index, ZrGePoint3d& point) const
{
    if (!isCorner(index))
        return Zorv::eBadIndex;
    point = data(this).corners[index];
    return Zorv::eOk;
}
Status ZrDbFace::setVertexAt(int index, const ZrGePoint3d& point)
{
    return isCorner(index) ? zr::setValue(this, data(this).corners[index], point) : Zorv::eBadIndex;
}
Status ZrDbFace::getEdgeShown(int index, bool& visible) const
{
    if (!isCorner(index))
        return Zorv::eBadIndex;
    visible = !(data(this).hiddenEdges >> index & 1);
    return Zorv::eOk;
}
Status ZrDbFace::showEdge(int index, bool visible)
{
    if (!isCorner(index))
        return Zorv::eBadIndex;
    return zr::change(this, true, [&] {
        const int edge = 1 << index, hidden = data(this).hiddenEdges;
        data(this).hiddenEdges = static_cast<std::uint8_t>(visible ? hidden & ~edge : hidden | edge);
    });
}

bool ZrDbFace::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (fillsFaces(*draw)) {
        draw->geometry().polygon(4, data(this).corners);
        return true;
    }
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    subGetEdges(false, edges);
    return zr::drawEdges(*draw, edges);
}

Status ZrDbFace::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = {};
    for (const ZrGePoint3d& corner : data(this).corners)
        extents.grow(corner);
    return Zorv::eOk;
}

Status ZrDbFace::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    const ZrGePoint3d* const corners = data(this).corners;
    const ZrGeVector3d normal = (corners[2] - corners[0]).crossProduct(corners[3] - corners[1]);
    planarity = ZrDb::kNotPlanar;
    if (normal.isZeroLength())
        return Zorv::eNotPlanar;
    const ZrGePlane through(corners[0], normal.normal());
    if (!through.isOn(corners[1]) || !through.isOn(corners[2]) || !through.isOn(corners[3]))
        return Zorv::eNotPlanar;
    plane = through;
    planarity = ZrDb::kPlanar;
    return Zorv::eOk;
}

Status ZrDbFace::subTransformBy(const ZrGeMatrix3d& matrix)
{
    for (ZrGePoint3d& corner : data(this).corners)
        corner = matrix * corner;
    return Zorv::eOk;
}

Status ZrDbFace::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    const Data& face = data(this);
    const bool showsAll = database() && database()->splframe();
    for (int i = 0; i < 4; ++i) {
        const ZrGePoint3d &from = face.corners[i], &to = face.corners[(i + 1) % 4];
        if ((showsAll || !(face.hiddenEdges >> i & 1)) && !from.isEqualTo(to))
            edges.push_back(std::make_unique<ZrGeLineSeg3d>(from, to));
    }
    return Zorv::eOk;
}

Status ZrDbFace::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (const ZrGePoint3d& corner : data(this).corners)
        points.append(corner);
    return Zorv::eOk;
}

Status ZrDbFace::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    for (const int index : indices) {
        if (!isCorner(index))
            return Zorv::eBadIndex;
        data(this).corners[index] += offset;
    }
    return Zorv::eOk;
}
