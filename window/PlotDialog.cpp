/*
 * Lets the user edit the plot settings of the model or of a sheet, to plot at once or as a page
 * setup. Choices go straight into the settings that the question holds, largely through the plot
 * validator, and then showNow() reads the settings back into the fields. Scale and offset are
 * typed: takeScale() and takeOffset() read them when a field is left, and accept() does so once
 * more before it closes the dialog. Picking a window and the preview end it as accepted too, with
 * a wish left in the question.
 */
#include "window/PlotDialog.h"

#include "window/Canvas.h"
#include "window/EarlyKeys.h"
#include "window/MainWindow.h"
#include "window/text.h"

#include "application/current_drawing.h"
#include "database/ZrDbViewportTableRecord.h"
#include "layouts/page_setups.h"
#include "layouts/plot_command.h"
#include "layouts/plot_dialog.h"
#include "layouts/plot_place.h"
#include "layouts/plot_scale.h"
#include "layouts/plotted_view.h"
#include "plotting/paper_orientation.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlotSetValidator.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/units.h"
#include "viewports/viewport_names.h"
#include "views/viewport_edits.h"

#include <chrono>

#include <QCheckBox>
#include <QComboBox>
#include <QCoreApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTimer>
#include <QToolTip>

namespace
{

using Settings = ZrDbPlotSettings;
using Wish = ZrApPlotDialogParams::Wish;

// The smaller length becomes 1: lengths of 1 and 75 give 1:75, and 20 and 1 give 20:1. Equal ones
// take the second branch and give 1:1.
QString shownRatio(double paper, double drawing)
{
    return paper > drawing ? QString("%1:1").arg(paper / drawing) : QString("1:%1").arg(drawing / paper);
}

// The core keeps the settings sound: one change may change others, so all fields show them anew.
class PlotDialog final : public QDialog
{
public:
    PlotDialog(ZrApPlotDialogParams& question, MainWindow& window)
        : QDialog(&window), m_window(window), m_question(question), m_settings(question.settings()),
          m_asTheyWere(m_settings.modelType()), m_checked(plotValidator(), true, true),
          m_groups(new QGridLayout(this))
    {
        // Only the kind of sheet was taken over so far. The values follow before any field can
        // change them, so that the first row of the page setups can bring them back.
        m_asTheyWere.copyFrom(&m_settings);
        setWindowTitle(question.plots() ? "Plot" : "Page Setup");
        plotValidator().refreshLists(&m_settings, RefreshCode::All);
        addDevice(addGroup("Device and paper", 0, 0));
        addArea(addGroup("Area and scale", 1, 0));
        addLook(addGroup("Appearance", 0, 1));
        addPlace(addGroup("Position on the paper", 1, 1));
        addButtons();
        // The groups have to be built by now, for showNow() uses their fields unchecked. It also
        // marks the dialog as changed, which is taken back at once, since the user hasn't touched
        // anything yet.
        showNow();
        m_isChanged = false;
        // A button lets letters through to keyPressEvent(); a list or a text field would keep them
        // for itself.
        m_accept->setFocus();
    }

    void accept() override
    {
        // Enter, the button and leaveFor() all pass here, so text that isn't taken yet still gets
        // into the settings. A refusal keeps the dialog open, and a refused scale keeps the offset
        // from being read.
        if (takeScale() && takeOffset())
            QDialog::accept();
    }

protected:
    // New sheets ask for their paper unasked. Who types on, in no field, means the drawing.
    void keyPressEvent(QKeyEvent* event) override
    {
        // Shift and the keypad belong to typing. With Ctrl, Alt or the like the key is a shortcut
        // and stays with the dialog.
        const bool isTyped = !event->text().isEmpty() && event->text()[0].isPrint() &&
                             !(event->modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier));
        if (m_question.plots() || m_isChanged || !isTyped)
            return QDialog::keyPressEvent(event);
        using namespace std::chrono_literals;
        constexpr auto longest = 500ms; // until the desktop turns to the drawing again: letters were lost
        Canvas& drawing = m_window.canvas();
        drawing.grabKeyboard();
        // The drawing is the context of the timer, so the call is dropped if the drawing is
        // destroyed before.
        QTimer::singleShot(longest, &drawing, &QWidget::releaseKeyboard);
        passLateKeysOn(*this, drawing, longest);
        reject();
        QCoreApplication::sendEvent(&drawing, event); // at once: the next letter may wait already
    }

private:
    // The fields

