#include "window/PlotDialog.h"

#include "window/MainWindow.h"
#include "window/text.h"

#include "layouts/plot_dialog.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlotSetValidator.h"
#include "views/viewport_edits.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QPushButton>
#include <QSpinBox>

namespace
{

using Settings = ZrDbPlotSettings;
using Wish = ZrApPlotDialogParams::Wish;

// The core keeps the settings sound: one change may change others, so all fields show them anew.
class PlotDialog final : public QDialog
{
public:
    PlotDialog(ZrApPlotDialogParams& question, QWidget* window)
        : QDialog(window), m_question(question), m_settings(question.settings()),
          m_checked(plotValidator(), true, true), m_form(new QFormLayout(this))
    {
        setWindowTitle(question.plots() ? "Plot" : "Page setup");
        plotValidator().refreshLists(&m_settings, RefreshCode::All);
        m_device = addList("Device");
        m_paper = addList("Paper");
        m_area = addList("What");
        m_scale = addList("Scale");
        m_unit = addList("Paper counts in");
        m_turned = addList("Paper lies");
        m_styles = addList("Plot styles");
        m_turned->addItems({"Upright", "Turned", "Upside down", "Turned the other way"});
        fillLists();
        m_centred = addSwitch("In the middle of the paper",
                              [this](bool isOn) { plotValidator().setPlotCentered(&m_settings, isOn); });
        m_weights = addSwitch("Lines as wide as they are set",
                              [this](bool isOn) { m_settings.setPrintLineweights(isOn); });
        m_seeThrough = addSwitch("See through what is transparent",
                                 [this](bool isOn) { m_settings.setPlotTransparency(isOn); });
        if (question.plots()) {
            auto* const copies = new QSpinBox(this);
            copies->setRange(1, 99);
            copies->setValue(question.copies());
            m_form->insertRow(2, "Copies on paper", copies);
            connect(copies, &QSpinBox::valueChanged, this,
                    [this](int count) { m_question.setCopies(count); });
            auto* const keeps = addSwitch("Keep this for the layout",
                                          [this](bool isOn) { m_question.setKeepsSettings(isOn); });
            keeps->setChecked(question.keepsSettings());
        }
        addButtons();
        followLists();
        showNow();
    }

private:
    QComboBox* addList(const char* label)
    {
        auto* const list = new QComboBox(this);
        m_form->addRow(label, list);
        return list;
    }

    QCheckBox* addSwitch(const char* label, std::function<void(bool)> write)
    {
        auto* const box = new QCheckBox(label, this);
        m_form->addRow(QString(), box);
        connect(box, &QCheckBox::clicked, this, [this, write = std::move(write)](bool isOn) {
            write(isOn);
            showNow();
        });
        return box;
    }

    void addButtons()
    {
        auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Cancel, this);
        m_accept = buttons->addButton(m_question.plots() ? "Plot" : "OK", QDialogButtonBox::AcceptRole);
        m_accept->setDefault(true);
        m_preview = buttons->addButton("Preview", QDialogButtonBox::ActionRole);
        m_form->addRow(buttons);
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        connect(m_preview, &QPushButton::clicked, this, [this] { leaveFor(Wish::Preview); });
    }

    void leaveFor(Wish wish)
    {
        m_question.setWish(wish);
        accept();
    }

    void fillLists()
    {
        ZrArray<const wchar_t*> names;
        plotValidator().plotDeviceList(names);
        for (const wchar_t* const name : names)
            m_device->addItem(shown(ZrString(name)));
        constexpr struct {
            const char* text;
            Settings::PlotType type;
            bool isOfModel, isOfLayout;
        } areas[] = {{"What is seen", Settings::kDisplay, true, true},
                     {"All that is drawn", Settings::kExtents, true, true},
                     {"The limits", Settings::kLimits, true, false},
                     {"The sheet", Settings::kLayout, false, true},
                     {"A window …", Settings::kWindow, true, true}};
        for (const auto& area : areas)
            if (m_settings.modelType() ? area.isOfModel : area.isOfLayout)
                m_area->addItem(area.text, int{area.type});
        m_scale->addItem("As large as fits");
        for (const SheetScale& scale : scalesOfDrawing())
            m_scale->addItem(shown(scale.name), scale.ratio);
        m_unit->addItems({"Inches", "Millimetres"}); // as they are numbered
        m_styles->addItem("None", QString());
        plotValidator().plotStyleSheetList(names);
        for (const wchar_t* const name : names)
            m_styles->addItem(shown(ZrString(name)), shown(ZrString(name)));
    }

    template <class Write> void follow(QComboBox* list, Write write)
    {
        connect(list, &QComboBox::activated, this, [this, write](int row) {
            write(row);
            showNow();
        });
    }

