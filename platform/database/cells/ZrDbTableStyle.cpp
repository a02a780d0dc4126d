/*
 * Keeps the look of tables (margins, switches and a look for each kind of row) as a database
 * object. The same checks guard it on both ways in: fields that are read and looks that a program
 * sets are taken as a whole or refused as a whole. The name isn't part of that data, it comes from
 * the dictionary that owns the style. The functions after the class build the usual look for
 * inches or millimetres, switch between the two, fill in missing text styles and put the default
 * style into a drawing.
 */
#include "database/ZrDbTableStyle.h"

#include <algorithm>
#include <cmath>

#include "database/cells/filed_looks.h"
#include "database/text/used_style.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbMText.h"

ZR_RX_CLASS(ZrDbTableStyle, L"ZrDbObject", zrrxInstantiateClass<ZrDbTableStyle>)

using Status = Zorv::ErrorStatus;

namespace
{

constexpr const wchar_t* standard = L"Standard";

// In inches, on the sheet.
constexpr double letters = 0.2, lettersOfTitle = 0.3, margin = 0.06;
constexpr double millimetresForThem = 12.5;

// The sizes above are multiplied by the scale. With 12.5, letters become 2.5 high, those of the
// title 3.75, and margins 0.75.
ZrDbTableStyle::Look usualLook(double scale)
{
    ZrDbTableStyle::Look look;
    look.marginAcross = look.marginUpright = margin * scale;
    for (TableRowLook& row : look.rows)
        row.textHeight = letters * scale;
    look.rows[ZrDbTableStyle::Title].textHeight = lettersOfTitle * scale;
    for (const int row : {ZrDbTableStyle::Title, ZrDbTableStyle::Header})
        look.rows[row].alignment = ZrDbMText::kMiddleCenter;
    return look;
}

struct StyleData : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
        // Reading and writing both pass through this copy in the same order of fields. When a read
        // is refused, the look that was there before stays whole.
        ZrDbTableStyle::Look told = look;
        f(0, told.description);
        for (bool* const value : {&told.growsUp, &told.hasTitle, &told.hasHeader})
            f(0, *value);
        f(0, told.marginAcross);
        f(0, told.marginUpright);
        for (TableRowLook& row : told.rows) {
            f(0, row.textStyle);
            f(0, row.textHeight);
            f.byte(0, row.alignment);
            zr::fields(f, row.textColor);
            zr::fields(f, row.fill);
            for (TableRule& rule : row.rules)
                zr::fields(f, rule);
        }
        if (f.reads())
            told.isPossible() ? void(look = std::move(told)) : f.refuse();
    }

    ZrDbTableStyle::Look look = usualLook(1);
};

StyleData& data(const ZrDbTableStyle* style)
{
    // The cast holds because the constructor of ZrDbTableStyle hands a StyleData to its base
    // class.
    return static_cast<StyleData&>(*style->imp());
}

} // namespace

bool TableRowLook::isPossible() const
{
    return std::isfinite(textHeight) && textHeight > 0 && alignment >= ZrDbMText::kTopLeft &&
           alignment <= ZrDbMText::kBottomRight;
}

bool ZrDbTableStyle::Look::isPossible() const
{
    // Once neither margin is negative, one test of their sum finds an infinite one among them; NaN
    // already fails the comparisons with 0.
    return marginAcross >= 0 && marginUpright >= 0 && std::isfinite(marginAcross + marginUpright) &&
           std::ranges::all_of(rows, &TableRowLook::isPossible);
}

ZrDbTableStyle::ZrDbTableStyle() : ZrDbObject(new StyleData) {}

ZrString ZrDbTableStyle::name() const
{
    // Stays empty as long as no dictionary that can be opened owns the style.
    ZrString name;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(ownerId()); styles)
        styles->nameAt(objectId(), name);
    return name;
}

const ZrDbTableStyle::Look& ZrDbTableStyle::look() const
{
    return data(this).look;
}

Status ZrDbTableStyle::setLook(const Look& look)
{
    // Tested before the style is asked whether it may be written, so an impossible look gives
    // eBadArgument even on a style that is open for reading.
    if (!look.isPossible())
        return Zorv::eBadArgument;
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).look = look;
    return status;
}

// Styles of a drawing

void zrdbInitializeToMetric(ZrDbTableStyle& style)
{
    style.setLook(usualLook(millimetresForThem));
}

// Switches a style to the other unit if it still has exactly the usual look of that unit, such as
// letters of 0.2 that become 2.5. A look that somebody has changed stays. Text styles are copied
// into both looks, so they neither spoil the comparison nor get lost.
void zr::useSizes(ZrDbTableStyle& style, bool isMetric)
{
    const auto withItsLetters = [&](double scale) {
        ZrDbTableStyle::Look look = usualLook(scale);
        for (std::size_t row = 0; row < look.rows.size(); ++row)
            look.rows[row].textStyle = style.look().rows[row].textStyle;
        return look;
    };
    if (style.look() == withItsLetters(isMetric ? 1 : millimetresForThem))
        style.setLook(withItsLetters(isMetric ? millimetresForThem : 1));
}

void zr::nameTextStyle(ZrDbTableStyle& style, ZrDbObjectId usual)
{
    ZrDbTableStyle::Look look = style.look();
    for (TableRowLook& row : look.rows)
        if (row.textStyle.isNull())
            row.textStyle = usual;
    // A style that had its text styles already isn't written at all.
    if (look != style.look())
        style.setLook(look);
}

ZrDbObjectId tableStyleNamed(const ZrDbDatabase& drawing, const wchar_t* name)
{
    ZrDbObjectId id;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.tableStyleDictionaryId()); styles)
        styles->getAt(name, id);
    return id;
}

ZrDbObjectId createDefaultTableStyle(ZrDbDatabase& drawing)
{
    // A style of that name is handed back as it is, whatever its sizes are.
    if (const ZrDbObjectId there = tableStyleNamed(drawing, standard); !there.isNull())
        return there;
    auto style = std::make_unique<ZrDbTableStyle>();
    if (drawing.measurement())
        zrdbInitializeToMetric(*style);
    zr::nameTextStyle(*style, zr::standardTextStyle(&drawing));
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.tableStyleDictionaryId(), ZrDb::kForWrite);
    ZrDbObjectId id;
    // If the dictionary refuses it, the unique_ptr still owns the style and deletes it.
    if (!styles || styles->setAt(standard, style.get(), id) != Zorv::eOk)
        return {};
    // Ownership has gone over with setAt, so the pointer is let go before the style is closed.
    style.release()->close();
    return id;
}

Status getTableStyleNameFromDbById(ZrDbObjectId id, ZrString& name)
{
    const ZrDbObjectPointer<ZrDbTableStyle> style(id);
    // The caller's name stays untouched when the style can't be opened.
    if (!style)
        return style.openStatus();
    name = style->name();
    return Zorv::eOk;
}
