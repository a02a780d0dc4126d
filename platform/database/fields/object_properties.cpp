// What fields can say of an object.
#include <algorithm>
#include <cmath>
#include <cwchar>
#include <memory>
#include <optional>
#include <variant>

#include "database/body_extensions.h"
#include "database/dynamic_blocks.h"
#include "database/editor_hooks.h"
#include "database/extensions.h"
#include "database/fields/field_code.h"
#include "database/layout/layouts.h"
#include "database/stub.h"
#include "database/symbol_search.h"
#include "database/unit_texts.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbText.h"
#include "geometry/matrices.h"
#include "runtime/ZrRxClass.h"

namespace
{

// The kinds of number differ in how Writer puts them down: lengths in the linear units of the
// drawing, areas as decimals, angles as they are, directions by the base angle and turning sense
// of the drawing. A bare double is a decimal number, such as a volume or a scale factor.
struct Length {
    double value;
};
struct Area {
    double value;
};
struct Angle {
    double value;
};
struct Direction {
    double value;
};
using Value = std::variant<std::monostate, ZrString, double, Length, Area, Angle, Direction, ZrGePoint3d>;

// Null: the object is of another class, and hasn't got the property.
template <class Class, class Read> Value ask(const ZrDbEntity& entity, const Read& read)
{
    const auto* const object = Class::cast(&entity);
    return object ? Value(read(*object)) : Value();
}

// The length from the start of the curve to its end parameter. If either call fails there is no
// such property, rather than a length of 0.
Value lengthOf(const ZrDbEntity& entity)
{
    const auto* const curve = ZrDbCurve::cast(&entity);
    double start = 0, end = 0, length = 0;
    return curve && curve->paramRange(start, end) == Zorv::eOk && curve->lengthAt(end, length) == Zorv::eOk
               ? Value(Length{length})
               : Value();
}

template <class Extension> const Extension* extensionOf(const ZrDbEntity& entity) // also of a copy
{
    return Extension::cast(entity.isA()->queryX(Extension::desc()));
}

Value areaOf(const ZrDbEntity& entity)
{
    double area = 0;
    // An extension has the last word: if it fails, the curve and the hatch below aren't tried.
    if (const auto* const body = extensionOf<ZrDbComputeAreaPE>(entity))
        return body->computeArea(entity, area) == Zorv::eOk ? Value(Area{area}) : Value();
    const auto* const curve = ZrDbCurve::cast(&entity);
    const auto* const hatch = ZrDbHatch::cast(&entity);
    return (curve && curve->getArea(area) == Zorv::eOk) || (hatch && hatch->getArea(area) == Zorv::eOk)
               ? Value(Area{area})
               : Value();
}

Value volumeOf(const ZrDbEntity& entity)
{
    double volume = 0;
    const auto* const body = extensionOf<ZrDbComputeVolumePE>(entity);
    // A plain number, not a Length, so it never comes out in feet and inches.
    return body && body->computeVolume(entity, volume) == Zorv::eOk ? Value(volume) : Value();
}

std::optional<double> radiusOf(const ZrDbEntity& entity)
{
    const auto* const circle = ZrDbCircle::cast(&entity);
    const auto* const arc = ZrDbArc::cast(&entity);
    return circle ? std::optional(circle->radius()) : arc ? std::optional(arc->radius()) : std::nullopt;
}

// The factor is a template argument so that radius and diameter can each be a plain function
// pointer in the table of properties.
template <int factor> Value radii(const ZrDbEntity& entity)
{
    const std::optional<double> radius = radiusOf(entity);
    return radius ? Value(Length{*radius * factor}) : Value();
}

Value centerOf(const ZrDbEntity& entity)
{
    if (const auto* const arc = ZrDbArc::cast(&entity))
        return arc->center();
    if (const auto* const ellipse = ZrDbEllipse::cast(&entity)) // such as a circle in a stretched symbol
        return ellipse->center();
    return ask<ZrDbCircle>(entity, [](auto& circle) { return circle.center(); });
}

// The getter is a template argument for the same reason: the table can't hold a lambda that
// captures it.
template <Zorv::ErrorStatus (ZrDbCurve::*Get)(ZrGePoint3d&) const> Value endOf(const ZrDbEntity& entity)
{
    ZrGePoint3d point;
    const auto* const curve = ZrDbCurve::cast(&entity);
    return curve && (curve->*Get)(point) == Zorv::eOk ? Value(point) : Value();
}

// Of texts, texts of paragraphs and references.
template <class OfText, class OfParagraphs, class OfReference>
Value placed(const ZrDbEntity& entity, const OfText& ofText, const OfParagraphs& ofParagraphs,
             const OfReference& ofReference)
{
    if (const auto* const text = ZrDbText::cast(&entity))
        return ofText(*text);
    if (const auto* const text = ZrDbMText::cast(&entity))
        return ofParagraphs(*text);
    return ask<ZrDbBlockReference>(entity, ofReference);
}

template <double ZrGeScale3d::*Factor> Value factorOf(const ZrDbEntity& entity)
{
    return ask<ZrDbBlockReference>(entity, [](auto& reference) { return reference.blockScale().*Factor; });
}

// Names are compared without regard to case, and the part behind a point, as in "Center.X", isn't
// in here; valueOf() splits it off. The entity is open when a reader gets it. A reader gives an
// empty Value where the class doesn't fit, and the field then has nothing to show.
constexpr struct {
    const wchar_t* name;
    Value (*read)(const ZrDbEntity& entity);
} properties[] = {
    {L"ObjectName", [](auto& entity) -> Value { return ZrString(entity.isA()->name()); }},
    {L"Handle", [](auto& entity) -> Value { return entity.getZrDbHandle().toString(); }},
    {L"Layer", [](auto& entity) -> Value { return ZrDbSymbolUtilities::getSymbolName(entity.layerId()); }},
    {L"Linetype",
     [](auto& entity) -> Value { return ZrDbSymbolUtilities::getSymbolName(entity.linetypeId()); }},
    {L"Layout",
     [](auto& entity) -> Value {
         // sheetOf() gives null for the model, which therefore gets its name from the constant.
         const ZrDbObjectPointer<ZrDbLayout> sheet(zr::sheetOf(&entity));
         return ZrString(sheet ? sheet->getLayoutName() : zr::modelLayout);
     }},
    {L"Length", lengthOf},
    {L"Area", areaOf},
    {L"Volume", volumeOf},
    {L"Angle",
     [](auto& entity) {
         return ask<ZrDbLine>(entity, [](auto& line) {
             // Seen from above: z is left out, so a line straight up along z has atan2(0, 0),
             // which is 0.
             const ZrGeVector3d way = line.endPoint() - line.startPoint();
             return Direction{std::atan2(way.y, way.x)};
         });
     }},
    {L"StartPoint", endOf<&ZrDbCurve::getStartPoint>},
    {L"EndPoint", endOf<&ZrDbCurve::getEndPoint>},
    {L"Center", centerOf},
    {L"Radius", radii<1>},
    {L"Diameter", radii<2>},
    {L"Circumference", [](auto& entity) { return ZrDbCircle::cast(&entity) ? lengthOf(entity) : Value(); }},
    {L"TextString",
     [](auto& entity) {
         // References go through placed() too but have no text of their own, hence the empty
         // Value.
         return placed(
             entity, [](auto& text) -> Value { return text.textString(); },
             [](auto& text) -> Value { return text.text(); }, [](auto&) { return Value(); });
     }},
    {L"Height",
     [](auto& entity) {
         return placed(
             entity, [](auto& text) -> Value { return Length{text.height()}; },
             [](auto& text) -> Value { return Length{text.textHeight()}; }, [](auto&) { return Value(); });
     }},
    {L"InsertionPoint",
     [](auto& entity) -> Value {
         // Points aren't among the classes that placed() knows.
         if (const auto* const point = ZrDbPoint::cast(&entity))
             return point->position();
         return placed(
             entity, [](auto& text) -> Value { return text.position(); },
             [](auto& text) -> Value { return text.location(); },
             [](auto& reference) -> Value { return reference.position(); });
     }},
    {L"Rotation",
     [](auto& entity) {
         return placed(
             entity, [](auto& text) -> Value { return Angle{text.rotation()}; },
             [](auto& text) -> Value { return Angle{text.rotation()}; },
             [](auto& reference) -> Value { return Angle{reference.rotation()}; });
     }},
    {L"Name",
     [](auto& entity) {
         return ask<ZrDbBlockReference>(entity, [](auto& reference) {
             return ZrDbBlockRepresentation::nameOf(reference.blockTableRecord());
         });
     }},
    {L"XScaleFactor", factorOf<&ZrGeScale3d::sx>},
    {L"YScaleFactor", factorOf<&ZrGeScale3d::sy>},
    {L"ZScaleFactor", factorOf<&ZrGeScale3d::sz>},
};

// ---- How it is written

// "%lu2%pr3": two letters and a number each. "%ct8[0.0001]" multiplies, "%ps[, m2]" has what stands before
// and behind, "%ds44" and "%th46" the signs before decimals and between thousands.
class Format
{
public:
    // Keeps a reference and no copy, so the codes must live longer than the Format, and than a
    // Writer that holds it.
    explicit Format(const ZrString& codes) : m_codes(codes) {}

