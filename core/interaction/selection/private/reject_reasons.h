#pragma once

#include <span>

#include "selection/ZrRejEntHandler.h"

struct RejectReason {
    int bit; // RejectBit
    bool (*accepts)(const RejInfo& candidate);
    unsigned one = 0, many = 0, each = 0; // messages; 0: silent
};
std::span<const RejectReason> rejectReasons();
const RejectReason* rejectReason(int index); // of its bit in the mask; null: nobody asks for that any more
