// A page as users see it before it is plotted: the sheet on a grey table, moved and magnified.
#pragma once

#include <cstdint>
#include <vector>

#include "geometry/points.h"
#include "layouts/plot_document.h"

class PagePicture : public PlotDocument
{
public:
    double resolutionFor(const PageSheet& sheet, double ofDevice) const override;
    bool add(const HardVrel& page, const PageSheet& sheet) override;

    bool isEmpty() const { return m_pixels.empty(); }
    ZrGeVector2d size() const { return {double(m_width), double(m_height)}; }

    // A window onto it: the point of the sheet in its middle, pixels of the sheet from the upper left corner,
    // and how many of them a pixel of the window shows along each side.
    struct View {
        ZrGePoint2d centre;
        double step = 1;
    };
    View whole(int width, int height) const;
    View keptInReach(View view, int width, int height) const; // never closer than the sheet's own pixels
    std::vector<std::uint32_t> paint(const View& view, int width, int height) const; // 0xFFRRGGBB, from above

private:
    std::uint32_t seenAround(double left, double top, double step) const;

    int m_width = 0, m_height = 0;
    std::vector<std::uint32_t> m_pixels; // the topmost row first
};
