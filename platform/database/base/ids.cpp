// Ids, stubs and handles.
#include <atomic>
#include <cwchar>

#include "database/presence.h"
#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/ZrString.h"

bool ZrDbObjectId::isValid() const
{
    // The address is passed on as a plain number, so the pointer isn't followed here.
    return zr::StubStore::isStub(reinterpret_cast<std::uintptr_t>(m_stub));
}
// Running counts of the changes noted. Relaxed order is enough to lose no increment, but it
// doesn't make other data written by another thread visible.
static std::atomic<unsigned> presence{0}, references{0};

unsigned zr::presenceChanges()
{
    return presence.load(std::memory_order_relaxed);
}

void zr::notePresenceChange()
{
    presence.fetch_add(1, std::memory_order_relaxed);
}

unsigned zr::referenceChanges()
{
    return references.load(std::memory_order_relaxed);
}

void zr::noteReferenceChange()
{
    references.fetch_add(1, std::memory_order_relaxed);
}

bool ZrDbObjectId::isErased() const
{
    // A null id counts as erased, here and in isEffectivelyErased().
    return !m_stub || m_stub->isErased();
}

bool ZrDbObjectId::isEffectivelyErased() const
{
    // Climbs from owner to owner and reports true as soon as one is erased. The second pointer
    // moves up at every other step, so in a ring the first catches up with it. If A and B own each
    // other, starting from A, they meet at B on the third step and the answer is true.
    const ZrDbStub* behind =
        m_stub; // damaged files let objects own one another in a ring, and nobody else them
    bool follows = false;
    for (const ZrDbStub* stub = m_stub; stub; follows = !follows) {
        if (stub->isErased())
            return true;
        // The way goes through actual() because in a stub that forwards, owner holds the stub it
        // is redirected to, as convertToRedirectedId() shows.
        stub = stub->actual()->owner;
        behind = follows ? behind->actual()->owner : behind;
        if (stub == behind)
            return true;
    }
    return !m_stub;
}

ZrDbDatabase* ZrDbObjectId::database() const
{
    // Taken from the stub itself, even if it forwards, whereas objectClass() asks the database of
    // the actual stub.
    return m_stub ? m_stub->database()->database() : nullptr;
}
ZrDbHandle ZrDbObjectId::handle() const
{
    return ZrDbHandle(m_stub ? m_stub->handle : 0);
}

ZrRxClass* ZrDbObjectId::objectClass() const
{
    return m_stub ? m_stub->actual()->database()->classAt(m_stub->actual()->classIndex) : nullptr;
}

bool ZrDbObjectId::convertToRedirectedId()
{
    // Follows one redirection per call. On false the id is unchanged, so a caller can repeat the
    // call until then.
    if (!m_stub || !(m_stub->flags & ZrDbStubFlag::Forwards))
        return false;
    m_stub = m_stub->owner;
    return true;
}

ZrDbImpDatabase* ZrDbStub::database() const
{
    return zr::StubStore::databaseOf(this);
}

bool ZrDbStub::getIrec(irec& record) const
{
    const ZrDbStubGraphics* const g = actual()->graphics;
    // Without graphics the record is left as it was.
    if (!g)
        return false;
    record = {g->place, g->segment, static_cast<std::int32_t>(g->layer),
              static_cast<std::uint8_t>(g->irecFlags)};
    return true;
}

bool ZrDbStub::setIrec(const irec& record)
{
    ZrDbStubGraphics* const g = actual()->graphics;
    if (!g)
        return false;
    g->place = record.place;
    g->segment = record.segment;
    g->layer = record.layer;
    g->irecFlags = record.flags;
    // The flag for several layers is kept in both sets of flags, so it must be set or cleared here
    // too, while the other bits of g->flags stay.
    g->flags = record.flags & IrecFlag::SeveralLayers ? g->flags | ZrDbStubGraphics::severalLayers
                                                      : g->flags & ~ZrDbStubGraphics::severalLayers;
    return true;
}

bool ZrDbStub::getExtents(iestruc& extents) const
{
    const ZrDbStubGraphics* const g = actual()->graphics;
    if (g)
        extents = g->extents;
    // The extents may have been overwritten even when the answer is false: that happens if there
    // are graphics but their extents aren't known.
    return g && extents.isKnown();
}

