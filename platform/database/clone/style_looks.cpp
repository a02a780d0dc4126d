/*
 * Tells which linetypes and styles of one drawing look different from those of the same name in
 * another. compare() starts from a pair, tries the cheap tests of lookAlike() first, and only then
 * writes both objects into byte streams that must be equal. Records met on the way are kept out of
 * the bytes and paired by position: namesakes go back into compare() and are told under their own
 * names, others must look alike. Names and pairs of blocks gather in the StyleComparison during
 * this recursion, and its set of compared originals ends it.
 */
#include "database/clone/style_looks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <span>
#include <tuple>
#include <utility>

#include "database/clone/filers.h"
#include "database/clone/part_looks.h"
#include "database/dimensions/own_values.h"
#include "database/drawing_units.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/stub.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/text/style_fonts.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "runtime/file_names.h"

namespace zr
{
namespace
{

// All that it holds, as the drawing of the copies knows it, apart from the records that it refers to.
class Contents : public TranslatingFiler
{
public:
    Contents(const ZrDbObject& object, const ZrDbIdMapping& map, const ZrDbImpDatabase& destination)
        : TranslatingFiler(map, destination, false)
    {
        // The name is written alone first to learn how many bytes it takes; looks() cuts that many
        // off the front. Objects that aren't symbol table records, such as multiline styles, keep
        // 0 and are compared whole.
        beginWriting();
        if (const auto* const record = ZrDbSymbolTableRecord::cast(&object)) {
            writeText(record->getName());
            m_nameEnd = size();
            beginWriting();
        }
        object.dwgOutFields(this);
    }
    bool operator==(const Contents& other) const { return std::ranges::equal(looks(), other.looks()); }

    std::vector<const ZrDbSymbolTableRecord*> records;

protected:
    // A referenced drawing knows them by its own names.
    void writeId(ZrDbObjectId id) override
    {
        // A null id has no record and goes to the base class, like ids of objects that aren't
        // symbol table records.
        ZrDbStub* const stub = id;
        const auto* const record = ZrDbSymbolTableRecord::cast(stub ? stub->slowObject() : nullptr);
        if (!record)
            return TranslatingFiler::writeId(id);
        records.push_back(record);
        // The same byte stands for whichever record is meant, so a reference to another record
        // doesn't make the streams differ. The records themselves have to be compared in addition,
        // by their place in the list.
        constexpr char mark = 0;
        writeBytes(&mark, sizeof mark);
    }

private:
    std::span<const unsigned char> looks() const { return std::span(data(), size()).subspan(m_nameEnd); }

    std::size_t m_nameEnd = 0; // records begin with theirs, which is another one in a reference
};

// 0: users don't call it by its name.
unsigned messageFor(const ZrDbObject& present)
{
    // The owner decides, not the class: an object counts if it lies directly in one of these
    // tables or dictionaries of its own drawing. Layers and blocks therefore give 0, and compare()
    // passes over them.
    const ZrDbDatabase& drawing = *present.database();
    const std::pair<ZrDbObjectId, unsigned> kinds[] = {
        {drawing.tableId(SymbolKind::Linetype), Message::LinetypeNamed},
        {drawing.tableId(SymbolKind::TextStyle), Message::TextStyleNamed},
        {drawing.tableId(SymbolKind::DimStyle), Message::DimStyleNamed},
        {drawing.mLStyleDictionaryId(), Message::MultilineStyleNamed},
        {drawing.tableStyleDictionaryId(), Message::TableStyleNamed},
        {drawing.mLeaderStyleDictionaryId(), Message::LeaderStyleNamed}};
    const auto* const kind =
        std::ranges::find(kinds, present.ownerId(), &std::pair<ZrDbObjectId, unsigned>::first);
    return kind == std::end(kinds) ? 0 : kind->second;
}

// How large the last text was isn't seen. It differs between drawings in inches and in millimeters.
bool haveSameLetters(const ZrDbTextStyleTableRecord& original, const ZrDbTextStyleTableRecord& present)
{
    // For shape files the file name without its folder and without regard to case is enough; sizes
    // and angles aren't compared. A shape file never matches a text style.
    if (original.isShapeFile() || present.isShapeFile())
        return original.isShapeFile() == present.isShapeFile() &&
               withoutFolder(original.fileName()).equalsNoCase(withoutFolder(present.fileName()));
    const auto looks = [](const ZrDbTextStyleTableRecord& style) {
        ZrString typeface;
        bool bold = false, italic = false;
        // Asked for only because font() hands them out; they don't take part in the comparison.
        int charset = 0, pitch = 0, family = 0;
        style.font(typeface, bold, italic, charset, pitch, family);
        return std::tuple(typeface, bold, italic, style.xScale(), style.obliquingAngle(), style.flagBits(),
                          style.isVertical());
    };
    return looks(original) == looks(present) && original.textSize() == present.textSize() &&
           haveSameFontFiles(original, present);
}

// Whatever they are called. False: a closer look has to tell.
bool lookAlike(const ZrDbObject& original, const ZrDbObject& present)
{
    const auto* const pattern = ZrDbLinetypeTableRecord::cast(&original);
    const auto* const ourPattern = ZrDbLinetypeTableRecord::cast(&present);
    const auto* const style = ZrDbTextStyleTableRecord::cast(&original);
    const auto* const ourStyle = ZrDbTextStyleTableRecord::cast(&present);
    // Two objects of other kinds, such as layers, always give false. So a style that refers to a
    // differently named layer counts as different.
    return (pattern && ourPattern && haveSameDashes(*pattern, *ourPattern)) ||
           (style && ourStyle && haveSameLetters(*style, *ourStyle));
}

// Records know their name, other styles are only a key in the dictionary that owns them. Empty if
// that can't be opened.
ZrString nameOf(const ZrDbObject& object)
{
    if (const auto* const record = ZrDbSymbolTableRecord::cast(&object))
        return record->getName();
    ZrString name;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(object.ownerId()); styles)
        styles->nameAt(object.objectId(), name);
    return name;
}

} // namespace

