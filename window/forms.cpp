#include "window/forms.h"

#include "window/text.h"

#include "database/unit_texts.h"
#include "runtime/resbuf.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

#include <QDialogButtonBox>
#include <QLineEdit>

bool isFilledIn(QDialog& dialog, QFormLayout& form)
{
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, &dialog);
    form.addRow(buttons);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    return dialog.exec() == QDialog::Accepted;
}

QString shownLength(double value)
{
    return shown(distanceText(
        value, {getSysVarInt(L"LUNITS", 2), getSysVarInt(L"LUPREC", 4), DimZin::NoTrailingZeros}));
}

QLineEdit* addLength(QFormLayout& form, const QString& label, double value)
{
    auto* const line = new QLineEdit(shownLength(value), form.parentWidget());
    form.addRow(label, line);
    return line;
}

bool takeLength(const QLineEdit& line, double& value)
{
    if (line.text() == shownLength(value))
        return true; // it has more digits than are shown
    constexpr int asInDrawing = -1;
    double number = 0;
    const bool isLength = zrdbDisToF(typed(line.text()), asInDrawing, &number) == ListStatus::Normal;
    if (isLength)
        value = number;
    return isLength;
}
