/*
 * Shows the dialogs that the in-place text editor and the spelling check ask for, and puts the
 * answers back into them. While it lives, a TextDialogs object is registered as host of both, and
 * they call its overrides. Most dialogs run the same way: read the state from the editor's engine,
 * refresh the window, fill a form, and write back after isFilledIn() has agreed. Find and replace
 * acts on the text at once instead, and the spelling settings change while the boxes are clicked
 * and are restored on cancelling.
 */
#include "window/TextDialogs.h"

#include "window/ColourDialog.h"
#include "window/forms.h"
#include "window/icons.h"
#include "window/MainWindow.h"
#include "window/SpellDialog.h"
#include "window/text.h"
#include "window/ToleranceDialog.h"

#include "database/ZrFontDescription.h"
#include "spellcheck/spell_dialog.h"
#include "spelling/spelling.h"
#include "texteditor/ZrEdInplaceTextEditorInternal.h"
#include "variables/system_variables.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFontMetrics>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSpinBox>

#include <algorithm>
#include <cmath>

namespace
{
using Find = TextEditor::Find;

// The result of current() is dereferenced untested, so whatever calls this needs an editor that is
// open.
ZrEdInplaceTextEditorInternal& text()
{
    return *ZrEdInplaceTextEditorInternal::current();
}

// What is found is seen in the drawing beside it.
class FindDialog final : public QDialog
{
public:
    explicit FindDialog(MainWindow& window)
        : QDialog(&window), m_window(window), m_form(new QFormLayout(this))
    {
        setWindowTitle("Find and replace");
        m_text = new QLineEdit(shown(s_text), this);
        m_with = new QLineEdit(shown(s_with), this);
        m_form->addRow("Find", m_text);
        m_form->addRow("Replace with", m_with);
        for (const auto& [label, flag] : {std::pair("Match case", Find::MatchesCase),
                                          {"Whole words only", Find::WholeWords},
                                          {"Use wildcards (* and ?)", Find::Wildcards},
                                          {"Match accents", Find::MatchesAccents}}) {
            auto* const box = new QCheckBox(label, this);
            // Set before the connection is made, so that showing the stored state doesn't flip it.
            // From then on each toggle flips its own bit, which keeps box and s_flags in step.
            box->setChecked(s_flags & flag);
            connect(box, &QCheckBox::toggled, this, [flag](bool) { s_flags ^= flag; });
            m_form->addRow(QString(), box);
        }
        m_answer = new QLabel(this);
        m_form->addRow(m_answer);
        auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Close, this);
        // The buttons have the action role, so they leave the dialog open for the next search. The
        // handler copies work, because the parameter is gone by the time of a click.
        const auto add = [&](const char* label, const std::function<QString()>& work) {
            connect(buttons->addButton(label, QDialogButtonBox::ActionRole), &QPushButton::clicked, this,
                    [this, work] { run(work); });
        };
        add("Find &next", [] {
            return text().findMatchItem(s_flags, s_text) == Zorv::eOk ? QString() : "No match found.";
        });
        add("&Replace", [] {
            text().replaceCurrentMatchItem(s_flags, s_text, s_with);
            // The answer goes by canCopy() after the replacement, not by the result of
            // replaceCurrentMatchItem().
            return text().canCopy() ? QString() : "No further match.";
        });
        add("Replace &all",
            [] { return QString("Replaced: %1").arg(text().replaceAllMatchItems(s_flags, s_text, s_with)); });
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
        m_form->addRow(buttons);
    }

private:
    void run(const std::function<QString()>& work)
    {
        // The lines are stored first, since work() reads s_text and s_with and not the widgets.
        // The window is refreshed last, to show what work() has done to the text.
        s_text = typed(m_text->text());
        s_with = typed(m_with->text());
        m_answer->setText(work());
        m_window.refreshForDialog();
    }

    // Static, so the next dialog starts with the texts and options of the last one.
    static inline ZrString s_text, s_with;
    static inline int s_flags = 0;
    MainWindow& m_window;
    QFormLayout* const m_form;
    QLineEdit *m_text, *m_with;
    QLabel* m_answer;
};

