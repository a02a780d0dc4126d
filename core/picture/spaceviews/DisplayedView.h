// The view of a viewport whose faces the display fills itself. What modules put into its models lies over the
// drawing there, and goes with the view.
#pragma once

#include <vector>

#include "imaging/ZrGiImageBGRA32.h"
#include "viewports/graphics_view.h"
#include "viewports/view_parameters.h"

class DisplayedView final : public ZrGsView
{
public:
    explicit DisplayedView(ZrViewport& viewport) : m_viewport(viewport) {}

    void setCamera(const ZrViewParameters& camera) override { m_camera = camera; }
    ZrViewParameters camera() const override { return m_camera; }
    int visualStyleType() const override;
    void setBackground(ZrDbObjectId background) override;
    ZrDbObjectId background() const override;
    void invalidate() override;
    bool getSnapShot(ZrGiImageBGRA32& image) const override; // of the camera, in the size of the viewport

    std::unique_ptr<ZrGsModel> createModel(ZrGsModel::RenderType type, int order, bool) override;
    bool add(ZrGiDrawable* drawable, ZrGsModel& model) override;
    void erase(const ZrGiDrawable* drawable, ZrGsModel& model) override;

    // The display looks at the viewport itself.
    void setViewport(const PixelRect&) override {}
    void setVisualStyle(ZrDbObjectId) override {}
    void setBorder(unsigned, bool) override {}
    void freezeLayer(ZrDbObjectId) override {}
    void clearFrozenLayers() override {}

private:
    ZrViewport& m_viewport;
    ZrViewParameters m_camera;
    mutable std::vector<ZrGiPixelBGRA32> m_pixels; // of the last picture
};
