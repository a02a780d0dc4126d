/*
 * Shows the picture of a page over the whole window until the user closes it or asks to plot.
 * showPreview runs a tool and waits for it; the tool turns drags, the wheel and menu commands into
 * a new centre and step, has the page limit them and paint the pixels, and hands these to the
 * covering window. That one holds a single display segment, which it replaces for each picture,
 * and brings the viewports' own elements back at the end.
 */
#include "layouts/preview_window.h"

#include <cmath>
#include <utility>

#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "display/display_services.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "dragging/CDraggerTool.h"
#include "hostui/menu_at_pointer.h"
#include "layouts/message_names.h"
#include "layouts/page_picture.h"
#include "ui/QnHostMenu.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"
#include "window/dynamic_input_pause.h"
#include "window/ZrApViewImp.h"

namespace
{
// Commands of its menu; hosts may send them, too.
namespace MenuItem
{
constexpr unsigned Exit = 32794, Plot = 32795, Pan = 32796, Zoom = 32798, Whole = 32800;
}

// Above everything else in the window, but for labels and the like: they are taken off meanwhile.
class CoveredWindow
{
public:
    CoveredWindow()
    {
        ZrVportUiElementsMgr& elements = ZrVportUiElementsMgr::GetInstance();
        ZrApDocument* const document = zrDocManagerPtr()->curDocument();
        for (ZrViewport* each = firstviswind(); each; each = each->nextVis())
            for (IZrVpUiElement* const element : elements.getElementsForViewport(document, each))
                elements.removeElementGraphics(element, {each, document});
    }
    ~CoveredWindow()
    {
        uncover();
        for (ZrViewport* each = firstviswind(); each; each = each->nextVis())
            ZrViewportUiHost(each).updateAllElements(true);
    }
    // A copy would remove the same segment and restore the elements a second time.
    CoveredWindow(const CoveredWindow&) = delete;
    CoveredWindow& operator=(const CoveredWindow&) = delete;

    // 1 and not 0 without a display, as Drag divides by the height.
    int width() const { return m_display ? m_display->width() : 1; }
    int height() const { return m_display ? m_display->height() : 1; }

    void show(const std::vector<std::uint32_t>& pixels)
    {
        constexpr int wholeWindow = 0;
        constexpr std::int64_t helper = 4; // draws for no object
        if (!m_display)
            return;
        uncover();
        m_display->OpenSegment(helper, kCursorAidMode, 0, 1, SegmentHints::Entity);
        m_display->AddImage(wholeWindow, 0, height() - 1, width(), height(), pixels.data(), kCursorAidMode,
                            {});
        m_segment = m_display->CloseSegment(kCursorAidMode);
        zredUpdateDisplay();
    }

private:
    void uncover()
    {
        // The number is set to 0 along the way, so a second call does nothing. A segment exists
        // only where there is a display, hence no test for that.
        if (m_segment)
            m_display->RemoveSegment(std::exchange(m_segment, 0), kCursorAidMode, Vrel::kDropHighlight);
    }

    ZrDisplay* const m_display = ZrDisplay::curDisplay();
    Vrel::Segment m_segment = 0;
};

// The wheel and the button move the sheet like the drawing.
class PreviewTool : public CDraggerTool
{
public:
    explicit PreviewTool(const PagePicture& page)
        : m_page(page), m_view(page.whole(m_window.width(), m_window.height()))
    {
        show();
    }
    PreviewEnd end() const { return m_end; }

private:
    bool BeginDrag(unsigned, ZrPoint<int>, void*) override
    {
        m_before = m_view;
        return true;
    }

    bool Drag(unsigned, ZrPoint<int> point, void*) override
    {
        // Starts from where the button went down, as the way is measured from there; adding it to
        // the last view would count it again with each move.
        m_view = m_before;
        // Down by a quarter of the window doubles the step, up by as much halves it: 200 of 800
        // pixels gives 2 to the power of 1.
        if (m_zooms)
            zoomAbout(startPoint(), std::exp2((point.y - startPoint().y) * 4. / m_window.height()));
        else
            m_view.centre -= ZrGeVector2d(point.x - startPoint().x, point.y - startPoint().y) * m_view.step;
        show();
        return true;
    }
    void EndDrag(unsigned, ZrPoint<int>, void*) override {}

