// How a dimension looks: its style, and values of its own in extended data,
//   1000 "DSTYLE", 1002 "{", 1070 group code, value, …, 1002 "}"
//   1000 "INSPECTION", 1002 "{", 1070 is on, 1070 frame, 1000 label, 1000 rate, 1002 "}"
// behind whichever program's name, so that files and list programs find them where they expect them.
#include <algorithm>
#include <cmath>

#include "database/annotative/annotation_data.h"
#include "database/annotative_objects.h"
#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/inspection.h"
#include "database/dimensions/own_values.h"
#include "database/drawing_units.h"
#include "database/group_lists.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/text/paragraph_codes.h"
#include "database/text/used_style.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "runtime/units.h"

using Status = Zorv::ErrorStatus;

namespace
{

constexpr int programName = 1001, text = 1000, brace = 1002, handle = 1005, real = 1040, number = 1070;
constexpr const wchar_t* usualProgram = L"ZORV";
// The header has this separator as text, but the list stores the number of its character, so take
// and itemOf treat this code apart from other texts.
constexpr int decimalSeparator = 278;

struct Row {
    int code;
    const wchar_t* variable;
};
// Each row pairs a group code of the list with the name of a header variable. Reading looks rows
// up by code, writing by name, so a value whose code or name has no row can't pass either way.
constexpr Row rows[] = {
#define ZR_DIMENSION(code, variable) {code, L## #variable},
#include "database/dimension_style_groups.inc"
#undef ZR_DIMENSION
};

bool isText(const resbuf& item, int type, const wchar_t* wanted)
{
    return item.restype == type && item.value.stringValue &&
           ZrString(item.value.stringValue).equalsNoCase(wanted);
}

// The opening brace. Null: it has no values of its own.
resbuf* openingBrace(resbuf* data, const wchar_t* list = L"DSTYLE")
{
    // The name and the brace must be neighbours. The result points into the list it was given, so
    // that list has to outlive it, and values can be linked in right behind it.
    for (; data && data->next; data = data->next)
        if (isText(*data, text, list) && isText(*data->next, brace, L"{"))
            return data->next;
    return nullptr;
}

// Goes in steps of two, a code and its value, and ends at the first item that isn't a 1070,
// usually the closing brace. A code with nothing behind it is left out. A null opening visits
// nothing.
template <class Visit> void forEachValue(const resbuf* opening, const Visit& visit)
{
    for (const resbuf* item = opening ? opening->next : nullptr;
         item && item->restype == number && item->next; item = item->next->next)
        visit(item->value.shortValue, *item->next);
}

long long wholeNumber(const resbuf& item)
{
    switch (zrutValueKind(item.restype)) {
    case ValueKind::Short: return item.value.shortValue;
    case ValueKind::Long: return item.value.longValue;
    // The limits keep the cast defined, since a real too large for a long long has no defined
    // result. A real of 1e12 gives 1000000000.
    case ValueKind::Real: return static_cast<long long>(std::clamp(item.value.realValue, -1e9, 1e9));
    default: return 0;
    }
}

// Of the kind that `value` has.
void take(const resbuf& item, int code, const ZrDbDatabase* drawing, ZrDbHeaderValue& value)
{
    // The type already in `value` decides how the item is read, so callers must put in a value of
    // the wanted type first. Texts and handles leave it untouched if the item is of another kind,
    // while numbers are converted and become 0 if the item has none.
    const auto get = [&]<class T>(T& plain) {
        if constexpr (std::is_same_v<T, ZrString>) {
            if (code == decimalSeparator)
                plain = zr::separatorOf(wholeNumber(item));
            else if (item.restype == text)
                plain = item.value.stringValue;
        } else if constexpr (std::is_same_v<T, ZrCmColor>) {
            plain.setColorIndex(static_cast<short>(wholeNumber(item)));
        } else if constexpr (std::is_same_v<T, ZrDbObjectId>) {
            // Handles are stored as hexadecimal text, so a drawing is needed to find the object.
            // Without one the former id stays.
            if (item.restype == handle && drawing)
                plain = drawing->imp()->find(std::wcstoull(item.value.stringValue, nullptr, 16));
        } else if constexpr (std::is_same_v<T, double>) {
            plain = item.restype == real ? item.value.realValue : static_cast<double>(wholeNumber(item));
        } else if constexpr (std::is_integral_v<T>) {
            plain = static_cast<T>(wholeNumber(item));
        }
    };
    std::visit(get, value);
}

// The item gets its own copy of the text and belongs to the caller until it is linked into a list.
resbuf* made(int type, const wchar_t* value)
{
    resbuf* const item = zrutNewRb(type);
    item->value.stringValue = strsave(value);
    return item;
}

// The counterpart of take: what it makes, take reads back into a value of the same type. Colors
// keep just their index, and booleans and whole numbers are narrowed to a short. Types without a
// branch give null.
resbuf* itemOf(int code, const ZrDbHeaderValue& value)
{
    const auto whole = [](long long plain) {
        resbuf* const item = zrutNewRb(number);
        item->value.shortValue = static_cast<short>(plain);
        return item;
    };
    const auto make = [&]<class T>(const T& plain) -> resbuf* {
        if constexpr (std::is_same_v<T, ZrString>)
            return code == decimalSeparator ? whole(zr::numberOfSeparator(plain)) : made(text, plain);
        else if constexpr (std::is_same_v<T, ZrCmColor>)
            return whole(plain.colorIndex());
        else if constexpr (std::is_same_v<T, ZrDbObjectId>)
            return made(handle, ZrString::format(L"%llX", plain.handle().value()));
        else if constexpr (std::is_integral_v<T>)
            return whole(plain);
        else if constexpr (std::is_same_v<T, double>) {
            resbuf* const item = zrutNewRb(real);
            item->value.realValue = plain;
            return item;
        } else
            return nullptr;
    };
    return std::visit(make, value);
}

// Those of the program that has values of the dimension, or the usual one with none yet.
ValueList dataWithBraces(const ZrDbEntity& entity)
{
    // The result always has a DSTYLE list, so callers may use openingBrace on it without a test
    // for null. It also has whatever else the same program stores, so that writing it back doesn't
    // lose that.
    const ValueList all(entity.xData());
    const resbuf* program = nullptr;
    const resbuf* const opening = openingBrace(all.get());
    // The walk ends at the opening brace, so the last program name passed is the one that the list
    // belongs to.
    for (const resbuf* item = all.get(); item && item != opening; item = item->next)
        if (item->restype == programName)
            program = item;
    if (opening && program)
        return ValueList(entity.xData(program->value.stringValue));
    ValueList data(entity.xData(usualProgram));
    // Data of a program must begin with its name, which writeOwnValues reads from the first item.
    if (!data)
        data.reset(made(programName, usualProgram));
    resbuf* last = data.get();
    while (last->next)
        last = last->next;
    // The empty list goes behind what the program already has there, so its other data keeps its
    // place.
    last->next = made(text, L"DSTYLE");
    last->next->next = made(brace, L"{");
    last->next->next->next = made(brace, L"}");
    return data;
}

// Takes over `value`. If the code is there, its value is exchanged in place, otherwise a new pair
// goes right behind the opening brace. So a code isn't added twice.
void replaceValue(resbuf* opening, int code, resbuf* value)
{
    for (resbuf* item = opening->next; item && item->restype == number && item->next; item = item->next->next)
        if (item->value.shortValue == code) {
            resbuf* const old = item->next;
            value->next = old->next;
            item->next = value;
            // Cut off first, because releasing an item releases the chain behind it as well, and
            // that is still in use.
            old->next = nullptr;
            zrutRelRb(old);
            return;
        }
    resbuf* const mark = zrutNewRb(number);
    mark->value.shortValue = static_cast<short>(code);
    mark->next = value;
    value->next = opening->next;
    opening->next = mark;
}

// The numbers are the endings of style names: a radial dimension with the style "Plan" uses
// "Plan$4" if there is one. Both angular kinds share 2. Kinds that aren't listed, and those
// without such a style, keep the one given.
ZrDbStub* styleFor(const ZrDbEntity& entity, ZrDbStub* style)
{
    const struct {
        const ZrRxClass* kind;
        int number;
    } kinds[] = {{ZrDbLinearDimension::desc(), 0},
                 {ZrDb2LineAngularDimension::desc(), 2},
                 {ZrDb3PointAngularDimension::desc(), 2},
                 {ZrDbDiametricDimension::desc(), 3},
                 {ZrDbRadialDimension::desc(), 4},
                 {ZrDbOrdinateDimension::desc(), 6},
                 {ZrDbLeader::desc(), 7}};
    const auto* const kind =
        std::ranges::find_if(kinds, [&](const auto& each) { return entity.isKindOf(each.kind); });
    const ZrDbObjectId own = kind == std::end(kinds) ? ZrDbObjectId() : zr::styleForKind(style, kind->number);
    return own.isNull() ? style : static_cast<ZrDbStub*>(own);
}

} // namespace

