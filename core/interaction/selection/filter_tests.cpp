// Holding one object against the filter of a program.
#include <cmath>
#include <optional>
#include <string>

#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/entity/parts.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbViewport.h"
#include "geometry/classic_vectors.h"
#include "selection/private/comparisons.h"
#include "selection/selection_filter.h"

namespace
{

using Condition = SelectionFilter::Condition;

// The two bit tests differ once more than one bit is asked for: own 6 and asked 3 share the bit 2,
// so SharesBits holds, but HasAllBits doesn't, as 1 is missing. If 0 is asked, SharesBits never
// holds and HasAllBits always does.
bool isIntegerMatch(std::int64_t own, std::int64_t asked, int comparison)
{
    switch (comparison) {
    case Comparison::Any: return true;
    case Comparison::Equal: return own == asked;
    case Comparison::NotEqual: return own != asked;
    case Comparison::Less: return own < asked;
    case Comparison::LessOrEqual: return own <= asked;
    case Comparison::Greater: return own > asked;
    case Comparison::GreaterOrEqual: return own >= asked;
    case Comparison::SharesBits: return (own & asked) != 0;
    case Comparison::HasAllBits: return (own & asked) == asked;
    default: return false;
    }
}

// Values that fuzzeq takes for equal are equal in each comparison: they fail Less and Greater even
// if they differ in the last digits, and pass LessOrEqual and GreaterOrEqual. The bit tests don't
// exist for reals and end in false.
bool isRealMatch(double own, double asked, int comparison)
{
    switch (comparison) {
    case Comparison::Any: return true;
    case Comparison::Equal: return fuzzeq(own, asked);
    case Comparison::NotEqual: return !fuzzeq(own, asked);
    case Comparison::Less: return own < asked && !fuzzeq(own, asked);
    case Comparison::LessOrEqual: return own <= asked || fuzzeq(own, asked);
    case Comparison::Greater: return own > asked && !fuzzeq(own, asked);
    case Comparison::GreaterOrEqual: return own >= asked || fuzzeq(own, asked);
    default: return false;
    }
}

bool isPointMatch(const double* own, const double* asked, int comparisons)
{
    // Each axis has four bits of its own, x the lowest. With Equal for x and Any for y and z, only
    // x decides.
    for (int axis = 0; axis < 3; ++axis, comparisons >>= 4)
        if (!isRealMatch(own[axis], asked[axis], comparisons & 0xF))
            return false;
    return true;
}

bool isDirectionMatch(const double* own, const double* asked, int comparison)
{
    // The asked direction may have any length but zero and is brought to length 1 first: (0, 0, 5)
    // is compared as (0, 0, 1). The object's own is used as it is.
    const double length = std::hypot(asked[0], asked[1], asked[2]);
    const double unit[3] = {asked[0] / length, asked[1] / length, asked[2] / length};
    // Directions have no order, so a comparison other than Any and Equal is read as NotEqual.
    return comparison == Comparison::Any || fuzzeqpt(own, unit) == (comparison == Comparison::Equal);
}

// Blocks without a name of their own only match a pattern that asks for such: "`*D*".
bool isBlockMatch(const ZrString& name, const ZrString& pattern)
{
    if (!name.starts_with(L"*"))
        return wcmatch(name, pattern, true);
    // Takes the alternatives between the commas one by one, since only those that begin with an
    // escaped star may count. For the name *U12 and the pattern "DOOR*,`*U*" the first is passed
    // over and the second matches. A plain "*" doesn't get such a block.
    for (int position = 0; position >= 0;) {
        const ZrString each = pattern.tokenize(L",", position);
        if (each.empty())
            return false;
        if (each.starts_with(L"`*") && wcmatch(name, each, true))
            return true;
    }
    return false;
}

bool isTextMatch(const ZrString& own, const Condition& test)
{
    constexpr int namesOfRecords[] = {3, 6, 7, 8, 410, 1001}; // also in other cases
    if (test.code == 2)
        return isBlockMatch(own, test.text);
    const bool ignoresCase = std::ranges::find(namesOfRecords, test.code) != std::end(namesOfRecords);
    // Equality comes first because a name may hold characters that mean something in a pattern:
    // "A#1" is equal to itself, but as a pattern it asks for a digit in the middle.
    return own == test.text || wcmatch(own, test.text, ignoresCase);
}

bool isItemMatch(const resbuf& own, const Condition& test)
{
    const int comparison = test.comparisons & 0xF;
    const zds_u_val &mine = own.value, &asked = test.value;
    // The kind follows from the object's own item and decides which member of both unions is read.
    // That works since callers pass only items whose code is the one asked for.
    switch (zrutValueKind(own.restype)) {
    case ValueKind::Text: return isTextMatch(mine.stringValue, test);
    case ValueKind::Point:
        // Only points need all the bits of comparisons, four for each axis; the other kinds use
        // the lowest four.
        return isDirection(test.code) ? isDirectionMatch(mine.pointValue, asked.pointValue, comparison)
                                      : isPointMatch(mine.pointValue, asked.pointValue, test.comparisons);
    case ValueKind::Real:
        // Angles go through fixangle on both sides before they are compared.
        return test.code >= 50 && test.code <= 59
                   ? isRealMatch(fixangle(mine.realValue), fixangle(asked.realValue), comparison)
                   : isRealMatch(mine.realValue, asked.realValue, comparison);
    case ValueKind::Short: return isIntegerMatch(mine.shortValue, asked.shortValue, comparison);
    case ValueKind::Long: return isIntegerMatch(mine.longValue, asked.longValue, comparison);
    case ValueKind::Int64: return isIntegerMatch(mine.int64Value, asked.int64Value, comparison);
    case ValueKind::Name: return isIntegerMatch(mine.nameValue[0], asked.nameValue[0], comparison);
    default: return false;
    }
}

bool isIdMatch(ZrDbObjectId own, const Condition& test)
{
    // An id is compared as the number of its stub pointer, the form it also has in the first word
    // of a name. Only equal or not equal says something about the objects; an order of pointers
    // doesn't.
    const auto word = reinterpret_cast<std::int64_t>(static_cast<ZrDbStub*>(own));
    return isIntegerMatch(word, test.value.nameValue[0], test.comparisons & 0xF);
}

// What all entities have. A million of them are asked by type or layer without listing each one's fields.

bool isType(const ZrDbEntity& entity, const Condition& test)
{
    const ZrString name = zrdbTypeName(entity);
    // These two kinds of dimension have type names of their own, but a filter for DIMENSION has to
    // find them as well. The comparison bits play no part here.
    return wcmatch(name, test.text, false) ||
           ((name == L"ARC_DIMENSION" || name == L"LARGE_RADIAL_DIMENSION") &&
            wcmatch(L"DIMENSION", test.text, false));
}

bool isOnLayout(const ZrDbEntity& entity, const Condition& test)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entity.blockId());
    // Either step may come to nothing, as with an entity in a block definition that is no layout.
    // The test then goes on with an empty name.
    const ZrDbObjectPointer<ZrDbLayout> layout(block ? block->getLayoutId() : ZrDbObjectId());
    return isTextMatch(layout ? layout->getLayoutName() : ZrString(), test);
}

