// Words in the upper left corner of the current viewport: how it is tiled, from where it looks, how it shows
// faces. Each opens a menu (VPCONTROL).
#pragma once

#include "imaging/image.h"
#include "viewports/GsTransient.h"

enum class LabelPart : int { None, Viewport, View, Style };

class ZrVportApprCtrl : public GsTransient
{
    ZR_RX_MEMBERS(ZrVportApprCtrl)

public:
    explicit ZrVportApprCtrl(ZrViewport* viewport = nullptr);

    bool enabled() const override; // VPCONTROL
    bool syncToViewport(ZrViewport* viewport) override;
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override;

    void highlight(LabelPart part);
    ZrPoint<int> menuCorner(LabelPart part) const; // below it, in the drawing window; rows go down

protected:
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    LabelPart m_highlighted = LabelPart::None;
};

void showLabelMenu(const ZrVportApprCtrl& label, LabelPart part);

void renewViewportLabel(); // its words, or what lies behind them, have changed
void startViewportLabels();
void stopViewportLabels();
