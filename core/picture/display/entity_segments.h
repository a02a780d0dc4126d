// Between entities and what the display keeps of them. The key under which an entity is drawn is its id.
#pragma once

#include <cstddef>
#include <cstdint>

#include "database/stub.h"

inline std::int64_t segmentKey(const ZrDbStub* entity)
{
    return reinterpret_cast<std::intptr_t>(entity);
}

// Null for whatever else is drawn under a number or an address of its own.
inline ZrDbStub* entityOfKey(std::int64_t key)
{
    const ZrDbObjectId id(reinterpret_cast<ZrDbStub*>(key));
    return id.isValid() ? static_cast<ZrDbStub*>(id) : nullptr;
}

// For who looks at thousands in turn: they lie all over the memory, and waiting for each takes longest.
inline void fetchEntity(std::int64_t key)
{
    __builtin_prefetch(reinterpret_cast<const void*>(key));
    __builtin_prefetch(reinterpret_cast<const void*>(key + std::int64_t{offsetof(ZrDbStub, owner)}));
}

// 0: nothing of it is drawn.
inline std::uint64_t segmentOf(const ZrDbStub* entity)
{
    return entity && !entity->isErased() ? static_cast<std::uint64_t>(entity->actual()->segment()) : 0;
}
