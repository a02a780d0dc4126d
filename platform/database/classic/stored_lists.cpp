/*
 * Stores linked lists of typed values through a filer and builds them again. A stored list is its
 * count, followed by the group code and value of each item; the code decides through zrutValueKind
 * what form the value has, so it must come first. Reading errors stay in the filer's status, which
 * readList checks before each item and once more at the end.
 */
#include "database/classic/stored_lists.h"

#include <algorithm>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "runtime/ZrString.h"

namespace zr
{
namespace
{

ZrDbObjectId idOf(const zds_name& name)
{
    return reinterpret_cast<ZrDbStub*>(name[0]);
}

void writeName(ZrDbDwgFiler& filer, int code, ZrDbObjectId id)
{
    // 330 is written as a soft pointer, 350 as a soft owner, 360 as a hard owner; 340 and the
    // other codes of names are hard pointers.
    if (code >= 360 && code <= 369)
        filer.writeHardOwnershipId(id);
    else if (code >= 350 && code <= 359)
        filer.writeSoftOwnershipId(id);
    else if (code >= 330 && code <= 339)
        filer.writeSoftPointerId(id);
    else
        filer.writeHardPointerId(id);
}

void writeValue(ZrDbDwgFiler& filer, const resbuf& item)
{
    switch (zrutValueKind(item.restype)) {
    case ValueKind::Real: return filer.writeReal(item.value.realValue);
    case ValueKind::Point: return filer.writeBytes(item.value.pointValue, sizeof item.value.pointValue);
    case ValueKind::Short: return filer.writeInt(item.value.shortValue);
    case ValueKind::Long: return filer.writeInt(item.value.longValue);
    case ValueKind::Int64: return filer.writeInt(item.value.int64Value);
    case ValueKind::Text: return filer.writeText(item.value.stringValue);
    case ValueKind::Name: return writeName(filer, item.restype, idOf(item.value.nameValue));
    case ValueKind::Bytes: {
        // A negative length counts as 0. The size goes ahead of the bytes to tell the reader how
        // many follow.
        const auto size = static_cast<std::size_t>(std::max<short>(item.value.binaryValue.length, 0));
        filer.writeUInt(size);
        return filer.writeBytes(item.value.binaryValue.bytes, size);
    }
    case ValueKind::None: return;
    }
}

void readValue(ZrDbDwgFiler& filer, resbuf& item)
{
    switch (zrutValueKind(item.restype)) {
    case ValueKind::Real: item.value.realValue = filer.readReal(); break;
    case ValueKind::Point: filer.readBytes(item.value.pointValue, sizeof item.value.pointValue); break;
    case ValueKind::Short: item.value.shortValue = static_cast<short>(filer.readInt()); break;
    case ValueKind::Long: item.value.longValue = static_cast<std::int32_t>(filer.readInt()); break;
    case ValueKind::Int64: item.value.int64Value = filer.readInt(); break;
    case ValueKind::Text: item.value.stringValue = strsave(filer.readText()); break;
    case ValueKind::Name: {
        zrdbGetZdsName(item.value.nameValue, filer.readHardPointerId());
        break;
    }
    case ValueKind::Bytes: {
        // The largest short, since the item keeps its length in one.
        constexpr std::uint64_t most = 32767;
        const std::uint64_t size = filer.readUInt();
        // Checked before memory is requested, so a damaged size can't ask for more than the filer
        // still holds.
        if (size > filer.bytesLeft() || size > most)
            return filer.setFilerStatus(Zorv::eUnreadable);
        // The extra byte keeps the request above 0 when the value is empty.
        item.value.binaryValue = {static_cast<short>(size), static_cast<char*>(std::malloc(size + 1))};
        filer.readBytes(item.value.binaryValue.bytes, size);
        break;
    }
    case ValueKind::None: break;
    }
}

} // namespace

void writeList(ZrDbDwgFiler& filer, const resbuf* list)
{
    std::uint64_t count = 0;
    for (const resbuf* item = list; item; item = item->next)
        ++count;
    // Null is written as a count of 0.
    filer.writeUInt(count);
    for (const resbuf* item = list; item; item = item->next) {
        filer.writeInt(item->restype);
        writeValue(filer, *item);
    }
}

resbuf* readList(ZrDbDwgFiler& filer)
{
    resbuf* list = nullptr;
    // The link that receives the next item: first the list itself, then the next of the item just
    // read. This keeps the order without a special case for the first item.
    resbuf** end = &list;
    // However large a damaged count is, the loop ends once the filer reports a failure.
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        *end = zrutNewRb(static_cast<short>(filer.readInt()));
        readValue(filer, **end);
        end = &(*end)->next;
    }
    if (filer.filerStatus() == Zorv::eOk)
        return list;
    // Items read before the failure are released, so the caller gets a whole list or null.
    zrutRelRb(list);
    return nullptr;
}

std::vector<unsigned char> packedList(const resbuf* list)
{
    // No list gives no bytes at all, where writeList would store a count of 0.
    if (!list)
        return {};
    ZrDbDwgUndoFiler filer(ZrDbDwgFiler::kCopy);
    filer.beginWriting();
    writeList(filer, list);
    return {filer.data(), filer.data() + filer.size()};
}

} // namespace zr