int zr::numberOfSeparator(const ZrString& separator)
{
    // The first character alone counts: a comma gives 44, and an empty text gives 0, which
    // separatorOf turns back into an empty text.
    return separator.empty() ? 0 : static_cast<int>(separator[0]);
}

ZrString zr::separatorOf(long long number)
{
    return number > 0 ? ZrString(1, static_cast<wchar_t>(number)) : ZrString();
}

ZrDbObjectId zr::styleForKind(ZrDbStub* style, int kind)
{
    // The table is reached through the record's owner, so this works for a style of whichever
    // drawing. Null comes back for no style, for an object that is no symbol table record, or if
    // the table has no such name.
    ZrDbStub* const own = style ? style->actual() : nullptr;
    const auto* const record = own ? ZrDbSymbolTableRecord::cast(own->slowObject()) : nullptr;
    const auto* const table =
        record && own->owner ? ZrDbSymbolTable::cast(own->owner->slowObject()) : nullptr;
    ZrDbObjectId found;
    if (table)
        table->getAt(ZrString::format(L"%s$%d", record->getName(), kind), found);
    return found;
}

ZrDbObjectIdArray zr::stylesForKinds(const ZrDbDimStyleTableRecord& style)
{
    ZrDbObjectIdArray all;
    for (int kind = 0; kind < kindsWithStyles; ++kind)
        if (const ZrDbObjectId own = styleForKind(style.objectId(), kind); !own.isNull())
            all.append(own);
    return all;
}

