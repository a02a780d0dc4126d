/*
 * Collects the edges of one object in world coordinates and asks the object for its snap points.
 * Edges come in through repeated calls, one per marker met, and should be there before custom
 * points are asked for, which pass on the marker of the first. Questions to the entity itself are
 * put in its own coordinates, so the pick goes back through the inverted matrix and the answers
 * come out through the matrix. A thickness is kept as a vector in the world, by which edges and
 * points are repeated at the top.
 */
#include "snapping/private/SnapTarget.h"

#include <string_view>
#include <utility>

#include "database/curves/snap_points.h"
#include "database/custom_snaps.h"
#include "database/dimensions/snapped_lines.h"
#include "database/entity/marked_edges.h"
#include "database/entity_overrules.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbTable.h"
#include "geometry/curves3d.h"
#include "snapping/private/Aperture.h"

namespace
{

using Curve = std::shared_ptr<const ZrGeCurve3d>;

// A chain as its pieces, which have ends and middles of their own.
void appendPieces(std::unique_ptr<ZrGeCurve3d> curve, std::vector<Curve>& pieces)
{
    // Parts that aren't new still belong to the chain, which is destroyed on return, so these are
    // copied; new ones are taken over as they are.
    ZrArray<ZrGeCurve3d*> parts;
    ZrArray<int> isNew;
    if (!curve->explode(parts, isNew)) {
        // What can't be taken apart goes in whole.
        pieces.emplace_back(std::move(curve));
        return;
    }
    for (int i = 0; i < parts.length(); ++i)
        pieces.emplace_back(isNew[i] ? parts[i] : parts[i]->copy());
}

// Its author decides where it is snapped to; edges are only what he may have told besides.
bool isOfModule(const ZrDbEntity& entity)
{
    // Judged by the name of the class alone: a class called MyWall counts as a module's, ZrDbLine
    // does not.
    constexpr std::wstring_view ownNames = L"ZrDb";
    return !std::wstring_view(entity.isA()->name()).starts_with(ownNames);
}

} // namespace

// The flags are read from the member, since the parameter has been moved from by then; so m_entity
// must stay declared before them.
SnapTarget::SnapTarget(ZrDbObjectPointer<ZrDbEntity> entity, const ZrGeMatrix3d& toWorld, bool isNested,
                       std::vector<SeenLimit> limits)
    : m_entity(std::move(entity)), m_toWorld(toWorld), m_isNested(isNested),
      m_isOfModule(isOfModule(*m_entity)),
      m_answersItself(m_entity->isKindOf(ZrDbHatch::desc()) || m_entity->isKindOf(ZrDbDimension::desc()) ||
                      m_entity->isKindOf(ZrDbFcf::desc()) || m_entity->isKindOf(ZrDbMLeader::desc()) ||
                      m_entity->isKindOf(ZrDbTable::desc()) ||
                      ZrRxOverrule::hasOverrule(m_entity.object(), ZrDbOsnapOverrule::desc())),
      m_limits(std::move(limits))
{
    // Without thickness the vector stays zero, which the other methods take as flat. A normal of
    // (0,0,1), a thickness of 3 and a block scaled by 2 give (0,0,6).
    const ZrDbExtrusion* const extrusion = m_entity->impEntity()->extrusion();
    if (extrusion && extrusion->thickness() != 0)
        m_rise = m_toWorld * (extrusion->normal() * extrusion->thickness());
}

void SnapTarget::addEdges(long long marker, const Aperture& aperture)
{
    // Where edges are drawn with markers of their own, each marker is taken once. Otherwise the
    // first call brings in the object and later ones do nothing, whatever their marker, so that no
    // edge is listed twice.
    const bool areApart = zr::drawsEdgesApart(*m_entity);
    if (areApart ? !m_markers.insert(marker).second
                 : std::exchange(m_wasMet, true)) // edges are drawn in turns
        return;
    std::vector<Curve> pieces;
    for (auto& edge : zr::edgesAt(*m_entity, marker))
        appendPieces(m_isNested ? std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(m_toWorld))
                                : std::move(edge),
                     pieces);
    // A single piece must be the one that was met, so it needs no test.
    const bool isWhatWasMet = pieces.size() == 1;
    for (const Curve& piece : pieces) {
        if (isWhatWasMet || aperture.meets(*piece))
            m_edges.push_back({piece, marker, false, !m_rise.isZeroLength()});
        else if (aperture.showsPartOf(*piece))
            m_edgesBeside.push_back({piece, marker, false});
        // Also for pieces that miss the aperture: the top edge or an upright may be there when the
        // lower edge is not.
        if (!m_rise.isZeroLength())
            addRaised(*piece, marker);
    }
}

