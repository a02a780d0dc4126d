// A view that nobody sees: modules put the drawing, or objects of their own, before its camera and take
// pictures. Models gather what they show once, for all pictures until it changes.
#pragma once

#include <set>
#include <vector>

#include "graphics/window.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "viewports/graphics_view.h"
#include "viewports/view_parameters.h"

class GatheredModel;
struct FacePixels;

class OffScreenView final : public ZrGsView
{
public:
    ~OffScreenView() override;

    void setCamera(const ZrViewParameters& camera) override { m_camera = camera; }
    ZrViewParameters camera() const override { return m_camera; }
    void setViewport(const PixelRect& window) override { m_window = window; } // only its size counts
    void setVisualStyle(ZrDbObjectId style) override { m_style = style; }     // null: lines alone
    int visualStyleType() const override;
    void setBackground(ZrDbObjectId background) override { m_background = background; }
    ZrDbObjectId background() const override { return m_background; }
    void setBorder(unsigned, bool) override {}
    void freezeLayer(ZrDbObjectId layer) override;
    void clearFrozenLayers() override;
    void invalidate() override;
    bool getSnapShot(ZrGiImageBGRA32& image) const override;

    std::unique_ptr<ZrGsModel> createModel(ZrGsModel::RenderType type, int order, bool) override;
    bool add(ZrGiDrawable* drawable, ZrGsModel& model) override;
    void erase(const ZrGiDrawable* drawable, ZrGsModel& model) override;
    void removeModel(ZrGsModel& model) override;

private:
    bool paint(ZrViewport& unseen, FacePixels& picture) const; // false: the user interrupts

    ZrViewParameters m_camera;
    PixelRect m_window{0, 0, 255, 255};
    ZrDbObjectId m_style, m_background;
    std::set<ZrDbObjectId> m_frozenLayers;
    std::vector<GatheredModel*> m_models;        // the lowest first
    mutable std::vector<std::uint32_t> m_pixels; // of the last picture
};
