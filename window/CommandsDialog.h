// All commands by what they are good for, to find one by any word.
#pragma once

#include "runtime/ZrString.h"

class QWidget;

ZrString chooseCommand(QWidget* window); // its name; empty: none