// The reverse of styleForKind, by the name alone: "Plan$4" leads to "Plan". The dollar sign must
// be the last but one character, with a digit below kindsWithStyles behind it, so "Plan$12" and
// "Plan$" belong to nobody.
ZrDbObjectId zr::styleForAllKinds(const ZrDbSymbolTable& table, const ZrString& nameOfOne)
{
    const std::size_t dollar = nameOfOne.rfind(L'$');
    const bool isForOne = table.symbolKind() == SymbolKind::DimStyle && dollar != ZrString::npos &&
                          dollar + 2 == nameOfOne.size() && nameOfOne.back() >= L'0' &&
                          nameOfOne.back() < L'0' + kindsWithStyles;
    ZrDbObjectId found;
    if (isForOne)
        table.getAt(nameOfOne.substr(0, dollar), found);
    return found;
}

// A null style stands for the current one of the entity's drawing. Without a drawing it stays
// null, and valuesOfStyle then falls back on a default header.
ZrDbStub* zr::usedDimensionStyle(const ZrDbEntity& entity, ZrDbStub* style)
{
    const ZrDbDatabase* const drawing = style ? nullptr : drawingOf(entity);
    return drawing ? static_cast<ZrDbStub*>(drawing->dimstyle()) : style;
}

bool zr::isDimensionStyle(ZrDbObjectId id)
{
    return !id.isNull() && id.objectClass()->isDerivedFrom(ZrDbDimStyleTableRecord::desc());
}

ZrDbHeader zr::lookOf(const ZrDbDimension& dimension)
{
    return lookOf(dimension, dataOf(&dimension).style);
}

static void applyOwnValues(const ZrDbEntity& entity, ZrDbHeader& look)
{
    // Spares unpacking the list for the many entities without extended data.
    const auto* const extras = entity.imp()->extras();
    if (!extras || extras->xdata.empty())
        return;
    const ZrDbDatabase* const drawing = zr::drawingOf(entity);
    const ValueList data(entity.xData());
    forEachValue(openingBrace(data.get()), [&](int code, const resbuf& item) {
        // Codes without a row or a header variable are passed over here, but stay in the extended
        // data.
        const auto* const row = std::ranges::find(rows, code, &Row::code);
        const ZrHdrMethod* const variable =
            row == std::end(rows) ? nullptr : zrdbName2HdrMethod()->lookupHdrMethod(row->variable);
        if (!variable)
            return;
        // Starts from the style's value for two reasons: its type tells take how to read the item,
        // and it is what remains if the item can't be read.
        ZrDbHeaderValue value = variable->get(look);
        take(item, code, drawing, value);
        variable->set(look, value); // what is out of range stays as the style has it
    });
}

bool zr::hasOwnValue(const ZrDbEntity& entity, const wchar_t* variable)
{
    const auto* const extras = entity.imp()->extras();
    const ValueList data(extras && !extras->xdata.empty() ? entity.xData() : nullptr);
    bool isFound = false;
    forEachValue(openingBrace(data.get()), [&](int code, const resbuf&) {
        const auto* const row = std::ranges::find(rows, code, &Row::code);
        isFound |= row != std::end(rows) && ZrString(variable) == row->variable;
    });
    return isFound;
}

