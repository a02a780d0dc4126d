// ATTEDIT: changes texts of references in the drawing, one after the other, or a word in all of them.
#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/attribute_dialogs.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/dynamic_blocks.h"
#include "database/meant_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "properties/layer_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "regeneration/highlight.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selected/locked_layers.h"
#include "selection/pick_first.h"
#include "selection/text_boxes.h"
#include "selection/ZrEidSelHandler.h"
#include "text/paragraph_questions.h"
#include "throat/Command.h"
#include "transients/x_markers.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"
#include "window/view_change.h"
#include "window/view_extents.h"

namespace
{
struct Place {
    ZrDbObjectId reference, attribute;
};

using Change = std::function<void(ZrDbAttribute&)>;

bool change(const Place& place, const Change& to)
{
    const ZrDbObjectPointer<ZrDbAttribute> attribute(place.attribute, ZrDb::kForWrite);
    if (attribute)
        to(*attribute);
    return attribute.object();
}

bool hasParagraphs(const Place& place)
{
    const ZrDbObjectPointer<ZrDbAttribute> attribute(place.attribute);
    return attribute && attribute->isMTextAttribute();
}

bool isLocked(ZrDbObjectId entity)
{
    const ZrDbObjectPointer<ZrDbEntity> object(entity);
    return object && isOnLockedLayer(*object);
}

// Every place where it stands; none inside another.
ZrString replaced(const ZrString& text, const ZrString& from, const ZrString& to)
{
    ZrString result;
    std::size_t start = 0;
    for (std::size_t found; (found = text.find(from, start)) != ZrString::npos; start = found + from.size())
        result += text.substr(start, found - start) + to;
    return result + text.substr(start);
}

// ---- Which texts

class AttributeSearch;
bool findsAny(AttributeSearch search);

class AttributeSearch
{
public:
    bool ask() // false: cancelled
    {
        if (!askText(Message::AskBlocksToEdit, m_block, {.byDefault = L"*", .kind = TextKind::Name})
                 .isGiven())
            return false;
        m_block = meantNames(m_block, namedIn(curDwg->tableId(SymbolKind::Block)));
        return ask(Message::AskTagsToEdit, &AttributeSearch::m_tag, TextKind::Name) &&
               ask(Message::AskValuesToEdit, &AttributeSearch::m_value, TextKind::Line);
    }

    // A click on one of the texts means that one alone.
    void lookInto(ZrDbObjectId id, const ZrGePoint3d* click = nullptr)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            return;
        const ZrDbAttribute* const clicked = click ? attributeAt(*reference, *click) : nullptr;
        for (const ZrDbAttribute* const attribute : meantIn(*reference))
            if (!clicked || attribute == clicked)
                isLocked(attribute->objectId()) ? void(++locked)
                                                : found.push_back({id, attribute->objectId()});
    }

    std::vector<Place> found;
    int locked = 0;

private:
    std::vector<const ZrDbAttribute*> meantIn(const ZrDbBlockReference& reference) const
    {
        std::vector<const ZrDbAttribute*> meant;
        if (wcmatch(ZrDbBlockRepresentation::nameOf(reference.blockTableRecord()), m_block, true))
            for (int i = 0; i < reference.numAttributes(); ++i)
                if (const ZrDbAttribute* const attribute = reference.attributeAt(i);
                    attribute && wcmatch(attribute->tag(), m_tag, true) &&
                    wcmatch(attribute->plainText(), m_value, false))
                    meant.push_back(attribute);
        return meant;
    }

    // "Really?" and "Smith, Ann" are patterns only where no text says just that.
    bool ask(unsigned question, ZrString AttributeSearch::*pattern, TextKind kind)
    {
        ZrString typed;
        if (!askText(question, typed, {.byDefault = L"*", .kind = kind}).isGiven())
            return false;
        this->*pattern = meantNames(typed, [&](const ZrString& text) {
            AttributeSearch exact = *this;
            exact.*pattern = EscapeSpecialChars(text);
            return findsAny(exact);
        });
        return true;
    }

    ZrString m_block, m_tag = L"*", m_value = L"*";
};

void searchSelection(AttributeSearch& search)
{
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace) < 1) // the texts will be marked
        return;
    const SSet& selected = documentSelections()->previous;
    const std::vector<PickedPlace> clicks = placesOf(selected);
    for (const ent_id& each : selected) {
        const auto click = std::ranges::find(clicks, each.entity, &PickedPlace::entity);
        search.lookInto(each.entity, click == clicks.end() ? nullptr : &click->point);
    }
}

void searchDrawing(AttributeSearch& search)
{
    for (const ZrDbObjectId space : {curDwg->modelSpaceId(), curDwg->paperSpaceId()}) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(space); walk.currentStub(); walk.nextStub())
            search.lookInto(walk.currentStub());
    }
}

