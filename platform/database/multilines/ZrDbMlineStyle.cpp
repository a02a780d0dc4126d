/*
 * Keeps a multiline style, a name plus a look, as a drawing object, files it under its name in the
 * drawing's style dictionary, and reads and writes it as text. Looks arrive through setLook or
 * through Data::fields, and both turn down offsets that aren't finite. The text form is a run of
 * line pairs, a code and then its value, where the order of pairs decides which element a value
 * belongs to. So writeMlStyle and readMlStyle must change together, as must flagsOf and takeFlags.
 */
#include "database/ZrDbMlineStyle.h"

#include <algorithm>
#include <cmath>

#include "database/classic_files.h"
#include "database/held_fields.h"
#include "database/multilines/mline_data.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbSpace.h"

ZR_RX_CLASS(ZrDbMlineStyle, L"ZrDbObject", zrrxInstantiateClass<ZrDbMlineStyle>)

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override;

    ZrString name;
    ZrDbMlineStyle::Look look;
};

// The cast holds because the constructor hands ZrDbObject a Data. The result is writable even for
// a const style, so setters call assertWriteEnabled before they use it.
Data& data(const ZrDbMlineStyle* style)
{
    return static_cast<Data&>(*style->imp());
}

// An empty list of elements passes. NaN has to be kept out because setLook sorts by offset, and a
// sort needs values that can be ordered.
bool isUsable(const ZrDbMlineStyle::Look& look)
{
    return std::ranges::all_of(look.elements,
                               [](const auto& element) { return std::isfinite(element.offset); });
}
} // namespace

ZrDbMlineStyle::ZrDbMlineStyle() : ZrDbObject(new Data) {}

const ZrString& ZrDbMlineStyle::name() const
{
    return data(this).name;
}
const ZrDbMlineStyle::Look& ZrDbMlineStyle::look() const
{
    return data(this).look;
}

// Longer names are cut to longestName characters, so the name kept can differ from the one given.
Status ZrDbMlineStyle::setName(const wchar_t* name)
{
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).name = ZrString(name).substr(0, longestName);
    return status;
}

Status ZrDbMlineStyle::setLook(Look look)
{
    // Checked before anything is touched, so a refused look leaves the style as it was.
    if (!isUsable(look))
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status != Zorv::eOk)
        return status;
    // Highest offset first: -0.5, 0.5 becomes 0.5, -0.5. Being stable, the sort leaves elements
    // with equal offsets in the order given.
    std::ranges::stable_sort(look.elements, std::greater<>(), &Element::offset);
    data(this).look = std::move(look);
    return status;
}

// The look goes first, and if it is refused the name stays unchanged too.
Status ZrDbMlineStyle::set(const ZrDbMlineStyle& other, bool withName)
{
    const Status status = setLook(other.look());
    return status == Zorv::eOk && withName ? setName(other.name()) : status;
}

// One routine both reads and writes, so the order of the calls is the stored layout; moving one
// makes data already stored unreadable.
void Data::fields(zr::Fields& f)
{
    f(0, name);
    // Reading fills a copy, so a refused look never replaces the present one.
    ZrDbMlineStyle::Look told = look;
    f(0, told.description);
    f(0, told.isFilled);
    f(0, told.fill);
    f(0, told.showsJoints);
    f.byte(0, told.start);
    f.byte(0, told.end);
    f.list(told.elements, [&](ZrDbMlineStyle::Element& each) {
        f(0, each.offset);
        f(0, each.color);
        f(0, each.linetype);
    });
    if (!f.reads())
        return;
    // A stored byte may be no valid end at all; anything above Round becomes Round.
    told.start = std::min(told.start, ZrDbMlineStyle::Round);
    told.end = std::min(told.end, ZrDbMlineStyle::Round);
    isUsable(told) ? void(look = std::move(told)) : f.refuse();
}

// Styles of a drawing

ZrDbMlineStyle::Look zr::usualLook()
{
    ZrDbMlineStyle::Look look;
    for (const double offset : {0.5, -0.5})
        look.elements.push_back({.offset = offset});
    return look;
}

ZrDbObjectId mlStyleNamed(const ZrDbDatabase& drawing, const wchar_t* name)
{
    ZrDbObjectId id;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.mLStyleDictionaryId()); styles)
        styles->getAt(name, id);
    return id;
}

