/*
 * Writes a drawing as release 12 has it, by a detour: each object is first written in today's form
 * to a buffer, and copy() passes on the groups that the old release knows. Classes unknown there
 * are replaced by simpler forms before that. Names, colours, dashes and fonts are translated on
 * the way, and what is renamed, changed or left out goes into the report. The order of the
 * sections matters: names that need no change are reserved before the header, and the tables
 * settle the linetypes and text styles to which entities refer later. A few members carry values
 * from the method that prepares an entity to the copy() that takes them.
 */
#include "database/exchange/old/release_12.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "database/entity/parts.h"
#include "database/exchange/computed_pictures.h"
#include "database/exchange/kinds/viewport_fields.h"
#include "database/exchange/object_writer.h"
#include "database/exchange/old/clipped_forms.h"
#include "database/exchange/old/facing_up.h"
#include "database/exchange/old/old_fonts.h"
#include "database/exchange/old/old_forms.h"
#include "database/exchange/old/old_units.h"
#include "database/exchange/old/own_dashes.h"
#include "database/exchange/record_data.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/text/fonts_of_pieces.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewport.h"
#include "pal/stopping.h"
#include "runtime/code_pages.h"
#include "runtime/fold.h"
#include "runtime/ZrRxClass.h"

namespace zr
{
namespace
{

// A type of object that the old release knows, with the group codes it may have there. Both
// members merely refer to their data, which lives as long as the static table in findOldType().
struct OldType {
    std::string_view name;
    std::initializer_list<int> codes;

    bool has(int code) const { return std::ranges::find(codes, code) != codes.end(); }
};

// A linear search by exact name; null means that the old release has no such type. The table is
// static, so callers may keep the pointer.
const OldType* findOldType(std::string_view name)
{
    static const OldType types[] = {
#define ZR_OLD_TYPE(type, ...) {type, {__VA_ARGS__}},
#include "database/exchange/old/release_12_groups.inc"
#undef ZR_OLD_TYPE
    };
    const auto* const found = std::ranges::find(types, name, &OldType::name);
    return found == std::end(types) ? nullptr : found;
}

bool isOldClass(const ZrRxClass* aClass)
{
    // Two steps, from class to exchange type and from there to the old list; a class that fails
    // either one is not old. This is also the test handed to the helpers that look for simpler
    // forms and for fonts.
    const ExchangeClass* const known = findExchangeClass(aClass);
    return known && findOldType(known->type);
}

// Groups of all entities: linetype, layer, elevation, thickness, colour, sheet, normal.
bool isCommon(int code)
{
    // The search is binary, so a new code has to go in at its place in ascending order.
    static constexpr int codes[] = {6, 8, 38, 39, 62, 67, 210, 220, 230};
    return std::ranges::binary_search(codes, code);
}

// The ends of a line lie in the world: a normal only says where its thickness goes.
bool isThinLine(const ObjectGroups& object)
{
    // Without group 39 there is no thickness for the normal to direct, and copy() then drops the
    // normal.
    const auto isThickness = [](const Group& group) { return group.code == 39; };
    return object.type() == "LINE" && std::ranges::none_of(object.fields(), isThickness);
}

// Brightness and tint, as users see colours apart.
ZrGePoint3d lookOf(std::uint32_t rgb)
{
    // The weights add up to 1, so a grey has no tint: both last coordinates come out as about 0.
    // Pure red, 0xFF0000, gives a brightness of 76.2 and tints of -43.0 and 127.5, far away from a
    // grey that is just as bright.
    const double red = rgb >> 16 & 0xFF, green = rgb >> 8 & 0xFF, blue = rgb & 0xFF;
    const double brightness = 0.299 * red + 0.587 * green + 0.114 * blue;
    return {brightness, 0.564 * (blue - brightness), 0.713 * (red - brightness)};
}

// Black, white or a grey between, as far as anybody sees.
bool isNeutral(std::uint32_t rgb)
{
    // Steps between the strongest and the weakest part, out of 255. 0x808284 has 128, 130 and 132,
    // a spread of 4, and still counts as grey; 0x808285 has a spread of 5 and doesn't.
    constexpr std::uint32_t unseen = 4;
    const auto [least, most] = std::minmax({rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF});
    return most - least <= unseen;
}

constexpr std::uint8_t white = 255; // the foreground, as white as that, is always black on paper

// The nearest of 255. A pale green mustn't become grey, though that has about as much red, green and blue;
// nor black a dark violet, though no grey is as dark: films for printing would have a tint there.
std::uint8_t oldColour(std::uint32_t wanted)
{
    std::uint8_t best = white;
    double least = HUGE_VAL;
    // Goes down from 255 to 1 and leaves out 0, which is no colour of its own. As a later entry
    // has to be strictly nearer, the higher of two equally near indices wins.
    for (int i = best; i > 0; --i) {
        const auto index = static_cast<std::uint8_t>(i);
        // A neutral colour is compared with neutral entries alone. One with a tint competes with
        // all 255, and there the tint in lookOf() has to keep it away from the greys.
        if (isNeutral(wanted) && !isNeutral(ZrCmEntityColor::paletteColor(index)))
            continue;
        const double distance = lookOf(ZrCmEntityColor::paletteColor(index)).distanceTo(lookOf(wanted));
        if (distance < least) {
            best = index;
            least = distance;
        }
    }
    return best;
}

// Names had at most 31 characters, all in capitals: letters, digits, $, - and _. Programs of today that
// write such files use small letters, too, and find their layers by them.
class OldNames
{
public:
    OldNames(int codePage, bool hasSmallLetters, ZrDbExchangeReport& report)
        : m_codePage(codePage), m_hasSmallLetters(hasSmallLetters), m_report(report)
    {
    }

