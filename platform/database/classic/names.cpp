/*
 * Turns object ids into names of two words and back. The first word holds the stub's address, the
 * second a stamp computed from it, which is compared before the address is used again.
 */
#include "database/classic_names.h"

// Spreads each bit over the whole word. 0 stays 0: an empty name needs no stamp.
static std::int64_t stampOf(std::int64_t word)
{
    auto bits = static_cast<std::uint64_t>(word);
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
    return static_cast<std::int64_t>(bits ^ (bits >> 31));
}

void zrdbSetKey(zds_name& name)
{
    name[1] = stampOf(name[0]);
}

Zorv::ErrorStatus zrdbValKey(const zds_name& name)
{
    return name[1] == stampOf(name[0]) ? Zorv::eOk : Zorv::eStaleName;
}

Zorv::ErrorStatus zrdbGetZdsName(zds_name& name, ZrDbObjectId id)
{
    // A null id still fills the name, with 0 and its stamp 0, besides the answer eNullId.
    name[0] = reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(id));
    zrdbSetKey(name);
    return id.isNull() ? Zorv::eNullId : Zorv::eOk;
}

Zorv::ErrorStatus zrdbGetObjectId(ZrDbObjectId& id, const zds_name& name)
{
    // Cleared first, so that a stale name leaves a null id behind.
    id = nullptr;
    if (const auto status = zrdbValKey(name); status != Zorv::eOk)
        return status;
    id = reinterpret_cast<ZrDbStub*>(name[0]);
    return id.isNull() ? Zorv::eNullId : Zorv::eOk;
}