// Takes ownership in every case: a style that can't be filed is deleted on return, and the result
// is then a null id. An empty name or one already in the dictionary is turned down before setAt is
// reached.
ZrDbObjectId postMlStyleToDb(ZrDbDatabase& drawing, std::unique_ptr<ZrDbMlineStyle> style)
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.mLStyleDictionaryId(), ZrDb::kForWrite);
    ZrDbObjectId id;
    if (!styles || style->name().empty() || styles->has(style->name()) ||
        styles->setAt(style->name(), style.get(), id) != Zorv::eOk)
        return {};
    // Released only once setAt has succeeded; otherwise the pointer here would delete an object
    // the dictionary refers to.
    style.release()->close();
    return id;
}

ZrDbObjectId createDefaultMlineTable(ZrDbDatabase& drawing)
{
    constexpr const wchar_t* standard = L"Standard";
    // An existing style of this name is returned with whatever look it has, so repeated calls give
    // the same id.
    if (const ZrDbObjectId there = mlStyleNamed(drawing, standard); !there.isNull())
        return there;
    auto style = std::make_unique<ZrDbMlineStyle>();
    style->setName(standard);
    style->setLook(zr::usualLook());
    return postMlStyleToDb(drawing, std::move(style));
}

bool isMlStyleReferenced(const ZrDbDatabase& drawing, const wchar_t* name)
{
    const ZrDbObjectId id = mlStyleNamed(drawing, name);
    const auto hasIt = [id](ZrDbObjectId entity) {
        // The class is compared first so that only multilines are opened; for other entities the
        // null id gives an empty pointer.
        const ZrDbObjectPointer<ZrDbMline> mline(entity.objectClass() == ZrDbMline::desc() ? entity
                                                                                           : ZrDbObjectId());
        return mline && mline->style() == id;
    };
    // An unknown name gives a null id and ends the loop at once; otherwise a multiline with a null
    // style would count as a match.
    for (SymUtil::Iterator block(SymUtil::kBlock, &drawing, SymUtil::Iterator::kPattern, L"*");
         !id.isNull() && !block.done(); block.step()) {
        const ZrDbSpace* const space = zrdbSpaceOf(block.getRecordId());
        for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
            if (hasIt(each))
                return true;
    }
    return false;
}

// Files

namespace
{
constexpr const wchar_t* beginning = L"MLSTYLE";
constexpr const wchar_t* ofMultiline = L"BYLAYER";

namespace Code
{
constexpr int Linetype = 6, Name = 2, Description = 3, Offset = 49, Index = 62, Flags = 70, Count = 71,
              Rgb = 420;
}
namespace Flag
{
constexpr int Filled = 1, Joints = 2, StraightStart = 16, RoundStart = 64, StraightEnd = 256, RoundEnd = 1024;
}

bool readLine(AFILE& file, ZrString& text)
{
    wchar_t line[1024];
    if (!afgets(line, std::size(line), &file))
        return false;
    // Trimming lets padded codes and both kinds of line ending compare equal. A blank line gives
    // empty text, while the end of the file gives false.
    text = ZrString(line).trim(L" \r\n");
    return true;
}

void writeColor(AFILE& file, const ZrCmColor& color)
{
    if (color.isByRGB())
        afprintf(&file, L"%d\n%d\n", Code::Rgb, static_cast<int>(color.getRGB()));
    else
        afprintf(&file, L"%d\n%d\n", Code::Index, color.colorIndex());
}

// Red is in the highest of the three bytes: 16744448 is 0xFF8000 and gives 255, 128, 0.
ZrCmColor rgb(int value)
{
    return ZrCmEntityColor(static_cast<std::uint8_t>(value >> 16), static_cast<std::uint8_t>(value >> 8),
                           static_cast<std::uint8_t>(value));
}
} // namespace

// An open end sets neither of its bits. Filled, with joints, a round start and a straight end
// gives 1 + 2 + 64 + 256 = 323.
int zr::flagsOf(const ZrDbMlineStyle::Look& look)
{
    using Style = ZrDbMlineStyle;
    const auto ends = [](Style::Ends ends, int straight, int round) {
        return ends == Style::Straight ? straight : ends == Style::Round ? round : 0;
    };
    return (look.isFilled ? Flag::Filled : 0) | (look.showsJoints ? Flag::Joints : 0) |
           ends(look.start, Flag::StraightStart, Flag::RoundStart) |
           ends(look.end, Flag::StraightEnd, Flag::RoundEnd);
}

