/*
 * Turns the members of a context into widgets and keeps the two in step. MemberFields::show makes
 * the widgets, hidden; refresh then asks the core which properties have a value now, shows those
 * and passes on the values that changed. Input goes the other way: a handler posts a task with
 * zr::callOnMainThread, and the task sets the property or invokes the method. The value remembered
 * in each Field links both directions: refresh leaves a widget alone while it is equal, and write
 * empties it so that the next refresh shows what the core really holds. Typed text is handed on
 * when its line loses the focus, so code that moves the focus also commits.
 */
#include "window/MemberFields.h"

#include "window/Canvas.h"
#include "window/ColourDialog.h"
#include "window/forms.h"
#include "window/icons.h"
#include "window/keys.h"
#include "window/text.h"

#include "input/text_editing.h"
#include "pal/tasks.h"
#include "panels/context_members.h"
#include "panels/property_preview.h"
#include "panels/value_types.h"
#include "panels/ZrDataItemHost.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QCoreApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QToolButton>

#include <algorithm>

namespace
{

constexpr int gap = 4;

ZrRxUnitTypeAttribute::UnitType unitOf(const ZrRxMember& member)
{
    const auto* const unit = member.attributes().get<ZrRxUnitTypeAttribute>();
    return unit ? unit->unit : ZrRxUnitTypeAttribute::None;
}

QString shownNumber(double value, ZrRxUnitTypeAttribute::UnitType unit)
{
    switch (unit) {
    case ZrRxUnitTypeAttribute::Distance: return shownLength(value);
    case ZrRxUnitTypeAttribute::Angle: return shown(directionAsTyped(value));
    // Six significant digits at most: 0.125 stays 0.125, and 1234567.0 becomes 1.23457e+06.
    default: return QString::number(value);
    }
}

QString shownText(const ZrRxValue& value, ZrRxUnitTypeAttribute::UnitType unit)
{
    const double* const number = value.get<double>();
    return number ? shownNumber(*number, unit) : shown(value.toString());
}

// Of the type that the value before had. False: it isn't one.
bool read(const QString& text, ZrRxUnitTypeAttribute::UnitType unit, ZrRxValue& value)
{
    // The value passed in decides how the text is read, so the caller fetches the present one
    // first. Empty text is refused, though value is overwritten even then: it must not be used
    // after false.
    if (!value.get<double>()) {
        value = typed(text);
        return !text.isEmpty();
    }
    const std::optional<double> number =
        unit == ZrRxUnitTypeAttribute::Angle ? angleIn(text) : lengthIn(text);
    if (number)
        value = *number;
    return number.has_value();
}

std::vector<ZrDiChoice> choicesOf(const ZrRxMember& member)
{
    // A list attached to the member wins over the enumeration of its type. With neither, the
    // result is empty, which makeColour relies on.
    if (const auto* const own = member.attributes().get<ZrDiChoicesAttribute>())
        return own->list();
    std::vector<ZrDiChoice> choices;
    const IZrRxEnumeration* const all = member.type().enumeration();
    for (int i = 0; all && i < all->count(); ++i)
        choices.push_back({all->getAt(i).localName(), all->getAt(i).value()});
    return choices;
}

// Choices of an enumeration are numbers, and so are those of its members.
int numberOf(const ZrRxValue& value)
{
    // Nothing at all gives -1, to tell it from 0, which toInt also gives for text that is no
    // number.
    return value.toString().empty() ? -1 : shown(value.toString()).toInt();
}

bool isChosen(const ZrRxValue& choice, const ZrRxValue& now)
{
    // One shared bit is enough: if now is 5, the choice 4 is chosen (4 & 5 = 4) and 2 is not (2 &
    // 5 = 0). A choice of 0 never is.
    if (now.type().attributes().get<ZrRxFlagsAttribute>())
        return numberOf(choice) & numberOf(now);
    return choice == now || (now.type().enumeration() && numberOf(choice) == numberOf(now));
}

// Takes the keys while something is typed into it; Enter and Escape give them back.
class ValueLine : public QLineEdit
{
public:
    explicit ValueLine(Canvas& canvas) : m_canvas(canvas)
    {
        // Only a click brings the keys here by itself; focusNextPrevChild sets the focus
        // explicitly, which works whatever the policy.
        setFocusPolicy(Qt::ClickFocus);
        setFixedWidth(fontMetrics().averageCharWidth() * 12);
    }
    // Both functions have to be set before the line can lose the focus: focusOutEvent calls one of
    // them without checking.
    std::function<void(const QString& text)> onTyped;
    std::function<void()> onLeft;

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        const int key = event->key();
        // With the mark gone, focusOutEvent takes the way of onLeft, and the old value is shown
        // again. Enter keeps the mark, so the same change of focus writes the text.
        if (key == Qt::Key_Escape)
            setModified(false);
        if (key == Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Enter)
            return m_canvas.setFocus();
        QLineEdit::keyPressEvent(event);
        if (event->isAccepted() || !shortcutOf(*event))
            return;
        m_canvas.setFocus(); // Ctrl+S saves from here, too, with what was typed
        // Sent only after the focus has moved: by then focusOutEvent has handed the text on.
        QCoreApplication::sendEvent(&m_canvas, event);
    }
    void mousePressEvent(QMouseEvent* event) override
    {
        // Qt gives the focus before it delivers the press, so hasFocus() would already be true
        // here. The flag of our own still tells the first click from later ones, which place the
        // cursor as usual.
        const bool wasFocused = std::exchange(m_isFocused, true);
        QLineEdit::mousePressEvent(event);
        if (!wasFocused)
            selectAll(); // a new value is typed in place of the old one
    }
    bool focusNextPrevChild(bool next) override // to the next value, else back to the drawing
    {
        // The parent is the box from withLabel and its parent is the panel, so the lines of the
        // other fields are found too.
        auto lines = parentWidget()->parentWidget()->findChildren<QLineEdit*>();
        lines.removeIf([](const QLineEdit* each) { return each->visibleRegion().isEmpty(); }); // also cut off
        // In reading order, by the corners of their boxes: (120, 0), (0, 30) and (0, 0) become (0,
        // 0), (120, 0), (0, 30).
        std::ranges::sort(lines, {}, [](const QLineEdit* each) {
            const QPoint corner = each->parentWidget()->pos();
            return std::pair(corner.y(), corner.x());
        });
        // Of three lines, the last gives 3 going on and the first gives -1 going back; both are
        // outside the list, so the drawing gets the keys.
        const qsizetype place = lines.indexOf(this) + (next ? 1 : -1);
        if (place >= 0 && place < lines.size())
            lines[place]->setFocus(Qt::TabFocusReason);
        else
            m_canvas.setFocus();
        return true;
    }
    void focusOutEvent(QFocusEvent* event) override
    {
        m_isFocused = false;
        QLineEdit::focusOutEvent(event);
        // Enter, Escape and Tab only move the focus; what was typed is written or dropped here.
        // The mark is cleared afterwards, or leaving the line again would write the same text
        // twice.
        isModified() ? onTyped(text()) : onLeft();
        setModified(false);
    }

private:
    Canvas& m_canvas;
    bool m_isFocused = false;
};

