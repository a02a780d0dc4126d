// A slow picture gives way to the pointer: while this lives, new input stops what is being drawn.
#pragma once

#include "base/old_globals.h"

class InputWatch
{
public:
    InputWatch();
    ~InputWatch();
    InputWatch(const InputWatch&) = delete;
    InputWatch& operator=(const InputWatch&) = delete;

    static void look(); // at most every 25 ms

private:
    static void drag_vheader(VHEADTAIL_VALUES kind, int layer, int colour, long long id);

    decltype(vheadp) m_head; // who hears of each part that begins
    InputWatch* m_outer;
};
