/*
 * Shows what was said and the line being typed, and grows upwards over the drawing when there is
 * more to read. append() writes to the history and counts lines; show() makes that count the
 * report and lets fit() choose the height. fit() puts the view's lower edge on that of m_place,
 * the widget that holds its room in the window, and an event filter calls it again when the place
 * moves or changes size. TypedLineView wraps and draws the typed line, and tells of clicks by its
 * two callbacks.
 */
#include "window/CommandLineView.h"

#include <QEvent>
#include <QFontDatabase>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QVBoxLayout>

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

constexpr int margin = 4;
constexpr int tallLines = 26; // as many as MASSPROP says

constexpr int mostLines = 20000; // of the history

// Rounded up to whole pixels: layOut() sets rows at multiples of this, and fit() divides by it to
// get the number of rows back.
int rowHeight(const QFont& font)
{
    QTextLayout layout("X", font);
    layout.beginLayout();
    const QTextLine row = layout.createLine();
    layout.endLayout();
    return static_cast<int>(std::ceil(row.height()));
}

// A low window has more need of the drawing.
int usualLinesOf(const QWidget& window)
{
    constexpr int low = 500;
    return window.height() < low ? 3 : 5;
}

// Only whole lines, or the history would leave a gap at its end.
int heightOf(int lines, const QFont& font)
{
    constexpr int spare = 1; // that the history leaves below its last line
    // The margin is the sum of the two halves that the column leaves above and below. With rows of
    // 16 pixels, 5 lines take 5 * 16 + 4 + 1 = 85.
    return lines * rowHeight(font) + margin + spare;
}

} // namespace

TypedLineView::TypedLineView(QWidget* parent) : QWidget(parent)
{
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    layOut();
}

void TypedLineView::show(const ShownLine& line)
{
    if (line == m_line)
        return;
    m_line = line;
    layOut();
    update();
}

// Options stand between slashes.
void TypedLineView::layOut()
{
    QString text = m_line.text;
    text.insert(m_line.caret, m_line.unfinished);
    m_options.clear();
    QList<QTextLayout::FormatRange> formats;
    QTextCharFormat link;
    link.setForeground(palette().link());
    const int end = m_line.optionsFrom + m_line.optionsLength;
    // With "Pick [Arc/Line]" the options begin at 6 and are 8 long: the slash at 9 ends the first,
    // {6, 3}, and the end at 14 the second, {10, 4}. Where there are no options, from is -1 and
    // nothing is marked.
    for (int from = m_line.optionsFrom; from >= 0 && from < end;) {
        const int slash = static_cast<int>(text.indexOf('/', from));
        const int to = slash < 0 || slash > end ? end : slash;
        m_options.push_back({from, to - from});
        formats.append({from, to - from, link});
        from = to + 1;
    }
    if (!m_line.unfinished.isEmpty()) {
        QTextCharFormat composing;
        composing.setFontUnderline(true);
        formats.append({m_line.caret, static_cast<int>(m_line.unfinished.size()), composing});
    }

    QTextOption wrapping;
    wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    wrapping.setFlags(QTextOption::IncludeTrailingSpaces);
    m_layout.setFont(font());
    m_layout.setTextOption(wrapping);
    m_layout.setText(text);
    m_layout.setFormats(formats);
    m_layout.beginLayout();
    int rows = 0;
    for (QTextLine row = m_layout.createLine(); row.isValid(); row = m_layout.createLine()) {
        row.setLineWidth(std::max(width() - margin, 20));
        row.setPosition({0, rows++ * static_cast<double>(rowHeight(font()))});
    }
    m_layout.endLayout();
    setFixedHeight(std::max(m_layout.lineCount(), 1) * rowHeight(font()));
}

void TypedLineView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setPen(palette().text().color());
    QList<QTextLayout::FormatRange> selected;
    if (m_line.selectedTo != m_line.caret) {
        QTextCharFormat format;
        format.setBackground(palette().highlight());
        format.setForeground(palette().highlightedText());
        // The selection may lie on either side of the caret: 8 and 3 give from 3, length 5.
        const auto [from, to] = std::minmax(m_line.caret, m_line.selectedTo);
        selected.append({from, to - from, format});
    }
    m_layout.draw(&painter, {}, selected);
    constexpr int caretWidth = 2;
    m_layout.drawCursor(&painter, {}, m_line.caret + static_cast<int>(m_line.unfinished.size()), caretWidth);
}

void TypedLineView::resizeEvent(QResizeEvent*)
{
    // This sets the height, which may bring another resize; the rows depend on the width alone, so
    // it comes to rest.
    layOut();
}

int TypedLineView::characterAt(QPointF position) const
{
    for (int i = 0; i < m_layout.lineCount(); ++i) {
        const QTextLine row = m_layout.lineAt(i);
        if (position.y() < row.y() + row.height() || i + 1 == m_layout.lineCount())
            return row.xToCursor(position.x());
    }
    return 0;
}

// Points into m_options, so it holds until the next layOut().
const TypedLineView::Option* TypedLineView::optionAt(QPointF position) const
{
    const int at = characterAt(position);
    for (const Option& option : m_options)
        if (at >= option.from && at < option.from + option.length)
            return &option;
    return nullptr;
}