QComboBox* addList(QFormLayout& form, const QString& label, const QStringList& items, int now)
{
    // The callers cast the chosen index back to an enumeration or use it to index an array, so the
    // order of the items must match theirs. The form must already be set on a widget, which
    // becomes the owner of the list.
    auto* const list = new QComboBox(form.parentWidget());
    list->addItems(items);
    list->setCurrentIndex(now);
    form.addRow(label, list);
    return list;
}

// A line of tab places, shown as lengths in the drawing but kept as multiples of a unit. With a
// unit of 2.5, a tab at 4 is shown as 10, and 10 typed in comes back from places() as 4.
class TabLine final : public CheckedLine
{
public:
    TabLine(const std::vector<zr::TabStop>& tabs, double unit, QWidget* parent)
        : CheckedLine(parent), m_unit(unit)
    {
        QStringList places;
        for (const zr::TabStop& tab : tabs)
            places << QString::number(tab.place * unit);
        setText(m_before = places.join(' '));
    }

    // Compares the text and not the numbers: QString::number() rounds to six digits, so reading an
    // untouched line back could shift its tabs slightly.
    bool isChanged() const { return text() != m_before; }
    std::vector<double> places() const
    {
        std::vector<double> places;
        // Text that is no length would count as 0 here; fault() reports such parts once the line
        // has been changed.
        for (const QString& part : parts())
            places.push_back(lengthIn(part).value_or(0) / m_unit);
        return places;
    }
    QString fault() const override
    {
        // An untouched line passes whatever it holds, so tabs that were there before can't keep
        // the user from changing something else.
        for (const QString& part : parts())
            if (isChanged() && lengthIn(part).value_or(0) <= 0)
                return QString("\"%1\" is no place for a tab.").arg(part);
        return {};
    }

private:
    // Semicolons work like spaces and empty parts are dropped: "1; 2.5;;4" gives three places.
    // Within this class text() is the content of the line, not the editor above.
    QStringList parts() const { return QString(text()).replace(';', ' ').split(' ', Qt::SkipEmptyParts); }

    const double m_unit; // of lengths in paragraphs
    QString m_before;
};
} // namespace

TextDialogs::TextDialogs(MainWindow& window) : m_window(window)
{
    // Both hosts keep a plain pointer to this object, which is why the destructor sets them back
    // to null.
    setTextEditorHost(this);
    ZrApHostDialogSpellChk::instance()->setHost(this);
}

TextDialogs::~TextDialogs()
{
    ZrApHostDialogSpellChk::instance()->setHost(nullptr);
    setTextEditorHost(nullptr);
}

bool TextDialogs::createFindReplaceDlg()
{
    m_window.refreshForDialog();
    FindDialog dialog(m_window);
    // With the corner at (1919, 1079) and a dialog of 400 by 300, frame included, its upper left
    // goes to (1519, 779). It is shown before it is moved, because the size of the frame isn't
    // known earlier.
    const QPoint corner = m_window.frameGeometry().bottomRight(); // where the fewest texts are
    dialog.setModal(true);                                        // what is seen already can't become so
    dialog.show();
    dialog.move(corner - QPoint(dialog.frameGeometry().width(), dialog.frameGeometry().height()));
    dialog.exec();
    return true;
}

