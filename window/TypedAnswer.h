// What is typed at a question.
#pragma once

#include <QObject>
#include <QString>

class QMessageBox;
class QPushButton;

// Letters choose a button and Enter presses it, as at the prompt. Whoever types the next command ahead
// doesn't mean the question: then the usual answer stays.
class TypedAnswer final : public QObject
{
public:
    explicit TypedAnswer(QMessageBox& box);

private:
    bool eventFilter(QObject* box, QEvent* event) override;
    QPushButton* meant() const;

    QMessageBox& m_box;
    QPushButton* m_usual = nullptr; // as soon as something is typed
    QString m_typed;
};
