/*
 * Writes a drawing's header variables to exchange files and reads them back, one variable a call.
 * Values pass as variants through the variable's own get and set, and the type held picks the form
 * in the file. findCode tells the group code and, for variables that name something, where the
 * name is looked up. Reading goes mostly by the code that came, so that other forms of a value are
 * understood, too.
 */
#include "database/exchange/kinds/header_variables.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "database/dimensions/own_values.h"
#include "database/file/source.h"
#include "database/header_methods.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

struct VariableCode {
    const wchar_t* variable;
    int code;
    // Those that name something:
    SymbolKind table = {};
    // A pointer to member, as one constant table serves different drawings; it is applied to the
    // drawing at hand. If null, the name belongs to a symbol table.
    ZrDbObjectId ZrDbImpDatabase::*dictionary = nullptr;
};

const VariableCode* findCode(const ZrHdrMethod& variable)
{
    // The included list becomes the rows: each macro makes one kind of row and leaves the other
    // fields at their defaults.
    static constexpr VariableCode codes[] = {
#define ZR_VARIABLE_CODE(name, code) {L## #name, code},
#define ZR_NAMING_VARIABLE(name, code, kind) {L## #name, code, SymbolKind::kind},
#define ZR_ENTRY_VARIABLE(name, code, dictionary) {L## #name, code, {}, &ZrDbImpDatabase::dictionary},
#include "database/exchange/kinds/header_variables.inc"
#undef ZR_ENTRY_VARIABLE
#undef ZR_NAMING_VARIABLE
#undef ZR_VARIABLE_CODE
    };
    const ZrString name(variable.undo.name);
    const auto* const found =
        std::ranges::find_if(codes, [&](const VariableCode& each) { return name == each.variable; });
    return found == std::end(codes) ? nullptr : found;
}

template <class T> constexpr int usualCode()
{
    // For writing variables that have no row in the table; reading takes the code from the file.
    return std::is_integral_v<T>             ? 70
           : std::is_same_v<T, ZrString>     ? 1
           : std::is_same_v<T, double>       ? 40
           : std::is_same_v<T, ZrDbDate>     ? 40
           : std::is_same_v<T, ZrCmColor>    ? 62
           : std::is_same_v<T, ZrDbObjectId> ? 340
                                             : 10;
}

constexpr int angleCode = 50; // in degrees

// Of texts only DIMDSEP is; older files of this program have its character.
constexpr bool isNumbered(int code)
{
    return code == 70;
}

void writeSymbol(FieldWriter& f, ZrDbImpDatabase& drawing, const VariableCode* named, const ZrDbObjectId& id)
{
    // Without a row it isn't known where a name would be looked up, so the id itself is written.
    if (!named)
        return f.put(usualCode<ZrDbObjectId>(), id);
    if (!named->dictionary)
        return f.putName(named->code, id);
    ZrString name;
    if (const ZrDbObjectPointer<ZrDbDictionary> entries(drawing.*named->dictionary); entries)
        entries->nameAt(id, name);
    f.put(named->code, name);
}

ZrDbObjectId readSymbol(ZrDbImpDatabase& drawing, const VariableCode* named, const Group& group)
{
    ZrDbObjectId id;
    if (group.kind == GroupKind::Handle) { // older files of this program have them everywhere
        id = drawing.find(static_cast<std::uint64_t>(group.integer));
    } else if (named && named->dictionary) {
        if (const ZrDbObjectPointer<ZrDbDictionary> entries(drawing.*named->dictionary); entries)
            entries->getAt(decoded(group.text), id);
    } else if (named) {
        if (const ZrDbObjectPointer<ZrDbSymbolTable> records(drawing.table(named->table)); records)
            records->getAt(decoded(group.text), id);
    }
    // An erased object counts as none, so that the header doesn't come to refer to it.
    return id.isErased() ? ZrDbObjectId() : id;
}

