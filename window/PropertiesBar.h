// Beside the tabs of the drawings: layer, colour and lines of what is picked, or of new objects.
#pragma once

#include "window/MemberFields.h"

#include "panels/ZrDiContext.h"

#include <QWidget>

class QHBoxLayout;

class PropertiesBar final : public QWidget, public ZrDiContextReactor
{
public:
    PropertiesBar(QWidget* window, Canvas& canvas); // which gets the keys back
    ~PropertiesBar() override;

    void refresh(bool hasDrawing); // the core waits

private:
    void contextChanged(ZrDiContext&) override { m_isOld = true; }

    QWidget* m_inside; // as wide as it needs to be: a narrow window cuts it off
    MemberFields m_fields;
    QHBoxLayout* m_row;
    ZrDiContext* m_context = nullptr; // null: the core doesn't run yet
    bool m_isOld = true;              // many objects may be picked: they are asked when something has changed
};
