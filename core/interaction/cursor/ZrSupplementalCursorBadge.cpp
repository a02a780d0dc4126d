/*
 * Keeps the badges that commands add for a document and draws the one with the highest priority
 * beside the pointer. Adding and removing change the lists first and then call firstDraw(), which
 * draws at the pixel that the last draw() has stored. A filter, shared by all documents, can
 * divert a new badge into a second list that is never drawn. Badges are told apart by the address
 * of their image, so the same pointer has to be passed to add and to remove one.
 */
#include "cursor/ZrSupplementalCursorBadge.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "cursor/ZrCursor.h"
#include "display/display_services.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
CursorImageFilter filter = nullptr;

// CURSORBADGE 1 leaves away what only says which command runs.
bool isBadgeImageEnabled(int priority)
{
    // Priorities below 2 and above 11 pass with any setting. With CURSORBADGE 1, priority 2 is
    // refused and 3 passes.
    constexpr int onlyUseful = 1, firstOptional = 2, lastOptional = 11;
    constexpr int useful[] = {3, 4, 7, 8, 10};
    return getSysVarInt(L"CURSORBADGE") != onlyUseful || priority < firstOptional ||
           priority > lastOptional || std::ranges::find(useful, priority) != std::end(useful);
}
} // namespace

ZrSupplementalCursorBadge::ZrSupplementalCursorBadge()
{
    constexpr int besidePointer = 127;
    currentTransients(); // made before the badge, they end after it
    m_place.setPlace(kTransientFeedback, besidePointer);
}

bool ZrSupplementalCursorBadge::setBadgeImage(const ZrGiImageBGRA32* image, int priority, bool checkEnabled)
{
    if (!image || (checkEnabled && !isBadgeImageEnabled(priority)))
        return false;
    // A badge that the filter holds back is remembered in m_filtered, but the caller gets false
    // and nothing is redrawn.
    const bool isAccepted = !filter || filter(static_cast<unsigned>(priority), false);
    std::vector<CursorInfo>& badges = isAccepted ? m_badges : m_filtered;
    const auto known = std::ranges::find(badges, image, &CursorInfo::image);
    // An image stands in a list only once. Another priority replaces the old one in place, without
    // moving the entry to the end; the same priority changes nothing and gives false.
    if (known == badges.end())
        badges.push_back({image, priority});
    else if (std::exchange(known->priority, priority) == priority)
        return false;
    return isAccepted;
}

bool ZrSupplementalCursorBadge::removeBadgeImage(const ZrGiImageBGRA32* image)
{
    const auto heldBack = std::ranges::find(m_filtered, image, &CursorInfo::image);
    // An image that isn't held back goes without asking the filter, and an unknown one gives true
    // as well.
    if (filter && heldBack != m_filtered.end()) {
        const int priority = heldBack->priority;
        m_filtered.erase(heldBack);
        if (!filter(static_cast<unsigned>(priority), true))
            return false;
    }
    std::erase_if(m_badges, [=](const CursorInfo& each) { return each.image == image; });
    if (m_badges.empty())
        m_place.reset();
    return true;
}

// That of the highest priority; among equals the last one.
const ZrGiImageBGRA32* ZrSupplementalCursorBadge::currentBadgeImage() const
{
    const CursorInfo* best = nullptr;
    // Starting from 0 shuts out negative priorities. With 2, 7 and 7 the third badge wins.
    for (const CursorInfo& each : m_badges)
        if (each.priority >= (best ? best->priority : 0))
            best = &each;
    return best ? best->image : nullptr;
}

int ZrSupplementalCursorBadge::highestPriorityBadge() const
{
    int highest = 0;
    for (const CursorInfo& each : m_badges)
        highest = std::max(highest, each.priority);
    return highest;
}

bool ZrSupplementalCursorBadge::draw(int x, int y)
{
    // Kept even if there is nothing to show, so that firstDraw() can place a badge that is added
    // later.
    m_x = x;
    m_y = y;
    const ZrGiImageBGRA32* const image = currentBadgeImage();
    const ZrViewport* const viewport = GetCurVP();
    if (!image || !viewport || x < 0 || y < 0)
        return false;
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    constexpr int ofTheSystem = 1, besideItsArrow = 3;
    const bool hasArrow = getSysVarInt(L"CURSORTYPE") == ofTheSystem;
    // The fraction is dropped: PICKBOX 3 at a scale of 1.5 gives 1 + 4 = 5 pixels.
    const int away =
        1 + static_cast<int>(zredGetDpiScalingValue() * static_cast<float>(getSysVarInt(L"PICKBOX")));
    // Window pixels become pixels of the viewport. With x 150, left 100, away 5 and no offset the
    // picture goes to 55; beside the system's arrow it goes to 58, whatever the offset is.
    m_picture.setTransparentImage(
        image,
        ZrGePoint2d(x - left + away + (hasArrow ? besideItsArrow : m_offsetX),
                    y - bottom + away + (hasArrow ? besideItsArrow : m_offsetY) + double(image->height())));
    m_place.updateEmployee(&m_picture);
    return true;
}

void ZrSupplementalCursorBadge::firstDraw()
{
    draw(m_x, m_y);
}

void ZrSupplementalCursorBadge::hide()
{
    m_place.reset();
}

void ZrSupplementalCursorBadge::reset()
{
    if (ZrCursor* const cursor = currentCursor())
        cursor->clear();
    setOffset(0, 0);
}

void ZrSupplementalCursorBadge::setOffset(int x, int y)
{
    m_offsetX = x;
    m_offsetY = y;
}

void ZrSupplementalCursorBadge::getOffset(int& x, int& y) const
{
    x = m_offsetX;
    y = m_offsetY;
}

ZrSupplementalCursorBadge* currentCursorBadge()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<ZrSupplementalCursorBadge>() : nullptr;
}

bool registerSupplementalCursorImageFilterCallBack(CursorImageFilter wanted)
{
    filter = wanted;
    return filter;
}

bool zredAddSupplementalCursorImage(const ZrGiImageBGRA32* image, int priority, bool checkEnabled)
{
    ZrSupplementalCursorBadge* const badge = currentCursorBadge();
    if (!badge || !badge->setBadgeImage(image, priority, checkEnabled))
        return false;
    badge->firstDraw();
    return true;
}

bool zredRemoveSupplementalCursorImage(const ZrGiImageBGRA32* image)
{
    ZrSupplementalCursorBadge* const badge = currentCursorBadge();
    if (!badge || !image)
        return false;
    // If the filter refuses, the cursor is cleared and the offset is 0 again, but the call still
    // gives true. firstDraw() then shows the best badge that is left.
    if (!badge->removeBadgeImage(image))
        badge->reset();
    badge->firstDraw();
    return true;
}

CursorBadge badgeOfTurning()
{
    return getSysVarInt(L"ANGDIR") == 1 ? CursorBadge::TurnClockwise : CursorBadge::TurnCounterclockwise;
}

CursorBadgeScope::CursorBadgeScope(CursorBadge badge, int priority)
    : m_image(ZrSymbolLibrary::cursorBadge(badge))
{
    zredAddSupplementalCursorImage(m_image, priority);
}

CursorBadgeScope::~CursorBadgeScope()
{
    zredRemoveSupplementalCursorImage(m_image);
}
