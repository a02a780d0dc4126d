// What the editor for texts in the drawing shows around them: frame, background, ruler. All in pixels.
#pragma once

#include <array>
#include <vector>

#include "gi/colour.h"
#include "transients/ZrTransient.h"

// Start and end of the top edge, then end and start of the bottom one. The top edge runs along the text.
using IPEBackgroundBounds = std::array<ZrGePoint3d, 4>;

// What a shape is drawn with. The opacity goes to setAlphaPercent unchanged, as a fraction:
// shadows use 0.13 and less.
struct IPEInk {
    ZrCmEntityColor colour;
    double opacity = 1;
};

// Two transients share this type. ZrDcIPEEditorTransient reads only the bounds and the frame;
// ZrDcIPEBackgroundTransient reads the fill and the line, and from the frame just the colour, for
// its shadow.
struct IPEBackground {
    IPEBackgroundBounds bounds;
    IPEInk fill, frame, line; // the line separates it from the ruler
    bool isVisible = true;    // its fill and line
};

// For ticks of a yardstick the direction matters, since their shade goes on from `to`.
struct IPELine {
    ZrGePoint3d from, to;
};

struct IPEBackgroundCornerGrip {
    std::array<IPELine, 2> lines;
    IPEInk ink;
};

// The triangle is always filled, while an empty outline is left out.
struct IPERulerGrip {
    std::array<ZrGePoint3d, 3> triangle;
    std::vector<ZrGePoint3d> outline;
};

// The bounds also give the direction of the shades: that of the first yardstick serves for all in
// the same transient.
struct IPERulerYardstick {
    IPEBackgroundBounds bounds;
    std::vector<IPELine> ticks;
    IPEInk ink, shade; // the shade makes edges and ticks stand out
};

// Keeps the frames it was made with; there is no way to change them later, so other frames need
// another object.
class ZrDcIPEEditorTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPEEditorTransient)

public:
    explicit ZrDcIPEEditorTransient(std::vector<IPEBackground> frames) : m_frames(std::move(frames)) {}

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    std::vector<IPEBackground> m_frames;
};

// An empty list draws nothing, not even a shadow. All backgrounds must run in the direction of the
// first, which places the separating lines.
class ZrDcIPEBackgroundTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPEBackgroundTransient)

public:
    ZrDcIPEBackgroundTransient(std::vector<IPEBackground> backgrounds, bool hasShadow)
        : m_backgrounds(std::move(backgrounds)), m_hasShadow(hasShadow)
    {
    }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    std::vector<IPEBackground> m_backgrounds;
    bool m_hasShadow;
};

// Each grip is drawn as two separate lines in one ink, with no fill.
class ZrDcIPEBackgroundCornerGripTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPEBackgroundCornerGripTransient)

public:
    explicit ZrDcIPEBackgroundCornerGripTransient(std::vector<IPEBackgroundCornerGrip> grips)
        : m_grips(std::move(grips))
    {
    }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    std::vector<IPEBackgroundCornerGrip> m_grips;
};

// The border's ink serves twice: whole for the frame around the ruler, and by its colour alone for
// the shadow, which brings its own opacities.
class ZrDcIPERulerBackgroundTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPERulerBackgroundTransient)

public:
    ZrDcIPERulerBackgroundTransient(const IPEBackgroundBounds& bounds, IPEInk fill, IPEInk border,
                                    bool hasShadow)
        : m_bounds(bounds), m_fill(fill), m_border(border), m_hasShadow(hasShadow)
    {
    }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    IPEBackgroundBounds m_bounds;
    IPEInk m_fill, m_border;
    bool m_hasShadow;
};

// Starts empty and gets its yardsticks one by one, so it draws nothing until the first is
// appended. That first one sets the direction in which the shades of all are shifted.
class ZrDcIPERulerYardsticksTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPERulerYardsticksTransient)

public:
    void appendYardstick(IPERulerYardstick yardstick) { m_yardsticks.push_back(std::move(yardstick)); }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    std::vector<IPERulerYardstick> m_yardsticks;
};

// All tabs share one fill, but the line is drawn only on the last of the list, so whoever builds
// the list decides by its order which tab gets it.
class ZrDcIPERulerTabsTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPERulerTabsTransient)

public:
    ZrDcIPERulerTabsTransient(std::vector<IPEBackgroundBounds> tabs, IPEInk fill, IPEInk line)
        : m_tabs(std::move(tabs)), m_fill(fill), m_line(line)
    {
    }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    std::vector<IPEBackgroundBounds> m_tabs;
    IPEInk m_fill, m_line;
};

// One fill and one outline ink serve all grips, so grips that should look different need separate
// transients.
class ZrDcIPERulerGripTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcIPERulerGripTransient)

public:
    ZrDcIPERulerGripTransient(std::vector<IPERulerGrip> grips, IPEInk fill, IPEInk outline)
        : m_grips(std::move(grips)), m_fill(fill), m_outline(outline)
    {
    }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    std::vector<IPERulerGrip> m_grips;
    IPEInk m_fill, m_outline;
};
