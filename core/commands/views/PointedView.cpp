/*
 * Asks a question while a picture follows the pointer. For as long as ask runs, a Follower is
 * registered as a monitor of the input: each report makes it turn the pointer's pixel into a place
 * in the window, ask the caller's look for the view there, and leave that in m_seen. Drawing comes
 * after this and may be left out. At the end the answer is sorted into a Reply, and a caller that
 * gets Taken fetches the view with seen.
 */
#include "views/PointedView.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/pixel_conversions.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "regeneration/unseen_views.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

namespace
{
constexpr double barTop = 0.015, barBottom = 0.06; // shares of the window's width

// Leaves 4.5 % of the width free at both ends. In a window from 0 to 100 a share of 0 lies at 4.5,
// 0.5 at 50 and 1 at 95.5.
double placeOnBar(const DisplayRect& window, double share)
{
    constexpr double side = 0.045;
    return window.xMin + window.width() * (side + (1 - 2 * side) * share);
}

// Along the upper edge of the window: a frame with marks at its quarters, and one where the pointer is.
std::vector<OverlayPicture::Area> barOf(const DisplayRect& window, double place)
{
    constexpr int yellow = 2, red = 1, white = 7;
    constexpr double mark = 0.008;
    // Heights are shares of the width too, so the bar keeps its proportions in a window of any
    // height.
    const double width = window.width(), high = window.yMax - barTop * width,
                 low = window.yMax - barBottom * width;
    const auto at = [&](double share) { return placeOnBar(window, share); };
    const auto line = [](const ZrGePoint2d& from, const ZrGePoint2d& to, int colour) {
        OverlayPicture::Area line{{from, to}, ComplexColor::index(colour)};
        line.isClosed = false;
        return line;
    };
    std::vector<OverlayPicture::Area> areas{
        {{{at(0), low}, {at(1), low}, {at(1), high}, {at(0), high}}, ComplexColor::index(yellow)}};
    for (const double quarter : {0.25, 0.5, 0.75}) {
        areas.push_back(line({at(quarter), high - mark * width}, {at(quarter), high}, red));
        areas.push_back(line({at(quarter), low}, {at(quarter), low + mark * width}, red));
    }
    // The place runs from -1 to 1, the bar from 0 to 1: -0.5 stands at the first quarter.
    const double x = at((std::clamp(place, -1., 1.) + 1) / 2);
    areas.push_back(line({x, low}, {x, high}, white));
    return areas;
}
} // namespace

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
        // Half the window counts as 1, so a pointer at the right edge gives x = 1 and one at the
        // left edge -1.
        const ZrGeVector2d place(2 * way.x / seen.width(), 2 * way.y / seen.height());
        // The same place again costs nothing, which lets ask call this once more after a click.
        if (m_last && *m_last == place)
            return;
        m_last = place;
        // Comes before the ways out below, so that seen is right even when nothing is drawn.
        m_view.m_seen = m_look(place);
        if (!doesAnybodyLook())
            return;
        // A still view is drawn the first time only, but look has been called for each new place
        // all the same.
        if (m_shows == Shows::Nothing || (m_shows == Shows::Still && std::exchange(m_isShown, true)))
            return;
        OverlayPicture::Label value;
        // look may just have changed this through tell, so it is read after that call.
        value.text = m_view.m_value;
        value.place = seen.centre() + way;
        m_view.m_moving.show(m_view.m_seen);
        const bool hasBar = m_shows == Shows::ViewAndBar || m_shows == Shows::ViewAndFactors;
        m_aids.show(hasBar ? barOf(seen, place.x) : std::vector<OverlayPicture::Area>(), value);
        if (m_shows == Shows::ViewAndFactors)
            showFactors(seen);
    }

private:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint&, ZrEdInputPointMonitorResult&) override
    {
        follow();
        return Zorv::eOk;
    }

    void showFactors(const DisplayRect& window)
    {
        const double middle = window.yMax - window.width() * (barTop + barBottom) / 2;
        for (std::size_t i = 0; i < m_factors.size(); ++i) {
            OverlayPicture::Label label;
            // Squares at even distances: 0x, 1x, 4x, 9x and 16x at 0, 1/4, 1/2, 3/4 and the end of
            // the bar. DynamicView::timesAt counts the same way.
            label.text = ZrString::format(L"%dx", static_cast<int>(i * i));
            label.place = {placeOnBar(window, static_cast<double>(i) / (m_factors.size() - 1.)), middle};
            label.isCentred = true;
            m_factors[i].show({}, label);
        }
    }

    PointedView& m_view;
    // Only a reference: the look must live as long as the question, as the parameter of ask does.
    const Look& m_look;
    const Shows m_shows;
    bool m_isShown = false;
    ZrEdImpInputPointManager& m_manager;
    std::array<OverlayPicture, 5> m_factors; // below the mark that moves
    OverlayPicture m_aids;
    std::optional<ZrGeVector2d> m_last;
};

PointedView::Reply PointedView::ask(const Question& question, const Look& look, Shows shows)
{
    using namespace InputControl;
    // Otherwise the value of the question before would stand beside the pointer.
    m_value.clear();
    // Its destructor takes the monitor away again on each way out of here.
    Follower follower(*this, look, shows);
    // The view has to be there before the pointer moves.
    if (shows == Shows::Still)
        follower.follow();
    ZrString typed;
    LocalPoint point;
    bool isTyped = false;
    const auto read = [&](Reading& input) {
        input.point(point);
        isTyped = input.isTyped();
    };
    const ::Answer answer = askByReading(question, read,
                                         {.control = NoLimitsCheck | NoObjectSnap | KeepLastPoint,
                                          .extended = InputExtended::NumberIsAnswer,
                                          .text = &typed});
    // Brings m_seen to where the pointer was at the click. A typed point has no such place, so it
    // leaves the view alone.
    if (answer.isGiven() && !isTyped)
        follower.follow();
    m_moving.hide();
    if (answer.isNothing())
        return {Kept};
    if (answer.isOption())
        return {Option, {}, {}, answer};
    // A typed point comes back both as text and as a point, since only the caller knows which of
    // them it wants.
    if (answer.isText() || (answer.isGiven() && isTyped))
        return {Typed, answer.isText() ? typed : ZrString(tbfr), point};
    return {answer.isGiven() ? Taken : GivenUp};
}