    // Also where it leaves them to the drawing, or to the kind of number.
    ZrString with(int units, int decimals) const
    {
        constexpr int notSaid = -1;
        // Added in front, because number() goes by the first it finds: "%lu2%pr3" with 0 decimals
        // becomes "%pr0%lu2%pr3", and the 3 no longer counts. The other codes, such as the factor,
        // stay in.
        ZrString codes = m_codes;
        if (number(L"%pr", notSaid) != decimals)
            codes = ZrString::format(L"%%pr%d", decimals) + codes;
        if (number(L"%lu", notSaid) != units)
            codes = ZrString::format(L"%%lu%d", units) + codes;
        return codes;
    }

    double factor() const
    {
        const ZrString typed = inBrackets(L"%ct8[");
        // No code or empty brackets mean 1. With "%ct8[0.0001]" 250000 is shown as 25.
        const double value = typed.empty() ? 1 : std::wcstod(typed.c_str(), nullptr);
        return std::isfinite(value) ? value : 1;
    }

    ZrString decorated(const ZrString& digits) const
    {
        const wchar_t betweenThousands = character(L"%th"), beforeDecimals = character(L"%ds");
        // The end of the whole part. The search starts at 1 to get past a minus.
        const std::size_t end =
            std::min(digits.find_first_not_of(L"0123456789", 1), digits.size()); // also of feet
        ZrString number;
        for (std::size_t at = 0; at < digits.size(); ++at) {
            // Counted from the end of the whole part: in "-1234567.5" it is 8, so separators go
            // before places 2 and 5, giving "-1,234,567.5" with a comma. The digit asked for in
            // front keeps "-123" from becoming "-,123". Decimals are past the end and aren't
            // grouped.
            const bool isNewThousand = at > 0 && at < end && (end - at) % 3 == 0 && isDigit(digits[at - 1]);
            if (isNewThousand && betweenThousands)
                number += betweenThousands;
            number += digits[at] == L'.' && beforeDecimals ? beforeDecimals : digits[at];
        }
        const ZrString around = inBrackets(L"%ps[");
        const std::size_t comma = around.find(L',');
        // The first comma parts what stands before from what stands behind: ", m2" has nothing
        // before and " m2" behind. Without a comma the number stays bare.
        return comma == ZrString::npos ? number : around.substr(0, comma) + number + around.substr(comma + 1);
    }

