/*
 * Lets typed letters choose the default button of a message box. The event filter gathers them in
 * m_typed, and after each key meant() compares the whole of it with the words that the buttons
 * answer to, and with what might be the start of a command. The button it returns becomes the
 * default and gets the focus. The words are collected anew at each key, so a button that was
 * disabled meanwhile no longer counts.
 */
#include "window/TypedAnswer.h"

#include "registry/ZrPgpManager.h"
#include "throat/exported_lookup.h"
#include "variables/asymb.h"
#include "window/text.h"

#include <QKeyEvent>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>

#include <algorithm>
#include <map>

namespace
{

using ButtonsByWord = std::map<QString, QPushButton*>;

// The underlined letter of each button, and its first word. "Save" and "Discard" answer whether to save.
ButtonsByWord answersTo(const QMessageBox& box)
{
    static const QRegularExpression word("\\w+");
    ButtonsByWord answers;
    for (QAbstractButton* const each : box.buttons()) {
        auto* const button = qobject_cast<QPushButton*>(each);
        if (!button || !button->isEnabled())
            continue;
        const QMessageBox::StandardButton kind = box.standardButton(button);
        const QString asked = kind == QMessageBox::Save ? "yes" : kind == QMessageBox::Discard ? "no" : "";
        // A Save button "&Save" answers to "s", "save", "yes" and "y". Where two buttons share a
        // word, try_emplace leaves it to the first.
        for (const QString& answer :
             {button->shortcut().toString().right(1).toLower(),
              word.match(button->text().remove('&').toLower()).captured(), asked, asked.left(1)})
            answers.try_emplace(answer, button);
    }
    // Comes from buttons without a letter or a word, and would otherwise be found when all typed
    // letters are erased.
    answers.erase(QString());
    return answers;
}

// Null: several begin so, or none.
QPushButton* answerThatBegins(const QString& start, const ButtonsByWord& answers)
{
    QPushButton* only = nullptr;
    for (const auto& [answer, button] : answers) {
        // One button has several words, "s" and "save" for instance: meeting it again makes the
        // start no less clear.
        if (!answer.startsWith(start) || button == only)
            continue;
        if (only)
            return nullptr;
        only = button;
    }
    return only;
}

bool mayBeForPrompt(const QString& text)
{
    const ZrString word = typed(text).trimLeft(L"'");
    return word.starts_with(L"(") || beginsCommand(word) || findSysvar(word) ||
           ZrPgpManager::instance()->findCommandAlias(word);
}

} // namespace

TypedAnswer::TypedAnswer(QMessageBox& box) : QObject(&box), m_box(box)
{
    box.installEventFilter(this);
}

bool TypedAnswer::eventFilter(QObject*, QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto& key = static_cast<QKeyEvent&>(*event);
    const bool isLetter = !key.text().isEmpty() && key.text()[0].isPrint() && key.text() != " ";
    // What is let through here keeps its usual effect: Alt with a letter, Enter, Space, arrows.
    if (key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier) ||
        (!isLetter && key.key() != Qt::Key_Backspace))
        return false;
    // Has to come before setDefaultButton() below, after which the default is no longer the one
    // the box opened with.
    if (!m_usual)
        for (QAbstractButton* const each : m_box.buttons())
            if (auto* const button = qobject_cast<QPushButton*>(each); button && button->isDefault())
                m_usual = button;
    if (isLetter)
        m_typed += key.text().toLower();
    else
        m_typed.chop(1);
    if (QPushButton* const button = meant()) {
        m_box.setDefaultButton(button);
        button->setFocus();
    }
    // The key is used up even if no button was meant, so the box doesn't act on it a second time.
    return true;
}

QPushButton* TypedAnswer::meant() const
{
    const ButtonsByWord answers = answersTo(m_box);
    if (const auto answer = answers.find(m_typed); answer != answers.end())
        return answer->second;
    // Past this point there is at least one letter, which the last step needs: it looks up the
    // last one by at().
    if (m_typed.isEmpty())
        return m_usual;
    auto* const escape = qobject_cast<QPushButton*>(m_box.escapeButton());
    QPushButton* const careful = escape ? escape : m_usual; // nothing is saved or thrown away
    const bool mayBeCommand = mayBeForPrompt(m_typed);
    if (QPushButton* const begun = answerThatBegins(m_typed, answers))
        return mayBeCommand ? careful : begun; // "DI" may be DIST
    // Whoever changes his mind types another letter behind the first. But "SN" may be SNAP.
    if (std::ranges::all_of(m_typed, [&](QChar each) { return answers.contains(each); }))
        return mayBeCommand ? careful : answers.at(m_typed.right(1));
    return mayBeCommand ? m_usual : careful;
}
