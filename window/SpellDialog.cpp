/*
 * Leads the user through a spelling search, one word at a time. The buttons pass an action to the
 * search by say(), or undo a step, and then goOn() asks the search to continue. The search answers
 * through the overridden interface methods, which fill in the word, its suggestions and its place
 * on the screen, or set m_isDone. run() starts the search before anything is visible, and cleans
 * up after it in either case.
 */
#include "window/SpellDialog.h"

#include "window/Canvas.h"
#include "window/forms.h"
#include "window/MainWindow.h"
#include "window/text.h"

#include "spellcheck/spell_dialog.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>

#include <algorithm>

SpellDialog::SpellDialog(MainWindow& window, ZrTextSpellingSearch::Scope scope)
    : QDialog(&window), m_window(window), m_scope(scope)
{
    using Said = TextSearchControl;
    setWindowTitle("Spelling");
    auto* const grid = new QGridLayout(this);
    m_word = new QLabel(this);
    QFont bold = m_word->font();
    bold.setBold(true);
    m_word->setFont(bold);
    m_around = new QLabel(this);
    m_replacement = new QLineEdit(this);
    m_suggestions = new QListWidget(this);
    // Whatever suggestion becomes current is copied to the field, and say() reads just the field.
    // A double click therefore needs no text of its own.
    connect(m_suggestions, &QListWidget::currentTextChanged, m_replacement, &QLineEdit::setText);
    connect(m_suggestions, &QListWidget::itemDoubleClicked, this, [this] { say(Said::Change); });
    grid->addWidget(m_word, 0, 0);
    grid->addWidget(m_around, 1, 0);
    grid->addWidget(m_replacement, 2, 0);
    // Spans rows 3 to 8 beside the buttons, which take rows 0 to 7 of the other column. The scopes
    // follow in row 9.
    grid->addWidget(m_suggestions, 3, 0, 6, 1);
    if (scope != ZrTextSpellingSearch::CurrentSelection)
        addScopes(*grid);
    int row = 0;
    const auto add = [&](const char* label, const auto& work) {
        auto* const button = new QPushButton(label, this);
        // Only the first button, Change, may become the default one that Enter presses.
        button->setAutoDefault(row == 0);
        connect(button, &QPushButton::clicked, this, work);
        grid->addWidget(button, row++, 1);
        return button;
    };
    add("Change", [this] { say(Said::Change); });
    add("Change all", [this] { say(Said::ChangeAll); });
    add("Ignore", [this] { say(Said::Ignore); });
    add("Ignore all", [this] { say(Said::IgnoreAll); });
    add("Add to dictionary", [this] { say(Said::Add); });
    m_undo = add("Undo", [this] {
        // The button is enabled only while m_steps is above 0, so the count can't become negative.
        m_search.Undo();
        --m_steps;
        goOn();
    });
    add("Settings...", [this] {
        askSpellSettings();
        m_search.SetSearchSettings(SpellSettings::load());
        m_search.showAgain();
        goOn();
    });
    add("Close", [this] { reject(); });
    m_search.SetUiInterface(this);
    m_search.SetSearchSettings(SpellSettings::load());
}

void SpellDialog::addScopes(QGridLayout& grid)
{
    constexpr int behindAll = 9;
    auto* const scopes = new QComboBox(this);
    scopes->addItems({"Entire drawing", "Current space"}); // in the order of ZrTextSpellingSearch::Scope
    scopes->setCurrentIndex(m_scope);
    // Unlike currentIndexChanged, this signal comes only from a choice by the user, so setting the
    // index above starts no search.
    connect(scopes, &QComboBox::activated, this, [this](int chosen) {
        m_scope = static_cast<ZrTextSpellingSearch::Scope>(chosen);
        // The new scope begins a new search, and steps of the old one can no longer be undone.
        m_search.CancelCurrentCmd();
        m_steps = 0;
        goOn();
    });
    grid.addWidget(scopes, behindAll, 0, 1, 2);
}

void SpellDialog::run()
{
    // If nothing is found, m_isDone is set already and the dialog never appears, only the message
    // at the end.
    goOn();
    if (!m_isDone) {
        setModal(true); // what is seen already can't become so
        show();
        // Needs the visible dialog with its frame, so it comes after show(); the earlier call from
        // PlaceWord() had no effect.
        leaveWordFree();
        exec();
    }
    m_search.CancelCurrentCmd();
    m_window.refreshForDialog();
    if (!m_isDone)
        return;
    QString message = "Spelling check complete.";
    if (m_locked > 0)
        message += QString("\nTexts on locked layers, not checked: %1").arg(m_locked);
    QMessageBox::information(&m_window, "Spelling", message);
}

void SpellDialog::say(TextSearchControl::Action action)
{
    const auto answer = m_search.ImplSpellCheck({action, typed(m_replacement->text())});
    // The comparison adds 1 or 0: an action that was impossible leaves nothing to undo.
    m_steps += answer != ZrTextSpellingSearch::Impossible;
    if (answer == ZrTextSpellingSearch::WordNotAdded)
        QMessageBox::information(this, "Spelling", "That word is too long for a dictionary.");
    else if (answer == ZrTextSpellingSearch::Impossible)
        QMessageBox::information(this, "Spelling", "That text belongs to another drawing: change it there.");
    goOn();
}

void SpellDialog::goOn()
{
    // The search calls back into this dialog, so m_isDone is read only afterwards.
    m_search.StartSpellCheck(m_scope);
    m_undo->setEnabled(m_steps > 0);
    m_window.refreshForDialog();
    if (m_isDone)
        accept();
}

void SpellDialog::ShowWord(const ZrString& word)
{
    m_word->setText(shown(word));
    m_around->setText(shown(m_search.textAroundWord()));
    m_replacement->setText(shown(word));
}

void SpellDialog::ShowSuggestions(const std::vector<ZrString>& words)
{
    m_suggestions->clear();
    for (const ZrString& word : words)
        m_suggestions->addItem(shown(word));
    // Making the first row current also puts it in the replacement field. With no suggestions the
    // field keeps its text.
    m_suggestions->setCurrentRow(0);
}

void SpellDialog::PlaceWord(const std::array<int, 4>& pixels)
{
    // The search gives device pixels, while widgets count in logical ones: at a ratio of 2, pixel
    // 300 of the canvas is at 150.
    const double ratio = m_window.canvas().devicePixelRatioF();
    const auto at = [&](int x, int y) {
        return m_window.canvas().mapToGlobal(
            QPoint(static_cast<int>(x / ratio), static_cast<int>(y / ratio)));
    };
    // The corners may come in any order; normalized() keeps width and height from being negative.
    m_place = QRect(at(pixels[0], pixels[1]), at(pixels[2], pixels[3])).normalized();
    leaveWordFree();
}

// The word is in the middle of the drawing, where dialogs open.
void SpellDialog::leaveWordFree()
{
    if (isVisible() && frameGeometry().intersects(m_place))
        move(x(), std::min(m_place.bottom() + 2 * m_place.height(),
                           screen()->availableGeometry().bottom() - frameGeometry().height()));
}

void SpellDialog::SearchDone()
{
    m_isDone = true;
    m_locked = m_search.textsOnLockedLayers(); // it begins anew afterwards
}
