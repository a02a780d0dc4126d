/*
 * Gives the dimensions of old files the units and decimals of their drawing, since those files
 * can't say them apart. On reading, countAsDrawing changes the current values and the dimension
 * styles, either by the single unit number that the file names or by the drawing's units and what
 * the pictures of dimensions show. On writing, withOwnUnits reckons what the reading side would
 * come to and stores as a dimension's own values what differs from that. Both go through
 * countingAs, so a change to its rules alters what is read and what is written.
 */
#include "database/exchange/old_units.h"

#include <algorithm>
#include <cmath>
#include <cwchar>

#include "database/clone/cloner.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/own_values.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbText.h"

namespace
{

// Values as in LUNITS. Their order is used: above decimal come engineering, architectural and
// fractional units, and from architectural on lengths have fractions.
constexpr short decimal = 2, architectural = 4;

// The decimals that pictures show, or the power of 2 of their fractions.
struct Precision {
    int lengths = 0, angles = 0;
};

// Counts the digits in a row from there on: "12.125 m" from behind the point gives 3. Zero if none
// follows or the text ends.
int digitsAt(const ZrString& text, std::size_t from)
{
    std::size_t end = from;
    while (end < text.size() && text[end] >= L'0' && text[end] <= L'9')
        ++end;
    return static_cast<int>(end - from);
}

// Only ever raises what is known, so the finest text of all decides. A text with neither slash,
// point nor comma changes nothing.
void addPrecision(const ZrString& told, Precision& most)
{
    const bool isAngle = told.find(L"%%d") != told.npos || told.find(L"\u00B0") != told.npos;
    int& known = isAngle ? most.angles : most.lengths;
    if (const std::size_t slash = told.find_last_of(L"/"); slash != told.npos) {
        // The number behind the last slash: "5 3/16" gives 16, and log2 makes 4 of it. Text that
        // is no number gives 0 and must not reach the logarithm.
        const long parts = std::wcstol(told.c_str() + slash + 1, nullptr, 10);
        known = std::max(known, parts > 0 ? static_cast<int>(std::log2(parts)) : 0);
    } else if (const std::size_t point = told.find_last_of(L".,"); point != told.npos) {
        // Here the last point or comma counts, so "1,234.50" has two decimals.
        known = std::max(known, digitsAt(told, point + 1));
    }
}

Precision precisionOfPictures(ZrDbImpDatabase& drawing)
{
    Precision most;
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(drawing.table(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        // Pictures of dimensions lie in anonymous blocks with such names. Other blocks would bring
        // in numbers that have nothing to do with dimensions.
        if (!ZrDbSymbolUtilities::getSymbolName(blocks->idAt(i)).starts_with(L"*D"))
            continue;
        for (const ZrDbObjectId id : zr::entitiesOf(blocks->idAt(i)))
            if (const ZrDbObjectPointer<ZrDbText> text(id); text)
                addPrecision(text->textString(), most);
    }
    return most;
}

// Today's programs write dimensions into such files that are finer than the drawing's own numbers: what is
// rounded away would be wrong. Survey programs name eight decimals that nobody wants to see.
ZrDbHeader countingAs(const ZrDbHeader& drawing, ZrDbHeader look, const Precision& shown = {})
{
    constexpr int most = 8;
    // What the pictures show is never cut, except by the limit of 8.
    const auto precision = [=](int shown, int wanted) {
        return static_cast<short>(std::min(std::max(shown, wanted), most));
    };
    // Decimal and scientific drawings leave the style its own unit.
    if (drawing.lunits() > decimal)
        look.setDimlunit(drawing.lunits());
    const bool hasFractions = drawing.lunits() >= architectural;
    // With decimals the smaller of both numbers is wanted: a style with 8 in a drawing with 4 gets
    // 4, and 6 if some picture shows six. With fractions the style's number isn't asked, as it may
    // have been meant as decimals.
    look.setDimdec(precision(shown.lengths,
                             hasFractions ? drawing.luprec() : std::min(look.dimdec(), drawing.luprec())));
    look.setDimtdec(look.dimdec());
    if (hasFractions) {
        constexpr short inLine = 2; // stacked ones came later
        look.setDimfrac(inLine);
    }
    constexpr short radians = 3; // bearings say where something lies, and not how wide it is
    if (drawing.aunits() <= radians) {
        look.setDimaunit(drawing.aunits());
        look.setDimadec(precision(shown.angles, drawing.auprec()));
    }
    return look;
}

// The name must be one that the table of header variables knows, as the method found is used at
// once.
ZrDbHeaderValue valueIn(const ZrDbHeader& look, const wchar_t* name)
{
    return zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look);
}

// Releases 13 and 14 had one number for the unit and for how fractions stand.
ZrDbHeader withOneUnit(ZrDbHeader look)
{
    constexpr short fractional = 5, inLine = 2;
    // Throws if the variable doesn't hold a short.
    const auto unit = std::get<short>(valueIn(look, L"DIMUNIT"));
    const bool isInLine = unit == architectural + 2 || unit == fractional + 2;
    // 6 becomes unit 4 with fractions in line, 7 becomes 5 likewise; 3 to 5 stay as they are with
    // stacked fractions. Up to 2, and above 7, nothing changes.
    if (unit > decimal && (isInLine || unit <= fractional)) {
        look.setDimlunit(isInLine ? unit - 2 : unit);
        look.setDimfrac(isInLine ? inLine : 0);
    }
    return look;
}

} // namespace

