// The window that a drawing is painted into, and where finished pictures go.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// Pixels of a window: x to the right, y upwards, (0, 0) the lower left one. Both ends are inside.
struct PixelRect {
    int x1 = 0, y1 = 0, x2 = -1, y2 = -1;

    bool isEmpty() const { return x2 < x1 || y2 < y1; }
    int width() const { return x2 - x1 + 1; }
    int height() const { return y2 - y1 + 1; }
    bool contains(int x, int y) const { return x >= x1 && x <= x2 && y >= y1 && y <= y2; }
    bool contains(const PixelRect& r) const { return r.x1 >= x1 && r.x2 <= x2 && r.y1 >= y1 && r.y2 <= y2; }
    PixelRect intersected(const PixelRect& r) const
    {
        return {std::max(x1, r.x1), std::max(y1, r.y1), std::min(x2, r.x2), std::min(y2, r.y2)};
    }
    PixelRect united(const PixelRect& r) const // the box round both
    {
        if (isEmpty())
            return r;
        if (r.isEmpty())
            return *this;
        return {std::min(x1, r.x1), std::min(y1, r.y1), std::max(x2, r.x2), std::max(y2, r.y2)};
    }
    bool operator==(const PixelRect&) const = default;
};

class ZrGfxWinEvents
{
public:
    virtual ~ZrGfxWinEvents() = default;
    virtual void onSizeChanged(int width, int height) = 0;
};

class ZrGfxWin
{
public:
    void* m_nativeWindow = nullptr;
    int m_width = 0, m_height = 0;
    double m_scale = 1;                    // pixels of the screen to one of ours
    std::uint32_t m_foreground = 0xFFFFFF; // 0x00BBGGRR, as all colours of a window
    std::uint32_t m_background = 0;
    std::uint32_t m_palette[256] = {};

    void setsize(int width, int height); // tells the listeners
    void addListener(ZrGfxWinEvents* listener);
    void removeListener(ZrGfxWinEvents* listener);

private:
    std::vector<ZrGfxWinEvents*> m_listeners;
};

// Takes finished pictures. A host copies the rectangles to its window, a test writes them to a file.
class VrelFrameSink
{
public:
    virtual ~VrelFrameSink() = default;
    // Blue, green, red, 255; the topmost row first. The stride counts pixels.
    virtual void present(const std::uint32_t* pixels, int width, int height, int stride,
                         const PixelRect* changed, int count) = 0;
    // Brings what was presented to the eyes of a person before it returns. False: nobody watches.
    virtual bool showNow() { return false; }
    // False: it only keeps the picture for somebody who may ask for it.
    virtual bool isSeen() const { return true; }
};

void vrelSetFrameSink(void* nativeWindow, VrelFrameSink* sink); // null takes it off
VrelFrameSink* vrelFrameSink(void* nativeWindow);
