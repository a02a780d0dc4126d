// Frames round selected groups (GROUPDISPLAYMODE 2), and where their one grip stands.
#pragma once

#include <vector>

#include "database/ZrDbExtents.h"
#include "database/ZrDbObject.h"
#include "transients/ZrTransient.h"

using GroupBoxes = std::vector<ZrDbExtents>; // of its members

GroupBoxes boxesOf(const ZrDbObjectIdArray& members);
// What is seen of them in the current viewport, in display coordinates.
ZrDbExtents seenBox(const GroupBoxes& boxes);

class GroupFrames : public ZrTransient
{
public:
    void show(std::vector<GroupBoxes> groups); // in place of those before
    void hide();

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    std::vector<GroupBoxes> m_groups;
    bool m_isShown = false;
};