// What there is to choose may be something else each time.
class List : public QComboBox
{
public:
    // Only a reference is kept, so the member has to outlive the list.
    explicit List(const ZrRxMember& member) : m_member(member)
    {
        setFocusPolicy(Qt::NoFocus);
        constexpr int letters = 16; // whatever there is to choose: what stands behind it keeps its place
        setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
        setMinimumContentsLength(letters);
        fill();
    }
    void show(const ZrRxValue& now)
    {
        // Kept before anything else, because fill and mark both choose the row from it, also later
        // when the list opens.
        m_now = now;
        if (choicesOf(m_member) != m_choices)
            fill();
        mark();
    }
    std::function<void()> onClosed;
    // Rows and m_choices match one to one, as fill makes them together. The place has to be a
    // valid row: -1 isn't allowed.
    const ZrRxValue& value(int place) const { return m_choices[static_cast<std::size_t>(place)].value; }

protected:
    void showPopup() override
    {
        fill();
        int widest = 0; // all words are seen
        for (int i = 0; i < count(); ++i)
            widest = std::max(widest, fontMetrics().horizontalAdvance(itemText(i)));
        // Words 90 pixels wide and letters of 7 on average give 90 + 12 * 7 = 174, which leaves
        // room beside the text for the picture.
        view()->setMinimumWidth(widest + fontMetrics().averageCharWidth() * 12);
        QComboBox::showPopup();
    }
    void hidePopup() override
    {
        QComboBox::hidePopup();
        if (onClosed)
            onClosed();
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); } // nobody has opened the list

