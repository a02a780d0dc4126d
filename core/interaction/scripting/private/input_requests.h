// What all requests for input have in common.
#pragma once

#include "requests/request_bits.h"
#include "runtime/ZrString.h"

bool mayAsk(); // else ERRNO tells why not
// What zredInitGet has set for the next request.
struct PendingRequest {
    unsigned control = InputControl::AllowNull | InputControl::ThreeDimensionalPoint;
    unsigned extended = InputExtended::OfApplication;
    bool isDashed = false;
    ZrString keywords;
};
PendingRequest beginRequest();                        // the user sees the drawing as the program has left it
int listAnswer(int status, const ZrString& keywords); // of a UDStatus; keeps what was typed for zredGetInput