int space(const ZrDbEntity& entity)
{
    const ZrDbDatabase* const drawing = entity.database();
    // Gives 0 in model space and for an entity without a drawing, 1 in any other block, as group
    // 67 has it.
    return drawing && entity.blockId() != drawing->modelSpaceId();
}

bool isTrueColour(const ZrDbEntity& entity, const Condition& test)
{
    const int comparison = test.comparisons & 0xF;
    const ZrCmColor colour = entity.color();
    // A colour that isn't given by RGB has no number to compare. It differs from any asked one, so
    // only NotEqual accepts it.
    return colour.isByRGB() ? isIntegerMatch(colour.getRGB(), test.value.longValue, comparison)
                            : comparison == Comparison::NotEqual;
}

bool isPlotStyle(const ZrDbEntity& entity, const Condition& test)
{
    ZrDbObjectId id;
    const int type = entity.getPlotStyleNameId(id);
    // Code 390 asks for the id of the plot style, the other code that leads here, 380, for its
    // type.
    return test.code == 390 ? isIdMatch(id, test)
                            : isIntegerMatch(type, test.value.shortValue, test.comparisons & 0xF);
}

// Lists name what follows an object and the block that holds it so, before its own fields.
std::optional<bool> isNamed(const ZrDbEntity& entity, const Condition& test)
{
    const auto isIt = [&](ZrDbObjectId id) { return isIdMatch(id, test); };
    // No match gives no answer instead of false, so that the object's own fields with this code
    // are still looked through.
    return isIt(entity.ownerId()) || std::ranges::any_of(entity.reactors(), isIt) ? std::optional(true)
                                                                                  : std::nullopt;
}

