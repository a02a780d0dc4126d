#pragma once

#include <chrono>

class QDialog;
class QWidget;

// Runs a dialog that asks for a text. A name that is typed in one go with its command, such as "OPEN house",
// is meant for the dialog that opens at the space, and arrives there whole.
int runWithEarlyKeys(QDialog& dialog);

// Keys that are still underway to a dialog when it closes reach the other window, so long after.
void passLateKeysOn(const QDialog& closing, const QWidget& next, std::chrono::milliseconds longest);