private:
    void fill()
    {
        m_choices = choicesOf(m_member);
        clear();
        for (const ZrDiChoice& choice : m_choices)
            addItem(iconOf(choice.picture), shown(choice.text));
        // Needed after filling: a combo box that was empty selects its first item by itself, which
        // would look like the value.
        mark();
    }
    void mark()
    {
        // The first match counts, so of several bits that are set only one is shown. Without a
        // match the index is -1 and the box stays blank.
        const auto found = std::ranges::find_if(
            m_choices, [&](const ZrDiChoice& each) { return isChosen(each.value, m_now); });
        setCurrentIndex(found == m_choices.end() ? -1 : static_cast<int>(found - m_choices.begin()));
    }

    const ZrRxMember& m_member;
    std::vector<ZrDiChoice> m_choices;
    ZrRxValue m_now;
};

} // namespace

MemberFields::MemberFields(QWidget& parent, Canvas& canvas) : m_parent(parent), m_canvas(canvas) {}

void MemberFields::show(ZrDiContext* context)
{
    // The same context keeps its widgets, and with them whatever is being typed.
    if (context == m_context)
        return;
    m_context = context;
    giveKeysBack();
    for (const Field& field : m_fields) {
        field.widget->hide(); // it may stay for a while
        field.widget->deleteLater();
    }
    // The functions in the fields hold bare pointers to the widgets, so they go before the event
    // loop deletes those.
    m_fields.clear();
    if (!context)
        return;
    std::vector<std::pair<float, const ZrRxMember*>> ranked;
    const auto members = ZrRxMemberQueryEngine::theEngine()->newMemberIterator(context);
    // Members without a placement are left out. seen() counts on this: it uses the attribute
    // without checking for null.
    for (; !members->done(); members->next())
        if (const auto* const place = members->current()->attributes().get<ZrRxUiPlacementAttribute>())
            ranked.emplace_back(place->weight, members->current());
    // Lighter ones come first, and equal weights keep the order of the iterator: 2, 1, 2 becomes
    // 1, then the first 2, then the second.
    std::ranges::stable_sort(ranked, {}, &std::pair<float, const ZrRxMember*>::first);
    for (const auto& [rank, member] : ranked)
        m_fields.push_back(makeField(*member));
    // Hidden explicitly, or showing the parent would bring them up before refresh has asked
    // whether they have a value.
    for (const Field& field : m_fields)
        field.widget->hide();
}

bool MemberFields::refresh()
{
    bool areSame = true;
    for (Field& field : m_fields) {
        ZrRxValue value;
        const auto* const property = ZrRxProperty::cast(field.member);
        const bool isThere = !property || property->getValue(m_context, value) == Zorv::eOk;
        // Has to be read before setVisible changes it. A hidden widget whose value is there gives
        // true != true, so something has changed; hidden and still not there gives true != false,
        // the same as before.
        areSame &= field.widget->isHidden() != isThere;
        field.widget->setVisible(isThere);
        // What isn't a property is taken for a method. Its button always stays visible and is only
        // enabled or disabled.
        if (!property)
            field.widget->setEnabled(
                static_cast<const ZrRxMethod*>(field.member)->isExecutable(m_context, value) == Zorv::eOk);
        else if (isThere && !(value == field.shown)) {
            field.shown = value;
            field.show(value);
        }
    }
    return !areSame;
}

void MemberFields::renewChoices()
{
    // An emptied value differs from what the core returns, so refresh calls show again, and a list
    // then compares its choices anew.
    for (Field& field : m_fields)
        field.shown = {};
}

std::vector<QWidget*> MemberFields::seen(bool areEndings) const
{
    std::vector<QWidget*> seen;
    for (const Field& field : m_fields) {
        const auto* const place = field.member->attributes().get<ZrRxUiPlacementAttribute>();
        if (!field.widget->isHidden() && (place->category == endingCategory) == areEndings)
            seen.push_back(field.widget);
    }
    return seen;
}

std::vector<QWidget*> MemberFields::widgets() const
{
    return seen(false);
}

std::vector<QWidget*> MemberFields::endings() const
{
    return seen(true);
}

