// Hands on to a page what lies in one window of it, and cuts off the rest: what nobody sees on paper shall
// not be in the file either.
#pragma once

#include "graphics/pagesink.h"
#include "graphics/window.h"

#include <array>
#include <optional>

namespace zr
{

class PageWindow final : public VrelPageSink
{
public:
    PageWindow(VrelPageSink& page, const PixelRect& seen);

    void pen(const Pen& pen) override;
    void line(double x1, double y1, double x2, double y2) override;
    void polyline(const std::vector<double>& xy) override;
    void polygon(const Loops& loops, Rule rule) override;
    void image(const Image& image) override;
    PixelRect seenPixels(const Image& image) const; // rows from the topmost one down; it needs no pixels yet
    void beginClip(const Loops& loops) override;
    void endClip() override;
    void object(std::int64_t key) override { m_page.object(key); }
    void layer(int number) override { m_page.layer(number); }
    void unseenText(const Text& text) override;
    bool text(const Text& text) override;
    bool penText(const PenText& text) override;
    bool arc(const Arc& arc) override;

private:
    struct Box {
        std::array<double, 2> low, high;

        bool meets(const Box& other) const;
        bool contains(const Box& other) const;
    };
    static Box boxOf(const std::vector<double>& xy);
    static Box boxOf(const Text& text);
    static Box boxOf(const PenText& text);
    Box within() const; // as far as the pen reaches over its line
    bool isSeen(const Text& text) const { return !m_unseenClips && within().meets(boxOf(text)); }
    void emitPieces(const std::vector<double>& xy);
    // In two steps for each side of the window; none: nothing is left.
    std::vector<double> cut(std::vector<double> loop) const;
    template <class Use> void withCut(const Loops& loops, Use use) const;

    VrelPageSink& m_page;
    const Box m_window;
    const PixelRect m_pixels;
    double m_penWidth = 1;
    bool m_isDashed = false;
    std::vector<Box> m_clips; // round each one that has begun, the innermost last
    int m_unseenClips = 0;    // that have begun outside of the window: nothing shows until they end
};

} // namespace zr
