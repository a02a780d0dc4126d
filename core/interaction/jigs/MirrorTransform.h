// Reflects across a line of the user's plane, and all that stands upright on it.
#pragma once

#include "geometry/matrices.h"

class ZrDbEntity;

class MirrorTransform
{
public:
    // Through two local points. False: they lie over each other, and nothing is reflected.
    bool set_mirror_xform(const ZrGePoint3d& first, const ZrGePoint3d& second);
    const ZrGeMatrix3d& matrix() const { return m_matrix; } // world

private:
    ZrGeMatrix3d m_matrix;
};
