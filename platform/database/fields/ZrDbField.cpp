/*
 * Holds the text of an annotation as a tree of field codes and answers them: variables of the
 * drawing, properties of objects, and formulas. setFieldCode() reads the tree, evaluate() lets
 * zr::evaluateInside() walk it from the innermost fields outwards, and getFieldCode() gives it
 * back as typed or with its values. A nested field must have its value before the one around it is
 * asked, since that value becomes part of the outer question. Values and numbers lie in the tree
 * itself, so they last until the next evaluation and are filed with it.
 */
#include "database/ZrDbField.h"

#include "database/annotation_scales.h"
#include "database/drawing_units.h"
#include "database/editor_hooks.h"
#include "database/fields/field_code.h"
#include "database/fields/formula.h"
#include "database/open_objects.h"
#include "database/partial_opening.h"
#include "database/stub.h"
#include "database/unit_texts.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"

#include <algorithm>
#include <cmath>
#include <memory>

ZR_RX_CLASS(ZrDbField, L"ZrDbObject", zrrxInstantiateClass<ZrDbField>)

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : ZrDbImpObject {
    zr::FieldCode text;
    ZrDbField::EvaluationStatus status = ZrDbField::kNotYetEvaluated;
};

Data& data(const ZrDbField* field)
{
    // The constructor always hands over a Data, which makes the cast valid. It gives a writable
    // one even for a const field, so whoever changes it has to call assertWriteEnabled() first.
    return static_cast<Data&>(*field->imp());
}

// "NAME ARGUMENT \f "FORMAT"", of which the format may be missing.
struct Question {
    ZrString kind, argument, format;

    // From \ZrVar TDCREATE \f "yyyy" come the kind \ZrVar, the argument TDCREATE and the format
    // yyyy. Without a blank the whole code is the kind, and the other two stay empty.
    explicit Question(const ZrString& code)
    {
        constexpr const wchar_t* formatHead = L"\\f \"";
        const std::size_t blank = code.find(L' '), at = code.find(formatHead, blank);
        kind = code.substr(0, blank);
        if (blank != ZrString::npos)
            argument = code.substr(blank, at == ZrString::npos ? at : at - blank).trim();
        if (at != ZrString::npos)
            format = code.substr(at + ZrString(formatHead).size());
        // The last quote ends the format, so quotes within it survive. If none closes it, all the
        // rest counts.
        format = format.substr(0, format.rfind(L'"'));
    }
};

// Looks only at the fields directly inside, and the first that names something wins. A reference
// is named by way of the text that it owns; without a text that kind is passed over, and the
// result may be null.
ZrDbObjectId namedObject(const zr::FieldCode& field, const ZrDbObject* text)
{
    for (const zr::FieldCode& each : field.inside) {
        if (each.code == zr::namesObject)
            return each.object;
        if (each.code == zr::namesReference && text)
            return text->ownerId();
    }
    return {};
}

// What follows the nested field that names the object, within the argument of the outer one. The
// second begins with the first, so a position found for one serves for comparing with the other.
constexpr const wchar_t *objectEnd = L").", *itsText = L").TextString";

// Objects whose texts the field repeats.
void collectTexts(const zr::FieldCode& field, std::vector<ZrDbObjectId>& objects)
{
    // The property stands in the parent, behind the nested field: hence the look at `after`. Only
    // its beginning is compared, as a format may follow.
    for (const zr::FieldCode& each : field.inside)
        if (each.code != zr::namesObject)
            collectTexts(each, objects);
        else if (each.after.substr(0, ZrString(itsText).size()).equalsNoCase(itsText))
            objects.push_back(each.object);
}

// Its text comes from the other one, perhaps through further ones: they would grow with each evaluation.
bool repeats(ZrDbObjectId object, ZrDbObjectId other)
{
    constexpr std::size_t most = 1000; // a longer chain isn't followed, and gets no answer
    std::vector<ZrDbObjectId> objects{object};
    // The list grows while it is walked, so it needs an index: iterators wouldn't survive the
    // growth. Nothing sorts out duplicates, and a ring that doesn't pass through `other` ends only
    // at the limit. An object that repeats itself is found in the first turn.
    for (std::size_t i = 0; i < objects.size(); ++i) {
        if (objects[i] == other || i == most)
            return true;
        const ZrDbObjectPointer<ZrDbObject> open(objects[i]);
        ZrDbField* field = nullptr;
        if (!open || ZrDbField::getField(open, L"TEXT", field) != Zorv::eOk)
            continue;
        collectTexts(data(field).text, objects);
        field->close();
    }
    return false;
}

