// Who clicks on a line within a block has picked the block, though he sees a line.
#pragma once

#include "runtime/ZrDbObjectId.h"

unsigned unlessBlock(ZrDbObjectId picked, unsigned refusal); // else the message that tells how it comes apart
