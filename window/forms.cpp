/*
 * Reads and shows lengths and angles, gives widgets their Alt letters, and keeps a dialog open
 * while a field has a fault. Text becomes a number in numberIn(), which tries the reader for the
 * drawing's units first and an expression in parentheses after it. LengthLine uses this for its
 * value and its fault, and isFilledIn() accepts the dialog only when hasNoFaults() has found none.
 */
#include "window/forms.h"

#include "window/text.h"

#include "database/classic_lists.h"
#include "database/unit_texts.h"
#include "runtime/resbuf.h"
#include "throat/list_evaluator.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

#include <QAbstractButton>
#include <QDialogButtonBox>
#include <QLabel>
#include <QToolTip>

#include <algorithm>

namespace
{

constexpr int asInDrawing = -1;

// First letters of words are found most easily.
qsizetype placeOfKey(const QString& label, const QString& taken)
{
    const auto isFree = [&](qsizetype i) {
        return label[i].isLetterOrNumber() && !taken.contains(label[i], Qt::CaseInsensitive);
    };
    // Two rounds: starts of words, then any letter or digit. With "s" taken, "Save as" gets the
    // "a" at 5, not the one at 1. -1 if all are taken.
    for (const bool onlyFirst : {true, false})
        for (qsizetype i = 0; i < label.size(); ++i)
            if (isFree(i) && (!onlyFirst || i == 0 || label[i - 1] == ' '))
                return i;
    return -1;
}

QString keyOf(const QString& label)
{
    // "&&" stands for a plain ampersand. Two spaces take its place so that positions stay the
    // same: in "Cut && &Paste" the mark is found at 7, and the key is "P".
    const qsizetype mark = QString(label).replace("&&", "  ").indexOf('&');
    return mark < 0 || mark + 1 == label.size() ? QString() : label.mid(mark + 1, 1);
}

// "(* 2 3)", as at each prompt.
std::optional<double> valueOf(const QString& expression)
{
    IZrListEvaluator* const evaluator = listEvaluator();
    if (!evaluator || !expression.startsWith('('))
        return {};
    const IZrListEvaluator::Answer answer = evaluator->evaluate(typed(expression), false);
    // A field has no next line on which an open expression could be finished.
    if (answer.state == IZrListEvaluator::State::NeedsMore)
        evaluator->abandon();
    std::optional<double> value;
    if (answer.value && answer.value->restype == RTREAL)
        value = answer.value->value.realValue;
    else if (answer.value && (answer.value->restype == RTSHORT || answer.value->restype == RTLONG))
        value =
            answer.value->restype == RTSHORT ? answer.value->value.shortValue : answer.value->value.longValue;
    // Only after the number has been copied out, and also when the answer was no number.
    zrutRelRb(answer.value);
    return value;
}

// No point can be meant here, so a comma is the decimal one.
std::optional<double> numberIn(const QString& text, int (*read)(const wchar_t* text, int unit, double* value))
{
    const QString number = text.trimmed();
    // "2,5" is read as 2.5. "1,234.5" and "1,2,3" are passed on as they are.
    const bool hasDecimalComma = number.count(',') == 1 && !number.contains('.');
    double value = 0;
    if (read(typed(hasDecimalComma ? QString(number).replace(',', '.') : number), asInDrawing, &value) ==
        ListStatus::Normal)
        return value;
    // Gets the text with its commas as typed; what doesn't start with a parenthesis gives nothing.
    return valueOf(number);
}

} // namespace

void giveKeys(QDialog& dialog)
{
    QString taken;
    const auto isField = [](QWidget* each) {
        const auto* const label = qobject_cast<QLabel*>(each);
        return (label && label->buddy()) || qobject_cast<QAbstractButton*>(each);
    };
    const QList<QWidget*> all = dialog.findChildren<QWidget*>();
    // All letters in use are gathered first, else a new one could clash with that of a widget
    // further down.
    for (QWidget* const each : all)
        if (isField(each))
            taken += keyOf(each->property("text").toString());
    for (QWidget* const each : all) {
        QString text = isField(each) ? each->property("text").toString() : QString();
        // Texts that have a key keep it, so a second call doesn't mark them twice.
        const qsizetype place = text.isEmpty() || !keyOf(text).isEmpty() ? -1 : placeOfKey(text, taken);
        if (place < 0)
            continue;
        // Before the insertion, which moves the letter one place on.
        taken += text[place];
        each->setProperty("text", text.insert(place, '&'));
    }
}

bool hasNoFaults(QDialog& dialog)
{
    // CheckedLine has no meta-object of its own to search by, hence the cast for each line. Hidden
    // fields are passed over, as nobody could correct them.
    for (QLineEdit* const line : dialog.findChildren<QLineEdit*>()) {
        auto* const each = dynamic_cast<CheckedLine*>(line);
        const QString fault = each && each->isVisible() ? each->fault() : QString();
        if (fault.isEmpty())
            continue;
        each->setFocus();
        each->selectAll();
        QToolTip::showText(each->mapToGlobal(QPoint(0, each->height())), fault, each);
        return false;
    }
    return true;
}

bool isFilledIn(QDialog& dialog, QFormLayout& form)
{
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, &dialog);
    form.addRow(buttons);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog,
                     [&] { hasNoFaults(dialog) ? dialog.accept() : void(); });
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    return dialog.exec() == QDialog::Accepted;
}

std::optional<double> lengthIn(const QString& text)
{
    return numberIn(text, zrdbDisToF);
}

std::optional<double> angleIn(const QString& text)
{
    return numberIn(text, zrdbAngToF);
}

QString shownLength(double value)
{
    return shown(
        distanceText(value, {getSysVarInt(L"LUNITS"), getSysVarInt(L"LUPREC"), DimZin::NoTrailingZeros}));
}

// The text as the field returns it is kept for comparison: as long as it is the same, value()
// returns the exact number, not the rounded one on show.
LengthLine::LengthLine(double value, QWidget* parent)
    : CheckedLine(shownLength(value), parent), m_before(text()), m_value(value)
{
}

void LengthLine::limit(double least, double greatest)
{
    m_least = least;
    m_greatest = greatest;
}

double LengthLine::value() const
{
    // With four decimals a third is shown as 0.3333 but stays a third until edited. A text that
    // can't be read gives the first value; fault() is what reports it.
    return text() == m_before ? m_value : lengthIn(text()).value_or(m_value);
}

QString LengthLine::fault() const
{
    // The limits hold for an untouched value, too. They are inclusive: with limit(1, 10) both 1
    // and 10 pass, and 12 is refused.
    const std::optional<double> length = text() == m_before ? m_value : lengthIn(text());
    if (!length)
        return QString("\"%1\" is no length.").arg(text());
    if (*length < m_least)
        return QString("%1 at least.").arg(shownLength(m_least));
    return *length > m_greatest ? QString("%1 at most.").arg(shownLength(m_greatest)) : QString();
}

LengthLine* addLength(QFormLayout& form, const QString& label, double value)
{
    // The form's widget owns the line; the caller only borrows it.
    auto* const line = new LengthLine(value, form.parentWidget());
    form.addRow(label, line);
    return line;
}