    // Before others get theirs, which may not take one that needs no change.
    void keep(SymbolKind kind, const ZrString& name)
    {
        // Takes a name that plainName() leaves as it is but for capitals. Without this, a layer "A
        // B" that comes first would take "A_B", and the layer which really is called "A_B" would
        // have to become "A_B_1".
        if (plainName(name).equalsNoCase(name))
            of(kind, name);
    }
    ZrString of(SymbolKind kind, const ZrString& name)
    {
        // The key is folded, so all spellings of a name share one entry, and the spelling asked
        // for first decides how it is written. The reference stays valid since freeName() doesn't
        // touch m_known.
        ZrString& old = m_known[{kind, zr::fold(name)}];
        // An empty name stays empty and takes nothing. Otherwise the name is made once, so a
        // renamed symbol is reported once, however many objects refer to it; a mere change of case
        // is not reported.
        if (old.empty() && !name.empty()) {
            old = freeName(kind, name);
            if (!old.equalsNoCase(name))
                m_report.renamed.emplace_back(name, old);
        }
        return old;
    }
    // For one that only the file has, once all of the drawing have theirs.
    ZrString ofAnother(SymbolKind kind, const ZrString& name)
    {
        // Gives a new name even if the one asked for is known: with "DASHED" taken, the result is
        // "DASHED_1". It is then entered under itself, so that put(), which sends the record's
        // name through of(), gets the same name back rather than "DASHED_1_1".
        const ZrString free = freeName(kind, name);
        return m_known[{kind, zr::fold(free)}] = free;
    }

private:
    static constexpr std::size_t longest = 31;

    // The kind is part of the key, so a layer and a block may have the same name. Whoever makes a
    // key folds the name first, as the comparison doesn't do that here.
    struct Key {
        SymbolKind kind;
        ZrString name;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const
        {
            return hashFolded(key.name, key.name.size()) * 31 + static_cast<std::size_t>(key.kind);
        }
    };

    // Letters beyond ASCII pass if the code page of the file has them; of ASCII itself just the
    // letters, digits and three signs do.
    bool isUsual(wchar_t c) const
    {
        constexpr wchar_t lastAscii = 127;
        return c > lastAscii ? fitsCodePage(ZrString(1, c), m_codePage)
                             : (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') ||
                                   c == '$' || c == '-' || c == '_';
    }

    ZrString plainName(const ZrString& name) const
    {
        // Cut first, then replaced one character for one, so the result keeps within the limit. An
        // asterisk may stand at the very beginning, where it marks unnamed blocks: "*a b*" becomes
        // "*A_B_", or "*a_b_" if small letters stay.
        ZrString begin = name.substr(0, longest), plain;
        if (!m_hasSmallLetters)
            begin.makeUpper();
        for (const wchar_t c : begin)
            plain += isUsual(c) || (c == '*' && plain.empty()) ? c : L'_';
        return plain;
    }

    ZrString freeName(SymbolKind kind, const ZrString& name)
    {
        const ZrString plain = plainName(name);
        ZrString free = plain;
        // The insertion is both test and claim: once it succeeds, the name is taken. Each number
        // is put on the plain name and not on the last try, which gives "_2" and not "_1_2". The
        // name is shortened to make room: one of 31 characters keeps 29 before "_1".
        for (int number = 1; !m_taken.insert({kind, zr::fold(free)}).second; ++number) {
            const ZrString end = ZrString::format(L"_%d", number);
            free = plain.substr(0, longest - end.size()) + end;
        }
        return free;
    }

    const int m_codePage;
    const bool m_hasSmallLetters;
    ZrDbExchangeReport& m_report;
    std::unordered_map<Key, ZrString, Hash> m_known;
    std::unordered_set<Key, Hash> m_taken;
};

class Release12Writer
{
public:
    // Members are initialised in the order of their declaration: m_ownDashes needs m_imp and
    // m_sheet, which therefore have to stay above it.
    Release12Writer(ZrDbDatabase& database, GroupWriter& out, int codePage, ZrDbExchangeReport& report)
        : m_imp(*database.imp()), m_sheet(m_imp.sheetInUse()), m_codePage(codePage), m_out(out),
          m_report(report), m_pictures(database, ComputedPictures::Tables::InPieces),
          m_names(codePage, cameInThisRelease(out), report), m_ownDashes(m_imp, m_sheet)
    {
    }

