#pragma once

#include "runtime/ZrString.h"

ZrString buttonText(int button); // of the buttons that all questions share; else empty
