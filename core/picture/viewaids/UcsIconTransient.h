// The icon of a coordinate system over one viewport: its strokes, and handles while it is selected.
#pragma once

#include "transients/ZrCompoundTransient.h"
#include "viewaids/private/IconFigure.h"

// What of the icon the pointer is on: its lines, or one of the handles.
namespace UcsHandle
{
inline constexpr long long None = 0, X = 1, Y = 2, Z = 3, Origin = 4;
}

// Into the pixels of the viewport.
void drawIconStrokes(const IconStrokes& strokes, ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits);

class ZrUcsGripTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrUcsGripTransient)

public:
    ZrUcsGripTransient(long long handle, const ZrPoint<int>& pixel, bool isUnderPointer);

    bool visible() const override { return true; }
    bool clickable() const override { return true; }
    ZrGePoint3d clickPoint() const override;
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override;

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    const long long m_handle;
    const ZrPoint<int> m_pixel;
    const bool m_isUnderPointer;
};

class ZrUcsCompoundTransient : public ZrCompoundTransient
{
    ZR_RX_MEMBERS(ZrUcsCompoundTransient)

public:
    // Pixels of the viewport. False: it looks so already.
    bool setFigure(IconFigure figure, bool hasHandles, long long underPointer);

    bool visible() const override { return true; }
    bool clickable() const override { return true; }
    ZrGePoint3d clickPoint() const override;
    ZrVqInCanvasControls getChildControls() const override;
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override;
    bool isEmpty() const { return m_figure.strokes.empty(); }

private:
    IconFigure m_figure;
    bool m_hasHandles = false;
    long long m_underPointer = UcsHandle::None;
};
