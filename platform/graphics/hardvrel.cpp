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

std::vector<std::uint32_t> HardVrel::paintRows(int fromTop, int rows) const
{
    if (m_goesOn && !m_goesOn(m_goesOnData))
        return {};
    const State& own = state();
    const int low = m_height - fromTop - rows;
    zr::FrameBuffer picture;
    picture.resize(m_width, rows);
    zr::ViewportList moved = own.viewports;
    for (const int index : moved.order()) {
        zr::ViewportState& viewport = *moved.find(index);
        viewport.bounds.y1 -= low;
        viewport.bounds.y2 -= low;
        for (std::size_t i = 1; i < viewport.clip.xy.size(); i += 2)
            viewport.clip.xy[i] -= low;
    }
    zr::Painter(own.scene, moved, own.settings).paintMain(picture, {picture.bounds()});
    return {picture.pixels(), picture.pixels() + std::size_t(m_width) * std::size_t(rows)};
}
