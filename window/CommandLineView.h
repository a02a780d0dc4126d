// What was said, and below it the line that is typed. The core edits that line: this only shows it, and tells
// where somebody clicks. Where more has to be read than there is room for, it grows over the drawing, so that
// nothing moves.
#pragma once

#include <QPlainTextEdit>
#include <QTextLayout>
#include <QWidget>

#include <functional>

struct ShownLine {
    QString text;         // prompt and input
    int caret = 0;        // before this character
    int selectedTo = 0;   // from the caret
    int optionsFrom = -1; // the words in the prompt's brackets
    int optionsLength = 0;
    QString unfinished{}; // what an input method composes at the caret
    bool isAnsweredInDrawing = false;

    bool operator==(const ShownLine&) const = default;
};

class TypedLineView final : public QWidget
{
public:
    explicit TypedLineView(QWidget* parent);

    void show(const ShownLine& line);

    std::function<void(const QString& option)> onOption;
    std::function<void(int caret)> onCaret;

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    struct Option {
        int from, length;
    };
    void layOut();
    int characterAt(QPointF position) const;
    const Option* optionAt(QPointF position) const;

    ShownLine m_line;
    QTextLayout m_layout;
    std::vector<Option> m_options;
};

class CommandLineView final : public QWidget
{
public:
    explicit CommandLineView(QWidget* window);
    QWidget* place() const { return m_place; } // what the window's layout keeps free for it

    void show(const ShownLine& line); // the core waits
    enum class Line { ToRead, Echo }; // what a program answers to commands needs nobody's eyes
    void append(const QString& line, Line kind = Line::ToRead);
    void replaceHistory(const QStringList& lines);
    void toggleHeight(); // F2
    void setTall(bool isTall);
    void putReportAway();
    void reportIsRead() { m_said = {}; } // a script has gone on: only what it says last may cover the drawing

    TypedLineView& typed() { return *m_typed; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override; // it follows its place

private:
    void fit();
    bool showsReport() const;

    QWidget* m_place;
    QPlainTextEdit* m_history;
    TypedLineView* m_typed;
    bool m_isTall = false;
    struct Lines {
        int all = 0, empty = 0;
    };
    Lines m_said;   // since the core waited
    Lines m_report; // that came at once, and have to be seen together
};