void TypedLineView::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton)
        return;
    // mid() makes a copy, so the callback may show another line, which clears m_options.
    if (const Option* option = optionAt(event->position()); option && onOption)
        onOption(m_layout.text().mid(option->from, option->length));
    else if (onCaret)
        onCaret(characterAt(event->position()));
}

void TypedLineView::mouseMoveEvent(QMouseEvent* event)
{
    setCursor(optionAt(event->position()) ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

CommandLineView::CommandLineView(QWidget* window)
    : QWidget(window), m_place(new QWidget(window)), m_history(new QPlainTextEdit(this)),
      m_typed(new TypedLineView(this))
{
    QFont letters = QFontDatabase::systemFont(QFontDatabase::FixedFont); // reports stand in columns
    letters.setPointSizeF(font().pointSizeF());
    setFont(letters);
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Base);
    m_history->setReadOnly(true);
    m_history->setFocusPolicy(Qt::NoFocus); // the drawing has the keys; copying works by its menu
    m_history->setMaximumBlockCount(mostLines);
    m_history->setFrameStyle(QFrame::NoFrame);
    m_history->document()->setDocumentMargin(0);
    m_history->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_history->setMinimumHeight(1); // a long prompt takes its room
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(margin, margin / 2, 0, margin / 2);
    column->setSpacing(0);
    column->addWidget(m_history, 1);
    column->addWidget(m_typed);
    m_place->setFixedHeight(heightOf(usualLinesOf(*window), font()));
    m_place->installEventFilter(this);
    window->installEventFilter(this);
}

void CommandLineView::show(const ShownLine& line)
{
    // Comes first, as fit() reads the height that this sets.
    m_typed->show(line);
    // If nothing was said since the last call, the report stays, so a mere change of the typed
    // line doesn't close it.
    if (const Lines said = std::exchange(m_said, {}); said.all)
        m_report = said;
    if (line.isAnsweredInDrawing)
        m_report = {}; // it would lie over what has to be clicked
    fit();
}

bool CommandLineView::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == window() && event->type() == QEvent::Resize)
        m_place->setFixedHeight(heightOf(usualLinesOf(*window()), font()));
    if (watched == m_place && (event->type() == QEvent::Resize || event->type() == QEvent::Move))
        fit();
    return QWidget::eventFilter(watched, event);
}

void CommandLineView::fit()
{
    const int row = rowHeight(font()), typed = m_typed->height() / row;
    const int usualLines = usualLinesOf(*window());
    // With rows of 16 in a window 800 high, tall is 25. A report of 12 lines and one typed row
    // then makes 13 lines; a short one stays at the usual 5.
    const int tall = std::clamp(window()->height() / 2 / row, usualLines, tallLines);
    const int lines = m_isTall        ? tall
                      : showsReport() ? std::clamp(m_report.all + typed, usualLines, tall)
                                      : usualLines;
    const int height = heightOf(std::max(lines, typed), font());
    // bottom() is the last pixel inside, hence the 1. The lower edge stays where it is, so growth
    // goes upwards.
    const QRect wanted(m_place->x(), m_place->geometry().bottom() + 1 - height, m_place->width(), height);
    // Without this, each call would scroll to the end and take somebody away from what they read
    // further up.
    if (wanted == geometry())
        return;
    setGeometry(wanted);
    raise();
    m_history->verticalScrollBar()->setValue(m_history->verticalScrollBar()->maximum());
}

bool CommandLineView::showsReport() const
{
    // Empty lines don't count here, though they take room in fit(). Where 5 lines are usual, 9
    // lines with text open the report and 8 don't.
    return m_report.all - m_report.empty >
           usualLinesOf(*window()) + 3; // a few lines more aren't worth hiding the tabs
}

void CommandLineView::toggleHeight()
{
    // An open report counts as tall, so the first press closes it.
    setTall(!m_isTall && !showsReport());
}

void CommandLineView::setTall(bool isTall)
{
    m_isTall = isTall;
    m_report = {};
    fit();
}

void CommandLineView::putReportAway()
{
    m_report = {};
    fit();
}

void CommandLineView::append(const QString& line, Line kind)
{
    if (kind == Line::ToRead) {
        // Just counted here; the view grows at the next show(), when the lines said until then are
        // all there.
        ++m_said.all;
        m_said.empty += line.isEmpty();
    }
    if (QTextCursor selected = m_history->textCursor(); selected.hasSelection()) {
        selected.setKeepPositionOnInsert(true); // or what is marked up to the end would grow with each line
        m_history->setTextCursor(selected);
    }
    m_history->appendPlainText(line);
    m_history->verticalScrollBar()->setValue(m_history->verticalScrollBar()->maximum());
}

void CommandLineView::replaceHistory(const QStringList& lines)
{
    // Else the next show() would make a report of lines that are gone.
    m_said = {};
    putReportAway(); // it was another drawing's
    m_history->setPlainText(lines.join('\n'));
    m_history->verticalScrollBar()->setValue(m_history->verticalScrollBar()->maximum());
}
