// What a command tells constrained objects about a drag that they follow.
#pragma once

#include "runtime/ZrRxObject.h"

enum ZrEdDragContext : int {
    kDragOther = 0,
    kDragJig = 1,
    kDragGripStretch = 2,
    kDragGripMove = 3,
    kDragRotate = 4,
    kDragScale = 5,
    kDragMirror = 6,
    kDragMoveCopy = 7,
    kDragBetweenDocuments = 8,
    kDragSelection = 9
};

namespace AssocDragFlag
{
inline constexpr unsigned long NeverFollow = 1; // the objects lie where the user wants them; constraints go
inline constexpr unsigned long MayRelax = 8;    // constraints may give way to the drag
inline constexpr unsigned long Turns = 32;
} // namespace AssocDragFlag

class AssocDraggerParams : public ZrRxObject
{
    ZR_RX_MEMBERS(AssocDraggerParams)

public:
    void setAssocDraggerFlags(unsigned long flags) { m_flags = flags; }
    unsigned long assocDraggerFlags() const { return m_flags; }
    void setAssocDraggerContext(ZrEdDragContext context) { m_context = context; }
    ZrEdDragContext assocDraggerContext() const { return m_context; }

private:
    unsigned long m_flags = 0; // AssocDragFlag
    ZrEdDragContext m_context = kDragOther;
};
