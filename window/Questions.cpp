#include "window/Questions.h"

#include <algorithm>

#include "window/EarlyKeys.h"
#include "window/icons.h"
#include "window/MainWindow.h"
#include "window/text.h"

#include "pal/Seat.h"
#include "settings/product_texts.h"
#include "ui/QnHostMenu.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QImage>
#include <QInputDialog>
#include <QKeyEvent>
#include <QMenu>
#include <QMessageBox>
#include <QMouseEvent>
#include <QProxyStyle>
#include <QPushButton>

namespace
{

QMessageBox::ButtonRole roleOf(int button)
{
    switch (button) {
    case UiButton::Cancel: return QMessageBox::RejectRole;
    case UiButton::Yes: return QMessageBox::YesRole;
    case UiButton::No: return QMessageBox::NoRole;
    default: return QMessageBox::AcceptRole;
    }
}

// Pictures beside the items are larger than the signs that menus usually have.
class PictureStyle : public QProxyStyle
{
public:
    explicit PictureStyle(QSize size, QObject* owner) : m_size(std::max(size.width(), size.height()))
    {
        setParent(owner);
    }
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        return metric == PM_SmallIconSize ? m_size : QProxyStyle::pixelMetric(metric, option, widget);
    }

private:
    const int m_size;
};

// The key that presses a button is underlined: its first letter that no button before it has.
QString withKey(QString label, QString& taken)
{
    for (qsizetype i = 0; i < label.size(); ++i)
        if (label[i].isLetter() && !taken.contains(label[i], Qt::CaseInsensitive)) {
            taken += label[i];
            return label.insert(i, '&');
        }
    return label;
}

void fill(QMenu& menu, const QnHostMenuContent& content)
{
    for (const QnHostMenuItem& item : content.items) {
        if (item.isSeparator()) {
            menu.addSeparator();
            continue;
        }
        if (item.subMenu()) {
            fill(*menu.addMenu(toLabel(item.text())), *item.subMenu());
            continue;
        }
        QAction* const action = menu.addAction(toLabel(item.text()));
        action->setData(item.id());
        action->setEnabled(item.isEnabled());
        action->setCheckable(item.isChecked());
        action->setChecked(item.isChecked());
        if (item.picture().isEmpty())
            continue;
        action->setIcon(iconOf(item.picture()));
        if (!menu.findChild<PictureStyle*>())
            menu.setStyle(new PictureStyle({item.picture().width(), item.picture().height()}, &menu));
    }
}

// May leave what the pointer rests on free to be clicked. Then nobody has asked for it: it goes when the user
// goes on, and takes no letter and no turn of the wheel from him.
class PointerMenu final : public QMenu
{
public:
    PointerMenu(int clearance, QWidget* window) : QMenu(window), m_clearance(clearance) {}

    const QAction* choose()
    {
        m_pointer = QCursor::pos();
        const QAction* const chosen = exec(m_pointer + QPoint(0, m_clearance));
        return m_isAnsweredAbove ? actions().value(0) : chosen;
    }

private:
    void mousePressEvent(QMouseEvent* event) override
    {
        const QPoint way = event->globalPosition().toPoint() - m_pointer;
        m_isAnsweredAbove = event->button() == Qt::LeftButton && way.manhattanLength() < m_clearance &&
                            !rect().contains(event->position().toPoint());
        zr::Seat& seat = zr::Seat::get(); // the drawing hears of no keys while the menu is open
        if (m_isAnsweredAbove && event->modifiers() & Qt::ShiftModifier && !seat.isDown(zr::Key::Shift))
            seat.pressKey(zr::Key::Shift);
        QMenu::mousePressEvent(event);
    }

    void mouseMoveEvent(QMouseEvent* event) override
    {
        constexpr int far = 50; // pixels
        const bool isNear = rect().adjusted(-far, -far, far, far).contains(event->position().toPoint());
        m_clearance && !isNear ? (void)close() : QMenu::mouseMoveEvent(event);
    }
    void keyPressEvent(QKeyEvent* event) override
    {
        const bool isTyped = !event->text().isEmpty() && event->text()[0].isPrint();
        m_clearance&& isTyped ? passOn(event->clone()) : QMenu::keyPressEvent(event);
    }
    void wheelEvent(QWheelEvent* event) override
    {
        const QWidget* const drawing = m_clearance ? window()->parentWidget()->focusWidget() : nullptr;
        if (!drawing)
            return QMenu::wheelEvent(event);
        passOn(new QWheelEvent(drawing->mapFromGlobal(event->globalPosition()), event->globalPosition(),
                               event->pixelDelta(), event->angleDelta(), event->buttons(), event->modifiers(),
                               event->phase(), event->inverted()));
    }

    void passOn(QEvent* event)
    {
        close();
        if (QWidget* const drawing = window()->parentWidget()->focusWidget())
            QCoreApplication::postEvent(drawing, event); // which takes it over
    }

    const int m_clearance;
    QPoint m_pointer;
    bool m_isAnsweredAbove = false;
};

