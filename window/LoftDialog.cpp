/*
 * Asks for the settings of a loft in a modal dialog that works directly on the options and the
 * preview it is given. The numbers write themselves into the options as they change, while
 * showLoft() writes the list and the checkbox. showLoft() then has the preview updated, and its
 * result decides whether OK can be pressed. Cancel puts nothing back here: the options hold what
 * was last shown, and the caller learns of it from the returned code.
 */
#include "window/LoftDialog.h"

#include "window/Canvas.h"
#include "window/forms.h"
#include "window/MainWindow.h"

#include "hostui/command_dialogs.h"
#include "surfaces/loft_settings.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

#include <numbers>
#include <vector>

namespace
{

// The options hold radians and the boxes show degrees: 90 in a box is stored as about 1.5708.
constexpr double degree = std::numbers::pi / 180;

// Takes a point or a comma before the decimals, whichever the user's language has.
class Number final : public QDoubleSpinBox
{
    using QDoubleSpinBox::QDoubleSpinBox;

protected:
    // The text is changed in place, so the user sees the mark replaced: where decimals follow a
    // comma, "1.5" turns into "1,5". No mark is left to group thousands.
    QValidator::State validate(QString& text, int& place) const override
    {
        for (const char mark : {'.', ','})
            text.replace(mark, locale().decimalPoint());
        return QDoubleSpinBox::validate(text, place);
    }
};

class LoftDialog final : public QDialog
{
public:
    // Options and preview are held by reference, so the question has to outlive the dialog.
    LoftDialog(const ZrApLoftSettingsDialogParams& question, MainWindow& window)
        : QDialog(&window), m_window(window), m_options(*question.loftOptions()),
          m_preview(*question.preview()), m_form(new QFormLayout(this))
    {
        setWindowTitle("Loft settings");
        m_normals = new QComboBox(this);
        m_normals->addItems({"Ruled", "Smooth", "Normal to start section", "Normal to end section",
                             "Normal to start and end sections", "Normal to all sections", "Draft angles"});
        // "Ruled" is a flag of its own and takes entry 0, which moves the normals up by one:
        // normals 0 is entry 1, "Smooth".
        m_normals->setCurrentIndex(m_options.isRuled ? 0 : m_options.normals + 1);
        m_form->addRow("Surface at cross sections", m_normals);
        constexpr double fullCircle = 360, far = 1e6;
        addNumber("Start draft angle", m_options.startAngle, fullCircle, "°", degree);
        addNumber("Start magnitude", m_options.startMagnitude, far);
        addNumber("End draft angle", m_options.endAngle, fullCircle, "°", degree);
        addNumber("End magnitude", m_options.endMagnitude, far);
        m_closes = new QCheckBox("Close surface", this);
        m_closes->setChecked(m_options.isClosed);
        m_closes->setEnabled(question.crossSections()->length() > 2);
        m_form->addRow(m_closes);
        m_form->addRow(m_trouble = new QLabel("These sections can't be lofted like that.", this));
        m_buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
        m_form->addRow(m_buttons);
        connect(m_buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(m_buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        connect(m_normals, &QComboBox::currentIndexChanged, this, [this] { showLoft(); });
        connect(m_closes, &QCheckBox::toggled, this, [this] { showLoft(); });
        // Brings rows, OK button and preview in line with the options as they came, before
        // anything is shown.
        showLoft();
    }

private:
    // The lambda below keeps a reference to value, so it must be a field of the options, not a
    // local.
    void addNumber(const char* label, double& value, double greatest, const char* name = "", double unit = 1)
    {
        auto* const number = new Number(this);
        number->setDecimals(4);
        number->setRange(0, greatest);
        number->setSuffix(name);
        // Set before the signal is connected: the box rounds to four decimals and limits to its
        // range, and that must not get into the options.
        number->setValue(value / unit);
        number->setKeyboardTracking(false); // half a number shows no loft
        connect(number, &QDoubleSpinBox::valueChanged, this, [this, &value, unit](double now) {
            value = now * unit; // others keep more digits than are shown
            showLoft();
        });
        m_form->addRow(label, number);
        m_numbers.push_back(number);
    }

    void showLoft()
    {
        const int normals = m_normals->currentIndex();
        m_options.isRuled = normals == 0;
        // Entry 4 gives 3; "Ruled" would give -1 and is raised to 0.
        m_options.normals = static_cast<zr::LoftWishes::Normals>(std::max(normals - 1, 0));
        // The box keeps its tick while "Ruled" is chosen, so the surface is closed again when
        // another entry follows.
        m_options.isClosed = m_closes->isChecked() && !m_options.isRuled;
        const bool isPossible = m_preview.update();
        for (QDoubleSpinBox* const number : m_numbers)
            m_form->setRowVisible(number, !m_options.isRuled && m_options.normals == zr::LoftWishes::Draft);
        m_form->setRowVisible(m_closes, !m_options.isRuled);
        m_form->setRowVisible(m_trouble, !isPossible);
        m_buttons->button(QDialogButtonBox::Ok)->setEnabled(isPossible);
        adjustSize();
        m_window.refreshForDialog();
    }

    MainWindow& m_window;
    ZrDbLoftOptions& m_options;
    ZrDbLoftCommandPreview& m_preview;
    QFormLayout* const m_form;
    QComboBox* m_normals;
    std::vector<QDoubleSpinBox*> m_numbers; // of draft angles
    QCheckBox* m_closes;
    QLabel* m_trouble;
    QDialogButtonBox* m_buttons;
};

} // namespace

int askLoftSettings(ZrApLoftSettingsDialogParams& question, MainWindow& window)
{
    LoftDialog dialog(question, window);
    dialog.setModal(true); // what is seen already can't become so
    dialog.show();
    const Canvas& drawing = window.canvas(); // its middle shows the loft with these settings
    // The frame's width is known only once the dialog is shown. On a canvas 1000 wide, a frame of
    // 300 starts at 700, flush with the right edge.
    dialog.move(drawing.mapToGlobal(QPoint(drawing.width() - dialog.frameGeometry().width(), 0)));
    return dialog.exec() == QDialog::Accepted ? ZrApHostDialogParams::kAccepted
                                              : ZrApHostDialogParams::kCancelled;
}