// The style for the entity's kind goes before the general one. The reference points into the
// style's record or to the shared default, so whoever wants to change values needs a copy, as
// lookOf makes.
const ZrDbHeader& zr::valuesOfStyle(const ZrDbEntity& entity, ZrDbStub* ownStyle)
{
    static const ZrDbHeader usual;
    ZrDbStub* const style = styleFor(entity, usedDimensionStyle(entity, ownStyle));
    const auto* const record = style ? ZrDbDimStyleTableRecord::cast(style->slowObject()) : nullptr;
    return record ? record->values() : usual;
}

// Annotations are so many times larger than on the sheet, whatever their style says.
ZrDbHeader zr::lookOf(const ZrDbEntity& entity, ZrDbStub* ownStyle)
{
    // The order matters: the style first, then the entity's own values over it, and the annotation
    // factor last, so that an own DIMSCALE can't override it.
    ZrDbHeader look = valuesOfStyle(entity, ownStyle);
    applyOwnValues(entity, look);
    if (const AnnotationData& annotation = annotationOf(entity); !annotation.contexts.empty())
        look.setDimscale(annotation.factor);
    return look;
}

static Status writeOwnValues(ZrDbEntity& entity, const ValueList& data)
{
    // The first item is the program's name, and it is registered before the data that uses it is
    // set. An entity outside a drawing has nowhere to register it, so whoever adds it has to see
    // to that, as zrdbTakeDimensionVariables does.
    if (entity.database())
        entity.database()->registerApp(data->value.stringValue);
    return entity.setXData(data.get());
}

void zr::copyOwnValues(const ZrDbEntity& from, ZrDbEntity& to)
{
    const auto* const extras = from.imp()->extras();
    // The test for a list comes first because dataWithBraces would otherwise make an empty one for
    // the copy. Other data of the same program goes along, such as an inspection.
    if (extras && !extras->xdata.empty() && openingBrace(ValueList(from.xData()).get()))
        writeOwnValues(to, dataWithBraces(from));
}

// Releases what is between the braces but leaves both in place, so the list can be filled again.
// It ends at the first closing brace, or at the end of the data if there is none.
static void dropUpToBrace(resbuf& opening)
{
    while (opening.next && !isText(*opening.next, brace, L"}")) {
        resbuf* const value = opening.next;
        opening.next = value->next;
        value->next = nullptr;
        zrutRelRb(value);
    }
}

static void dropOwnValues(ZrDbEntity& entity)
{
    // Reads the data of every program and sets it again, so that just the contents of this one
    // list vanish.
    ValueList data(entity.xData());
    resbuf* const opening = openingBrace(data.get());
    if (!opening)
        return;
    dropUpToBrace(*opening);
    entity.setXData(data.get());
}

bool zrdbTakeDimensionStyle(ZrDbEntity& entity, ZrDbObjectId style)
{
    const auto take = [&](auto* object) {
        // Own values go after the style has been accepted, so a refused style leaves the entity as
        // it was. An entity that is none of the three kinds gives false.
        if (!object || object->setDimensionStyle(style) != Zorv::eOk)
            return false;
        dropOwnValues(entity);
        return true;
    };
    return take(ZrDbDimension::cast(&entity)) || take(ZrDbLeader::cast(&entity)) ||
           take(ZrDbFcf::cast(&entity));
}

double zr::scaleOf(const ZrDbHeader& look)
{
    // A DIMSCALE of 0 or less isn't a factor, and would make sizes vanish or divide by zero in
    // takeSizes, so it counts as 1.
    return look.dimscale() > 0 ? look.dimscale() : 1;
}

// Handles in extended data are plain text to a filer. Writing the records they mean as hard
// pointers as well lets a filer follow or translate them, and readOwnRecords puts them back.
void zr::writeOwnRecords(ZrDbDwgFiler& filer, const ZrDbEntity& entity)
{
    std::vector<std::pair<int, ZrDbObjectId>> records;
    const auto* const extras = entity.imp()->extras();
    const ZrDbDatabase* const drawing = entity.database();
    const ValueList data(drawing && extras && !extras->xdata.empty() ? entity.xData() : nullptr);
    forEachValue(openingBrace(data.get()), [&](int code, const resbuf& item) {
        // Holding an id, it makes take read handles and ignore other items.
        ZrDbHeaderValue value = ZrDbObjectId();
        take(item, code, drawing, value);
        if (const ZrDbObjectId id = std::get<ZrDbObjectId>(value); !id.isErased())
            records.emplace_back(code, id);
    });
    // The number goes first, even if it is 0, because readOwnRecords reads it in every case.
    filer.writeUInt(records.size());
    for (const auto& [code, id] : records) {
        filer.writeInt(code);
        filer.writeHardPointerId(id);
    }
}

