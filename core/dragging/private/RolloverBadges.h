// Small pictures beside the pointer that tell more about the object under it.
#pragma once

#include <vector>

#include "viewaids/cursor_badges.h"

class ZrRolloverEntityChain;

class RolloverBadges
{
public:
    // Those that it has, and what a click on it would do. Null: none.
    void tellAbout(const ZrRolloverEntityChain* chain, bool isSelected);
    void setErasing(bool erasing) { m_isErasing = erasing; } // ERASE asks for objects

private:
    void show(std::vector<CursorBadge> wanted);

    std::vector<CursorBadge> m_shown;
    bool m_isErasing = false;
};