bool ZrDbStub::setExtents(const iestruc& extents)
{
    ZrDbStubGraphics* const g = actual()->graphics;
    if (g)
        g->extents = extents;
    return g;
}

bool ZrDbStub::vpVis() const
{
    return actual()->owner == static_cast<ZrDbStub*>(database()->sheetInUse());
}

ZrDbObject* ZrDbStub::slowObject()
{
    ZrDbStub* const stub = actual();
    // An object still in the file is built on first demand, before its pointer is read.
    if (stub->flags & ZrDbStubFlag::InFile)
        stub->database()->buildFromFile(stub);
    return stub->objectInMemory();
}

bool ZrDbStub::canBeOpenedForRead() const
{
    const ZrDbStub* const stub = actual();
    // Loaded is tested before the object is touched. A stub that isn't loaded can be opened; a
    // loaded object is refused only if it is enabled for writing but not for reading.
    return !(stub->flags & (ZrDbStubFlag::Gone | ZrDbStubFlag::Undone)) &&
           (!(stub->flags & ZrDbStubFlag::Loaded) || stub->object->isReadEnabled() ||
            !stub->object->isWriteEnabled());
}

// Handles

static std::uint64_t fromHex(const wchar_t* text)
{
    // Null or empty text gives 0, the same as text that can't be read.
    std::uint64_t value = 0;
    int digits = 0;
    for (; text && *text; ++text, ++digits) {
        const wchar_t c = *text;
        const int digit = c >= L'0' && c <= L'9'   ? c - L'0'
                          : c >= L'A' && c <= L'F' ? c - L'A' + 10
                          : c >= L'a' && c <= L'f' ? c - L'a' + 10
                                                   : -1;
        // A 17th digit wouldn't fit in 64 bits, so longer text is refused as a whole, even if it
        // begins with zeros.
        if (digit < 0 || digits == 16)
            return 0;
        // Each digit moves the earlier ones up by four bits: "1F" gives 1, then 16 + 15 = 31.
        value = value << 4 | static_cast<std::uint64_t>(digit);
    }
    return value;
}

ZrDbHandle::ZrDbHandle(const wchar_t* hex) : m_value(fromHex(hex)) {}

ZrDbHandle::ZrDbHandle(const unsigned char (&old)[8])
{
    // The highest byte comes first: bytes ending in 1, 2 after zeros give 258. Comparing the
    // numbers thus orders handles as their bytes would.
    for (const unsigned char byte : old)
        m_value = m_value << 8 | byte;
}

void ZrDbHandle::copyToOldType(unsigned char (&old)[8]) const
{
    for (int i = 0; i < 8; ++i)
        old[i] = static_cast<unsigned char>(m_value >> (56 - 8 * i));
}

void ZrDbHandle::writeHex(wchar_t* buffer) const
{
    const ZrString text = toString();
    // The buffer must have room for 17 characters, as 64 bits take up to 16 hex digits and the
    // terminator is copied too.
    std::wmemcpy(buffer, text.c_str(), text.size() + 1);
}

ZrString ZrDbHandle::toString() const
{
    return ZrString::format(L"%X", m_value);
}

void handasc(const unsigned char (&old)[8], wchar_t* hex)
{
    const ZrString text = ZrDbHandle(old).toString();
    std::wmemcpy(hex, text.c_str(), text.size() + 1);
}

bool aschand(const wchar_t* hex, unsigned char (&old)[8])
{
    const ZrDbHandle handle(hex);
    // The bytes are written even on failure, as zeros then. The text "0" also returns false, since
    // it can't be told from bad text.
    handle.copyToOldType(old);
    return !handle.isNull();
}

int cmphandle(const unsigned char (&a)[8], const unsigned char (&b)[8])
{
    const auto order = ZrDbHandle(a) <=> ZrDbHandle(b);
    return order < 0 ? -1 : order > 0;
}

bool isnulhnd(const unsigned char (&old)[8])
{
    return ZrDbHandle(old).isNull();
}
void clrhandle(unsigned char (&old)[8])
{
    ZrDbHandle().copyToOldType(old);
}
