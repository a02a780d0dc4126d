// With SELECTIONCYCLING the user chooses between objects that lie on each other by clicking the same place
// again and again. Each click shows the next one as picked; Space, Enter, or a click elsewhere takes it,
// Escape brings back what was picked before. With 2 there is also a list of them, to click at.
#pragma once

#include <memory>
#include <vector>

#include "graphics/window.h"
#include "runtime/ZrPoint.h"
#include "selected/SSet.h"

class Offered;
class OverlayPicture;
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
    bool pointerMoved(ZrPoint<int> pixel); // true: onto the list
    bool takesKey(unsigned key);
    void accept();
    void cancel();

private:
    void show(std::size_t index); // past the last one: nothing
    void finish();

    void showList();
    int rowAt(ZrPoint<int> pixel) const; // below 0: none is there

    ZrRolloverHighlightingEngine& m_engine;
    std::vector<SSet> m_offers; // none: nobody chooses
    std::size_t m_index = 0;
    bool m_hasMoved = false;
    bool m_adds = true; // to what is picked

    // A running command or program picks for itself, so the chosen object is only marked for it.
    bool m_isInCommand = false;
    std::unique_ptr<Offered> m_marked;
    SSet m_before; // what was picked, outside of commands

    std::unique_ptr<OverlayPicture> m_list;
    std::vector<PixelRect> m_rows; // in it

    ZrPoint<int> m_pixel; // of the first click
    unsigned m_keyFlags = 0;
};
