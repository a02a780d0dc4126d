// A module's command that the next prompt runs without being asked.
#pragma once

#include "runtime/ZrString.h"

struct WizardAction {
    ZrString module, command;
};

WizardAction takeWizardAction();
