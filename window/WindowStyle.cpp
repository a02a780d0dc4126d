#include "window/WindowStyle.h"

#include "window/forms.h"
#include "window/TypedAnswer.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QMessageBox>
#include <QPainter>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOptionMenuItem>
#include <QVBoxLayout>

namespace
{
constexpr int rowsOfLists = 25;

QColor pale(QColor color, double strength)
{
    color.setAlphaF(strength);
    return color;
}

// A screen that is low, or much enlarged, shows it in parts.
void fitToScreen(QDialog& dialog)
{
    constexpr QSize frame(16, 40);
    const QSize room = dialog.screen()->availableSize() - frame, wanted = dialog.sizeHint();
    QLayout* const layout = dialog.layout();
    if (!layout || layout->totalMinimumSize().boundedTo(room) == layout->totalMinimumSize())
        return; // its lists may be shorter
    auto* const parts = new QScrollArea(&dialog);
    auto* const all = new QWidget;
    layout->setSizeConstraint(QLayout::SetDefaultConstraint);
    all->setLayout(layout);
    parts->setFrameShape(QFrame::NoFrame);
    parts->setWidgetResizable(true);
    parts->setWidget(all);
    auto* const only = new QVBoxLayout(&dialog);
    only->setContentsMargins(0, 0, 0, 0);
    only->addWidget(parts);
    if (auto* const buttons = dialog.findChild<QDialogButtonBox*>()) { // always seen
        layout->removeWidget(buttons);
        auto* const row = new QHBoxLayout;
        row->setContentsMargins(layout->contentsMargins());
        row->addWidget(buttons);
        only->addLayout(row);
    }
    const int bar = parts->verticalScrollBar()->sizeHint().width();
    dialog.setMinimumSize((wanted + QSize(bar, bar)).boundedTo(room));
}

} // namespace

void WindowStyle::polish(QWidget* widget)
{
    QProxyStyle::polish(widget);
    if (auto* const list = qobject_cast<QComboBox*>(widget)) {
        list->setMaxVisibleItems(rowsOfLists);
        list->view()->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    }
    if (auto* const dialog = qobject_cast<QDialog*>(widget)) {
        giveKeys(*dialog);
        if (auto* const question = qobject_cast<QMessageBox*>(dialog)) // it sizes itself by its text
            new TypedAnswer(*question);                                // which belongs to it
        else
            fitToScreen(*dialog);
    }
}

// What stands on the right of a menu is only a hint, and paler than the words.
void WindowStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const
{
    const auto* const item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    const qsizetype tab = element == CE_MenuItem && item ? item->text.indexOf('\t') : -1;
    if (tab < 0)
        return QProxyStyle::drawControl(element, option, painter, widget);
    QStyleOptionMenuItem words = *item;
    words.text.truncate(tab);
    QProxyStyle::drawControl(element, &words, painter, widget);
    constexpr int margin = 12;
    constexpr double strength = 0.55;
    const bool isChosen = item->state & State_Selected && item->state & State_Enabled;
    painter->save();
    painter->setPen(pale(item->palette.color(isChosen ? QPalette::HighlightedText : QPalette::Text),
                         isChosen ? 1 - (1 - strength) / 2 : strength));
    painter->drawText(item->rect.adjusted(margin, 0, -margin, 0), Qt::AlignRight | Qt::AlignVCenter,
                      item->text.mid(tab + 1));
    painter->restore();
}

// On dark desktops menus would run into the drawing, and empty boxes into their dialog.
void WindowStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                const QWidget* widget) const
{
    QProxyStyle::drawPrimitive(element, option, painter, widget);
    if (element != PE_PanelMenu && element != PE_IndicatorCheckBox)
        return;
    constexpr double strength = 0.3;
    painter->setPen(pale(option->palette.color(QPalette::Text), strength));
    painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
}

// The toolkit has pictures for some buttons only, and the others would look as if they counted less. Lists of
// hundreds of layers would hide the whole window: they open below their field, and scroll.
int WindowStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                           QStyleHintReturn* answer) const
{
    const auto* const list = hint == SH_ComboBox_Popup ? qobject_cast<const QComboBox*>(widget) : nullptr;
    if (list && list->count() > rowsOfLists)
        return 0;
    return hint == SH_DialogButtonBox_ButtonsHaveIcons ? 0
                                                       : QProxyStyle::styleHint(hint, option, widget, answer);
}
