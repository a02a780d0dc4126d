#include "database/exchange/old/old_units.h"

#include <algorithm>
#include <cmath>
#include <cwctype>
#include <regex>
#include <string>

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

constexpr short decimal = 2, architectural = 4;

// As DIMAUNIT and DIMADEC have it.
struct AngleForm {
    enum : short { None = -1, Degrees, DegreesMinutesSeconds, Grads, Radians };
    short unit = None, decimals = 0;
};

// The decimals that pictures show, or the power of 2 of their fractions.
struct Precision {
    int lengths = 0, angles = 0; // such as the drawing has
    bool hasCommas = false, hasPoints = false;
};

// 59°32', 59.53°, 66.145g or 1.03r, and their tolerances.
AngleForm angleFormOf(const ZrString& told)
{
    static const std::wregex angle(
        LR"(\d(?:[.,](\d+))?(?:(?:%%[dD]|\u00B0)( *\d+'( *\d+(?:[.,](\d+))?")?)?|([gr])(?![[:alnum:]])))");
    enum { Decimals = 1, Minutes, Seconds, DecimalsOfSeconds, Letter };
    constexpr int ofMinutes = 2, ofSeconds = 4;
    AngleForm form;
    const std::wstring text(told);
    for (std::wsregex_iterator each(text.begin(), text.end(), angle), end; each != end; ++each) {
        const auto& found = *each;
        const auto decimals = found[Seconds].matched   ? ofSeconds + found.length(DecimalsOfSeconds)
                              : found[Minutes].matched ? ofMinutes
                                                       : found.length(Decimals);
        const short unit = found[Minutes].matched      ? AngleForm::DegreesMinutesSeconds
                           : !found[Letter].matched    ? AngleForm::Degrees
                           : found.str(Letter) == L"g" ? AngleForm::Grads
                                                       : AngleForm::Radians;
        form = {std::max(form.unit, unit), std::max(form.decimals, static_cast<short>(decimals))};
    }
    return form;
}

int decimalsOfLengths(const ZrString& told)
{
    static const std::wregex end(LR"(/(\d+)|[.,](\d+))");
    int most = 0;
    const std::wstring text(told);
    for (std::wsregex_iterator each(text.begin(), text.end(), end), last; each != last; ++each)
        most = std::max(most, (*each)[1].matched
                                  ? static_cast<int>(std::log2(std::max(std::stod(each->str(1)), 1.0)))
                                  : static_cast<int>(each->length(2)));
    return most;
}

bool hasBetweenDigits(const ZrString& told, wchar_t separator)
{
    for (std::size_t i = 1; i + 1 < told.size(); ++i)
        if (told[i] == separator && std::iswdigit(told[i - 1]) && std::iswdigit(told[i + 1]))
            return true;
    return false;
}

// It counts as the drawing does, or leaves its minutes out.
bool isUsual(const AngleForm& angle, int unitOfDrawing)
{
    return angle.unit == unitOfDrawing || (angle.unit == AngleForm::Degrees && angle.decimals == 0);
}

template <class Visit> void forEachText(ZrDbObjectId picture, const Visit& visit)
{
    for (const ZrDbObjectId id : zr::entitiesOf(picture))
        if (const ZrDbObjectPointer<ZrDbText> text(id); text)
            visit(text->textString());
}

Precision precisionOfPictures(ZrDbImpDatabase& drawing)
{
    Precision most;
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(drawing.table(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i)
        if (ZrDbSymbolUtilities::getSymbolName(blocks->idAt(i)).starts_with(L"*D"))
            forEachText(blocks->idAt(i), [&](const ZrString& told) {
                most.hasCommas |= hasBetweenDigits(told, L',');
                most.hasPoints |= hasBetweenDigits(told, L'.');
                if (const AngleForm angle = angleFormOf(told); angle.unit == AngleForm::None)
                    most.lengths = std::max(most.lengths, decimalsOfLengths(told));
                else if (isUsual(angle, drawing.header().aunits()))
                    most.angles = std::max<int>(most.angles, angle.decimals);
            });
    return most;
}

// Today's programs write dimensions into such files that are finer than the drawing's own numbers: what is
// rounded away would be wrong. Survey programs name eight decimals that nobody wants to see.
ZrDbHeader countingAs(const ZrDbHeader& drawing, ZrDbHeader look, const Precision& shown = {})
{
    constexpr int most = 8;
    const auto precision = [=](int shown, int wanted) {
        return static_cast<short>(std::min(std::max(shown, wanted), most));
    };
    if (drawing.lunits() > decimal)
        look.setDimlunit(drawing.lunits());
    if (shown.hasCommas && !shown.hasPoints) // variables for that came later
        look.setDimdsep(L",");
    const bool hasFractions = drawing.lunits() >= architectural;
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

ZrDbHeaderValue valueIn(const ZrDbHeader& look, const wchar_t* name)
{
    return zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look);
}

// Releases 13 and 14 had one number for the unit and for how fractions stand, and at first angles had as many
// decimals as lengths.
ZrDbHeader withOneUnit(ZrDbHeader look, bool tellsDecimalsOfAngles)
{
    if (!tellsDecimalsOfAngles)
        look.setDimadec(-1);
    constexpr short fractional = 5, inLine = 2;
    const auto unit = std::get<short>(valueIn(look, L"DIMUNIT"));
    const bool isInLine = unit == architectural + 2 || unit == fractional + 2;
    if (unit > decimal && (isInLine || unit <= fractional)) {
        look.setDimlunit(isInLine ? unit - 2 : unit);
        look.setDimfrac(isInLine ? inLine : 0);
    }
    return look;
}

} // namespace