    void run()
    {
        // Both of these come before any output: writeHeader() already asks for names of layers,
        // styles and blocks, and from then on names are handed out for good.
        findTransparentLayers();
        keepUsualNames();
        m_out.section("HEADER", [&] { writeHeader(); });
        // The tables have to precede blocks and entities, for they fill the names of the own
        // linetypes and m_stylesOfFonts, which are looked up for each entity.
        m_out.section("TABLES", [&] { writeTables(); });
        m_out.section("BLOCKS", [&] {
            forEachBlock([&](const ZrDbBlockTableRecord& block) { write(block); });
            for (const ComputedPictures::Block& block : m_pictures.blocks())
                write(block);
        });
        m_out.section("ENTITIES", [&] {
            writeEntities(m_imp.modelSpace);
            writeEntities(m_sheet);
        });
        m_out.text(0, "EOF");
    }

private:
    static bool cameInThisRelease(const GroupWriter& out)
    {
        // If this holds, names keep their small letters, since the drawing came from such a file
        // with them. Without names from a file the answer is no, and names are written in
        // capitals.
        return out.names() && out.names()->release() <= "1009";
    }

    void keepUsualNames()
    {
        // Goes through all the exchange tables, also those that writeTables() skips. Erased
        // records are passed over, so they can't keep a name from one that is still there.
        for (const ExchangeTable& table : exchangeTables()) {
            const ZrDbObjectPointer<ZrDbSymbolTable> records(m_imp.table(table.kind));
            for (int i = 0; records && i < records->recordCount(); ++i)
                if (const ZrDbObjectId id = records->idAt(i); !id.isErased())
                    m_names.keep(table.kind, ZrDbSymbolUtilities::getSymbolName(id));
        }
    }

    // Header

