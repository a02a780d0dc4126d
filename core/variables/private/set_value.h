// The engine behind setting a variable of the core's own table.
#pragma once

#include "variables/private/value_places.h"

enum class SetResult { Done, Refused, NotNow }; // ol_errno tells why not

enum class VariableSetter { User, Program };

SetResult setSysvar(const asymb* variable, SysvarValue value, VariableSetter setter);