// Answers from the entity itself where that is possible. True and false are both final; no answer
// sends the condition on to the list of fields, which costs more.
std::optional<bool> commonProperty(const ZrDbEntity& entity, const Condition& test)
{
    const auto isNumber = [&](std::int64_t own) {
        return isIntegerMatch(own, test.value.shortValue, test.comparisons & 0xF);
    };
    switch (test.code) {
    case 0: return isType(entity, test);
    case 6: return isTextMatch(entity.linetype(), test);
    case 8: return isTextMatch(entity.layer(), test);
    case 48: return isRealMatch(entity.linetypeScale(), test.value.realValue, test.comparisons & 0xF);
    case 60: return isNumber(entity.visibility() == ZrDb::kInvisible);
    case 62: return isNumber(entity.colorIndex());
    case 67: return isNumber(space(entity));
    // A viewport gets no answer here, and its number is then read from its fields.
    case 69: return ZrDbViewport::cast(&entity) ? std::nullopt : std::optional(false); // no others have it
    case 100: return true;
    case 284: return test.value.shortValue >= 0 && test.value.shortValue < 4;
    case 330: return isNamed(entity, test);
    case 347: return isIdMatch(entity.materialId(), test);
    case 370: return isNumber(entity.lineWeight());
    case 380:
    case 390: return isPlotStyle(entity, test);
    case 410: return isOnLayout(entity, test);
    case 420: return isTrueColour(entity, test);
    case 430: return isTextMatch(entity.color().dictionaryKey(), test);
    // Compared as unsigned numbers, so that a word with its top bit set isn't taken for a negative
    // one.
    case 440: return entity.transparency().word() == static_cast<std::uint32_t>(test.value.longValue);
    default: return {};
    }
}

// One object under test; its fields are listed at most once.
class Candidate
{
public:
    explicit Candidate(const ZrDbEntity& entity) : m_entity(entity) {}

    bool meets(const Condition& condition)
    {
        // Groups are worked out by recursion and stop at the first operand that decides. An And
        // without operands accepts, an Or without them rejects. Xor needs two operands and Not
        // one; they are read without a check, so whoever builds the condition must provide them.
        const auto meetsIt = [this](const Condition& each) { return meets(each); };
        const std::vector<Condition>& operands = condition.operands;
        switch (condition.kind) {
        case Condition::And: return std::ranges::all_of(operands, meetsIt);
        case Condition::Or: return std::ranges::any_of(operands, meetsIt);
        case Condition::Xor: return meets(operands[0]) != meets(operands[1]);
        case Condition::Not: return !meets(operands[0]);
        case Condition::Test: break;
        }
        // Tests whether there is an answer, not what it is: a false one ends the test, too.
        if (const std::optional<bool> answer = commonProperty(m_entity, condition))
            return *answer;
        return condition.code == 38 ? isElevation(condition) : hasField(condition);
    }

private:
    const resbuf* fields(bool extended)
    {
        // Fields and the data of programs are listed apart, each when first asked for. The pointer
        // given back belongs to the list kept here and is good as long as the candidate.
        std::optional<ValueList>& list = extended ? m_extended : m_fields;
        if (!list)
            list = extended ? zrdbDataOfPrograms(m_entity) : zrdbFieldList(m_entity);
        return list->get();
    }

