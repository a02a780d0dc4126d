#include "selection/solid_notices.h"

#include <cmath>

#include "application/say.h"
#include "database/classic_print.h"
#include "modeler/placed_parts.h"
#include "modeler/shape_kernel.h"
#include "modeler/solid.h"
#include "selection/message_names.h"

static bool hasPieces(const ZrDbEntity* entity)
{
    const auto* const solid = ZrDb3dSolid::cast(entity);
    return solid && solid->history();
}

PiecesNotice::PiecesNotice(const ZrDbEntity* entity) : m_entity(entity), m_hadPieces(hasPieces(entity)) {}

PiecesNotice::~PiecesNotice()
{
    if (m_hadPieces && !hasPieces(m_entity))
        sayLoss(Message::PiecesForgotten);
}

static zr::SharedShape shapeOf(const ZrDbEntity& entity)
{
    const auto* const solid = ZrDb3dSolid::cast(&entity);
    return solid ? solid->shape() : nullptr;
}

CarriedPartsNotice::CarriedPartsNotice(const ZrDbEntity& entity, std::vector<ZrDbSubentId> parts,
                                       const ZrGeMatrix3d& matrix)
    : m_before(shapeOf(entity)), m_parts(std::move(parts)), m_matrix(matrix)
{
}

void CarriedPartsNotice::tell(const ZrDbEntity& entity) const
{
    const zr::SharedShape now = shapeOf(entity);
    if (!m_before || !now || now == m_before)
        return;
    if (zr::wentOnlyAcross(*m_before, *now, m_parts, m_matrix))
        tellWentOnlyAcross();
    if (zr::tookOthersAlong(*m_before, *now, m_parts))
        sayLoss(Message::OtherEdgesWentAlong);
}

void CarriedPartsNotice::tellOtherWay() const
{
    const bool isOneFace = m_parts.size() == 1 && m_parts.front().type() == ZrDb::kFaceSubentType;
    const ZrGeVector3d way = m_matrix.translation();
    if (!m_before || !isOneFace || m_matrix != ZrGeMatrix3d::translation(way))
        return;
    const int face = static_cast<int>(m_parts.front().index()) - 1;
    const bool leadsOut = (way - zr::wayAlongFaces(*m_before, {face}, way)).length() > 1e-6;
    if (leadsOut && zr::shapeKernel()->flatFace(m_before, face).shape)
        say(Message::PullsFaceAlone);
}

void tellWentOnlyAcross()
{
    sayLoss(Message::PartsWentOnlyAcross);
}

void tellKeptRadii(const zr::Shape& before, const zr::Shape& after, const std::vector<int>& offsetFaces)
{
    if (const int count = zr::countOfKeptRadii(before, after, offsetFaces))
        sayLoss(Message::RoundFacesKeptRadius, count);
}

static std::optional<std::pair<double, double>> sizeOf(const ZrDbEntity* entity)
{
    const auto* const solid = ZrDb3dSolid::cast(entity);
    zr::MassProperties properties;
    return solid && solid->getMassProp(properties) == Zorv::eOk
               ? std::optional(std::pair(properties.volume, properties.area))
               : std::nullopt;
}

JoinedFacesNotice::JoinedFacesNotice(const ZrDbEntity* entity) : m_entity(entity), m_before(sizeOf(entity)) {}

void JoinedFacesNotice::tell() const
{
    const auto isSame = [](double one, double other) { return std::abs(one - other) <= 1e-9 * one; };
    const auto now = m_before ? sizeOf(m_entity) : std::nullopt;
    if (now && isSame(m_before->first, now->first) && isSame(m_before->second, now->second))
        sayLoss(Message::FacesHaveJoined);
}
