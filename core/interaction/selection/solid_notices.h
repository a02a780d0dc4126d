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

// Faces or edges of a solid are carried elsewhere. Where what stands beside them keeps them from going along
// themselves, or other edges go with them, the user is told.
class CarriedPartsNotice
{
public:
    CarriedPartsNotice(const ZrDbEntity& entity, std::vector<ZrDbSubentId> parts, const ZrGeMatrix3d& matrix);
    void tell(const ZrDbEntity& entity) const; // afterwards
    void tellOtherWay() const;                 // where the faces beside a flat one can't follow it

private:
    const std::shared_ptr<const zr::Shape> m_before; // null: it is no solid
    const std::vector<ZrDbSubentId> m_parts;
    const ZrGeMatrix3d m_matrix;
};

void tellWentOnlyAcross();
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
