// Drawings that programs open, save and send.
#pragma once

#include "runtime/ZrString.h"

// A copy of the current drawing for sending, under a new name in that folder. False: the user was told.
bool SaveCopyOfDWGForMail(const wchar_t* folder, ZrString& copy);