void zr::countAsDrawing(ZrDbImpDatabase& read, std::set<ZrString>& told)
{
    const ZrDbHeader drawing = read.header();
    const Precision shown = precisionOfPictures(read);
    const bool hasOneUnit = told.contains(L"DIMUNIT"), tellsDecimalsOfAngles = told.contains(L"DIMADEC");
    const auto changed = [&](const ZrDbHeader& look) {
        return hasOneUnit ? withOneUnit(look, tellsDecimalsOfAngles) : countingAs(drawing, look, shown);
    };
    const ZrDbObjectPointer<ZrDbSymbolTable> styles(read.table(SymbolKind::DimStyle));
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(styles->idAt(i), ZrDb::kForWrite); style)
            style->setDimstyleData(changed(style->values()));
    read.header() = changed(drawing);
    for (const wchar_t* const name :
         {L"DIMLUNIT", L"DIMDEC", L"DIMTDEC", L"DIMFRAC", L"DIMAUNIT", L"DIMADEC", L"DIMDSEP"})
        if (valueIn(read.header(), name) != valueIn(drawing, name))
            told.insert(name);
}

void zr::keepAnglesShown(ZrDbImpDatabase& read)
{
    read.stubs().forEach([&](ZrDbStub& stub) {
        const ZrDbObjectId id(&stub);
        if (id.isErased() || !id.objectClass()->isDerivedFrom(ZrDbDimension::desc()))
            return;
        const ZrDbObjectPointer<ZrDbDimension> dimension(id, ZrDb::kForWrite);
        if (!dimension || !dimension->isAngular())
            return;
        AngleForm shown;
        forEachText(dataOf(dimension.object()).shownBlock(), [&](const ZrString& told) {
            if (const AngleForm angle = angleFormOf(told); angle.unit != AngleForm::None)
                shown = angle;
        });
        if (shown.unit == AngleForm::None || isUsual(shown, read.header().aunits()))
            return;
        for (const auto& [name, value] : {std::pair(L"DIMAUNIT", shown.unit), {L"DIMADEC", shown.decimals}})
            if (!hasOwnValue(*dimension, name))
                setOwnValue(*dimension, name, value);
    });
}

std::unique_ptr<ZrDbDimension> zr::withOwnUnits(const ZrDbDimension& dimension, const ZrDbHeader& drawing)
{
    const ZrDbHeader look = lookOf(dimension), asRead = countingAs(drawing, ZrDbHeader());
    std::unique_ptr<ZrDbDimension> changed;
    const auto keep = [&](const wchar_t* name) {
        if (valueIn(look, name) == valueIn(asRead, name) || hasOwnValue(dimension, name))
            return;
        if (!changed)
            changed.reset(static_cast<ZrDbDimension*>(dimension.clone()));
        setOwnValue(*changed, name, valueIn(look, name));
    };
    const bool isAngular = dimension.isAngular();
    keep(isAngular ? L"DIMAUNIT" : L"DIMLUNIT");
    if (isAngular && look.dimaunit() != asRead.dimaunit())
        keep(L"DIMADEC");
    if (std::max(look.dimlunit(), asRead.dimlunit()) > decimal && !isAngular)
        for (const wchar_t* const name : {L"DIMDEC", L"DIMFRAC"})
            keep(name);
    return changed;
}
