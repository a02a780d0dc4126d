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