bool findsAny(AttributeSearch search)
{
    searchDrawing(search);
    return !search.found.empty() || search.locked > 0;
}

// ---- What happens to them

// A line, or several for texts with paragraphs. False: cancelled.
bool askNewText(unsigned question, bool hasParagraphs, ZrString& text)
{
    return !askText(question, text).isCancelled() && (!hasParagraphs || askFurtherParagraphs(text));
}

std::unique_ptr<ZrDbField> fieldOf(const ZrDbAttribute& text)
{
    ZrDbField* field = nullptr;
    if (ZrDbField::getField(&text, L"TEXT", field) != Zorv::eOk)
        return nullptr;
    std::unique_ptr<ZrDbField> copy(ZrDbField::cast(field->clone()));
    field->close();
    return copy;
}

int countFields(const ZrDbAttribute& text)
{
    const std::unique_ptr<ZrDbField> field = fieldOf(text);
    return field ? field->childCount() : 0;
}

// Symbols whose texts repeat each other name the definitions.
ZrDbObjectId inSymbolOf(const ZrDbAttribute& text, ZrDbObjectId shown)
{
    const ZrDbObjectPointer<ZrDbAttributeDefinition> definition(shown);
    const ZrDbObjectPointer<ZrDbBlockReference> reference(text.ownerId());
    for (int i = 0; definition && reference && i < reference->numAttributes(); ++i)
        if (const ZrDbAttribute* const each = reference->attributeAt(i);
            each && each->tag().equalsNoCase(definition->tag()))
            return each->objectId();
    return shown;
}

bool showsOneOf(const ZrDbField& field, const ZrDbAttribute& text, const std::set<ZrDbObjectId>& texts)
{
    return std::ranges::any_of(field.objects(),
                               [&](ZrDbObjectId each) { return texts.contains(inSymbolOf(text, each)); });
}

// While words are replaced, one letter stands for each field that goes on following.
class KeptFields
{
public:
    KeptFields(ZrString& text, const ZrDbField& field, int flag,
               const std::function<bool(const ZrDbField::Span&)>& stays)
    {
        for (int i = field.childCount(); i-- > 0;) {
            const ZrDbField::Span span = field.childSpan(i, flag);
            if (!stays(span))
                continue;
            m_codes.push_back(field.childCode(i));
            text = text.substr(0, span.from) + standIn + text.substr(span.to);
        }
    }
    ZrString typed(const ZrString& text)
    {
        ZrString result;
        for (const wchar_t letter : text)
            if (letter != standIn || m_codes.empty()) {
                result += letter;
            } else {
                result += m_codes.back();
                m_codes.pop_back();
            }
        return result;
    }

    static constexpr wchar_t standIn = 0xF8FF; // no font has it

private:
    std::vector<ZrString> m_codes; // the last one first
};

// Also in part, as "Rev 5" where a field shows the 5.
bool standsAcross(const ZrString& text, const ZrString& word, const ZrDbField::Span& span)
{
    for (std::size_t at = text.find(word); at != ZrString::npos && at < span.to; at = text.find(word, at + 1))
        if (at + word.size() > span.from)
            return true;
    return false;
}

// Fields beside that word go on following. Those of `followsChanged` do so whatever they show: it changes
// where it comes from. False: the word doesn't stand there.
bool replaceIn(ZrDbAttribute& attribute, const ZrString& from, const ZrString& to, bool followsChanged)
{
    const std::unique_ptr<ZrDbMText> paragraphs = attribute.getMTextAttribute();
    const std::unique_ptr<ZrDbField> field = fieldOf(attribute);
    ZrString text = paragraphs ? paragraphs->contents() : attribute.textString();
    const int flag = paragraphs ? ZrDbField::kParagraphText : ZrDbField::kEvaluatedText;
    const auto stays = [&, before = text](const ZrDbField::Span& span) {
        return followsChanged || from.empty() || !standsAcross(before, from, span);
    };
    std::optional<KeptFields> kept;
    if (field && field->getFieldCode(flag) == text)
        kept.emplace(text, *field, flag, stays);
    if (from.empty()) {
        if (!followsChanged || text[0] != KeptFields::standIn)
            text = to + text;
    } else if (paragraphs) { // their codes stay
        paragraphs->setContents(text);
        if (!replaceStringInMText(paragraphs.get(), from, to))
            return false;
        text = paragraphs->contents();
    } else if (text.find(from) == ZrString::npos) {
        return false;
    } else {
        text = replaced(text, from, to);
    }
    return (kept ? zrdbWriteText(&attribute, kept->typed(text)) : zrdbWriteEditedText(&attribute, text)) ==
           Zorv::eOk;
}