bool TextDialogs::createParagraphDialog()
{
    using Form = zr::ParagraphForm;
    TextEditor& editor = *text().engine();
    const double unit = editor.state().sheet.height; // of lengths in paragraphs
    const Form now = editor.paragraph();
    // Indents are stored as multiples of the text height, the first line's relative to the left
    // one. With height 2.5, left 2 and first -1, the form shows 2.5 for the first line and 5 for
    // the others.
    const double firstBefore = (now.leftIndent + now.firstIndent) * unit, leftBefore = now.leftIndent * unit,
                 rightBefore = now.rightIndent * unit;
    m_window.refreshForDialog();
    QDialog dialog(&m_window);
    dialog.setWindowTitle("Paragraph");
    auto* const form = new QFormLayout(&dialog);
    QComboBox* const alignment =
        addList(*form, "Alignment", {"As justified", "Left", "Right", "Center", "Justified", "Distributed"},
                now.alignment);
    const LengthLine* const first = addLength(*form, "First line indent", firstBefore);
    const LengthLine* const left = addLength(*form, "Hanging indent", leftBefore);
    const LengthLine* const right = addLength(*form, "Right indent", rightBefore);
    LengthLine* const spacing = addLength(*form, "Line spacing factor (0: as the text)", now.spacing);
    spacing->limit(0);
    auto* const tabs = new TabLine(now.tabs, unit, &dialog);
    form->addRow("Tabs, separated by spaces", tabs);
    // Cancelling returns true as well: the result doesn't tell whether anything was changed.
    if (!isFilledIn(dialog, *form))
        return true;
    const double firstLine = first->value(), others = left->value(), space = right->value(),
                 lines = spacing->value();
    // Several may be selected: what the user leaves alone stays as each of them has it.
    editor.changeParagraphs([&](Form& each) {
        if (alignment->currentIndex() != now.alignment)
            each.alignment = static_cast<Form::Alignment>(alignment->currentIndex());
        // Both are written if either changes, as the stored first indent depends on the left one.
        // Moving the others from 5 to 7.5 while the first line stays at 2.5 gives, at height 2.5,
        // left 3 and first -2.
        if (firstLine != firstBefore || others != leftBefore) {
            each.leftIndent = others / unit;
            each.firstIndent = (firstLine - others) / unit;
        }
        if (space != rightBefore)
            each.rightIndent = space / unit;
        if (lines != now.spacing)
            each.spacing = lines;
        // Each paragraph hands in its own tabs, so tabsAt() can work from those and not from the
        // ones shown.
        if (tabs->isChanged())
            each.tabs = zr::tabsAt(tabs->places(), each.tabs);
    });
    return true;
}

bool TextDialogs::createColumnsDialog()
{
    TextEditor& editor = *text().engine();
    // A copy: the editor sees nothing of it until change() at the end, so cancelling needs no
    // undoing.
    TextEditor::Sheet sheet = editor.state().sheet;
    m_window.refreshForDialog();
    QDialog dialog(&m_window);
    dialog.setWindowTitle("Columns");
    auto* const form = new QFormLayout(&dialog);
    const QComboBox* const kind =
        addList(*form, "Columns", {"None", "Fixed", "Automatic"}, static_cast<int>(sheet.columns.kind));
    auto* const count = new QSpinBox(&dialog);
    count->setRange(2, TextColumns::most);
    // The spin box clamps, so a stored count below 2 is shown as 2.
    count->setValue(sheet.columns.count);
    form->addRow("Number", count);
    LengthLine* const width = addLength(*form, "Width", sheet.columns.width);
    LengthLine* const gutter = addLength(*form, "Gutter", sheet.columns.gutter);
    LengthLine* const height = addLength(*form, "Height", sheet.columnHeight);
    // If the columns are already narrower than the text height, their present width becomes the
    // limit.
    width->limit(std::min(sheet.height, sheet.columns.width)); // of a letter
    gutter->limit(0);
    height->limit(0);
    if (!isFilledIn(dialog, *form))
        return true;
    sheet.columns.kind = static_cast<TextColumns::Kind>(kind->currentIndex());
    // The number counts for fixed columns alone; other kinds store 0, whatever the box shows.
    sheet.columns.count = sheet.columns.kind == TextColumns::Static ? count->value() : 0;
    sheet.columns.width = width->value();
    sheet.columns.gutter = gutter->value();
    sheet.columnHeight = height->value();
    // Comes after the assignments, so that without columns the width and gutter just read are
    // dropped too. The height is kept outside columns and stays.
    if (sheet.columns.kind == TextColumns::None)
        sheet.columns = {};
    editor.change(sheet);
    return true;
}

