// Shows which object a click would take: the one under the pointer stands out as soon as the pointer rests,
// and small pictures beside the pointer tell more about it. One for each document; its view tells it what
// pointer and keys do.
//
// While the pointer moves nothing is searched. When it rests, the object that a pick there would take is
// looked for. A new one stands out at once; where another did so already, it goes only if the pointer stays
// away from it for a moment, so that nothing flickers. Where no command runs, a tip then says what it is.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "base/forward.h"
#include "geometry/points.h"
#include "regeneration/highlight.h"
#include "runtime/ZrPoint.h"
#include "selected/ZrRolloverEntityChain.h"

class OverlapSelectionMgr;
struct PointerHighlight;
class RolloverBadges;
class RolloverFilters;
class RolloverPrompts;
class RolloverTip;
class SSet;
class ZrGiDrawable;

class ZrRolloverHighlightingEngine
{
public:
    explicit ZrRolloverHighlightingEngine(ZrApDocument* document);
    ~ZrRolloverHighlightingEngine();
    ZrRolloverHighlightingEngine(const ZrRolloverHighlightingEngine&) = delete;
    ZrRolloverHighlightingEngine& operator=(const ZrRolloverHighlightingEngine&) = delete;

    ZrApDocument* document() const { return m_document; }

    // Pixels of the drawing window, y up; keys as messages tell them (zr::KeyFlag).
    void onMouseMove(unsigned keyFlags, ZrPoint<int> pixel);
    void pictureHasMoved();                // under the pointer, which stays
    void onMouseLeave();                   // it is somewhere else, or over something that lies on the drawing
    bool onLButtonDown(unsigned keyFlags); // true: it chose between objects, and is no click for others
    void onButtonDown(unsigned keyFlags);
    void onButtonUp(unsigned keyFlags);
    bool onKeyDown(unsigned key, unsigned keyFlags); // true: nobody else gets the key
    void onKeyUp(unsigned key, unsigned keyFlags);
    bool isCycling() const; // between several objects; keys choose
    bool endCycling();      // with what is shown. False: nobody chose between objects
    void commandStarts(const wchar_t* name);
    void commandEnds(const wchar_t* name);

    bool isAskedForObjects() const; // the command that runs takes several

    void kindOfPartsHasChanged(); // SUBOBJSELECTIONMODE, or Ctrl

    bool isOn() const;                          // it may search now
    void resetState();                          // nothing stands out any more, and nothing is about to
    void setEnabledByApplication(bool enabled); // also in commands that don't ask for objects

    // Somebody else changes how it looks, or it ends.
    void dehighlightIfMatch(ZrDbObjectId object);
    void dehighlightIfMatch(const ZrGiDrawable* transient);
    bool isHighlightedForRollover(const ZrDbFullSubentPath& path) const;
    const std::vector<ZrString>& tip() const;              // lines; empty: there is none
    bool isRollovering() const { return m_isRollovering; } // what is highlighted now is so for the pointer
    void setIsRollovering(bool on) { m_isRollovering = on; }

    // What the user chose among several; the button counts as pressed again.
    void pick(const ZrRolloverEntityChain& chain, ZrPoint<int> pixel, unsigned keyFlags);

private:
    enum Timer { Search, Change, Tip, timerCount };
    using Chains = std::vector<ZrRolloverEntityChain>;

    void start(Timer timer);
    void stop(Timer timer);
    static bool timerIsDue(void* document, unsigned long long id);

    bool highlights() const; // users want to see it
    bool usesParts() const;
    bool isCyclingOn() const;
    void tipIsDue();
    void hideTip();
    void tellBadges();
    void stepToNext(); // of several objects under the pointer
    int queryFlags() const;
    std::optional<ZrGePoint3d> placeUnderPointer() const;
    void searchSoon();
    void search();
    bool searchTransients();
    Chains filtered(const SSet& found) const;
    void offer(Chains found);
    void changeIsDue();

    void show();
    void hide();
    ZrRolloverEntityChain shownHere() const; // null: nothing, or it was found elsewhere
    void mark(const ZrRolloverEntityChain& chain);
    bool isSelected(const ZrRolloverEntityChain& chain) const;
    void setTransient(ZrGiDrawable* transient, long long marker);

    ZrApDocument* const m_document;
    PointerHighlight& m_shared; // with those who don't know the engine
    std::unique_ptr<RolloverPrompts> m_prompts;
    std::unique_ptr<RolloverFilters> m_filters;
    std::unique_ptr<RolloverBadges> m_badges;
    std::unique_ptr<OverlapSelectionMgr> m_cycle;
    std::unique_ptr<RolloverTip> m_tip;

    std::array<unsigned long long, timerCount> m_timers{}; // 0: doesn't run
    ZrPoint<int> m_pixel{-1, -1}, m_searched{-1, -1};      // where the pointer is, and was at the last search
    unsigned m_keyFlags = 0;
    bool m_isEnabled = false, m_isRollovering = false;

    // The first is what a pick would take; others come with it.
    Chains m_candidates;                 // that the last search has found
    Chains m_highlighted;                // that were there when something was shown
    std::vector<MarkedPath> m_marked;    // what was really marked of them
    ZrGiDrawable* m_transient = nullptr; // it lies over the drawing, and knows by itself how it stands out
    long long m_marker = 0;
};

ZrRolloverHighlightingEngine* currentRollover();                        // null without a document
ZrRolloverHighlightingEngine* rolloverOf(const ZrApDocument* document); // null: it isn't open

void zredRolloverDehighlightIfMatch(const ZrDbObjectId& id, bool flush); // flush: on the screen too