bool askReplacement(ZrString& from, ZrString& to) // false: cancelled, or nothing would change
{
    return !askText(Message::AskOldText, from).isCancelled() &&
           !askText(Message::AskNewText, to).isCancelled() && !(from.empty() && to.empty());
}

void replaceInAll(const std::vector<Place>& places)
{
    ZrString from, to;
    if (!askReplacement(from, to))
        return;
    std::set<ZrDbObjectId> changed;
    for (const Place& place : places)
        changed.insert(place.attribute);
    bool isReplaced = false;
    int lostFields = 0;
    const auto replace = [&](bool followsChanged) {
        for (const Place& place : places)
            change(place, [&](ZrDbAttribute& text) {
                const std::unique_ptr<ZrDbField> field = fieldOf(text);
                if ((field && showsOneOf(*field, text, changed)) != followsChanged)
                    return;
                isReplaced |= replaceIn(text, from, to, followsChanged);
                lostFields += (field ? field->childCount() : 0) - countFields(text);
            });
    };
    replace(true); // first, while they show what the others say
    replace(false);
    if (lostFields > 0)
        sayLoss(Message::ChangedFieldsAreTexts, lostFields);
    if (!isReplaced)
        say(Message::NoTextHasThat, from);
}

// The view goes to a symbol that lies outside of it.
void lookAt(ZrDbObjectId reference)
{
    SSet symbol;
    symbol.add(reference);
    const std::optional<DisplayRect> area = boxInView(extentsOf(symbol));
    if (!area || isInWindow(*area))
        return;
    ViewChange change;
    change.view.centre = area->centre();
    change.show();
}

// The text that is being changed stands out, or the whole symbol where the text is hidden, with a cross as
// large as its letters where it begins.
class Marked
{
public:
    explicit Marked(const Place& place)
    {
        constexpr double leastCross = 0.015; // of the window: letters may be too small to see
        const ZrDbObjectPointer<ZrDbAttribute> text(place.attribute);
        m_path.objectIds() = {place.reference};
        if (text && !text->isInvisible())
            m_path.objectIds().append(place.attribute);
        highlightPath(m_path, true);
        if (text)
            m_cross.emplace(text->position(), white,
                            std::max(text->height() / 2 / GetCurVP()->settings().view.height, leastCross));
    }
    ~Marked() { highlightPath(m_path, false); }
    Marked(const Marked&) = delete;
    Marked& operator=(const Marked&) = delete;

private:
    static constexpr unsigned short white = 7;
    ZrDbFullSubentPath m_path;
    std::optional<XmarkId> m_cross;
};

class OneText
{
public:
    explicit OneText(const Place& place) : m_place(place) {}

    // Until the user wants the next one. False: cancelled.
    bool edit()
    {
        if (const ZrDbObjectPointer<ZrDbAttribute> text(m_place.attribute); text)
            say(Message::ChangedText, text->tag(), text->plainText());
        lookAt(m_place.reference);
        for (;;) {
            const Answer answer = askOption();
            if (answer.isCancelled())
                return false;
            const auto* const action = answer.rowIn(actions);
            if (!action)
                return true;
            (this->*action->second)();
            if (cancel())
                return false;
        }
    }

private:
    Answer askOption() const
    {
        const Marked marked(m_place);
        return askWord(Message::AskAttributeChange);
    }

    template <class Value> Value now(Value (ZrDbText::*get)() const) const
    {
        const ZrDbObjectPointer<ZrDbAttribute> text(m_place.attribute);
        return text ? (text.object()->*get)() : Value{};
    }

    void value()
    {
        const Answer answer = askWord(Message::AskWholeOrPart);
        if (answer.is(L"Change"))
            return replaceInAll({m_place});
        ZrString text;
        if (!answer.isCancelled() && askNewText(Message::AskNewValue, hasParagraphs(m_place), text))
            change(m_place, [&](ZrDbAttribute& attribute) { zrdbWriteText(&attribute, text); });
    }

    void position()
    {
        LocalPoint place;
        if (!askPoint(Message::AskNewPlace, place).isGiven())
            return;
        change(m_place, [&](ZrDbAttribute& text) {
            const ZrGePoint3d to = inWorld(place);
            text.isJustified() ? text.setAlignmentPoint(to) : text.setPosition(to);
            text.realign(curDwg);
        });
    }

    // Texts that run between two ends take their direction from them, and aligned ones their height, too.
    bool isSaidByEnds(bool isHeight) const
    {
        const ZrDbText::Horizontal mode = now(&ZrDbText::horizontalMode);
        const bool isSaid = mode == ZrDbText::kAligned || (mode == ZrDbText::kFit && !isHeight);
        if (isSaid)
            refuseAnswer(Message::SaidByItsEnds);
        return isSaid;
    }

