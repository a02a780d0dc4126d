// Object snaps that modules add: a kind of place with a name and a figure, and for each class of entities who
// finds its places.
#pragma once

#include <vector>

#include "gi/ZrGiDrawable.h"
#include "runtime/ZrArray.h"

class ZrDbEntity;
struct ZrGeMatrix3d;
struct ZrGePoint3d;

// Drawn where a place was found. The mode owns it.
class ZrGiGlyph : public ZrGiDrawable
{
public:
    virtual Zorv::ErrorStatus setLocation(const ZrGePoint3d& place) = 0; // display coordinates
};

class ZrDbCustomOsnapMode
{
public:
    virtual const wchar_t* localModeString() const = 0;
    virtual const wchar_t* globalModeString() const = 0;
    virtual const ZrRxClass* entityOsnapClass() const = 0; // of ZrDbCustomOsnapInfo
    virtual ZrGiGlyph* glyph() const = 0;                  // null: none
    virtual const wchar_t* tooltipString() const = 0;
    virtual ~ZrDbCustomOsnapMode() = default;
};

// Attached to classes of entities, under the mode's class.
class ZrDbCustomOsnapInfo : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbCustomOsnapInfo)

public:
    // The points are world coordinates, or those of the block that the entity stands in.
    virtual Zorv::ErrorStatus getOsnapInfo(ZrDbEntity* entity, long long marker, const ZrGePoint3d& pick,
                                           const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                           ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds) = 0;
};

// Which modes there are, and which run. It owns none.
class ZrDbCustomOsnapManager
{
public:
    using Modes = std::vector<ZrDbCustomOsnapMode*>;

    Zorv::ErrorStatus addCustomOsnapMode(ZrDbCustomOsnapMode* mode); // eDuplicateRecord: its name is taken
    Zorv::ErrorStatus removeCustomOsnapMode(ZrDbCustomOsnapMode* mode);
    ZrDbCustomOsnapMode* findOsnapMode(const wchar_t* name) const; // either name; null: none has it
    Zorv::ErrorStatus activateOsnapMode(const wchar_t* name, bool on);
    bool isActive(const wchar_t* name) const;
    const Modes& activeOsnapModes() const { return m_active; }

private:
    Modes m_modes, m_active;
};

ZrDbCustomOsnapManager* zrdbCustomOsnapManager();
