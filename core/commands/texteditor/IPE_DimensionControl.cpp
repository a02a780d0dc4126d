/*
 * Lets the user edit a dimension's text on a copy and carries back to the original what has
 * changed. The constructor writes prefix, suffix and alternate units of the style into the text of
 * the copy as letters; update_after_edit() turns them back into the value mark, or into a form of
 * the dimension's own. The original is open only before and after the editor runs, not while the
 * user types.
 */
#include "texteditor/IPE_DimensionControl.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMText.h"
#include "texteditor/constraint_texts.h"
#include "texteditor/texteditor.h"

namespace
{
const ZrString value = ZrDbDimension::valueMark, others = ZrDbDimension::alternateMark;

std::unique_ptr<ZrDbDimension> settledCopy(const ZrDbDimension& original)
{
    std::unique_ptr<ZrDbDimension> copy(ZrDbDimension::cast(original.clone()));
    copy->setDimensionStyle(original.dimensionStyle());
    copy->recomputeDimBlock();
    copy->setVariable(L"DIMTFILL", std::int16_t{0}); // it would hide what is selected
    const ZrDbHeaderValue factor = original.variable(L"DIMLFAC");
    const double* const ofSheets = std::get_if<double>(&factor);
    // The copy belongs to no drawing and can't tell that it lies on a sheet, where a negative
    // factor applies. So -2 is given to it as 2.
    const bool isOnSheet = original.database() && original.blockId() != original.database()->modelSpaceId();
    if (ofSheets && *ofSheets < 0 && isOnSheet)
        copy->setVariable(L"DIMLFAC", -*ofSheets);
    return copy;
}

bool isOn(const ZrDbDimension& dimension, const wchar_t* variable)
{
    // A variable that is missing or of another type counts as off.
    return dimension.variable(variable) == ZrDbHeaderValue(true);
}

bool isPlain(const ZrString& text)
{
    // Backslashes, braces and brackets have a meaning of their own in such texts, so a form with
    // them isn't taken apart.
    return text.find_first_of(L"\\{}[]") == text.npos;
}
} // namespace

// The members are built in the order of their declaration: m_look is taken from the finished copy,
// before separatePost() changes it.
IPE_DimensionControl::IPE_DimensionControl(const ZrDbDimension& original)
    : m_copy(settledCopy(original)), m_textBefore(original.dimensionText()), m_unit(value), m_look(*m_copy)
{
    separatePost();
}

ZrString IPE_DimensionControl::post() const
{
    const ZrDbHeaderValue now = m_copy->variable(L"DIMPOST");
    const ZrString* const text = std::get_if<ZrString>(&now);
    return text ? *text : ZrString();
}

// What stands before a radius takes the place of its letter, and stays where it is.
void IPE_DimensionControl::separatePost()
{
    const bool hasLetter =
        m_copy->isKindOf(ZrDbRadialDimension::desc()) || m_copy->isKindOf(ZrDbDiametricDimension::desc());
    const ZrString form = post();
    // With V for the value mark, "ca. V mm" gives "ca. " before and " mm" behind. A form without
    // the mark stands behind as a whole.
    const std::size_t at = form.find(value);
    const ZrString before = at == form.npos || hasLetter ? ZrString() : form.substr(0, at);
    const ZrString behind = at == form.npos ? form : form.substr(at + value.size());
    // Alternate units that the typed text already places aren't added a second time.
    const bool bringsOthers =
        isOn(*m_copy, L"DIMALT") && !m_copy->isAngular() && m_textBefore.find(others) == m_textBefore.npos;
    const ZrString unit = before + value + behind + (bringsOthers ? L" " + others : ZrString());
    const ZrString text = m_textBefore.empty() ? value : m_textBefore;
    // Then m_unit stays the bare value mark: there is nothing to separate, the form isn't plain,
    // or the typed text has no value that it could stand round.
    if (before.size() + behind.size() == 0 || !isPlain(before + behind) || text.find(value) == text.npos)
        return;
    m_unit = unit;
    // What is now in the text has to leave the style of the copy, or it would appear twice. Only
    // the part before a radius or diameter stays there.
    m_copy->setVariable(L"DIMPOST",
                        hasLetter && at != form.npos && at > 0 ? form.substr(0, at) + value : ZrString());
    m_copy->setDimensionText(ZrString(text).replaceAll(value, unit).c_str());
}

void IPE_DimensionControl::update_after_edit(ZrDbDimension& original) const
{
    // The look now against the one from before editing, so that only differences reach the
    // original.
    DimensionLook(*m_copy).applyChanges(m_look, original);
    ZrString text = m_copy->dimensionText();
    // While the unit is found unchanged, the original keeps its DIMPOST and the letters are simply
    // turned back below.
    const bool isWhole = text.find(m_unit) != text.npos;
    if (m_unit != value && !isWhole && !text.empty()) {
        // The user has changed it: then the dimension has a form of its own, and still measures.
        ZrString form = text;
        // DIMALT brings the alternate units, so they don't belong in DIMPOST.
        if (m_unit.ends_with(others) && form.ends_with(L" " + others))
            form = form.substr(0, form.size() - others.size() - 1);
        // The new letters can become the form only if no text was typed before, the value occurs
        // exactly once and no prefix stayed in the style. "V mm" changed to "V cm" then sets
        // DIMPOST to "V cm" and leaves the text empty. Otherwise the letters stay in the text, and
        // DIMPOST takes what the copy has, so that nothing is doubled.
        const bool isForm = m_textBefore.empty() && isPlain(form) && form.find(value) != form.npos &&
                            form.find(value) == form.rfind(value) && post().empty();
        original.setVariable(L"DIMPOST", isForm ? form : post());
        text = isForm ? ZrString() : text;
    }
    // With the unit "V mm", "about V mm" becomes "about V" again.
    text.replaceAll(m_unit, value);
    // A lone value mark says the same as an empty text, so changing one into the other isn't
    // written either.
    if (text == value)
        text = {};
    if (text != m_textBefore && !(text.empty() && m_textBefore == value))
        zrdbWriteEditedText(&original, text);
}

int IPEInvokeEditorOnDimension(ZrDbObjectId id)
{
    std::unique_ptr<IPE_DimensionControl> control;
    // The pointer lives in this condition only, so the original is closed again before the editor
    // starts.
    if (const ZrDbObjectPointer<ZrDbDimension> original(id); original)
        control = std::make_unique<IPE_DimensionControl>(*original.object());
    if (!control)
        return 0;
    IPESettings settings{{}, id};
    settings.isExpression = !get_variable_for_entity(id).isNull();
    settings.begin = settings.isExpression ? IPESettings::SelectsOtherwise : IPESettings::AsUsual;
    const int result = IPEInvokeEditorOn(&control->copy(), &settings);
    // The text of a constraint is an expression: it goes to the constraint to be checked, and
    // update_after_edit() isn't called.
    if (result && settings.isExpression)
        return validate_constraint(id, control->copy().textObject()->text());
    if (const ZrDbObjectPointer<ZrDbDimension> original(id, ZrDb::kForWrite); result && original)
        control->update_after_edit(*original.object());
    return result;
}
