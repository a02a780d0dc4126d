// The kept drawing once more, in another size and without what lies over it.
#include "graphics/renderer.h"
#include "graphics/vrel.h"
#include "graphics/vrel_state.h"
#include "imaging/bitmap.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int largestSide = 8192;

bool isPossible(int width, int height)
{
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide;
}

// A part of the window, drawn into a picture as large as fits, in its middle.
class Preview
{
public:
    // The smaller ratio lets the whole part fit, and the offsets centre it: a part of 200 by 100
    // at 0, 0 in a picture of 100 by 100 gets the scale 0.5 and the rows 25 to 74. The part must
    // not be empty, as its sides divide. m_scale is declared before m_left and m_low because they
    // are reckoned from it. Viewports and settings are copies, so changes here don't reach the
    // window.
    Preview(const Vrel::State& state, const PixelRect& part, int width, int height)
        : m_state(state), m_scale(std::min(static_cast<double>(width) / part.width(),
                                           static_cast<double>(height) / part.height())),
          m_left((width - m_scale * part.width()) / 2 - m_scale * part.x1),
          m_low((height - m_scale * part.height()) / 2 - m_scale * part.y1), m_viewports(state.viewports),
          m_settings(state.settings)
    {
        m_picture.resize(width, height);
        for (const int index : m_viewports.order())
            shrink(*m_viewports.find(index));
        // Viewport 0 takes the whole picture, with the strips that the fitted part leaves free. It
        // has to exist, since the result isn't tested.
        m_viewports.find(0)->bounds = m_picture.bounds();
        m_settings.pixelsPerMillimetre *= m_scale;
    }

    // The viewport must be in the list. Viewport 0 stays as well, because painting segments takes
    // the background from it.
    void keepOnly(int viewport)
    {
        // order() refers to the list that close works on, so the loop runs over a copy.
        for (const int index : std::vector<int>(m_viewports.order()))
            if (index != viewport && index != 0)
                m_viewports.close(index);
        m_viewports.find(viewport)->visible = true; // whatever the window shows
    }
    // Shows another part of the plane in the whole picture. The clip is dropped because its pixels
    // belong to the former bounds.
    void show(int viewport, const int (&logical)[4])
    {
        if (auto* const shown = m_viewports.find(viewport)) {
            shown->bounds = m_picture.bounds();
            shown->view = {logical[0], logical[1], logical[2], logical[3]};
            shown->clip = {};
        }
    }
    // Null keeps the backgrounds that were copied from the window. A colour goes to all viewports
    // still in the list, and one that the settings can't resolve becomes black.
    void setBackground(const ComplexColor* colour)
    {
        if (!colour)
            return;
        const std::uint32_t background = m_settings.colourOf(*colour).value_or(0);
        for (const int index : m_viewports.order()) {
            m_viewports.find(index)->background = background;
            m_viewports.find(index)->hasBackground = true;
        }
    }

    GenericBmpPreview* paint(Vrel::ViewportOwnerDraw* others)
    {
        zr::Painter(m_state.scene, m_viewports, m_settings).paintMain(m_picture, {m_picture.bounds()});
        return finish(others);
    }
    // Paints just the given segments, in their order, on a plain ground instead of the whole
    // scene.
    GenericBmpPreview* paint(const Vrel::Segment* segments, int count)
    {
        const auto& whole = *m_viewports.find(0);
        m_picture.fill(m_picture.bounds(), whole.background);
        zr::Painter painter(m_state.scene, m_viewports, m_settings);
        for (int i = 0; i < count; ++i)
            painter.paintSegment(m_picture, segments[i]);
        return finish(nullptr);
    }

private:
    // Must run once for each viewport, since it reads the window's pixels from the same fields
    // that it overwrites.
    void shrink(zr::ViewportState& viewport) const
    {
        const auto x = [&](double value) { return static_cast<int>(std::lround(m_left + m_scale * value)); };
        const auto y = [&](double value) { return static_cast<int>(std::lround(m_low + m_scale * value)); };
        PixelRect& bounds = viewport.bounds;
        // The far edge is rounded as the beginning of the next pixel, so neighbours still meet: at
        // scale 0.5 and offset 0, 0 to 9 and 10 to 19 become 0 to 4 and 5 to 9. The maximum keeps
        // at least one pixel of a viewport that would vanish.
        bounds = {x(bounds.x1), y(bounds.y1), std::max(x(bounds.x2 + 1) - 1, x(bounds.x1)),
                  std::max(y(bounds.y2 + 1) - 1, y(bounds.y1))};
        // The clip's points stay fractions, as rounding would bend its edges.
        for (std::size_t i = 0; i + 1 < viewport.clip.xy.size(); i += 2) {
            viewport.clip.xy[i] = m_left + m_scale * viewport.clip.xy[i];
            viewport.clip.xy[i + 1] = m_low + m_scale * viewport.clip.xy[i + 1];
        }
    }

