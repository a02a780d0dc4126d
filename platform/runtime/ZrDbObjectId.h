// An object of a drawing, named by its stub. Stubs never move and live as long as their drawing.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>

struct ZrDbStub;
class ZrDbDatabase;
class ZrDbHandle;
class ZrRxClass;

class ZrDbObjectId
{
public:
    static const ZrDbObjectId kNull;

    constexpr ZrDbObjectId() = default;
    constexpr ZrDbObjectId(ZrDbStub* stub) : m_stub(stub) {}
    constexpr operator ZrDbStub*() const { return m_stub; }

    constexpr bool isNull() const { return m_stub == nullptr; }
    constexpr std::strong_ordering operator<=>(const ZrDbObjectId&) const = default;
    constexpr bool operator==(const ZrDbObjectId&) const = default;

    // Defined by the database layer, which knows what a stub holds.
    bool isValid() const;
    bool isErased() const;
    bool isEffectivelyErased() const; // also when an owner is erased
    ZrDbDatabase* database() const;
    ZrDbHandle handle() const;
    ZrRxClass* objectClass() const; // without building the object
    bool convertToRedirectedId();

private:
    ZrDbStub* m_stub = nullptr;
};

inline constexpr ZrDbObjectId ZrDbObjectId::kNull{};

template <> struct std::hash<ZrDbObjectId> {
    std::size_t operator()(ZrDbObjectId id) const noexcept
    {
        return std::hash<const void*>()(static_cast<ZrDbStub*>(id));
    }
};
