/*
 * Shows the hatch dialog again and again until the manager declares it closed. In each round
 * showHatchDialog() builds a new dialog from the manager's data; a button for work in the drawing
 * closes it, the work runs, and the next round shows what came of it. The fields reach the shared
 * hatchData through takeValues() when the dialog is accepted, but the colour buttons change it at
 * once. The kind of fill decides which rows are visible, and a wrong number in a hidden row holds
 * nobody up.
 */
#include "window/HatchDialog.h"

#include "window/ColourDialog.h"
#include "window/forms.h"
#include "window/icons.h"
#include "window/MainWindow.h"
#include "window/text.h"

#include "application/messages.h"
#include "database/unit_texts.h"
#include "hatch/gradient_names.h"
#include "hatch/gradient_pictures.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "panels/message_names.h"
#include "runtime/resbuf.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QSlider>
#include <QToolTip>

#include <cmath>

namespace
{

// These stand as data behind the items of m_pattern, so the kind of fill is told by them and not
// by the words that the user sees.
constexpr const char *solid = "SOLID", *evenLines = "_USER", *gradient = "";
// The property in which addNumber() keeps the first text of a field, for read() to compare.
constexpr const char* shownFirst = "shownFirst";

QString word(unsigned message) // as the bar over the drawing says it
{
    return shown(rcCoreMsg(message));
}

using Work = bool (ZrBHatchManager::*)(); // in the drawing; false: the user has broken it off

class HatchDialog final : public QDialog
{
public:
    HatchDialog(const ZrBHatchManager& manager, hatchData& data, QWidget* window)
        : QDialog(window), m_data(data), m_groups(new QGridLayout(this)), m_form(addGroup("Fill", 0))
    {
        setWindowTitle("Hatch");
        addPatterns(manager);
        addSizes(manager);
        m_isDouble = addSwitch(word(Message::HatchCrossed), data.pattern.isDouble);
        addColour(word(Message::HatchColour), data.pattern.color, true);
        addColour(word(Message::HatchBackground), data.pattern.background, true);
        addColour(word(Message::GradientColour1), data.gradient.color1, false);
        // Must be the last colour that is added: showFitting() takes m_colours.back() for it.
        addColour(word(Message::GradientColour2), data.gradient.color2, false);
        m_hasOneColour = addSwitch("One color", data.gradient.hasOneColor);
        m_lightness = new QSlider(Qt::Horizontal, this);
        m_lightness->setRange(0, 100);
        // The slider has whole percents and the data a fraction: 0.35 becomes 35, and
        // gradientNow() divides by 100 again.
        m_lightness->setValue(static_cast<int>(std::lround(100 * data.gradient.luminance)));
        m_form->addRow("Lightness", m_lightness);
        m_isCentred = addSwitch("Centered", data.gradient.isCentered);
        m_transparency = addTransparencies();
        addLayers(manager);
        // Turns m_rows to the second group, so what is added from here on lands there. These rows
        // are always visible, as showFitting() only changes those of m_form.
        m_rows = addGroup("Boundary", 1);
        // The place in the list is the stored number, both here and for the draw order below. The
        // items must therefore keep their order, since takeValues() writes the index back.
        m_islands =
            addList(word(Message::HatchIslands),
                    {word(Message::IslandsNormal), word(Message::IslandsOuter), word(Message::IslandsIgnore)},
                    data.pattern.islandStyle);
        m_order = addList(word(Message::HatchDrawOrder),
                          {word(Message::OrderUnchanged), word(Message::OrderBottom), word(Message::OrderTop),
                           word(Message::OrderBehind), word(Message::OrderInFront)},
                          data.drawOrder);
        m_follows = addSwitch(word(Message::HatchAssociative), data.associative);
        m_isSeparate = addSwitch("Separate hatches", data.createSeparate);
        m_isAnnotative = addSwitch(word(Message::HatchAnnotative), data.annotative);
        m_keepsOutline = addSwitch("Keep boundary", data.retainBoundaries);
        // The gap isn't part of hatchData but a system variable; takeValues() sets it apart from
        // the rest.
        m_gap = addLength(*m_rows, "Gap tolerance", getSysVarReal(L"HPGAPTOL"));
        m_gap->limit(0);
        addWork(manager);
        auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
        m_groups->addWidget(buttons, 1, 0, 1, 2);
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        // Connected only now that all fields exist: filling the list changes its index too, and
        // showFitting() would then reach for fields that aren't there yet.
        connect(m_pattern, &QComboBox::currentIndexChanged, this, [this] { showFitting(); });
        for (QCheckBox* const box : {m_hasOneColour, m_isCentred})
            connect(box, &QCheckBox::toggled, this, [this] { showFitting(); });
        // The lightness changes no rows, only the pictures of the shapes.
        connect(m_lightness, &QSlider::valueChanged, this, [this] { showShapes(); });
        showFitting();
    }

