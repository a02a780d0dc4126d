// With SELECTIONCYCLING the user chooses between objects that lie on each other by clicking the same place
// again and again. Each click shows the next one as picked; Space, Enter, or a click elsewhere takes it,
// Escape brings back what was picked before.
#pragma once

#include <memory>
#include <vector>

#include "runtime/ZrPoint.h"
#include "selection/SSet.h"

class Offered;
class ZrRolloverEntityChain;
class ZrRolloverHighlightingEngine;

class OverlapSelectionMgr
{
public:
    explicit OverlapSelectionMgr(ZrRolloverHighlightingEngine& engine);
    ~OverlapSelectionMgr();
    OverlapSelectionMgr(const OverlapSelectionMgr&) = delete;
    OverlapSelectionMgr& operator=(const OverlapSelectionMgr&) = delete;

    bool isActive() const { return !m_offers.empty(); }

    // The left button, at a local point; begins with what stands out there. True: the click isn't for others.
    bool press(const ZrGePoint3d& place, int queryFlags, const ZrRolloverEntityChain& shown,
               ZrPoint<int> pixel, unsigned keyFlags);
    void pointerMoved() { m_hasMoved = true; }
    bool takesKey(unsigned key);
    void accept();
    void cancel();

private:
    void show(std::size_t index); // past the last one: nothing
    void finish();

    ZrRolloverHighlightingEngine& m_engine;
    std::vector<SSet> m_offers; // none: nobody chooses
    std::size_t m_index = 0;
    bool m_hasMoved = false;
    bool m_adds = true; // to what is picked

    // A running command picks for itself, so the chosen object is only marked for it.
    bool m_isInCommand = false;
    std::unique_ptr<Offered> m_marked;
    SSet m_before; // what was picked, outside of commands

    ZrPoint<int> m_pixel; // of the first click
    unsigned m_keyFlags = 0;
};
