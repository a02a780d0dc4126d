// Questions about a view that follows the pointer: a click takes what is seen, and a value can be typed as
// well.
#pragma once

#include <functional>
#include <utility>

#include "geometry/points.h"
#include "runtime/ZrString.h"
#include "spaceviews/MovingView.h"
#include "viewports/pview.h"

class PointedView
{
public:
    // `draw`: what shows the view instead of the drawing, if anything does.
    explicit PointedView(std::function<void()> draw = {}) : m_moving(std::move(draw)) {}

    enum Answer { Taken, Typed, Keyword, Kept, GivenUp };
    struct Reply {
        Answer answer;
        ZrString text = {};     // that was typed
        int keyword = 0;        // its place in the list, from 1
        ZrGePoint3d point = {}; // that was typed; local
    };
    // What is seen with the pointer at a place: 0,0 in the middle of the window, 1 at its right and upper
    // edge.
    using Look = std::function<pview(const ZrGeVector2d& place)>;

    // A bar: the pointer slides along the window, from 0 to 16 times with factors. Still: the view that
    // doesn't follow the pointer.
    enum class Shows { View, ViewAndBar, ViewAndFactors, Still, Nothing };
    Reply ask(const ZrString& question, const Look& look, const wchar_t* keywords = nullptr,
              Shows shows = Shows::View);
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
