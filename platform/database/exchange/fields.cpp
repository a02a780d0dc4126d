/*
 * Splits the groups of an object into its parts and turns values into groups and back. A reader
 * first lets findParts() set the bounds of the fields; find(), fields() and what builds on them
 * look only between these. The rest are helpers for both directions: names of records, colours,
 * knots, bytes, and lists of typed values, which writeList and readList carry over item by item.
 */
#include "database/exchange/fields.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/field_versions.h"
#include "database/ZrDbSymbolTable.h"
#include "runtime/resbuf.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

const Group* ObjectGroups::find(int code) const
{
    // The code is compared before the mark ends the search, so that the mark itself can be found.
    // embedded() depends on this.
    for (std::size_t i = body; i < bodyEnd; ++i)
        if (groups[i].code == code)
            return &groups[i];
        else if (groups[i].code == embeddedObjectCode)
            break;
    return nullptr;
}

bool ObjectGroups::isOurs() const
{
    return std::ranges::any_of(
        fields(), [](const Group& each) { return each.code == 100 && each.text.starts_with("ZrDb"); });
}

std::optional<ObjectGroups> ObjectGroups::embedded() const
{
    const Group* const mark = find(embeddedObjectCode);
    if (!mark)
        return {};
    ObjectGroups inner;
    // The mark takes the first place, where an object has its type, so the fields begin at 1 as
    // usual. Handle and owner stay 0.
    inner.groups.assign(mark, groups.data() + bodyEnd);
    inner.bodyEnd = inner.groups.size();
    inner.isBinary = isBinary;
    inner.angleUnit = angleUnit;
    return inner;
}

// Handle and owner; lists in braces name who watches it and its dictionary.
void ObjectGroups::findParts()
{
    handle = owner = extensionDictionary = 0;
    reactors.clear();
    // The first group is the type and must be there. The size stands for "no field found yet".
    std::size_t i = 1, firstField = groups.size();
    bool isAttached = false;
    for (; i < groups.size() && groups[i].code != 100; ++i) {
        const Group& group = groups[i];
        const auto named = static_cast<std::uint64_t>(group.integer);
        // A text with a brace opens a list, and the next 102 without one closes it. In 102 "{...",
        // 330 A, 102 "}", 330 B, A is a reactor and B the owner.
        if (group.code == 102)
            isAttached = group.text.starts_with('{');
        else if (group.code == 5 || group.code == 105)
            handle = named;
        else if (group.code == 330 && !isAttached)
            owner = named;
        else if (group.code == 330)
            reactors.push_back(named);
        else if (group.code == 360 && isAttached)
            extensionDictionary = named;
        else if (!isAttached) // programs write layers and colours before the first class, too
            firstField = std::min(firstField, i);
    }
    const bool hasFields = firstField < groups.size() || i < groups.size();
    // With the type, 5, 8 and 100 the fields begin at 2, so that the layer before the class name
    // isn't lost. When there is only a handle or an owner, they begin right after the type.
    body = hasFields ? std::min(firstField, i) : 1; // old files have no class names
    // What programs attach begins with their name. Records may hold such values themselves, before it.
    const auto attached = std::ranges::find(groups.begin() + static_cast<std::ptrdiff_t>(body), groups.end(),
                                            1001, &Group::code);
    // Without a 1001 this is the number of groups.
    bodyEnd = static_cast<std::size_t>(attached - groups.begin());
}

bool FieldWriter::writes(ZrDbObjectId id) const
{
    return !id.isErased() && (leftOut.empty() || !leftOut.contains(id));
}

void FieldWriter::put(int code, ZrDbObjectId id)
{
    if (writes(id))
        out.handle(code, static_cast<ZrDbStub*>(id)->handle);
}

void FieldWriter::begin(const ZrRxClass* part)
{
    // A list is known by its angle unit alone: a writer with another one than degrees puts no
    // class names.
    if (!isList())
        out.text(100, toUtf8(part->name()));
}

void FieldWriter::putName(int code, ZrDbObjectId record)
{
    // Null, erased ones and objects that are no symbol table records write nothing.
    ZrDbStub* const stub = record;
    if (!stub || stub->isErased())
        return;
    if (const auto* const named = ZrDbSymbolTableRecord::cast(stub->slowObject()))
        put(code, named->getName());
}

ZrDbObjectId FieldReader::getName(int code, SymbolKind kind) const
{
    ZrString name;
    // An empty name must not reach the finder, which may make a record for a name it doesn't know.
    return get(code, name) && !name.empty() ? finder.byName(kind, name) : nullptr;
}

// Colours

void writeColor(GroupWriter& out, const ZrCmColor& color, int further)
{
    // The index is written even beside a true colour, for readers that know only group 62.
    out.integer(62 + further, color.colorIndex());
    if (color.isByRGB())
        out.integer(420 + further, color.getRGB());
    if (color.hasNames())
        out.text(430 + further, color.dictionaryKey());
}

ZrCmColor readColor(const FieldReader& from, const ZrCmColor& usual, int further)
{
    // Groups that are missing leave the usual colour as it is.
    ZrCmColor color = usual;
    if (short index = 0; from.get(62 + further, index))
        color.setColorIndex(static_cast<short>(std::abs(index))); // negative in layers that are off
    // This comes after the index because files have both, and the true colour is the more exact
    // one. 0xFF8000 gives 255, 128 and 0.
    if (unsigned rgb = 0; from.get(420 + further, rgb))
        color.setRGB(static_cast<std::uint8_t>(rgb >> 16), static_cast<std::uint8_t>(rgb >> 8),
                     static_cast<std::uint8_t>(rgb));
    if (ZrString names; from.get(430 + further, names)) {
        // The text is split at the first "$": "Book$Red" gives "Book" and "Red". Without one it is
        // ignored.
        const std::size_t separator = names.find(L'$');
        if (separator != ZrString::npos)
            color.setNames(names.substr(0, separator), names.substr(separator + 1));
    }
    return color;
}

