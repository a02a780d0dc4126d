// Several transients that come and go as one. It owns them.
#pragma once

#include <memory>
#include <vector>

#include "gizmos/ZrTransient.h"

class ZrCompoundTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrCompoundTransient)

public:
    ZrCompoundTransient() = default;
    ~ZrCompoundTransient() override;

    void addChildTransient(std::unique_ptr<ZrGiDrawable> child);
    void emptyChildTransients();
    // Those in world coordinates first, as they are drawn.
    std::vector<ZrGiDrawable*> getChildTransients() const;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;
    void viewportDrawFunc(ZrGiViewportGeometry&, ZrGiSubEntityTraits&) override {}

private:
    struct Child {
        std::unique_ptr<ZrGiDrawable> drawable;
        bool isComplete = false; // drawn for all viewports at once
    };
    std::vector<Child> m_inWorld, m_inPixels;
};
