// Dialogs that are a list of fields.
#pragma once

#include "runtime/ZrString.h"

#include <QDialog>
#include <QFormLayout>

class QLineEdit;

bool isFilledIn(QDialog& dialog, QFormLayout& form); // shows it with buttons below; false: cancelled

// Lengths in the units of the drawing.
QString shownLength(double value);
QLineEdit* addLength(QFormLayout& form, const QString& label, double value);
bool takeLength(const QLineEdit& line, double& value); // false: it is none, and the value stays
