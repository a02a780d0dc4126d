// A cross over the drawing, if wanted in a circle, that says which point an editor is at.
//
//     XmarkId* marker = nullptr;
//     XmarkWithCircle(3, 4, 0, &marker, red, 0.02, 0);
//     …
//     Xemark(&marker);
#pragma once

#include "transients/ZrTmTransient.h"

// Seen as long as it is there, in every viewport of the space that the user works in, and as large at every
// zoom.
class XmarkId final : public ZrTmTransient
{
public:
    // `size`: from the middle to an end of the cross, as a share of the viewport's smaller side. The radius
    // of the circle is twice the factor times that; 0: no circle.
    XmarkId(const ZrGePoint3d& place, unsigned short colour, double size, double circleFactor = 0);

private:
    void viewportDraw(ZrGiViewportDraw* draw) override;
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientFeedback; }
    std::vector<int> viewportNumbers() const override;

    ZrGePoint3d m_place; // world
    unsigned short m_colour;
    double m_size, m_circleFactor;
};

// For modules. What the pointer held before is given up; it becomes null where nothing can be shown, and when
// the marker is taken off.
void XmarkWithCircle(double x, double y, double z, XmarkId** marker, int colour, double size,
                     float circleFactor);
void Xemark(XmarkId** marker);
