// The engine behind setting a variable of the core's own table.
#pragma once

#include "runtime/resbuf.h"
#include "variables/value_places.h"

enum class SetResult { Done, Refused, NotNow }; // ol_errno tells why not

enum class VariableSetter { User, Program };

// Values as applications give and take them. A text in the buffer is the caller's.
short fromResbuf(VariableType type, const resbuf& from, SysvarValue& to); // an error, or 0
void toResbuf(VariableType type, const SysvarValue& from, resbuf& to);

SetResult setSysvar(const asymb* variable, SysvarValue value, VariableSetter setter);
