// The strip of buttons for the drawing as a whole, over the viewport at the top right. Others ask how much
// room it takes.
#pragma once

#include <vector>

#include "imaging/ZrGiImageBGRA32.h"
#include "viewports/GsTransient.h"

// The host fills it. Without pixels it lays the strip over the drawing itself.
struct ZrDocumentControlImage {
    int width = 0, height = 0; // in pixels that a user sees as one
    std::vector<ZrGiPixelBGRA32> pixels;
};
ZrDocumentControlImage& GetDocCtrlImage();

// Each viewport has one. Only that at the top right is seen, and that may be another one at any time.
class ZrDocumentControl : public GsTransient
{
    ZR_RX_MEMBERS(ZrDocumentControl)

public:
    explicit ZrDocumentControl(ZrViewport* viewport = nullptr);

    static bool isDocControlEnabled(const ZrViewport* viewport);
    static bool isDocControlDisplayed(ZrViewport* viewport);
    static int viewportWidthOffset(); // with the distance from the edge
    static int viewportHeightOffset();

    bool enabled() const override; // there is something to draw
    bool syncToViewport(ZrViewport* viewport) override;

protected:
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override;
};

void registerDocumentControls();
void unregisterDocumentControls();

void setDWCForCurrentDocumentOnOff(bool on);
