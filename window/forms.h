// Dialogs that are a list of fields.
#pragma once

#include "runtime/ZrString.h"

#include <QDialog>
#include <QFormLayout>
#include <QLineEdit>

#include <limits>
#include <optional>

// Each field and button gets a letter that Alt presses, where it has none yet.
void giveKeys(QDialog& dialog);

// Shows it with buttons below; false: cancelled. A field that holds no number keeps it open, and says why.
bool isFilledIn(QDialog& dialog, QFormLayout& form);

// A length as people write it: in the units of the drawing, with a point or a comma, or as an expression in
// parentheses.
std::optional<double> lengthIn(const QString& text);
std::optional<double> angleIn(const QString& text);
QString shownLength(double value);

// A dialog stays open while one of them has a fault.
class CheckedLine : public QLineEdit
{
public:
    using QLineEdit::QLineEdit;
    virtual QString fault() const = 0; // empty: it has none
};

class LengthLine final : public CheckedLine
{
public:
    LengthLine(double value, QWidget* parent);

    void limit(double least, double greatest = std::numeric_limits<double>::max());
    double value() const; // what isn't changed keeps all its digits
    QString fault() const override;

private:
    const QString m_before;
    const double m_value;
    double m_least = std::numeric_limits<double>::lowest(), m_greatest = std::numeric_limits<double>::max();
};
LengthLine* addLength(QFormLayout& form, const QString& label, double value);

bool hasNoFaults(QDialog& dialog); // else the first field that has one gets the caret and says why