bool isSameScale(double one, double other)
{
    constexpr double tolerance = 1e-6;
    // Relative, so that small scales are told apart as well as large ones: 0.02 and 0.02000001
    // differ by 5e-7 and are the same, 0.02 and 0.0201 are not.
    return std::abs(one / other - 1) < tolerance;
}

// Empty: the drawing's list lacks it.
ZrString listedScale(double ratio, ZrDbDatabase* drawing)
{
    std::unique_ptr<ZrDbObjectContextCollectionIterator> each(
        ZrDbObjectContextCollection(drawing).newIterator());
    for (; each && !each->done(); each->next()) {
        ZrDbObjectContext* context = nullptr;
        each->getContext(context);
        // Each context belongs to us, and is freed at the end of its turn or on the early return.
        const std::unique_ptr<ZrDbObjectContext> owned(context);
        double scale = 0;
        ZrString name;
        if (const auto* const known = ZrDbAnnotationScale::cast(context);
            known && known->getScale(scale) == Zorv::eOk && isSameScale(scale, ratio) &&
            known->getName(name) == Zorv::eOk)
            return name;
    }
    return {};
}

// As it was chosen there: whoever reads 1-1/2" = 1'-0" has no ruler for 1:8.
ZrString listedScale(double ratio, const ZrDbViewport& view)
{
    const ZrDbObjectPointer<ZrDbScale> own(view.annotationScale());
    // The view's own scale counts only while it still has the ratio that is shown. Several names
    // in the list may have the same ratio, and there the first one would win.
    return own && !own->isTemporaryScale() && isSameScale(own->scale(), ratio)
               ? own->scaleName()
               : listedScale(ratio, view.database());
}

// One from a corner shows nothing in its true size: unless somebody chose its scale, nobody wants to read it.
bool isSlanting(const ZrDbViewport& view)
{
    constexpr double slightly = 1e-6;
    // 1 for a plan, 0 for an elevation, between them for all others: the direction (1, 1, 1) gives
    // 0.577.
    const double rise = std::abs(view.viewDirection().normal().z);
    return rise > slightly && rise < 1 - slightly;
}

// Plans in meters have 1:50 on paper where a unit of them is 20 long there.
double onPaper(double ratio, const ZrDbLayout& sheet)
{
    constexpr int inches = 1, millimetres = 4; // of INSUNITS
    const double unit = zr::metresOfUnit(sheet.database()->imp()->header().insunits());
    const bool isMetric = sheet.plotPaperUnits() == ZrDbPlotSettings::kMillimetres;
    // A view at 20 in a drawing in meters, on a sheet in millimeters: 20 * 0.001 / 1 = 0.02, which
    // is 1:50. Sheets in anything but millimeters count as inches. A drawing without a known unit
    // keeps the ratio as it is.
    return unit > 0 ? ratio * zr::metresOfUnit(isMetric ? millimetres : inches) / unit : ratio;
}

// Of all views on a sheet: "1:50", or "1:50, 1:10". Without any it shows what is drawn on itself.
ZrString scalesOf(const ZrDbLayout& sheet)
{
    std::vector<ZrString> names, ofSlanting;
    constexpr int sheetItself = 1;
    for (const ZrDbObjectId id : sheet.getViewportArray()) {
        const ZrDbObjectPointer<ZrDbViewport> each(id);
        // Written as !(... > 0), so that a scale that isn't a number is left out, too.
        if (!each || each->number() == sheetItself || !each->isOn() || each->perspectiveEnabled() ||
            !(each->customScale() > 0))
            continue;
        const double ratio = onPaper(each->customScale(), sheet);
        const ZrString listed = listedScale(ratio, *each);
        // A slanting view with a listed scale is among the others. The rest wait in a list of
        // their own, which is used only if no other view has given a name.
        std::vector<ZrString>& all = listed.empty() && isSlanting(*each) ? ofSlanting : names;
        const ZrString name = listed.empty() ? nameOfRatio(ratio) : listed;
        // Compared by name, so five views at 1:50 give it once.
        if (std::ranges::find(all, name) == all.end())
            all.push_back(name);
    }
    ZrString all;
    for (const ZrString& name : names.empty() ? ofSlanting : names)
        all += (all.empty() ? L"" : L", ") + name;
    return all.empty() ? nameOfRatio(1) : all;
}

