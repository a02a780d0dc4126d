// The device of a plot: keeps a page as a display keeps its drawing, and hands it to the writer of a format.
#pragma once

#include "graphics/pagesink.h"
#include "graphics/vrel.h"

#include <vector>

class HardVrel : public Vrel
{
public:
    // The printable area in steps. Paper is white, so the foreground is black.
    HardVrel(int width, int height, double stepsPerMillimetre);
    // Shows viewports of another device where they lie there, on white paper. The device has to stay, and
    // nothing may be drawn on it meanwhile.
    HardVrel(const Vrel& drawn, const std::vector<int>& viewports, int width, int height,
             double stepsPerMillimetre);

    void setPaper(const ZrGfxWin& colours); // and those that are seen on it

    // Asked now and then while a page is written; true goes on.
    void setInterrupt(bool (*goesOn)(void*), void* data);
    bool writePage(VrelPageSink& sink) const; // false: interrupted, the page is not whole

    // Rows of the page as pixels, one for each step, the topmost first; 0x00RRGGBB. Empty: interrupted.
    std::vector<std::uint32_t> paintRows(int fromTop, int rows) const;
    int width() const { return m_width; }
    int height() const { return m_height; }

private:
    std::uint32_t paper() const; // 0x00RRGGBB

    int m_width, m_height;
    const Vrel* m_drawn = this; // whose graphics are shown
    bool (*m_goesOn)(void*) = nullptr;
    void* m_goesOnData = nullptr;
};
