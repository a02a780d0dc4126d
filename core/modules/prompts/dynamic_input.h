// What stands in the fields beside the pointer.
#pragma once

#include "base/forward.h"
#include "dynamicinput/field_codes.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

class CZrDynInput;
class ZrDbDimension;

// Boxes for other values than requests ask for, until 0 sets them back: kinds of CDynInputContextReactor.
bool zredSetDynInputOverrideType(unsigned types); // false: DYNMODE has the boxes off
// Whether the pointer says, too, that nobody knows the command that was typed.
bool zredSetDynInputDisplayMessage(bool on); // false: as above

bool zredSetDynamicInputContent(int box, const ZrString& text); // false: it can't take that
void zredSendDynamicInputContentToCommandLine();                // as Enter does
bool isDynInputInEditMode();                                    // the user is typing into one
// From what the coordinates count that are typed next, as the user's menu has it. False: none are asked for.
bool zredSetDynInputCoordModifier(ZrDynInput::DiCoordModifier modifier);

// Where on the screen such a text would stand in place of a size of what is dragged, around a point of the
// world. False: nothing with sizes is dragged. The suffix may be null, and the dimension doesn't matter.
bool zredDynDimTextData(const ZrDbDimension* dimension, const ZrGePoint3d& place, const wchar_t* text,
                        const wchar_t* suffix, bool hasPicture, ZrRect<int>& box);

// For hosts
bool zredToolTipSettingChanged();             // how tips look: those that are seen follow at once
bool zredActivateDynamicInputWindow(int box); // takes what is typed from now on. False: there is none
bool zredIsValidDynInputOwner(const CZrDynInput* boxes); // they belong to the window of the current drawing
bool zredUseDarkDynInputToolTipText(const unsigned& colour); // 0x00BBGGRR, of a tip that bright

// For hosts that fill the boxes at the pointer in the user's place. Boxes count from 0.
void zredActivateNextDynamicInputWindow(); // what stands in this one is held
