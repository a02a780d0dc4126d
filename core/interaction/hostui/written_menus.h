// The menus of the program, as they stand in files "zorv.menus" of the support folders: what comes with the
// program, then an office's, then the user's own. "resources/support/zorv.menus" tells how they are written.
// Files beside drawings are never read: a stranger's would run what it likes.
#pragma once

#include <map>
#include <vector>

#include "runtime/ZrString.h"

struct WrittenItem {
    ZrString text;  // empty: a line. May hold expressions, and "&" before the letter that chooses it
    ZrString macro; // as the input engine reads it
    ZrString menu;  // that it opens; empty: none
};

class WrittenMenus
{
public:
    WrittenMenus(); // as the files are now: who writes at one sees at once what has become of it

    const std::vector<WrittenItem>& of(const ZrString& place) const; // empty: there is none

private:
    using Menus = std::map<ZrString, std::vector<WrittenItem>>;
    static void read(const ZrString& path, Menus& menus);
    void takeIn(Menus&& menus);

    Menus m_menus; // by place in capitals
};

struct ShownItem {
    ZrString text; // with "&"
    bool isPossible = true, isTicked = false;
};
ShownItem shownNow(const WrittenItem& item);
// For commands that sometimes have nothing to do.
bool greyUnless(const wchar_t* command, bool (*hasSomethingToDo)());

// What the user would type for a macro, as far as that goes without him: "ZOOM E". Empty: nothing to type.
ZrString typedFor(const ZrString& macro);

// As if the user chose it now. What is picked stays so for the command, unless another one has to be
// cancelled.
void runMacro(const ZrString& macro);
