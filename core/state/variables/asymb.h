// System variables as users know them, but for those of the dictionary.
#pragma once

#include <initializer_list>

#include "geometry/points.h"
#include "runtime/variable_rows.h"
#include "runtime/ZrString.h"

enum class VariableType { Real, Angle, Orientation, Point2d, Point3d, Short, Long, Text };

// A value on its way; the variable's type tells which member counts.
struct SysvarValue {
    double real = 0;
    ZrGePoint3d point;
    int number = 0;
    ZrString text;
};

struct asymb;

// Reads the value, or sets it after a test of its own. False: refused.
using SysvarHandler = bool (*)(bool set, const asymb& variable, SysvarValue& value);

struct asymb {
    const wchar_t* name;
    VariableType type;
    VariableHome home;
    int least;
    int greatest;
    mutable unsigned flags;          // VariableFlag; single variables are locked for a while
    SysvarHandler handler = nullptr; // null: its home has the value

    bool has(unsigned flag) const { return flags & flag; }
};

const asymb* findSysvar(const wchar_t* name, bool secretToo = false); // null when unknown
const asymb& sysvar(const wchar_t* name); // ends the program when there is none: for names in the code
const asymb* bagvar();                    // the first of `bagvarn` rows, by name
extern const int bagvarn;
void setSysvarWriteable(const asymb* variable, bool writeable);
void setReadOnlySysVar(const wchar_t* name, int value); // what users can only read, such as DIASTAT

struct HandledVariable {
    const wchar_t* name;
    SysvarHandler handler;
};
// Answers for variables in place of their homes. True, so that a constant can register.
bool handleVariables(std::initializer_list<HandledVariable> variables);

using VariableFollower = void (*)();
// `follow` hears of each change, whoever brings it: the user, a program, U, MREDO, or another drawing that is
// opened. True, so that a constant can register.
bool whenVariableChanges(const wchar_t* name, VariableFollower follow);

using VariableConsequence = void (*)(const SysvarValue& value);
using VariableCheck = short (*)(SysvarValue& value); // 0 or a VariableError; may put the value right
// `check` may refuse what somebody wants to set. `also` sets other variables with it; U takes these back by
// itself.
bool whenVariableIsSet(const wchar_t* name, VariableConsequence also, VariableCheck check = nullptr);

void variableHasChanged(const wchar_t* name); // tells the followers
void drawingHasOtherVariables();              // the same for all that a drawing holds

bool getSysvarValue(const asymb* variable, SysvarValue& value);
// The value's own place, for modules that read it all the time. Null: it has none that stays.
void* sysvarMemory(const wchar_t* name);

// Why the last value was refused; users read it as ERRNO.
namespace VariableError
{
inline constexpr short NotNow = 20;
inline constexpr short Zero = 21;
inline constexpr short OutOfRange = 22;
inline constexpr short NoHeaderValue = 83;
inline constexpr short WrongType = 87;
} // namespace VariableError
extern short ol_errno;
// What the user reads of it, for checks and handlers that know more than that it can't be. Each value that is
// set empties it.
ZrString& whyRefused();