    QFormLayout& addGroup(const char* title, int row, int column)
    {
        auto* const group = new QGroupBox(title, this);
        m_groups->addWidget(group, row, column);
        return *new QFormLayout(group);
    }

    // Ties a list to the function that writes the chosen row into the settings. It listens to
    // activated, which only the user's choice emits: showNow() sets rows too, and with
    // currentIndexChanged it would call the function and itself again. By the time the function
    // runs, the member that holds its list is assigned.
    template <class Write> QComboBox* addList(QFormLayout& form, const char* label, Write write)
    {
        auto* const list = new QComboBox(this);
        list->setMinimumContentsLength(20);
        // The width follows the 20 characters above and not the longest entry, so long paper names
        // of another device don't stretch the dialog.
        list->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        form.addRow(label, list);
        connect(list, &QComboBox::activated, this, [this, write](int row) {
            write(row);
            showNow();
        });
        return list;
    }

    // Works like addList(): clicked keeps quiet when showNow() calls setChecked(), while toggled
    // would start a loop.
    template <class Write> QCheckBox* addSwitch(QFormLayout& form, const char* label, Write write)
    {
        auto* const box = new QCheckBox(label, this);
        form.addRow(box);
        connect(box, &QCheckBox::clicked, this, [this, write](bool isOn) {
            write(isOn);
            showNow();
        });
        return box;
    }

    void addDevice(QFormLayout& form)
    {
        m_setup = addList(form, "Page &setup", [this](int row) { usePageSetup(row); });
        m_setup->addItem(m_question.plots() ? "As it is set up" : "Its own");
        for (const ZrString& name : pageSetupsFor(m_settings.modelType()))
            m_setup->addItem(shown(name), shown(name));
        // The data is a bool where the page setups have a name. usePageSetup() tells this row by
        // that type, so a page setup may even be called the same.
        if (m_question.plots())
            m_setup->addItem("Previous plot", QVariant(true));
        m_device = addList(form, "&Device", [this](int row) {
            plotValidator().setPlotCfgName(&m_settings, typed(m_device->itemText(row)));
            findCapabilities();
        });
        ZrArray<const wchar_t*> names;
        plotValidator().plotDeviceList(names);
        // The order has to stay, because showNow() takes row 0 for the device that plots nothing.
        // The text is also the name that goes back to the validator.
        for (const wchar_t* const name : names)
            m_device->addItem(shown(ZrString(name)));
        if (const ZrString missing = m_question.missingDevice(); !missing.empty())
            form.addRow(new QLabel(
                QString("The sheet is set up for “%1”,\nwhich isn't there.").arg(shown(missing)), this));
        m_paper = addList(form, "Pa&per", [this](int row) {
            changePaper(m_settings, typed(m_paper->itemData(row).toString()));
        });
        // The rotation comes from the data and not from the row, since showPapers() gives the same
        // row another rotation when the paper lies across.
        m_orientation = addList(form, "&Orientation", [this](int row) {
            plotValidator().setPlotRotation(
                &m_settings, static_cast<Settings::PlotRotation>(m_orientation->itemData(row).toInt()));
        });
        if (!m_question.plots())
            return;
        m_copies = new QSpinBox(this);
        m_copies->setRange(1, 99);
        // Set before the signal is connected, so that showing the number isn't taken for a change
        // by the user.
        m_copies->setValue(m_question.copies());
        form.addRow("&Copies", m_copies);
        connect(m_copies, &QSpinBox::valueChanged, this, [this](int count) { m_question.setCopies(count); });
        // The function of the device list runs only when a device is chosen. The one that is set
        // already has to be looked at here, now that m_copies exists.
        findCapabilities();
    }