    int number(const wchar_t* code, int otherwise) const
    {
        const std::size_t at = m_codes.find(code);
        // Each code is a percent sign and two letters, so its number is 3 further on. Just one
        // digit is read, which makes 9 the greatest.
        const wchar_t digit = at == ZrString::npos ? L'\0' : m_codes[at + 3];
        return isDigit(digit) ? digit - L'0' : otherwise;
    }

private:
    static bool isDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }

    ZrString inBrackets(const wchar_t* code) const
    {
        // If the code isn't there, from is meaningless, but end is npos then and it isn't used. In
        // "%ct8[0.0001]" from is 5 and end 11. Brackets that aren't closed count as missing.
        const std::size_t at = m_codes.find(code), from = at + ZrString(code).size();
        const std::size_t end = at == ZrString::npos ? at : m_codes.find(L']', from);
        return end == ZrString::npos ? ZrString() : m_codes.substr(from, end - from);
    }

    // By its number; 0: none.
    wchar_t character(const wchar_t* code) const
    {
        constexpr long last = 126;
        const std::size_t at = m_codes.find(code);
        // Takes numbers of several digits, unlike number(): "%ds44" is a comma and "%th46" a
        // point. What lies outside 32 to 126 counts as none.
        const long number = at == ZrString::npos ? 0 : std::wcstol(m_codes.c_str() + at + 3, nullptr, 10);
        return number >= L' ' && number <= last ? static_cast<wchar_t>(number) : L'\0';
    }