// "%lu2%pr1", as for objects; any other format is the picture of a date.
bool hasCodes(const ZrString& format)
{
    return format.starts_with(L"%");
}

// A title names its own sheet, and how large that shows the model, whichever one the user looks at.
ZrString answerOfSheet(const Question& question, const ZrDbObject* text)
{
    const bool isName = question.argument.equalsNoCase(L"CTAB");
    // Empty means "not for me" here and in answerOfDay(), and answerOfVariable() goes on to the
    // next source.
    if (!(question.format.empty() || hasCodes(question.format)) ||
        !(isName || question.argument.equalsNoCase(L"CANNOSCALE")))
        return {};
    const ZrDbObjectPointer<ZrDbLayout> sheet(zr::sheetOf(text));
    return !sheet ? ZrString() : isName ? sheet->getLayoutName() : scalesOf(*sheet);
}

const ZrDbDatabase* drawingOf(const ZrDbObject* text)
{
    // A text that is in no drawing yet is answered from the one people work on. There may be none
    // of that either, so the result can be null.
    const ZrDbDatabase* const own = text ? text->database() : nullptr;
    return own ? own : zrdbHostApplicationServices()->workingDatabase();
}

// The one that people work on has other days, as while a file is read.
ZrString answerOfDay(const Question& question, const ZrDbObject* text)
{
    const ZrDbDatabase* const drawing = drawingOf(text);
    const bool isSaved = question.argument.equalsNoCase(L"TDUPDATE");
    const auto write = zrdbEditorHooks().dateText;
    if (!drawing || !write || question.format.empty() || hasCodes(question.format) ||
        !(isSaved || question.argument.equalsNoCase(L"TDCREATE")))
        return {};
    const ZrDbDate day = isSaved ? drawing->tdupdate() : drawing->tdcreate();
    // A day of 0 was never set; the answer stays empty.
    return day.julianDay() > 0 ? write(day, question.format) : ZrString();
}

// Drawings don't keep the words of USERS1 to USERS5: in one that was opened nobody has set them yet.
bool areForgottenWith(const ZrString& variable)
{
    const ZrString begin = L"USERS";
    return variable.substr(0, begin.size()).equalsNoCase(begin);
}

bool answerOfVariable(const Question& question, const ZrDbObject* text, zr::FieldCode& field)
{
    const bool isCoded = hasCodes(question.format);
    const auto read = zrdbEditorHooks().variableText;
    // Kept before the value is overwritten, as it may be needed again below.
    const ZrString shown = field.value;
    field.value = answerOfSheet(question, text);
    if (field.value.empty())
        field.value = answerOfDay(question, text);
    // Sheet and day come first, because the hook knows only the variables of the moment. It gets
    // no coded format: "%lu2%pr1" is applied further down, to the plain value that it returns.
    if (field.value.empty() &&
        !(read && read(question.argument, isCoded ? ZrString() : question.format, field.value)))
        return false;
    // The hook did answer, but with nothing: what the field showed before stays, and counts as a
    // success.
    if (field.value.empty() && areForgottenWith(question.argument)) {
        field.value = shown;
        return true;
    }
    if (const ZrDbDatabase* const drawing = drawingOf(text); isCoded && drawing)
        field.value = zr::variableText(field.value, question.format, *drawing, field.number);
    return true;
}