bool TextDialogs::createWipeoutDialog()
{
    TextEditor& editor = *text().engine();
    TextEditor::Sheet sheet = editor.state().sheet;
    m_window.refreshForDialog();
    QDialog dialog(&m_window);
    dialog.setWindowTitle("Background mask");
    auto* const form = new QFormLayout(&dialog);
    const QComboBox* const kind =
        addList(*form, "Fill", {"None", "Color", "Drawing background"}, static_cast<int>(sheet.mask.kind));
    ZrCmColor colour(sheet.mask.colour);
    auto* const button = new QPushButton(&dialog);
    button->setIcon(swatchOf(colour));
    QObject::connect(button, &QPushButton::clicked, &dialog, [&] {
        // If no colour comes back, the present one stays. The handler works on the local colour,
        // which reaches the sheet after the form is accepted.
        colour = chooseColour(colour, {.others = true}, dialog).value_or(colour);
        button->setIcon(swatchOf(colour));
    });
    form->addRow("Color", button);
    LengthLine* const border = addLength(*form, "Border offset factor", sheet.mask.border);
    border->limit(1, 5);
    if (!isFilledIn(dialog, *form))
        return true;
    sheet.mask.kind = static_cast<TextMask::Kind>(kind->currentIndex());
    sheet.mask.colour = colour.entityColor();
    sheet.mask.border = border->value();
    editor.change(sheet);
    return true;
}

bool TextDialogs::createStackPropertyDialog()
{
    // The place of a divider here is the index of its style in the list: '#' is at 1, "Slanted
    // fraction". The two must be changed together.
    constexpr wchar_t dividers[] = L"/#^";
    TextEditor& editor = *text().engine();
    std::optional<TextEditor::Fraction> fraction = editor.fraction();
    // False when the editor has no fraction to offer; no dialog is shown then.
    if (!fraction)
        return false;
    m_window.refreshForDialog();
    QDialog dialog(&m_window);
    dialog.setWindowTitle("Stacked text");
    auto* const form = new QFormLayout(&dialog);
    auto* const upper = new QLineEdit(shown(fraction->upper), &dialog);
    auto* const lower = new QLineEdit(shown(fraction->lower), &dialog);
    form->addRow("Upper", upper);
    form->addRow("Lower", lower);
    const QComboBox* const kind = addList(*form, "Style", {"Fraction", "Slanted fraction", "Tolerance"},
                                          static_cast<int>(ZrString(dividers).find(fraction->divider)));
    const int percent = static_cast<int>(std::lround(100 * fraction->look.size));
    auto* const size = new QSpinBox(&dialog);
    // The range stretches to take in the present size: 1.5 gives 10 to 150. Otherwise the box
    // would clamp 150 to 125, and the comparison below would take that for a change by the user.
    size->setRange(std::min(10, percent), std::max(125, percent));
    size->setSuffix(" %");
    size->setValue(percent);
    form->addRow("Size", size);
    if (!isFilledIn(dialog, *form))
        return true;
    fraction->upper = typed(upper->text());
    fraction->lower = typed(lower->text());
    fraction->divider = dividers[kind->currentIndex()];
    // A size of 0.704 is shown as 70 and stays 0.704 unless another number is chosen.
    if (size->value() != percent) // else it may be finer
        fraction->look.size = size->value() / 100.0;
    editor.setFraction(*fraction);
    return true;
}

