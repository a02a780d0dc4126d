#include "selection/solid_notices.h"

#include "application/say.h"
#include "database/classic_print.h"
#include "modeler/solid.h"
#include "selection/message_names.h"

static bool hasPieces(const ZrDbEntity* entity)
{
    const auto* const solid = dynamic_cast<const ZrDb3dSolid*>(entity);
    return solid && solid->history();
}

PiecesNotice::PiecesNotice(const ZrDbEntity* entity) : m_entity(entity), m_hadPieces(hasPieces(entity)) {}

PiecesNotice::~PiecesNotice()
{
    if (m_hadPieces && !hasPieces(m_entity))
        sayLoss(Message::PiecesForgotten);
}
