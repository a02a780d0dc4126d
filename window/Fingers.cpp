/*
 * Makes gestures of the places where fingers touch. follow() gets all of them each time and goes
 * by their number, while m_doing remembers what has begun. A drag, a hold or a move of the view is
 * told as a beginning, changes and an end, and begin() and end() keep these paired. Fingers that
 * only rest are told of when they are lifted, as a tap.
 */
#include "window/Fingers.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Quenlark::Zorvexa::ZrApGesture;

namespace
{
constexpr double steady = 10; // pixels: no finger lies still

double distance(const QPointF& a, const QPointF& b)
{
    return std::hypot(a.x() - b.x(), a.y() - b.y());
}
} // namespace

Fingers::Fingers(std::function<void(const Gesture&)> tell) : m_tell(std::move(tell))
{
    constexpr int holdBegins = 500; // milliseconds
    m_hold.setSingleShot(true);
    m_hold.setInterval(holdBegins);
    // begin() and end() both stop this timer, so it fires only while a single finger still rests.
    QObject::connect(&m_hold, &QTimer::timeout, &m_hold, [this] { begin(Doing::Holds); });
}

void Fingers::follow(const std::vector<QPointF>& places)
{
    // With three or more fingers the first two count.
    if (places.empty())
        lifted();
    else if (places.size() == 1)
        followOne(places[0]);
    else
        followTwo(places[0], places[1]);
}

void Fingers::followOne(const QPointF& place)
{
    if (m_doing == Doing::Nothing) {
        m_doing = Doing::OneRests;
        m_start = m_place = place;
        m_hold.start();
    } else if (m_doing == Doing::MovesView) {
        // One of two fingers has gone. The other must not start a drag by itself, so nothing more
        // is told until it is lifted too or a second one comes back.
        end(Doing::WaitsForEnd);
    }
    // From TwoRest nothing happens here: two fingers that are lifted one after the other still
    // make a two-finger tap.
    if (m_doing == Doing::OneRests && distance(place, m_start) > steady)
        begin(Doing::Drags);
    if (m_doing != Doing::Drags && m_doing != Doing::Holds)
        return;
    m_place = place;
    tell(kind(), kPhaseChanged);
}

void Fingers::followTwo(const QPointF& first, const QPointF& second)
{
    const QPointF middle = (first + second) / 2;
    // Never 0, because the scale is divided by it later.
    const double apart = std::max(distance(first, second), 1.);
    if (m_doing != Doing::TwoRest && m_doing != Doing::MovesView) {
        // A drag or hold that was going on gets its end before two fingers count.
        end(Doing::TwoRest);
        m_start = m_place = middle;
        m_distance = apart;
        m_scale = 1;
    }
    if (m_doing == Doing::TwoRest &&
        (distance(middle, m_start) > steady || std::abs(apart - m_distance) > steady))
        begin(Doing::MovesView);
    if (m_doing != Doing::MovesView)
        return;
    m_place = middle;
    // Fingers that came down 100 pixels apart and are now 150 apart give 1.5.
    m_scale = apart / m_distance;
    tell(kGesturePanZoom, kPhaseChanged);
}

void Fingers::lifted()
{
    // Must come before end(), since tap() reads from m_doing how many fingers there were.
    if (m_doing == Doing::OneRests || m_doing == Doing::TwoRest)
        tap();
    end(Doing::Nothing);
}

void Fingers::forget()
{
    // As when lifted, but what only rested makes no tap.
    end(Doing::Nothing);
}

void Fingers::begin(Doing doing)
{
    m_hold.stop();
    // Set before telling, because kind() goes by it.
    m_doing = doing;
    tell(kind(), kPhaseBegan);
}

void Fingers::end(Doing next)
{
    m_hold.stop();
    // Told while m_doing still has the old value, from which kind() finds what ends.
    if (m_doing == Doing::Drags || m_doing == Doing::Holds || m_doing == Doing::MovesView)
        tell(kind(), kPhaseEnded);
    m_doing = next;
}

void Fingers::tap()
{
    constexpr int soon = 300;   // milliseconds
    constexpr double near = 40; // pixels: fingers are no needles
    // A second tap needs the same number of fingers, at most 300 ms since the first, and a place
    // less than 40 pixels away.
    const bool isSecond = m_tappedWith == m_doing && m_lastTap.isValid() && !m_lastTap.hasExpired(soon) &&
                          distance(m_tapped, m_place) < near;
    const Kind kind = m_doing == Doing::OneRests ? (isSecond ? kGestureDoubleTap : kGestureTap)
                      : isSecond                 ? kGestureTwoFingerDoubleTap
                                                 : kGestureTwoFingerTap;
    tell(kind, kPhaseBegan);
    tell(kind, kPhaseEnded);
    m_tappedWith = isSecond ? Doing::Nothing : m_doing; // a third one begins anew
    m_tapped = m_place;
    m_lastTap.start();
}

Fingers::Kind Fingers::kind() const
{
    return m_doing == Doing::Drags   ? kGestureDrag
           : m_doing == Doing::Holds ? kGesturePressAndHold
                                     : kGesturePanZoom;
}

void Fingers::tell(Kind kind, Phase phase) const
{
    // A gesture begins where the finger came down, not where it was when it had moved far enough
    // to count.
    const QPointF& place = phase == kPhaseBegan ? m_start : m_place;
    const bool isOfTwo = kind == kGesturePanZoom && phase != kPhaseBegan;
    m_tell({kind,
            static_cast<float>(place.x()),
            static_cast<float>(place.y()),
            static_cast<float>(isOfTwo ? m_scale : 1),
            0,
            phase,
            kDeviceTouch,
            {},
            0});
}
