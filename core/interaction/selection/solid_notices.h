// What users hear when solids are changed by their faces.
#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "database/ZrDbEntity.h"
#include "database/ZrDbFullSubentPath.h"
#include "geometry/matrices.h"

namespace zr
{
class Shape;
}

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

void tellKeptRadii(const zr::Shape& before, const zr::Shape& after, const std::vector<int>& offsetFaces);

// A solid gives up faces. Where others of the same form have only grown over them, nobody sees a difference.
class JoinedFacesNotice
{
public:
    explicit JoinedFacesNotice(const ZrDbEntity* entity);
    void tell() const; // afterwards

private:
    const ZrDbEntity* const m_entity;
    const std::optional<std::pair<double, double>> m_before; // volume and area; none: it is no solid
};
