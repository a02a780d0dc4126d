// What each command does, in one line, and what it is good for. Menus, help and lists of names share it.
#pragma once

#include "base/Notice.h"
#include <vector>

#include "runtime/ZrString.h"

struct DescribedCommand {
    ZrString name, does;
};
struct CommandsForPurpose {
    ZrString title;
    std::vector<DescribedCommand> commands; // by name
};

ZrString whatCommandDoes(const ZrString& name); // "LAYER" and "-LAYER" do the same; empty: nothing is known
std::vector<CommandsForPurpose> commandsByPurpose(); // in the order in which people need them
// Other words that people use for a command: "DELETE" for ERASE.
ZrString otherNamesOf(const ZrString& command);
// What no command does at once: under which names people look for it, and how it is done.
std::vector<DescribedCommand> waysWithoutCommand();
// The same for one name: for "RECTANGLE". Empty: nothing is known.
ZrString howToDoWithout(const ZrString& name);

extern Notice<const wchar_t*> helpIsWanted; // for a command; null: for what the user is doing now
