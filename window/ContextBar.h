// Over the upper edge of the drawing while a hatch is made or a text is written: how it shall look. What can
// be chosen is told by the members of the core's active context.
#pragma once

#include "runtime/ZrRxValue.h"

#include <QScrollArea>

#include <functional>
#include <vector>

class Canvas;
class ZrDiContext;
class ZrRxMember;
class ZrRxProperty;

class ContextBar final : public QScrollArea
{
public:
    ContextBar(QWidget* window, Canvas& canvas); // which it lies over, and which gets the keys back

    void refresh(); // the core waits
    void arrange(); // the drawing has another size

private:
    struct Field {
        const ZrRxMember* member;
        QWidget* widget;
        std::function<void(const ZrRxValue& value)> show; // empty: a button
        ZrRxValue shown = {};
    };

    void fill();
    Field makeField(const ZrRxMember& member);
    Field makeButton(const ZrRxMember& method);
    Field makeSwitch(const ZrRxProperty& property);
    Field makeSwitches(const ZrRxProperty& bits);
    Field makeList(const ZrRxProperty& property);
    Field makeColour(const ZrRxProperty& property);
    Field makeLine(const ZrRxProperty& property);
    QWidget* withLabel(const ZrRxMember& member, QWidget* editor);
    void write(const ZrRxProperty& property, const ZrRxValue& value);

    Canvas& m_canvas;
    QWidget* m_inside;
    ZrDiContext* m_context = nullptr;
    std::vector<Field> m_fields;
};