    void followLists()
    {
        follow(m_device, [this](int row) {
            plotValidator().setPlotCfgName(&m_settings, typed(m_device->itemText(row)));
        });
        follow(m_paper, [this](int row) {
            plotValidator().setCanonicalMediaName(&m_settings, typed(m_paper->itemData(row).toString()));
        });
        follow(m_area, [this](int row) {
            const auto type = static_cast<Settings::PlotType>(m_area->itemData(row).toInt());
            type == Settings::kWindow ? leaveFor(Wish::PickWindow)
                                      : void(plotValidator().setPlotType(&m_settings, type));
        });
        follow(m_scale, [this](int row) {
            const double ratio = m_scale->itemData(row).toDouble();
            ratio > 0 ? plotValidator().setCustomPrintScale(&m_settings, ratio, 1)
                      : plotValidator().setStdScaleType(&m_settings, Settings::kScaleToFit);
        });
        follow(m_unit, [this](int row) {
            plotValidator().setPlotPaperUnits(&m_settings, static_cast<Settings::PlotPaperUnits>(row));
        });
        follow(m_turned, [this](int row) {
            plotValidator().setPlotRotation(&m_settings, static_cast<Settings::PlotRotation>(row));
        });
        follow(m_styles, [this](int row) {
            plotValidator().setCurrentStyleSheet(&m_settings, typed(m_styles->itemData(row).toString()));
            m_settings.setPlotPlotStyles(row > 0);
        });
    }

    void showNow()
    {
        constexpr int plotsNothing = 0; // the first device
        m_device->setCurrentIndex(
            m_device->findText(shown(m_settings.getPlotCfgName()), Qt::MatchFixedString));
        showPapers();
        m_area->setCurrentIndex(m_area->findData(int{m_settings.plotType()}));
        showScale();
        const bool isInPixels = m_settings.plotPaperUnits() == Settings::kPixels;
        m_unit->setCurrentIndex(isInPixels ? -1 : m_settings.plotPaperUnits());
        m_unit->setEnabled(!isInPixels);
        m_turned->setCurrentIndex(m_settings.plotRotation());
        m_styles->setCurrentIndex(std::max(m_styles->findData(shown(m_settings.getCurrentStyleSheet())), 0));
        m_centred->setChecked(m_settings.plotCentered());
        m_centred->setEnabled(m_settings.plotType() != Settings::kLayout);
        m_weights->setChecked(m_settings.printLineweights());
        m_seeThrough->setChecked(m_settings.plotTransparency());
        const bool canPlot = m_device->currentIndex() != plotsNothing;
        m_accept->setEnabled(canPlot || !m_question.plots());
        m_preview->setEnabled(canPlot);
    }

    void showPapers()
    {
        ZrArray<const wchar_t*> papers;
        plotValidator().canonicalMediaNameList(&m_settings, papers);
        m_paper->clear();
        for (const wchar_t* const paper : papers) {
            const wchar_t* name = paper;
            plotValidator().getLocaleMediaName(&m_settings, paper, name);
            m_paper->addItem(shown(ZrString(name)), shown(ZrString(paper)));
        }
        m_paper->setCurrentIndex(m_paper->findData(shown(m_settings.getCanonicalMediaName())));
    }

    // One that the drawing has no name for stands at the end.
    void showScale()
    {
        const int known = static_cast<int>(scalesOfDrawing().size()) + 1;
        while (m_scale->count() > known)
            m_scale->removeItem(known);
        if (m_settings.useStandardScale() && m_settings.stdScaleType() == Settings::kScaleToFit)
            return m_scale->setCurrentIndex(0);
        double paper = 1, drawing = 1;
        m_settings.getCustomPrintScale(paper, drawing);
        int row = 1;
        while (row < known && std::abs(m_scale->itemData(row).toDouble() - paper / drawing) > 1e-9)
            ++row;
        if (row == known)
            m_scale->addItem(paper > drawing ? QString("%1:1").arg(paper / drawing)
                                             : QString("1:%1").arg(drawing / paper),
                             paper / drawing);
        m_scale->setCurrentIndex(row);
    }

    ZrApPlotDialogParams& m_question;
    Settings& m_settings;
    const ValidatorScope m_checked;
    QFormLayout* const m_form;
    QComboBox *m_device, *m_paper, *m_area, *m_scale, *m_unit, *m_turned, *m_styles;
    QCheckBox *m_centred, *m_weights, *m_seeThrough;
    QPushButton *m_accept, *m_preview;
};

} // namespace

int askPlot(ZrApPlotDialogParams& question, MainWindow& window)
{
    return PlotDialog(question, &window).exec() == QDialog::Accepted ? ZrApHostDialogParams::kAccepted
                                                                     : ZrApHostDialogParams::kCancelled;
}
