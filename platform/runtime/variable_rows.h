// All variables that have a name: what users set, and what drawings, profiles and documents keep for them.
// Each is one line of variables/variables.inc. Whoever keeps values takes the rows of his home from here.
#pragma once

#include <span>
#include <type_traits>

enum class VariableKind {
    Bool, // users see 0 and 1
    Short,
    Long,
    Real,
    Angle,       // from ANGBASE, in the drawing's direction
    Orientation, // an angle that neither of them turns
    Date,        // users see a real
    Point2d,
    Point3d,
    Text,
    Symbol,     // a record of the drawing, by its name
    Color,      // as text
    ColorNumber // as a whole number
};

enum class VariableHome {
    Program,  // gone at the end
    Document, // each open drawing has its own, gone when it closes
    Profile,  // kept for the user
    Drawing   // saved with it
};

namespace VariableFlag
{
inline constexpr unsigned ReadOnly = 0x1;
inline constexpr unsigned NotZero = 0x2;
inline constexpr unsigned NotNegative = 0x4;
inline constexpr unsigned StoredZero = 0x8;    // nobody can set 0, but drawings may hold it
inline constexpr unsigned NotInCommand = 0x10; // only between commands
inline constexpr unsigned Deprecated = 0x20;
inline constexpr unsigned Hidden = 0x40;        // listed with "*" before its name
inline constexpr unsigned Secret = 0x80;        // found only by who asks for secret ones
inline constexpr unsigned Internal = 0x100;     // known to its home alone, users have no such variable
inline constexpr unsigned OnOff = 0x200;        // people type and read it as words
inline constexpr unsigned SymbolName = 0x400;   // a text that follows the rules for names of records
inline constexpr unsigned DotIsEmpty = 0x800;   // of a text: "." stands for none
inline constexpr unsigned NoUnit = 0x1000;      // of a real: shown without units of length
inline constexpr unsigned TellsItself = 0x2000; // its handler records undo and tells listeners
inline constexpr unsigned KeptElsewhere =
    0x4000; // its home keeps no value: another part has it, or finds it out
inline constexpr unsigned Dictionary =
    0x8000; // in ZrRxVariablesDictionary, where listeners may refuse a value
} // namespace VariableFlag

struct VariableRow {
    struct FirstValue {
        double number = 0;
        const wchar_t* text = L""; // of a symbol: none chosen yet
        double point[3] = {};
    };

    const wchar_t* name; // in capitals, without the "*" of hidden ones
    VariableKind kind;
    VariableHome home;
    FirstValue first;
    int least, greatest; // of whole numbers; `greatest` of a text: its length
    unsigned flags;      // VariableFlag

    bool has(unsigned flag) const { return flags & flag; }
};

std::span<const VariableRow> variableRows();             // by name
const VariableRow* findVariableRow(const wchar_t* name); // null: there is none; case doesn't matter
const VariableRow& variableRow(const wchar_t* name);     // ends the program when there is none

// As a plain C++ value, for fields that hold it.
template <class T> T firstValue(const wchar_t* name)
{
    const VariableRow::FirstValue& first = variableRow(name).first;
    if constexpr (std::is_arithmetic_v<T>)
        return static_cast<T>(first.number);
    else if constexpr (std::is_constructible_v<T, const wchar_t*>)
        return T(first.text);
    else
        return T();
}
