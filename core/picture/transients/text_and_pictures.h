// Transients that show a text, a small picture, or the place of a grip.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "gi/colour.h"
#include "gi/ZrGiTextStyle.h"
#include "imaging/image.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "transients/ZrTransient.h"

// In world coordinates, with a style of its own.
class ZrDcTextTransient : public ZrTransient
{
    ZR_RX_MEMBERS(ZrDcTextTransient)

public:
    ZrDcTextTransient() = default;
    // Raw: codes in the text are letters, too.
    ZrDcTextTransient(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
                      std::wstring text, bool raw, const ZrGiTextStyle& style, ZrCmEntityColor colour);

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    ZrGePoint3d m_position;
    ZrGeVector3d m_normal, m_direction;
    std::wstring m_text;
    bool m_isRaw = false;
    ZrGiTextStyle m_style;
    ZrCmEntityColor m_colour;
};

std::vector<ZrGiPixelBGRA32> pixelsOf(const Imvel::Image& image); // the topmost row first

// With its upper left corner at a place of the viewport, in pixels from the lower left one.
void drawOnScreen(ZrGiViewportDraw& draw, const ZrGiImageBGRA32& picture, const ZrGePoint2d& corner,
                  ZrGiGeometry::TransparencyMode mode = ZrGiGeometry::kEightBitAlpha);
void drawOnScreen(ZrGiViewportDraw& draw, const Imvel::Image& picture, const ZrGePoint2d& corner);

// At a place of the viewport, in its pixels. It keeps a copy.
class ZrDcTransparentImage : public ZrTransient
{
    ZR_RX_MEMBERS(ZrDcTransparentImage)

public:
    using TransparencyMode = ZrGiGeometry::TransparencyMode;

    // The upper left corner; without an image nothing is seen.
    void setTransparentImage(const ZrGiImageBGRA32* image, const ZrGePoint2d& corner,
                             TransparencyMode mode = ZrGiGeometry::kEightBitAlpha);

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    std::vector<ZrGiPixelBGRA32> m_pixels;
    unsigned m_width = 0, m_height = 0;
    ZrGePoint2d m_corner;
    TransparencyMode m_mode = ZrGiGeometry::kEightBitAlpha;
};

// Where a grip is, and how it lies in each viewport. Who shows grips derives from it and draws them.
class ZrGripTransient : public ZrTransient
{
    ZR_RX_MEMBERS(ZrGripTransient)

public:
    static constexpr int kAllViewports = 0;

    void setGripData(const ZrGePoint3d& position, const ZrGeVector3d& normal, double ucsAngle,
                     ZrCmEntityColor first, ZrCmEntityColor second, int viewport);
    const ZrGePoint3d& position() const { return m_position; }
    ZrGeVector3d entityNormal(int viewport) const;
    double ucsRotationAngle(int viewport) const; // radians
    bool visible(int viewport) const;
    void setVisible(int viewport, bool visible);

protected:
    ZrCmEntityColor secondColour() const { return m_second; }

private:
    struct Seen {
        ZrGeVector3d normal;
        double ucsAngle = 0;
        bool isVisible = false;
    };
    ZrGePoint3d m_position;
    ZrCmEntityColor m_first, m_second;
    std::map<int, Seen> m_seen; // by window number

    Seen seenIn(int viewport) const;
};
