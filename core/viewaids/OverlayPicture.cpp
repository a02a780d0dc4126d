#include "viewaids/OverlayPicture.h"

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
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

void OverlayPicture::show(const std::vector<Area>& areas)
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
    m_segment = m_display->CloseSegment(kFeedbackMode);
}
