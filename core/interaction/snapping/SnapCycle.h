// With the Tab key users step through the places to which the pointer could snap: the nearest comes first,
// and its object stands out. The next pick takes the one that is shown.
#pragma once

#include <optional>
#include <vector>

#include "snapping/object_snap.h"

class SnapCycle
{
public:
    SnapCycle() = default;
    SnapCycle(const SnapCycle&) = delete;
    SnapCycle& operator=(const SnapCycle&) = delete;

    bool isRunning() const { return !m_places.empty(); }
    // Forgets the places when the pointer has moved on. Display coordinates.
    const FoundSnap* current(const ZrGePoint2d& pointer);
    void begin(const ZrGePoint2d& pointer, std::vector<FoundSnap> places);
    void step();
    void end();

private:
    void highlight(bool on) const;

    std::vector<FoundSnap> m_places; // none: nothing is stepped through
    std::size_t m_current = 0;
    ZrGePoint2d m_pointer;
};

SnapCycle* currentSnapCycle(); // null without a document