    // The caller owns the result and gives it back through DeleteGenericBmpPreviewClass. The
    // highest byte of the pixels is cleared on the way.
    GenericBmpPreview* finish(Vrel::ViewportOwnerDraw* others)
    {
        MR_Image_Data image(m_picture.width(), m_picture.height());
        for (int y = 0; y < image.height(); ++y)
            std::transform(m_picture.row(y), m_picture.row(y) + image.width(), image.row(y),
                           [](std::uint32_t pixel) { return pixel & 0xFFFFFF; });
        // Drawn into the finished image, so it lies over the drawing.
        if (others) {
            const MR_Renderer renderer(image);
            others->Draw(&renderer);
        }
        return new GenericBmpPreview(std::move(image));
    }

    const Vrel::State& m_state;
    const double m_scale, m_left, m_low;
    zr::ViewportList m_viewports;
    zr::PaintSettings m_settings;
    zr::FrameBuffer m_picture;
};

} // namespace

void DeleteGenericBmpPreviewClass(GenericBmpPreview* preview)
{
    delete preview;
}

std::vector<unsigned char> GenericBmpPreview::bitmap() const
{
    return zr::packedBitmap(m_image.width(), m_image.height(), [this](int y) { return m_image.row(y); });
}

GenericBmpPreview* Vrel::RetrieveDwgBmpPreview(int width, int height, ViewportOwnerDraw* others,
                                               const ComplexColor* background) const
{
    const PixelRect window = m_state->main.bounds();
    // Tested before the Preview is made, as its constructor divides by the sides of the window.
    if (!isPossible(width, height) || window.isEmpty())
        return nullptr;
    Preview preview(*m_state, window, width, height);
    preview.setBackground(background);
    return preview.paint(others);
}

// Without logical coordinates the viewport keeps its view and its proportions, centred in the
// picture; with them it fills the picture. Null comes back for an unknown or empty viewport or an
// impossible size.
GenericBmpPreview* Vrel::RetrieveDwgBmpPreview(int viewport, int width, int height, const int (*logical)[4],
                                               const ComplexColor* background) const
{
    const auto* const shown = m_state->viewports.find(viewport);
    if (!isPossible(width, height) || !shown || shown->bounds.isEmpty())
        return nullptr;
    Preview preview(*m_state, shown->bounds, width, height);
    preview.keepOnly(viewport);
    if (logical)
        preview.show(viewport, *logical);
    preview.setBackground(background);
    return preview.paint(nullptr);
}

// The picture has the viewport's own size, so the scale is 1 and the pixels merely move to begin
// at 0, 0. The limit on the sides holds here too, by way of the function called.
GenericBmpPreview* Vrel::RetrieveSaveImagePreview(int viewport, const ComplexColor* background) const
{
    const auto* const shown = m_state->viewports.find(viewport);
    return shown ? RetrieveDwgBmpPreview(viewport, shown->bounds.width(), shown->bounds.height(), nullptr,
                                         background)
                 : nullptr;
}

GenericBmpPreview* Vrel::RetrieveClipboardPreviewSegmentArray(int viewport, const Segment* segments,
                                                              int count, int width, int height,
                                                              const ComplexColor* background) const
{
    zr::LogicalBox box;
    for (int i = 0; i < count; ++i)
        box.add(m_state->scene.bounds(segments[i], viewport));
    const auto* const shown = m_state->viewports.find(viewport);
    if (!isPossible(width, height) || !shown || shown->bounds.isEmpty() || box.isEmpty())
        return nullptr;
    Preview preview(*m_state, shown->bounds, width, height);
    preview.keepOnly(viewport);
    preview.setBackground(background);

    // All of them with a little room round it, in the proportions of the picture.
    constexpr double room = 1.05;
    // The side that needs more units for a pixel decides: a box of 1000 by 200 in 100 by 100
    // pixels takes 10.5 both ways. The last term keeps the scale above 0 when the box is a single
    // point.
    const double logicalPerPixel =
        room * std::max({(static_cast<double>(box.x2) - box.x1) / width,
                         (static_cast<double>(box.y2) - box.y1) / height, 1.0 / width});
    // Spreads the range evenly round the middle: 0 to 1000 at 10.5 for each of 100 pixels becomes
    // -25 to 1025. The limits keep the results within an int.
    const auto around = [&](double low, double high, int pixels, int& first, int& last) {
        const double middle = (low + high) / 2, half = logicalPerPixel * pixels / 2;
        first = static_cast<int>(std::lround(std::max(middle - half, -2147483000.0)));
        last = static_cast<int>(std::lround(std::min(middle + half, 2147483000.0)));
    };
    // In the order x1, y1, x2, y2 that show expects, so each axis fills two places that aren't
    // neighbours.
    int logical[4];
    around(box.x1, box.x2, width, logical[0], logical[2]);
    around(box.y1, box.y2, height, logical[1], logical[3]);
    preview.show(viewport, logical);
    return preview.paint(segments, count);
}