std::vector<double> inOrder(std::vector<double> knots)
{
    // Each knot is compared with the one before it as already raised, so a single pass is enough:
    // 0, 1, 0.9999, 0.9998, 2 becomes 0, 1, 1, 1, 2.
    for (std::size_t i = 1; i < knots.size(); ++i)
        knots[i] = std::max(knots[i], knots[i - 1]);
    return knots;
}

// Lists

void writeItem(GroupWriter& out, const resbuf& item)
{
    const int code = item.restype;
    switch (zrutValueKind(code)) {
    case ValueKind::Real: return out.real(code, item.value.realValue);
    case ValueKind::Point:
        return out.point(
            code, ZrGePoint3d(item.value.pointValue[0], item.value.pointValue[1], item.value.pointValue[2]));
    case ValueKind::Short: return out.integer(code, item.value.shortValue);
    case ValueKind::Long: return out.integer(code, item.value.longValue);
    case ValueKind::Int64: return out.integer(code, item.value.int64Value);
    case ValueKind::Text: return out.text(code, ZrString(item.value.stringValue));
    case ValueKind::Name: {
        const auto* const stub = reinterpret_cast<const ZrDbStub*>(item.value.nameValue[0]);
        // A reference to nothing or to an erased object is written as handle 0, so that the list
        // keeps its item.
        return out.handle(code, stub && !stub->isErased() ? stub->handle : 0);
    }
    case ValueKind::Bytes:
        return out.bytes(code, {reinterpret_cast<const unsigned char*>(item.value.binaryValue.bytes),
                                static_cast<std::size_t>(item.value.binaryValue.length)});
    case ValueKind::None: return;
    }
}

void writeList(GroupWriter& out, const resbuf* list)
{
    for (const resbuf* item = list; item; item = item->next)
        writeItem(out, *item);
}

static int hexDigit(char c)
{
    // Any other character counts as 0, so broken digits don't stop the reading.
    return c >= '0' && c <= '9'   ? c - '0'
           : c >= 'A' && c <= 'F' ? c - 'A' + 10
           : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                  : 0;
}

void appendBytes(const ObjectGroups& from, const Group& group, std::string& bytes)
{
    // Groups of binary files hold the bytes themselves, those of text files two digits for each.
    if (from.isBinary) {
        bytes += group.text;
        return;
    }
    // "1F" gives 1 << 4 | 15 = 31. A single digit left at the end is dropped.
    for (std::size_t i = 0; i + 1 < group.text.size(); i += 2)
        bytes += static_cast<char>(hexDigit(group.text[i]) << 4 | hexDigit(group.text[i + 1]));
}

std::string bytesOf(const ObjectGroups& from)
{
    // Long data are spread over several groups 310, so their order in the file is the order of the
    // bytes.
    std::string bytes;
    for (const Group& group : from.fields())
        if (group.code == 310)
            appendBytes(from, group, bytes);
    return bytes;
}

int newestFields(const ZrRxClass* aClass)
{
    int sum = 0;
    // Raising any one version raises the sum, so a change in a class above shows as well: versions
    // 2 and 1 give 3.
    for (const FieldVersion& each : fieldVersions(aClass))
        sum += each.version;
    return sum;
}

resbuf* readList(const ObjectGroups& from, std::span<const Group> groups, ObjectFinder& finder)
{
    resbuf* list = nullptr;
    // Points to the link that the next item goes into, first to the list itself. Items are thus
    // added at the end without a search for it.
    resbuf** end = &list;
    for (std::size_t i = 0; i < groups.size(); ++i) {
        const Group& group = groups[i];
        const ValueKind kind = zrutValueKind(group.code);
        // Codes without a kind of value get no item, and the list goes on with the next group.
        if (kind == ValueKind::None)
            continue;
        zds_u_val value{};
        switch (kind) {
        case ValueKind::Real: value.realValue = group.real; break;
        case ValueKind::Point:
            value.pointValue[0] = group.real;
            // The other axes follow as code + 10 and code + 20, and are used up here: 10, 20, 30
            // become one item with code 10. When one is missing, the rest stays 0 and the group
            // there starts an item of its own.
            for (int axis = 1;
                 axis < 3 && i + 1 < groups.size() && groups[i + 1].code == group.code + 10 * axis; ++axis)
                value.pointValue[axis] = groups[++i].real;
            break;
        case ValueKind::Short: value.shortValue = static_cast<short>(group.integer); break;
        case ValueKind::Long: value.longValue = static_cast<std::int32_t>(group.integer); break;
        case ValueKind::Int64: value.int64Value = group.integer; break;
        case ValueKind::Text: value.stringValue = strsave(decoded(group.text)); break;
        case ValueKind::Name:
            zrdbGetZdsName(value.nameValue, finder.byHandle(static_cast<std::uint64_t>(group.integer)));
            break;
        case ValueKind::Bytes: {
            std::string bytes;
            appendBytes(from, group, bytes);
            // The length is a short, so it ends at 32767. The extra byte keeps the request above
            // zero for an empty group.
            value.binaryValue = {static_cast<short>(std::min<std::size_t>(bytes.size(), 32767)),
                                 static_cast<char*>(std::malloc(bytes.size() + 1))};
            std::memcpy(value.binaryValue.bytes, bytes.data(), bytes.size());
            break;
        }
        case ValueKind::None: break;
        }
        *end = zrutNewRb(group.code);
        (*end)->value = value;
        end = &(*end)->next;
    }
    return list;
}

} // namespace zr
