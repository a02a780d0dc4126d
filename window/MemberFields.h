// What a context of the core lets people change, as something to click or to type into for each member.
#pragma once

#include "runtime/ZrRxValue.h"

#include <QObject>

#include <functional>
#include <vector>

class Canvas;
class QToolButton;
class QWidget;
class ZrDiContext;
class ZrRxMember;
class ZrRxProperty;

class MemberFields : public QObject
{
public:
    MemberFields(QWidget& parent, Canvas& canvas); // which gets the keys back

    void show(ZrDiContext* context);       // null: nothing
    bool refresh();                        // true: others are seen than before
    void giveKeysBack();                   // what is being typed counts, as with Enter
    void renewChoices();                   // at the next refresh: their pictures may be others now
    std::vector<QWidget*> widgets() const; // that are seen, in order
    std::vector<QWidget*> endings() const; // those that end what the context is for

private:
    struct Field {
        const ZrRxMember* member;
        QWidget* widget;
        std::function<void(const ZrRxValue& value)> show; // empty: a button
        ZrRxValue shown = {};
    };

    Field makeField(const ZrRxMember& member);
    QToolButton* newButton(const ZrString& text, QWidget* parent);
    Field makeButton(const ZrRxMember& method);
    Field makeSwitch(const ZrRxProperty& property);
    Field makeSwitches(const ZrRxProperty& bits);
    Field makeList(const ZrRxProperty& property);
    Field makeColour(const ZrRxProperty& property);
    Field makeLine(const ZrRxProperty& property);
    std::vector<QWidget*> seen(bool areEndings) const;
    QWidget* withLabel(const ZrRxMember& member, QWidget* editor);
    void write(const ZrRxProperty& property, const ZrRxValue& value);
    void setNow(const ZrRxProperty& property, ZrDiContext* context, const ZrRxValue& value);

    QWidget& m_parent;
    Canvas& m_canvas;
    ZrDiContext* m_context = nullptr;
    std::vector<Field> m_fields;
};
