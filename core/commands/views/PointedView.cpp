#include "views/PointedView.h"

#include <optional>

#include "application/current_drawing.h"
#include "base/codes.h"
#include "base/old_globals.h"
#include "display/pixel_conversions.h"
#include "input/CZrGetUserInput.h"
#include "input/typed_text.h"
#include "input/ZrEdImpInputPointManager.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

class PointedView::Follower : public ZrEdInputPointMonitor
{
public:
    Follower(PointedView& view, const Look& look, Shows shows)
        : m_view(view), m_look(look), m_shows(shows), m_manager(*currentInputPointManager())
    {
        m_manager.addPointMonitor(this);
    }
    ~Follower() override { m_manager.removePointMonitor(this); }

    void follow()
    {
        const ZrApViewImp* const window = ZrApViewImp::getImp(curView());
        const ZrViewport* const viewport = GetCurVP();
        if (!window || !viewport)
            return;
        const ZrPoint<int> pixel = window->lastPointer();
        const DisplayRect& seen = viewport->scale().window;
        const ZrGeVector2d way = viewport->pixelToDisplay({pixel.x, WinNormalizeY(pixel.y)}) - seen.centre();
        const ZrGeVector2d place(2 * way.x / seen.width(), 2 * way.y / seen.height());
        if (m_last && *m_last == place)
            return;
        m_last = place;
        m_view.m_seen = m_look(place);
        if (m_shows == Shows::View)
            m_view.m_moving.show(m_view.m_seen);
    }

private:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint&, ZrEdInputPointMonitorResult&) override
    {
        follow();
        return Zorv::eOk;
    }

    PointedView& m_view;
    const Look& m_look;
    const Shows m_shows;
    ZrEdImpInputPointManager& m_manager;
    std::optional<ZrGeVector2d> m_last;
};

PointedView::Reply PointedView::ask(const ZrString& question, const Look& look, const wchar_t* keywords,
                                    Shows shows)
{
    using namespace InputControl;
    Follower follower(*this, look, shows);
    CZrGetUserInput input(AllowNull | ArbitraryText | NoLimitsCheck | NoObjectSnap | KeepLastPoint |
                              (keywords ? MatchKeywords : 0),
                          keywords);
    input.ud_xset(InputExtended::NumberIsAnswer);
    input.prompt(question);
    ZrGePoint3d point;
    const int status = input.GetPoint(point.data());
    const bool isTyped = input.packet().resultBits & InputResult::Typed;
    if (status == UDStatus::Value && !isTyped)
        follower.follow();
    m_moving.hide();
    if (status == UDStatus::Null)
        return {Kept};
    if (status > 0)
        return {Keyword, {}, status};
    if (status == UDStatus::Text || (status == UDStatus::Value && isTyped)) {
        nvalid = 0;
        return {Typed, ZrString(tbfr), 0, point};
    }
    return {status == UDStatus::Value ? Taken : GivenUp};
}
