// One system variable of the core's own table.
#pragma once

#include "database/SysVarUndoDescriptor.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

enum class VariableType { Real, Angle, Orientation, Point2d, Point3d, Short, Long, Text };

enum class VariableHome {
    Program, // gone at the end
    Profile, // kept for the user
    Drawing  // saved with it
};

namespace VariableFlag
{
inline constexpr unsigned ReadOnly = 0x100;
inline constexpr unsigned NotZero = 0x200;
inline constexpr unsigned NotNegative = 0x400;
inline constexpr unsigned NotInCommand = 0x800;
inline constexpr unsigned Secret = 0x1000;      // found only by who asks for secret ones
inline constexpr unsigned TellsItself = 0x2000; // its handler records undo and tells listeners
inline constexpr unsigned Deprecated = 0x8000;
inline constexpr unsigned Hidden = 0x10000;     // listed with "*" before its name
inline constexpr unsigned OwnValue = 0x20000;   // the table itself holds it
inline constexpr unsigned DotIsEmpty = 0x40000; // of a text: "." stands for none
inline constexpr unsigned OnOff = 0x80000;      // people type and read it as words
inline constexpr unsigned SymbolName = 0x100000;
} // namespace VariableFlag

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
    mutable unsigned flags; // VariableFlag; single variables are locked for a while
    SysvarHandler handler;  // null: none yet

    bool has(unsigned flag) const { return flags & flag; }
};

const asymb* findSysvar(const wchar_t* name, bool secretToo = false); // null when unknown
const asymb* bagvar();                                                // the first of `bagvarn` rows, by name
extern const int bagvarn;
void setSysvarWriteable(const asymb* variable, bool writeable);
void setReadOnlySysVar(const wchar_t* name, int value); // what users can only read, such as DIASTAT

using VariableFollower = void (*)(const SysvarValue& value);
using VariableCheck = short (*)(SysvarValue& value); // 0 or a VariableError; may put the value right
// `follow` hears of new values, `check` may refuse one. True, so that a constant can register.
bool whenVariableChanges(const wchar_t* name, VariableFollower follow, VariableCheck check = nullptr);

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
