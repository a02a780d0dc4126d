// What is said of a pick that a command can't use.
#pragma once

#include "application/FailureText.h"
#include "runtime/ZrDbObjectId.h"

struct EntityPick;

void refuseEmptyPick(const EntityPick& pick); // silent where the user has heard why

// Who clicks on a line of a block, a region or a multiline has picked all of it, though he sees a line.
FailureText unlessCompound(ZrDbObjectId picked,
                           FailureText refusal); // else what tells how it comes apart