    const ZrString& m_codes;
};

constexpr int asDecimal = 2; // of LUNITS

// Used with std::visit: the kind of value picks the operator that writes it. The text is rounded
// and decorated, while numberOf() and formulaFor() keep the number for calculating. Both the codes
// and the drawing are held by reference and must outlive it.
class Writer
{
public:
    Writer(const ZrString& codes, const ZrDbDatabase& drawing) : m_format(codes), m_drawing(drawing) {}

    // As it is written, though not rounded.
    double numberOf(const Value& value) const
    {
        const double* plain = std::get_if<double>(&value);
        if (const auto* const length = std::get_if<Length>(&value))
            plain = &length->value;
        if (const auto* const area = std::get_if<Area>(&value))
            plain = &area->value;
        // Texts, points and empty values aren't caught by any of these and end as NaN, so callers
        // can tell that there is nothing to calculate with.
        if (plain)
            return *plain * m_format.factor();
        const bool isTurn = std::holds_alternative<Angle>(value) || std::holds_alternative<Direction>(value);
        return isTurn ? turnOf(value) : NAN;
    }

    ZrString formulaFor(const Value& value) const // empty: it has no number, or an angle
    {
        // The number goes in without the factor, which stays among the codes and is applied when
        // the result is written. To multiply here as well would do it twice.
        const auto formula = [this](double number, int units, int decimals) {
            return ZrString::format(L"%s%.15g \\f \"%s\"", zr::formulaBegin, number,
                                    m_format.with(units, decimals));
        };
        if (const auto* const length = std::get_if<Length>(&value))
            return formula(length->value, m_format.number(L"%lu", m_drawing.lunits()), precision());
        const auto* const area = std::get_if<Area>(&value);
        const auto* const plain = area ? &area->value : std::get_if<double>(&value);
        if (!plain)
            return {};
        // Written once as it will be shown, only to count its decimals: "0.0025" has its point at
        // 1 and a size of 6, so 4 decimals. The formula then shows as many, unless %pr says
        // otherwise.
        const ZrString digits = smallNumberText(*plain * m_format.factor(), m_drawing.luprec());
        const std::size_t dot = digits.find(L'.');
        const int decimals = dot == ZrString::npos ? 0 : static_cast<int>(digits.size() - dot - 1);
        return formula(*plain, asDecimal, m_format.number(L"%pr", decimals));
    }