    void writeHeader()
    {
        static constexpr const wchar_t* variables[] = {
#define ZR_OLD_VARIABLES(...) __VA_ARGS__
#include "database/exchange/old/release_12_variables.inc"
#undef ZR_OLD_VARIABLES
        };
        m_out.version("ZR1009");
        m_out.text(9, "$DWGCODEPAGE");
        m_out.codePage(3);
        // Says that objects have handles, as copy() writes them, and which handle is free next.
        m_out.text(9, "$HANDLING");
        m_out.integer(70, 1);
        m_out.text(9, "$HANDSEED");
        m_out.handle(5, m_imp.handseed());
        for (const wchar_t* const name : variables)
            if (const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(name)) {
                m_out.text(9, ZrString(L"$") + name);
                std::visit([&](const auto& value) { writeValue(name, value); }, valueOf(*variable));
            }
// The same list of arrows serves twice: here each has the name of its variable and group 1, in
// writeArrows() the group code from the list.
#define ZR_OLD_ARROW(code, variable)                                                                         \
    m_out.text(9, "$" #variable);                                                                            \
    m_out.text(1, nameOfBlock(L## #variable, m_imp.header()));
#include "database/exchange/old/release_12_arrows.inc"
#undef ZR_OLD_ARROW
    }

    ZrDbHeaderValue valueOf(const ZrHdrMethod& variable) const
    {
        const ZrString name(variable.undo.name);
        // The entities' own linetypes are made to fit this one scale, so the value in the
        // drawing's header would give wrong lengths here.
        if (name == L"LTSCALE")
            return m_ownDashes.scale();
        if (name == L"PSLTSCALE" && m_ownDashes.isMeasuredInModel())
            return false;
        return variable.get(m_imp.header());
    }

    // The type held by the header value chooses the group code. Whatever is no date, colour, id,
    // whole number, text or real is taken for a point, so a new type of value needs a branch
    // before that one. Booleans count as whole numbers, and ANGBASE is the one real that is
    // converted, by dividing by degree.
    template <class T> void writeValue(const ZrString& name, const T& value)
    {
        constexpr int angleCode = 50, realCode = 40;
        if constexpr (std::is_same_v<T, ZrDbDate>)
            m_out.real(realCode, value.julianFraction());
        else if constexpr (std::is_same_v<T, ZrCmColor>)
            m_out.integer(name == L"CECOLOR" ? 62 : 70, value.colorIndex());
        else if constexpr (std::is_same_v<T, ZrDbObjectId>)
            writeSymbol(name, value);
        else if constexpr (std::is_integral_v<T>)
            m_out.integer(70, value);
        else if constexpr (std::is_same_v<T, ZrString>)
            m_out.text(1, value);
        else if constexpr (!std::is_same_v<T, double>)
            m_out.point(10, value);
        else if (name == L"ANGBASE")
            m_out.real(angleCode, value / degree);
        else
            m_out.real(realCode, value);
    }

    void writeSymbol(const ZrString& variable, const ZrDbObjectId& record)
    {
        // Whatever isn't one of the three variables named here is written as a dimension style;
        // another variable that holds an id needs its own case.
        const auto [code, kind] = variable == L"CLAYER"      ? std::pair(8, SymbolKind::Layer)
                                  : variable == L"CELTYPE"   ? std::pair(6, SymbolKind::Linetype)
                                  : variable == L"TEXTSTYLE" ? std::pair(7, SymbolKind::TextStyle)
                                                             : std::pair(2, SymbolKind::DimStyle);
        m_out.text(code, m_names.of(kind, ZrDbSymbolUtilities::getSymbolName(record)));
    }

    // Tables

    void writeTables()
    {
        for (const ExchangeTable& table : exchangeTables()) {
            const ZrDbObjectPointer<ZrDbSymbolTable> records(m_imp.table(table.kind));
            if (!records || !findOldType(table.record.type))
                continue;
            m_out.text(0, "TABLE");
            m_out.text(2, table.record.type);
            m_out.integer(70, records->recordCount());
            for (int i = 0; i < records->recordCount(); ++i)
                if (const ZrDbObjectId id = records->idAt(i); !id.isErased() && isOldRecord(id))
                    writeRecord(table, id);
            // Names that need a change may get their old form only when their record is written.
            // New linetypes and styles therefore come after the loop, or they could take a name
            // that a record of the drawing would otherwise get.
            if (table.kind == SymbolKind::Linetype)
                writeOwnDashes(table);
            if (table.kind == SymbolKind::TextStyle)
                writeStylesOfFonts(table);
            m_out.text(0, "ENDTAB");
        }
    }

    // Linetypes for "as the layer has it" came later.
    bool isOldRecord(ZrDbObjectId id) const
    {
        return id != m_imp.linetypeByLayer && id != m_imp.linetypeByBlock;
    }

    void writeRecord(const ExchangeTable& table, ZrDbStub* stub)
    {
        const ZrDbObject* const record = stub->slowObject();
        if (!record || !record->isKindOf(table.record.aClass))
            return;
        // A style whose font file has to change is written from a copy, so the drawing itself
        // keeps its own font.
        if (const auto* const style = ZrDbTextStyleTableRecord::cast(record);
            style && fontFileOf(*style) != style->fileName()) {
            ZrDbTextStyleTableRecord own;
            own.copyFrom(style);
            own.setFileName(fontFileOf(*style));
            return writeRecord(table, own);
        }
        writeRecord(table, *record);
        // These groups follow those of the record directly, and belong to it because no group 0
        // has come between.
        if (const auto* const style = ZrDbDimStyleTableRecord::cast(record))
            writeArrows(style->values());
    }

    void writeRecord(const ExchangeTable& table, const ZrDbObject& record)
    {
        // The record is written as today into a buffer, and copy() filters it. Passing the table
        // along makes copy() treat it as a record: no common groups of entities, no turning, and
        // group 2 is a name of the table's kind.
        GroupWriter written(true, 16);
        ObjectWriter(written).writeRecord(table, record);
        copy(written, &table);
    }

    void writeOwnDashes(const ExchangeTable& table)
    {
        // The name is stored back into the map, to be found when entities ask for their linetype.
        // If the original can't be opened, nothing is written and the name stays empty.
        for (auto& [kind, linetype] : m_ownDashes.linetypes())
            if (const ZrDbObjectPointer<ZrDbLinetypeTableRecord> original(linetype.original); original) {
                linetype.name = m_names.ofAnother(table.kind, original->getName());
                ZrArray<double> dashes;
                // Multiplying keeps the signs, so gaps stay gaps and dots stay dots: 0.5, -0.25, 0
                // with a factor of 2 becomes 1, -0.5, 0.
                for (int i = 0; i < original->dashCount(); ++i)
                    dashes.append(original->dashAt(i) * kind.longer);
                ZrDbLinetypeTableRecord own;
                own.setName(linetype.name);
                own.setComments(original->comments());
                own.setDashes(dashes);
                writeRecord(table, own);
            }
    }

    void writeStylesOfFonts(const ExchangeTable& table)
    {
        // Collects from all that will be written, the computed pictures included, since styles
        // can't be added once the table is closed. Sheets that are left out don't count, or the
        // file would get styles that nothing uses.
        OldFonts fonts(isOldClass);
        forEachBlock([&](const ZrDbBlockTableRecord& block) {
            if (isWritten(block))
                fonts.gather(block.objectId());
        });
        for (const ComputedPictures::Block& block : m_pictures.blocks())
            for (const auto& piece : block.pieces)
                fonts.gather(*piece);
        // The key is the address of the description, so writeEntity() finds the style just when
        // ownFontsOf() returns the very pointer gathered here.
        for (const ZrFontDescription* const each : fonts.all())
            m_stylesOfFonts[each] = nameOfStyle(table, *each);
    }

    // Empty: no file has them here.
    ZrString nameOfStyle(const ExchangeTable& table, const ZrFontDescription& fonts)
    {
        // A style of the drawing that has these fonts already is used again, under its old name.
        if (const ZrDbObjectId present = styleWithFonts(*m_imp.database(), fonts); !present.isNull())
            return m_names.of(table.kind, ZrDbSymbolUtilities::getSymbolName(present));
        const std::unique_ptr<ZrDbTextStyleTableRecord> own = newStyleWithFonts(*m_imp.database(), fonts);
        own->setFileName(fontFileOf(*own));
        // Returns before a name is taken. The empty result leaves m_textStyle empty later, and the
        // entity keeps the style it has.
        if (own->fileName().empty())
            return {};
        own->setName(m_names.ofAnother(table.kind, own->getName()));
        writeRecord(table, *own);
        return own->getName();
    }

    void writeArrows(const ZrDbHeader& style)
    {
#define ZR_OLD_ARROW(code, variable) m_out.text(code, nameOfBlock(L## #variable, style));
#include "database/exchange/old/release_12_arrows.inc"
#undef ZR_OLD_ARROW
    }

    ZrString nameOfBlock(const wchar_t* variable, const ZrDbHeader& values)
    {
        // Each variable in the list of arrows has to be known to the header and hold an object id:
        // the result of the lookup is used without a test, and std::get throws for another type.
        const ZrDbHeaderValue block = zrdbName2HdrMethod()->lookupHdrMethod(variable)->get(values);
        return m_names.of(SymbolKind::Block,
                          ZrDbSymbolUtilities::getSymbolName(std::get<ZrDbObjectId>(block)));
    }

    // Blocks

    template <class Visit> void forEachBlock(const Visit& visit)
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_imp.table(SymbolKind::Block));
        for (int i = 0; blocks && i < blocks->recordCount(); ++i)
            if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i)); block)
                visit(*block);
    }

