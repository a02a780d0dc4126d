// Walks the objects of the current drawing: first the model, then the sheet, each in drawing order. It holds
// the one object that old interfaces call the current one, open for reading.
#pragma once

#include <memory>

#include "base/forward.h"
#include "database/stub.h"

// Where the walk stands: an object, the place behind one, or the beginning of a space.
class ScanPosition
{
public:
    constexpr ScanPosition() = default; // the beginning of the drawing
    static ScanPosition at(ZrDbStub* entity) { return {entity, Kind::At}; }
    static ScanPosition after(ZrDbStub* entity) { return {entity, Kind::After}; }

    constexpr bool operator==(const ScanPosition&) const = default;

private:
    friend class ZrScandr;
    enum class Kind { Start, At, After };
    constexpr ScanPosition(ZrDbStub* entity, Kind kind) : m_entity(entity), m_kind(kind) {}

    ZrDbStub* m_entity = nullptr;
    Kind m_kind = Kind::Start;
};

class ZrScandr
{
public:
    ZrScandr();
    ~ZrScandr();
    ZrScandr(const ZrScandr&) = delete;
    ZrScandr& operator=(const ZrScandr&) = delete;

    void initScandr();
    void termScandr();

    // Positions
    void scandr();  // the first object
    void bscandr(); // behind the last one
    ScanPosition sposn() const;
    void sseek(ScanPosition position);

    // Steps. The read object becomes the current one; 1: there is none.
    int nxtdr();
    int randdr(ZrDbStub* entity);
    ZrDbStub* inxtdr1(); // without opening it; null at the end
    ZrDbStub* binxtdr(); // the one before

    // The order in which objects were made, over both spaces. Null: the first one, and at the end, where
    // `ol_errno` tells which end (ScanEnd).
    static ZrDbStub* entnext(ZrDbStub* entity);
    static ZrDbStub* eidlast(); // the newest one; the sheet's own viewport doesn't count

    // The current object
    ZrDbEntity* currentEntity() const { return m_record.entity; }
    ZrDbStub* currentEntityId() const;
    short typeCode() const { return m_record.typeCode; }
    bool isAtSequenceEnd() const; // of those that belong to another one
    bool ifreadcur(ZrDbStub* entity);
    void closeCurrentEntity();
    // One that is in no drawing; `owned`: deleted when another one takes its place.
    void makeNonDBEntityCurrent(ZrDbEntity* entity, bool owned);
    void clearNonDBCurrentEntity();

private:
    friend class SavedScan;
    void makeCurrent(ZrDbEntity* entity);

    struct {
        ZrDbEntity* entity = nullptr;
        short typeCode = 0;
    } m_record; // the current object
    std::unique_ptr<ZrDbEntity> m_ownEntity;
    bool m_isInDrawing = false; // the current object has to be closed
    ZrDbStub* m_next = nullptr;
    bool m_isPositioned = false;
};

namespace ScanEnd
{
inline constexpr short Drawing = 8;
inline constexpr short Block = 9;
inline constexpr short NoBlock = 102; // the object lies in none
} // namespace ScanEnd

// A walk inside another one leaves that where it was.
class SavedScan
{
public:
    SavedScan();
    ~SavedScan();
    SavedScan(const SavedScan&) = delete;
    SavedScan& operator=(const SavedScan&) = delete;

private:
    ZrScandr& m_scanner;
    ZrDbStub* m_current;
    ScanPosition m_position;
};

ZrScandr& currentScandr(); // of the current document

// The same for the current document.
void scandr();
int nxtdr();
int randdr(ZrDbStub* entity);
ZrDbStub* entnext(ZrDbStub* entity);
ZrDbStub* eidlast();
