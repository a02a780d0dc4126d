/*
 * Turns references between objects into small numbers and back, and writes header values by the
 * type they hold. writeId and handleFrom are inverses and must change together. Both count from
 * the handle given to setOwnHandle, which has to be set before an object's references are written
 * or read.
 */
#include "database/file/object_filer.h"

#include "database/ZrDbImpDatabase.h"

namespace zr
{

void ObjectFiler::writeId(ZrDbObjectId id)
{
    const ZrDbStub* const stub = id;
    if (!stub || stub->isErased() || stub->database() != &m_database) {
        writeUInt(0);
        return;
    }
    const auto distance = static_cast<std::int64_t>(stub->handle - m_handle);
    // The sign goes to the lowest bit, so that short distances make small numbers both ways, and 1
    // is added to keep 0 for null. With own handle 100, 103 becomes 7, 98 becomes 4, and 100
    // itself 1.
    writeUInt((static_cast<std::uint64_t>(distance) << 1 ^ static_cast<std::uint64_t>(distance >> 63)) + 1);
}

// With own 100, the value 4 gives 3, half of which is 1; the odd bit inverts that to -2, and the
// result is 98.
std::uint64_t ObjectFiler::handleFrom(std::uint64_t value, std::uint64_t own)
{
    return value == 0 ? 0 : own + ((value - 1) >> 1 ^ (~((value - 1) & 1) + 1));
}

ZrDbObjectId ObjectFiler::readId()
{
    const std::uint64_t handle = handleFrom(readUInt(), m_handle);
    return handle ? m_database.find(handle) : nullptr;
}

namespace
{

void write(ZrDbDwgFiler& filer, const ZrString& text)
{
    filer.writeText(text);
}
void write(ZrDbDwgFiler& filer, const ZrCmColor& color)
{
    filer.writeColor(color);
}
void write(ZrDbDwgFiler& filer, const ZrDbObjectId& id)
{
    filer.writeHardPointerId(id);
}
// Takes the types without an overload above and writes their bytes as they lie in memory, so it
// suits plain values alone.
template <class T> void write(ZrDbDwgFiler& filer, const T& plain)
{
    filer.writeBytes(&plain, sizeof plain);
}

void read(ZrDbDwgFiler& filer, ZrString& text)
{
    text = filer.readText();
}
void read(ZrDbDwgFiler& filer, ZrCmColor& color)
{
    color = filer.readColor();
}
void read(ZrDbDwgFiler& filer, ZrDbObjectId& id)
{
    id = filer.readHardPointerId();
}
// A bool must not be filled from raw bytes: anything but 0 or 1 in it would be undefined.
void read(ZrDbDwgFiler& filer, bool& value)
{
    value = filer.readBool();
}
template <class T> void read(ZrDbDwgFiler& filer, T& plain)
{
    filer.readBytes(&plain, sizeof plain);
}

} // namespace

void writeValue(ZrDbDwgFiler& filer, const ZrDbHeaderValue& value)
{
    std::visit([&](const auto& plain) { write(filer, plain); }, value);
}

// The value must already hold the right alternative, since that decides what is read; the stream
// doesn't name it.
void readValue(ZrDbDwgFiler& filer, ZrDbHeaderValue& value)
{
    std::visit([&](auto& plain) { read(filer, plain); }, value);
}

} // namespace zr