    // Ordinary blocks, model space and the one sheet; of the layouts, the others are merely
    // counted.
    bool isWritten(const ZrDbBlockTableRecord& block) const
    {
        return !block.isLayout() || block.objectId() == m_imp.modelSpace || block.objectId() == m_sheet;
    }

    void write(const ZrDbBlockTableRecord& block)
    {
        // Layouts are no blocks in the file: model space and the sheet follow in the section of
        // entities. The others have no place there, so their entities are counted as left out.
        if (block.isLayout()) {
            if (!isWritten(block))
                leaveOut(block);
            return;
        }
        const ZrString name = m_names.of(SymbolKind::Block, block.getName());
        m_out.text(0, "BLOCK");
        m_out.text(8, "0");
        m_out.text(2, name);
        m_out.integer(70, blockFlags(block));
        m_out.point(10, block.origin());
        m_out.text(3, name);
        if (!block.pathName().empty())
            m_out.text(1, block.pathName());
        writeEntities(block.objectId());
        m_out.text(0, "ENDBLK");
        m_out.text(8, "0");
    }

    void write(const ComputedPictures::Block& block)
    {
        const ZrString name = m_names.of(SymbolKind::Block, block.name);
        m_out.text(0, "BLOCK");
        m_out.text(8, "0");
        m_out.text(2, name);
        m_out.integer(70, BlockFlag::Anonymous);
        m_out.point(10, ZrGePoint3d());
        m_out.text(3, name);
        // The pieces belong to no block of the drawing. Otherwise the block written last would
        // still decide about their dashes and whether they lie on the sheet.
        m_block = {};
        for (const auto& piece : block.pieces)
            writeInOldForm(*piece);
        m_out.text(0, "ENDBLK");
        m_out.text(8, "0");
    }

    // Counts by type, as the report has it for entities without an old form.
    void leaveOut(const ZrDbBlockTableRecord& sheet)
    {
        for (ZrDbStub* stub = sheet.space()->first(true); stub; stub = ZrDbSpace::next(stub, true))
            if (const ZrDbObject* const entity = stub->slowObject())
                ++m_report.leftOut[typeOf(*entity)];
    }

    static ZrString typeOf(const ZrDbObject& entity)
    {
        const wchar_t* const name = entity.isA()->dxfName();
        return name ? name : entity.isA()->name();
    }

    // Entities

    void writeEntities(ZrDbObjectId block)
    {
        m_block = block;
        for (ZrDbStub* const stub : asDrawn(block))
            if (isStopped())
                return;
            else if (const auto* const entity = ZrDbEntity::cast(stub->slowObject());
                     entity && entity->visibility() == ZrDb::kVisible) { // all are seen there
                // Cleared for each entity, as several steps below may set it. An entity that falls
                // into ten pieces thus counts as one that changed.
                m_isChanged = false;
                writeInOldForm(*entity);
                m_report.changed += m_isChanged;
            }
    }

