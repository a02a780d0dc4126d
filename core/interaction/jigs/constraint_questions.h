// Whether a drag shall go on that constraints don't follow.
#pragma once

#include "database/ZrDbAssocManager.h"

enum class RotationAnswer { Cancel, Relax, GoOn };
RotationAnswer askWhetherToTurn();

bool showEvaluationErrorMessage(ZrDbAssocEvaluationErrorReport::Status status); // true: the user gives up
