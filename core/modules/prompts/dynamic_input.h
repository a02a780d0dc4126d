// What stands in the fields beside the pointer.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

// Boxes for other values than requests ask for, until 0 sets them back: kinds of CDynInputContextReactor.
bool zredSetDynInputOverrideType(unsigned types); // false: DYNMODE has the boxes off
// Whether the pointer says, too, that nobody knows the command that was typed.
bool zredSetDynInputDisplayMessage(bool on); // false: as above

bool zredSetDynamicInputContent(int box, const ZrString& text); // false: it can't take that
void zredSendDynamicInputContentToCommandLine();                // as Enter does
bool isDynInputInEditMode();                                    // the user is typing into one

// For hosts
bool zredToolTipSettingChanged();             // how tips look: those that are seen follow at once
bool zredActivateDynamicInputWindow(int box); // takes what is typed from now on. False: there is none
