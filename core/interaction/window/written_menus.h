// Menus that users write for places of the program, in the file "zorv.menus" of the support path:
//   *OBJECT_UCS_ICON            the place; its items follow
//   &World, ^C^C_UCS;_W;        what is shown, and the macro that it sends
//   --                          a line between items
//   &Others, >PM_UIM_7777       opens another menu of the file
#pragma once

#include <vector>

#include "runtime/ZrString.h"

struct WrittenItem {
    ZrString text; // empty: a line
    ZrString macro;
    ZrString menu; // that it opens; empty: none
};

std::vector<WrittenItem> writtenMenu(const ZrString& name); // empty: there is none
