// What users hear when solids are changed by their faces.
#pragma once

#include "database/ZrDbEntity.h"

// Where it lives, a solid that was made of pieces changes. If it forgets these, the user is told at the end.
class PiecesNotice
{
public:
    explicit PiecesNotice(const ZrDbEntity* entity);
    ~PiecesNotice();
    PiecesNotice(const PiecesNotice&) = delete;
    PiecesNotice& operator=(const PiecesNotice&) = delete;

private:
    const ZrDbEntity* const m_entity;
    const bool m_hadPieces;
};