bool answer(const Question& question, ZrDbObjectId object, const ZrDbObject* text, zr::FieldCode& field)
{
    // No number of an earlier evaluation may remain when the new answer is mere text or fails.
    field.number = NAN;
    if (question.kind == L"\\ZrVar")
        return answerOfVariable(question, text, field);
    const std::size_t dot = question.argument.find(objectEnd);
    // Refused only for the text itself as the property; other properties of the same object can't
    // make it grow.
    if (dot != ZrString::npos && question.argument.substr(dot).equalsNoCase(itsText) && text &&
        repeats(object, text->objectId()))
        return false;
    // The 2 skips ")." so that ").Area" asks for "Area".
    return question.kind == L"\\ZrObjProp" && dot != ZrString::npos && !object.isNull() &&
           zr::propertyText(object, question.argument.substr(dot + 2), question.format, field.value,
                            field.number);
}

bool answerFormula(const Question& question, const ZrDbObject* text, zr::CellNumbers* cells,
                   zr::FieldCode& field)
{
    // Nested fields enter the calculation as calculable() gives them, not as the filled text that
    // the question was made of, which is meant for reading.
    const ZrString formula = field.inside.empty() ? question.argument : Question(field.calculable()).argument;
    if (!zr::calculate(formula, cells, field.number)) {
        field.number = NAN;
        return false;
    }
    field.value = zr::numberText(field.number, question.format, drawingOf(text));
    // Comes after the text, which is made from the full result; what is kept for further use
    // follows the format.
    field.number = zr::shownNumber(field.number, question.format);
    return true;
}

} // namespace

bool zr::evaluateInside(FieldCode& field, const ZrDbObject* text, CellNumbers* cells)
{
    constexpr std::size_t longest = 2000; // a field may repeat a text that holds fields
    bool isWhole = true;
    for (FieldCode& each : field.inside) {
        if (each.code == namesObject || each.code == namesReference)
            continue;
        // With &= the call is made even after a failure, so one field without an answer doesn't
        // keep its neighbours from theirs.
        isWhole &= evaluateInside(each, text, cells);
        // It keeps its last value, though the fields inside it were evaluated just now.
        if (each.isLeftBehind())
            continue;
        // Filled only here, when the values inside are new.
        const Question question(each.filled());
        const ZrDbObjectId object = namedObject(each, text);
        // Lives until the end of the turn, as the answer below reads the object.
        const ReadableObject readable(object);
        const bool isKnown = each.code.starts_with(formulaBegin) ? answerFormula(question, text, cells, each)
                                                                 : answer(question, object, text, each);
        // A failed attempt may have emptied the value, so it is always replaced. Without the
        // limit, texts that repeat each other's fields could swell from one evaluation to the
        // next.
        each.value = isKnown ? each.value.substr(0, longest) : ZrString(noAnswer);
        isWhole &= isKnown;
    }
    return isWhole;
}

// Both must have the same shape, as their nested fields are matched by index. Where only the copy
// lost its object, the property turns into a formula that no longer needs one.
void zr::keepNumbers(FieldCode& copy, const FieldCode& original)
{
    for (std::size_t i = 0; i < copy.inside.size(); ++i) {
        FieldCode& each = copy.inside[i];
        const FieldCode& from = original.inside[i];
        if (!each.isLeftBehind() || from.isLeftBehind())
            continue;
        const Question question(from.filled());
        const std::size_t dot = question.argument.find(objectEnd);
        const ZrString formula = dot == ZrString::npos
                                     ? ZrString()
                                     : propertyAsFormula(namedObject(from, nullptr),
                                                         question.argument.substr(dot + 2), question.format);
        // It isn't a property that can be written so, but fields deeper inside may be.
        if (formula.empty()) {
            keepNumbers(each, from);
            continue;
        }
        each.code = formula;
        // The formula is complete by itself; the old nested fields would be shown after it.
        each.inside.clear();
    }
}

// Open to changes without any check: the caller must have the field open for writing.
zr::FieldCode& zr::codeOf(ZrDbField& field)
{
    return data(&field).text;
}

ZrDbField::ZrDbField() : ZrDbObject(new Data) {}

Status ZrDbField::setFieldCode(const wchar_t* text, const ZrDbDatabase* drawing)
{
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk) {
        // Given, then the field's own, then the one people work on.
        if (!drawing)
            drawing = database() ? database() : zrdbHostApplicationServices()->workingDatabase();
        data(this).text = zr::FieldCode::read(text, drawing);
        data(this).status = kNotYetEvaluated;
    }
    return status;
}