void zr::countAsDrawing(ZrDbImpDatabase& read, std::set<ZrString>& told)
{
    // A copy, because the header is overwritten below and then compared with what it was.
    const ZrDbHeader drawing = read.header();
    const Precision shown = precisionOfPictures(read);
    // A file that names this number has said how its dimensions count, so neither the drawing's
    // units nor the pictures are asked.
    const bool hasOneUnit = told.contains(L"DIMUNIT");
    const auto changed = [&](const ZrDbHeader& look) {
        return hasOneUnit ? withOneUnit(look) : countingAs(drawing, look, shown);
    };
    const ZrDbObjectPointer<ZrDbSymbolTable> styles(read.table(SymbolKind::DimStyle));
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(styles->idAt(i), ZrDb::kForWrite); style)
            style->setDimstyleData(changed(style->values()));
    read.header() = changed(drawing);
    // Names whose value has changed join those that the file told, so the caller gets the set back
    // larger.
    for (const wchar_t* const name :
         {L"DIMLUNIT", L"DIMDEC", L"DIMTDEC", L"DIMFRAC", L"DIMAUNIT", L"DIMADEC"})
        if (valueIn(read.header(), name) != valueIn(drawing, name))
            told.insert(name);
}

// Null: the dimension needs nothing of its own. Otherwise a changed copy; the given one stays
// untouched.
std::unique_ptr<ZrDbDimension> zr::withOwnUnits(const ZrDbDimension& dimension, const ZrDbHeader& drawing)
{
    // What a reader would make of a default style in this drawing, without knowing any picture.
    const ZrDbHeader look = lookOf(dimension), asRead = countingAs(drawing, ZrDbHeader());
    std::unique_ptr<ZrDbDimension> changed;
    const auto keep = [&](const wchar_t* name) {
        if (valueIn(look, name) == valueIn(asRead, name) || hasOwnValue(dimension, name))
            return;
        // Copied at the first difference only, so that most calls for plain dimensions cost no
        // clone.
        if (!changed)
            changed.reset(static_cast<ZrDbDimension*>(dimension.clone()));
        setOwnValue(*changed, name, valueIn(look, name));
    };
    const bool isAngular = dimension.isAngular();
    keep(isAngular ? L"DIMAUNIT" : L"DIMLUNIT");
    // If both sides are decimal, differences in decimals are let go. If the dimension is decimal
    // and the drawing architectural, the larger is 4, and decimals and fractions are kept as well.
    if (std::max(look.dimlunit(), asRead.dimlunit()) > decimal && !isAngular)
        for (const wchar_t* const name : {L"DIMDEC", L"DIMFRAC"})
            keep(name);
    return changed;
}