    // There is no other place for that order, and nothing shines through there.
    std::vector<ZrDbStub*> asDrawn(ZrDbObjectId block)
    {
        std::vector<ZrDbStub*> all;
        const ZrDbSpace* const space = zrdbSpaceOf(block);
        for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true))
            all.push_back(stub);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        ZrDbSortentsTable* order = nullptr;
        // Without a table of the order, entities stay as they lie in the block.
        if (record && record->openSortentsTable(order) == Zorv::eOk) {
            order->sortButAttributes(all);
            order->close();
        }
        return withTransparentBelow(all);
    }

    // Below lines, but above areas that would hide them.
    std::vector<ZrDbStub*> withTransparentBelow(const std::vector<ZrDbStub*>& all) const
    {
        std::vector<ZrDbStub*> sorted, above;
        for (ZrDbStub* const stub : all) {
            const auto* const entity = ZrDbEntity::cast(stub->slowObject());
            const bool isArea = entity && !isMadeOfLines(*entity), isClear = isArea && isTransparent(*entity);
            (isClear ? sorted : above).push_back(stub);
            if (isArea && !isClear)
                std::ranges::copy(std::exchange(above, {}), std::back_inserter(sorted));
        }
        std::ranges::copy(above, std::back_inserter(sorted));
        return sorted;
    }

    static bool isMadeOfLines(const ZrDbEntity& entity)
    {
        // A hatch covers what is below it if it is filled, has a gradient or a background;
        // otherwise it is a pattern of lines. All that is neither a hatch nor named here, such as
        // a block reference, counts as an area.
        const auto* const hatch = ZrDbHatch::cast(&entity);
        return hatch ? !hatch->isSolidFill() && !hatch->isGradient() && hatch->backgroundColor().isNone()
                     : ZrDbCurve::cast(&entity) || ZrDbText::cast(&entity) || ZrDbMText::cast(&entity) ||
                           ZrDbDimension::cast(&entity);
    }

    bool isTransparent(const ZrDbEntity& entity) const
    {
        // "As the layer has it" is looked up in the list made at the start, which spares opening
        // the layer for each entity.
        return entity.transparency().isByLayer() ? m_transparentLayers.contains(entity.layerId())
                                                 : !entity.transparency().isOpaque();
    }

    void findTransparentLayers()
    {
        const ZrDbObjectPointer<ZrDbSymbolTable> layers(m_imp.table(SymbolKind::Layer));
        for (int i = 0; layers && i < layers->recordCount(); ++i)
            if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i));
                layer && !layer->transparency().isOpaque())
                m_transparentLayers.append(layer->objectId());
    }

    // A polyline, or a text in one line, only has another name there.
    static bool isSameThere(const ZrDbEntity& entity)
    {
        const auto* const text = ZrDbMText::cast(&entity);
        return ZrDbPolyline::cast(&entity) || (text && isOneLine(*text));
    }

    void writeInOldForm(const ZrDbEntity& entity)
    {
        m_handleOfForm = 0;
        // This comes before the test for old classes, because a reference is known there but its
        // clipping isn't. A clipped one is replaced by the forms that are seen of it, and none of
        // them gets its handle.
        if (const auto* const reference = ZrDbBlockReference::cast(&entity);
            reference && reference->database() && getClipBoundaryFromBlockReference(reference)) {
            for (const std::unique_ptr<ZrDbEntity>& form : shownForms(*reference, isOldClass))
                writeWithDashes(*form);
            m_isChanged = true;
            return;
        }
        if (isOldClass(entity.isA())) {
            writeWithDashes(entity);
            return;
        }
        const OldForms forms = oldFormsOf(entity, isOldClass);
        const ZrDbStub* const stub = entity.objectId();
        // One form alone can stand for the entity and take its handle; with several, none could be
        // told from the others, so they go without.
        m_handleOfForm = forms.size() == 1 && stub ? stub->handle : 0; // programs keep data that name it
        for (const std::unique_ptr<ZrDbEntity>& form : forms)
            writeWithDashes(*form);
        if (forms.empty())
            ++m_report.leftOut[typeOf(entity)];
        else if (!isSameThere(entity))
            m_isChanged = true;
        m_report.edgesOnly += !forms.empty() && becomesEdges(entity);
    }

    void writeWithDashes(const ZrDbEntity& entity)
    {
        // Kept for the next copy(), which takes and clears it. The vertices or attributes that
        // follow don't inherit it.
        m_linetype = m_ownDashes.of(entity, m_block);
        writeEntity(entity);
    }

    void writeEntity(const ZrDbEntity& entity)
    {
        // An attribute with several lines is split into attributes of one line, each written
        // through this method again.
        if (const auto* const text = ZrDbTaggedText::cast(&entity); text && text->isMTextAttribute()) {
            for (const std::unique_ptr<ZrDbTaggedText>& line : oldLinesOf(*text))
                writeEntity(*line);
            return;
        }
        const Parts* const parts = entity.impEntity()->parts();
        const auto* const reference = ZrDbBlockReference::cast(&entity);
        // Other entities with parts make no sense without them, but a block reference without
        // attributes does and goes on.
        if (parts && !parts->count() && !reference)
            return; // a polyline without vertices
        GroupWriter written(true, 16);
        ObjectWriter writer(written);
        writer.setIsOnSheet(m_block == m_sheet);
        writer.fields().pictures = &m_pictures;
        writer.writeEntity(entity);
        const auto* const dimension = ZrDbDimension::cast(&entity);
        const std::unique_ptr<ZrDbDimension> own =
            dimension ? withOwnUnits(*dimension, m_imp.header()) : nullptr;
        // The extended data come from the copy with its own units, if there is one; all the rest
        // was written from the entity itself.
        writer.writeXData(own ? *own : entity);
        if (const auto style = m_stylesOfFonts.find(ownFontsOf(entity)); style != m_stylesOfFonts.end())
            m_textStyle = style->second;
        copy(written);
        if (const auto* const viewport = ZrDbViewport::cast(&entity)) {
            // copy() has dropped the view as it is written today, so the old form is added here,
            // while the viewport is still the last object in the file. An outline that is no
            // rectangle is lost, which counts as a change.
            writeOldView(m_out, *viewport, frozenLayersOf(*viewport));
            m_isChanged |= viewport->isNonRectClipOn();
        }
        if (!parts || !parts->count())
            return;
        // Vertices and attributes follow as objects of their own, and SEQEND closes the row. An
        // entity without parts returns above, or a SEQEND would stand there alone.
        for (std::size_t i = 0; i < parts->count(); ++i)
            if (const ZrDbEntity* const part = parts->at(i))
                writeEntity(*part);
        m_out.text(0, "SEQEND");
        m_out.text(8, m_names.of(SymbolKind::Layer, entity.layer()));
    }

    std::vector<ZrString> frozenLayersOf(const ZrDbViewport& viewport)
    {
        std::vector<ZrString> names;
        // Through m_names like the table of layers, or a renamed layer would not be found from the
        // viewport.
        for (const ZrDbObjectId layer : viewport.getFrozenLayerList())
            names.push_back(m_names.of(SymbolKind::Layer, ZrDbSymbolUtilities::getSymbolName(layer)));
        return names;
    }

    // Of what today's writers say about an object, the part that was known.
    void copy(const GroupWriter& written, const ExchangeTable* table = nullptr)
    {
        ObjectGroups object;
        // The buffer is read back as groups, so the filter works on what was really written and
        // needs no knowledge of the classes.
        GroupReader reader(written.written());
        for (Group group; reader.next(group);)
            object.groups.push_back(group);
        object.findParts();
        const OldType* const type = findOldType(object.type());
        if (!type) { // damaged drawings may have strange parts of entities
            ++m_report.leftOut[decoded(object.type())];
            return;
        }
        if (!table) {
            m_facingUp.turn(object);
            dropOthersData(object); // the view of a viewport is written as it is now
        }
        m_out.text(0, object.type());
        constexpr int handleCode = 5;
        // Taken and cleared in one step, so that the handle goes to one object. A handle of its
        // own comes first; records of tables get none here.
        if (const std::uint64_t instead = std::exchange(m_handleOfForm, 0);
            !table && (object.handle || instead))
            m_out.handle(handleCode, object.handle ? object.handle : instead);
        constexpr int linetypeCode = 6;
        // The replacement is written here, and the loop below skips the object's own group 6; else
        // there would be two. The text style is treated the same way with group 7.
        const ZrString linetype = table ? ZrString() : std::exchange(m_linetype, {});
        if (!linetype.empty())
            m_out.text(linetypeCode, linetype);
        constexpr int textStyleCode = 7;
        const ZrString textStyle = table ? ZrString() : std::exchange(m_textStyle, {});
        if (!textStyle.empty())
            m_out.text(textStyleCode, textStyle);
        useOldColour(object.groups);
        const bool isThin = isThinLine(object);
        for (const Group& group : object.fields()) {
            // Groups from here on describe another object inside this one, and their codes would
            // be taken for those of the entity.
            if (group.code == embeddedObjectCode)
                break;
            if ((group.code == linetypeCode && !linetype.empty()) ||
                (group.code == textStyleCode && !textStyle.empty()) || (isThin && isNormal(group.code)))
                continue;
            // Records pass with the codes of their type alone; entities also with those that all
            // entities share.
            if (type->has(group.code) || (!table && isCommon(group.code)))
                put(group, table, object.type());
        }
        // What follows the body isn't filtered. It is passed on without a type, so none of it is
        // taken for the block or style of an INSERT or DIMENSION.
        for (const Group& group : std::span(object.groups).subspan(object.bodyEnd))
            put(group, table, {});
    }

    void useOldColour(std::vector<Group>& groups)
    {
        constexpr int indexCode = 62, colourCode = 420;
        const auto colour = std::ranges::find(groups, colourCode, &Group::code);
        const auto index = std::ranges::find(groups, indexCode, &Group::code);
        // Without a true colour the index is right already. Group 420 itself isn't common to
        // entities, and passes the filter only if the list of the type has it.
        if (colour == groups.end() || index == groups.end())
            return;
        const auto wanted = static_cast<std::uint32_t>(colour->integer);
        // The search through 255 entries is made once for each colour, as many objects tend to
        // share a few.
        const auto [known, isNew] = m_oldColours.try_emplace(wanted);
        if (isNew)
            known->second = oldColour(wanted);
        const std::uint8_t old = known->second;
        // The sign says that the layer is off and has to survive: -5 with a nearest index of 200
        // becomes -200. The minus works on int, so nothing wraps around.
        index->integer = index->integer < 0 ? -old : old; // of a layer that is off
    }

    void put(const Group& group, const ExchangeTable* table, std::string_view type)
    {
        switch (group.kind) {
        case GroupKind::Real: return m_out.real(group.code, group.real);
        case GroupKind::Handle: return m_out.handle(group.code, static_cast<std::uint64_t>(group.integer));
        case GroupKind::Text: {
            const ZrString text = decoded(group.text);
            const std::optional<SymbolKind> named = symbolNamedBy(group.code, table, type);
            constexpr int program = 1001;
            // The order counts: a name of a symbol has to become exactly what its table says, so
            // it is not changed as a text might be.
            return m_out.text(group.code, named                   ? m_names.of(*named, text)
                                          : group.code == program ? nameOfProgram(text)
                                          : group.code == 1       ? oldLetters(text)
                                                                  : text);
        }
        case GroupKind::Bytes:
            return m_out.bytes(
                group.code, {reinterpret_cast<const unsigned char*>(group.text.data()), group.text.size()});
        default: return m_out.integer(group.code, group.integer);
        }
    }

    // As the table has it, but in its own letters: it looks for them.
    ZrString nameOfProgram(const ZrString& name)
    {
        // A change of case alone is undone: "MyApp" stays so even if m_names has "MYAPP", while
        // "My App" becomes "MY_APP".
        const ZrString old = m_names.of(SymbolKind::Application, name);
        return old.equalsNoCase(name) ? name : old;
    }

    ZrString oldLetters(ZrString text)
    {
        // Both signs become the code for a diameter, which fits every code page, and so before the
        // test below; they don't count as a change. Other letters that the code page lacks do.
        for (const wchar_t* const diameter : {L"\u2205", L"\u2300"})
            text.replaceAll(diameter, L"%%c");
        m_isChanged |= !fitsCodePage(text, m_codePage);
        return text;
    }

    static std::optional<SymbolKind> symbolNamedBy(int code, const ExchangeTable* table,
                                                   std::string_view type)
    {
        constexpr int layerOfData = 1003;
        if (code == 8 || code == layerOfData)
            return SymbolKind::Layer;
        if (code == 6)
            return SymbolKind::Linetype;
        // Group 7 names a text style in entities; in a record it is passed on as plain text.
        if (code == 7 && !table)
            return SymbolKind::TextStyle;
        // In a record, group 2 is its own name. In entities it names a block for the two types
        // below; elsewhere, as with the tag of an attribute, it is text and must not be renamed.
        if (code == 2 && table)
            return table->kind;
        if (code == 2 && (type == "INSERT" || type == "DIMENSION"))
            return SymbolKind::Block;
        if (code == 3 && type == "DIMENSION")
            return SymbolKind::DimStyle;
        return {};
    }

    ZrDbImpDatabase& m_imp;
    const ZrDbObjectId m_sheet; // there was one: that which the user sees, or saw last
    const int m_codePage;
    GroupWriter& m_out;
    ZrDbExchangeReport& m_report;
    const ComputedPictures m_pictures;
    // Holds all names given so far, so there has to be one for the whole file.
    OldNames m_names;
    OwnDashes m_ownDashes;
    std::unordered_map<const ZrFontDescription*, ZrString> m_stylesOfFonts;
    bool m_isChanged = false;                                     // the present entity
    std::unordered_map<std::uint32_t, std::uint8_t> m_oldColours; // by what they stand for
    ZrDbObjectIdArray m_transparentLayers;
    FacingUp m_facingUp;
    ZrDbObjectId m_block;             // whose entities are written
    std::uint64_t m_handleOfForm = 0; // of what the next object stands for alone
    // Empty means that the object keeps its own. Both are set just before the copy() that uses
    // them up.
    ZrString m_linetype, m_textStyle; // of the next object, in place of those which it has
};

} // namespace

// Each file gets a new writer, so no names, colours or styles carry over from one to the next.
void writeRelease12(ZrDbDatabase& database, GroupWriter& out, int codePage, ZrDbExchangeReport& report)
{
    Release12Writer(database, out, codePage, report).run();
}

} // namespace zr