void zr::readOwnRecords(ZrDbDwgFiler& filer, ZrDbEntity& entity)
{
    ZrDbImpObject::Extras* const extras = entity.imp()->extras() ? &entity.imp()->needExtras() : nullptr;
    const ValueList data(extras && !extras->xdata.empty() ? entity.xData() : nullptr);
    resbuf* const opening = openingBrace(data.get());
    bool hasChanged = false;
    // Reads each pair even if there is no list to put it into, so that the filer stands where the
    // next reader expects it. A failed filer ends the loop, whatever the number was.
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        const auto code = static_cast<int>(filer.readInt());
        const ZrDbObjectId id = filer.readHardPointerId();
        if (!opening || id.isNull())
            continue;
        // The handle is written anew from the id just read, which in a copy may be another than
        // the stored text says.
        replaceValue(opening, code, itemOf(code, id));
        hasChanged = true;
    }
    if (hasChanged)
        extras->xdata = packedList(data.get());
}

zr::Inspection zr::inspectionOf(const ZrDbDimension& dimension)
{
    Inspection inspection;
    const auto* const extras = dimension.imp()->extras();
    const ValueList data(extras && !extras->xdata.empty() ? dimension.xData() : nullptr);
    const resbuf* const opening = openingBrace(data.get(), L"INSPECTION");
    const resbuf* item = opening ? opening->next : nullptr;
    // Goes on to the next item only if the type fits, so a missing value keeps its default and the
    // later ones are still found. With a single number before the two texts, isOn and both texts
    // are read and the frame stays as it was.
    const auto take = [&](int type, const auto& give) {
        if (item && item->restype == type)
            give(*std::exchange(item, item->next));
    };
    take(number, [&](const resbuf& isOn) { inspection.isOn = isOn.value.shortValue; });
    take(number, [&](const resbuf& frame) { inspection.frame = frame.value.shortValue; });
    take(text, [&](const resbuf& label) { inspection.label = label.value.stringValue; });
    take(text, [&](const resbuf& rate) { inspection.rate = rate.value.stringValue; });
    return inspection;
}

Status zr::keepInspection(ZrDbDimension& dimension, const Inspection& inspection)
{
    ValueList data = dataWithBraces(dimension);
    resbuf* opening = openingBrace(data.get(), L"INSPECTION");
    // The inspection is put behind the same program as the own values. dataWithBraces has made
    // sure that there is at least a name and a DSTYLE list to append to.
    if (!opening) {
        resbuf* last = data.get();
        while (last->next)
            last = last->next;
        last->next = made(text, L"INSPECTION");
        opening = last->next->next = made(brace, L"{");
        opening->next = made(brace, L"}");
    }
    // Old contents go first, and then the four items follow in the order in which inspectionOf
    // takes them.
    dropUpToBrace(*opening);
    resbuf* last = opening;
    for (resbuf* const item : {itemOf(number, static_cast<short>(inspection.isOn)),
                               itemOf(number, static_cast<short>(inspection.frame)),
                               made(text, inspection.label), made(text, inspection.rate)}) {
        // Each goes between the previous one and the closing brace, which so remains the last.
        item->next = last->next;
        last = last->next = item;
    }
    return writeOwnValues(dimension, data);
}

// What has no variable.
namespace
{
// Lets variable and setVariable reach by name what a dimension keeps outside the header variables.
struct Property {
    const wchar_t* name;
    ZrDbHeaderValue (*get)(const ZrDbDimension& dimension);
    Status (*set)(ZrDbDimension& dimension, const ZrDbHeaderValue& value);
};
// Makes a row from a getter and a setter. T must be the very type that the value holds: nothing is
// converted, so an int for a short gives eBadArgument, as does a dimension of another kind.
// Reading from another kind gives a default value.
template <class Kind, class T, auto getter, auto setter> constexpr Property property(const wchar_t* name)
{
    return {name,
            [](const ZrDbDimension& dimension) {
                const auto* const own = Kind::cast(&dimension);
                return own ? ZrDbHeaderValue(static_cast<T>((own->*getter)())) : ZrDbHeaderValue();
            },
            [](ZrDbDimension& dimension, const ZrDbHeaderValue& value) {
                auto* const own = Kind::cast(&dimension);
                const T* const plain = std::get_if<T>(&value);
                return own && plain ? (own->*setter)(*plain) : Zorv::eBadArgument;
            }};
}
using Base = ZrDbDimension;
constexpr Property properties[] = {
    property<Base, ZrDbObjectId, &Base::dimensionStyle, &Base::setDimensionStyle>(L"DIMSTYLE"),
    property<ZrDbArcDimension, bool, &ZrDbArcDimension::hasLeader, &ZrDbArcDimension::setHasLeader>(
        L"ARCLEADER"),
    property<Base, bool, &Base::inspection, &Base::setInspection>(L"INSPECTION"),
    property<Base, short, &Base::inspectionFrame, &Base::setInspectionFrame>(L"INSPECTIONFRAME"),
    property<Base, ZrString, &Base::inspectionLabel, &Base::setInspectionLabel>(L"INSPECTIONLABEL"),
    property<Base, ZrString, &Base::inspectionRate, &Base::setInspectionRate>(L"INSPECTIONRATE"),
};

const Property* propertyNamed(const wchar_t* name)
{
    const auto* const found = std::ranges::find_if(
        properties, [&](const Property& each) { return ZrString(name).equalsNoCase(each.name); });
    return found == std::end(properties) ? nullptr : found;
}
} // namespace