// Shared by the filled text, edits of it and the spans, so that positions fit the text as long as
// all are asked with the same flag.
static zr::FieldCode::Values valuesFor(int flag)
{
    using enum zr::FieldCode::Values;
    return flag == ZrDbField::kParagraphText ? WithoutCodes : AsTheyAre;
}

ZrString ZrDbField::getFieldCode(int flag) const
{
    const zr::FieldCode& text = data(this).text;
    return flag == kFieldCode ? text.typed() : text.filled(valuesFor(flag));
}

ZrString ZrDbField::typedAfterEdit(const ZrString& edited, int flag) const
{
    return data(this).text.typedAfterEdit(edited, valuesFor(flag));
}

// Failed means that at least one nested field has no answer; the others still have their new
// values.
Status ZrDbField::evaluate(const ZrDbObject* text)
{
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        data(this).status = zr::evaluateInside(data(this).text, text) ? kSuccess : kFailed;
    return status;
}

ZrDbField::EvaluationStatus ZrDbField::evaluationStatus() const
{
    return data(this).status;
}

int ZrDbField::childCount() const
{
    return static_cast<int>(data(this).text.inside.size());
}

ZrString ZrDbField::childText(int index) const
{
    return index >= 0 && index < childCount() ? data(this).text.inside[static_cast<std::size_t>(index)].value
                                              : ZrString();
}

ZrString ZrDbField::childCode(int index) const
{
    // typed() leaves out the marks around a field; with them the result can be typed as a text of
    // its own.
    return index >= 0 && index < childCount()
               ? zr::fieldBegin + data(this).text.inside[static_cast<std::size_t>(index)].typed() +
                     zr::fieldEnd
               : ZrString();
}

bool ZrDbField::isChildLeftBehind(int index) const
{
    return index >= 0 && index < childCount() &&
           data(this).text.inside[static_cast<std::size_t>(index)].isLeftBehind();
}

// Where the nested field stands in the text that getFieldCode() gives for the same flag. In "A: 12
// m, 7" with the fields 12 and 7, the first has 3 to 5; then " m, " moves the second to 9 to 10. A
// negative index gives an empty span before the first field, one that is too large the span of the
// last.
ZrDbField::Span ZrDbField::childSpan(int index, int flag) const
{
    const zr::FieldCode& text = data(this).text;
    Span span{text.code.size(), text.code.size()};
    for (int i = 0; i <= index && i < childCount(); ++i) {
        const zr::FieldCode& each = text.inside[static_cast<std::size_t>(i)];
        if (i > 0)
            span.from = span.to + text.inside[static_cast<std::size_t>(i) - 1].after.size();
        span.to = span.from + each.shown(valuesFor(flag)).size();
    }
    return span;
}

Status ZrDbField::removeChild(int index)
{
    if (index < 0 || index >= childCount())
        return Zorv::eBadArgument;
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    zr::FieldCode& text = data(this).text;
    // The text behind the field hangs on it, and goes over to what stands before: the beginning
    // for the first one, otherwise the neighbour's `after`. This has to happen before the erasing,
    // which would take it along.
    const auto gone = text.inside.begin() + index;
    (index == 0 ? text.code : (gone - 1)->after) += gone->after;
    text.inside.erase(gone);
    return Zorv::eOk;
}

ZrDbObjectIdArray ZrDbField::objects() const
{
    return data(this).text.objects();
}

void ZrDbField::dwgOutFields(ZrDbDwgFiler* filer) const
{
    data(this).text.out(*filer);
    // The number of the status is what files hold, so the enumerators must keep theirs.
    // dwgInFields() reads in this same order.
    filer->writeByte(static_cast<std::uint8_t>(data(this).status));
}

Status ZrDbField::dwgInFields(ZrDbDwgFiler* filer)
{
    data(this).text.in(*filer);
    data(this).status = static_cast<EvaluationStatus>(filer->readByte());
    // Also tells whether either of the reads above has failed.
    return filer->filerStatus();
}
