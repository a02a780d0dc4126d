// What was left out, or stays as it was: who works on with a drawing has to know, also while a program of his
// works in silence.
#pragma once

class ZrString;

void zrdbTellLoss(const ZrString& text);

// The editor knows how to break that silence. Null: on the command line, like all else.
void zrdbLossesAreTold(void (*tell)(const ZrString& text));
