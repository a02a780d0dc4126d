// Objects describe their data once, to a filer; the kind of filer decides what becomes of it: a drawing file,
// an undo record, a copy, a list of what the object refers to.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <vector>

#include "database/field_versions.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrCmColor;
class ZrString;

class ZrDbDwgFiler
{
public:
    enum FilerType : int {
        kFile = 0,
        kCopy = 1,
        kUndo = 2,
        kTranslation = 3,
        kSize = 4,
        kPointerIds = 7,
        kHardReferences = 8
    };

    virtual ~ZrDbDwgFiler();
    ZrDbDwgFiler(const ZrDbDwgFiler&) = delete;
    ZrDbDwgFiler& operator=(const ZrDbDwgFiler&) = delete;

    virtual int filerType() const = 0;
    virtual int dwgVersion() const; // of the drawing that is written or read
    // Whether the object that is read has what `level`, its class or one above, writes since this version.
    bool hasFields(const ZrRxClass* level, int version) const
    {
        return !m_otherFields || hadFields(level, version);
    }
    void setOtherFields(const zr::FieldVersions* versions) { m_otherFields = versions; } // null: those of now

    // The first error stays. From then on reads give zeros and writes do nothing, so one test at the end
    // does.
    Zorv::ErrorStatus filerStatus() const { return m_status; }
    void setFilerStatus(Zorv::ErrorStatus status);

    // References. Who owns an object hard can't do without it; a hard pointer keeps its object from purge.
    virtual void writeHardOwnershipId(ZrDbObjectId id) { writeId(id); }
    virtual void writeSoftOwnershipId(ZrDbObjectId id) { writeId(id); }
    virtual void writeHardPointerId(ZrDbObjectId id) { writeId(id); }
    virtual void writeSoftPointerId(ZrDbObjectId id) { writeId(id); }
    ZrDbObjectId readHardOwnershipId() { return readId(); }
    ZrDbObjectId readSoftOwnershipId() { return readId(); }
    ZrDbObjectId readHardPointerId() { return readId(); }
    ZrDbObjectId readSoftPointerId() { return readId(); }

    void writeBytes(const void* bytes, std::size_t size)
    {
        if (size == 0 || (size > room() && !makeRoom(size)))
            return;
        std::memcpy(m_next, bytes, size);
        m_next += size;
    }
    void readBytes(void* bytes, std::size_t size)
    {
        if (size == 0)
            return; // there may be no place for it either
        if (size > room() && !makeRoom(size)) {
            std::memset(bytes, 0, size);
            return;
        }
        std::memcpy(bytes, m_next, size);
        m_next += size;
    }
    std::size_t bytesLeft() const { return room(); } // to read: check counts against it before allocating

    void writeByte(std::uint8_t value) { writeBytes(&value, 1); }
    std::uint8_t readByte() { return readRaw<std::uint8_t>(); }
    void writeBool(bool value) { writeByte(value); }
    bool readBool() { return readByte() != 0; }
    void writeReal(double value) { writeBytes(&value, sizeof value); }
    double readReal() { return readNumbers<double>(); }
    void writePoint(const ZrGePoint3d& p) { writeBytes(&p, sizeof p); }
    ZrGePoint3d readPoint() { return readNumbers<ZrGePoint3d>(); }
    void writeVector(const ZrGeVector3d& v) { writeBytes(&v, sizeof v); }
    ZrGeVector3d readVector() { return readNumbers<ZrGeVector3d>(); }
    void writePoint2d(ZrGePoint2d p) { writeBytes(&p, sizeof p); }
    ZrGePoint2d readPoint2d() { return readNumbers<ZrGePoint2d>(); }
    // Real numbers, points or vectors, one behind the other.
    template <class T> void readAll(std::vector<T>& values)
    {
        readBytes(values.data(), values.size() * sizeof(T));
        if (m_takesOnlyFinite && !std::ranges::all_of(values, isFinite<T>)) {
            setFilerStatus(Zorv::eUnreadable);
            std::ranges::fill(values, T());
        }
    }

    // Whole numbers: small ones take one byte.
    void writeUInt(std::uint64_t value)
    {
        for (; value >= 0x80; value >>= 7)
            writeByte(static_cast<std::uint8_t>(value | 0x80));
        writeByte(static_cast<std::uint8_t>(value));
    }
    std::uint64_t readUInt();
    void writeInt(std::int64_t value)
    {
        writeUInt(static_cast<std::uint64_t>(value) << 1 ^ static_cast<std::uint64_t>(value >> 63));
    }
    std::int64_t readInt()
    {
        const std::uint64_t value = readUInt();
        return static_cast<std::int64_t>(value >> 1 ^ (~(value & 1) + 1));
    }
    void writeText(const ZrString& text);
    ZrString readText();
    void writeColor(const ZrCmColor& color);
    ZrCmColor readColor();

protected:
    ZrDbDwgFiler() = default;

    virtual void writeId(ZrDbObjectId id) = 0;
    virtual ZrDbObjectId readId() = 0;
    // Room for so many bytes from m_next on, to write or to read. False: there is none.
    virtual bool makeRoom(std::size_t size) = 0;

    std::size_t room() const { return static_cast<std::size_t>(m_end - m_next); }

    // From then on infinite numbers, and those that are none, are errors.
    void takeOnlyFinite() { m_takesOnlyFinite = true; }

    unsigned char* m_next = nullptr;
    unsigned char* m_end = nullptr;

private:
    template <class T> T readRaw()
    {
        T value;
        readBytes(&value, sizeof value);
        return value;
    }
    template <class T> T readNumbers()
    {
        const T value = readRaw<T>();
        if (!m_takesOnlyFinite || isFinite(value))
            return value;
        setFilerStatus(Zorv::eUnreadable);
        return T();
    }
    template <class T> static bool isFinite(const T& value)
    {
        double sum = 0;
        for (const double number : std::bit_cast<std::array<double, sizeof(T) / sizeof(double)>>(value))
            sum += number * 0;
        return sum == 0;
    }
    bool hadFields(const ZrRxClass* level, int version) const;

    const zr::FieldVersions* m_otherFields = nullptr;
    Zorv::ErrorStatus m_status = Zorv::eOk;
    bool m_takesOnlyFinite = false;
};

// Base of filers that only want to know to what an object refers. Values go nowhere, nothing can be read.
class ZrDbOwnerFiler : public ZrDbDwgFiler
{
protected:
    void writeId(ZrDbObjectId) override {}
    ZrDbObjectId readId() override { return {}; }
    bool makeRoom(std::size_t size) override;

private:
    unsigned char m_scratch[256];
};
