// Several transients that come and go as one. It owns them.
#pragma once

#include <memory>
#include <vector>

#include "transients/ZrTransient.h"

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

    // All parts share one pass and one position. A part that somebody draws by itself leaves the pass to the
    // first one, which brings the others along.
    bool isDrawing() const { return m_isDrawing; }
    void drawForPart(const ZrDcTransient& part, ZrGiViewportDraw* draw);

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
    bool m_isDrawing = false;

    void drawInPixels(ZrGiViewportDraw* draw);
};

// What the grips of one object draw in one viewport.
class ZrCompoundCustomGripTransient : public ZrCompoundTransient
{
    ZR_RX_MEMBERS(ZrCompoundCustomGripTransient)
};
