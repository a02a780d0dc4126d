// The mode text of a selection request.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

struct SelectionMode {
    ZrString methods; // capitals: "W", "CP"; with a sign: the ways that are offered, "+.W"
    ZrString options; // letters of the options of the prompt
    bool hasOptions = false;

    bool asksTheUser() const { return hasOptions || methods.starts_with(L"+") || methods.starts_with(L"-"); }
    bool has(wchar_t option) const { return options.find(option) != ZrString::npos; }
    ZrString waysLeftOut() const; // letters for ZrEntitySelectorPrompts::modeString
};
std::optional<SelectionMode> readSelectionMode(const wchar_t* text);
