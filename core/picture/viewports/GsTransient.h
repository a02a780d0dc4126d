// Something that is drawn over a viewport and belongs to it: an icon, the grid, a control.
#pragma once

#include "gi/ZrGiDrawable.h"
#include "transients/ZrVqInCanvasControl.h"
#include "viewports/graphics_view.h"

class IZrVpUiElement : public ZrGiDrawable
{
public:
    virtual bool enabled() const = 0;
    virtual void enable(bool on) = 0;
    void toggle() { enable(!enabled()); }
    virtual bool syncToViewport(ZrViewport* viewport) = 0; // true: its graphics have to be made anew
    virtual void reset() = 0;                              // it is about to leave its viewport

    virtual ZrViewport* viewport() const = 0;
    virtual void setViewport(ZrViewport* viewport) = 0;
    virtual ZrGsModel::RenderType gsModelType() const = 0; // where it lies in the picture of a view in space
    virtual void setGsModelType(ZrGsModel::RenderType type) = 0;
    virtual int identifier() const = 0;         // one of ViewportElement
    virtual bool deleteWhenRemoved() const = 0; // false: whoever made it does
};

namespace ViewportElement
{
inline constexpr int None = -1, Icon = 0, Grid = 1, Compass = 2, GeographicMarker = 6, DocumentControls = 7,
                     Label = 9, Toolbar = 10;
}

class GsTransient : public IZrVpUiElement, public ZrVqInCanvasControlAdaptor
{
public:
    explicit GsTransient(int identifier = ViewportElement::None,
                         ZrGsModel::RenderType modelType = ZrGsModel::Topmost)
        : m_identifier(identifier), m_modelType(modelType)
    {
    }
    ~GsTransient() override { ZrVqInCanvasControl::onTransientDestroyed(this); }

    bool enabled() const override { return m_enabled; }
    void enable(bool on) override { m_enabled = on; }
    bool syncToViewport(ZrViewport*) override { return false; }
    void reset() override {}
    ZrViewport* viewport() const override { return m_viewport; }
    void setViewport(ZrViewport* viewport) override { m_viewport = viewport; }
    ZrGsModel::RenderType gsModelType() const override { return m_modelType; }
    void setGsModelType(ZrGsModel::RenderType type) override { m_modelType = type; }
    int identifier() const override { return m_identifier; }
    bool deleteWhenRemoved() const override { return true; }

    bool visible() const override { return enabled(); }
    long long viewportId() const override;

private:
    ZrViewport* m_viewport = nullptr;
    const int m_identifier;
    ZrGsModel::RenderType m_modelType;
    bool m_enabled = false;
};