void zr::takeFlags(ZrDbMlineStyle::Look& look, int flags)
{
    using Style = ZrDbMlineStyle;
    const auto ends = [flags](int straight, int round) {
        // Round wins when both bits are set, so 16 + 64 makes a round start.
        return flags & round ? Style::Round : flags & straight ? Style::Straight : Style::Open;
    };
    look.isFilled = flags & Flag::Filled;
    look.showsJoints = flags & Flag::Joints;
    look.start = ends(Flag::StraightStart, Flag::RoundStart);
    look.end = ends(Flag::StraightEnd, Flag::RoundEnd);
}

// AtEnd means the file ended before another record began; an end within a record is Damaged. The
// style is not touched until the whole record has been read.
MlStyleRecord readMlStyle(AFILE& file, ZrDbMlineStyle& style, const ZrDbDatabase& drawing)
{
    ZrString line, value;
    do {
        if (!readLine(file, line))
            return MlStyleRecord::AtEnd;
    } while (line.empty());
    if (line != beginning)
        return MlStyleRecord::Damaged;
    ZrDbMlineStyle::Look look;
    ZrString name;
    // Starting at -1 keeps the loop going until the count has been read. A count of 0 ends it
    // right there, and negative ones are raised to 0 since complete could never equal them.
    for (long count = -1, complete = 0; complete != count;) {
        if (!readLine(file, line) || !readLine(file, value))
            return MlStyleRecord::Damaged;
        const long number = std::wcstol(value, nullptr, 10);
        // Colors before the first offset belong to the fill, later ones to the newest element. The
        // reference is taken anew for each pair because push_back may move the elements.
        ZrCmColor& color = look.elements.empty() ? look.fill : look.elements.back().color;
        switch (std::wcstol(line, nullptr, 10)) {
        case Code::Name: name = value; break;
        case Code::Description: look.description = value; break;
        case Code::Flags: zr::takeFlags(look, static_cast<int>(number)); break;
        case Code::Count: count = std::max(number, 0L); break;
        case Code::Offset: look.elements.push_back({.offset = std::wcstod(value, nullptr)}); break;
        case Code::Index: color = ZrCmColor::fromIndex(static_cast<short>(number)); break;
        case Code::Rgb: color = rgb(static_cast<int>(number)); break;
        case Code::Linetype: // the last value of each line
            if (look.elements.empty())
                return MlStyleRecord::Damaged;
            if (value != ofMultiline)
                SymUtil::getSymbolId(SymUtil::kLinetype, value, look.elements.back().linetype, &drawing);
            ++complete;
            break;
        default: break;
        }
    }
    // wcstod accepts "nan" and "inf", so such offsets get this far and are refused by setLook.
    return style.setLook(std::move(look)) == Zorv::eOk && style.setName(name) == Zorv::eOk
               ? MlStyleRecord::Read
               : MlStyleRecord::Damaged;
}

// The fill color must come before the first offset, and each linetype last in its element, because
// the reader assigns them by position.
bool writeMlStyle(AFILE& file, const ZrDbMlineStyle& style)
{
    const ZrDbMlineStyle::Look& look = style.look();
    afprintf(&file, L"%s\n%d\n%s\n%d\n%d\n%d\n%s\n", beginning, Code::Name, style.name(), Code::Flags,
             zr::flagsOf(look), Code::Description, look.description);
    writeColor(file, look.fill);
    afprintf(&file, L"%d\n%d\n", Code::Count, static_cast<int>(look.elements.size()));
    for (const ZrDbMlineStyle::Element& element : look.elements) {
        // Seventeen significant digits bring back exactly the same double.
        afprintf(&file, L"%d\n%.17g\n", Code::Offset, element.offset);
        writeColor(file, element.color);
        const ZrString linetype = ZrDbSymbolUtilities::getSymbolName(element.linetype);
        afprintf(&file, L"%d\n%s\n", Code::Linetype, linetype.empty() ? ZrString(ofMultiline) : linetype);
    }
    return !file.hasError();
}
