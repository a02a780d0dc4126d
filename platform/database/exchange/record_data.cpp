/*
 * Translates between the fields of layers, text styles and hatches and the extended data in which
 * other programs keep them. When a record is read, readOthersData walks the runs behind its body,
 * one for each program, and sets the fields it recognizes, while dropOthersData takes runs out of
 * the raw groups. When it is written, writeRecordData goes the other way: it takes the object's
 * remaining data, leaves out runs that a field replaces, and appends new ones from the present
 * values. The packing in the write functions must therefore match the unpacking in the readers.
 */
#include "database/exchange/record_data.h"

#include <algorithm>
#include <utility>

#include "database/classic_lists.h"
#include "database/exchange/kinds/viewport_fields.h"
#include "database/exchange/scales/annotative_marks.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "runtime/utf8.h"

namespace zr
{
namespace
{

constexpr int programCode = 1001, textCode = 1000, numberCode = 1071;
// The programs that such lists belong to begin with letters of their own.
constexpr const char *ofTransparency = "CmTransparency", *ofDescription = "LayerStandard",
                     *ofBackground = "HATCHBACKGROUNDCOLOR";

namespace FontBit
{
constexpr std::int64_t Bold = 1 << 25, Italic = 1 << 24, charsetAt = 8, Pitch = 0x0F, Family = 0xF0;
}

// Calls take once for each program with its name and the groups behind it, up to the next 1001.
// The group at bodyEnd is taken for a name without a look at its code. With 1001 A, 1071 5, 1001
// B, it calls take for A with one group and for B with none, so take must expect empty data.
template <class Take> void forEachProgram(const FieldReader& f, const Take& take)
{
    const std::span<const Group> all = std::span(f.from.groups).subspan(f.from.bodyEnd);
    for (std::size_t first = 0, next = 0; first < all.size(); first = next) {
        for (next = first + 1; next < all.size() && all[next].code != programCode;)
            ++next;
        take(all[first].text, all.subspan(first + 1, next - first - 1));
    }
}

// The shape alone decides, not the program's name: exactly one text and one number, as writeFont
// puts them.
bool isFont(std::span<const Group> data)
{
    return data.size() == 2 && data[0].code == textCode && data[1].code == numberCode;
}

bool isFont(const resbuf* data) // behind the program's name
{
    return data && data->restype == textCode && data->next && data->next->restype == numberCode &&
           !data->next->next;
}

void writeTransparency(GroupWriter& out, const ZrDbLayerTableRecord& layer)
{
    const ZrCmTransparency transparency = layer.transparency();
    // Layers that are opaque, or whose transparency isn't an alpha, get no run. As writeRecordData
    // has left out the old one by then, no outdated value remains.
    if (!transparency.isByAlpha() || transparency.isOpaque())
        return;
    out.text(programCode, std::string("Zr") + ofTransparency);
    out.integer(numberCode, transparency.word());
}

void writeFont(GroupWriter& out, const ZrDbTextStyleTableRecord& style)
{
    ZrString typeface;
    bool bold = false, italic = false;
    int charset = 0, pitch = 0, family = 0;
    style.font(typeface, bold, italic, charset, pitch, family);
    if (typeface.empty())
        return;
    out.text(programCode, "ZORV");
    out.text(textCode, typeface);
    // Everything goes into one number, each part masked so that it can't spill into its neighbour.
    // Bold with charset 1, pitch 2 and family 32 gives 33554432 + 256 + 2 + 32 = 33554722.
    out.integer(numberCode, (bold ? FontBit::Bold : 0) | (italic ? FontBit::Italic : 0) |
                                std::int64_t{charset & 0xFF} << FontBit::charsetAt |
                                (pitch & FontBit::Pitch) | (family & FontBit::Family));
}

// Data of programs that the drawing doesn't know are refused.
void writeBackground(GroupWriter& out, const ZrDbHatch& hatch)
{
    if (hatch.backgroundColor().isNone())
        return;
    const ZrDbObjectPointer<ZrDbSymbolTable> programs(hatch.database()->tableId(SymbolKind::Application));
    if (!programs || !programs->has(fromUtf8(ofBackground)))
        return;
    out.text(programCode, ofBackground);
    // The number is signed, the color's word isn't. A word such as 0x80000000 goes out as
    // -2147483648, and the cast in readOthersData brings the same bits back.
    out.integer(numberCode, static_cast<std::int32_t>(hatch.backgroundColor().getRGBM()));
}

// Puts the present description into the run that came with the layer, and keeps the rest of that
// run. The text is the second item behind the program's name, just where readOthersData looks for
// it; a run of another shape stays as it is.
void takeDescription(resbuf* data, const ZrDbLayerTableRecord& layer)
{
    if (data && data->next && data->next->restype == textCode)
        zrutUpdString(data->next->value.stringValue, layer.description());
}

} // namespace

void readOthersData(const FieldReader& f, ZrDbLayerTableRecord& layer)
{
    forEachProgram(f, [&](std::string_view program, std::span<const Group> data) {
        if (program.ends_with(ofTransparency) && !data.empty() && data[0].code == numberCode) {
            ZrCmTransparency transparency;
            transparency.setWord(static_cast<std::uint32_t>(data[0].integer));
            layer.setTransparency(transparency);
        } else if (program.ends_with(ofDescription) && data.size() > 1 && data[1].code == textCode) {
            layer.setDescription(decoded(data[1].text));
        }
    });
}

void readOthersData(const FieldReader& f, ZrDbTextStyleTableRecord& style)
{
    forEachProgram(f, [&](std::string_view, std::span<const Group> data) {
        if (!isFont(data) || data[0].text.empty())
            return;
        // Undoes the packing of writeFont: 33554722 gives bold, not italic, charset 1, pitch 2 and
        // family 32.
        const std::int64_t bits = data[1].integer;
        style.setFont(decoded(data[0].text), bits & FontBit::Bold, bits & FontBit::Italic,
                      static_cast<int>(bits >> FontBit::charsetAt & 0xFF),
                      static_cast<int>(bits & FontBit::Pitch), static_cast<int>(bits & FontBit::Family));
    });
}

void readOthersData(const FieldReader& f, ZrDbHatch& hatch)
{
    forEachProgram(f, [&](std::string_view program, std::span<const Group> data) {
        // Here the whole name must match, while a layer's programs are known by their endings.
        if (program != ofBackground || data.empty() || data[0].code != numberCode)
            return;
        ZrCmColor color;
        color.setRGBM(static_cast<std::uint32_t>(data[0].integer));
        hatch.setBackgroundColor(color);
    });
}

// A layer's description run stays, because writeRecordData only renews the text in such a run and
// never makes a new one.
void dropOthersData(ObjectGroups& record)
{
    std::vector<Group>& groups = record.groups;
    for (auto first = groups.begin() + static_cast<std::ptrdiff_t>(record.bodyEnd); first != groups.end();) {
        const auto next =
            std::find_if(first + 1, groups.end(), [](const Group& each) { return each.code == programCode; });
        const bool isField =
            (record.type() == "LAYER" && first->text.ends_with(ofTransparency)) ||
            (record.type() == "STYLE" && isFont({first + 1, next})) ||
            (record.type() == "VIEWPORT" && next - first > 1 && (first + 1)->text == oldViewMark);
        // Erasing invalidates the iterators behind it, so the walk goes on from what erase
        // returns, and the loop asks for the end anew each round.
        first = isField ? groups.erase(first, next) : next;
    }
}

void writeRecordData(GroupWriter& out, const ZrDbObject& record)
{
    const auto* const layer = ZrDbLayerTableRecord::cast(&record);
    const auto* const style = ZrDbTextStyleTableRecord::cast(&record);
    const auto* const hatch = ZrDbHatch::cast(&record);
    // From here the loop owns the chain and hands it over run by run to a ValueList of its own.
    resbuf* next = dataInFile(record, out, nullptr).release();
    while (next) {
        const ValueList one(next);
        resbuf* last = next;
        while (last->next && last->next->restype != programCode)
            last = last->next;
        // The run must be cut off before the tests below: isFont wants the list to end after two
        // items, and writeList would otherwise write the programs that follow as well.
        next = std::exchange(last->next, nullptr);
        const std::string program = toUtf8(one->value.stringValue);
        if ((layer && program.ends_with(ofTransparency)) || (style && isFont(one->next)) ||
            (hatch && program == ofBackground))
            continue;
        if (layer && program.ends_with(ofDescription))
            takeDescription(one->next, *layer);
        writeList(out, one.get());
    }
    // The new runs come after the loop, so a field that had no run before gets one too, and one
    // that had is not written twice.
    if (layer)
        writeTransparency(out, *layer);
    if (style)
        writeFont(out, *style);
    if (hatch)
        writeBackground(out, *hatch);
}

} // namespace zr