void SnapTarget::addRaised(const ZrGeCurve3d& curve, long long marker)
{
    m_edges.push_back({Curve(curve.transformedCopy(ZrGeMatrix3d::translation(m_rise))), marker, false});
    // Only straight pieces get uprights at their ends: a line with a thickness yields a top edge
    // and two of these.
    if (curve.type() != ZrGe::kLineSeg3d)
        return;
    for (const ZrGePoint3d& end : {curve.startPoint(), curve.endPoint()})
        m_edges.push_back({std::make_shared<ZrGeLineSeg3d>(end, end + m_rise), marker, true});
}

// False: references with factors like 1e-300 leave no way back.
bool SnapTarget::findWayBack(ZrGeMatrix3d& toOwn) const
{
    // An object that isn't nested already has its coordinates in the world, so the identity serves
    // and can't fail.
    toOwn = m_isNested ? m_toWorld : ZrGeMatrix3d::kIdentity;
    return !m_isNested || toOwn.invert();
}

ZrArray<ZrGePoint3d> SnapTarget::points(int asked, const ZrGePoint3d& pick, const ZrGePoint3d& last) const
{
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> ids;
    ZrGeMatrix3d toOwn;
    if (!findWayBack(toOwn))
        return {};
    m_entity->getOsnapPoints(asked, 0, toOwn * pick, toOwn * last, ZrGeMatrix3d::kIdentity, points, ids,
                             ZrGeMatrix3d::kIdentity);
    for (ZrGePoint3d& point : points)
        point = m_toWorld * point;
    // The count is taken before the loop, or the raised points would be raised again: four points
    // become eight.
    for (int i = 0, own = points.length(); i < own && !m_rise.isZeroLength(); ++i)
        points.append(points[i] + m_rise);
    return points;
}

ZrArray<ZrGePoint3d> SnapTarget::pointsOnLines(int asked, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                               const Aperture& aperture) const
{
    // An overrule goes before the lines, as it may place the points elsewhere.
    if (!zr::isSnappedByLines(*m_entity) ||
        ZrRxOverrule::hasOverrule(m_entity.object(), ZrDbOsnapOverrule::desc()))
        return points(asked, pick, last);
    ZrArray<ZrGePoint3d> points;
    for (const auto& line : zr::snappedLines(*m_entity, asked)) {
        // The lines are brought into the world first, so pick and last are used here as they are.
        // A line without a curve is passed over.
        const std::unique_ptr<ZrGeCurve3d> own(line->toGeCurve());
        const std::unique_ptr<ZrGeCurve3d> seen(own ? own->transformedCopy(m_toWorld) : nullptr);
        if (seen && aperture.meets(*seen))
            zr::snapPoints(*seen, asked, pick, last, points);
    }
    return points;
}

ZrArray<ZrGePoint3d> SnapTarget::customPoints(const ZrDbCustomOsnapMode& mode, const ZrGePoint3d& pick,
                                              const ZrGePoint3d& last) const
{
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> ids;
    // Modes answer through an extension of the entity's class; if there is none for this mode, it
    // has no points here.
    auto* const finder = ZrDbCustomOsnapInfo::cast(m_entity->queryX(mode.entityOsnapClass()));
    ZrGeMatrix3d toOwn;
    // Zero tells the extension that no edge was met, which for some modes means the face.
    const long long marker = m_edges.empty() ? 0 : m_edges.front().marker;
    if (!finder || !findWayBack(toOwn) ||
        finder->getOsnapInfo(m_entity, marker, toOwn * pick, toOwn * last, m_toWorld, points, ids) !=
            Zorv::eOk)
        return {};
    for (ZrGePoint3d& point : points)
        point = m_toWorld * point;
    return points;
}