ZrDbHeaderValue ZrDbDimension::variable(const wchar_t* name) const
{
    // Properties go before header variables. Any other name is read from the complete look, so the
    // result may come from the style as well as from the dimension itself.
    if (const Property* const property = propertyNamed(name))
        return property->get(*this);
    const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(name);
    return variable ? variable->get(zr::lookOf(*this)) : ZrDbHeaderValue();
}

Status zr::setOwnValue(ZrDbEntity& entity, const wchar_t* name, const ZrDbHeaderValue& value)
{
    const auto* const row = std::ranges::find_if(
        rows, [&](const Row& each) { return ZrString(name).equalsNoCase(each.variable); });
    const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(name);
    if (row == std::end(rows) || !variable)
        return Zorv::eKeyNotFound;
    // The value is tried on a header of its own first, so that one which the variable refuses
    // changes nothing in the entity.
    ZrDbHeader possible;
    if (const Status status = variable->set(possible, value); status != Zorv::eOk)
        return status;
    ValueList data = dataWithBraces(entity);
    replaceValue(openingBrace(data.get()), row->code, itemOf(row->code, value));
    return writeOwnValues(entity, data);
}

void zr::leaveToStyle(ZrDbEntity& entity, const wchar_t* name)
{
    const auto* const row = std::ranges::find_if(
        rows, [&](const Row& each) { return ZrString(name).equalsNoCase(each.variable); });
    // What the entity doesn't have needs no change. This test also lets the loop below do without
    // one for null, because the code is known to be there.
    if (row == std::end(rows) || !hasOwnValue(entity, name))
        return;
    const ValueList data = dataWithBraces(entity);
    // Stays one item before the mark, at the brace or at the previous value, since the pair can be
    // unlinked only from there.
    resbuf* before = openingBrace(data.get());
    while (before->next->value.shortValue != row->code)
        before = before->next->next;
    const ValueList old(before->next); // its mark, and the value
    // Joins the rest of the list to what is before the pair, and cuts the pair off from it, so
    // that `old` releases these two items alone.
    before->next = std::exchange(old->next->next, nullptr);
    writeOwnValues(entity, data);
}

// Null for a record that isn't there, and 0 for DIMSCALE, leave it to the style.
static bool saysOtherwise(const ZrDbHeaderValue& now, const ZrDbHeaderValue& ofStyle, const wchar_t* name)
{
    const auto* const id = std::get_if<ZrDbObjectId>(&now);
    const auto* const scale = ZrString(name) == L"DIMSCALE" ? std::get_if<double>(&now) : nullptr;
    return now != ofStyle && !(id && id->isNull()) && !(scale && *scale <= 0);
}

void zrdbTakeDimensionVariables(ZrDbEntity& entity, ZrDbDatabase& drawing)
{
    ZrDbStub* const style = drawing.dimstyle(); // the variables are its own, not those of the entity's kind
    const auto* const record = style ? ZrDbDimStyleTableRecord::cast(style->slowObject()) : nullptr;
    if (!record)
        return;
    // Writes the differences between the drawing's current variables and its current style as own
    // values of the entity. If DIMTXT is 5 now and 2.5 in the style, the entity gets 5 of its own.
    // What agrees goes on following the style.
    const ZrDbHeader &now = drawing.imp()->header(), &ofStyle = record->values();
    for (const Row& row : rows) {
        const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(row.variable);
        if (!variable || !saysOtherwise(variable->get(now), variable->get(ofStyle), row.variable))
            continue;
        // The entity may not be in the drawing yet, and then writeOwnValues can't register the
        // name.
        drawing.registerApp(usualProgram);
        zr::setOwnValue(entity, row.variable, variable->get(now));
    }
}

