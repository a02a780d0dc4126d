// What all requests for input have in common.
#pragma once

#include "runtime/ZrString.h"

bool mayAsk();                                        // else ERRNO tells why not
ZrString takeKeywords();                              // that zredInitGet has set for this request
int listAnswer(int status, const ZrString& keywords); // of a UDStatus; keeps what was typed for zredGetInput
