// What is said of a pick that a command can't use.
#pragma once

#include "runtime/ZrDbObjectId.h"

struct EntityPick;

void refuseEmptyPick(const EntityPick& pick); // silent where the user has heard why

// Who clicks on a line of a block or of a multiline has picked all of it, though he sees a line.
unsigned unlessCompound(ZrDbObjectId picked,
                        unsigned refusal); // else the message that tells how it comes apart