Status ZrDbDimension::setVariable(const wchar_t* name, const ZrDbHeaderValue& value)
{
    if (const Property* const property = propertyNamed(name))
        return property->set(*this, value);
    const Status status = zr::setOwnValue(*this, name, value);
    // The picture is made anew just for values that were accepted. Properties leave that to their
    // own setters.
    return status == Zorv::eOk ? recomputeDimBlock() : status;
}

// What the scale multiplies: letters, arrowheads, and how far lines run.
static constexpr const wchar_t* sizesShown[] = {L"DIMTXT", L"DIMASZ", L"DIMTSZ", L"DIMGAP", L"DIMEXE",
                                                L"DIMEXO", L"DIMDLE", L"DIMFXL", L"DIMCEN"};

static void enlarge(ZrDbHeader& look, const wchar_t* name, double factor)
{
    // The name must be that of a variable with a real value, because neither is tested here.
    const ZrHdrMethod& variable = *zrdbName2HdrMethod()->lookupHdrMethod(name);
    variable.set(look, std::get<double>(variable.get(look)) * factor);
}

// Changes the sizes themselves and not DIMSCALE, for a header of any origin. The overload for
// entities writes own values instead.
void zr::enlargeSizes(ZrDbHeader& look, double factor)
{
    for (const wchar_t* const name : sizesShown)
        enlarge(look, name, factor);
    enlarge(look, L"DIMDLI", factor); // to the next line above
}

static double sizeIn(const ZrDbHeader& look, const wchar_t* name)
{
    return std::get<double>(zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look));
}

// They become as large as `seen` has them.
static Status takeSizes(ZrDbEntity& entity, ZrDbStub* style, const ZrDbHeader& seen)
{
    constexpr double rounding = 1e-9;
    const ZrDbHeader now = zr::lookOf(entity, style);
    for (const wchar_t* const name : sizesShown) {
        // Divides by the entity's present scale because that will multiply the size again. With
        // 2.5 at a scale of 4 seen, and a scale of 2 now, the own value becomes 5.
        const double size = sizeIn(seen, name) * zr::scaleOf(seen) / zr::scaleOf(now);
        // Sizes that already agree get no own value and go on following the style. Two zeros agree
        // too.
        if (std::abs(size - sizeIn(now, name)) <= rounding * std::abs(size))
            continue;
        // Sizes written before a failure stay written.
        if (const Status status = zr::setOwnValue(entity, name, size); status != Zorv::eOk)
            return status;
    }
    return Zorv::eOk;
}

Status zr::enlargeSizes(ZrDbEntity& entity, ZrDbStub* style, double factor)
{
    // The larger scale serves in this copy only, to tell takeSizes what is wanted. DIMSCALE of the
    // entity stays, as an annotation factor would override it anyway.
    ZrDbHeader larger = lookOf(entity, style);
    larger.setDimscale(scaleOf(larger) * factor);
    return takeSizes(entity, style, larger);
}

// Two kinds of nothing: an empty result means that the entity has no dimension style at all, while
// a null in it means that the current one of the drawing applies.
static std::optional<ZrDbStub*> styleOfSizes(const ZrDbEntity& entity)
{
    if (const auto* const dimension = ZrDbDimension::cast(&entity))
        return dimension->dimensionStyle();
    if (const auto* const leader = ZrDbLeader::cast(&entity))
        return leader->dimensionStyle();
    if (const auto* const tolerance = ZrDbFcf::cast(&entity))
        return tolerance->dimensionStyle();
    return {};
}

ZrDbObjectId zr::styleInUse(const ZrDbEntity& entity)
{
    const std::optional<ZrDbStub*> style = styleOfSizes(entity);
    ZrDbStub* const used = style ? styleFor(entity, usedDimensionStyle(entity, *style)) : nullptr;
    return used ? used->actual() : nullptr;
}

