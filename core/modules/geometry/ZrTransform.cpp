/*
 * Combines a turn-and-move matrix, a base point and scales into the matrix of an edit. Each change
 * refreshes the stored object matrix and marks the edit as running. Points use a matrix worked out
 * anew, entities the stored one, which set_obj_mat can also replace by itself.
 */
#include "modules/geometry/ZrTransform.h"

#include <cmath>

#include "database/ZrDbEntity.h"

namespace
{
// Nothing can be that small: it is a scale that nobody has set.
double usable(double scale)
{
    constexpr double smallest = 1e-20;
    // Squared, so negative scales pass, and only sizes up to 1e-10 become 1.
    return scale * scale > smallest ? scale : 1;
}
} // namespace

void ZrTransform::set(const ZrGeMatrix3d& turnAndMove, const ZrGePoint3d& base, double scale)
{
    m_turnAndMove = turnAndMove;
    m_base = base;
    m_scales.sx = m_scales.sy = m_scales.sz = usable(scale);
    m_isUniform = true;
    set_obj_mat(getMatrix());
}

void ZrTransform::setScales(const ZrGeScale3d& scales)
{
    m_scales = {usable(scales.sx), usable(scales.sy), usable(scales.sz)};
    m_isUniform = false;
    set_obj_mat(getMatrix());
}

void ZrTransform::invertMatrix()
{
    m_turnAndMove.invert();
    set_obj_mat(getMatrix());
}

ZrGeMatrix3d ZrTransform::getMatrix() const
{
    // One scale works after the move, about the moved base. With base x = 1, a move by 5 and scale
    // 2, x = 2 goes to 7 and then, about 6, to 8.
    return m_isUniform ? ZrGeMatrix3d::scaling(m_scales.sx, m_turnAndMove * m_base) * m_turnAndMove
                       : m_turnAndMove * ZrGeMatrix3d::scaling(m_scales, m_base);
}

void ZrTransform::set_obj_mat(const ZrGeMatrix3d& matrix)
{
    m_object = matrix;
    m_isActive = true;
}

Zorv::ErrorStatus ZrTransform::transformEntity(ZrDbEntity* entity) const
{
    return entity ? entity->transformBy(m_object) : Zorv::eOk;
}

Zorv::ErrorStatus ZrTransform::transformSubents(const ZrArray<ZrDbFullSubentPath>& paths,
                                                ZrDbEntity* entity) const
{
    return entity ? entity->transformSubentPathsBy(paths, m_object) : Zorv::eOk;
}

double ZrTransform::get_obj_angle(const ZrGeVector3d& normal) const
{
    if (!m_isActive || normal.isZeroLength())
        return 0;
    const ZrGeVector3d x = m_turnAndMove * normal.perpVector(), up = (m_turnAndMove * normal).normal();
    // The X direction of an unturned entity with the new normal, so only the turn within the plane
    // is measured.
    const ZrGeVector3d east = up.perpVector();
    return std::atan2(x.dotProduct(up.crossProduct(east)), x.dotProduct(east));
}
