// Tells what fingers do on a touch screen. What that means the core knows: window/gestures.h.
#pragma once

#include "window/gestures.h"

#include <QElapsedTimer>
#include <QPointF>
#include <QTimer>

#include <functional>
#include <vector>

class Fingers
{
public:
    using Gesture = Quenlark::Zorvexa::ZrApGesture::GestureData;

    explicit Fingers(std::function<void(const Gesture&)> tell);

    // Of all that touch the screen now, in pixels of the drawing.
    void follow(const std::vector<QPointF>& places);
    void forget(); // somebody else has taken them

private:
    enum class Doing { Nothing, OneRests, Drags, Holds, TwoRest, MovesView, WaitsForEnd };
    using Kind = Quenlark::Zorvexa::ZrApGesture::GestureType;
    using Phase = Quenlark::Zorvexa::ZrApGesture::Phase;

    void followOne(const QPointF& place);
    void followTwo(const QPointF& first, const QPointF& second);
    void lifted();
    void begin(Doing doing);
    void end(Doing next); // what goes on; nobody hears of what has only rested
    void tap();
    Kind kind() const;
    void tell(Kind kind, Phase phase) const;

    const std::function<void(const Gesture&)> m_tell;
    Doing m_doing = Doing::Nothing;
    QPointF m_start, m_place; // of two: between them
    double m_distance = 1;    // of two, when they came down
    double m_scale = 1;       // how many times as far they are apart now
    QTimer m_hold;
    QElapsedTimer m_lastTap;
    QPointF m_tapped;
    Doing m_tappedWith = Doing::Nothing;
};
