#include <string>

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "gi/colour.h"
#include "runtime/utf8.h"
#include "runtime/ZrString.h"

ZrDbDwgFiler::~ZrDbDwgFiler() = default;

int ZrDbDwgFiler::dwgVersion() const
{
    return 33;
}

void ZrDbDwgFiler::setFilerStatus(Zorv::ErrorStatus status)
{
    if (m_status == Zorv::eOk)
        m_status = status;
    if (m_status != Zorv::eOk)
        m_end = m_next; // nothing more goes in or out
}

std::uint64_t ZrDbDwgFiler::readUInt()
{
    std::uint64_t value = 0;
    for (int shift = 0; shift < 64; shift += 7) {
        const std::uint8_t byte = readByte();
        value |= static_cast<std::uint64_t>(byte & 0x7F) << shift;
        if (!(byte & 0x80))
            return value;
    }
    setFilerStatus(Zorv::eUnreadable);
    return 0;
}

void ZrDbDwgFiler::writeText(const ZrString& text)
{
    const std::string bytes = zr::toUtf8(text);
    writeUInt(bytes.size());
    writeBytes(bytes.data(), bytes.size());
}

ZrString ZrDbDwgFiler::readText()
{
    const std::uint64_t size = readUInt();
    if (size > room() && !makeRoom(size)) {
        setFilerStatus(Zorv::eUnreadable);
        return {};
    }
    std::string bytes(size, '\0');
    readBytes(bytes.data(), size);
    return zr::fromUtf8(bytes);
}

void ZrDbDwgFiler::writeColor(const ZrCmColor& color)
{
    // The lowest bit says whether names follow: hardly any colour has them.
    writeUInt(std::uint64_t{color.getRGBM()} << 1 | color.hasNames());
    if (color.hasNames()) {
        writeText(color.bookName());
        writeText(color.colorName());
    }
}

ZrCmColor ZrDbDwgFiler::readColor()
{
    const std::uint64_t word = readUInt();
    ZrCmColor color;
    color.setRGBM(static_cast<std::uint32_t>(word >> 1));
    if (word & 1) {
        const ZrString book = readText();
        color.setNames(book, readText());
    }
    return color;
}

bool ZrDbOwnerFiler::makeRoom(std::size_t size)
{
    m_next = m_scratch;
    m_end = m_scratch + sizeof m_scratch;
    return size <= sizeof m_scratch;
}

std::unique_ptr<ZrDbDwgUndoFiler> ZrDbDwgUndoFiler::make_unique()
{
    return std::make_unique<ZrDbDwgUndoFiler>();
}

void ZrDbDwgUndoFiler::beginWriting()
{
    m_reading = false;
    m_next = m_bytes.data();
    m_end = m_next + m_bytes.size();
}

void ZrDbDwgUndoFiler::beginReading(const unsigned char* bytes, std::size_t size)
{
    m_reading = true;
    m_next = const_cast<unsigned char*>(bytes);
    m_end = m_next + size;
}

std::span<const unsigned char> ZrDbDwgUndoFiler::readSpan(std::size_t size)
{
    if (size > room() && !makeRoom(size))
        return {};
    const std::span<const unsigned char> bytes(m_next, size);
    m_next += size;
    return bytes;
}

ZrDbObjectId ZrDbDwgUndoFiler::readId()
{
    ZrDbStub* stub = nullptr;
    readBytes(&stub, sizeof stub);
    return stub;
}

bool ZrDbDwgUndoFiler::makeRoom(std::size_t more)
{
    if (m_reading || filerStatus() != Zorv::eOk) {
        setFilerStatus(Zorv::eEndOfFile);
        return false;
    }
    const std::size_t used = size();
    m_bytes.resize((used + more) * 2 + 256);
    m_next = m_bytes.data() + used;
    m_end = m_bytes.data() + m_bytes.size();
    return true;
}