// Handlers run while the core works, too: it changes the value when it waits again.
void MemberFields::write(const ZrRxProperty& property, const ZrRxValue& value)
{
    for (Field& field : m_fields) // the core may refuse it: then the old value has to be shown once more
        if (field.member == &property)
            field.shown = {};
    // The context is copied now, since show() may have put another into m_context before the task
    // runs. The property is only referred to and has to live until then.
    zr::callOnMainThread([this, context = m_context, &property, value] { setNow(property, context, value); });
}

void MemberFields::setNow(const ZrRxProperty& property, ZrDiContext* context, const ZrRxValue& value)
{
    // The result isn't looked at: a refusal shows when the value is read again.
    property.setValue(context, value);
    if (getSysVarInt(L"CMDACTIVE") != 0 && !TextEditingScope::isActive())
        m_canvas.showDragAnew(); // the command that runs draws with it
}

QWidget* MemberFields::withLabel(const ZrRxMember& member, QWidget* editor)
{
    auto* const both = new QWidget(&m_parent);
    auto* const row = new QHBoxLayout(both);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(gap);
    row->addWidget(new QLabel(shown(member.localName()), both));
    // The layout makes the editor a child of the box, so deleting the box deletes the label and
    // the editor with it.
    row->addWidget(editor);
    return both;
}

MemberFields::Field MemberFields::makeField(const ZrRxMember& member)
{
    const auto* const property = ZrRxProperty::cast(&member);
    if (!property)
        return makeButton(member);
    const ZrRxValueType& type = member.type();
    // The order of these tests matters. Flags without a list of their own become switches before
    // the test for enumerations can claim them; colours come before lists because they may carry a
    // choice too; a bool with choices becomes a list, not a switch.
    if (type.attributes().get<ZrRxFlagsAttribute>() && !member.attributes().get<ZrDiChoicesAttribute>())
        return makeSwitches(*property);
    if (&type == ZrRxValueType::Desc<ZrCmColor>::value())
        return makeColour(*property);
    if (type.enumeration() || member.attributes().get<ZrDiChoicesAttribute>())
        return makeList(*property);
    if (&type == ZrRxValueType::Desc<bool>::value())
        return makeSwitch(*property);
    return makeLine(*property);
}

void MemberFields::giveKeysBack()
{
    // Only when the focus is in here: otherwise the keys would be taken from another part of the
    // window, such as the command line.
    if (m_parent.isAncestorOf(m_parent.window()->focusWidget()))
        m_canvas.setFocus();
}

// What is being typed beside it comes first, as with Enter.
QToolButton* MemberFields::newButton(const ZrString& text, QWidget* parent)
{
    auto* const button = new QToolButton(parent);
    button->setText(shown(text));
    button->setFocusPolicy(Qt::NoFocus);
    // A button without focus policy leaves the focus in the line, so nothing would be committed.
    // pressed comes before clicked, so the text is handed on ahead of the button's own action.
    connect(button, &QToolButton::pressed, this, &MemberFields::giveKeysBack);
    return button;
}

MemberFields::Field MemberFields::makeButton(const ZrRxMember& method)
{
    QToolButton* const button = newButton(method.localName(), &m_parent);
    connect(button, &QToolButton::clicked, this, [this, &method] {
        zr::callOnMainThread([context = m_context, &method] {
            ZrRxValue nothing;
            static_cast<const ZrRxMethod&>(method).invoke(context, nothing);
        });
    });
    return {&method, button, {}};
}

MemberFields::Field MemberFields::makeSwitch(const ZrRxProperty& property)
{
    QToolButton* const button = newButton(property.localName(), &m_parent);
    button->setCheckable(true);
    // clicked comes from the user and not from setChecked, so showing a value doesn't write it
    // back.
    connect(button, &QToolButton::clicked, this, [=, this, &property](bool isOn) { write(property, isOn); });
    return {&property, button, [=](const ZrRxValue& value) { button->setChecked(*value.get<bool>()); }};
}

// One for each bit.
MemberFields::Field MemberFields::makeSwitches(const ZrRxProperty& bits)
{
    auto* const all = new QWidget(&m_parent);
    auto* const row = new QHBoxLayout(all);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    std::vector<std::pair<int, QToolButton*>> buttons;
    for (const ZrDiChoice& choice : choicesOf(bits)) {
        QToolButton* const button = newButton(choice.text, all);
        button->setCheckable(true);
        row->addWidget(button);
        buttons.emplace_back(numberOf(choice.value), button);
    }
    // A loop of its own, because each handler copies the whole list of buttons, which has to be
    // complete by then.
    for (const auto& [bit, button] : buttons)
        connect(button, &QToolButton::clicked, this, [=, this, &bits] {
            // The bits are collected anew from the buttons: with 1 and 4 pressed and 2 not, 5 is
            // written.
            int wanted = 0;
            for (const auto& [each, its] : buttons)
                wanted |= its->isChecked() ? each : 0;
            write(bits, wanted);
        });
    return {&bits, all, [=](const ZrRxValue& value) {
                for (const auto& [bit, button] : buttons)
                    button->setChecked(numberOf(value) & bit);
            }};
}