    void addArea(QFormLayout& form)
    {
        m_area = addList(form, "Plot &area", [this](int row) {
            const auto type = static_cast<Settings::PlotType>(m_area->itemData(row).toInt());
            // The type stays as it is, for the window has yet to be picked; showNow() in addList()
            // then puts the list back to the type that holds.
            if (type == Settings::kWindow)
                return leaveFor(Wish::PickWindow);
            if (type == Settings::kView)
                plotValidator().setPlotViewName(&m_settings, typed(m_view->currentText()));
            plotValidator().setPlotType(&m_settings, type);
        });
        m_view = addList(form, "&View", [this](int row) {
            plotValidator().setPlotViewName(&m_settings, typed(m_view->itemText(row)));
            plotValidator().setPlotType(&m_settings, Settings::kView);
        });
        for (const ZrString& name : getCustomViews(!m_settings.modelType()))
            m_view->addItem(shown(name));
        const bool hasViews = m_view->count() > 0, isModel = m_settings.modelType();
        // Limits go with the model, Layout with a sheet, and View needs at least one named view. A
        // model without views gets four rows: Display, Extents, Limits and Window. As the rows
        // shift like this, the type goes along as data.
        const struct {
            const char* text;
            Settings::PlotType type;
            bool isOffered;
        } areas[] = {{"Display", Settings::kDisplay, true},  {"Extents", Settings::kExtents, true},
                     {"Limits", Settings::kLimits, isModel}, {"Layout", Settings::kLayout, !isModel},
                     {"View", Settings::kView, hasViews},    {"Window...", Settings::kWindow, true}};
        for (const auto& area : areas)
            if (area.isOffered)
                m_area->addItem(area.text, int{area.type});
        form.setRowVisible(m_view, hasViews);

        // The row isn't needed: an editable list has already put the chosen text into its field,
        // so choosing and typing take the same way.
        m_scale = addList(form, "Sca&le", [this](int) { takeScale(); });
        m_scale->setEditable(true);
        m_scale->setInsertPolicy(QComboBox::NoInsert);
        m_scale->setToolTip("Length on paper : length in the drawing, such as 1:75.\n"
                            "A plan that is drawn in meters comes out at 1:50 with 20:1 in millimeters.");
        m_scale->addItem(fit);
        for (const SheetScale& scale : scalesOfDrawing())
            m_scale->addItem(shown(scale.name));
        // Added only where the drawing has no scale of that name: if it has 1:500, just the other
        // three follow.
        for (const char* const usual : {"1:200", "1:250", "1:500", "1:1000"})
            if (m_scale->findText(usual) < 0)
                m_scale->addItem(usual);
        // Comes with Enter and again when the focus leaves the field. The second time takeScale()
        // finds the text that showNow() has put there and returns at once.
        connect(m_scale->lineEdit(), &QLineEdit::editingFinished, this, [this] { takeScale(); });
        m_unit = addList(form, "&Units", [this](int row) {
            plotValidator().setPlotPaperUnits(&m_settings, static_cast<Settings::PlotPaperUnits>(row));
        });
        m_unit->addItems({"Inches", "Millimeters"}); // as they are numbered
        m_size = new QLabel(this);
        form.addRow("Size on paper", m_size);
    }

