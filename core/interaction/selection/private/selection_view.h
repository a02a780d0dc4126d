// The current viewport as searches see it: places of the drawing on its sheet, in logical units.
#pragma once

#include "base/pick_box.h"
#include "geometry/points.h"
#include "graphics/iterator.h"

class ZrViewport;

class SelectionView
{
public:
    SelectionView(); // of the current viewport

    explicit operator bool() const { return m_viewport != nullptr; }
    const ZrViewport& viewport() const { return *m_viewport; }

    // What is seen; null when objects outside of it may be selected too.
    const apbox* limits() const { return m_isLimited ? &m_seen : nullptr; }
    const apbox& seen() const { return m_seen; }

    // Around a place in display coordinates, as large as PICKBOX says. False: it isn't seen.
    bool pickBox(const ZrGePoint2d& place, bool touch, apbox& box) const;
    // Between two corners in display coordinates. False: none of it can be selected in.
    bool area(const ZrGePoint2d& from, const ZrGePoint2d& to, apbox& box) const;
    bool exactArea(const ZrGePoint2d& from, const ZrGePoint2d& to, apbox& box) const; // not half a pixel more
    std::vector<LogicalWay> pixelAround(const std::vector<ZrGePoint2d>& path) const;
    apbox pixelAround(const ZrGePoint2d& place) const;
    ZrGePoint3d inWorld(int x, int y) const; // under a place of the sheet
    std::vector<svector> edges(const std::vector<ZrGePoint2d>& points, bool closed) const;
    std::vector<svector> border(const std::vector<ZrGePoint2d>& polygon) const; // what ends there lies in it

    // Viewports on a sheet may be round, or have any other outline: what it leaves of a vector.
    bool hasOutline() const { return !m_outline.empty(); }
    std::vector<svector> withinOutline(const svector& vector) const;

private:
    double unitsPerPixel() const;
    bool isHidden(const ZrGePoint2d& place) const; // outside of the outline; in units of the sheet
    bool area(const ZrGePoint2d& from, const ZrGePoint2d& to, double margin, apbox& box) const;

    ZrViewport* m_viewport;
    apbox m_seen;
    std::vector<std::vector<ZrGePoint2d>> m_outline; // in units of the sheet
    bool m_isLimited = true;
};