// Others write some of them as reals.
template <class T> T integerIn(const Group& group)
{
    // Casting a real beyond the range of T would be undefined, hence the clamp: 40000.0 gives
    // 32767 for a 16-bit T. Fractions are cut off, 2.7 becomes 2.
    constexpr double most = std::numeric_limits<T>::max(), least = std::numeric_limits<T>::lowest();
    return group.kind == GroupKind::Real ? static_cast<T>(std::clamp(group.real, least, most))
                                         : static_cast<T>(group.integer);
}

} // namespace

void writeVariable(FieldWriter& f, ZrDbImpDatabase& drawing, const ZrHdrMethod& variable)
{
    const ZrDbHeaderValue value = variable.get(drawing.header());
    // This has to come before the name is written, which would otherwise stand there without a
    // value.
    if (const auto* const id = std::get_if<ZrDbObjectId>(&value); id && id->isErased())
        return;
    f.out.text(9, "$" + toUtf8(variable.undo.name));
    const VariableCode* const known = findCode(variable);
    std::visit(
        [&]<class T>(const T& plain) {
            // The table's code goes before the type's and can change the form: a real under 50 is
            // written in degrees, a text under 70 as a number. A colour is written as an index if
            // it has a row and is neither RGB nor named, else by writeColor.
            const int code = known ? known->code : usualCode<T>();
            if constexpr (std::is_same_v<T, ZrDbDate>)
                f.put(code, plain.julianFraction());
            else if constexpr (std::is_same_v<T, ZrDbObjectId>)
                writeSymbol(f, drawing, known, plain);
            else if constexpr (std::is_same_v<T, ZrCmColor>)
                known && !plain.isByRGB() && !plain.hasNames() ? f.put(code, plain.colorIndex())
                                                               : writeColor(f.out, plain);
            else if constexpr (std::is_same_v<T, double>)
                code == angleCode ? f.putAngle(code, plain) : f.put(code, plain);
            else if constexpr (std::is_same_v<T, ZrString>)
                isNumbered(code) ? f.put(code, numberOfSeparator(plain)) : f.put(code, plain);
            else
                f.put(code, plain);
        },
        value);
}

void readVariable(const FieldReader& f, ZrDbImpDatabase& drawing, const ZrHdrMethod& variable)
{
    // The value follows the name, so callers must pass at least two groups.
    const Group& first = f.from.groups[1];
    const VariableCode* const known = findCode(variable);
    // The current value fixes the type to read, whatever the file has, and is the default for
    // reals whose group is missing.
    ZrDbHeaderValue value = variable.get(drawing.header());
    std::visit(
        [&]<class T>(T& plain) {
            if constexpr (std::is_same_v<T, ZrDbDate>)
                plain = ZrDbDate::fromJulianFraction(first.real);
            else if constexpr (std::is_same_v<T, ZrDbObjectId>)
                plain = readSymbol(drawing, known, first);
            else if constexpr (std::is_same_v<T, ZrCmColor>) {
                // The index is set first because readColor is handed the colour so far, and its
                // result replaces it.
                if (known && first.code == known->code)
                    plain.setColorIndex(static_cast<short>(first.integer));
                plain = readColor(f, plain);
            } else if constexpr (std::is_same_v<T, double>)
                plain = first.code == angleCode ? f.angle(angleCode) : f.valueOr(first.code, plain);
            else if constexpr (std::is_integral_v<T>)
                plain = integerIn<T>(first);
            else if constexpr (std::is_same_v<T, ZrString>) {
                // The code that came decides, not the table's, since the character itself can
                // stand in the file, too.
                if (!isNumbered(first.code))
                    f.get(first.code, plain);
                else
                    plain = separatorOf(first.integer);
            } else
                f.get(first.code, plain);
        },
        value);
    // A refused value doesn't stop the reading; the variable's name is noted with the drawing's
    // source.
    if (variable.set(drawing.header(), value) != Zorv::eOk)
        drawing.source().wrongVariables.push_back(variable.undo.name);
}

} // namespace zr