    void addLook(QFormLayout& form)
    {
        // Row 0, None, also switches the plot styles off, and any table switches them on.
        m_styles = addList(form, "Plot styl&es", [this](int row) {
            plotValidator().setCurrentStyleSheet(&m_settings, typed(m_styles->itemData(row).toString()));
            m_settings.setPlotPlotStyles(row > 0);
        });
        m_styles->addItem("None", QString());
        for (const ZrString& name : plotStyleTables())
            m_styles->addItem(shown(name), shown(name));
        m_weights =
            addSwitch(form, "Plot line&weights", [this](bool isOn) { m_settings.setPrintLineweights(isOn); });
        m_scaledWeights = addSwitch(form, "Lineweights shrin&k with the sheet",
                                    [this](bool isOn) { m_settings.setScaleLineweights(isOn); });
        // Hidden and not left out, because showNow() sets this box for the model too.
        m_scaledWeights->setVisible(!m_settings.modelType());
        m_transparency = addSwitch(form, "Plot t&ransparency",
                                   [this](bool isOn) { m_settings.setPlotTransparency(isOn); });
        m_hidden =
            addSwitch(form, "Remove &hidden lines", [this](bool isOn) { m_settings.setPlotHidden(isOn); });
        if (!m_settings.modelType()) {
            m_hidden->setText("Remove &hidden lines beside views");
            m_hidden->setToolTip("Views on the sheet keep theirs: MVIEW Hideplot leaves them out.");
        }
        addQuality(form);
    }

    void addQuality(QFormLayout& form)
    {
        m_quality =
            addList(form, "Shade &quality", [this](int row) { m_settings.setShadePlotResLevel(row); });
        m_quality->addItems({"Draft: lines alone", "Preview", "Normal", "Presentation", "Maximum"});
    }

    void addPlace(QFormLayout& form)
    {
        m_centred = addSwitch(form, "Ce&nter the plot",
                              [this](bool isOn) { plotValidator().setPlotCentered(&m_settings, isOn); });
        auto* const row = new QHBoxLayout;
        for (QLineEdit*& place : m_offset) {
            row->addWidget(place = new QLineEdit(this));
            connect(place, &QLineEdit::editingFinished, this, [this] { takeOffset(); });
        }
        form.addRow("O&ffset X, Y", row);
        // A row that holds a layout gets no buddy by itself, and the underlined letter of its
        // label would lead nowhere.
        static_cast<QLabel*>(form.labelForField(row))->setBuddy(m_offset[0]);
        if (!m_question.plots())
            return;
        auto* const keeps =
            addSwitch(form, "Save to la&yout", [this](bool isOn) { m_question.setKeepsSettings(isOn); });
        keeps->setChecked(m_question.keepsSettings());
    }

