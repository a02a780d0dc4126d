// Small pictures beside the pointer that tell more about the object under it.
#pragma once

#include <optional>
#include <vector>

#include "cursor/cursor_badges.h"

class ZrRolloverEntityChain;

class RolloverBadges
{
public:
    // What is true of it, and what a click on it would do. Null: there is none.
    void tellAbout(const ZrRolloverEntityChain* chain, bool isSelected);
    // Which kind of parts a click picks, as long as it picks them.
    void tellAboutParts(bool isControlHeld);
    // From the next time on.
    void setErasing(bool erasing) { m_isErasing = erasing; }                 // ERASE asks for objects
    void setOverlapping(bool overlapping) { m_isOverlapping = overlapping; } // there are several

private:
    void show(std::vector<CursorBadge> wanted);

    std::vector<CursorBadge> m_shown;
    std::optional<CursorBadge> m_parts;
    bool m_isErasing = false, m_isOverlapping = false;
};