    Work work() const { return m_work; } // null: the hatch is ready

    void done(int result) override
    {
        // OK and the work buttons both come through here by way of accept(). Returning without
        // QDialog::done() leaves the dialog open; Cancel is let through without a look at the
        // fields.
        if (result == Accepted && !takeValues())
            return; // a number is none
        QDialog::done(result);
    }

private:
    QFormLayout* addGroup(const char* title, int column)
    {
        auto* const group = new QGroupBox(title, this);
        m_groups->addWidget(group, 0, column);
        return m_rows = new QFormLayout(group);
    }

    QComboBox* addList(const QString& label, const QStringList& items, int now)
    {
        auto* const list = new QComboBox(this);
        list->addItems(items);
        list->setCurrentIndex(now);
        m_rows->addRow(label, list);
        return list;
    }

    QCheckBox* addSwitch(const QString& label, bool isOn)
    {
        auto* const box = new QCheckBox(label, this);
        box->setChecked(isOn);
        m_rows->addRow(QString(), box);
        return box;
    }

    void addPatterns(const ZrBHatchManager& manager)
    {
        // Begins without items, as each one needs its data along with its text.
        m_pattern = addList(word(Message::HatchFill), {}, -1);
        m_pattern->addItem(word(Message::FillSolid), solid);
        m_pattern->addItem(word(Message::FillLines), evenLines);
        m_pattern->addItem(word(Message::FillGradient), gradient);
        ZrBHatchManager::Strings names;
        manager.GetPatternNames(names);
        // SOLID is in the list already, under the words for a solid fill.
        for (const ZrString& name : names)
            if (name != L"SOLID")
                m_pattern->addItem(shown(name), shown(name));
        const QString now = m_data.isGradient                                 ? gradient
                            : m_data.pattern.kind == PatternKind::Solid       ? solid
                            : m_data.pattern.kind == PatternKind::UserDefined ? evenLines
                                                                              : shown(m_data.pattern.name);
        if (m_pattern->findData(now) < 0) // its file is missing, but the hatch has its lines
            m_pattern->addItem(now, now);
        m_pattern->setCurrentIndex(m_pattern->findData(now));
        QStringList shapes;
        for (int i = 0; !fullGradientName(i).empty() && i < 9; ++i)
            shapes << shown(fullGradientName(i));
        int shape = 0;
        ZrString text;
        // From the stored name by way of its text to the place in the list. If there is no text
        // for the name, the first shape is chosen.
        if (zredGetGradientDisplayText(text, m_data.gradient.name))
            zredGetGradientValue(shape, text);
        m_shape = addList(word(Message::GradientShape), shapes, shape);
    }

    QComboBox* addNumber(const QString& label, const ZrBHatchManager::Strings& usual, int now)
    {
        QStringList texts;
        for (const ZrString& text : usual)
            texts << shown(text);
        QComboBox* const number = addList(label, texts, now);
        number->setEditable(true);
        // Remembered as it is shown, so that read() can tell a field that nobody has touched.
        number->setProperty(shownFirst, number->currentText());
        return number;
    }

    void addSizes(const ZrBHatchManager& manager)
    {
        ZrBHatchManager::Strings texts;
        int now = manager.GetAngleStrings(texts, m_data.isGradient);
        m_angle = addNumber(word(Message::HatchAngle), texts, now);
        now = manager.GetScaleStrings(texts);
        m_scale = addNumber(word(Message::HatchScale), texts, now);
        ZrBHatchManager::GetISOPenWidthStrings(texts);
        m_pen = addNumber("ISO pen width", texts, 0);
        // Only a choice from the list makes sense here. takeValues() never reads this field; it
        // works by what it writes into the scale.
        m_pen->setEditable(false);
        connect(m_pen, &QComboBox::activated, this, [this](int at) { // such patterns are drawn for 1 mm
            // The first item leaves the scale alone. Of any other the part before the first space
            // is taken, so a text such as "0.50 mm" would put "0.50" there.
            if (at > 0)
                m_scale->setEditText(m_pen->currentText().section(' ', 0, 0, QString::SectionSkipEmpty));
        });
        // A list with a single item serves as a number field. Six digits are shown, so 0.1234567
        // appears as 0.123457.
        m_spacing =
            addNumber(word(Message::HatchSpacing), {ZrString::format(L"%.6g", m_data.pattern.spacing)}, 0);
    }

