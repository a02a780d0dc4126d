#pragma once

#include <chrono>

#include <QString>

class QDialog;
class QWidget;

// Runs a dialog that asks for a text. A name that is typed in one go with its command, such as "OPEN house",
// is meant for the dialog that opens at the space, and arrives there whole, behind what had come before.
int runWithEarlyKeys(QDialog& dialog, const QString& before = {});

// What was typed while the program was busy and still waits for the drawing, up to Enter or Escape.
QString takeWaitingLine();

// Keys that are still underway to a dialog when it closes reach the other window, so long after.
void passLateKeysOn(const QDialog& closing, const QWidget& next, std::chrono::milliseconds longest);
