#include "graphics/hardvrel.h"

#include "graphics/vrel_state.h"

HardVrel::HardVrel(int width, int height, double stepsPerMillimetre) : m_width(width), m_height(height)
{
    State& own = state();
    own.placePage(width, height);
    own.settings.showsWeights = true;
    own.settings.pixelsPerMillimetre = stepsPerMillimetre;
}

void HardVrel::setInterrupt(bool (*goesOn)(void*), void* data)
{
    m_goesOn = goesOn;
    m_goesOnData = data;
}

bool HardVrel::writePage(VrelPageSink& sink) const
{
    const State& own = state();
    return zr::Painter(own.scene, own.viewports, own.settings).writePage(sink, [this] {
        return !m_goesOn || m_goesOn(m_goesOnData);
    });
}
