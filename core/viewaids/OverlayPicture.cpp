#include "viewaids/OverlayPicture.h"

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "fonts/ZrFontHandle.h"
#include "graphics/picture_text.h"
#include "runtime/ZrPoint.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
std::vector<OverlayPicture*>& allPictures()
{
    static std::vector<OverlayPicture*> pictures;
    return pictures;
}

// They may live as long as the document, its display doesn't.
[[maybe_unused]] const bool forgets = onForgetDrawing([](ZrApDocImpDocument* document) {
    for (OverlayPicture* const picture : allPictures())
        if (picture->document() == document)
            picture->clear();
});
} // namespace

OverlayPicture::OverlayPicture()
    : m_document(ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()), m_display(ZrDisplay::curDisplay()),
      m_window(GetCurVP() ? GetCurVP()->windowNumber() : 0)
{
    m_watcher.setDocToWatch(m_document, true);
    allPictures().push_back(this);
}

OverlayPicture::~OverlayPicture()
{
    clear();
    std::erase(allPictures(), this);
}

void OverlayPicture::clear()
{
    if (m_segment && !m_watcher.isDestroyed())
        m_display->RemoveSegment(m_segment, kFeedbackMode, Vrel::kDropHighlight);
    m_segment = 0;
}

void OverlayPicture::show(const std::vector<Area>& areas, const Label& label)
{
    clear();
    const ZrViewport* const viewport = m_watcher.isDestroyed() || !m_display ? nullptr : findvport(m_window);
    if (!viewport)
        return;
    constexpr std::int64_t helper = 1; // draws for no object
    constexpr std::uint32_t dashes = 32u << 10, withAlpha = 2u << 24;
    const auto stroke = [](const Area& area) {
        return (area.isDashed ? dashes : 0) |
               (area.pixels > 1 ? VrelLineAttributes::pointSize | static_cast<std::uint32_t>(area.pixels)
                                : 0);
    };
    m_display->OpenSegment(helper, kFeedbackMode, 0, 1, SegmentHints::Entity);
    for (const Area& area : areas) {
        std::vector<int> xy;
        const auto add = [&](const ZrGePoint2d& corner) {
            const ZrPoint<int> place = viewport->cvdtsc(corner);
            xy.insert(xy.end(), {place.x, place.y});
        };
        std::ranges::for_each(area.corners, add);
        const int count = static_cast<int>(area.corners.size());
        if (area.fill)
            m_display->AddFillRegion(viewport->index(), count, xy.data(), area.colour, kFeedbackMode, {},
                                     withAlpha | static_cast<std::uint32_t>(area.fill));
        if (area.isClosed)
            add(area.corners.front());
        if (area.hasOutline)
            m_display->AddPolyline(viewport->index(), count + area.isClosed, xy.data(),
                                   area.outline.value_or(area.colour), kFeedbackMode, stroke(area), {});
    }
    if (!label.text.empty())
        addLabel(*viewport, label);
    m_segment = m_display->CloseSegment(kFeedbackMode);
}

void OverlayPicture::addLabel(const ZrViewport& viewport, const Label& label) const
{
    constexpr double size = 13; // of the letters, in pixels
    constexpr int margin = 4, away = 18;
    static const ZrFontHandle* const font = ZrFontHandle::load({L"DejaVu Sans"});
    if (!font)
        return;
    const PixelRect ink = zr::inkBox(label.text.c_str(), *font, size);
    const auto line = static_cast<int>((font->ascent() + font->descent()) * size);
    const int width = ink.width() + 2 * margin, height = line + margin;
    const ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
    const unsigned opaque = 0xFF000000, paper = colours.getDwordProperty(InterfaceColour::WindowBackground),
                   text = colours.getDwordProperty(InterfaceColour::WindowText);
    Imvel::Image image(width, height, opaque | text); // the frame
    for (int y = 1; y < height - 1; ++y)
        std::fill_n(image.row(y) + 1, width - 2, opaque | paper);
    zr::paintText(image, label.text.c_str(), *font, size, margin - ink.x1,
                  margin / 2. + font->descent() * size, opaque | text);

    std::vector<std::uint32_t> pixels; // the topmost row first, blue in the low byte
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x) {
            const std::uint32_t p = image.row(y)[x];
            pixels.push_back((p & 0xFF00FF00) | (p & 0xFF) << 16 | (p >> 16 & 0xFF));
        }
    const ZrPoint<int> place = viewport.displayToPixel(label.place);
    int left = 0, low = 0, right = 0, high = 0;
    viewport.windowBounds(left, low, right, high);
    const int x = std::max(left, std::min(place.x + away, right - width));
    const int top = std::max(low + height, place.y - away);
    m_display->AddImage(viewport.index(), x, top, width, height, pixels.data(), kFeedbackMode, {});
}
