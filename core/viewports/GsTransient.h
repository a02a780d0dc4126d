// Something that is drawn over a viewport and belongs to it: an icon, the grid, a control.
#pragma once

#include "base/forward.h"
#include "gi/ZrGiDrawable.h"

class GsTransient : public ZrGiDrawable
{
public:
    static constexpr int noIdentifier = -1;
    static constexpr int topmost = 5; // of the types in which graphics are put over each other

    explicit GsTransient(int identifier = noIdentifier, int modelType = topmost)
        : m_identifier(identifier), m_modelType(modelType)
    {
    }

    virtual bool enabled() const { return m_enabled; }
    virtual void enable(bool on) { m_enabled = on; }
    void toggle() { enable(!enabled()); }
    virtual bool syncToViewport(ZrViewport*) { return false; } // true: its graphics have to be made anew
    virtual void reset() {}

    ZrViewport* viewport() const { return m_viewport; }
    virtual void setViewport(ZrViewport* viewport) { m_viewport = viewport; }
    int gsModelType() const { return m_modelType; }
    void setGsModelType(int type) { m_modelType = type; }
    int identifier() const { return m_identifier; }
    virtual bool deleteWhenRemoved() const { return true; }

private:
    ZrViewport* m_viewport = nullptr;
    int m_identifier;
    int m_modelType;
    bool m_enabled = false;
};