MemberFields::Field MemberFields::makeList(const ZrRxProperty& property)
{
    auto* const list = new List(property);
    // activated is sent for the user's choice only; filling and marking the list don't write
    // anything.
    connect(list, &QComboBox::activated, this,
            [=, this, &property](int chosen) { write(property, list->value(chosen)); });
    connect(list, &QComboBox::highlighted, this, [=, this, &property](int pointedAt) {
        // The value is copied here and not looked up in the task, as the list may have been filled
        // anew by then.
        zr::callOnMainThread([context = m_context, value = list->value(pointedAt), &property] {
            previewProperty(context, property, value);
        });
    });
    // Closing without a choice also ends the preview, so the drawing doesn't keep a value that was
    // merely pointed at.
    list->onClosed = [] { zr::callOnMainThread(endPropertyPreview); };
    return {&property, withLabel(property, list), [=](const ZrRxValue& value) { list->show(value); }};
}

MemberFields::Field MemberFields::makeColour(const ZrRxProperty& property)
{
    QToolButton* const button = newButton(property.localName(), &m_parent);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setMinimumWidth(m_parent.fontMetrics().averageCharWidth() * 10);
    connect(button, &QToolButton::clicked, this, [this, &property] {
        zr::callOnMainThread([this, context = m_context, &property] {
            ZrRxValue now;
            if (property.getValue(context, now) != Zorv::eOk)
                return;
            const std::vector<ZrDiChoice> none = choicesOf(property); // at the most one
            // A property with a choice of its own offers that one by its text instead of the
            // colour by layer; without one it is the other way round.
            const OfferedColours offered{.byLayer = none.empty(),
                                         .others = true,
                                         .none = none.empty() ? QString() : shown(none.front().text)};
            // Cancelling gives nothing, and nothing is written. This is already a task on the main
            // thread, so setNow is called directly.
            if (const auto chosen = chooseColour(*now.get<ZrCmColor>(), offered, *m_parent.window()))
                setNow(property, context, *chosen);
        });
    });
    return {&property, withLabel(property, button), [=](const ZrRxValue& value) {
                const auto& colour = *value.get<ZrCmColor>();
                button->setIcon(swatchOf(colour));
                const auto& texts = ZrDataItemHost::GetDataItemHost()->getFormatterHost();
                button->setText(colour.isNone() ? QString() : shown(texts.getColorText(colour)));
            }};
}

MemberFields::Field MemberFields::makeLine(const ZrRxProperty& property)
{
    auto* const line = new ValueLine(m_canvas);
    const auto unit = unitOf(property);
    // The line may have been deleted before the task runs, which QPointer tells. While it has the
    // focus its text stays untouched, so a refresh doesn't overwrite what is being typed.
    const auto showNow = [this, line = QPointer(line), unit, &property] {
        ZrRxValue now;
        if (line && !line->hasFocus() && property.getValue(m_context, now) == Zorv::eOk)
            line->setText(shownText(now, unit));
    };
    // Catches up with a value that came while the line had the focus: refresh has already noted it
    // as shown and wouldn't offer it again.
    line->onLeft = [showNow] { zr::callOnMainThread(showNow); };
    line->onTyped = [this, showNow, unit, &property](const QString& text) {
        zr::callOnMainThread([this, context = m_context, showNow, unit, &property, text] {
            ZrRxValue value;
            // The present value is fetched for its type, which read needs. If a length is typed
            // that can't be read, nothing is set and showNow puts the old text back.
            if (property.getValue(context, value) == Zorv::eOk && read(text, unit, value))
                setNow(property, context, value);
            showNow(); // also where it was refused
        });
    };
    // The value handed over is ignored, since showNow reads the property itself.
    return {&property, withLabel(property, line), [showNow](const ZrRxValue&) { showNow(); }};
}