    void height()
    {
        if (isSaidByEnds(true))
            return;
        double height = now(&ZrDbText::height);
        if (askDistance({Message::AskNewHeight, height}, height,
                        {.notZero = true, .notNegative = true, .from = lastPoint()})
                .isGiven())
            change(m_place, [&](ZrDbAttribute& text) {
                text.setHeight(height);
                text.realign(curDwg);
            });
    }

    void angle()
    {
        if (isSaidByEnds(false))
            return;
        double angle = 0;
        if (askAngle(Message::AskNewAngle, angle, {.kind = AngleKind::Direction}).isGiven())
            change(m_place, [&](ZrDbAttribute& text) {
                text.setLineAngle(angle, curDwg);
                text.realign(curDwg);
            });
    }

    void style()
    {
        ZrDbObjectId style;
        if (askRecord(Message::AskNewStyle, SymUtil::kTextStyle, style).isGiven())
            change(m_place, [&](ZrDbAttribute& text) {
                text.setTextStyle(style);
                text.realign(curDwg);
            });
    }

    void layer()
    {
        ZrDbObjectId layer;
        if (askRecord(Message::AskNewLayer, SymUtil::kLayer, layer).isGiven())
            change(m_place, [&](ZrDbAttribute& text) { text.setLayer(layer); });
    }

    void colour()
    {
        ZrCmColor colour;
        if (const ZrDbObjectPointer<ZrDbAttribute> text(m_place.attribute); text)
            colour = text->color();
        if (askColour(Message::AskNewColour, colour).isGiven())
            change(m_place, [&](ZrDbAttribute& text) { text.setColor(colour); });
    }

    static constexpr std::pair<const wchar_t*, void (OneText::*)()> actions[] = {
        {L"Value", &OneText::value}, {L"Position", &OneText::position}, {L"Height", &OneText::height},
        {L"Angle", &OneText::angle}, {L"Style", &OneText::style},       {L"Layer", &OneText::layer},
        {L"Color", &OneText::colour}};
    const Place m_place;
};

void reportFound(std::size_t count, int locked)
{
    const auto found = static_cast<int>(count);
    found > 0 ? say(Message::FoundTexts, found) : sayShortfall(FailureText{Message::FoundTexts}, found);
    if (locked > 0)
        sayLoss(Message::MoreTextsAreLocked, locked);
}
} // namespace

void cchATTEDIT()
{
    if (!curDwg)
        return;
    const Answer oneByOne = askYesNo(Message::AskOneByOne, true);
    const bool isOneByOne = oneByOne.is(L"Yes");
    const Answer selected = oneByOne.is(L"No") ? askYesNo(Message::AskSelectedOnly, true) : oneByOne;
    const bool isSelected = selected.is(L"Yes");
    AttributeSearch search;
    if (selected.isCancelled() || !search.ask())
        return;
    isSelected ? searchSelection(search) : searchDrawing(search);
    if (cancel())
        return;
    reportFound(search.found.size(), search.locked);
    if (search.found.empty())
        return;
    if (isOneByOne)
        std::ranges::all_of(search.found, [](const Place& place) { return OneText(place).edit(); });
    else
        replaceInAll(search.found);
}

void ccATTEDIT()
{
    auto* const dialog = Command::UseCommandLineUI() ? nullptr : attributeDialog<void()>("MFCAttributeEdit");
    dialog ? dialog() : cchATTEDIT();
}

// One text of each picked reference: the n-th with that tag.
void ccATTRIBUTEEDIT()
{
    if (!hasPickedFirst())
        return cchATTEDIT();
    ZrString tag, value;
    int number = 0;
    if (ZrEidSelHandler().MakeEntitySelection() < 1 ||
        askText(Message::AskTagToChange, tag, {.kind = TextKind::Name}).isCancelled() ||
        askInteger(Message::AskWhichOfTag, number, {.least = 0}).isCancelled())
        return;
    std::vector<Place> places;
    for (const ent_id& each : documentSelections()->previous) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(each.entity);
        int before = 0;
        for (int i = 0; reference && i < reference->numAttributes(); ++i) {
            const ZrDbAttribute* const attribute = reference->attributeAt(i);
            if (attribute && (tag.empty() || attribute->tag().equalsNoCase(tag)) && before++ == number)
                places.push_back({each.entity, attribute->objectId()});
        }
    }
    const int locked =
        static_cast<int>(std::erase_if(places, [](const Place& each) { return isLocked(each.attribute); }));
    reportFound(places.size(), locked);
    if (!places.empty() &&
        askNewText(Message::AskNewValue, std::ranges::any_of(places, hasParagraphs), value))
        for (const Place& place : places)
            change(place, [&](ZrDbAttribute& text) { zrdbWriteText(&text, value); });
}
