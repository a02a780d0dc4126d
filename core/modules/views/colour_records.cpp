/*
 * Copies interface colours between plain records and a ZrApColorSettings. Tables made from the
 * .inc lists pair each member of a record with a property number, and fill and store walk them.
 * getCurrent, setCurrent and getSystem do this for as many records as they are given; the exported
 * functions just choose the records. Pointers are checked before the first copy, so a missing
 * record means that nothing is copied.
 */
#include "modules/views/colour_records.h"

#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "window/shown_colours.h"
#include "window/ZrApViewImp.h"

namespace
{

// One row of a table: the member of the record and the number of the property that belongs to it.
template <class Record> struct Field {
    unsigned Record::*value;
    unsigned property;
};

// The header reads the same .inc lists with another ZR_COLOUR that declares the members. Here a
// line ZR_COLOUR(x, 5) becomes the row {&Record::x, 5}, so one new line in a list gives both the
// member and its row.
#define ZR_COLOUR(field, property) {&Record::field, property},
// Declared without a body: a record type that has no table below fails to compile.
template <class Record> struct Fields;
template <> struct Fields<ZrColorSettings> {
    using Record = ZrColorSettings;
    static constexpr Field<Record> all[] = {
#include "application/ZrColorSettings.inc"
    };
};
template <> struct Fields<ZrColorSettingsEx> {
    using Record = ZrColorSettingsEx;
    static constexpr Field<Record> all[] = {
#include "application/ZrColorSettingsEx.inc"
    };
};
template <> struct Fields<ZrColorSettingsEx2> {
    using Record = ZrColorSettingsEx2;
    static constexpr Field<Record> all[] = {
#include "application/ZrColorSettingsEx2.inc"
    };
};
template <> struct Fields<ZrColorSettingsEx3> {
    using Record = ZrColorSettingsEx3;
    static constexpr Field<Record> all[] = {
#include "application/ZrColorSettingsEx3.inc"
    };
};
#undef ZR_COLOUR

template <class Record> void fill(Record& record, const ZrApColorSettings& settings)
{
    // The dot binds tighter than .*, so this reads as record.*(field.value), the member that the
    // row names.
    for (const Field<Record>& field : Fields<Record>::all)
        record.*field.value = settings.getDwordProperty(field.property);
}
template <class Record> void store(const Record& record, ZrApColorSettings& settings)
{
    for (const Field<Record>& field : Fields<Record>::all)
        settings.setDwordProperty(field.property, record.*field.value);
}

// The compiler deduces the record types, and the fold below calls fill once for each, from left to
// right.
template <class... Records> bool getCurrent(Records*... records)
{
    const ZrApColorSettings* const settings = ZrApAppImp::theApp()->getColorSettings();
    if (!settings || !(records && ...))
        return false;
    (fill(*records, *settings), ...);
    return true;
}

template <class... Records> bool setCurrent(Records*... records)
{
    constexpr unsigned monochromeVectors = 126;
    ZrApColorSettings* const settings = ZrApAppImp::theApp()->getColorSettings();
    if (!settings || !(records && ...))
        return false;
    (store(*records, *settings), ...);
    // Written after the records, so 0 holds even if one of them has set the same property.
    settings->setDwordProperty(monochromeVectors, 0);
    // The settings are already stored here; false then tells of the update and not of the records.
    return updateShownColours();
}

template <class... Records> bool getSystem(Records*... records)
{
    const ZrApDocImpDocument* const document = currentDocument();
    const ZrApViewImp* const view = document ? ZrApViewImp::getImp(document->view()) : nullptr;
    if (!view || !(records && ...))
        return false;
    // A local object takes the view's colours, so the settings of the application stay as they
    // are.
    ZrApColorSettings settings;
    view->getGraphicsSysColors(&settings);
    (fill(*records, settings), ...);
    return true;
}

} // namespace

// This and the functions below differ in how many records they take. Null is refused for any of
// them, so a caller with fewer records must use a shorter form.
bool zredGetCurrentColors(ZrColorSettings* colours)
{
    return getCurrent(colours);
}
bool zredSetCurrentColors(ZrColorSettings* colours)
{
    return setCurrent(colours);
}
bool zredGetSystemColors(ZrColorSettings* colours)
{
    return getSystem(colours);
}
bool zredGetCurrentColorsEx(ZrColorSettings* colours, ZrColorSettingsEx* ex)
{
    return getCurrent(colours, ex);
}
bool zredSetCurrentColorsEx(ZrColorSettings* colours, ZrColorSettingsEx* ex)
{
    return setCurrent(colours, ex);
}
bool zredGetSystemColorsEx(ZrColorSettings* colours, ZrColorSettingsEx* ex)
{
    return getSystem(colours, ex);
}
bool zredGetCurrentColorsEx2(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2)
{
    return getCurrent(colours, ex, ex2);
}
bool zredSetCurrentColorsEx2(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2)
{
    return setCurrent(colours, ex, ex2);
}
bool zredGetSystemColorsEx2(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2)
{
    return getSystem(colours, ex, ex2);
}
bool zredGetCurrentColorsEx3(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2,
                             ZrColorSettingsEx3* ex3)
{
    return getCurrent(colours, ex, ex2, ex3);
}
bool zredSetCurrentColorsEx3(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2,
                             ZrColorSettingsEx3* ex3)
{
    return setCurrent(colours, ex, ex2, ex3);
}
bool zredGetSystemColorsEx3(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2,
                            ZrColorSettingsEx3* ex3)
{
    return getSystem(colours, ex, ex2, ex3);
}