    void addColour(const QString& label, ZrCmColor& colour, bool isOfPattern)
    {
        // Told by the address of the field: just the colour of the hatch itself may be by layer,
        // while the background and both gradient colours may be none.
        const bool isBackground = &colour != &m_data.pattern.color;
        const QString none = isBackground ? "None" : "As new objects";
        auto* const button = new QPushButton(this);
        // The reference leads to the field of m_data itself and not to the parameter, so it still
        // holds when the button is clicked long after this method has returned.
        const auto showIt = [button, none, &colour] {
            button->setIcon(swatchOf(colour));
            button->setText(colour.isNone() ? none : shown(BagVars::colourInWords(colour)));
        };
        showIt();
        connect(button, &QPushButton::clicked, this, [=, this, &colour] {
            // Written into m_data at once, because showShapes() paints with the colours from
            // there. Without a choice the old colour stays.
            if (const auto chosen =
                    chooseColour(colour, {.byLayer = !isBackground, .others = true, .none = none}, *this))
                colour = *chosen;
            showIt();
            showShapes();
        });
        m_form->addRow(label, button);
        m_colours.push_back({button, isOfPattern});
    }

    QComboBox* addTransparencies()
    {
        QComboBox* const list = addList(word(Message::HatchTransparency), {}, -1);
        for (const TransparencyChoice& choice : transparencyChoices())
            list->addItem(shown(choice.text), choice.code);
        // A value that isn't among the choices gets an item of its own and so comes back
        // unchanged: 37 would be shown as "37 %".
        if (list->findData(m_data.transparency) < 0)
            list->addItem(QString("%1 %").arg(m_data.transparency), m_data.transparency);
        list->setCurrentIndex(list->findData(m_data.transparency));
        return list;
    }

    void addLayers(const ZrBHatchManager& manager)
    {
        ZrBHatchManager::Strings names;
        manager.GetLayerNames(names);
        m_layer = addList(word(Message::HatchLayer), {}, -1);
        // The list is still empty at the first name, which therefore gets "." as its data; the
        // others carry their own names.
        for (const ZrString& name : names)
            m_layer->addItem(shown(name), m_layer->count() ? shown(name) : QString("."));
        // A layer that isn't found gives -1, which becomes the first item.
        m_layer->setCurrentIndex(std::max(m_layer->findData(shown(m_data.layer)), 0));
    }

    void addWork(const ZrBHatchManager& manager)
    {
        // The buttons only note which method is wanted; showHatchDialog() calls it when the dialog
        // has closed.
        constexpr struct {
            const char* text;
            Work work;
        } rows[] = {{"Pick areas...", &ZrBHatchManager::OnPickPoints},
                    {"Select objects...", &ZrBHatchManager::OnSelectObjects},
                    {"Remove islands...", &ZrBHatchManager::OnRemoveIslands},
                    {"Boundary set...", &ZrBHatchManager::OnSelectNewBoundary},
                    {"View selection", &ZrBHatchManager::OnViewSelection},
                    {"Recreate boundary...", &ZrBHatchManager::OnRecreateBoundary},
                    {"Match...", &ZrBHatchManager::OnInheritHatch},
                    {"Origin...", &ZrBHatchManager::pickNewOriginPoint},
                    {"Preview", &ZrBHatchManager::OnPreview}};
        constexpr int columns = 2;
        auto* const grid = new QGridLayout;
        for (const auto& row : rows) {
            if (row.work == &ZrBHatchManager::OnRecreateBoundary && !manager.isOfOldHatch())
                continue; // a new one has its boundary
            auto* const button = new QPushButton(row.text, this);
            // Counted from what the grid holds and not from the table, so a button that is left
            // out leaves no gap. Place 3 is row 1, column 1.
            const int place = grid->count();
            grid->addWidget(button, place / columns, place % columns);
            connect(button, &QPushButton::clicked, this, [this, work = row.work] {
                // accept() may fail on a wrong number and leave the dialog open. The work is then
                // forgotten again, or a later OK would be taken for this button.
                m_work = work;
                accept();
                m_work = result() == Accepted ? work : nullptr;
            });
        }
        m_rows->addRow(grid);
    }

