#include "database/fields/field_code.h"

#include <algorithm>
#include <cwchar>

#include "database/clone/origins.h"
#include "database/drawing_units.h"
#include "database/header_methods.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbMText.h"

namespace zr
{

namespace
{

constexpr std::size_t markerSize = 2;
constexpr int deepest = 8; // foreign drawings may nest them as they like
constexpr std::size_t mostInside = 1000;

struct FieldRange {
    std::size_t first, last; // with the markers, and behind them
};

// The next field, with all that it holds.
bool findField(const ZrString& text, std::size_t from, FieldRange& found)
{
    constexpr const wchar_t* begins = L"%<\\";
    found.first = text.find(begins, from);
    if (found.first == ZrString::npos)
        return false;
    std::size_t begin = found.first, end = text.find(fieldEnd, begin);
    for (int open = 0; end != ZrString::npos;) {
        found.last = std::min(begin, end) + markerSize;
        open += begin < end ? 1 : -1;
        if (open == 0)
            return true;
        if (begin < end)
            begin = text.find(begins, found.last);
        else
            end = text.find(fieldEnd, found.last);
    }
    return false;
}

template <class Write> ZrString join(const FieldCode& field, const Write& write)
{
    ZrString text = field.code;
    for (const FieldCode& each : field.inside)
        text += write(each) + each.after;
    return text;
}

} // namespace

FieldCode::FindObject FieldCode::objectsOf(const ZrDbDatabase* drawing)
{
    return [drawing](const ZrDbHandle& handle) {
        ZrDbObjectId object;
        if (drawing)
            drawing->getZrDbObjectId(object, false, handle);
        return object;
    };
}

FieldCode FieldCode::read(const ZrString& text, const FindObject& findObject, int depth)
{
    FieldCode field;
    if (depth > 0 && text.starts_with(namesObject)) {
        field.code = namesObject;
        const ZrString handle = text.substr(ZrString(namesObject).size()).trim();
        field.object = findObject(ZrDbHandle(handle.c_str()));
        return field;
    }
    std::size_t from = 0;
    ZrString* before = &field.code;
    for (FieldRange found;
         depth < deepest && field.inside.size() < mostInside && findField(text, from, found);) {
        *before = text.substr(from, found.first - from);
        const std::size_t size = found.last - found.first - 2 * markerSize;
        field.inside.push_back(read(text.substr(found.first + markerSize, size), findObject, depth + 1));
        before = &field.inside.back().after;
        from = found.last;
    }
    *before = text.substr(from);
    return field;
}

ZrString FieldCode::typed() const
{
    if (code == namesObject)
        return ZrString::format(L"%s %llX", namesObject, object.handle().value());
    return join(*this, [](const FieldCode& field) {
        return field.isLeftBehind() ? field.value : fieldBegin + field.typed() + fieldEnd;
    });
}

ZrString FieldCode::shown(Values values) const
{
    return values == Values::AsTheyAre ? value
                                       : asContents(value).replaceAll(L"\n", ZrDbMText::paragraphBreak);
}

ZrString FieldCode::filled(Values values) const
{
    return join(*this, [&](const FieldCode& field) { return field.shown(values); });
}

void FieldCode::takeShown(const ZrString& text)
{
    const std::size_t around = inside.size() == 1 ? code.size() + inside[0].after.size() : text.size();
    if (around >= text.size())
        return;
    FieldCode now = *this;
    now.inside[0].value = text.substr(code.size(), text.size() - around);
    if (now.filled(Values::WithoutCodes) == text)
        *this = std::move(now);
}

static ZrString numberInFormula(double number, const ZrString& unit = {})
{
    return ZrString::format(number < 0 ? L"(%.15g%s)" : L"%.15g%s", number, // the square of -3 is 9
                            unit.c_str());
}

// Of angles, which are shown as "50g" or "0.79r". Others have letters only where their format adds them.
static ZrString unitOfAngle(const FieldCode& field)
{
    const bool isAngle = field.value.size() > 1 && iswdigit(field.value[field.value.size() - 2]) &&
                         (field.value.ends_with(L"g") || field.value.ends_with(L"r"));
    return isAngle && field.typed().find(L"%ps[") == ZrString::npos
               ? field.value.substr(field.value.size() - 1)
               : ZrString();
}

static ZrString valueInFormula(const FieldCode& field)
{
    return std::isnan(field.number) ? field.value : numberInFormula(field.number, unitOfAngle(field));
}

ZrString FieldCode::calculable() const
{
    return join(*this, valueInFormula);
}

ZrString FieldCode::typedAfterEdit(const ZrString& edited, Values values) const
{
    const ZrString before = filled(values);
    const std::size_t shorter = std::min(before.size(), edited.size());
    std::size_t first = 0, last = 0; // letters that are the same at both ends
    while (first < shorter && before[first] == edited[first])
        ++first;
    while (last < shorter - first && before[before.size() - 1 - last] == edited[edited.size() - 1 - last])
        ++last;

    ZrString typed;
    std::size_t taken = 0, place = code.size();
    for (const FieldCode& field : inside) {
        const std::size_t size = field.shown(values).size();
        const bool isBefore = place + size <= first, isBehind = place >= before.size() - last;
        if (isBefore || isBehind) {
            const std::size_t start = isBefore ? place : place + edited.size() - before.size();
            typed += edited.substr(taken, start - taken) + fieldBegin + field.typed() + fieldEnd;
            taken = start + size;
        }
        place += size + field.after.size();
    }
    return typed + edited.substr(taken);
}

// Reads on behind the same letters, and takes the sizes and font files that stand between them there.
static bool takeLooksOf(ZrString& letters, const wchar_t*& at, const wchar_t* end)
{
    const wchar_t *const begin = at, *own = letters.begin();
    for (;;) {
        own = behindLooks(own, letters.end());
        at = behindLooks(at, end);
        if (own == letters.end())
            break;
        if (at == end || *own++ != *at++)
            return false;
    }
    letters = ZrString(begin, static_cast<std::size_t>(at - begin));
    return true;
}

bool FieldCode::takeLooks(const ZrString& written)
{
    FieldCode now = *this;
    const wchar_t *at = written.begin(), *const end = written.end();
    if (!takeLooksOf(now.code, at, end))
        return false;
    for (FieldCode& field : now.inside) {
        const ZrString value = field.shown(Values::WithoutCodes);
        if (std::wcsncmp(at, value, value.size()) != 0)
            return false;
        at += value.size();
        if (!takeLooksOf(field.after, at, end))
            return false;
    }
    if (at != end)
        return false;
    *this = std::move(now);
    return true;
}

const FieldCode* FieldCode::onlyField() const
{
    return code.empty() && inside.size() == 1 && inside[0].after.empty() ? &inside[0] : nullptr;
}

const FieldCode* FieldCode::onlyFormula() const
{
    const FieldCode* const field = onlyField();
    return field && field->code.starts_with(formulaBegin) ? field : nullptr;
}

static auto leftObject(auto& field) // what it told of has stayed behind, or has gone
{
    return std::ranges::find_if(field.inside, [](const FieldCode& each) {
        return each.code == namesObject && each.object.isNull() && !each.value.empty();
    });
}

bool FieldCode::isLeftBehind() const
{
    return leftObject(*this) != inside.end();
}

double FieldCode::lastNumber() const
{
    const auto left = leftObject(*this);
    return left == inside.end() || left->inside.empty() ? NAN : std::wcstod(left->inside[0].code, nullptr);
}

static FieldCode exactNumber(double number)
{
    return {ZrString::format(L"%.15g", number), {}, {}, {}, {}};
}

FieldCode FieldCode::ofLostObject(const ZrString& value, double number)
{
    const FieldCode object{namesObject, {exactNumber(number)}, {}, {}, L"?"};
    return {{}, {{{}, {object}, {}, {}, value}}, {}, {}, {}};
}

int FieldCode::leftBehind() const
{
    int count = 0;
    for (const FieldCode& field : inside)
        count += field.isLeftBehind() ? 1 : field.leftBehind();
    return count;
}

void FieldCode::findCounterparts(const FieldCode& original, const FindCounterpart& find)
{
    FieldCode found = *this;
    for (std::size_t i = 0; i < std::min(inside.size(), original.inside.size()); ++i) {
        FieldCode& each = inside[i];
        const FieldCode& theirs = original.inside[i];
        if (each.code != namesObject)
            each.findCounterparts(theirs, find);
        found.inside[i] = each;
        if (each.code == namesObject && each.object.isNull() && !theirs.object.isErased())
            if (const ZrDbObjectId here = find(theirs.object); !here.isNull())
                found.inside[i] = {namesObject, {}, each.after, here, {}};
    }
    if (isLeftBehind() && !found.isLeftBehind())
        *this = std::move(found);
}

static FieldCode evaluated(const FieldCode& field)
{
    FieldCode whole;
    whole.inside = {field};
    evaluateInside(whole, nullptr);
    return whole.inside.front();
}

// Copies of a drawing count objects alike, so another one may have the place: it would show something else.
static bool showsTheSame(const FieldCode& field, const FieldCode& before)
{
    const FieldCode now = evaluated(field);
    return now.value == before.value || valueInFormula(now) == before.value;
}

// A formula around it goes on calculating with what it has stayed at, and shows as many decimals.
static ZrString lastValueInFormula(const FieldCode& field, const FieldCode& now)
{
    wchar_t* end = nullptr;
    const bool isExact = now.number >= 0 && std::wcstod(field.value, &end) == now.number && *end == 0;
    return now.value == field.value && !isExact ? valueInFormula(now) : field.value;
}

// It has just lost its object. Other cells of its table go on calculating with its last number, as precise as
// it was: there the one that it shows may have lost most of its decimals.
static void keepLastValue(FieldCode& field, const FieldCode& before, const FieldCode& around)
{
    if (!field.isLeftBehind() || before.isLeftBehind())
        return;
    const FieldCode now = evaluated(before);
    if (around.code.starts_with(formulaBegin))
        field.value = lastValueInFormula(before, now);
    else if (now.value == before.value && !std::isnan(now.number))
        leftObject(field)->inside.push_back(exactNumber(now.number));
}

// Somebody keeps a value of his own there, such as the height that all others count from, and the other
// drawing has another one. What else variables tell, such as the drawing's name, is meant for where the text
// lies. NAN: there is none.
static double ownValueLeftBehind(const FieldCode& field, const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    const ZrString begin = L"\\ZrVar USER", typed = field.code.substr(0, field.code.find(L" \\f")).trim();
    const ZrHdrMethod* const variable =
        typed.substr(0, begin.size()).equalsNoCase(begin)
            ? zrdbName2HdrMethod()->lookupHdrMethod(typed.substr(typed.find(L' ') + 1))
            : nullptr;
    if (!variable)
        return NAN;
    const auto numberIn = [=](const ZrDbDatabase& drawing) {
        const ZrDbHeaderValue value = variable->get(drawing.imp()->header());
        const short* const whole = std::get_if<short>(&value);
        const double* const real = std::get_if<double>(&value);
        return whole ? *whole : real ? *real : 0;
    };
    const double theirs = numberIn(from);
    return theirs == 0 || theirs == numberIn(to) ? NAN : theirs;
}

// The same for words. Drawings don't keep these, so what the field has shown tells what they were there.
static bool hasOwnWordsLeftBehind(const FieldCode& field, const ZrDbDatabase& to)
{
    const ZrString begin = L"\\ZrVar USERS";
    return field.code.substr(0, begin.size()).equalsNoCase(begin) && !field.value.empty() &&
           field.value != noAnswer && &to == zrdbHostApplicationServices()->workingDatabase() &&
           to.imp()->undoController() && evaluated(field).value != field.value;
}

void FieldCode::completeCopy(const FieldCode& original, const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    FieldCode found = *this;
    for (std::size_t i = 0; i < std::min(inside.size(), original.inside.size()); ++i) {
        FieldCode& each = inside[i];
        const FieldCode& theirs = original.inside[i];
        if (each.code != namesObject) {
            each.completeCopy(theirs, from, to);
            keepLastValue(each, theirs, *this);
            const double own = ownValueLeftBehind(each, from, to);
            if (!each.isLeftBehind() && (!std::isnan(own) || hasOwnWordsLeftBehind(each, to))) {
                each.inside.push_back({namesObject, {}, {}, {}, originOf({}, from)});
                if (code.starts_with(formulaBegin) && !std::isnan(own))
                    each.value = numberInFormula(own);
            }
            found.inside[i] = each;
        } else if (each.object.isNull() && !theirs.object.isErased()) {
            each.value = originOf(theirs.object, from);
        } else if (each.object.isNull() && !each.value.empty()) {
            if (const ZrDbObjectId here = objectAt(each.value, to); !here.isNull())
                found.inside[i] = {namesObject, {}, each.after, here, {}};
        }
    }
    if (isLeftBehind() && !found.isLeftBehind() && showsTheSame(found, *this))
        *this = std::move(found);
}

// 2 for areas, which grow with the square.
static int powerOf(const ZrString& property)
{
    static constexpr std::pair<const wchar_t*, int> powers[] = {
        {L"Length", 1},   {L"Area", 2},          {L"Volume", 3},        {L"Radius", 1},
        {L"Diameter", 1}, {L"Circumference", 1}, {L"StartPoint", 1},    {L"EndPoint", 1},
        {L"Center", 1},   {L"Height", 1},        {L"InsertionPoint", 1}};
    const auto* const found =
        std::ranges::find_if(powers, [&](const auto& each) { return property.equalsNoCase(each.first); });
    return found == std::end(powers) ? 0 : found->second;
}

// Of ").Area \f "%lu2%ct8[0.000001]"", of which the format may be missing.
static int powerIn(const ZrString& property)
{
    const std::size_t begin = property.find(L'.') + 1;
    const std::size_t end = std::min(property.find(L' ', begin), property.find(L'.', begin)); // .Center.X
    return begin ? powerOf(property.substr(begin, end == ZrString::npos ? end : end - begin)) : 0;
}

static const ZrString factorCode = L"%ct8[";

static double factorIn(const ZrString& property)
{
    const std::size_t at = property.find(factorCode);
    return at == ZrString::npos ? 1 : std::wcstod(property.c_str() + at + factorCode.size(), nullptr);
}

static ZrString withFactor(const ZrString& property, double growth)
{
    const int power = powerIn(property);
    if (power == 0)
        return property;
    const ZrString format = L"\\f \"";
    const double factor = std::pow(growth, -power) * factorIn(property);
    std::size_t from = property.find(factorCode), to = from;
    if (from != ZrString::npos) {
        to = std::min(property.find(L']', from), property.size() - 1) + 1;
    } else if (from = property.find(format); from != ZrString::npos) {
        to = from += format.size();
    }
    const ZrString now = ZrString::format(L"%%ct8[%.12g]", factor);
    return from == ZrString::npos ? property + L" " + format + now + L"\""
                                  : property.substr(0, from) + now + property.substr(to);
}

static bool isOnSheet(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbObject> object(id);
    return !sheetOf(object.object()).isNull();
}

// In another one than this, as m² of a plan in millimeters.
static bool tellsOwnUnit(const ZrString& property, int unit, int unitOfDrawing)
{
    constexpr int mostUnits = 20;
    constexpr double rounding = 1e-6;
    const double factor = factorIn(property);
    for (int each = 1; each <= mostUnits; ++each)
        if (const double length = metresOfUnit(each);
            length != metresOfUnit(unit) &&
            std::abs(std::pow(metresOfUnit(unitOfDrawing) / length, powerIn(property)) / factor - 1) <
                rounding)
            return true;
    return false;
}

bool FieldCode::tellsSizes() const
{
    return std::ranges::any_of(inside, [](const FieldCode& each) {
        return each.code == namesObject ? powerIn(each.after) > 0 : each.tellsSizes();
    });
}

int FieldCode::sizesTold(int unit, ZrDbObjectId symbol) const
{
    int count = 0;
    for (const FieldCode& each : inside) {
        const ZrDbObjectId object = each.code == namesReference ? symbol : each.object;
        if (each.code != namesObject && each.code != namesReference)
            count += each.sizesTold(unit, symbol);
        else if (!object.isNull() && !isOnSheet(object))
            count +=
                powerIn(each.after) > 0 && !tellsOwnUnit(each.after, unit, object.database()->insunits());
    }
    return count;
}

void FieldCode::keepNumbers(double factor)
{
    for (FieldCode& each : inside)
        if (each.code == namesObject && isOnSheet(each.object))
            continue; // it counts on paper, whatever unit the model has
        else if (each.code == namesObject)
            each.after = withFactor(each.after, factor);
        else
            each.keepNumbers(factor);
}

void FieldCode::keepNumbersOfSymbol(double factor)
{
    for (FieldCode& each : inside)
        if (each.code == namesReference)
            each.after = withFactor(each.after, factor);
        else
            each.keepNumbersOfSymbol(factor);
}

void FieldCode::tellOf(ZrDbObjectId now, ZrDbObjectId before)
{
    for (FieldCode& each : inside)
        if (each.object == before && !before.isNull())
            each.object = now;
        else
            each.tellOf(now, before);
}

void FieldCode::keepValuesOf(ZrDbObjectId gone)
{
    for (FieldCode& each : inside) {
        if (each.code == namesObject) {
            if (each.object == gone)
                each = {namesObject, {}, each.after, {}, originOf(gone, *gone.database())};
            continue;
        }
        const FieldCode before = each;
        each.keepValuesOf(gone);
        keepLastValue(each, before, *this);
    }
}

void FieldCode::out(ZrDbDwgFiler& filer) const
{
    filer.writeText(code);
    filer.writeText(after);
    filer.writeText(value);
    filer.writeSoftPointerId(object);
    filer.writeUInt(inside.size());
    for (const FieldCode& field : inside)
        field.out(filer);
}

void FieldCode::in(ZrDbDwgFiler& filer, int depth)
{
    code = filer.readText();
    after = filer.readText();
    value = filer.readText();
    object = filer.readSoftPointerId();
    const std::uint64_t count = filer.readUInt();
    if (count > mostInside || (count && depth >= deepest))
        return filer.setFilerStatus(Zorv::eUnreadable);
    inside.assign(count, {});
    for (FieldCode& field : inside)
        field.in(filer, depth + 1);
}

static void collectObjects(const FieldCode& field, ZrDbObjectIdArray& objects)
{
    for (const FieldCode& each : field.inside) {
        if (!each.object.isNull() && !objects.contains(each.object))
            objects.append(each.object);
        collectObjects(each, objects);
    }
}

ZrDbObjectIdArray FieldCode::objects() const
{
    ZrDbObjectIdArray objects;
    collectObjects(*this, objects);
    return objects;
}

ZrString fieldsAsTyped(const ZrString& contents)
{
    const ZrString begin = ZrString(fieldBegin) + L"\\\\";
    ZrString all = contents;
    for (std::size_t at = all.find(begin.c_str()); at < all.size(); at = all.find(begin.c_str(), at)) {
        int depth = 0; // fields may stand in others
        do {
            depth += all.substr(at, 2) == fieldBegin;
            depth -= all.substr(at, 2) == fieldEnd;
            if (all.substr(at, 2) == L"\\\\")
                all.erase(at, 1);
        } while (++at < all.size() && depth > 0);
    }
    return all;
}

} // namespace zr