    ZrString operator()(std::monostate) const { return {}; }
    ZrString operator()(const ZrString& text) const
    {
        // The order matters, as these are the numbers behind %tc: 1 for capitals, 2 for small
        // letters. Others leave the text alone.
        enum Letters { AsTheyAre, Capitals, Small };
        ZrString written = text;
        switch (m_format.number(L"%tc", AsTheyAre)) {
        case Capitals: return written.makeUpper();
        case Small: return written.makeLower();
        default: return written;
        }
    }
    ZrString operator()(double factor) const { return decimal(factor); }
    ZrString operator()(Length length) const
    {
        // The factor comes before the rounding, so the decimals are those of the number shown.
        // Separators and the text around it come last.
        return m_format.decorated(distanceText(length.value * m_format.factor(),
                                               {m_format.number(L"%lu", m_drawing.lunits()), precision()}));
    }
    ZrString operator()(Area area) const { return decimal(area.value); } // feet and inches are lengths
    ZrString operator()(Angle angle) const
    {
        // Angles have their own units and decimals in the drawing, and neither factor nor
        // decoration applies to them.
        return angleText(angle.value, {m_format.number(L"%au", m_drawing.aunits()),
                                       m_format.number(L"%pr", m_drawing.auprec())});
    }
    ZrString operator()(Direction direction) const
    {
        const UnitForm form{m_format.number(L"%au", m_drawing.aunits()),
                            m_format.number(L"%pr", m_drawing.auprec())};
        return directionText(direction.value, form, m_drawing.angbase(), m_drawing.angdir() != 0);
    }
    ZrString operator()(const ZrGePoint3d& point) const
    {
        // Each coordinate is written as a length of its own, so factor, separators and the text
        // around are applied three times.
        return (*this)(Length{point.x}) + L"," + (*this)(Length{point.y}) + L"," + (*this)(Length{point.z});
    }

private:
    double turnOf(const Value& value) const // in degrees, as formulas count them
    {
        // Written as decimal degrees with 8 decimals and read back, so that a direction goes
        // through the same base angle and turning sense as in its text. The codes given here live
        // until the end of this statement, which is long enough for the Writer.
        return std::wcstod(std::visit(Writer(L"%au0%pr8", m_drawing), value).c_str(), nullptr);
    }
    int precision() const { return m_format.number(L"%pr", m_drawing.luprec()); }
    ZrString decimal(double value) const
    {
        constexpr int notSaid = -1;
        const double shown = value * m_format.factor();
        const int decimals = m_format.number(L"%pr", notSaid);
        // Without %pr the drawing's precision goes to smallNumberText(); with it, the decimals are
        // fixed. Either way the linear units of the drawing aren't asked for.
        return m_format.decorated(decimals == notSaid ? smallNumberText(shown, m_drawing.luprec())
                                                      : distanceText(shown, {asDecimal, decimals}));
    }

    const Format m_format;
    const ZrDbDatabase& m_drawing;
};

} // namespace

ZrDbObjectId zr::sheetOf(const ZrDbObject* object)
{
    // Starts with the object itself, so a block record given here is its own answer. An attribute
    // climbs by way of its reference to the block that holds it.
    ZrDbStub* owner = object ? static_cast<ZrDbStub*>(object->objectId()) : nullptr;
    while (owner && !ZrDbObjectId(owner).objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
        owner = owner->owner;
    const ZrDbObjectPointer<ZrDbLayout> layout(owner ? ZrDbLayoutManagerImp::getLayoutIdFromBTR(owner)
                                                     : ZrDbObjectId());
    // Null has two meanings: the object is in the model, or in no layout at all.
    return layout && !layout->modelType() ? layout->objectId() : ZrDbObjectId();
}

// Attributes are still there, but nobody sees them.
static bool hasErasedOwner(const ZrDbStub* object)
{
    const ZrDbStub* const owner = object ? object->owner : nullptr;
    // Goes up until there is no owner left. The object itself isn't looked at, just those above
    // it.
    return owner && (owner->isErased() || hasErasedOwner(owner));
}

// ".Center.Z" is a length like others. Nothing: it has no such number.
static Value numberOfPlace(const Value& value, const ZrString& axis)
{
    constexpr const wchar_t* axes[] = {L"X", L"Y", L"Z"};
    const auto* const place = std::get_if<ZrGePoint3d>(&value);
    // If the value isn't a point the loop doesn't begin, so "Length.X" has no answer.
    for (int i = 0; place && i < 3; ++i)
        if (axis.equalsNoCase(axes[i]))
            return Length{(*place)[i]};
    return {};
}

// Of an erased object, or one without this property: nothing.
static Value valueOf(const ZrDbObjectPointer<ZrDbEntity>& entity, const ZrString& name)
{
    // Without a point in the name this is npos, and substr() below gives the whole name. Only the
    // first point counts: "Center.X.Y" asks for an axis "X.Y", which there isn't.
    const std::size_t dot = name.find(L'.');
    for (const auto& property : properties)
        if (entity && !hasErasedOwner(entity->objectId()) &&
            name.substr(0, dot).equalsNoCase(property.name)) {
            const Value whole = property.read(*entity);
            return dot == ZrString::npos ? whole : numberOfPlace(whole, name.substr(dot + 1));
        }
    return {};
}

bool zr::propertyText(ZrDbObjectId object, const ZrString& name, const ZrString& format, ZrString& text,
                      double& number)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    const Value value = valueOf(entity, name);
    // Also the case if the object couldn't be opened, so this must come before entity is used
    // below. Text and number are left as they were.
    if (value.index() == 0)
        return false;
    const Writer writer(format, *entity->database());
    text = std::visit(writer, value);
    number = writer.numberOf(value);
    return true;
}

