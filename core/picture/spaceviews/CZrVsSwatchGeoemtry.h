// A plain solid to show how something looks, such as a visual style in a list. No drawing keeps it.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"

class CZrVsSwatchGeoemtry : public ZrDbEntity
{
    ZR_RX_MEMBERS(CZrVsSwatchGeoemtry)

public:
    // Each takes the place of what was there. They stand on the origin;
    void createBox(double x, double y, double z);
    void createFrustum(double height, double bottomRadius, double topRadius); // one may be 0
    // these are around it.
    void createTorus(double majorRadius, double minorRadius);
    void createSphere(double radius);

    const std::vector<ZrGePoint3d>& corners() const { return m_corners; }

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;

private:
    void clear();
    void addFace(const std::vector<int>& corners, unsigned char edges);
    void addBand(int ring, int nextRing); // between two rings of corners

    std::vector<ZrGePoint3d> m_corners;
    std::vector<int> m_faces; // the count of each, then its corners
    std::vector<unsigned char> m_edges;
};