// All letters that the typeface has, as they look in it.
bool TextDialogs::showSymbolDialog()
{
    constexpr char32_t first = U' ', last = 0xFFFD;
    constexpr int side = 40;
    m_window.refreshForDialog();
    QDialog dialog(&m_window);
    dialog.setWindowTitle("Symbols");
    auto* const form = new QFormLayout(&dialog);
    auto* const list = new QListWidget(&dialog);
    QFont font = dialog.font();
    // Without a typeface the list keeps the family of the dialog's own font.
    if (const ZrFontDescription* const face = text().engine()->look().fonts)
        font.setFamily(shown(face->name));
    font.setPointSize(14);
    list->setFont(font);
    list->setViewMode(QListView::IconMode);
    list->setGridSize({side, side});
    list->setUniformItemSizes(true);
    list->setMovement(QListView::Static);
    list->setMinimumSize(16 * side, 10 * side);
    const QFontMetrics metrics(font);
    // The last value is left out, so the range ends at U+FFFC. Letters that the font lacks or that
    // can't be printed, surrogates among them, get no item.
    for (char32_t letter = first; letter < last; ++letter)
        if (metrics.inFontUcs4(letter) && QChar::isPrint(letter)) {
            auto* const item = new QListWidgetItem(QString::fromUcs4(&letter, 1), list);
            // Four digits at least, padded with zeros: é is shown as U+00E9.
            item->setToolTip(QString("U+%1").arg(static_cast<uint>(letter), 4, 16, QChar('0')).toUpper());
        }
    QObject::connect(list, &QListWidget::itemDoubleClicked, &dialog, &QDialog::accept);
    form->addRow(list);
    // A double click accepts the dialog too. If it is accepted with nothing picked, the text stays
    // as it is.
    if (isFilledIn(dialog, *form) && list->currentItem())
        text().insertString(typed(list->currentItem()->text()));
    return true;
}

bool TextDialogs::createSpellSettingDialog(SpellSettings& settings)
{
    constexpr const char* labels[] = {
        "Check dimensions and leaders", "Check attributes of blocks",   "Check references",
        "Ignore capitalized words",     "Ignore words with numbers",    "Ignore words in uppercase",
        "Ignore words in mixed case",   "Ignore words with punctuation"};
    m_window.refreshForDialog();
    QDialog dialog(&m_window);
    dialog.setWindowTitle("Spelling");
    auto* const form = new QFormLayout(&dialog);
    auto* const languages = new QComboBox(&dialog);
    // An empty keyword ends the table. Languages without a dictionary are skipped, so an index in
    // the list isn't a row of the table; the keyword is stored with each item for that reason.
    for (int row = 0; !spellKeyword(row).empty(); ++row) {
        if (!spellHasDictionary(row))
            continue;
        const QLocale locale(shown(spellLanguage(row)));
        languages->addItem(QLocale::languageToString(locale.language()) + " (" +
                               QLocale::territoryToString(locale.territory()) + ")",
                           shown(spellKeyword(row)));
    }
    const QString now = shown(getSysVarString(L"DCTMAIN"));
    // The comparison ignores case. If the current dictionary isn't in the list, findData() gives
    // -1 and the first language is selected, which accepting then stores.
    languages->setCurrentIndex(std::max(languages->findData(now, Qt::UserRole, Qt::MatchFixedString), 0));
    form->addRow("Language", languages);
    // The order of the labels is that of the bits, starting at 1: "Ignore words with numbers" is
    // the fifth and has bit 16.
    for (unsigned bit = 1; const char* const label : labels) {
        auto* const box = new QCheckBox(label, &dialog);
        box->setChecked(settings.flags & bit);
        QObject::connect(box, &QCheckBox::toggled, &dialog,
                         [&settings, bit](bool) { settings.flags ^= bit; });
        form->addRow(box);
        bit <<= 1;
    }
    // Copied before the dialog runs, because the boxes write straight into the caller's settings;
    // cancelling puts this copy back.
    const SpellSettings before = settings;
    if (!isFilledIn(dialog, *form))
        settings = before;
    else if (languages->currentIndex() >= 0)
        setSysVarString(L"DCTMAIN", typed(languages->currentData().toString()).c_str());
    return true;
}

// Here text is the caller's string and hides the function of that name, so no open editor is
// needed to reach it.
bool TextDialogs::createToleranceDialog(ZrString& text)
{
    askTolerance(m_window, text);
    return true;
}

int TextDialogs::showDialog(ZrApHostDialogParams* params)
{
    // The cast is unchecked: the spelling check, with which this host is registered, must pass its
    // own kind of parameters. The result is 0 however the dialog ends.
    SpellDialog(m_window, static_cast<ZrApSpellDialogParams&>(*params).scope()).run();
    return 0;
}
