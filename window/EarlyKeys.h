#pragma once

class QDialog;

// Runs a dialog that asks for a text. A name that is typed in one go with its command, such as "OPEN house",
// is meant for the dialog that opens at the space, and arrives there whole.
int runWithEarlyKeys(QDialog& dialog);
