// The small picture beside the pointer that tells what the next click will do: the most important one of
// those that commands have added. One for each document.
#pragma once

#include <vector>

#include "cursor/cursor_badges.h"
#include "transients/text_and_pictures.h"
#include "transients/transient_calls.h"

// What a command adds. With CURSORBADGE 1 users see only some of them.
namespace BadgePriority
{
inline constexpr int Annotation = 0, Constraint = 1, Selection = 2, Part = 3, Measuring = 5, Preview = 6,
                     Layer = 7, Cycling = 8, Editing = 9, Problem = 10, View = 11;
}

class ZrSupplementalCursorBadge
{
public:
    ZrSupplementalCursorBadge();

    // The image stays the caller's, who removes it before it ends. False: it is there already, or the user
    // doesn't want it.
    bool setBadgeImage(const ZrGiImageBGRA32* image, int priority, bool checkEnabled);
    bool removeBadgeImage(const ZrGiImageBGRA32* image); // false: a filter wants to keep it
    const ZrGiImageBGRA32* currentBadgeImage() const;    // null: none is shown
    int highestPriorityBadge() const;
    bool isEmpty() const { return m_badges.empty(); }

    bool draw(int x, int y); // beside that pixel of the drawing window, y up. False: there is nothing to show
    void firstDraw();        // where the pointer is
    void hide();             // until the next time
    void reset();            // with the cursor; the offset is 0 again

    void setOffset(int x, int y); // pixels further away from the pointer
    void getOffset(int& x, int& y) const;

private:
    struct CursorInfo {
        const ZrGiImageBGRA32* image;
        int priority;
    };
    std::vector<CursorInfo> m_badges, m_filtered;
    ZrDcTransparentImage m_picture;
    ZrTransientReplacer m_place{ZrTransientReplacer::kFollows}; // ends before the picture
    int m_offsetX = 0, m_offsetY = 0;
    int m_x = -1, m_y = -1; // the pointer; -1: it has never been here
};

ZrSupplementalCursorBadge* currentCursorBadge(); // null without a document

// May hold back badges of some priorities, and keep them when they are removed: it answers false then.
using CursorImageFilter = bool (*)(unsigned priority, bool removing);
bool registerSupplementalCursorImageFilterCallBack(CursorImageFilter filter); // false: there is none now

// For commands and programs.
bool zredAddSupplementalCursorImage(const ZrGiImageBGRA32* image, int priority, bool checkEnabled = true);
bool zredRemoveSupplementalCursorImage(const ZrGiImageBGRA32* image);

CursorBadge badgeOfTurning(); // as angles go in the drawing

// A badge for as long as a command runs.
class CursorBadgeScope
{
public:
    CursorBadgeScope(CursorBadge badge, int priority);
    ~CursorBadgeScope();
    CursorBadgeScope(const CursorBadgeScope&) = delete;
    CursorBadgeScope& operator=(const CursorBadgeScope&) = delete;

private:
    const ZrGiImageBGRA32* const m_image;
};
