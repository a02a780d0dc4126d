// Questions about a view that follows the pointer: a click takes what is seen, and a value can be typed as
// well.
#pragma once

#include <functional>
#include <utility>

#include "questions/questions.h"
#include "spaceviews/MovingView.h"
#include "viewports/pview.h"

class PointedView
{
public:
    // `draw`: what shows the view instead of the drawing, if anything does.
    explicit PointedView(DrawCopies draw = {}) : m_moving(std::move(draw)) {}

    enum How { Taken, Typed, Option, Kept, GivenUp };
    struct Reply {
        How answer;
        ZrString text = {};    // that was typed
        LocalPoint point = {}; // the same
        ::Answer option = ::Answer::cancelled();
    };
    // What is seen with the pointer at a place: 0,0 in the middle of the window, 1 at its right and upper
    // edge.
    using Look = std::function<pview(const ZrGeVector2d& place)>;

    // A bar: the pointer slides along the window, from 0 to 16 times with factors. Still: the view that
    // doesn't follow the pointer.
    enum class Shows { View, ViewAndBar, ViewAndFactors, Still, Nothing };
    Reply ask(const Question& question, const Look& look, Shows shows = Shows::View);
    const pview& seen() const { return m_seen; } // when the answer was Taken
    void tell(const ZrString& value)
    {
        m_value = value;
    } // beside the pointer, with the view that is seen next

private:
    class Follower;

    MovingView m_moving;
    pview m_seen;
    ZrString m_value;
};