    // The fields that have a meaning for this kind of fill.
    void showFitting()
    {
        const QString fill = m_pattern->currentData().toString();
        const bool isGradient = fill == gradient, isLines = fill == evenLines, isSolid = fill == solid;
        const auto showRow = [this](QWidget* field, bool isShown) { m_form->setRowVisible(field, isShown); };
        showRow(m_shape, isGradient);
        showRow(m_angle, !isSolid);
        showRow(m_scale, !isSolid && !isGradient && !isLines);
        showRow(m_pen, fill.contains("ISO", Qt::CaseInsensitive));
        showRow(m_spacing, isLines);
        showRow(m_isDouble, isLines);
        // Shows the colours of patterns for patterns and those of gradients for gradients: the two
        // flags must differ for a row to be visible.
        for (const auto& [button, isOfPattern] : m_colours)
            showRow(button, isOfPattern != isGradient);
        const bool hasOneColour = m_hasOneColour->isChecked();
        // Corrects what the loop has just done for the second gradient colour, which is reckoned
        // and not chosen when there is one colour. It must stay behind the loop.
        showRow(m_colours.back().first, isGradient && !hasOneColour);
        showRow(m_hasOneColour, isGradient);
        showRow(m_lightness, isGradient && hasOneColour);
        showRow(m_isCentred, isGradient);
        showShapes();
        // Rows have come or gone, so the window takes the size that fits the rest.
        adjustSize();
    }

    fbgpdata gradientNow() const
    {
        // Works on a copy, so that the pictures can follow the fields while m_data keeps its
        // gradient until the dialog is accepted.
        fbgpdata now = m_data.gradient;
        now.isCentered = m_isCentred->isChecked();
        now.hasOneColor = m_hasOneColour->isChecked();
        now.luminance = m_lightness->value() / 100.0;
        // Comes after the lightness is set, since the copy is what the second colour is reckoned
        // from.
        if (now.hasOneColor)
            now.color2 = secondColorOf(now);
        return now;
    }
    void showShapes()
    {
        constexpr int pixels = 24;
        // Every shape is painted anew, as each picture shows the present colours.
        for (int i = 0; i < m_shape->count(); ++i)
            m_shape->setItemIcon(i, iconOf(gradientPicture(i, gradientNow(), pixels)));
    }

    // False: it gets the caret, and says why. What this fill has no use for isn't looked at. A text that
    // nobody has changed is shorter than the number that it shows.
    bool read(QComboBox& field, std::optional<double> (*reader)(const QString& text), double above,
              const char* reason, double& value) const
    {
        // The value stays as the caller has set it, with all its digits: 0.1234567 isn't cut to
        // the 0.123457 in the field.
        if (field.currentText() == field.property(shownFirst).toString())
            return true;
        const std::optional<double> number = reader(field.currentText());
        // The limit itself is refused: with 0 as the limit, 0 is wrong and 0.001 is right.
        const bool isRight = number && *number > above;
        if (isRight)
            value = *number;
        // A hidden field with a wrong text passes too, and the value stays as it was; a right
        // number is taken even from a hidden one.
        if (isRight || !m_form->isRowVisible(&field))
            return true;
        field.setFocus();
        field.lineEdit()->selectAll();
        // The reason appears just below the field.
        QToolTip::showText(field.mapToGlobal(QPoint(0, field.height())), reason, &field);
        return false;
    }

