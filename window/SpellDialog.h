// SPELL with buttons: the word stands out in the drawing beside the dialog.
#pragma once

#include "spellcheck/ZrTextSpellingSearch.h"

#include <QDialog>
#include <QRect>

class MainWindow;
class QGridLayout;
class QLabel;
class QLineEdit;
class QListWidget;
class QPushButton;

class SpellDialog final : public QDialog, public CUiBaseInterface
{
public:
    SpellDialog(MainWindow& window, ZrTextSpellingSearch::Scope scope);
    void run(); // until the drawing is through, or the user has had enough

private:
    void ShowWord(const ZrString& word) override;
    void ShowSuggestions(const std::vector<ZrString>& words) override;
    void PlaceWord(const std::array<int, 4>& pixels) override;
    void SearchDone() override;

    void say(TextSearchControl::Action action);
    void goOn();
    void addScopes(QGridLayout& grid);
    void leaveWordFree();

    MainWindow& m_window;
    ZrTextSpellingSearch::Scope m_scope;
    ZrTextSpellingSearch m_search;
    QLabel *m_word, *m_around;
    QLineEdit* m_replacement;
    QListWidget* m_suggestions;
    QPushButton* m_undo;
    QRect m_place; // of the word, on the screen
    int m_steps = 0, m_locked = 0;
    bool m_isDone = false;
};