ZrString zr::propertyAsFormula(ZrDbObjectId object, const ZrString& name, const ZrString& format)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    const Value value = valueOf(entity, name);
    // The entity is used only if there is a value, which it can't have without being open.
    return value.index() == 0 ? ZrString() : Writer(format, *entity->database()).formulaFor(value);
}

// All or nothing: "10,20.5" gives two numbers, while "12 mm", "5," and an empty text give none and
// are treated as text.
static std::vector<double> numbersIn(const ZrString& text)
{
    std::vector<double> numbers;
    // The step at the end of each round goes past the comma, on which at was left.
    for (const wchar_t* at = text.c_str();; ++at) {
        wchar_t* end = nullptr;
        numbers.push_back(std::wcstod(at, &end));
        if (end == at || (*end && *end != L',') || !std::isfinite(numbers.back()))
            return {};
        at = end;
        if (!*at)
            return numbers;
    }
}

static int decimalsOf(const ZrDbDatabase* drawing)
{
    constexpr int usual = 4;
    return drawing ? drawing->luprec() : usual;
}

static bool isWhole(double number, const ZrDbDatabase* drawing) // as far as the drawing's decimals show
{
    // Less than half of the last decimal shown: with 4 decimals 2.00004 is whole, as it differs by
    // less than 0.00005, and 2.0001 isn't.
    return std::fabs(number - std::round(number)) < std::pow(10, -decimalsOf(drawing)) / 2;
}

ZrString zr::variableText(const ZrString& value, const ZrString& format, const ZrDbDatabase& drawing,
                          double& number)
{
    const std::vector<double> numbers = numbersIn(value);
    // Here number isn't set, and keeps what the caller had in it.
    if (numbers.empty() || format.find(L"%tc") != ZrString::npos)
        return Writer(format, drawing)(value);
    ZrString text;
    for (const double each : numbers) {
        const double shown = shownNumber(each, format);
        const bool isAngle = format.find(L"%au") != ZrString::npos, isWholeOne = isWhole(shown, &drawing);
        // Added behind, so a %pr already in the format comes first and is the one that counts.
        // Without one, a whole number such as 3 gets no decimals.
        const ZrString codes = format + (isWholeOne && !isAngle ? L"%pr0" : L""); // unless it asks for more
        const Writer writer(codes, drawing);
        // The writer applies the factor of a length itself, so it gets the number as it was, not
        // the one already multiplied.
        text += (text.empty() ? L"" : L",") + (isAngle ? writer(Angle{each}) : writer(Length{each}));
        // Several numbers, as in a point, can't be one number in a calculation.
        number = numbers.size() == 1 ? shown : NAN;
    }
    return text;
}

double zr::shownNumber(double number, const ZrString& format)
{
    return number * Format(format).factor();
}

ZrString zr::numberText(double number, const ZrString& format, const ZrDbDatabase* drawing)
{
    // Unlike Writer, this takes decimal units where the format names none, whatever the drawing
    // has. The drawing may be null, and there are 4 decimals then unless %pr is given.
    const Format codes(format);
    return codes.decorated(
        distanceText(number * codes.factor(),
                     {codes.number(L"%lu", asDecimal), codes.number(L"%pr", decimalsOf(drawing))}));
}