// Descriptions of linetypes aren't seen, and each program has its own.
bool haveSameDashes(const ZrDbLinetypeTableRecord& original, const ZrDbLinetypeTableRecord& present)
{
    const int count = original.dashCount();
    if (count != present.dashCount() || original.fitsEnds() != present.fitsEnds())
        return false;
    // An absolute difference in the numbers of the linetype: 0.5 and 0.5000000001 are the same
    // dash, 0.5 and 0.501 aren't. With no dashes on either side the loop is skipped, and both are
    // the same.
    constexpr double unseen = 1e-9;
    for (int i = 0; i < count; ++i)
        if (std::fabs(original.dashAt(i) - present.dashAt(i)) > unseen || original.figureAt(i) ||
            present.figureAt(i))
            return false;
    return true;
}

// Records of one name are told themselves where they differ, whoever refers to them.
bool StyleComparison::holdTheSame(const ZrDbObject& original, const ZrDbObject& present)
{
    const ZrDbImpDatabase& drawing = *present.database()->imp();
    const Contents theirs(original, m_map, drawing), ours(present, m_map, drawing);
    const bool haveSameValues = theirs == ours;
    // The lists must be equally long, as they are walked by one index below.
    if (!haveSameValues || theirs.records.size() != ours.records.size())
        return false;
    // Namesakes wait until all other records have passed. If one of those fails, this returns
    // before anything about the namesakes is noted; otherwise their differences don't change the
    // result here.
    std::vector<std::size_t> namesakes;
    for (std::size_t i = 0; i < ours.records.size(); ++i)
        if (isSameName(theirs.records[i]->getName(), ours.records[i]->getName()))
            namesakes.push_back(i);
        else if (!lookAlike(*theirs.records[i], *ours.records[i]))
            return false;
    for (const std::size_t i : namesakes)
        if (ZrDbBlockTableRecord::cast(ours.records[i]))
            m_blocks.push_back({theirs.records[i]->objectId(), ours.records[i]->objectId(), false, false});
        else
            compare(*theirs.records[i], *ours.records[i]);
    return true;
}

// Styles for single kinds of dimensions are part of the one for all, also where only one of both has them.
bool StyleComparison::holdTheSameForKinds(const ZrDbObject& original, const ZrDbObject& present)
{
    // A kind without its own style is drawn by the general one, so that takes its place. If only
    // the original has a style for kind 2, it is compared with the general style that is present.
    const auto shown = [](const ZrDbObject& style, ZrDbObjectId ofKind) -> const ZrDbObject& {
        return ofKind.isNull() ? style : *static_cast<ZrDbStub*>(ofKind)->slowObject();
    };
    // Anything but a dimension style leaves the loop at once and passes. Where neither side has a
    // style for a kind, the general ones were compared already.
    for (int kind = 0; ZrDbDimStyleTableRecord::cast(&original) && kind < kindsWithStyles; ++kind) {
        const ZrDbObjectId theirs = styleForKind(original.objectId(), kind),
                           ours = styleForKind(present.objectId(), kind);
        if ((!theirs.isNull() || !ours.isNull()) &&
            !holdTheSame(shown(original, theirs), shown(present, ours)))
            return false;
    }
    return true;
}

void StyleComparison::compare(const ZrDbObject& original, const ZrDbObject& present)
{
    const unsigned message = messageFor(present);
    // The order of these tests matters. The original enters the set before holdTheSame() can come
    // back here, so styles that refer to each other don't recurse forever, and each is told at
    // most once. The insertion also comes after the test for a message, so that only what can be
    // told is remembered.
    if (message && original.isA() == present.isA() && m_compared.insert(&original).second &&
        !lookAlike(original, present) &&
        !(holdTheSame(original, present) && holdTheSameForKinds(original, present)))
        m_names.push_back(ZrString::format(databaseText(message), nameOf(present)));
}

} // namespace zr