// Where they are as large as there, so that they go on following it.
static void leaveSizesToStyle(ZrDbEntity& entity)
{
    constexpr double rounding = 1e-9;
    // The entity must be a dimension, a leader or a tolerance, since the optional is used without
    // a test.
    const ZrDbHeader look = zr::lookOf(entity, *styleOfSizes(entity)),
                     &ofStyle = zr::valuesOfStyle(entity, *styleOfSizes(entity));
    // The look of an annotation has its annotation factor as DIMSCALE, which says nothing about
    // the style, so its sizes are compared without a scale.
    const bool isAnnotative = !zr::annotationOf(entity).contexts.empty();
    const double scale = isAnnotative ? 1 : zr::scaleOf(look) / zr::scaleOf(ofStyle);
    // Compares the products: 1.25 at an own scale of 2 is as large as 2.5 at the style's scale of
    // 1. It is all or nothing, because a scale and sizes that make up for each other must go
    // together.
    const bool areSame = std::ranges::all_of(sizesShown, [&](const wchar_t* name) {
        const double size = sizeIn(ofStyle, name);
        return std::abs(sizeIn(look, name) * scale - size) <= rounding * std::abs(size);
    });
    if (!areSame)
        return;
    zr::leaveToStyle(entity, L"DIMSCALE");
    for (const wchar_t* const name : sizesShown)
        zr::leaveToStyle(entity, name);
}

void zr::keepLook(ZrDbEntity& entity, const ZrDbHeader& before, const ZrDbHeader& now)
{
    // For a change of style values from `before` to `now`: what differs is fixed at the former
    // value, unless the entity has its own, which hides the style anyway. If DIMTXT goes from 2.5
    // to 5, the entity gets 2.5.
    for (const Row& row : rows) {
        const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(row.variable);
        if (variable && variable->get(before) != variable->get(now) && !hasOwnValue(entity, row.variable))
            setOwnValue(entity, row.variable, variable->get(before));
    }
    // Comes last, because the loop may have written sizes that differ singly but, multiplied by
    // the scale, are what the style gives.
    leaveSizesToStyle(entity);
}

double zr::sizeOfLetters(const ZrDbEntity& entity)
{
    const std::optional<ZrDbStub*> style = styleOfSizes(entity);
    const ZrDbHeader look = style ? lookOf(entity, *style) : ZrDbHeader();
    // A measure for comparing sizes, letters plus arrowhead: 2.5 and 2.5 at a scale of 2 give 10
    // if the annotation factor is 1. Entities without a dimension style give 0.
    return style ? scaleOf(look) * (look.dimtxt() + look.dimasz()) / entity.imp()->annotationFactor() : 0;
}

double zr::fixedHeight(const ZrDbDimension& dimension)
{
    // A text style with a height of its own overrides DIMTXT. 0 means that it has none, or that
    // there is no style to open.
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(lookOf(dimension).dimtxsty());
    return style ? style->textSize() : 0;
}

void zr::fixHeight(ZrDbDimension& dimension, double height)
{
    const ZrDbObjectId style = lookOf(dimension).dimtxsty();
    // The dimension changes to another text style, since others may use this one too. DIMTXSTY
    // becomes an own value only if the style found is a different one.
    if (const ZrDbObjectId now = styleOfHeight(style, height); now != style)
        setOwnValue(dimension, L"DIMTXSTY", now);
}

// Heights written into the text by paragraph codes don't follow DIMTXT, so they are enlarged apart
// from it. Leaders have no text here and stay as they are.
void zr::enlargeWords(ZrDbEntity& entity, double factor)
{
    if (auto* const dimension = ZrDbDimension::cast(&entity))
        dimension->setDimensionText(withHeights(dimension->dimensionText(), factor));
    else if (auto* const tolerance = ZrDbFcf::cast(&entity))
        tolerance->setText(withHeights(tolerance->text(), factor));
}

void zr::enlargeAsSeen(ZrDbEntity& part, double factor, double annotationFactorBefore)
{
    constexpr double rounding = 1e-9;
    const std::optional<ZrDbStub*> style = styleOfSizes(part);
    if (!style || std::abs(factor - 1) < rounding)
        return;
    // The annotation factor may have done part of the growth already. With a factor of 2 and an
    // annotation factor that went from 50 to 100, 2 * 50 / 100 leaves 1 and nothing to do; had it
    // stayed at 50, 2 would be missing.
    if (const double missing = factor * annotationFactorBefore / part.imp()->annotationFactor();
        std::abs(missing - 1) > rounding) {
        enlargeSizes(part, *style, missing);
        enlargeWords(part, missing);
    }
    if (auto* const dimension = ZrDbDimension::cast(&part)) {
        // The leader's length and a fixed height of letters aren't multiplied by DIMSCALE, so they
        // take the whole factor and not just the missing part.
        dataOf(dimension).leaderLength *= factor;
        if (const double height = fixedHeight(*dimension); height > 0)
            fixHeight(*dimension, height * factor);
        // After all the changes, so that the picture is drawn with every one of them.
        dimension->recomputeDimBlock(true);
    }
}
