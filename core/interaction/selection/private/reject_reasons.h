#pragma once

#include <span>

#include "selection/ZrRejEntHandler.h"

struct RejectReason {
    int bit;          // RejectBit
    unsigned message; // 0: silent
    bool (*accepts)(const RejInfo& candidate);
};
std::span<const RejectReason> rejectReasons();
const RejectReason* rejectReason(int index); // of its bit in the mask; null: nobody asks for that any more