    void addButtons()
    {
        auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Cancel, this);
        m_accept = buttons->addButton(m_question.plots() ? "Plo&t" : "OK", QDialogButtonBox::AcceptRole);
        m_accept->setDefault(true);
        m_preview = buttons->addButton("Prev&iew", QDialogButtonBox::ActionRole);
        m_groups->addWidget(buttons, 2, 0, 1, 2);
        // Although QDialog::accept is named here, the call is virtual and arrives at the accept()
        // above, with its checks.
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        connect(m_preview, &QPushButton::clicked, this, [this] { leaveFor(Wish::Preview); });
    }

    // What the user does with them

    void leaveFor(Wish wish)
    {
        // askPlot() answers kAccepted for this as it does for the button, so the wish is what
        // tells the caller them apart.
        m_question.setWish(wish);
        accept();
    }

    void usePageSetup(int row)
    {
        const QVariant name = m_setup->itemData(row);
        const bool isPrevious = name.typeId() == QMetaType::Bool;
        // A typed place belongs to the settings before. If it were kept, showPlace() would
        // overwrite the offset that comes with the page setup.
        m_place.reset();
        if (row == 0)
            m_settings.copyFrom(&m_asTheyWere);
        else if (!(isPrevious ? takePreviousPlot(m_settings)
                              : takePageSetup(m_settings, typed(name.toString()))))
            m_setup->setCurrentIndex(0);
        findCapabilities();
    }

    // A file is written once.
    void findCapabilities()
    {
        // Page Setup has no field for copies, so the pointer is null there.
        if (!m_copies)
            return;
        const auto device = plotDeviceNamed(m_settings.getPlotCfgName());
        m_copies->setEnabled(device && device->plotToFileCapability() != PlotToFileCapability::Always);
    }

    // False: the caret waits where something else has to be typed.
    static bool refuse(QWidget& field, const QString& reason)
    {
        field.setFocus();
        QToolTip::showText(field.mapToGlobal(QPoint(0, field.height())), reason, &field);
        return false;
    }

    bool takeScale()
    {
        const QString text = m_scale->currentText().trimmed();
        // Text that still stands as it was shown isn't read again, for it is rounded: 1 to
        // 3.3333333 stands there as 1:3.33333, and merely leaving the field would write the
        // shorter number into the settings.
        if (text == m_shownScale)
            return true;
        const auto known = scalesOfDrawing();
        // The names of the drawing's scales are tried before the text is read as a ratio. A scale
        // that is found counts for one unit in the drawing: a ratio of 0.02 becomes 0.02 to 1.
        const auto named = std::ranges::find(known, typed(text), &SheetScale::name);
        // Stays empty for the fit, which may be typed in capitals or not.
        std::optional<PlotScale> scale;
        if (named != known.end())
            scale = {named->ratio, 1};
        else if (text.compare(fit, Qt::CaseInsensitive) != 0) {
            scale = readPlotScale(typed(text), m_settings.plotPaperUnits() != Settings::kInches);
            if (!scale)
                return refuse(*m_scale, "This is no scale. Type one such as 1:75 or 20:1.");
        }
        if (scale)
            plotValidator().setCustomPrintScale(&m_settings, scale->paper, scale->drawing);
        else
            plotValidator().setStdScaleType(&m_settings, Settings::kScaleToFit);
        showNow();
        return true;
    }

    double unitOfPaper() const // millimetres
    {
        // Lengths in millimetres are divided by this to be shown in the unit of the paper: with
        // inches, 50.8 reads 2. Pixels get the factor 1 as well.
        return m_settings.plotPaperUnits() == Settings::kInches ? zr::inch : 1;
    }

    bool takeOffset()
    {
        // Greyed fields show a place that follows from the settings, and unchanged text is only a
        // rounded copy of it. Neither is to be taken for a wish of the user.
        if (!m_offset[0]->isEnabled() ||
            (m_offset[0]->text() == m_shownOffset[0] && m_offset[1]->text() == m_shownOffset[1]))
            return true;
        double places[2];
        for (const int axis : {0, 1}) {
            bool isNumber = false;
            // A decimal comma counts as a point, so 1,5 is read as 1.5. With a separator for
            // thousands, 1,234.5 turns into 1.234.5 and is refused.
            places[axis] = m_offset[axis]->text().replace(',', '.').toDouble(&isNumber) * unitOfPaper();
            if (!isNumber)
                return refuse(*m_offset[axis], "This is no number.");
        }
        // Reached only when both numbers are good. The settings don't know of the place yet:
        // showPlace(), called by showNow(), works out the origin for it.
        m_place = {places[0] / unitOfPaper(), places[1] / unitOfPaper()};
        showNow();
        return true;
    }

    // What the settings are now

    void showNow()
    {
        // From now on a typed letter no longer closes the dialog, see keyPressEvent().
        m_isChanged = true;
        constexpr int plotsNothing = 0; // the first device
        const QString device = shown(m_settings.getPlotCfgName());
        // It is appended, so that the device that plots nothing keeps row 0. Names are compared
        // without regard to capitals.
        if (m_device->findText(device, Qt::MatchFixedString) < 0) // a printer that is away, and may come back
            m_device->addItem(device);
        m_device->setCurrentIndex(m_device->findText(device, Qt::MatchFixedString));
        showPapers();
        m_area->setCurrentIndex(m_area->findData(int{m_settings.plotType()}));
        m_view->setEnabled(m_settings.plotType() == Settings::kView);
        if (m_view->isEnabled())
            m_view->setCurrentIndex(
                m_view->findText(shown(m_settings.getPlotViewName()), Qt::MatchFixedString));
        showScale();
        const bool isInPixels = m_settings.plotPaperUnits() == Settings::kPixels;
        // Pixels have no row in this list; -1 leaves it blank.
        m_unit->setCurrentIndex(isInPixels ? -1 : m_settings.plotPaperUnits());
        m_unit->setEnabled(!isInPixels);
        // A table that isn't in the list gives -1, which becomes row 0, None.
        m_styles->setCurrentIndex(std::max(m_styles->findData(shown(m_settings.getCurrentStyleSheet())), 0));
        showPlace();
        m_weights->setChecked(m_settings.printLineweights());
        m_scaledWeights->setChecked(m_settings.scaleLineweights());
        m_scaledWeights->setEnabled(m_settings.printLineweights());
        m_transparency->setChecked(m_settings.plotTransparency());
        m_hidden->setChecked(m_settings.plotHidden());
        m_quality->setCurrentIndex(m_settings.shadePlotResLevel() < m_quality->count()
                                       ? m_settings.shadePlotResLevel()
                                       : -1); // so many dots to an inch, which only -PLOT asks
        // A page setup can be accepted without a real device, but a plot or a preview needs one.
        const bool canPlot = m_device->currentIndex() != plotsNothing;
        m_accept->setEnabled(canPlot || !m_question.plots());
        m_preview->setEnabled(canPlot);
    }

    void showPapers()
    {
        ZrArray<const wchar_t*> papers;
        plotValidator().canonicalMediaNameList(&m_settings, papers);
        // Filled anew each time, since the papers depend on the device, which may have changed.
        m_paper->clear();
        for (const wchar_t* const paper : papers) {
            // Begins as the canonical name, which is shown if the validator puts no other in its
            // place.
            const wchar_t* name = paper;
            plotValidator().getLocaleMediaName(&m_settings, paper, name);
            m_paper->addItem(shown(ZrString(name)), shown(ZrString(paper)));
        }
        double width = 0, height = 0;
        m_settings.getPlotPaperSize(width, height);
        const QString own = shown(m_settings.getCanonicalMediaName());
        if (m_paper->findData(own) < 0 && width > 0) // other programs name theirs as they like
            m_paper->insertItem(0, QString("%1 × %2").arg(width / unitOfPaper()).arg(height / unitOfPaper()),
                                own);
        m_paper->setCurrentIndex(m_paper->findData(own));

        // Some papers lie across already.
        const bool isUpright = height >= width;
        // The rotation is counted from how the paper itself lies. On 210 × 297 Portrait is
        // kUpright and Landscape a quarter turn; on 297 × 210 it is the other way round. A square
        // paper counts as upright.
        m_orientation->clear();
        m_orientation->addItem("Portrait", int{isUpright ? Settings::kUpright : Settings::kQuarterTurn});
        m_orientation->addItem("Landscape", int{isUpright ? Settings::kQuarterTurn : Settings::kUpright});
        // Each begins with a letter of its own: P had chosen the one that is upside down.
        m_orientation->addItem("Upside down, portrait",
                               int{isUpright ? Settings::kHalfTurn : Settings::kThreeQuarterTurn});
        m_orientation->addItem("Upside down, landscape",
                               int{isUpright ? Settings::kThreeQuarterTurn : Settings::kHalfTurn});
        m_orientation->setCurrentIndex(m_orientation->findData(int{m_settings.plotRotation()}));
    }

    void showScale()
    {
        m_shownScale = fit;
        if (!m_settings.useStandardScale() || m_settings.stdScaleType() != Settings::kScaleToFit) {
            constexpr double tolerance = 1e-9;
            double paper = 1, drawing = 1;
            m_settings.getCustomPrintScale(paper, drawing);
            const auto known = scalesOfDrawing();
            // The ratios are compared, not the names: 2 to 100 gives 0.02 just as 1 to 50 does,
            // and is shown by the name of that scale if the drawing has it. The tolerance allows
            // for rounding in the division.
            const auto same = std::ranges::find_if(known, [&](const SheetScale& each) {
                return std::abs(each.ratio - paper / drawing) < tolerance;
            });
            m_shownScale = same == known.end() ? shownRatio(paper, drawing) : shown(same->name);
        }
        m_scale->setCurrentText(m_shownScale);
        showSize();
    }

    // A plan in meters at 1:50 would be a speck: better seen here than on paper.
    void showSize()
    {
        const SizeOnPaper size = sizeOnPaper(m_settings);
        constexpr int digits = 3;
        // Three digits below 100, four from there on: 12.34 reads 12.3, while 297.4 keeps its
        // tenths.
        const auto number = [](double length) {
            return QString::number(length, 'g', length < 100 ? digits : digits + 1);
        };
        // In the order in which the units of the paper are numbered, for the unit is the index.
        constexpr const char* units[] = {"in", "mm", "pixels"};
        // With room for 200 × 280, a plot of 250 × 100 is too large wherever it lies. One of 150 ×
        // 100 would fit, so if it is cut, its place is to blame.
        m_size->setText(
            QString("%1 × %2 %3")
                .arg(number(size.width), number(size.height), units[m_settings.plotPaperUnits()]) +
            (!size.isCut()                                           ? ""
             : size.width > size.room.x || size.height > size.room.y ? ": too large"
                                                                     : ": cut at the edge"));
    }

    void showPlace()
    {
        const bool isMovable = m_settings.plotType() != Settings::kLayout;
        m_centred->setChecked(m_settings.plotCentered());
        m_centred->setEnabled(isMovable);
        const SizeOnPaper size = sizeOnPaper(m_settings);
        // What the plot leaves free of the paper: a width of 150 in a room of 200 leaves 50. It is
        // negative where the plot is too large.
        const ZrGePoint2d left(size.room.x - size.width, size.room.y - size.height);
        // Another scale or paper changes what is left free, so the origin for the typed place is
        // worked out again each time. While the plot is centred the place is only remembered.
        if (m_place && isMovable && !m_settings.plotCentered()) { // it stays where he wants it
            const ZrGePoint2d origin = originForPlace(m_settings, *m_place, left);
            plotValidator().setPlotOrigin(&m_settings, origin.x, origin.y);
        }
        const ZrGePoint2d place = placeOnPaper(m_settings, left);
        const double places[] = {place.x, place.y};
        for (const int axis : {0, 1}) {
            constexpr int digits = 6;
            // Rounded to thousandths. Adding 0.0 turns a negative zero into a plain one: -0.0002
            // would otherwise read -0.
            m_shownOffset[axis] = QString::number(std::round(places[axis] * 1000) / 1000 + 0.0, 'g', digits);
            m_offset[axis]->setText(m_shownOffset[axis]);
            m_offset[axis]->setEnabled(isMovable && !m_settings.plotCentered());
        }
    }

    // Serves as the entry in the list, as the text shown and as the word that takeScale() looks
    // for.
    static constexpr const char* fit = "Fit to paper";

    MainWindow& m_window;
    ZrApPlotDialogParams& m_question;
    // The first is a reference, so edits reach the question at once, before the dialog is
    // accepted. The second is a copy and is built from the first, so their order matters.
    Settings &m_settings, m_asTheyWere;
    const ValidatorScope m_checked;
    QGridLayout* const m_groups;
    // These have no value until the constructor has run the functions that add them.
    QComboBox *m_setup, *m_device, *m_paper, *m_orientation, *m_area, *m_view, *m_scale, *m_unit, *m_styles,
        *m_quality;
    QCheckBox *m_centred, *m_weights, *m_scaledWeights, *m_transparency, *m_hidden;
    QLineEdit* m_offset[2];
    QLabel* m_size;
    QSpinBox* m_copies = nullptr;
    QPushButton *m_accept, *m_preview;
    bool m_isChanged = false;
    std::optional<ZrGePoint2d> m_place;     // that was typed
    QString m_shownScale, m_shownOffset[2]; // what else stands there was typed
};

} // namespace

// Blocks until the dialog is closed. The settings are edited in place, so kCancelled doesn't mean
// that they are as before.
int askPlot(ZrApPlotDialogParams& question, MainWindow& window)
{
    PlotDialog dialog(question, window);
    return runWithEarlyKeys(dialog) == QDialog::Accepted ? ZrApHostDialogParams::kAccepted
                                                         : ZrApHostDialogParams::kCancelled;
}