    bool takeValues()
    {
        constexpr const char* positive = "This must be a number above 0.";
        constexpr double any = std::numeric_limits<double>::lowest();
        fbhpdata& pattern = m_data.pattern;
        const QString fill = m_pattern->currentData().toString();
        // m_data.isGradient still tells the old kind of fill here. An angle that nobody has
        // changed thus goes along when the user turns from a pattern to a gradient or back.
        double angle = m_data.isGradient ? m_data.gradient.angle : pattern.angle, scale = pattern.scale,
               spacing = pattern.spacing;
        // Stops at the first fault, so just one field gets the caret. Nothing has been written
        // yet, and a refused dialog leaves m_data without half of the new values.
        if (!read(*m_angle, angleIn, any, "This must be an angle.", angle) ||
            !read(*m_scale, lengthIn, 0, positive, scale) ||
            !read(*m_spacing, lengthIn, 0, positive, spacing) || !hasNoFaults(*this))
            return false;
        ZrBHatchManager::SetHpGapTol(m_gap->value());
        m_data.isGradient = fill == gradient;
        m_data.gradient = gradientNow();
        // The way back from the list to the stored name leads over the text, as in addPatterns()
        // the other way round. The name and angle of the pattern stay as they were.
        if (m_data.isGradient) {
            ZrString text;
            zredGetGradientDisplayText(m_shape->currentIndex(), text);
            zredGetGradientName(m_data.gradient.name, text);
            m_data.gradient.angle = angle;
        } else {
            // The data of the item is the name itself, also for a solid fill and for even lines.
            pattern.name = typed(fill);
            pattern.angle = angle;
        }
        // Written for every kind of fill: where the field was untouched or hidden with a wrong
        // text, the old number goes back.
        pattern.scale = scale;
        pattern.spacing = spacing;
        pattern.isDouble = m_isDouble->isChecked();
        pattern.islandStyle = m_islands->currentIndex();
        m_data.drawOrder = m_order->currentIndex();
        // The data and not the text, as the first layer is stored as ".".
        m_data.layer = typed(m_layer->currentData().toString());
        m_data.associative = m_follows->isChecked();
        m_data.createSeparate = m_isSeparate->isChecked();
        m_data.annotative = m_isAnnotative->isChecked();
        m_data.retainBoundaries = m_keepsOutline->isChecked();
        m_data.transparency = m_transparency->currentData().toInt();
        return true;
    }

    // Belongs to showHatchDialog() and must outlive the dialog, since the colour buttons write
    // into it.
    hatchData& m_data;
    QGridLayout* const m_groups;
    // Must be declared between m_groups and m_form. Members are set up in this order: addGroup(),
    // which makes m_form, needs m_groups and sets m_rows, and a later initialisation to null would
    // wipe that out.
    QFormLayout* m_rows = nullptr; // where fields are added
    QFormLayout* const m_form;     // of the fill, which has fewer or more of them
    QComboBox *m_pattern, *m_shape, *m_angle, *m_scale, *m_pen, *m_spacing, *m_layer, *m_islands, *m_order,
        *m_transparency;
    QCheckBox *m_isDouble, *m_follows, *m_isSeparate, *m_isAnnotative, *m_keepsOutline, *m_hasOneColour,
        *m_isCentred;
    QSlider* m_lightness;
    LengthLine* m_gap;
    // The last one is the second gradient colour, on which showFitting() relies.
    std::vector<std::pair<QPushButton*, bool>> m_colours; // and whether it is of patterns
    Work m_work = nullptr;
};

// What the core asks while the dialog is closed for work in the drawing.
struct Answers final : IHatchDlgHost {
    // Hands out a copy of what the dialog has written, so takeValues() must have run before the
    // manager asks.
    void getHatchData(hatchData& wanted) override { wanted = data; }
    // Closing and cancelling both just end the loop in showHatchDialog(), which doesn't tell them
    // apart.
    void closeDialog() override { isOver = true; }
    void cancelDialog() override { isOver = true; }

    hatchData data;
    bool isOver = false;
};

} // namespace

void HatchDialogs::showHatchDialog(HatchRun& run)
{
    ZrBHatchManager manager(run);
    Answers answers;
    // Set before the first round, because the loop can end only through this object.
    manager.SetHatchDialogHost(&answers);
    while (!answers.isOver) {
        // Fetched anew each time, as work in the drawing may have changed it, for example by
        // matching another hatch.
        answers.data = manager.GetHatchData();
        m_window.refreshForDialog();
        HatchDialog dialog(manager, answers.data, &m_window);
        // The work starts after exec() has returned, when the dialog no longer blocks the drawing.
        // Its result isn't looked at: also when the user breaks it off, the dialog comes back,
        // unless the manager has ended the loop.
        if (dialog.exec() != QDialog::Accepted)
            manager.OnCancel();
        else if (const Work work = dialog.work())
            (manager.*work)();
        else
            manager.OnOk();
    }
}
