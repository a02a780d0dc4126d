// The engines that have a say in how objects look, in the order in which they are asked.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "gi/ZrGiStyleEngine.h"

class ZrGiStylizer
{
public:
    // An engine stands in the list once; the one that was pushed last comes last.
    bool pushEngine(ZrGiStyleEngine* engine); // borrowed
    bool popEngine(ZrGiStyleEngine* engine);
    bool isEmpty() const { return m_engines.empty(); }
    void reset();

    bool activate(ZrGiContextImp* context); // until one refuses

    // `attributes` come as the object itself has them. When an engine fails, they stay like that.
    Zorv::ErrorStatus setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                           const ZrGiDrawableTraits& traits, const ZrDbObjectId& layer) const;
    Zorv::ErrorStatus updateViewportStyles(const wchar_t* name = nullptr) const; // viewports came or went
    float getLinetypeScaleForViewport(int viewport) const;                       // the last one decides

private:
    std::vector<ZrGiStyleEngine*> m_engines;
    ZrGiContextImp* m_context = nullptr;
};

// Styles are in force while this lives.
class ZrGiSEngineStackNotifier
{
public:
    ZrGiSEngineStackNotifier(ZrGiContextImp& context, std::unique_ptr<ZrGiStylizer> stylizer);
    ~ZrGiSEngineStackNotifier();
    ZrGiSEngineStackNotifier(const ZrGiSEngineStackNotifier&) = delete;
    ZrGiSEngineStackNotifier& operator=(const ZrGiSEngineStackNotifier&) = delete;

private:
    ZrGiContextImp& m_context;
    std::unique_ptr<ZrGiStylizer> m_stylizer;
    ZrGiStylizer* m_before = nullptr;
    bool m_isInstalled;
};
