// What stands in place of a drawing while none is open. Nobody reads commands then; the few that can be done
// are steps here, and their names are typed as always.
#pragma once

#include "runtime/ZrString.h"
#include "window/RecentDrawings.h"

#include <QWidget>

using StepWithoutDrawing = void (*)();
StepWithoutDrawing stepWithoutDrawing(const ZrString& command); // null: it needs a drawing

class StartPage final : public QWidget
{
public:
    StartPage(WhenCoreWaits whenCoreWaits, QWidget* window);

    const QString& typedName() const { return m_typed; }
    void stay() { m_isLeaving = false; } // no drawing has come
    QString takeLine();                  // typed ahead for a dialog, up to Enter

    std::function<void()> onTyped;
    std::function<void(const QString& line)> onSaid;  // what becomes of it
    std::function<void(const QString& keys)> onAhead; // typed for the drawing that was coming

protected:
    bool eventFilter(QObject* watched, QEvent* event) override; // names are typed whoever has the focus
    void keyPressEvent(QKeyEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    bool takesKey(const QKeyEvent& key);
    void runTyped();
    void leave(StepWithoutDrawing step);

    WhenCoreWaits m_whenCoreWaits;
    QString m_typed;
    bool m_isLeaving = false;
};
