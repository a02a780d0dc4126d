// While copies are made with grips, the first one sets a raster: with Ctrl held the next ones keep to
// multiples of its offset, angle or factor. One for each document; undo brings the one before back.
#pragma once

#include "geometry/points.h"

struct upacket;

class CAuxsnap
{
public:
    static CAuxsnap& current();

    void auxsnap_none();
    // Points in the world. False: they are the same, and the raster stays as it was.
    bool auxsnap_offset(const ZrGePoint3d& base, const ZrGePoint3d& through);
    void auxsnap_rotate(const ZrGePoint3d& centre, double angle);
    void auxsnap_scale(const ZrGePoint3d& base, double step);

    bool auxsnap_pt(const upacket* packet, double* local) const; // false: the point stays

private:
    enum Mode { None, Offset, Rotation, Scale };
    void begin(Mode mode, const ZrGePoint3d& base, double step);
    ZrGeVector3d onRaster(const ZrGeVector3d& way) const;

    Mode m_mode = None;
    ZrGePoint3d m_base;       // local
    ZrGeVector3d m_direction; // of the offset
    double m_step = 0;
};
