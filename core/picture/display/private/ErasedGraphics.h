// What is undone next is mostly what was done last. So erased objects stay on the display, out of sight,
// until anything else changes: to show them again takes a tenth of the time that drawing them anew would.
#pragma once

#include <cstdint>
#include <vector>

#include "database/stub.h"

class ZrDisplay;

class ErasedGraphics
{
public:
    // Around each drawing of what has changed. The number grows with each change that is no erasure.
    void begin(ZrDisplay& display, unsigned otherChanges);
    void end(ZrDisplay& display, unsigned otherChanges);
    void nothingWaits(ZrDisplay& display, unsigned otherChanges); // all that has changed is drawn

    bool isKeeping() const { return m_isKeeping; }       // else none comes back, and none stays
    bool keep(ZrDbStub* entity);                         // false: now is no time for it
    bool giveBack(ZrDisplay& display, ZrDbStub* entity); // false: it has to be drawn

private:
    struct Kept {
        ZrDbStub* entity;
        std::uint64_t segment; // 0: nothing of it was seen
    };

    static std::uint64_t age(const Kept& kept);
    void drop(ZrDisplay& display);

    std::vector<Kept> m_kept; // by age, as objects are drawn
    std::size_t m_next = 0;   // most come back one after the other
    // By the drawing that runs
    std::vector<Kept> m_added;
    std::vector<std::uint64_t> m_back; // segments to be shown
    bool m_isKeeping = false;
    unsigned m_changes = 0;
};
