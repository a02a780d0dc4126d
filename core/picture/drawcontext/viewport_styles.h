// Layers may have other colours, linetypes, lineweights, plot styles and transparencies in single viewports
// of layouts. Their records hold these; here the objects get them.
#pragma once

#include <vector>

#include "drawcontext/ZrGiStyleManager.h"
#include "graphics/words.h"

class ZrViewport;
struct OutputLook;

class ZrVpStyleEngine : public ZrGiStyleEngine
{
public:
    bool activate(ZrGiContext* context) override;
    Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>& numbers, const ZrArray<ZrDbObjectId>& ids,
                                           const wchar_t* name) override;
    Zorv::ErrorStatus setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                           const ZrGiDrawableTraits& traits,
                                           const ZrDbObjectId& layer) override;

private:
    struct Viewport {
        int number;
        ZrDbObjectId id;
    };
    std::vector<Viewport> m_viewports; // that see some layer otherwise
};

class ZrVpStyleProvider : public ZrGiStyleProvider
{
public:
    ZrVpStyleProvider() : ZrGiStyleProvider(Kind::Viewports) {}

    // VPLAYEROVERRIDESMODE. Answers what the style manager says.
    bool setEnabled(bool on);
    bool isEnabled() const { return m_isEnabled; }

    ZrGiStyleEngine* getStyleEngine(ZrGiContext*) override { return &m_engine; }
    bool willParticipate(ZrGiContext* context) override; // on layouts, when there is something to show
    bool priorTo(const ZrGiStyleProvider* other) const override { return other->kind() == Kind::PlotStyles; }

private:
    ZrVpStyleEngine m_engine;
    bool m_isEnabled = true;
};

ZrVpStyleProvider* getVPStyleProvider();

// The layer that gave it its colour has another one there.
bool isRecolouredIn(const ZrViewport& viewport, const OutputLook& look);

// How what a context draws looks in one viewport. For who asks for no plot styles, which leave faces alone.
class LayersInViewport
{
public:
    explicit LayersInViewport(const ZrViewport& viewport);

    struct Ink {
        ComplexColor colour;
        VrelTransparency transparency;
    };
    Ink inkOf(const ZrGiContextImp& context);

private:
    const int m_number;
    ZrVpStyleEngine m_engine;
    bool m_areOthers = false;
};
