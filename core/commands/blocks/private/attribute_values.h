// Texts of references. Each begins as its pattern in the block has it.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbBlockReference;

void showAttributes(ZrDbBlockReference& reference); // of one that isn't in the drawing yet, as they begin

// Adds them to a reference in the drawing. The user is asked for them unless ATTREQ is off. False: cancelled
// or failed, and some may be missing.
enum class AsksValues { AsUsual, Never };
bool insatt(ZrDbObjectId reference, AsksValues asks = AsksValues::AsUsual);
bool diratt(ZrDbObjectId reference); // in a dialog, where the user wants one (ATTDIA) and there is one
void takeTexts(ZrDbObjectId from, ZrDbObjectId to); // of another reference, under the same tags
void makeTextsReadable(ZrDbObjectId reference);     // once they say what they are to say