    bool hasField(const Condition& test)
    {
        constexpr int firstExtended = 1000, partsFollow = 66;
        if (test.code == partsFollow)
            return hasParts(test);
        bool isThere = false;
        // A code may occur many times, and one match is enough, for NotEqual as well: with the
        // values 1 and 5, NotEqual 1 holds because of the 5.
        for (const resbuf* item = fields(test.code >= firstExtended); item; item = item->next) {
            isThere |= item->restype == test.code;
            if (item->restype == test.code && isItemMatch(*item, test))
                return true;
        }
        // A field that is there but doesn't match gets a second chance only as paragraph text; the
        // usual value counts only if the field is missing.
        return isThere ? hasWords(test) : hasUsualValue(test);
    }

    // Who looks for the words of a paragraph text knows nothing of the codes between them.
    bool hasWords(const Condition& test) const
    {
        constexpr int contents = 1;
        constexpr wchar_t fixedBlank = 0xA0;
        const auto* const text = test.code == contents ? ZrDbMText::cast(&m_entity) : nullptr;
        if (!text)
            return false;
        std::wstring words = text->text().c_str();
        // Fixed blanks become plain ones in the copy, so a pattern typed with an ordinary blank
        // finds them.
        std::ranges::replace(words, fixedBlank, L' ');
        return isTextMatch(words.c_str(), test);
    }

    // Which no field tells.
    bool hasUsualValue(const Condition& test) const
    {
        constexpr double up[3] = {0, 0, 1};
        constexpr int thickness = 39, normal = 210;
        const int comparison = test.comparisons & 0xF;
        // Lists leave out a thickness of 0 and a normal of (0, 0, 1). A filter for thickness 0
        // must therefore accept an object without the field, and one for 2 must not.
        if (test.code == thickness)
            return isRealMatch(0, test.value.realValue, comparison);
        return test.code == normal && isDirectionMatch(up, test.value.pointValue, comparison);
    }

    bool hasParts(const Condition& test) const
    {
        const zr::Parts* const parts = const_cast<ZrDbImpEntity*>(m_entity.impEntity())->parts();
        // Whether there are parts becomes 1 or 0 and is compared with the asked number. An object
        // that can't have any fails, even if 0 is asked.
        return parts && isIntegerMatch(parts->count() > 0, test.value.shortValue, test.comparisons & 0xF);
    }

    // Of a line both ends must lie there.
    bool isElevation(const Condition& test)
    {
        const ZrString type = zrdbTypeName(m_entity);
        const bool hasPoints = type == L"LINE" || type == L"POINT";
        const auto isAt = [&](double z) {
            return isRealMatch(z, test.value.realValue, test.comparisons & 0xF);
        };
        bool isThere = false;
        // Every height found must match: a line from z 0 to z 5 isn't at elevation 0, as its
        // second point fails. The z of points counts for LINE and POINT only; other types go by
        // field 38.
        for (const resbuf* item = fields(false); item; item = item->next)
            if (item->restype == 38 || (hasPoints && (item->restype == 10 || item->restype == 11))) {
                isThere = true;
                if (!isAt(item->restype == 38 ? item->value.realValue : item->value.pointValue[2]))
                    return false;
            }
        // Without any height the object lies at 0.
        return isThere || isAt(0);
    }

    // Only referred to, so the entity has to stay open as long as the candidate is in use.
    const ZrDbEntity& m_entity;
    std::optional<ValueList> m_fields, m_extended;
};

} // namespace

bool SelectionFilter::accepts(const ZrDbEntity& entity) const
{
    constexpr int sequenceEnd = 17; // closes another object's parts
    // An end of sequence is turned down before any condition is looked at, so even a Not can't let
    // it in. The candidate lives for this one call, and its lists go with it.
    return entity.impEntity()->tcode() != sequenceEnd && Candidate(entity).meets(m_all);
}
