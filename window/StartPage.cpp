/*
 * Shows buttons and the recent drawings while no drawing is open, and gathers typed command names.
 * Keys reach takesKey() from the page itself or through the event filter on its children. A
 * finished name is resolved by the aliases and looked up in the table of steps, and leave() hands
 * the step to the WhenCoreWaits callback. From then on, Enter and space are kept as text too,
 * until the page is hidden or stay() is called; hiding passes on what is left in m_typed.
 */
#include "window/StartPage.h"

#include "window/text.h"

#include "documents/ZrApDocImpManager.h"
#include "registry/ZrPgpManager.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

namespace
{

// The lambdas capture nothing, which is what lets them be plain function pointers.
constexpr struct {
    const wchar_t* command;
    StepWithoutDrawing step;
} steps[] = {{L"NEW", [] { zrDocManagerPtr()->appContextNewDocument(nullptr); }},
             {L"OPEN", [] { ZrApDocManager::appContextPromptOpenDocument(); }},
             {L"QUIT", [] { ZrApDocImpManager::zrDocMgrObj()->closeAllDocuments(true); }}};

// "EXIT" is QUIT.
ZrString commandMeantBy(const QString& name)
{
    // Leading marks are dropped before the aliases are compared, so "_.new" is looked up as "new".
    const ZrString plain = typed(name).trimLeft(L"'._");
    PgpAliases aliases;
    ZrPgpManager::instance()->getCommandsAliases(aliases);
    const auto alias =
        std::ranges::find_if(aliases, [&](const auto* each) { return each->name.equalsNoCase(plain); });
    return alias == aliases.end() ? plain : (*alias)->command;
}

} // namespace

StepWithoutDrawing stepWithoutDrawing(const ZrString& command)
{
    const auto row =
        std::ranges::find_if(steps, [&](const auto& each) { return command.equalsNoCase(each.command); });
    return row == std::end(steps) ? nullptr : row->step;
}

StartPage::StartPage(WhenCoreWaits whenCoreWaits, QWidget* window)
    : QWidget(window), m_whenCoreWaits(std::move(whenCoreWaits))
{
    auto* const within = new QWidget(this);
    within->setMaximumWidth(fontMetrics().averageCharWidth() * 110);
    auto* const column = new QVBoxLayout(within);
    auto* const buttons = new QHBoxLayout;
    const auto add = [&](const char* text, QKeySequence::StandardKey key, const wchar_t* command) {
        auto* const button = new QPushButton(text, this);
        button->setShortcut(key);
        button->installEventFilter(this);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this,
                [this, step = stepWithoutDrawing(command)] { leave(step); });
    };
    add("New drawing", QKeySequence::New, L"NEW");
    add("Open a drawing...", QKeySequence::Open, L"OPEN");
    buttons->addStretch();
    add("Quit", QKeySequence::Quit, L"QUIT");
    column->addLayout(buttons);
    // Takes the member, because the parameter of the constructor has been moved from.
    auto* const recent = new RecentDrawings(m_whenCoreWaits, this);
    recent->installEventFilter(this);
    column->addWidget(recent, 1);
    auto* const middle = new QHBoxLayout(this);
    middle->addStretch();
    middle->addWidget(within, 100);
    middle->addStretch();
}

bool StartPage::eventFilter(QObject* watched, QEvent* event)
{
    // True keeps the key from the button or list. A key it leaves alone may come up to
    // keyPressEvent() and be tested again, which does no harm: takesKey() changes nothing when it
    // returns false.
    return event->type() == QEvent::KeyPress ? takesKey(static_cast<const QKeyEvent&>(*event))
                                             : QWidget::eventFilter(watched, event);
}

void StartPage::keyPressEvent(QKeyEvent* event)
{
    if (!takesKey(*event))
        QWidget::keyPressEvent(event);
}

void StartPage::hideEvent(QHideEvent*)
{
    m_isLeaving = false;
    // The text is emptied before the callback, so it is handed over just once.
    if (const QString ahead = std::exchange(m_typed, {}); !ahead.isEmpty())
        onAhead(ahead);
}

QString StartPage::takeLine()
{
    // Not found is -1, so end is 0 and the whole text is taken. "abc\rde" gives end 4: the line is
    // "abc\r", with its Enter, and "de" stays.
    const qsizetype end = m_typed.indexOf('\r') + 1;
    const QString line = m_typed.left(end > 0 ? end : m_typed.size());
    m_typed.remove(0, line.size());
    onTyped();
    return line;
}

void StartPage::leave(StepWithoutDrawing step)
{
    // Set before the step is handed over, in case it runs at once.
    m_isLeaving = true;
    m_whenCoreWaits(step);
}

// Enter and the space bar belong to the button or the list as long as nothing is typed.
bool StartPage::takesKey(const QKeyEvent& key)
{
    const bool isEnd =
        key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter || key.key() == Qt::Key_Space;
    const bool isLetter = !isEnd && !key.text().isEmpty() && key.text()[0].isPrint() &&
                          !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    // While leaving, Enter is added as text, which is where takeLine() gets its line ends.
    if (isLetter || (m_isLeaving && isEnd))
        m_typed += key.text();
    else if (m_typed.isEmpty())
        return false;
    else if (key.key() == Qt::Key_Backspace)
        m_typed.chop(1);
    else if (key.key() == Qt::Key_Escape)
        m_typed.clear();
    else if (isEnd)
        runTyped();
    else
        return false;
    // Reached after each change of the text, also when runTyped() has emptied it.
    onTyped();
    return true;
}

void StartPage::runTyped()
{
    const QString name = std::exchange(m_typed, {});
    onSaid("Command: " + name);
    // Null means the command needs a drawing, so the user is told and the page stays.
    if (const StepWithoutDrawing step = stepWithoutDrawing(commandMeantBy(name)))
        return leave(step);
    onSaid(QString("No drawing is open for %1. NEW begins one, OPEN opens one.").arg(name.toUpper()));
}