    bool MouseWheel(unsigned, short delta, ZrPoint<int> screen, void*) override
    {
        constexpr double notch = 1.25;
        // The wheel reports screen coordinates, while zoomAbout wants those of the window. Only
        // the sign of delta counts; within the limits a notch forward and one back cancel out, 0.8
        // times 1.25.
        zoomAbout(ZrApViewImp::getImp(curView())->screenToClient(screen), delta > 0 ? 1 / notch : notch);
        show();
        return true;
    }

    // What lies there stays there.
    void zoomAbout(ZrPoint<int> point, double factor)
    {
        const ZrGeVector2d way(point.x - m_window.width() / 2., point.y - m_window.height() / 2.);
        const double before = m_view.step;
        m_view.step *= factor;
        // The step is limited before the centre moves, else the point would slide away at the
        // limit. For a point 300 right of the middle, going from step 1 to 0.8 moves the centre by
        // 60, and 60 + 240 is 300 again.
        m_view.step = m_page.keptInReach(m_view, m_window.width(), m_window.height()).step;
        m_view.centre += way * (before - m_view.step);
    }

    void WindowSized() override
    {
        m_view = m_page.whole(m_window.width(), m_window.height());
        show();
    }

    void RButtonDown(unsigned, ZrPoint<int> point, void*) override
    {
        QnHostMenu menu;
        menu.createContextMenu();
        const auto add = [&](unsigned item, unsigned text, bool isChecked = false) {
            menu.appendItem(QnHostMenuItem(item, rcCoreMsg(text), isChecked, true));
        };
        add(MenuItem::Exit, Message::ClosePreview);
        add(MenuItem::Plot, Message::PlotWord);
        menu.appendItem(QnHostMenuSeparator());
        add(MenuItem::Pan, Message::PanPreview, !m_zooms);
        add(MenuItem::Zoom, Message::ZoomPreview, m_zooms);
        add(MenuItem::Whole, Message::WholePreview);
        if (const int chosen = showMenuAt(point, menu))
            OnCommand(static_cast<unsigned>(chosen));
    }

    bool OnCommand(unsigned item) override
    {
        switch (item) {
        // Plotting ends the preview as well, but with another answer.
        case MenuItem::Plot: m_end = PreviewEnd::Plots; [[fallthrough]];
        case MenuItem::Exit: setFinished(true); return true;
        case MenuItem::Pan:
        // The picture stays as it is; the next drag goes by the new choice.
        case MenuItem::Zoom: m_zooms = item == MenuItem::Zoom; return true;
        case MenuItem::Whole:
            m_view = m_page.whole(m_window.width(), m_window.height());
            show();
            return true;
        default: return false;
        }
    }

    void show()
    {
        // Each change of the view comes through here. The limited view replaces m_view, so the
        // next move starts from what is seen.
        m_view = m_page.keptInReach(m_view, m_window.width(), m_window.height());
        m_window.show(m_page.paint(m_view, m_window.width(), m_window.height()));
    }

    const PagePicture& m_page;
    // Must stand before m_view, which the constructor fills by asking this window's size.
    CoveredWindow m_window;
    PagePicture::View m_view, m_before; // before: when the button went down
    bool m_zooms = false;
    // Whatever ends the tool without Plot counts as closed.
    PreviewEnd m_end = PreviewEnd::Closed;
};

bool isShown = false;
} // namespace

bool isPreviewShown()
{
    return isShown;
}

PreviewEnd showPreview(const PagePicture& page)
{
    ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    if (page.isEmpty() || !window)
        return PreviewEnd::Closed;
    sayLine(Message::HowToEndPreview);
    const DynamicInputPause pause;
    // Declared before the tool, so the flag still holds while the tool's destructor brings the
    // viewports' elements back.
    const ZrScopeGuard shown([] { isShown = true; }, [] { isShown = false; });
    PreviewTool tool(page);
    // Waits until the tool is finished. The tool refers to the page without owning it, so the page
    // must live that long.
    window->SetActiveToolAndWait(&tool);
    return tool.end();
}
