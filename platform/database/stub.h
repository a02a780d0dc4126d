// What an object id points to. A stub never moves and lives as long as its drawing, also when its object is
// erased. It knows enough to walk and draw a drawing whose objects still lie in the file. Use the functions:
// a stub may stand for another one.
#pragma once

#include <cstdint>

#include "runtime/ZrDbObjectId.h"

class ZrDbObject;
class ZrDbImpDatabase;

// The index record of an entity: its place in the spatial index, its segment on the display list.
struct irec {
    std::int64_t place;
    std::int64_t segment; // 0: not drawn
    std::int32_t layer;   // its number in the table
    std::uint8_t flags;   // IrecFlag
};

namespace IrecFlag
{
inline constexpr std::uint8_t SubEntity = 2;
inline constexpr std::uint8_t NeverRegenerated = 8;
inline constexpr std::uint8_t ManyVectors = 16; // more than 25
inline constexpr std::uint8_t SeveralLayers = 32;
} // namespace IrecFlag

// Extents in steps of the spatial index.
struct iestruc {
    std::uint32_t min[3], max[3]; // max[0] = notKnown: to be computed

    static constexpr std::uint32_t notKnown = 0xFFFFFFFF;
    bool isKnown() const { return max[0] != notKnown; }
    bool operator==(const iestruc&) const = default;
};

// One cache line; entities of spaces that are drawn have one.
struct ZrDbStubGraphics {
    std::int64_t segment = 0;
    std::int64_t place = 0;
    std::uint32_t flags = 0; // below
    std::uint32_t layer : 24 = 0;
    std::uint32_t irecFlags : 8 = 0; // IrecFlag
    iestruc extents{{}, {iestruc::notKnown, 0, 0}};

    static constexpr std::uint32_t sequence = 0x0FFFFFFF; // number in order of creation, over both spaces
    static constexpr std::uint32_t severalLayers = 1u << 30;
    static constexpr std::uint32_t subEntity = 1u << 31;
};

namespace ZrDbStubFlag
{
inline constexpr std::uint32_t Gone = 1u << 0;   // purged: it never comes back
inline constexpr std::uint32_t Undone = 1u << 1; // its creation was undone: nobody sees it
inline constexpr std::uint32_t Locked = 1u << 2; // a layer whose entities may not be changed
inline constexpr std::uint32_t Entity = 1u << 3;
inline constexpr std::uint32_t InFile = 1u << 4;  // its object still has to be built
inline constexpr std::uint32_t InSpace = 1u << 9; // linked into the list of its space
inline constexpr std::uint32_t Erased = 1u << 11;
inline constexpr std::uint32_t Loaded = 1u << 14;   // its object is in memory
inline constexpr std::uint32_t Forwards = 1u << 15; // another stub stands for it
inline constexpr std::uint32_t HasReactors = 1u << 16;
inline constexpr std::uint32_t HasXData = 1u << 17;
inline constexpr std::uint32_t HasScales = 1u << 18; // it looks different at each annotation scale
inline constexpr std::uint32_t Examine = 1u << 24;   // it has parts: look at it before passing on
inline constexpr std::uint32_t HasGraphics = 1u << 29;
} // namespace ZrDbStubFlag

struct ZrDbStub {
    std::uint32_t flags;
    std::uint32_t classIndex; // in the drawing's list of classes
    std::uint64_t handle;
    union {
        ZrDbObject* object; // with Loaded
        std::uint64_t run;  // with InFile: where it lies there
    };
    ZrDbStub* owner; // or, with Forwards, the stub that stands for this one
    ZrDbStubGraphics* graphics;
    ZrDbStub *next, *previous; // in the list of its space

    ZrDbStub* actual() { return flags & ZrDbStubFlag::Forwards ? owner : this; }
    const ZrDbStub* actual() const { return flags & ZrDbStubFlag::Forwards ? owner : this; }
    bool has(std::uint32_t flag) const { return actual()->flags & flag; }
    bool isErased() const { return has(ZrDbStubFlag::Erased | ZrDbStubFlag::Gone | ZrDbStubFlag::Undone); }

    ZrDbImpDatabase* database() const;

    bool getIrec(irec& record) const; // false: it has no graphics record
    bool setIrec(const irec& record);
    bool getExtents(iestruc& extents) const;
    bool setExtents(const iestruc& extents);
    std::int64_t segment() const { return graphics ? graphics->segment : 0; }
    std::uint32_t sequenceNumber() const
    {
        return graphics ? graphics->flags & ZrDbStubGraphics::sequence : 0;
    }
    bool vpVis() const; // it lies in paper space

    ZrDbObject* objectInMemory() const { return flags & ZrDbStubFlag::Loaded ? object : nullptr; }
    ZrDbObject* slowObject(); // builds it when it is still in the file; null when it can't be read
    bool canBeOpenedForRead() const;
};
