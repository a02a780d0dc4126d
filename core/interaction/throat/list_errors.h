// Why a request about selections failed; users read it as ERRNO.
#pragma once

#include "runtime/resbuf.h"
#include "variables/asymb.h"

enum class SetError : short {
    ForeignName = 2,
    TooManySets = 3,
    NoSuchSet = 4,
    NoEntity = 5,
    NothingToTransform = 17,
    SequenceEnd = 32,
    LockedLayer = 35,
    Viewport = 54,
    NoValue = 72,
    UnevenMatrix = 82,
    InvalidSymbol = 83,
    NotAList = 84,
    NobodyToAsk = 85,
    CommandIsRunning = 92,
    ModuleNotLoaded = 93,
    ModuleNotUnloaded = 94
};

inline int failed(SetError error)
{
    ol_errno = static_cast<short>(error);
    return ListStatus::Error;
}

inline int listStatus(bool isDone)
{
    return isDone ? ListStatus::Normal : ListStatus::Error;
}