// Whoever types on hasn't seen the question or the message yet: Enter would refuse what he has just asked
// for, or put away what he had to be told. Only "y" and Enter come from somebody who knows the question.
class UnreadQuestion final : public QObject
{
public:
    explicit UnreadQuestion(const QMessageBox& box) : m_box(box), m_hasChoice(box.buttons().size() > 1)
    {
        if (m_hasChoice)
            m_still.start();
        qApp->installEventFilter(this);
    }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        const auto* const widget = qobject_cast<QWidget*>(receiver);
        if (event->type() != QEvent::KeyPress || !widget || widget->window() != &m_box)
            return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        const bool isLetter = !key.text().isEmpty() && key.text()[0].isPrint() && key.text() != " ";
        const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        if (isEnter && m_hasChoice && m_typed.size() == 1 && isPressed(m_typed[0]))
            return true;
        if (isPauseOver() && (m_hasChoice || !isLetter))
            return false;
        if (isLetter) {
            m_typed += key.text();
            m_still.start(); // not behind Enter or Escape, which impatient people repeat
        }
        return true;
    }

    bool isPauseOver() const
    {
        constexpr int pause = 1000; // milliseconds, for a look at it
        return !m_still.isValid() || m_still.hasExpired(pause);
    }

    bool isPressed(QChar letter) const // false: no button has it
    {
        const QKeySequence keys(QString("Alt+") + letter);
        const QList<QAbstractButton*> buttons = m_box.buttons();
        const auto meant = std::ranges::find(
            buttons, keys, [](const QAbstractButton* each) { return QKeySequence::mnemonic(each->text()); });
        if (meant != buttons.end())
            (*meant)->click();
        return meant != buttons.end();
    }

    const QMessageBox& m_box;
    const bool m_hasChoice;
    QElapsedTimer m_still;
    QString m_typed; // before the pause
};

// Escape presses No where there is no Cancel, though it refuses the question itself.
class QuestionBox final : public QMessageBox
{
public:
    using QMessageBox::QMessageBox;
    bool isEscaped() const { return m_isEscaped; }

private:
    void keyPressEvent(QKeyEvent* event) override
    {
        m_isEscaped = event->matches(QKeySequence::Cancel);
        QMessageBox::keyPressEvent(event);
    }

    bool m_isEscaped = false;
};

} // namespace

int Questions::ask(UiQuestion& question)
{
    QuestionBox box(&m_window);
    box.setWindowTitle(shown(question.title.empty() ? GetProductName() : question.title));
    box.setTextFormat(Qt::PlainText); // it may hold names out of drawings
    const bool hasBoth = !question.text.empty() && !question.details.empty();
    box.setText(shown(question.text.empty() ? question.details : question.text));
    box.setInformativeText(hasBoth ? shown(question.details) : QString());
    std::vector<QAbstractButton*> buttons;
    QString keys;
    for (const UiQuestion::Button& each : question.buttons) {
        auto* const button = box.addButton(withKey(toLabel(each.text), keys), roleOf(each.id));
        button->setEnabled(each.isEnabled);
        buttons.push_back(button);
        if (each.id == question.unanswered)
            box.setDefaultButton(static_cast<QPushButton*>(button));
        if (each.id == UiButton::Cancel || question.buttons.size() == 1)
            box.setEscapeButton(button);
    }
    if (!question.box.empty()) {
        auto* const tick = new QCheckBox(toLabel(question.box), &box);
        box.setCheckBox(tick);
        QObject::connect(tick, &QCheckBox::toggled, &box, [&](bool isTicked) {
            question.tickBox(isTicked);
            for (std::size_t i = 0; i < buttons.size(); ++i)
                buttons[i]->setEnabled(question.buttons[i].isEnabled);
        });
    }
    m_window.refreshForDialog(); // nothing else does while the core waits for the answer
    std::optional<UnreadQuestion> unread;
    const bool refuses = question.unanswered == UiButton::No && !question.offers(UiButton::Cancel);
    if (refuses || buttons.size() == 1)
        unread.emplace(box);
    runWithEarlyKeys(box);
    if (refuses && box.isEscaped() && question.id == L"message")
        return UiButton::Cancel;
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (box.clickedButton() == buttons[i])
            return question.buttons[i].id;
    return question.unanswered;
}

std::optional<ZrString> Questions::askSecret(const ZrString& prompt)
{
    m_window.refreshForDialog();
    bool isGiven = false;
    const QString typed = QInputDialog::getText(&m_window, shown(GetProductName()), shown(prompt),
                                                QLineEdit::Password, {}, &isGiven);
    return isGiven ? std::optional(ZrString(typed.toStdWString())) : std::nullopt;
}

// Wherever the core wants it: the real pointer is where the user looks.
unsigned Questions::choose(const QnHostMenuContent& content, int, int)
{
    PointerMenu menu(content.clearance, &m_window);
    fill(menu, content);
    m_window.refreshForDialog();
    const QAction* const chosen = menu.choose();
    return chosen ? chosen->data().toUInt() : 0;
}
