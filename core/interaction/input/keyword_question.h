// A question that is answered with one of its keywords.
#pragma once

#include "runtime/ZrString.h"

// Both by the numbers of their messages. The place of the keyword, from 1, or a UDStatus.
int askKeyword(unsigned question, unsigned keywords);
int askKeyword(const ZrString& question, unsigned keywords);
