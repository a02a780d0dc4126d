// What an edit does to places and objects: they are turned and moved, then made larger or smaller about the
// place to which its base point came.
#pragma once

#include "geometry/matrices.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

class ZrTransform
{
public:
    void reset() { *this = {}; } // it leaves everything as it is
    void set(const ZrGeMatrix3d& turnAndMove, const ZrGePoint3d& base, double scale = 1);
    void setScales(const ZrGeScale3d& scales); // along the axes, before turning; in place of the one scale
    void invertMatrix();                       // of turning and moving

    ZrGeMatrix3d getMatrix() const;
    void transformPoint(ZrGePoint3d& point) const { point = getMatrix() * point; }
    Zorv::ErrorStatus transformEntity(ZrDbEntity* entity) const; // nothing for null
    Zorv::ErrorStatus transformSubents(const ZrArray<ZrDbFullSubentPath>& paths, ZrDbEntity* entity) const;

    // While an edit runs, previews ask what it does.
    void set_obj_mat(const ZrGeMatrix3d& matrix);
    void terminate() { m_isActive = false; }
    bool isActive() const { return m_isActive; }
    ZrGeMatrix3d get_obj_mat() const { return m_object; }
    ZrGeMatrix3d get_hatch_obj_mat() const { return m_isActive ? m_object : ZrGeMatrix3d(); }
    // How far an object is turned in its own plane; 0 when no edit runs.
    double get_obj_angle(const ZrGeVector3d& normal) const;

private:
    ZrGeMatrix3d m_turnAndMove, m_object;
    ZrGePoint3d m_base;
    ZrGeScale3d m_scales{1, 1, 1};
    bool m_isUniform = true;
    bool m_isActive = false;
};
