// Between entities and what the display keeps of them. The key under which an entity is drawn is its id.
#pragma once

#include <cstdint>

#include "database/stub.h"

inline std::int64_t segmentKey(const ZrDbStub* entity)
{
    return reinterpret_cast<std::intptr_t>(entity);
}

// Null for the small numbers under which helpers draw.
inline ZrDbStub* entityOfKey(std::int64_t key)
{
    constexpr std::int64_t greatestNumber = 32768;
    return key > greatestNumber ? reinterpret_cast<ZrDbStub*>(key) : nullptr;
}

// 0: nothing of it is drawn.
inline std::uint64_t segmentOf(const ZrDbStub* entity)
{
    return entity && !entity->isErased() ? static_cast<std::uint64_t>(entity->actual()->segment()) : 0;
}
